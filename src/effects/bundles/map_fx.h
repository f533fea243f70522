#pragma once

#include <string>
#include <vector>

#include "engine/scene/scene_object.h"

namespace ZoMobile {

/// Plays bundles at fixed spots of a map while the camera is near them.
class ZoMapFx final : public Component {
public:
    /// Once for each map and world; nothing for a map without a table. `replaced` names an object of the
    /// scene whose place they take.
    static void Ensure(const std::string& map, std::string_view replaced = {});

    void OnFrame() override;

private:
    struct Entry {
        std::string Bundle;
        Vec3 Position;
        Quat Rotation;
        float Scale;
        Ref<SceneObject> Anchor;
    };
    void Read(std::string_view table);

    std::vector<Entry> entries_;
    float nextCheck_ = 0;
};

}  // namespace ZoMobile
