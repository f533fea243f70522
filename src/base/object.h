#pragma once

#include <cstdint>
#include <functional>
#include <stdexcept>
#include <type_traits>
#include <utility>

namespace ZoMobile {

/// Thrown when a reference to a destroyed object is used.
struct DeadReference : std::logic_error {
    using std::logic_error::logic_error;
};

class Object;
template <class T>
class Ref;

/// What outlives an object: whether it still lives, and its identity as a key.
struct Life {
    Object* object = nullptr;
    std::uint64_t id = 0;
    std::uint32_t references = 0;
    bool shared = false;  ///< the object goes with the last reference
};

/// Everything that Ref<T> can hold: scene objects, components and assets. Main thread only.
class Object {
public:
    Object();
    virtual ~Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    bool Alive() const { return life_->object != nullptr; }
    /// Never reused in a process; still readable through references after the object is gone.
    std::uint64_t InstanceId() const { return life_->id; }

protected:
    /// From now on every reference reads as none, though the memory may stay a while.
    void EndLife() { life_->object = nullptr; }

private:
    template <class T>
    friend class Ref;
    template <class T, class... Args>
    friend Ref<T> MakeAsset(Args&&... args);
    template <class T>
    friend void DestroyAsset(const Ref<T>& asset);

    Life* life_;
};

namespace detail {
void ReleaseLife(Life* life);
[[noreturn]] void ThrowDeadReference();
}  // namespace detail

/// A key for maps by type.
template <class T>
const void* TypeKey() {
    static char key;
    return &key;
}

/// A reference that reads as none as soon as its object is destroyed, also through an interface.
/// Scene objects and components are owned by their scene; assets live as long as a Ref holds them.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    template <class U>
        requires std::is_convertible_v<U*, T*>
    Ref(U* object) : pointer_(object) {
        if (object) Hold(LifeOf(object));
    }
    Ref(const Ref& other) : pointer_(other.pointer_) { Hold(other.life_); }
    Ref(Ref&& other) noexcept
        : pointer_(std::exchange(other.pointer_, nullptr)), life_(std::exchange(other.life_, nullptr)) {}
    template <class U>
        requires(!std::is_same_v<U, T> && std::is_convertible_v<U*, T*>)
    Ref(const Ref<U>& other) : Ref(other.Get()) {}
    ~Ref() { Drop(); }
    Ref& operator=(Ref other) noexcept {
        std::swap(pointer_, other.pointer_);
        std::swap(life_, other.life_);
        return *this;
    }

    /// The object, or null when there is none or it was destroyed.
    T* Get() const { return life_ && life_->object ? pointer_ : nullptr; }
    explicit operator bool() const { return Get() != nullptr; }
    T* operator->() const { return &Use(); }
    T& operator*() const { return Use(); }

    /// Whether nobody else holds the object.
    bool Alone() const { return life_ && life_->references == 2; }  // the other one is the object's own

    /// Identity of the object, also after its end; 0 for none. For keys of maps.
    std::uint64_t Id() const { return life_ ? life_->id : 0; }

    friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }
    friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }
    friend bool operator==(const Ref& a, std::nullptr_t) { return a.Get() == nullptr; }

private:
    template <class U>
    static Life* LifeOf(U* object) {
        if constexpr (std::is_convertible_v<U*, const Object*>)
            return static_cast<const Object*>(object)->life_;
        else
            return dynamic_cast<const Object*>(object)->life_;
    }
    T& Use() const {
        T* object = Get();
        if (!object) detail::ThrowDeadReference();
        return *object;
    }
    void Hold(Life* life) {
        life_ = life;
        if (life_) ++life_->references;
    }
    void Drop() {
        if (life_) detail::ReleaseLife(std::exchange(life_, nullptr));
    }

    T* pointer_ = nullptr;
    Life* life_ = nullptr;
};

/// Makes an object that lives as long as somebody refers to it.
template <class T, class... Args>
Ref<T> MakeAsset(Args&&... args) {
    T* object = new T(std::forward<Args>(args)...);
    static_cast<Object*>(object)->life_->shared = true;
    return Ref<T>(object);
}

/// Ends an asset at once; everyone else who holds it reads none from then on.
template <class T>
void DestroyAsset(const Ref<T>& asset) {
    if (T* object = asset.Get()) {
        static_cast<Object*>(object)->EndLife();
        delete object;
    }
}

}  // namespace ZoMobile

template <class T>
struct std::hash<ZoMobile::Ref<T>> {
    std::size_t operator()(const ZoMobile::Ref<T>& ref) const { return std::hash<std::uint64_t>()(ref.Id()); }
};
