#pragma once

#include <optional>

#include "character/legacy/common.h"

namespace ZoMobile {

/// The tables that say how the model of a weapon lies on its joint. Each is read at its first use.
struct WeaponPlugTables {
    struct Placement {
        Vec3 Position{0};
        Quat Rotation{0, 0, 0, 0};
        Vec3 Scale{0};
    };
    struct ClientPlug : Placement {
        bool MirrorX = false;
        std::string Source;
    };

    /// From "ZoWeaponPlugs", as the heights of the races; null without a row.
    static const ClientPlug* TryGetClientPlug(std::string_view stem);
    static float HeightOfRace(std::uint8_t race);
    static void LoadClientPlugs();
    static void ReloadClientPlugs();
    /// No numbers for a model without a plug.
    static Vec3 DiagRawPlugScale(std::string_view stem);

    /// From "ZoWeaponBasis": whether a model was made in the standard basis or in its native one.
    static std::optional<bool> TryGetStandardPanelBasis(std::string_view stem);
    static std::optional<bool> TryGetWeaponBasisStandard(std::string_view stem) {
        return TryGetStandardPanelBasis(stem);
    }
    static void ReloadWeaponBasis();

    /// From "ZoWeaponPlacements", the oldest of them.
    static const Placement* TryGetPlacement(std::string_view stem);
    /// True once for each model, whichever table lacks it.
    static bool FirstMissOf(std::string_view stem);
};

/// Plugs as the character panel places them, from "ZoPanelWeaponPlugs".
struct ZoPanelWeaponPlugData {
    struct Entry : WeaponPlugTables::Placement {
        int Joint = 0;
        bool NativeCharacter = false;

        Quat MeshRotation() const { return NativeCharacter ? Legacy::HalfTurn : Legacy::NoTurn; }
    };
    static const Entry* TryGet(std::string_view stem);
    /// A missing table is looked for again each time.
    static void Load();
    static void Reload();
    static void ApplyTo(SceneObject* plug, SceneObject* mesh, const Entry& entry, bool meshMirrorX,
                        std::string_view stem);
};

}  // namespace ZoMobile
