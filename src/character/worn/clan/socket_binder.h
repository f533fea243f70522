#pragma once

#include <string_view>

#include "engine/scene/scene_object.h"

namespace ZoMobile {

/// Moves the sockets of an older model under the joints that they stand for, once, and remembers where those
/// of the wrists and the shield were made. A figure with a ready rig asks that for its joints instead.
class ZoClientSocketBinder final : public Component {
public:
    struct AuthoredWristSocket {
        Ref<SceneObject> Source, Parent;
        LocalPlacement Place;
    };

    static void Ensure(SceneObject& actor);
    /// Also when it was done before.
    static void Rebind(SceneObject& actor);
    void Bind();

    // Objects at the place where a socket was made; null when that is not known.
    static SceneObject* BowSocket(SceneObject& actor, bool left);
    static SceneObject* SourceSocket(SceneObject& actor, std::string_view socket);

    /// A socket counts as it is seen for the first time.
    static AuthoredWristSocket CaptureSocket(SceneObject* socket, const AuthoredWristSocket& previous);
    /// The root itself or the first below it, inactive ones too.
    static SceneObject* Find(SceneObject& root, std::string_view name);

private:
    void BindOne(std::string_view socketName, std::string_view jointName);
    void BindWristSocket(std::string_view socketName, std::string_view wristName);
    /// Null for a socket whose place is not kept.
    AuthoredWristSocket* RecordOf(std::string_view socket);

    AuthoredWristSocket shieldSourceSocket_, leftBowSocket_, rightBowSocket_;
    bool bound_ = false;
};

}  // namespace ZoMobile
