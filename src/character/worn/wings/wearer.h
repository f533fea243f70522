#pragma once

#include <vector>

#include "character/worn/wings/wing_model.h"

namespace ZoMobile {

class BundlePlayer;
class CharacterStats;
struct IWalker;
class NetworkTarget;
class Sitter;
class ZoCleanCharacterRig;

// What wings and cosmetics have in common.

/// Tells what an actor does, as far as what it wears moves by that.
class Wearer {
public:
    /// Looks for the actor's components that it does not know yet.
    void Resolve(const SceneObject& actor);
    ZoCleanCharacterRig* Rig() const { return rig_.Get(); }

    bool Dead() const;
    bool Sitting() const;
    /// The user or the server has it walk.
    bool Walks() const;
    bool IsOwnCharacter() const { return own_; }
    /// It has got on since the last call.
    bool Strayed(Vec3 position);
    void StandAt(Vec3 position) { lastPosition_ = position; }
    /// WingHit or WingOneShot by the motion of its rig, else WingIdle.
    WingAction Gesture();

private:
    Ref<ZoCleanCharacterRig> rig_;
    Ref<IWalker> walker_;
    Ref<NetworkTarget> target_;
    Ref<CharacterStats> stats_;
    Ref<Sitter> sitter_;
    bool own_ = false;
    Vec3 lastPosition_{0};
    // What the name of the rig's motion told, when it was last another.
    const char* motion_ = nullptr;
    bool struck_ = false, acts_ = false;
};

/// A model on a joint of a rig, with the effects that play on it.
class HungModel {
public:
    enum class Result { Hung, NoJoint, NoFile };
    Result Hang(const std::string& file, const ZoCleanCharacterRig* rig, int joint);
    void Clear();
    ZoWingModel* Model() const { return model_.Get(); }

    /// Other armour may have brought another bone.
    void FollowJoint(const ZoCleanCharacterRig* rig);
    /// As large as the actor is, times that, whatever the joint's own scale. It grows with the actor by
    /// itself, so it is measured only for another size and after FollowJoint.
    void Scale(const SceneObject& actor, float size);

    /// One with a length begins again whenever that has passed.
    void AddEffect(BundlePlayer& player, float length);
    void RestartEffects();
    struct Effect {
        Ref<BundlePlayer> player;
        float length, restartAt;
    };
    const std::vector<Effect>& Effects() const { return effects_; }

private:
    Ref<ZoWingModel> model_;
    int joint_ = 0;
    std::optional<float> size_;
    std::vector<Effect> effects_;
};

/// The row of an item, else that of its thousand; null for neither.
template <class Table>
const typename Table::mapped_type* RowOfItem(const Table& table, std::uint32_t item) {
    auto row = table.find(item);
    if (row == table.end()) row = table.find(item - item % 1000);
    return row == table.end() ? nullptr : &row->second;
}

}  // namespace ZoMobile
