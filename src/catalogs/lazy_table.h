#pragma once

#include <memory>
#include <utility>

namespace ZoMobile {

/// What all lazy tables have in common.
class LazyTables {
public:
    /// Every table forgets what it has read. A start-up hook.
    static void ResetAll();
    /// The same for this one.
    void Reset();
    bool IsRead() const { return value_ != nullptr; }

protected:
    using Read = std::shared_ptr<void> (*)(const LazyTables&);
    constexpr LazyTables() = default;
    LazyTables(const LazyTables&) = delete;
    void* Value(Read read) { return value_ && !lacked_ ? value_.get() : Refresh(read); }
    void Hold(std::shared_ptr<void> value);
    static void LogFailure(const std::exception& error);

private:
    void* Refresh(Read read);

    std::shared_ptr<void> value_;
    /// Whoever has a row of it from before it was read again may go on using that.
    std::shared_ptr<void> earlier_;
    bool lacked_ = false;  ///< a file, before there was a catalog to ask
    bool listed_ = false;
};

/// A table of the content, or a cache of something made from it: read at its first use, and again once the
/// catalog is mounted if a file was missing before. A reader that throws is logged and leaves it empty. It
/// lives as long as the process:
///
///   static LazyTable<Prices> prices{ReadPrices};
///   auto row = prices->find(id);
///
/// Rows of text tables: ForEachRow in table_rows.h.
template <class T>
class LazyTable final : public LazyTables {
public:
    constexpr explicit LazyTable(T (*read)() = nullptr) : read_(read) {}

    T& operator*() { return *static_cast<T*>(Value(&Make)); }
    T* operator->() { return &**this; }
    /// In place of what would be read; for tests.
    void Use(T value) { Hold(std::make_shared<T>(std::move(value))); }

private:
    static std::shared_ptr<void> Make(const LazyTables& self) {
        try {
            if (auto read = static_cast<const LazyTable&>(self).read_) return std::make_shared<T>(read());
        } catch (const std::exception& error) {
            LogFailure(error);
        }
        return std::make_shared<T>();
    }
    T (*read_)();
};

}  // namespace ZoMobile
