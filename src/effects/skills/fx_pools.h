#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/scene/scene_object.h"

namespace ZoMobile {

class FxPool;

/// A component whose object serves one effect after the other.
class PooledFx : public Component {
public:
    /// Goes back to its pool, or is destroyed when that takes no more.
    void Recycle();
    /// Grows with each end, so that whoever remembers it can tell whether it is still the same effect.
    std::uint32_t Use() const { return use_; }

private:
    friend class FxPool;
    FxPool* pool_ = nullptr;  ///< of its world
    std::vector<Ref<PooledFx>>* stack_ = nullptr;
    std::uint32_t use_ = 0;
};

/// A part of one effect; it reads as none once that has ended, whatever the object does now.
class FxHandle {
public:
    explicit FxHandle(PooledFx& part) : part_(&part), use_(part.Use()) {}
    PooledFx* Get() const { return part_ && part_->Use() == use_ ? part_.Get() : nullptr; }

private:
    Ref<PooledFx> part_;
    std::uint32_t use_;
};

class FxPool {
public:
    /// Only objects that were made for the same key can stand in for each other.
    using Key = std::pair<std::string, const void*>;
    FxPool(std::size_t mostOfOneKey, std::size_t most) : mostOfOneKey_(mostOfOneKey), most_(most) {}

    /// An idle one, inactive and without a parent; or null.
    template <class T>
    T* Take(const Key& key = {}) {
        return static_cast<T*>(TakeAny(key));
    }
    /// A new one on a new object.
    template <class T>
    T& Make(std::string name, const Key& key = {}) {
        T& made = SceneObject::Make(std::move(name)).Add<T>();
        made.pool_ = this;
        made.stack_ = &stacks_[key];
        return made;
    }
    void Clear();
    std::size_t Idle() const { return idle_; }

private:
    friend class PooledFx;
    PooledFx* TakeAny(const Key& key);

    std::map<Key, std::vector<Ref<PooledFx>>> stacks_;
    std::size_t mostOfOneKey_, most_, idle_ = 0;
};

/// The idle objects of one world's skill effects.
struct FxPools {
    FxPool sequences{64, 64}, arrivals{64, 64}, shapes{24, 192}, emitters{24, 192};
    Ref<SceneObject> root;

    static FxPools& Current();
    /// As the player has chosen, and not beside other clients.
    static bool Allowed();
    void Clear();
};

}  // namespace ZoMobile
