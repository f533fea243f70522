#pragma once

#include <span>
#include <string>
#include <vector>

#include "engine/scene/scene_object.h"
#include "engine/scene/world.h"

namespace ZoMobile {

/// Whoever has a life.
struct IDamageable {
    virtual ~IDamageable() = default;
    virtual bool IsAlive() const = 0;
    virtual int CurrentHP() const = 0;
    virtual int MaxHP() const = 0;
    virtual const std::string& DisplayName() const = 0;
    /// Distances are measured from there.
    virtual SceneObject& DamageOrigin() const = 0;
    /// Does nothing to those whose life the server keeps.
    virtual void ApplyDamage(int amount, SceneObject* source) = 0;
};

/// True for those without a life, too.
bool IsAlive(const SceneObject& actor);

/// Whoever the user can select.
struct ITargetable : IDamageable {
    /// The user may attack it, as things stand right now.
    virtual bool IsHostile() const = 0;
    /// Of the point to aim at, above DamageOrigin.
    virtual float AimHeight() const = 0;
};

/// All that can be selected in the current world, in the order in which they came.
class Targetables {
public:
    static std::span<const Ref<ITargetable>> All() { return Here(); }

    // For the targets themselves.
    static void Register(ITargetable& target);
    static void Unregister(ITargetable& target);

private:
    struct List {
        std::vector<Ref<ITargetable>> all;
    };
    static std::vector<Ref<ITargetable>>& Here() { return World::Current().Part<List>().all; }
};

}  // namespace ZoMobile
