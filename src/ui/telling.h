#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <string>

#include "engine/scene/component.h"

namespace ZoMobile {

inline namespace Engine {
class Canvas;
class Label;
class UiRect;
}  // namespace Engine
class GameSession;

/// What is told for a moment (see ZoTaskbar::Notify). One for all clients, of whom it hears the one in front:
/// so a text that a loading screen covers is told in the world that follows.
class Telling final : public Component {
public:
    static void Tell(std::string text, std::function<void()> tapped = nullptr);

    static constexpr double InLine = 2.5, InToast = 4;
    /// At least that long, and longer where there is more to read.
    static double Seconds(const std::string& text, double least);

    void OnFrame() override;

private:
    struct Message {
        std::string text;
        std::function<void()> tapped;
        std::weak_ptr<GameSession> client;
        bool waited = false;  ///< behind a loading screen
    };

    void Add(Message message);
    void Show(Message message);
    void ShowInToast();
    void BuildToast(Canvas& canvas);
    void End();

    Message now_;
    std::deque<Message> waiting_;
    bool telling_ = false, inLine_ = false;
    double until_ = 0;
    Ref<UiRect> toast_;
    Ref<Label> toastText_;
};

}  // namespace ZoMobile
