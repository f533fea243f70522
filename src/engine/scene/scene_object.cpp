/*
 * The tree of scene objects lives here: making, moving, switching, searching and destroying them,
 * with their components told of it. Changes to the tree go through Unlink and Link, which keep
 * parent, scene, sibling lists and stale placements in agreement. Activity is then spread in two
 * steps: first the flags of the whole branch are set, then each affected component is settled, so
 * callbacks see a finished state. Callbacks may change the tree, which is why lists are copied and
 * life is checked again around them. Destroy marks a whole branch as ending before any callback
 * runs.
 */
#include "engine/scene/scene_object.h"

#include <algorithm>

#include "base/clock.h"
#include "base/errors.h"
#include "engine/scene/inner.h"
#include "engine/scene/skeleton.h"

namespace ZoMobile {
inline namespace Engine {

// Without a parent the object becomes a root of the active scene, and asking for that may create
// one. The object is linked before its activity is worked out, since that depends on what is above
// it.
SceneObject& SceneObject::Make(std::string name, SceneObject* parent) {
    if (parent) parent->RequireLiving();
    Scene& scene = parent ? *parent->scene_ : Scenes::Active();
    auto* object = new SceneObject(std::move(name));
    object->Link(parent, scene);
    object->RefreshActivity();
    if (parent) parent->TellChildrenChanged();
    return *object;
}

World& SceneObject::InWorld() const { return scene_->InWorld(); }

void SceneObject::RequireLiving() const {
    if (ending_) detail::ThrowDeadReference();
}

void SceneObject::SetName(std::string name) { name_ = std::move(name); }
void SceneObject::SetTag(std::string tag) { tag_ = std::move(tag); }

void SceneObject::SetLayer(int layer) {
    if (layer < 0 || layer > 31) throw ArgumentError("there is no layer " + std::to_string(layer));
    layer_ = layer;
}
void SceneObject::SetLayerBelow(int layer) {
    // Checks the number as well, so a wrong layer throws before anything has changed.
    SetLayer(layer);
    for (SceneObject* child : children_) child->SetLayerBelow(layer);
}

// ---- The tree

std::vector<SceneObject*>& SceneObject::Siblings() const {
    return parent_ ? parent_->children_ : scene_->roots_;
}

// The object must be in no sibling list when this is called. Parent and scene are set first
// because Siblings reads both.
void SceneObject::Link(SceneObject* parent, Scene& scene) {
    parent_ = parent;
    // A whole branch shares one scene, so looking at its top is enough.
    if (scene_ != &scene) EnterScene(scene);
    Siblings().push_back(this);
    MarkMoved();
}

// Leaves parent_ and scene_ as they are, since the steps in here still need them. Link sets new
// ones.
void SceneObject::Unlink() {
    if (skeleton_) skeleton_->Dissolve();
    LeaveList();
    std::erase(Siblings(), this);
}

void SceneObject::EnterScene(Scene& scene) {
    World* from = scene_ ? &scene_->InWorld() : nullptr;
    World* to = &scene.InWorld();
    // A new object has no world yet, so there is nothing to carry over. Between two worlds, the
    // counts of present components and the list of those with routines have to follow the object.
    if (from && from != to) {
        from->inner_->stale = true;
        for (Component* component : components_) {
            component->running_ = 0;
            if (component->present_) {
                from->inner_->CountPresent(*component, -1);
                to->inner_->CountPresent(*component, 1);
            }
            if (component->hasRoutines_) to->inner_->withRoutines.push_back(component);
        }
    }
    scene_ = &scene;
    for (SceneObject* child : children_) child->EnterScene(scene);
}

std::vector<Component*> SceneObject::ActiveComponentsBelow() const {
    std::vector<Component*> all;
    Visit(Among::Active, [&all](Component& component) { all.push_back(&component); });
    return all;
}

void SceneObject::MoveTo(SceneObject* parent, Scene& scene, const std::function<void()>& adjust) {
    // Components keep things in their world, so they are disabled in the old one and enabled in the new.
    // Their routines go on.
    bool changesWorld = activeInHierarchy_ && &scene.InWorld() != &InWorld();
    if (changesWorld) {
        for (Component* component : ActiveComponentsBelow()) {
            if (!component->running_) continue;
            component->EndRunning();
            component->Call(&Component::OnDisabled);
        }
        // The callbacks above may have destroyed either of the two.
        RequireLiving();
        if (parent) parent->RequireLiving();
    }
    SceneObject* before = parent_;
    Unlink();
    Link(parent, scene);
    // After linking, so that world values are converted against the new parent, and before the
    // activity, so that callbacks find the object in its final place.
    if (adjust) adjust();
    RefreshActivity();
    // An object that stays active is no change to RefreshActivity, so the components disabled
    // above have to be settled here.
    if (changesWorld)
        for (Component* component : ActiveComponentsBelow())
            if (component->Alive()) component->Settle();
    if (before) before->TellChildrenChanged();
    if (parent) parent->TellChildrenChanged();
}

void SceneObject::SetParent(SceneObject* parent, Keep keep) {
    RequireLiving();
    if (parent) parent->RequireLiving();
    if (parent == parent_) return;
    // IsBelow does not count the object itself, hence the separate test.
    if (parent && (parent == this || parent->IsBelow(*this)))
        throw ArgumentError("an object cannot hang below itself");
    // Read before the move, which makes the world values stale.
    Vec3 position = Position();
    Quat rotation = Rotation();
    glm::mat3 shape(ToWorld());
    MoveTo(parent, parent ? *parent->scene_ : *scene_, [&] {
        if (keep == Keep::Local) return;
        SetPosition(position);
        SetRotation(rotation);
        // With a scale of 1 the world matrix shows what the new parent alone does to the object;
        // the rest is the scale to set. A shape of size 6 below a parent of scale 2 gets 3. This
        // needs the rotation to be set already, and skew is dropped.
        SetLocalScale({1, 1, 1});
        glm::mat3 unscaled(ToWorld());
        // Below a parent scaled to almost nothing there is no inverse, so the scale stays 1.
        if (std::abs(glm::determinant(unscaled)) < 1e-12f) return;
        glm::mat3 scale = glm::inverse(unscaled) * shape;
        SetLocalScale({scale[0][0], scale[1][1], scale[2][2]});
    });
}

int SceneObject::SiblingIndex() const {
    auto& siblings = Siblings();
    return static_cast<int>(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void SceneObject::SetSiblingIndex(int index) {
    RequireLiving();
    auto& siblings = Siblings();
    int last = static_cast<int>(siblings.size()) - 1;
    // Any index out of range, negative ones included, means the last place.
    if (index < 0 || index > last) index = last;
    int now = SiblingIndex();
    if (index == now) return;
    auto begin = siblings.begin();
    // Rotating moves one object and keeps the order of the others: in A B C D, moving D to 1 gives
    // A D B C, and moving A to 2 gives B C A D.
    if (index < now)
        std::rotate(begin + index, begin + now, begin + now + 1);
    else
        std::rotate(begin + now, begin + now + 1, begin + index + 1);
    if (parent_) parent_->TellChildrenChanged();
}

bool SceneObject::IsBelow(const SceneObject& other) const {
    for (SceneObject* above = parent_; above; above = above->parent_)
        if (above == &other) return true;
    return false;
}

void SceneObject::TellChildrenChanged() {
    // Collected first, because a callback may add or remove components. Those that a callback has
    // ended are skipped below.
    std::vector<Component*> told;
    for (Component* component : components_)
        if (component->kind_->childrenChanged && component->created_) told.push_back(component);
    for (Component* component : told)
        if (!component->ending_) component->Call(&Component::OnChildrenChanged);
}

// ---- Activity

void SceneObject::SetActive(bool active) {
    if (!Alive()) detail::ThrowDeadReference();  // its last callbacks may still call this, to no effect
    // This compares the object's own switch. Below an inactive parent it can be on while the
    // object remains inactive.
    if (active_ == active) return;
    active_ = active;
    RefreshActivity();
}

void SceneObject::RefreshActivity() {
    SceneObject* self = this;
    RefreshActivity({&self, 1});
}

// Callbacks may change the activity of others, so this runs inside itself. Each call works on its own part at
// the end of one list, which keeps its memory.
void SceneObject::RefreshActivity(std::span<SceneObject* const> objects) {
    static std::vector<Component*> changed;
    // If an outer call has put 5 components in the list, this one works from index 5 on and cuts
    // the list back to 5 at the end.
    std::size_t first = changed.size();
    for (SceneObject* object : objects) object->SpreadActivity(changed);
    // By index, and read anew each time, since a call inside Settle may make the vector grow and
    // move.
    for (std::size_t i = first, end = changed.size(); i < end; ++i) {
        Component* component = changed[i];
        if (component->Alive()) component->Settle();
    }
    changed.resize(first);
}

void SceneObject::SpreadActivity(std::vector<Component*>& changed) {
    bool above = parent_ ? parent_->activeInHierarchy_ : scene_->awake_;
    bool active = active_ && !ending_ && above;
    // What is below depends on this value alone, so an unchanged object ends the walk for its
    // whole branch.
    if (active == activeInHierarchy_) return;
    activeInHierarchy_ = active;
    changed.insert(changed.end(), components_.begin(), components_.end());
    for (SceneObject* child : children_) child->SpreadActivity(changed);
}

// ---- Components

void SceneObject::Attach(std::unique_ptr<Component> component, const ComponentKind& kind,
                         const std::function<void()>& prepare) {
    RequireLiving();
    component->owner_ = this;
    component->kind_ = &kind;
    // These flags only spare the loops over components when nobody listens; the loops still ask
    // each kind.
    tellsPlace_ |= kind.placeChanged;
    tellsMoved_ |= kind.moved;
    // Runs when the component knows its owner but is not in the list yet. If it throws, the
    // unique_ptr still owns the component and frees it.
    if (prepare) prepare();
    Component* added = components_.emplace_back(component.release());
    // On an inactive object the component waits until activity reaches it.
    if (activeInHierarchy_) added->Settle();
}

Component* SceneObject::FirstAbove(Test test, Among among) const {
    for (const SceneObject* object = this; object; object = object->parent_) {
        // Inactive objects are passed over, not an end to the search: an active parent of an
        // inactive object is still asked.
        if (among == Among::Active && !object->activeInHierarchy_) continue;
        for (Component* component : object->components_)
            if (test(*component)) return component;
    }
    return nullptr;
}

// Begins with the object itself and goes down branch by branch. An inactive object hides all that
// is below it.
Component* SceneObject::FirstBelow(Test test, Among among) const {
    if (among == Among::Active && !activeInHierarchy_) return nullptr;
    for (Component* component : components_)
        if (test(*component)) return component;
    for (SceneObject* child : children_)
        if (Component* found = child->FirstBelow(test, among)) return found;
    return nullptr;
}

void SceneObject::Visit(Among among, const std::function<void(Component&)>& visitor) const {
    if (among == Among::Active && !activeInHierarchy_) return;
    // Goes through the lists themselves, so the visitor must not add or remove components or
    // children.
    for (Component* component : components_) visitor(*component);
    for (SceneObject* child : children_) child->Visit(among, visitor);
}

// ---- Objects below

SceneObject* SceneObject::Child(std::string_view name) const {
    for (SceneObject* child : children_)
        if (child->name_ == name) return child;
    return nullptr;
}

SceneObject* SceneObject::Path(std::string_view path) const {
    const SceneObject* object = this;
    while (object && !path.empty()) {
        // For "A/B" the end is 1: A is looked up and two characters are dropped, which leaves "B".
        // The limits cover the last part, where no slash follows. An empty path gives the object
        // itself.
        std::size_t end = std::min(path.find('/'), path.size());
        object = object->Child(path.substr(0, end));
        path.remove_prefix(std::min(end + 1, path.size()));
    }
    return const_cast<SceneObject*>(object);
}

SceneObject* SceneObject::FindBelow(std::string_view name, Among among) const {
    for (SceneObject* child : children_) {
        if (among == Among::Active && !child->activeInHierarchy_) continue;
        if (child->name_ == name) return child;
        // The branch of one child is searched before the next child, so a deep match there comes
        // before a direct child further on.
        if (SceneObject* found = child->FindBelow(name, among)) return found;
    }
    return nullptr;
}

// ---- The end

namespace {
// One wait for DestroyAfter. An object may have several, and the earliest counts.
struct Due {
    Ref<SceneObject> object;
    float time;
};
std::vector<Due> due;
}  // namespace

void SceneObject::Destroy() {
    if (ending_) return;
    SceneObject* parent = parent_;
    Unlink();
    // The parent can still be asked for by the callbacks; nothing can join the dying tree any more.
    EndBelow();
    // Every object of the branch is ending now, so this switches off those that were active.
    RefreshActivity();
    std::vector<SceneObject*> ended{this};
    // The list grows while it is read, which brings in the whole tree level by level; hence the
    // index.
    for (std::size_t i = 0; i < ended.size(); ++i) {
        SceneObject* object = ended[i];
        auto components = object->components_;
        for (Component* component : components) {
            // Destroyed while an object above is being switched off, it has not heard of that yet.
            if (!component->ending_) component->Settle();
            // Asked again, because settling may run callbacks that end the component.
            if (!component->ending_) component->End();
        }
        ended.insert(ended.end(), object->children_.begin(), object->children_.end());
    }
    // Objects are given up only after all components have ended, so the last callbacks can still
    // reach the whole branch.
    for (SceneObject* object : ended) {
        if (object->skeleton_) object->skeleton_->Dissolve();
        object->components_.clear();
        object->EndLife();
        World::Inner::Bury(object);
    }
    if (parent && !parent->ending_) parent->TellChildrenChanged();
}

// An ending object fails RequireLiving, so it can take no new children or components, and a second
// Destroy returns at once.
void SceneObject::EndBelow() {
    ending_ = true;
    for (SceneObject* child : children_) child->EndBelow();
}

void SceneObject::DestroyAfter(float gameSeconds) { due.push_back({this, Clock::Time() + gameSeconds}); }

void DestroyWhatIsDue() {
    for (std::size_t i = 0; i < due.size();) {
        // An object whose time is exactly now goes in this pass. An entry whose object is gone is
        // removed without waiting.
        if (due[i].object && due[i].time > Clock::Time()) {
            ++i;
            continue;
        }
        Ref<SceneObject> object = due[i].object;
        // Removed before Destroy, whose callbacks may add entries. The next entry moves to this
        // index, so i is not raised.
        due.erase(due.begin() + static_cast<std::ptrdiff_t>(i));
        if (object) object->Destroy();
    }
}

void ForgetDue() { due.clear(); }

}  // namespace Engine
}  // namespace ZoMobile
