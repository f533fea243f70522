/*
 * Finds the picture of a skill, enlarges it once and keeps the result. One table answers by skill;
 * the other holds pictures by path, so skills with the same picture share one texture.
 */
#include "ui/widgets/skill_icons.h"

#include <unordered_map>

#include "catalogs/lazy_table.h"
#include "content/content_resources.h"
#include "ui/widgets/icon_sharpen.h"

namespace ZoMobile {

namespace {

LazyTable<std::unordered_map<std::uint32_t, Ref<Texture>>> icons;  ///< by skill
LazyTable<std::unordered_map<std::string, Ref<Texture>>> shared;  ///< by place: classes have skills in common

Ref<Texture> Load(const ZoSkillCatalog::Skill& skill) {
    // The first path that yields a picture wins, so their order matters. If enlarging fails, the
    // picture is kept in its own size.
    for (const std::string& path : ZoSkillCatalog::IconPaths(skill)) {
        if (auto known = shared->find(path); known != shared->end()) return known->second;
        auto picture = ZoContentResources::Load<Texture>(path);
        if (!picture) continue;
        constexpr int factor = 4;
        auto large =
            ZoIconSharpen::Upscale(picture, {0, 0, picture->Size().x, picture->Size().y}, factor, 0.55f);
        if (!large) return (*shared)[path] = picture;
        large->ReleasePixels();
        return (*shared)[path] = large;
    }
    return nullptr;
}

}  // namespace

Ref<Texture> ZoSkillIcons::Get(const ZoSkillCatalog::Skill& skill) {
    auto [icon, isNew] = icons->try_emplace(skill.Id);
    // An empty result is stored as well, so a skill without a picture is not searched for again
    // until Reset.
    if (isNew) icon->second = Load(skill);
    return icon->second;
}

void ZoSkillIcons::Reset() {
    icons.Reset();
    shared.Reset();
}

}  // namespace ZoMobile
