/*
 * Shows coloured effects at the hands for pathos items. The item number alone gives variant and
 * colour, and these give the bundles to play. Set stores an item and calls Build, which destroys
 * the old effect, looks for a place on the rig or on a plain wrist, and starts a new one. After
 * each animation the component follows the view option, looks whether the hands have changed, and
 * corrects the size. Each hand keeps its own state, and its item outlives every rebuild.
 */
#include "character/worn/pathos_appearance.h"

#include <algorithm>

#include "base/clock.h"
#include "base/log.h"
#include "base/measuring/timing.h"
#include "base/text.h"
#include "base/vector_text.h"
#include "character/character_class.h"
#include "character/rig/hand_follower.h"
#include "character/worn/culling_note.h"
#include "character/worn/item_looks.h"
#include "engine/draw/animator/animator.h"
#include "quality/view_options.h"
#include "quality/visual_sizes.h"

namespace ZoMobile {

namespace {

constexpr int LeftSide = 0, LeftHand = 7, RightHand = 12, YsgarGrip = 23;
constexpr float CheckEvery = 0.5f;

// An item's millions tell its kind: 502 to 505 attack and 511 to 514 defense, each in these colours, and the
// same from 802 and 811 on.
constexpr const char* Colors[] = {"red", "green", "violet", "blue"};
constexpr std::uint32_t Million = 1'000'000, FirstAttack = 2, FirstDefense = 11, Family = 573;

/// Place in Colors, or -1.
int ColorNumber(std::uint32_t item, std::uint32_t first) {
    // 503573000 gives 5 hundreds and, counted from FirstAttack, 3 - 2 = 1, which is green. Counted
    // from FirstDefense, 3 - 11 wraps around to a huge unsigned number and fails the range test,
    // so numbers below the first need no test of their own.
    const std::uint32_t hundreds = item / Million / 100, number = item / Million % 100 - first;
    return (hundreds == 5 || hundreds == 8) && number < std::size(Colors) ? int(number) : -1;
}

int JointOf(int side, const ZoCleanCharacterRig& rig) {
    return side == LeftSide ? LeftHand : IsYsgar(rig.ClassId()) ? YsgarGrip : RightHand;
}

}  // namespace

std::string ZoPathosAppearance::Variant(std::uint32_t item) {
    // The three digits after the millions must be the family: 503573000 has 573. Item 0 fails
    // here, so an empty hand has no variant.
    if (item % Million / 1000 != Family) return "";
    return ColorNumber(item, FirstAttack) >= 0    ? "attack"
           : ColorNumber(item, FirstDefense) >= 0 ? "defense"
                                                  : "";
}

std::string ZoPathosAppearance::ColorOf(std::uint32_t item) {
    // Attack takes 2 to 5 and defense 11 to 14, so at most one of the two is not -1 and the larger
    // is the answer. The family is not tested here.
    const int number = std::max(ColorNumber(item, FirstAttack), ColorNumber(item, FirstDefense));
    return number < 0 ? "" : Colors[number];
}

std::vector<std::string> ZoPathosAppearance::PlugBundles(const std::string& variant, const std::string& color,
                                                         int plug) {
    // Plugs count from 1, sides from 0: Build passes side + 1.
    const bool left = plug == 1;
    if (variant == "defense") {
        const std::string all = "70302_new_myne_all";
        const char* hue = color == "green" ? "g" : color == "violet" ? "v" : color == "blue" ? "x" : "";
        // Red has no letter of its own, so its first bundle is the bare name.
        return {all + hue, all + "plus", all + (left ? "plusss" : "pluss")};
    }
    const std::string first = "70413_meny_" + color + "_attack";
    if (color == "blue")
        return {first, "20070402_mine_attack_fx08_o",
                left ? "20070402_mine_attack_fx07_o" : "20070402_mine_attack_fx09_o"};
    auto object = [&](int number) { return fmt::format("meny_{:02}_{}_object", number, color); };
    // The hands share number 8; for red the left one plays meny_07_red_object and
    // meny_08_red_object, the right one 08 and 09.
    return {first, object(left ? 7 : 8), object(left ? 8 : 9)};
}

void ZoPathosAppearance::Apply(SceneObject& actor, std::uint32_t leftItem, std::uint32_t rightItem) {
    auto& pathos = actor.GetOrAdd<ZoPathosAppearance>();
    pathos.Set(0, leftItem);
    pathos.Set(1, rightItem);
}

void ZoPathosAppearance::Set(int side, std::uint32_t item) {
    Hand& hand = hands_[side];
    // The same item is left alone only while its effect hangs where it should: below the model's
    // root when it follows a joint, else below its bone. An effect made before the rig was ready
    // has no visibleBone and is built anew. A hand without an effect is tried again on every call.
    if (item == hand.item && hand.effect) {
        const auto* rig = ZoCleanCharacterRig::ReadyOn(Owner());
        if (!rig) return;
        if (hand.visibleBone &&
            hand.effect->Parent() == (hand.follows ? rig->ModelRoot() : hand.visibleBone.Get()))
            return;
    }
    hand.item = item;
    Build(side);
}

void ZoPathosAppearance::Refresh() {
    for (int side : {0, 1}) Build(side);
}

SceneObject* ZoPathosAppearance::PlainWrist(int side) const {
    if (SceneObject* socket = Owner().FindBelow(side == LeftSide ? "ZO_SOCKET_7" : "ZO_SOCKET_12"))
        return socket;
    // The first wrist by name decides: the end of its chain is preferred, and the wrist itself is
    // used when there is none. The animator's hand bone is the last resort.
    for (SceneObject* wrist : TreeOf(Owner())) {
        if (!ContainsIgnoringCase(wrist->Name(), side == LeftSide ? "leftwrist" : "rightwrist")) continue;
        for (SceneObject* tip : TreeOf(*wrist))
            if (tip->Name().find("End_Site") != std::string::npos) return tip;
        return wrist;
    }
    return Animator::BoneBelow(Owner(), side == LeftSide ? HumanBone::LeftHand : HumanBone::RightHand);
}

void ZoPathosAppearance::Build(int side) {
    Hand& hand = hands_[side];
    if (hand.effect) hand.effect->Destroy();
    // Clears bone, effect and follow mark but keeps the item, so every early return below leaves a
    // hand that can be built again.
    hand = {hand.item};
    // Empty hands cost no time in a frame.
    SetEnabled(hands_[0].item || hands_[1].item);
    const std::string variant = Variant(hand.item), color = ColorOf(hand.item);
    if (variant.empty() || !ItemLooks::PlayBundles) return;

    const auto* rig = ZoCleanCharacterRig::ReadyOn(Owner());
    const int joint = rig ? JointOf(side, *rig) : -1;
    SceneObject* parent = nullptr;
    ZoCleanCharacterRig::Offset offset;
    if (!rig) {
        parent = PlainWrist(side);
    } else if (IsYsgar(rig->ClassId())) {
        // This class hangs the effect straight on the visible bone with the socket's offset, and
        // no follower is needed.
        const auto socket = rig->TryResolveVisibleSocket(joint);
        if (!socket) return;
        hand.visibleBone = parent = socket->bone;
        offset = socket->offset;
    } else {
        hand.follows = true;
        hand.visibleBone = rig->TryResolveVisibleGripJoint(joint);
        // Both the visible grip and the rig's own joint must be there, as the follower is set up
        // with the two.
        if (!hand.visibleBone || !rig->TryResolveJoint(joint)) return;
        // The named socket is preferred to the bare joint. Whichever is found gives the effect its
        // first parent and its layer.
        parent = rig->TryResolveJoint("ZO_SOCKET_" + std::to_string(joint));
        if (!parent) parent = rig->TryResolveJoint(joint);
    }
    if (!parent) return;

    const auto bundles = PlugBundles(variant, color, side + 1);
    BundlePlayer& player = ItemLooks::PlayBundles(
        *parent, "ZoPathos_" + variant + (side == LeftSide ? "_Left" : "_Right"), bundles);
    player.AddPathosSmokeTrail(color);
    hand.effect = &player.Owner();
    hand.effect->SetLayerBelow(parent->Layer());
    hand.effect->SetLocalPosition(offset.position);
    hand.effect->SetLocalRotation(offset.rotation);
    if (hand.follows)
        hand.effect->Add<ZoCleanVisibleJointFollower>().ConfigureNative(*rig, hand.visibleBone.Get(), joint,
                                                                        false);
    // Comes after the follower is set up, because the size is worked out from the parent the
    // effect has at that moment.
    UpdateSize(hand);
    TellCulling(Owner());
    Log::Info("ZOMOBILE_PATHOS: actor={} side={} item={} variant={} color={} fx={} wristScale={}",
              Owner().Name(), side, hand.item, variant, color, Join(bundles, ","),
              VectorText(parent->WorldScale()));
}

/// Its size in the world is the player's choice, whatever the wrist's is.
void ZoPathosAppearance::UpdateSize(Hand& hand) {
    if (!hand.effect) return;
    // Divides the parent's scale out: a chosen size of 1.5 below a wrist of world scale 0.5 needs
    // a local scale of 3.
    const Vec3 above = glm::abs(hand.effect->Parent()->WorldScale());
    Vec3 scale(ZoVisualSizeSettings::Of(VisualSize::Pathos));
    for (int axis = 0; axis < 3; ++axis)
        if (above[axis] > 1e-4f) scale[axis] /= above[axis];
    // Tiny differences are not written, so a steady hand costs no change each frame.
    if (glm::distance(scale, hand.effect->LocalScale()) > 1e-5f) hand.effect->SetLocalScale(scale);
}

bool ZoPathosAppearance::HandsChanged() const {
    const auto* rig = ZoCleanCharacterRig::ReadyOn(Owner());
    for (int side = 0; rig && side < 2; ++side) {
        const Hand& hand = hands_[side];
        if (!hand.effect) continue;
        const SceneObject* bone = nullptr;
        if (hand.follows)
            bone = rig->TryResolveVisibleGripJoint(JointOf(side, *rig));
        else if (const auto socket = rig->TryResolveVisibleSocket(JointOf(side, *rig)))
            bone = socket->bone;
        // A bone that cannot be found now is no change, so the effect stays instead of being torn
        // down. A hand built without a rig has none recorded and counts as changed once the rig
        // finds one.
        if (bone && hand.visibleBone != bone) return true;
    }
    return false;
}

void ZoPathosAppearance::OnAfterAnimation() {
    const auto measured = ZoRuntimeTiming::Measure(WorkKind::Pathos);
    const bool shown = ZoViewOptions::Shows(ViewOption::Pathos);
    // Unscaled time, so the check goes on when game time is slowed or stopped.
    bool due = Clock::UnscaledTime() >= nextHandCheck_;
    for (const Hand& hand : hands_) {
        if (!hand.effect) continue;
        if (hand.effect->Active() != shown) hand.effect->SetActive(shown);
        // A bone that is lost or switched off does not wait for the half second.
        due |= !hand.visibleBone || !hand.visibleBone->ActiveInHierarchy();
    }
    // Returns before the next check is set, so a check that fell due while hidden is made as soon
    // as the figure is seen.
    if (!shown || hiddenCheck_.Hidden(Owner())) return;
    if (due) {
        nextHandCheck_ = Clock::UnscaledTime() + CheckEvery;
        // Build sizes each new effect itself, so nothing is left to do in this frame.
        if (HandsChanged()) return Refresh();
    }
    const float size = ZoVisualSizeSettings::Of(VisualSize::Pathos);
    const bool resized = std::exchange(appliedSize_, size) != size;
    // Followers are measured every frame, the others only when the player's choice has changed.
    for (Hand& hand : hands_)
        if (hand.follows || resized) UpdateSize(hand);
}

}  // namespace ZoMobile
