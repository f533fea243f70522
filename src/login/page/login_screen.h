#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/scene/component.h"
#include "ui/layout/layout_view.h"

namespace ZoMobile {

class LoginController;
class ServerPage;
struct ServerListEntry;

/// The login page: moon and stage, the form, and what is going on. Once the account is accepted it shows the
/// servers, and it rests while characters are chosen. Stands beside the LoginController.
class ZoLoginScreen final : public Component {
public:
    ZoLoginScreen();
    ~ZoLoginScreen() override;
    void OnStarted() override;

    // For the server page.
    Canvas& InCanvas() const { return *canvas_; }
    SceneObject& Page() const { return view_->Root().Owner(); }
    /// False when the player has to log in anew first, which is then under way.
    void Connect(int server);
    /// Logs in once more, which brings a fresh list. False when that cannot be.
    bool Refresh();
    void ShowLogin();
    void Say(const std::string& text);
    /// Puts the status line there.
    void PlaceStatus(Parent parent, const Place& place, Vec2 align, float size, int smallestSize = 0);

private:
    void BuildBackdrop();
    /// The warrior, who may come with the patched content.
    Routine AddStage();
    void BuildForm();
    void BindForm();
    void AddVisibilityButton();
    void ShowRemembered();
    void BuildServerPage();

    void Submit();
    void FollowStatus(const std::string& status);
    void FollowFailure(const std::string& error);
    void TakeServers(const std::vector<ServerListEntry>& servers);

    Ref<LoginController> controller_;
    Ref<Canvas> canvas_;
    std::unique_ptr<LayoutView> view_;
    LayoutPart form_;
    Ref<InputField> account_, password_;
    Ref<Label> remembered_;
    Ref<Label> status_;   ///< what is going on
    Ref<Label> details_;  ///< for whoever helps the player
    Ref<Image> detailsGround_;
    std::unique_ptr<ServerPage> servers_;  ///< none: the first server is entered without asking
};

}  // namespace ZoMobile
