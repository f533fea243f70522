/*
 * Creates template objects in the scene that ObjectBuilder::Asleep gives and makes usable objects
 * by cloning a root and then placing the clone. CopyOf does so at once, while CopyLater puts a
 * shared CopyState into `waiting`, which CopyWaitingTemplates works off a few at a time.
 * ObjectPool clones only when it has no resting object to hand out.
 */
#include "engine/scene/templates.h"

#include "engine/scene/inner.h"
#include "engine/scene/object_builder.h"

namespace ZoMobile {
inline namespace Engine {

static constexpr int CopiesPerFrame = 4;

Ref<ObjectTemplate> ObjectTemplate::Parse(std::string name, const JsonValue& tree) {
    ObjectRecord record;
    FromJson(tree, record);
    return MakeAsset<ObjectTemplate>(std::move(name),
                                     *ObjectBuilder::Read({&record, 1}, ObjectBuilder::Asleep()).front());
}

// For "props/pole" the root is called "pole". Without a slash, npos + 1 wraps to 0 and the whole
// name is kept.
Ref<ObjectTemplate> ObjectTemplate::Build(std::string name,
                                          const std::function<void(SceneObject& root)>& build) {
    // An object is called after its file, not after the folders above.
    SceneObject& root = ObjectBuilder::Make(name.substr(name.rfind('/') + 1), ObjectBuilder::Asleep());
    Ref<ObjectTemplate> made = MakeAsset<ObjectTemplate>(std::move(name), root);
    build(root);
    return made;
}

Ref<ObjectTemplate> ObjectTemplate::Of(const SceneObject& object) {
    return MakeAsset<ObjectTemplate>(object.Name(), ObjectBuilder::Clone(object));
}

ObjectTemplate::~ObjectTemplate() {
    // The root may have been destroyed before; the Ref then reads as none.
    if (root_) root_->Destroy();
}

SceneObject& ObjectTemplate::CopyOf(const SceneObject& object, SceneObject* parent) {
    Scene& scene = parent ? parent->InScene() : Scenes::Active();
    SceneObject& copy = ObjectBuilder::Clone(object);
    ObjectBuilder::Place(copy, parent, scene);
    return copy;
}

// ---- Copies in later frames

struct CopyState {
    Ref<ObjectTemplate> of;
    Ref<SceneObject> parent;
    // Tells a copy that was asked for without a parent from one whose parent has gone since, as
    // `parent` is null in both cases.
    bool asRoot;
    // Fixed when the copy is requested, so a later change of the active scene does not redirect
    // it.
    Ref<Scene> scene;
    bool done = false;
    Ref<SceneObject> result;
};
static std::vector<std::shared_ptr<CopyState>> waiting;

ObjectTemplate::Copying ObjectTemplate::CopyLater(SceneObject* parent) const {
    Copying copying;
    copying.state_ = std::make_shared<CopyState>(CopyState{const_cast<ObjectTemplate*>(this), parent, !parent,
                                                           parent ? &parent->InScene() : &Scenes::Active()});
    waiting.push_back(copying.state_);
    return copying;
}

bool ObjectTemplate::Copying::Done() const { return state_ && state_->done; }
SceneObject* ObjectTemplate::Copying::Result() const { return state_ ? state_->result.Get() : nullptr; }

void CopyWaitingTemplates() {
    std::size_t next = 0;
    for (int copies = 0; next < waiting.size() && copies < CopiesPerFrame; ++next) {
        // A copy of the pointer and an index, because callbacks may call CopyLater and make
        // `waiting` move its elements.
        auto copying = waiting[next];
        // The two owners are `waiting` and this local variable.
        if (copying.use_count() == 2) continue;  // nobody waits for it any more
        copying->done = true;
        // When the scene or the wanted parent is gone, the request ends as done with a null
        // result. Like a cancelled one, it does not use up a place among the four.
        if (!copying->scene || (!copying->asRoot && !copying->parent)) continue;
        ++copies;
        SceneObject& copy = ObjectBuilder::Clone(copying->of->Root());
        // Set before Place, so code that runs during placing can already read the result.
        copying->result = &copy;
        ObjectBuilder::Place(copy, copying->parent.Get(), *copying->scene);
    }
    // Only the handled front goes; requests beyond the limit keep their order for the next call.
    waiting.erase(waiting.begin(), waiting.begin() + static_cast<std::ptrdiff_t>(next));
}

void ForgetWaitingCopies() { waiting.clear(); }

// ---- Pools

ObjectPool::~ObjectPool() {
    // Objects that are still taken are not touched.
    for (auto& object : resting_)
        if (object) object->Destroy();
}

SceneObject& ObjectPool::Take(SceneObject* parent) {
    Scene& scene = parent ? parent->InScene() : Scenes::Active();
    while (!resting_.empty() && !resting_.back()) resting_.pop_back();
    // The object returned last is taken first. Refs at the end whose objects were destroyed
    // meanwhile have just been dropped, so back() is alive here.
    SceneObject* object = resting_.empty() ? &ObjectBuilder::Clone(template_->Root()) : resting_.back().Get();
    if (!resting_.empty()) resting_.pop_back();
    ObjectBuilder::CountUse(*object);
    ObjectBuilder::Place(*object, parent, scene);
    return *object;
}

void ObjectPool::Return(SceneObject& object) {
    if (!object.Alive()) return;
    // With no parent it becomes a root of the sleeping scene, away from the one it was used in.
    ObjectBuilder::Place(object, nullptr, ObjectBuilder::Asleep());
    resting_.push_back(&object);
}

}  // namespace Engine
}  // namespace ZoMobile
