#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "session/entry/account.h"
#include "ui/layout/uif.h"

namespace ZoMobile {

inline namespace Engine {
class SceneObject;
}
class LayoutPart;
class ZoLoginScreen;

/// Where the player chooses a game server. How it looks is up to the kinds below.
class ServerPage {
public:
    explicit ServerPage(ZoLoginScreen& login) : login_(login) {}
    virtual ~ServerPage() = default;

    /// A fresh list; the page comes up with it.
    void Take(const std::vector<ServerListEntry>& servers);
    /// The login failed while the page was up; gives what the player should read.
    virtual std::string Fail(const std::string& error) = 0;
    /// While it connects, nothing else can be chosen.
    void SetBusy(bool busy);
    virtual void Show(bool shown) = 0;
    virtual bool Shown() const = 0;

protected:
    /// Chooses a server; twice in quick succession enters it.
    void Tap(int server);
    void Choose(int server);
    void Connect();
    bool MayConnect() const { return !busy_ && chosen_ >= 0 && chosen_ < static_cast<int>(servers_.size()); }
    virtual void OnList() = 0;
    virtual void Redraw() = 0;

    ZoLoginScreen& login_;
    std::vector<ServerListEntry> servers_;
    int chosen_ = -1;
    int lastTapped_ = -1;
    bool busy_ = false;

private:
    float lastTapAt_ = 0;
};

/// Groups of the classic layout: one has a row for each server, the other an area for such rows.
inline constexpr const char* ServerRowsGroup = "Group_ServerList_01";
inline constexpr const char* ServerAreaGroup = "Group_ServerList";
/// For the style of the layout: rows are as large as their pictures, and glow under a finger.
void FinishServerRow(const ZoUif::Node& node, SceneObject& element);

/// The list of the classic layout, with up to twenty servers. None when the layout has neither group.
std::unique_ptr<ServerPage> MakeServerList(ZoLoginScreen& login, const LayoutPart& page);
/// Servers and their channels in a panel over a picture. None without that picture.
std::unique_ptr<ServerPage> MakeServerGroups(ZoLoginScreen& login);

}  // namespace ZoMobile
