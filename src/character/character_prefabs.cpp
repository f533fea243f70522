/*
 * Finds the template for a race and class, loads it and stands a copy with its rig below an actor.
 * TryInstantiate goes through TryLoad, and that through TryPath, so the first step that fails ends
 * the chain. TryPrepare follows the same path to a template and can be asked beforehand whether
 * the wait is over.
 */
#include "character/character_prefabs.h"

#include "catalogs/combat_skill_rules.h"
#include "character/character_class.h"
#include "character/rig/character_rig.h"
#include "character/surface_materials.h"
#include "content/async_cache.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {

namespace {

/// The base class of a class and its promotions; 0 for a class without a figure.
int BodyCode(std::uint16_t classId) {
    constexpr int YsgarBody = 13;
    return IsYsgar(classId) ? YsgarBody : int(ZoCombatSkillRules::LineOf(classId));
}

// Some races borrow the figure of another: with body 13, races 5 and 6 use 1, and 14 uses 11; with
// other bodies 5 uses 4.
int TemplateRace(int race, int body) {
    if (body != 13) return race == 5 ? 4 : race;
    return race == 5 || race == 6 ? 1 : race == 14 ? 11 : race;
}

/// Moves the figure so that its lowest point is on the actor's ground.
void Ground(SceneObject& model, const SceneObject& actor) {
    // Only active parts count. A model without a box stays where it is.
    const auto box = BoxBelow(model, Among::Active);
    if (box) model.SetPosition(model.Position() + Vec3(0, actor.Position().y - box->Min().y, 0));
}

}  // namespace

// Skinned meshes are measured vertex by vertex in world space, other renderers by their box, and
// disabled ones not at all. If the actor stands at height 2 and the lowest point is at 1.7, the
// model rises by 0.3. With nothing to measure, bottom stays infinite and the model is not moved.
void ZoCleanCharacterPrefabs::SeatByPose(SceneObject& model, const SceneObject& actor) {
    float bottom = std::numeric_limits<float>::infinity();
    std::vector<Vec3> vertices;
    for (const Renderer* renderer : model.AllBelow<Renderer>()) {
        if (!renderer->Enabled()) continue;
        const auto* skin = dynamic_cast<const SkinnedRenderer*>(renderer);
        if (!skin || !skin->mesh) {
            bottom = std::min(bottom, renderer->Box().Min().y);
            continue;
        }
        skin->ReadPose(vertices);
        const Mat4 toWorld = skin->Owner().ToWorld();
        for (const Vec3& vertex : vertices) bottom = std::min(bottom, TransformPoint(toWorld, vertex).y);
    }
    if (std::isfinite(bottom)) model.SetPosition(model.Position() + Vec3(0, actor.Position().y - bottom, 0));
}

std::string ZoCleanCharacterPrefabs::TryPath(std::uint8_t race, std::uint16_t classId, std::string& error) {
    error.clear();
    const int body = BodyCode(classId);
    if (!body) {
        error = "Unsupported job class " + std::to_string(classId);
        return {};
    }
    // The series follows the race shown, not the one asked for: race 14 with class 213 becomes
    // race 11 and body 13, hence "r11_c213", while race 5 with class 113 gives "r1_c113".
    const int shown = TemplateRace(race, body), series = shown < 10 ? 100 : 200;
    return "CharacterCleanPrefabs/r" + std::to_string(shown) + "_c" + std::to_string(series + body);
}

bool ZoCleanCharacterPrefabs::TryPrepare(std::uint8_t race, std::uint16_t classId) {
    std::string error;
    const std::string path = TryPath(race, classId, error);
    Ref<ObjectTemplate> loaded;
    // A class without a figure counts as ready, or whoever waits for it would wait forever. The
    // reason is dropped here; TryLoad gives it again.
    return path.empty() || ZoAsyncResourceCache::TryLoad(path, loaded);
}

Ref<ObjectTemplate> ZoCleanCharacterPrefabs::TryLoad(std::uint8_t race, std::uint16_t classId,
                                                     std::string& error) {
    const std::string path = TryPath(race, classId, error);
    // TryPath has already written the reason.
    if (path.empty()) return nullptr;
    auto loaded = ZoAsyncResourceCache::Load<ObjectTemplate>(path);
    if (!loaded) error = "Clean prefab missing: " + path;
    return loaded;
}

ZoCleanCharacterRig* ZoCleanCharacterPrefabs::TryInstantiate(SceneObject* actor, std::uint8_t race,
                                                             std::uint16_t classId, std::string& error) {
    if (!actor) {
        error = "Actor is null";
        return nullptr;
    }
    auto prefab = TryLoad(race, classId, error);
    if (!prefab) return nullptr;
    SceneObject& model = prefab->Copy(actor);
    model.SetName("CleanCharacterModel");
    ZoCleanSurfaceMaterials::Apply(&model);
    Ground(model, *actor);
    SceneObject* root = model.Child("ModelRoot");
    auto* rig = root ? ZoCleanCharacterRig::TryAttach(actor, root, race, classId, error) : nullptr;
    if (!root) error = "Clean prefab has no ModelRoot";
    // The copy is already a child of the actor by now, so it must be removed when either the root
    // or the rig is lacking.
    if (!rig) model.Destroy();
    return rig;
}

}  // namespace ZoMobile
