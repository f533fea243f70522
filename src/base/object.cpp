#include "base/object.h"

#include <atomic>

namespace ZoMobile {

static std::atomic<std::uint64_t> nextId{1};

Object::Object() : life_(new Life{this, nextId++, 1, false}) {}

Object::~Object() {
    life_->object = nullptr;
    detail::ReleaseLife(life_);
}

namespace detail {

void ReleaseLife(Life* life) {
    --life->references;
    // The object itself holds one reference; a shared object ends when it is the only one left.
    if (life->references == 1 && life->shared && life->object) {
        Object* last = life->object;
        life->object = nullptr;
        delete last;
        return;
    }
    if (life->references == 0) delete life;
}

void ThrowDeadReference() { throw DeadReference("a destroyed object was used"); }

}  // namespace detail
}  // namespace ZoMobile
