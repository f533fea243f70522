#pragma once

#include "engine/scene/component.h"

namespace ZoMobile {

inline namespace Engine {
class SoundSource;
}

/// Two short tones that announce a private message.
class ZoChime final : public Component {
public:
    static void Message();

    void OnCreated() override;

private:
    Ref<SoundSource> source_;
    double last_ = -10;
};

}  // namespace ZoMobile
