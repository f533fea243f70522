#pragma once

#include <cstdint>
#include <string>

#include "character/worn/clan/plug_row.h"
#include "engine/draw/material.h"
#include "engine/scene/templates.h"

namespace ZoMobile {

/// What a cape is made of, by its id and its wearer's race. What is missing is logged, and stood in for.
struct CapeContent {
    struct ClientPlug : PlugPlace {
        std::string MeshStem;  ///< in place of the row's own, unless empty
        std::string Source;
    };

    const ClientPlug* plug = nullptr;
    std::string meshName;
    Ref<ObjectTemplate> model;  ///< none when not even the plainest is there

    static CapeContent For(std::int16_t id, std::uint8_t race);
    /// Cloth and pattern, and where the clan's mark goes. A black dye leaves the cloth as it is.
    Ref<Material> MakeMaterial(std::int16_t id, const Color& dye) const;

    static int CloakOf(std::int16_t id) { return id % 10000; }
    static int ClothOf(std::int16_t id) { return CloakOf(id) % 100; }
    static int PatternOf(std::int16_t id) { return CloakOf(id) / 100; }  ///< 0 for none

    static int NormalizeCapeRace(int race);
    static std::string MeshStemFor(int cloak, std::uint8_t race);
    static const ClientPlug* TryGetPlug(std::string_view stem);
    static void SetMarkUv(Material& material, std::string_view meshName);
};

}  // namespace ZoMobile
