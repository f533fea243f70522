#pragma once

#include "character/legacy/weapons/plug_set.h"

namespace ZoMobile {

/// Eight usual pairs of job and weapons, with which content for the older rig is checked.
struct ZoJobGripMatrix {
    static constexpr std::uint32_t SampleSword = 100150000, SampleTwoHandSword = 100110000,
                                   SampleDagger = 100120000, SampleBow = 100130000, SampleShield = 112501000,
                                   SampleStaff = 135950000, SampleClub = 100020000;
    static constexpr std::uint16_t ClassWarrior = 101, ClassRogue = 102, ClassMage = 103, ClassPriest = 104,
                                   ClassYsgar = 113;

    struct Case {
        std::string_view Id, Label;
        ZoGripJob Job = ZoGripJob::Any;
        std::uint16_t ClassId = 0;
        std::uint32_t RightItem = 0, LeftItem = 0;
        std::string_view ExpectedIdle;
        int ExpectedRightHand = 0, ExpectedLeftHand = 0;
        bool ExpectRightWeapon = false, ExpectLeftWeapon = false, ExpectDualDagger = false,
             ExpectTwoHand = false;
        bool ArrowIsProjectileOnly = false;
        std::string_view Notes;
    };
    struct CaseResult {
        std::string_view Id, Label;
        bool Pass = true;
        int ChecksPass = 0, ChecksFail = 0;
        std::string Detail;  ///< a line for each check

        /// Gives `ok` back.
        bool Check(bool ok, const std::string& label);
        void Note(const std::string& line);
    };

    static std::span<const Case> All();
    static std::array<std::uint32_t, 8> EquipmentFor(const Case& which) {
        return {0, 0, 0, 0, 0, 0, which.RightItem, which.LeftItem};
    }
    /// By the tables alone.
    static CaseResult Evaluate(const Case& which, std::uint8_t race);
    static std::vector<CaseResult> EvaluateAll(std::uint8_t race);
    /// Also by what an actor that was given the case's equipment really holds.
    static CaseResult EvaluateLive(const Case& which, const SceneObject* actor, std::uint8_t race);
    static bool HasMesh(const SceneObject& model);
    static bool FiniteScale(const SceneObject& object);

    /// Adds a disabled entry, to be calibrated, for each weapon of the cases that has none; tells how many.
    static int EnsureTemplates(ZoWeaponGripProfile* profile);
    static int EnsureOne(ZoWeaponGripProfile& profile, const Case& which, ZoGripHand hand,
                         std::uint32_t itemId);
};

}  // namespace ZoMobile
