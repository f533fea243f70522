#pragma once

#include <map>

#include "windows/social/hub/list.h"
#include "windows/social/hub/screen/bubbles.h"
#include "windows/social/hub/screen/panel.h"

namespace ZoMobile {

/// Private lines: the list of threads, one open thread, or the question whom to write to.
class HubPmTab {
public:
    HubPmTab(HubPanel& panel, UiRect& page);

    /// None while the list or the question is shown.
    SocialHubStore::Thread ShownThread() const;
    /// Also selects this tab; false when there can be no such thread.
    bool ShowThread(const std::string& name);
    void LeaveThread();
    void ForgetClosedThread();

    void Refresh(const SocialHubStore& store);
    void Tick();

private:
    void BuildInbox();
    void BuildHead(UiRect& page);
    void BuildStart(UiRect& page);
    SocialHubList::Binder MakeRow(UiRect& row);
    void RefreshHead(SocialPmThread& thread);
    /// From the partner's nameplate, where the server has not told it.
    void FillRank(SocialPmThread& thread);

    void BackToThreads();
    void StartThreadByName();

    HubPanel& panel_;
    Ref<UiRect> inbox_, head_, start_;
    SocialHubList threads_;
    HubBubbles bubbles_;
    Ref<Label> hint_, name_, presence_;
    Ref<Image> rank_;
    Ref<InputField> newName_;

    std::string active_;
    bool starting_ = false;
    const SocialHubStore* listedStore_ = nullptr;
    int listedRevision_ = -1;
    std::map<std::string, double> rankLookupAt_;
};

}  // namespace ZoMobile
