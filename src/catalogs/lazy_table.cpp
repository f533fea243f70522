/*
 * Holds the values behind the lazy tables and decides when a reader runs again. A table joins the
 * shared list when it first receives a value, so ResetAll reaches exactly those that ever held
 * one.
 */
#include "catalogs/lazy_table.h"

#include <vector>

#include "base/log.h"
#include "content/content_resources.h"

namespace ZoMobile {

static std::vector<LazyTables*>& Listed() {
    static std::vector<LazyTables*> tables;
    return tables;
}

void LazyTables::ResetAll() {
    for (LazyTables* table : Listed()) table->Reset();
}

void LazyTables::Reset() {
    value_ = earlier_ = nullptr;
    lacked_ = false;
}

void LazyTables::Hold(std::shared_ptr<void> value) {
    if (!std::exchange(listed_, true)) Listed().push_back(this);
    // The value before this one is kept alive, so pointers to rows survive one rereading but not a
    // second.
    earlier_ = std::exchange(value_, std::move(value));
    lacked_ = false;
}

void* LazyTables::Refresh(Read read) {
    // While content is not ready, a value that lacked a file is returned as it is, not read again
    // on each access.
    if (value_ && !ZoContentResources::Ready()) return value_.get();
    const std::size_t misses = AssetStore::Misses();
    Hold(read(*this));
    lacked_ = AssetStore::Misses() != misses && !ZoContentResources::Ready();
    return value_.get();
}

void LazyTables::LogFailure(const std::exception& error) { Log::Error("ZOMOBILE_TABLE: {}", error.what()); }

}  // namespace ZoMobile
