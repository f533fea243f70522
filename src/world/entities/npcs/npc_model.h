#pragma once

#include <vector>

#include "engine/draw/models/clip.h"
#include "engine/scene/templates.h"

namespace ZoMobile {

/// Marks a model that was made for this client: it looks the other way, and knows its motions and its size.
class ZoNpcImportedAsset final : public Component {
public:
    int pictureId = 0;
    std::vector<Ref<AnimationClip>> clips;
    Vec3 restCenter{0, 1, 0}, restSize{2};

    template <class Visitor>
    void Fields(Visitor& field) {
        field("pictureId", pictureId);
        field("clips", clips);
        field("restCenter", restCenter);
        field("restSize", restSize);
    }
};

/// What an NPC or monster is to look like.
struct NpcModel {
    Ref<ObjectTemplate> figure;  ///< none when there is none for it
    bool anybody = false;        ///< only some human, for want of one of its own
    float scale = 1;

    /// Stands it on the actor's ground, and lets it move; gives its height.
    float PutOn(SceneObject& actor) const;
};

/// Puts the effects of a picture on the joints of its model.
struct ZoNpcFxPlugCatalog {
    static void Attach(SceneObject& model, int pictureId);
};

/// Keeps an effect pointing along a direction of the joint that it sits on.
class ZoFxPlugOrient final : public Component {
public:
    Vec3 Direction{0, 0, -1};
    void Apply();
    void OnAfterAnimation() override { Apply(); }
};

}  // namespace ZoMobile
