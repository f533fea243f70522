#include "catalogs/skill_catalog.h"

#include <unordered_map>

namespace ZoMobile {

namespace {

std::unordered_map<std::uint32_t, ZoSkillCatalog::Skill>& Table() {
    static std::unordered_map<std::uint32_t, ZoSkillCatalog::Skill> table;
    return table;
}

}  // namespace

const ZoSkillCatalog::Skill* ZoSkillCatalog::TryGet(std::uint32_t id) {
    auto found = Table().find(id);
    return found == Table().end() ? nullptr : &found->second;
}

void ZoSkillCatalog::Use(std::vector<Skill> rows) {
    Table().clear();
    for (Skill& row : rows) Table().insert_or_assign(row.Id, std::move(row));
}

}  // namespace ZoMobile
