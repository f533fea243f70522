#pragma once

#include <cstdint>
#include <vector>

#include "engine/draw/material.h"
#include "engine/scene/scene_object.h"
#include "quality/visual_part.h"

namespace ZoMobile {

struct CapeContent;

/// Hangs a cape between the shoulders of its actor, and keeps it there.
class ZoCapeAppearance final : public OnlyWhileSeen {
public:
    static constexpr int AfterAnimationOrder = WornThingsOrder;
    static inline bool VerboseLog = false;

    /// A negative id is no cape. The same again costs nothing.
    static void Apply(SceneObject& actor, std::int16_t id, std::uint8_t red, std::uint8_t green,
                      std::uint8_t blue, std::uint8_t race);
    /// It stays for capes to come; none takes it off.
    static void ApplyClanMark(SceneObject& actor, const Ref<Texture>& mark);

    void Set(std::int16_t id, std::uint8_t red, std::uint8_t green, std::uint8_t blue, std::uint8_t race);
    void SetClanMark(Ref<Texture> mark);
    /// Builds it anew.
    void Refresh();
    SceneObject* Cape() const { return cape_.Get(); }

    void OnAfterAnimation() override;
    void OnDestroyed() override { Clear(); }

private:
    struct Wish {
        std::int16_t id = -1;
        std::uint8_t red = 0, green = 0, blue = 0, race = 0;
        friend bool operator==(const Wish&, const Wish&) = default;
    };
    /// What a cape is measured by; only the anchor is always there.
    struct Joints {
        SceneObject *neck = nullptr, *leftShoulder = nullptr, *rightShoulder = nullptr, *anchor = nullptr;
    };

    void Clear();
    Joints FindJoints(const CapeContent& content) const;
    SceneObject* ResolveSocket(int joint) const;
    void Hang(const CapeContent& content, const Joints& joints);
    void FollowPin();
    void ApplyMarkToMaterials();
    void LogBuilt(const CapeContent& content) const;

    Wish wish_;
    Ref<SceneObject> cape_, capePin_;
    Ref<Texture> clanMark_;
    Ref<Material> material_;
    float nextRebuildTime_ = 0;
};

}  // namespace ZoMobile
