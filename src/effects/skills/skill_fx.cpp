#include "effects/skills/skill_fx.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "actors/targets.h"
#include "base/clock.h"
#include "base/numbers.h"
#include "catalogs/combat_skill_rules.h"
#include "engine/draw/camera.h"
#include "engine/draw/mesh_renderer.h"
#include "engine/draw/painted_texture.h"
#include "engine/draw/shapes.h"
#include "quality/performance_manager.h"
#include "quality/performance_policy.h"
#include "quality/performance_settings.h"
#include "session/self/magic_process.h"
#include "world/terrain/ground.h"

namespace ZoMobile {

namespace {

namespace Rules = ZoCombatSkillRules;

constexpr float ProjectileSpeed = 50;  // metres a second
constexpr float HandHeight = 1.2f, ChestHeight = 1;
constexpr Color Blessing{1, 0.78f, 0.35f, 1};

Ref<Material> MakeGlow(const std::function<float(float)>& light, bool solid = false) {
    constexpr int size = 64;
    auto material = Material::Make("Effect");
    material->Set("_BaseMap", PaintTexture(size, size, [&](Vec2 pixel) {
                      return Color(1, 1, 1,
                                   Clamp01(light(glm::length((pixel + 0.5f) / float(size) * 2.0f - 1.0f))));
                  }));
    // Added light is lost on bright ground.
    if (solid) material->Set("_DstBlend", float(Blend::OneMinusSourceAlpha));
    return material;
}
/// A soft ball of light.
const Ref<Material>& Ball() {
    static const Ref<Material> material =
        MakeGlow([](float away) { return std::pow(std::max(1 - away, 0.0f), 1.8f) * 1.4f; });
    return material;
}
const Ref<Material>& Ring() {
    static const Ref<Material> material =
        MakeGlow([](float away) { return std::exp(-std::pow((away - 0.82f) / 0.07f, 2.0f)); }, true);
    return material;
}
/// Two circles with a clear middle.
const Ref<Material>& Mark() {
    static const Ref<Material> material = MakeGlow(
        [](float away) {
            return std::exp(-std::pow((away - 0.8f) / 0.12f, 2.0f)) +
                   0.8f * std::exp(-std::pow((away - 0.3f) / 0.12f, 2.0f)) + (away < 0.8f ? 0.3f : 0);
        },
        true);
    return material;
}

/// What a skill does has a colour.
Color ColorOf(const ZoSkillCatalog::Skill& skill) {
    constexpr int ice = 6, lightning = 7;  // trees of mages
    if (Rules::HasType(skill, 2)) return {1, 0.9f, 0.65f, 1};
    if (Rules::IsAttack(skill) && Rules::LineOf(int(skill.Id / 1000)) == Rules::ClassLine::Mage) {
        if (skill.Category == ice) return {0.4f, 0.75f, 1, 1};
        if (skill.Category == lightning) return {0.75f, 0.6f, 1, 1};
    }
    if (Rules::IsAttack(skill))
        return Rules::HasType(skill, 3) ? Color(1, 0.5f, 0.18f, 1) : Color(1, 0.85f, 0.7f, 1);
    return Rules::HasType(skill, 3) ? Color(0.4f, 1, 0.45f, 1) : Blessing;
}

/// A light that grows, fades, and may fly from one place to another.
class SkillLight final : public Component {
public:
    static constexpr int AfterAnimationOrder = StateVisualsOrder;

    Color color{1};
    float life = 0.4f, from = 0.5f, to = 1;  ///< seconds and metres across
    float length = 1;                        ///< as often as wide, along its way
    bool flat = false;                       ///< lies on the ground
    Vec3 start{0}, end{0};
    Ref<SceneObject> follows;  ///< what it flies to, or stays with
    float height = 0;          ///< over that one's feet

    static SkillLight& Make(const Ref<Material>& look) {
        SceneObject& object = SceneObject::Make("SkillLight");
        auto& renderer = object.Add<MeshRenderer>();
        renderer.mesh = Shapes::Quad();
        renderer.SetMaterial(look);
        renderer.castsShadows = renderer.receivesShadows = false;
        return object.Add<SkillLight>();
    }

    void OnCreated() override { born_ = Clock::Time(); }
    void OnAfterAnimation() override {
        const float share = (Clock::Time() - born_) / life;
        if (share >= 1) return Owner().Destroy();
        if (follows) end = follows->Position() + Vec3(0, height, 0);
        const Vec3 at = start == Vec3(0) ? end : start + (end - start) * share;
        Owner().SetPosition(at);
        const float size = Lerp(from, to, share);
        const float fade = start == Vec3(0) ? 1 - share * share : 1;
        Owner().Get<MeshRenderer>()->overrides.Set("_BaseColor", Vec4(Vec3(color), color.a * fade));
        Owner().SetLocalScale({size, size * length, size});
        Owner().SetRotation(Turned(at));
    }

private:
    /// Towards the camera, with its length along its way.
    Quat Turned(Vec3 at) const {
        if (flat) return FromEuler({90, 0, 0});
        const Camera* camera = Camera::Main();
        const Vec3 view = camera ? at - camera->Owner().Position() : Vec3(0, 0, 1);
        const Vec3 way = length > 1 ? end - start : Vec3(0, 1, 0);
        const Vec3 across = glm::cross(way, view);
        return glm::length(across) < 1e-4f ? LookRotation(view) : LookRotation(glm::cross(across, way), way);
    }

    float born_ = 0;
};

void Burst(const Color& color, SceneObject* on, Vec3 at, float size) {
    for (bool ring : {false, true}) {
        auto& light = SkillLight::Make(ring ? Ring() : Ball());
        light.color = color;
        light.life = ring ? 0.45f : 0.3f;
        light.from = size * (ring ? 0.4f : 0.8f);
        light.to = size * (ring ? 1.8f : 1.2f);
        light.flat = ring;
        light.follows = on;
        light.height = ring ? 0.15f : ChestHeight;
        light.end = at + Vec3(0, ring ? 0.15f : 0.5f, 0);
    }
}

}  // namespace

void ZoSkillFxRenderer::Play(std::uint32_t skillId, SceneObject* caster, SceneObject* target,
                             std::uint8_t stage, std::optional<Vec3> area, std::optional<Vec3> impact) {
    const Skill* skill = ZoSkillCatalog::TryGet(skillId);
    if (!skill || !caster || ZoPerformanceSettings::Current().hideSkillFx) return;
    const Color color = ColorOf(*skill);
    const bool arrow = Rules::HasType(*skill, 2);
    if (stage == SkillStep::Cast && !arrow && skill->CastTime > 0) {
        auto& light = SkillLight::Make(Ring());
        light.color = color;
        light.life = float(skill->CastTime) / 10;
        light.from = 0.6f;
        light.to = 1.8f;
        light.flat = true;
        light.follows = caster;
        light.height = 0.1f;
    }
    const auto spot = impact ? impact : area;
    if (stage == SkillStep::Flight && (target || spot)) {
        auto& light = SkillLight::Make(Ball());
        light.color = color;
        light.start = caster->Position() + Vec3(0, HandHeight, 0);
        light.end = spot ? *spot : target->Position() + Vec3(0, ChestHeight, 0);
        light.follows = spot ? nullptr : target;
        light.height = ChestHeight;
        light.life = ProjectileFlightSeconds(*skill, light.start, light.end);
        light.from = light.to = arrow ? 0.12f : 0.7f;
        light.length = arrow ? 10 : 1;
    }
    if (stage == SkillStep::Effect && !ZoSkillCatalog::IsRecoveryPotion(*skill)) {
        const float size = Rules::IsArea(*skill) ? std::max(float(skill->AreaRadius), 1.0f) : 1.2f;
        SceneObject* on = spot ? nullptr : target ? target : caster;
        Burst(color, on, spot ? *spot : on->Position(), size);
    }
}

float ZoSkillFxRenderer::ProjectileFlightSeconds(const Skill&, Vec3 from, Vec3 to) {
    return std::clamp(glm::distance(from, to) / ProjectileSpeed, 0.05f, 10.0f);
}

std::optional<Vec3> ZoSkillFxRenderer::AreaPoint(const MagicProcessInfo& step) {
    const Skill* skill = step.TargetId == -1 ? ZoSkillCatalog::TryGet(step.SkillId) : nullptr;
    if (!skill || skill->Moral < Rules::FirstAreaOnGround || skill->Moral > Rules::AroundFriends) return {};
    return Vec3(step.X, step.Y, step.Z);
}

std::optional<Vec3> ZoSkillFxRenderer::ImpactPoint(const MagicProcessInfo& step) {
    const Skill* skill = ZoSkillCatalog::TryGet(step.SkillId);
    if (step.Stage != SkillStep::Effect || step.TargetId != -1 || (!step.X && !step.Z) || !skill ||
        skill->Moral != Rules::OnFoe || (!skill->ProjectileFx && !Rules::HasType(*skill, 2)))
        return {};
    Vec3 point(step.X, step.Y, step.Z);
    float ground = 0;
    if (WorldGround::TryGetHeight(point.x, point.z, ground) && std::abs(ground - point.y) <= 1)
        point.y = ground + 0.1f;
    return point;
}

bool ZoSkillFxRenderer::TryBeginRemoteSkillVisual(const SceneObject& caster) {
    // Of each world, so that a fight in the background takes nothing from the one that is seen.
    struct Begun {
        std::int64_t frame = -1;
        int count = 0;
    };
    const ZoPerformanceOptions& options = ZoPerformanceSettings::Current();
    const auto* manager = ZoPerformanceManager::Instance();
    if (!options.enabled || (manager && manager->IsLocal(caster))) return true;
    auto& begun = caster.InWorld().Part<Begun>();
    if (begun.frame != Clock::FrameNumber()) begun = {Clock::FrameNumber()};
    const Vec3 way = caster.Position() - (manager ? manager->ViewOrigin() : Vec3(0));
    const bool allowed = ZoPerformancePolicy::AllowRemoteSkillVisual(
        true, false, glm::dot(way, way),
        ZoPerformancePolicy::SkillVisualRange(options.viewDistance, options.distantEffects), begun.count,
        ZoPerformancePolicy::RemoteSkillVisualBudget(options.distantEffects));
    begun.count += allowed;
    return allowed;
}

void ZoSkillFxRenderer::PlayHit(const SceneObject& attacker, SceneObject& target, float height) {
    if (ZoPerformanceSettings::Current().hideSkillFx || !TryBeginRemoteSkillVisual(attacker)) return;
    auto& light = SkillLight::Make(Ball());
    light.color = {1, 0.85f, 0.6f, 1};
    light.life = 0.18f;
    light.from = 0.7f;
    light.to = 1.3f;
    light.follows = &target;
    light.height = height;
}

void ZoSkillFxRenderer::PlayStandaloneEffect(std::uint32_t id, SceneObject& actor) {
    if (!id || ZoPerformanceSettings::Current().hideSkillFx || !TryBeginRemoteSkillVisual(actor)) return;
    const Skill* skill = ZoSkillCatalog::TryGet(id);
    Burst(skill ? ColorOf(*skill) : Blessing, &actor, actor.Position(), 1.6f);
}

void ZoSkillFxRenderer::PlayAnvilResult(std::uint8_t result, Vec3 place) {
    if (result <= 1) Burst(result ? Blessing : Color(0.8f, 0.15f, 0.1f, 1), nullptr, place, 3);
}

SceneObject& ZoSkillFxRenderer::PlayPersistentEffect(int effect, SceneObject& object) {
    constexpr int firstNation = 10039, secondNation = 10036;
    const bool center = effect == firstNation || effect == secondNation;
    SceneObject& light = SceneObject::Make("PersistentEffect", &object);
    light.SetLocalPosition({0, 0.12f, 0});
    light.SetLocalRotation(FromEuler({90, 0, 0}));
    light.SetLocalScale(Vec3(center ? 2.6f : 1.1f));
    auto& renderer = light.Add<MeshRenderer>();
    renderer.mesh = Shapes::Quad();
    renderer.SetMaterial(Mark());
    renderer.overrides.Set("_BaseColor", effect == secondNation  ? Vec4(1, 0.35f, 0.25f, 1)
                                         : effect == firstNation ? Vec4(0.35f, 0.65f, 1, 1)
                                                                 : Vec4(1, 0.55f, 0.1f, 1));
    renderer.castsShadows = renderer.receivesShadows = false;
    return light;
}

}  // namespace ZoMobile
