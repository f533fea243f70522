/*
 * Checks a fixed list of class and weapon loadouts against what the slot resolver and the grip
 * profile make of them. Evaluate needs no actor; EvaluateLive starts from its result and adds the
 * grips that an actor really holds. Findings gather in a CaseResult, where Check counts and can
 * fail the case while Note only adds a line. EnsureTemplates uses the same list to fill a profile
 * with disabled entries.
 */
#include "character/legacy/checks/job_grip_matrix.h"

#include <fmt/format.h>

#include <algorithm>

#include "catalogs/items/weapon_types.h"
#include "character/legacy/checks/pivot_validator.h"
#include "character/legacy/checks/slot_resolver.h"
#include "character/legacy/weapons/weapon_appearance.h"
#include "engine/draw/renderers/particle_system.h"

namespace ZoMobile {

namespace {

using Matrix = ZoJobGripMatrix;
using enum ZoGripJob;
// Short names for the hand columns of the table. A side where no weapon is expected has 0 there,
// and that 0 is never compared.
constexpr int InRight = ZoTesselPlugSet::Right, InLeft = ZoTesselPlugSet::Left,
              OnForearm = ZoTesselPlugSet::LeftForearm;
constexpr bool Yes = true, No = false;

// clang-format off
constexpr Matrix::Case Cases[] = {
    // After the hands: right weapon, left weapon, two daggers, two-handed, arrow.
    {"W_1H_SHIELD", "Warrior + 1H sword + shield", Warrior, Matrix::ClassWarrior, Matrix::SampleSword,
     Matrix::SampleShield, "breath_sword0", InRight, OnForearm, Yes, Yes, No, No, No,
     "Stage 3 bone-child applies to 1H sword when flag on"},
    {"W_2H", "Warrior + two-hand sword", Warrior, Matrix::ClassWarrior, Matrix::SampleTwoHandSword,
     0, "breath_TwoHand0", InRight, 0, Yes, No, No, Yes, No, "Second grip point not yet profiled"},
    {"R_DAGGER_R", "Rogue + right dagger", Rogue, Matrix::ClassRogue, Matrix::SampleDagger,
     0, "breath_Dagger", InRight, 0, Yes, No, No, No, No, ""},
    {"R_DUAL_DAGGER", "Rogue + dual dagger", Rogue, Matrix::ClassRogue, Matrix::SampleDagger,
     Matrix::SampleDagger, "breath_Dagger", InRight, InLeft, Yes, Yes, Yes, No, No, ""},
    {"R_BOW_ARROW", "Rogue + bow (+ arrow projectile)", Rogue, Matrix::ClassRogue, 0,
     Matrix::SampleBow, "breath_Bow0", 0, InLeft, No, Yes, No, No, Yes,
     "Arrow is MAGIC_FLYING / skill projectile — not hand PlugSet"},
    {"P_1H_SHIELD", "Priest + weapon + shield", Priest, Matrix::ClassPriest, Matrix::SampleClub,
     Matrix::SampleShield, "breath_blunt0", InRight, OnForearm, Yes, Yes, No, No, No, ""},
    {"M_STAFF", "Mage + staff", Mage, Matrix::ClassMage, Matrix::SampleStaff,
     0, "breath", InRight, 0, Yes, No, No, No, No, ""},
    {"K_1H_SHIELD", "Ysgar + 1H sword + shield", Ysgar, Matrix::ClassYsgar, Matrix::SampleSword,
     Matrix::SampleShield, "breath_sword0", InRight, OnForearm, Yes, Yes, No, No, No, ""}};
// clang-format on

std::string OrOk(const std::string& error) { return error.empty() ? "ok" : error; }

// Makes two separate checks, so a slot that resolves but lands in the wrong hand fails only the
// second.
void CheckHand(Matrix::CaseResult& result, const std::string& side,
               const EquipmentSlotResolver::Resolved& slot, int expected) {
    result.Check(slot.Ok(), side + " resolve: " + OrOk(slot.Error));
    result.Check(slot.Hand == expected,
                 fmt::format("{} hand expect={} got={}", side, expected, int(slot.Hand)));
}

void CheckFlag(Matrix::CaseResult& result, const char* name, bool expected, bool got) {
    result.Check(expected == got,
                 fmt::format("{} expect={} got={}", name, TrueOrFalse(expected), TrueOrFalse(got)));
}

/// What it lacks fails no case.
void CheckPivot(Matrix::CaseResult& result, const std::string& side, std::uint32_t item) {
    if (!item) return;
    // A good report counts as a passed check, a bad one is merely noted. So ChecksPass can differ
    // between two items while Pass stays the same.
    if (const auto report = ItemPivotValidator::ValidateItem(item); report.Ok())
        result.Check(true, side + " pivot " + report.Stem);
    else
        result.Note("WARN " + side + " pivot: " + report.Message);
}

void CheckGrip(Matrix::CaseResult& result, const std::string& side,
               const ZoWeaponAppearance::GripAttachment* grip) {
    // Without a grip there is nothing more to look at, so a missing one costs a single failure
    // instead of four.
    if (!result.Check(grip, "live " + side + " grip")) return;
    const SceneObject* parent = grip->Plug->Parent();
    result.Check(parent, side + " parent=" + (parent ? parent->Name() : "null"));
    result.Check(Matrix::HasMesh(*grip->ItemRoot), side + " mesh visible");
    result.Check(Matrix::FiniteScale(*grip->Plug), side + " scale finite");
}

}  // namespace

// Pass can only go from true to false here: after one failure no later success brings it back. The
// result is handed back so that callers can stop before they use what is missing.
bool Matrix::CaseResult::Check(bool ok, const std::string& label) {
    Note((ok ? "OK " : "FAIL ") + label);
    ++(ok ? ChecksPass : ChecksFail);
    Pass &= ok;
    return ok;
}

void Matrix::CaseResult::Note(const std::string& line) {
    Detail = EquipmentSlotResolver::Append(Detail, line);
}

std::span<const Matrix::Case> Matrix::All() { return Cases; }

Matrix::CaseResult Matrix::Evaluate(const Case& which, std::uint8_t race) {
    CaseResult result{which.Id, which.Label};
    // Both hands, the idle motion and the flags below come from this one report, so they all
    // describe the same loadout.
    const auto report = EquipmentSlotResolver::ValidateLoadout(EquipmentFor(which), race, which.ClassId);
    result.Check(ZoWeaponGripProfile::JobFor(which.ClassId) == which.Job,
                 fmt::format("job map class={} → {}", which.ClassId, NameOf(which.Job)));
    result.Check(report.Idle == which.ExpectedIdle,
                 fmt::format("idle expect={} got={}", which.ExpectedIdle, report.Idle));
    // Where no right weapon is expected, as with the bow, the slot may be empty or hold an item,
    // provided that it resolved without an error.
    if (which.ExpectRightWeapon)
        CheckHand(result, "right", report.Right, which.ExpectedRightHand);
    else
        result.Check(report.Right.ItemId == 0 || report.Right.Error.empty(), "right empty/soft");
    // An unexpected left item is looked at here only for two-handed weapons, whose left slot must
    // be empty. For R_DAGGER_R and M_STAFF neither branch applies.
    if (which.ExpectLeftWeapon)
        CheckHand(result, "left", report.Left, which.ExpectedLeftHand);
    else if (which.ExpectTwoHand)
        result.Check(report.Left.ItemId == 0, "2H left slot empty");
    result.Check(report.Ok(), "loadout: " + OrOk(report.Error));
    CheckFlag(result, "dualDagger", which.ExpectDualDagger, report.DualDagger);
    CheckFlag(result, "twoHand", which.ExpectTwoHand, report.TwoHand);
    CheckPivot(result, "right", which.RightItem);
    CheckPivot(result, "left", which.LeftItem);
    // Cannot fail; it puts on record that the arrow belongs in no hand, and adds one to the passed
    // checks.
    if (which.ArrowIsProjectileOnly) result.Check(true, "arrow=projectile-only (no hand PlugSet)");
    return result;
}

std::vector<Matrix::CaseResult> Matrix::EvaluateAll(std::uint8_t race) {
    std::vector<CaseResult> results;
    for (const Case& which : Cases) results.push_back(Evaluate(which, race));
    return results;
}

// A null actor leaves the result of Evaluate as it is, with a note. An actor without
// ZoWeaponAppearance fails the case, and its grips are not asked for.
Matrix::CaseResult Matrix::EvaluateLive(const Case& which, const SceneObject* actor, std::uint8_t race) {
    CaseResult result = Evaluate(which, race);
    if (!actor) {
        result.Note("LIVE skipped (null actor)");
        return result;
    }
    const auto* appearance = actor->Get<ZoWeaponAppearance>();
    if (!result.Check(appearance, "has ZoWeaponAppearance")) return result;
    // Only expected hands are checked; a grip in the other hand goes unmentioned.
    if (which.ExpectRightWeapon) CheckGrip(result, "right", appearance->TryGetGrip(ZoGripHand::Right));
    if (which.ExpectLeftWeapon) CheckGrip(result, "left", appearance->TryGetGrip(ZoGripHand::Left));
    return result;
}

// One renderer that is no particle system is enough, so an item made of nothing but effects does
// not count. Whether the renderer is enabled is not asked.
bool Matrix::HasMesh(const SceneObject& model) {
    return std::ranges::any_of(model.AllBelow<Renderer>(Among::All), [](const Renderer* renderer) {
        return !dynamic_cast<const ParticleSystem*>(renderer);
    });
}

// The product is compared, so one axis at 0 fails however large the others are. A scale of 0.1 on
// each axis gives 0.001 and passes, 0.005 gives about 0.0000001 and fails. Mirrored models pass,
// as the sign is dropped.
bool Matrix::FiniteScale(const SceneObject& object) {
    const Vec3 scale = object.WorldScale();
    return Legacy::Finite(scale) && std::abs(scale.x * scale.y * scale.z) >= 0.000001f;
}

// Returns how many entries were added, 0 for a null profile. Entries already there are left alone,
// so calibrated values survive another run.
int Matrix::EnsureTemplates(ZoWeaponGripProfile* profile) {
    if (!profile) return 0;
    int added = 0;
    for (const Case& which : Cases) {
        if (which.ExpectRightWeapon && which.RightItem)
            added += EnsureOne(*profile, which, ZoGripHand::Right, which.RightItem);
        if (which.ExpectLeftWeapon && which.LeftItem)
            added += EnsureOne(*profile, which, ZoGripHand::Left, which.LeftItem);
    }
    return added;
}

int Matrix::EnsureOne(ZoWeaponGripProfile& profile, const Case& which, ZoGripHand hand,
                      std::uint32_t itemId) {
    // The family depends on the whole loadout and not on the item alone. The right dagger of
    // R_DUAL_DAGGER therefore gets an entry beside that of R_DAGGER_R only if its family differs
    // there.
    const ZoGripFamily family = ZoWeaponGripProfile::FamilyForLoadout(itemId, EquipmentFor(which));
    // All four must match. Warrior and Ysgar carry the same sword, but their jobs differ, so each
    // gets an entry of its own.
    for (const auto& entry : profile.Entries)
        if (entry.itemId == itemId && entry.hand == hand && entry.job == which.Job && entry.family == family)
            return 0;
    const auto visual = ZoItemVisualDatabase::TryGet(itemId);
    // Goes in disabled and marked as estimated, to be calibrated first. An item without a visual
    // is still added, with an empty stem.
    profile.Entries.push_back(
        {.enabled = false,
         .itemId = itemId,
         .resourceStem = visual ? visual->ResourceStem() : "",
         .family = family,
         .job = which.Job,
         .hand = hand,
         .sourceNote =
             fmt::format("Stage6 template {} — disabled until calibrated (not client-verified)", which.Id),
         .verification = ZoGripVerification::Estimated});
    return 1;
}

}  // namespace ZoMobile
