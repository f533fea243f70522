#pragma once

#include <memory>
#include <optional>

#include "engine/canvas/elements.h"

namespace ZoMobile {

class CharacterStats;
class LayoutView;
class TarrowOnlineSession;

/// Lies over everything while play cannot go on: the own character is dead, or its connection is being
/// restored. It sees that by itself, and offers the way on.
class ZoRecoveryWindow final : public Component {
public:
    ZoRecoveryWindow();
    ~ZoRecoveryWindow() override;

    void OnFrame() override;
    void OnDestroyed() override;

private:
    enum class Mode { Hidden, Reconnect, Death };
    struct Words {
        std::string title, message, action;
        bool usable = false;
    };
    Mode Now();
    Words ForReconnect() const;
    Words ForDeath() const;

    bool Build();
    void BuildPlain();
    void Show(Mode mode, const Words& words);
    void Fit();
    void Confirm();
    bool MayAskAgain() const;

    Ref<UiRect> overlay_, panel_;
    std::unique_ptr<LayoutView> view_;
    Ref<Label> title_, message_;
    Ref<Button> retry_, revive_, leave_;
    Ref<CharacterStats> fallen_;
    std::optional<double> askedAt_;  ///< to be revived, in real seconds
};

}  // namespace ZoMobile
