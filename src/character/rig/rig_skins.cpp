/*
 * Builds a rig on an actor in one run: old state is cleared, motions are loaded, and the model's
 * skins are registered one by one, body parts first. Skins with the same hip share one skeleton,
 * and plain copies of a promoted body skeleton are rebound to it. The bones then take the first
 * breath frame, from which sockets and blending get their reference. Parts added later go through
 * the same steps for the skeletons they bring, and RebuildSkinBindings afterwards derives the list
 * of skins anew from skeletons_.
 */
#include <fmt/format.h>

#include <algorithm>
#include <glm/common.hpp>

#include "base/log.h"
#include "base/text.h"
#include "character/blob_shadow.h"
#include "character/rig/character_rig.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "quality/hidden_by.h"

// How a rig finds the skeletons of a figure. A figure may bring a skeleton for each of its skins; those that
// are plain copies of the body's are exchanged for that one, so that few have to be posed.

namespace ZoMobile {

namespace {

// Held against a root mean square over the joints, so a single bone may lie further off than this.
constexpr float LargestBindError = 0.4f;  // metres
constexpr std::string_view StanceSkeleton = "StanceSkeleton", SelectionModel = "SelectionModel",
                           SharedSkeleton = "SharedBodySkeleton", BodyPart = "BodyPart",
                           Gloves = "CleanArmor_4_", BareHands = "_12", SocketPrefix = "zo_socket_";
// What is drawn decides where held things go: gloves before bare hands, those before everything else.
constexpr int SelectionRank = 1'000'000, BareHandsRank = 2'000'000, GlovesRank = 3'000'000;

// A mesh needs one bind pose for each bone; a skin without a mesh or without bones fails as well.
bool Fits(const SkinnedRenderer& skin) {
    return skin.mesh && !skin.Bones().empty() && skin.mesh->Data().bindPoses.size() == skin.Bones().size();
}

std::vector<SceneObject*> Objects(std::span<const Ref<SceneObject>> bones) {
    std::vector<SceneObject*> objects;
    for (const Ref<SceneObject>& bone : bones) objects.push_back(bone.Get());
    return objects;
}

// Multiplies the local placements from the object upwards and stops short of the model. The
// model's own placement is left out, so two skeletons can be compared wherever the figure stands.
Mat4 ModelMatrix(const SceneObject* object, const SceneObject& model) {
    Mat4 matrix(1);
    for (; object && object != &model; object = object->Parent())
        matrix = Placement(object->LocalPosition(), object->LocalRotation(), object->LocalScale()) * matrix;
    return matrix;
}

// Configure sorts the skins before Fits has looked at them, so a missing mesh has to count as 0
// here.
int VertexCount(const SkinnedRenderer& skin) {
    return skin.mesh ? int(skin.mesh->Data().vertices.size()) : 0;
}

}  // namespace

// The motions are loaded before the rig is touched, so a failed load leaves an earlier rig as it
// was. A misfit found by Configure comes after Forget: the rig is then emptied again and disabled,
// and the reason is handed out in error.
ZoCleanCharacterRig* ZoCleanCharacterRig::TryAttach(SceneObject* actor, SceneObject* model, std::uint8_t race,
                                                    std::uint16_t classId, std::string& error) {
    error.clear();
    if (!actor || !model) {
        error = "Actor or model is null";
        return nullptr;
    }
    if (model != actor && !model->IsBelow(*actor)) {
        error = "Model instance must be below its actor";
        return nullptr;
    }
    auto source = ZoCleanMotionSource::TryLoad(race, classId, error);
    if (!source) return nullptr;
    auto& rig = actor->GetOrAdd<ZoCleanCharacterRig>();
    const std::string idle(rig.IdleActionName());  // a new figure stands as the old one did
    // Must come before the source is replaced, as action_, movement_ and idle_ point to actions
    // that the old source handed out.
    rig.Forget();
    rig.source_ = std::move(source);
    rig.race_ = race;
    rig.classId_ = classId;
    try {
        rig.Configure(*model);
        // Configure has just set idle_ to breath; that stays when the new motions do not know the
        // old name.
        if (const MotionAction* known = rig.source_->Action(idle)) rig.idle_ = known;
    } catch (const DataError& misfit) {
        error = misfit.what();
        rig.Forget();
    }
    rig.SetEnabled(rig.ready_);
    return rig.ready_ ? &rig : nullptr;
}

// The bindings in skins_ and sharedBody_ hold plain pointers to what skeletons_ owns, so they have
// to be emptied together with it.
void ZoCleanCharacterRig::Forget() {
    ready_ = false;
    action_ = movement_ = idle_ = nullptr;
    hipShift_ = 0;
    skins_.clear();
    sockets_.clear();
    sharedBody_ = nullptr;
    sharedBind_.clear();
    spare_.clear();
    skeletons_.clear();
}

// Throws DataError when there is no skin, no skeleton that fits or no breath action; TryAttach
// turns that into its error text.
void ZoCleanCharacterRig::Configure(SceneObject& model) {
    model_ = &model;
    std::vector<Mat4> frame(source_->JointCount());
    source_->Sample(0, frame);
    height_ = 0;
    for (const Mat4& joint : frame) height_ = std::max(height_, joint[3].y);
    // The height is that of the highest joint in frame 0. A highest joint at 1.65 is taken as it
    // is, one at 0.1 or 5 is not believed and gives 1.8.
    if (height_ < 0.3f || height_ > 4) height_ = 1.8f;

    auto skins = model.AllBelow<SkinnedRenderer>(Among::All);
    if (skins.empty()) throw DataError("Model has no SkinnedMeshRenderer");
    SceneObject* stance = model.Child(StanceSkeleton);
    if (stance) {
        auto below = TreeOf(*stance);
        // TreeOf puts the root first; without it only the bones below remain as candidates.
        below.erase(below.begin());
        RegisterSkeleton(below, std::string(StanceSkeleton));
    }
    // Body parts go first, so that a shared skeleton can exist before other skins look for one.
    // Within each group the larger mesh leads: a body part of 900 vertices comes before armor of
    // 5000, and that before armor of 2000.
    std::stable_sort(skins.begin(), skins.end(), [&](SkinnedRenderer* a, SkinnedRenderer* b) {
        const bool bodyA = IsNativeBodySkin(*a), bodyB = IsNativeBodySkin(*b);
        return bodyA != bodyB ? bodyA : VertexCount(*a) > VertexCount(*b);
    });
    for (SkinnedRenderer* skin : skins) RegisterModelSkin(*skin);
    if (skeletons_.empty()) throw DataError("No complete skinned skeleton in model");
    const MotionAction* breath = source_->Action("breath");
    if (!breath) throw DataError("Native breath action missing");

    action_ = movement_ = idle_ = breath;
    looping_ = true;
    hold_ = posedOnce_ = walks_ = false;
    elapsed_ = blendElapsed_ = nextSample_ = 0;
    ready_ = true;
    ZoBlobShadow::Attach(&Owner());

    // The bones must stand in this frame before the captures below, which all read where the bones
    // are at that moment.
    SampleAndPose(breath->start, 1);
    for (auto& skeleton : skeletons_) {
        skeleton->CaptureBreath(Owner());
        skeleton->CaptureBlendStart(Owner());  // else it would fade in from the pose that it was modelled in
    }
    CaptureSockets(model);
    if (stance)
        for (Renderer* renderer : stance->AllBelow<Renderer>(Among::All)) renderer->Hide(HiddenAsUnposed);
    RebuildSkinBindings();
}

void ZoCleanCharacterRig::RegisterModelSkin(SkinnedRenderer& skin) {
    const std::string& name = skin.Owner().Name();
    // Outside the try block on purpose of the rule: broken arrays fail the whole model, whatever
    // skin they are on.
    if (!Fits(skin)) throw DataError("Invalid skin or bindpose array on " + name);
    // Sharing is tried first, since registering would add one more skeleton to pose.
    if (TryShareBodySkin(skin)) return;
    try {
        RegisterSkeleton(Objects(skin.Bones()), name);
        if (IsNativeBodySkin(skin)) TryPromoteBodySkeleton(skin);
    } catch (const DataError& error) {
        // A misfit costs only the skin itself if another skeleton is there already and the skin is
        // no body part: it is logged and hidden. Otherwise the figure could not be shown properly
        // and the error goes on to TryAttach.
        if (skeletons_.empty() || IsNativeBodySkin(skin)) throw;
        Log::Warn("ZOMOBILE_RIG_SKIP: {}", error.what());
        skin.Hide(HiddenAsUnposed);
    }
}

void ZoCleanCharacterRig::RegisterSkeleton(std::span<SceneObject* const> candidates,
                                           const std::string& label) {
    auto skeleton = std::make_unique<RigSkeleton>();
    try {
        skeleton->bones = MapBones(candidates, source_->Joints());
    } catch (const DataError& error) {
        throw DataError(label + ": " + error.what());
    }
    // Skins often use the same bones. The same hip means that the skeleton is known, and a second
    // entry would pose it twice.
    for (const auto& known : skeletons_)
        if (known->Hip() == skeleton->Hip()) return;
    // Has to run before FitTo, which compares the motion with the bind matrices stored here.
    skeleton->RememberRest(Owner(), hipShift_);
    const float error = skeleton->FitTo(*source_);
    // Written as a negation so that an error that is not a number is refused too, as is the
    // infinity that FitTo gives when no joint could be compared.
    if (!(error <= LargestBindError))
        throw DataError(fmt::format("Q5/glTF bind mismatch {:.3f} m on {}", error, label));
    skeletons_.push_back(std::move(skeleton));
}

// The name may be on the skin's object or on anything between it and the model; the model's own
// name does not count.
bool ZoCleanCharacterRig::IsNativeBodySkin(const SkinnedRenderer& skin) const {
    for (const SceneObject* at = &skin.Owner(); at && at != model_.Get(); at = at->Parent())
        if (at->Name().starts_with(BodyPart)) return true;
    return false;
}

/// Where the bones are in the model, if they are nothing but a skeleton below it.
std::optional<std::vector<Mat4>> ZoCleanCharacterRig::PlainBind(
    std::span<const Ref<SceneObject>> bones) const {
    if (!bones[0]->IsBelow(*model_)) return std::nullopt;
    const auto tree = TreeOf(*bones[0]);
    // The mapped bones are distinct, so equal counts and every object found among them mean that
    // both sets are the same. One more object below the hip, such as a socket, makes the skeleton
    // unfit for exchange, as it would go with the bones.
    const bool plain =
        tree.size() == bones.size() && std::all_of(tree.begin(), tree.end(), [&](const SceneObject* object) {
            return object->Components().empty() &&
                   std::find(bones.begin(), bones.end(), object) != bones.end();
        });
    if (!plain) return std::nullopt;
    std::vector<Mat4> bind;
    for (const Ref<SceneObject>& bone : bones) bind.push_back(ModelMatrix(bone.Get(), *model_));
    return bind;
}

void ZoCleanCharacterRig::TryPromoteBodySkeleton(SkinnedRenderer& skin) {
    if (sharedBody_) return;
    const auto bones = MapBones(Objects(skin.Bones()), source_->Joints());
    auto registered = std::find_if(skeletons_.begin(), skeletons_.end(),
                                   [&](const auto& known) { return known->Hip() == bones[0]; });
    // The first skeleton is not promoted. With a stance skeleton in the model that one is first,
    // else it is the one of the first skin registered.
    if (registered == skeletons_.end() || registered == skeletons_.begin()) return;
    auto bind = PlainBind(bones);
    if (!bind) return;
    sharedBind_ = std::move(*bind);
    sharedBody_ = registered->get();

    // It must stay when the part goes that brought it.
    std::vector<const SceneObject*> above;
    // PlainBind has shown that the hip is below the model, so this walk does end there.
    for (const SceneObject* at = bones[0]->Parent(); at != model_.Get(); at = at->Parent())
        above.push_back(at);
    SceneObject* parent = model_.Get();
    // Goes from the top down and rebuilds the chain of parents with the same local placements. If
    // the hip hangs directly on the model the chain is empty and the model remains the parent.
    for (auto from = above.rbegin(); from != above.rend(); ++from) {
        const bool top = from == above.rbegin();
        SceneObject& copy = SceneObject::Make(top ? std::string(SharedSkeleton) : (*from)->Name(), parent);
        copy.SetLocalPosition((*from)->LocalPosition());
        copy.SetLocalRotation((*from)->LocalRotation());
        copy.SetLocalScale((*from)->LocalScale());
        parent = &copy;
    }
    // Local values can be kept because the copied chain places the hip just where the old one did.
    // From now on it is no longer below its part, so UnregisterSkinsBelow leaves this skeleton
    // alone when the part goes.
    bones[0]->SetParent(parent, Keep::Local);
}

// True means that the skin now uses the shared skeleton and needs no registration. Every false
// comes before the skin is changed, so the caller can still register its own bones.
bool ZoCleanCharacterRig::TryShareBodySkin(SkinnedRenderer& skin) {
    if (!sharedBody_) return false;
    std::vector<Ref<SceneObject>> bones;
    try {
        bones = MapBones(Objects(skin.Bones()), source_->Joints());
    } catch (const DataError&) {
        return false;
    }
    if (bones[0] == sharedBody_->Hip()) return true;
    const auto bind = PlainBind(bones);
    if (!bind) return false;
    constexpr float same = 0.00001f;
    // Each bone has to match in its matrix, to within 0.00001 per element, and in its parent.
    // Equal places alone would not do, as a bone could hang on another one than its joint's
    // parent.
    for (std::size_t i = 0; i < bones.size(); ++i) {
        for (int column = 0; column < 4; ++column)
            if (glm::any(glm::greaterThan(glm::abs((*bind)[i][column] - sharedBind_[i][column]), Vec4(same))))
                return false;
        const int parent = source_->Joints()[i].parent;
        if (parent >= 0 && (bones[i]->Parent() != bones[std::size_t(parent)].Get() ||
                            sharedBody_->bones[i]->Parent() != sharedBody_->bones[std::size_t(parent)].Get()))
            return false;
    }
    std::vector<Ref<SceneObject>> exchanged;
    // The mesh's bind poses follow the skin's order of bones, which need not be that of the
    // joints. If the skin's first bone is mapped to joint 5, the first entry becomes the shared
    // bone 5.
    for (const Ref<SceneObject>& bone : skin.Bones()) {
        auto joint = std::find(bones.begin(), bones.end(), bone);
        if (joint == bones.end()) return false;
        exchanged.push_back(sharedBody_->bones[std::size_t(joint - bones.begin())]);
    }
    skin.SetBones(std::move(exchanged));
    // Only noted here, since other skins may still use these bones; DropSpareSkeletons decides
    // once the bindings are rebuilt.
    spare_.push_back(bones[0]);
    return true;
}

// Keeps each socket's place relative to the actor, so the bones must stand in the breath pose when
// this is called.
void ZoCleanCharacterRig::CaptureSockets(const SceneObject& below) {
    for (SceneObject* object : TreeOf(const_cast<SceneObject&>(below)))
        if (object != &below && StartsIgnoringCase(object->Name(), SocketPrefix))
            sockets_.push_back({object, ActorMatrix(Owner(), *object), ActorRotation(Owner(), *object)});
}

// Must run after every change to skeletons_, because the bindings point into it.
void ZoCleanCharacterRig::RebuildSkinBindings() {
    skins_.clear();
    if (!model_) return;
    const SceneObject* stance = model_->Child(StanceSkeleton);
    for (SkinnedRenderer* skin : model_->AllBelow<SkinnedRenderer>(Among::All)) {
        if (!skin->mesh || (stance && skin->Owner().IsBelow(*stance))) continue;
        // A skin belongs to the skeleton whose hip is among its bones. Skins that were skipped at
        // registration find none and get no binding.
        auto skeleton = std::find_if(skeletons_.begin(), skeletons_.end(), [&](const auto& known) {
            return std::find(skin->Bones().begin(), skin->Bones().end(), known->Hip()) != skin->Bones().end();
        });
        if (skeleton == skeletons_.end()) continue;
        // The vertex count is the base of the priority, so the larger mesh wins among equals. The
        // -1 marks a hand priority not found yet and lets the walk below end at the nearest match.
        SkinBinding binding{skin, skeleton->get(), VertexCount(*skin), -1};
        for (const SceneObject* at = &skin->Owner(); at && at != model_.Get(); at = at->Parent())
            if (at->Name() == SelectionModel && at->Parent() == model_.Get())
                binding.priority += SelectionRank;
        for (const SceneObject* at = &skin->Owner(); at && at != model_.Get() && binding.handPriority < 0;
             at = at->Parent()) {
            // Outside the selection model, gloves of 800 vertices get 3,000,800 and bare hands of
            // 1,200 get 2,001,200, so the gloves win in spite of the smaller mesh.
            if (at->Name().starts_with(Gloves)) binding.handPriority = GlovesRank + binding.priority;
            if (at->Name().starts_with(BodyPart) && at->Name().ends_with(BareHands))
                binding.handPriority = BareHandsRank + binding.priority;
        }
        if (binding.handPriority < 0) binding.handPriority = binding.priority;
        skins_.push_back(std::move(binding));
    }
    DropSpareSkeletons();
}

/// They would be most of a figure's objects.
void ZoCleanCharacterRig::DropSpareSkeletons() {
    const auto skins = model_->AllBelow<SkinnedRenderer>(Among::All);
    // The list is emptied before the loop, so each hip is looked at once. One that a skin still
    // uses stays, and is not tried again unless another exchange lists it.
    for (const Ref<SceneObject>& hip : std::exchange(spare_, {})) {
        auto uses = [&](const SkinnedRenderer* skin) {
            return std::ranges::any_of(skin->Bones(), [&](const Ref<SceneObject>& bone) {
                return bone && (bone == hip || bone->IsBelow(*hip));
            });
        };
        if (hip && std::ranges::none_of(skins, uses)) hip->Destroy();
    }
}

// Needs a ready rig and a part that is already below the model.
bool ZoCleanCharacterRig::TryRegisterAdditionalSkins(SceneObject& part, std::string& error) {
    error.clear();
    if (!ready_ || !model_ || !part.IsBelow(*model_)) {
        error = "Armor part is not under a ready clean model";
        return false;
    }
    const auto skins = part.AllBelow<SkinnedRenderer>(Among::All);
    if (skins.empty()) {
        error = "Armor part has no skinned mesh: " + part.Name();
        return false;
    }
    const std::size_t before = skeletons_.size();
    try {
        for (SkinnedRenderer* skin : skins) {
            if (!Fits(*skin)) throw DataError("Invalid armor skin " + skin->Owner().Name());
            if (!TryShareBodySkin(*skin))
                RegisterSkeleton(Objects(skin->Bones()), part.Name() + "/" + skin->Owner().Name());
        }
    } catch (const DataError& misfit) {
        // New skeletons are added at the end, so cutting the list to its old length removes just
        // those.
        skeletons_.resize(before);
        error = misfit.what();
        return false;
    }
    if (skeletons_.size() > before) {
        for (SkinnedRenderer* skin : skins) TryPromoteBodySkeleton(*skin);
        // New skeletons pass through the breath pose so that their reference and sockets are taken
        // in it, as for the first ones. Then they get the current frame_, to join the motion that
        // the figure is in.
        PoseSkeletons(source_->Action("breath")->start, 1, before);
        for (std::size_t i = before; i < skeletons_.size(); ++i) skeletons_[i]->CaptureBreath(Owner());
        CaptureSockets(part);
        PoseSkeletons(frame_, 1, before);
        for (std::size_t i = before; i < skeletons_.size(); ++i) skeletons_[i]->CaptureBlendStart(Owner());
    }
    RebuildSkinBindings();
    return true;
}

void ZoCleanCharacterRig::UnregisterSkinsBelow(const SceneObject& part) {
    auto gone = [&](const SceneObject* object) {
        return !object || object == &part || object->IsBelow(part);
    };
    std::erase_if(sockets_, [&](const SocketPose& socket) { return gone(socket.socket.Get()); });
    // Runs backwards, so that erasing does not shift entries still to be visited: with three
    // skeletons it looks at 2, then 1. The first one always stays.
    for (std::size_t i = skeletons_.size(); i-- > 1;)
        if (gone(skeletons_[i]->Hip())) {
            // Cleared before the skeleton is freed, or TryShareBodySkin would follow a dead
            // pointer.
            if (sharedBody_ == skeletons_[i].get()) sharedBody_ = nullptr;
            skeletons_.erase(skeletons_.begin() + std::ptrdiff_t(i));
        }
    RebuildSkinBindings();
}

void ZoCleanCharacterRig::ShiftHip(float up) {
    // The sum is kept for skeletons registered later: after shifts of 0.1 and 0.05 a new one
    // starts with 0.15, while the known ones are moved directly.
    hipShift_ += up;
    for (auto& skeleton : skeletons_) skeleton->hip.y += up;
}

}  // namespace ZoMobile
