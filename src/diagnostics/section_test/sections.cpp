/*
 * Builds the list of switches that the section test goes through: display settings, ground
 * materials and groups of objects. A section is a name with an Off and an On action, made by
 * Setting for a value, by Disabling for components or by Hiding for objects, and Together joins
 * several into one. Adding sections switches nothing yet. Settings note the value to return to
 * while they are built, so the world must be in its normal state then, whereas Disabling and
 * Hiding note what they changed when Off runs.
 */
#include "diagnostics/section_test/sections.h"

#include <algorithm>

#include "actors/local_player.h"
#include "base/numbers.h"
#include "engine/canvas/canvas.h"
#include "engine/draw/camera.h"
#include "engine/draw/passes/pipeline.h"
#include "engine/draw/renderers/renderer.h"
#include "engine/physics/collider.h"
#include "ui/ui_canvas.h"

namespace ZoMobile {

namespace {

using Objects = std::vector<Ref<SceneObject>>;

// Objects of exactly these names get no section of their own in AddObjectSections.
constexpr std::string_view Kept[] = {"OnlineSessionBridge", "MainCamera", "EventSystem", "ZoUiCanvas"};
constexpr std::string_view BloomName = "ZoScreenBloom", Nameplates = "ZoNameplates";

/// Sets a value of a camera or of the pipeline, and later what it was before.
template <class T>
Section Setting(std::string name, std::function<T*()> place, T off) {
    // Makes an action that looks the place up when it runs and does nothing if it is gone by then.
    auto set = [place](T value) {
        return [place, value] {
            if (T* setting = place()) *setting = value;
        };
    };
    // The value for On is read right here, so place must give a valid pointer while the section is
    // built. A shadow distance of 50 gives an Off that sets 0 and an On that sets 50.
    return {std::move(name), set(off), set(*place())};
}
// The camera is checked at each use, and a null place makes the action do nothing. It must exist
// while the section is built.
template <class T>
Section Setting(std::string name, Ref<Camera> camera, T CameraSettings::*field, T off) {
    return Setting<T>(
        std::move(name), [=] { return camera ? &(camera.Get()->*field) : nullptr; }, off);
}
/// The test runs in the world whose pipeline it is, and does not outlast that.
template <class T>
Section Setting(std::string name, T& value, T off) {
    return Setting<T>(
        std::move(name), [&value] { return &value; }, off);
}

// Both actions hold copies of the parts, which still work together, because Disabling and Hiding
// share their lists between copies. On runs the parts in the same order as Off, not in reverse.
Section Together(std::string name, Sections parts) {
    auto all = [parts](std::function<void()> Section::*action) {
        return [parts, action] {
            for (const Section& part : parts) (part.*action)();
        };
    };
    return {std::move(name), all(&Section::Off), all(&Section::On)};
}

/// Disables those of the components that are enabled at that time.
Section Disabling(std::string name, std::function<std::vector<Component*>()> find) {
    // Shared by both actions and their copies, so that On finds what Off has noted.
    const auto disabled = std::make_shared<std::vector<Ref<Component>>>();
    return {std::move(name),
            [=] {
                // All finds are noted before the first is disabled. Those that were disabled
                // already are left out, or On would enable what the game had turned off.
                for (Component* component : find())
                    if (component->Enabled()) disabled->emplace_back(component);
                for (const auto& component : *disabled)
                    if (component) component->SetEnabled(false);
            },
            [=] {
                // Emptied while it is read, so a second On does nothing and the next Off starts
                // with a new list.
                for (const auto& component : std::exchange(*disabled, {}))
                    if (component) component->SetEnabled(true);
            }};
}

// Runs when the section is switched off, so canvases that appeared since the list was built are
// covered too.
std::vector<Component*> AllCanvases() {
    std::vector<Component*> all;
    for (const World* world : World::All())
        for (Canvas* canvas : world->FindAll<Canvas>()) all.push_back(canvas);
    return all;
}

Section Hiding(std::string name, Objects objects) {
    const auto hidden = std::make_shared<Objects>();
    const Section hide{{},
                       [=] {
                           // Notes only objects that are active now, so that On does not bring
                           // back what the game has hidden itself.
                           for (const auto& object : objects)
                               if (object && object->Active())
                                   hidden->push_back(object), object->SetActive(false);
                       },
                       [=] {
                           for (const auto& object : std::exchange(*hidden, {}))
                               if (object) object->SetActive(true);
                       }};
    // The character must not fall while what it stands on is away.
    const Section hold = Disabling({}, [=]() -> std::vector<Component*> {
        // Looked up on each Off. Only a collider that is no trigger can carry the character, so
        // hiding mere decoration leaves the player running.
        LocalPlayer* self = LocalPlayer::Find();
        auto solid = [](const Ref<SceneObject>& object) {
            return object && std::ranges::any_of(object->AllBelow<Collider>(),
                                                 [](auto* body) { return !body->Trigger(); });
        };
        if (self && std::ranges::any_of(objects, solid)) return {self};
        return {};
    });
    // The character is held before the objects go. Both happen in one call, with no frame between
    // them.
    return Together(std::move(name), {hold, hide});
}

// One section for each kind of nameplate instead of one for each plate. Names are cut at the first
// underscore, so Mob_12 and Mob_13 would share the group Mob. A name that begins with an
// underscore, or has none, is a group by its full name.
void AddGroups(Sections& sections, const SceneObject& plates) {
    std::vector<std::pair<std::string, Objects>> groups;
    for (SceneObject* plate : plates.Children()) {
        if (!plate->Active()) continue;
        const std::string& name = plate->Name();
        const std::string prefix = name.starts_with('_') ? name : name.substr(0, name.find('_'));
        auto group = std::ranges::find(groups, prefix, &std::pair<std::string, Objects>::first);
        // Inserted at the end, so the groups keep the order in which they first appear.
        if (group == groups.end()) group = groups.insert(group, {prefix, {}});
        group->second.emplace_back(plate);
    }
    for (const auto& [prefix, members] : groups)
        sections.push_back(Hiding(fmt::format("Nick yazıları/{} ({})", prefix, members.size()), members));
}

// A section for the whole object, and where it helps to narrow a cost down, one for each of its
// larger children. Each section adds two samples to the test, hence the limits on the children.
void AddWithChildren(Sections& sections, SceneObject& root) {
    constexpr std::size_t FewestChildren = 4, MostChildren = 40;
    sections.push_back(Hiding(root.Name() + (root.Child(BloomName) ? " [parlama dahil]" : ""), {&root}));
    // Canvases and statues are split into all their active children, however many. Others are
    // split only with 4 to 40 children, and only into active ones that have children themselves.
    // So a plain root with 3 children gets one section, and one with 10, of which 6 qualify, gets
    // seven.
    const bool all = root.Get<Canvas>() || root.Name().find("Statue") != std::string::npos;
    if (!all && (root.Children().size() < FewestChildren || root.Children().size() > MostChildren)) return;
    for (SceneObject* child : root.Children())
        if (child->Active() && (all || !child->Children().empty()))
            sections.push_back(
                Hiding(root.Name() + "/" + child->Name() +
                           (child->Name() == BloomName ? " [yalnız parlama; HDR/post açık kalır]" : ""),
                       {child}));
}

}  // namespace

void AddDisplaySections(Sections& sections, Camera* camera, float& holdScale) {
    RenderPipeline& pipeline = RenderPipeline::Current();
    sections.push_back(Disabling("Arayüz çizimi kapalı (tüm Canvas'lar; kodları çalışır)", AllCanvases));
    if (camera) {
        // Camera and pipeline each have their own HDR switch, and the section turns both off.
        const Section hdr =
            Together(camera->postProcessing ? "Yalnız HDR kapalı (parlama açık kalır)" : "HDR kapalı",
                     {Setting({}, camera, &CameraSettings::hdr, false), Setting({}, pipeline.hdr, false)});
        // Reuses the HDR section, so the difference between the two results hints at what the
        // bloom costs alone.
        if (camera->postProcessing)
            sections.push_back(Together("Parlama + HDR (post-process) kapalı",
                                        {Setting({}, camera, &CameraSettings::postProcessing, false), hdr}));
        // Offered only if both switches are on now; otherwise there is no HDR to save.
        if (camera->hdr && pipeline.hdr) sections.push_back(hdr);
        if (camera->clear == ClearTo::Sky)
            sections.push_back(
                Setting("Gökyüzü kapalı (düz renk)", camera, &CameraSettings::clear, ClearTo::Color));
        sections.push_back(
            Setting(fmt::format("Görüş mesafesi yarım (şu an {} m)", Fixed(camera->farthest, 0)), camera,
                    &CameraSettings::farthest, camera->farthest / 2));
    }
    if (pipeline.samples > 1)
        sections.push_back(
            Setting(fmt::format("MSAA kapalı (şu an {}x)", pipeline.samples), pipeline.samples, 1));
    if (pipeline.shadowDistance > 0)
        sections.push_back(
            Setting(fmt::format("Gölge kapalı (şu an {} m)", Fixed(pipeline.shadowDistance, 0)),
                    pipeline.shadowDistance, 0.0f));
    // Each scale is taken from the present one, so the steps do not build on each other: at 0.8
    // the first gives 0.68. The value is the one that the probe writes to the pipeline before
    // drawing, not the pipeline's own.
    for (int percent : {85, 70, 50})
        sections.push_back(
            Setting(fmt::format("Çözünürlük %{}", percent), holdScale, holdScale * float(percent) / 100));
}

void AddTerrainSections(Sections& sections, const Scene& scene) {
    // Materials that have both ground properties, each listed once however many renderers share
    // it.
    std::vector<Ref<Material>> materials;
    // Not only below the terrain: the fast ground draws in its place, from a root of its own.
    for (const SceneObject* root : scene.Roots())
        for (const Renderer* renderer : root->AllBelow<Renderer>())
            for (const Ref<Material>& material : renderer->Materials())
                if (material && material->Has("_SeamBlend") && material->Has("_TileMipLimit") &&
                    !std::ranges::count(materials, material))
                    materials.push_back(material);
    // Each property is tested on its own, over all the ground materials together.
    for (const auto& [name, property] :
         {std::pair("Zemin: dikiş karışımı kapalı", Property("_SeamBlend")),
          {"Zemin: mip hesabı kapalı (uzak zemin kumlanır)", "_TileMipLimit"}}) {
        Sections each;
        bool used = false;
        for (const Ref<Material>& material : materials) {
            auto set = [material, property = property](float value) {
                return [=] {
                    if (material) material->Set(property, value);
                };
            };
            // Each material returns to its own former number, as they may differ.
            each.push_back({{}, set(0), set(material->Number(property))});
            used |= material->Number(property) > 0;
        }
        // If the property is above zero on none of the materials, setting it to 0 would change
        // nothing worth two samples.
        if (used) sections.push_back(Together(name, each));
    }
}

void AddObjectSections(Sections& sections, const Scene& scene, const SceneObject& host) {
    std::vector<SceneObject*> candidates(scene.Roots().begin(), scene.Roots().end());
    // Searched in the whole world, since the nameplates may lie outside this scene's roots. The
    // check below keeps them from being handled twice.
    SceneObject* plates = scene.InWorld().FindNamed(Nameplates);
    if (plates && !std::ranges::count(candidates, plates)) candidates.push_back(plates);
    // The windows would lose what they are in the middle of.
    const Canvas* windows = ZoUiCanvas::Find();
    Objects entities;
    for (SceneObject* object : candidates) {
        // The test lives on the host. Deactivating it or an object above it would disable the
        // probe, which destroys itself on that and so ends the test.
        if (!object->Active() || object == &host || host.IsBelow(*object)) continue;
        // Gathered into one section, as a crowd with a section each would make the test endless.
        if (object->Name().starts_with("NetEntity_"))
            entities.emplace_back(object);
        else if (object == plates)
            AddGroups(sections, *object);
        else if (!std::ranges::count(Kept, object->Name()) && object->Tag() != LocalPlayer::Tag &&
                 !object->Get<Camera>() && !(windows && object == &windows->Root().Owner()))
            AddWithChildren(sections, *object);
    }
    // The number in the name is the count at the time of building; those that vanish before their
    // turn are passed over by Hiding.
    if (!entities.empty())
        sections.push_back(Hiding(fmt::format("Oyuncu/NPC/mob ({})", entities.size()), entities));
}

}  // namespace ZoMobile
