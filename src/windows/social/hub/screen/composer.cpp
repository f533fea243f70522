/*
 * Binds one input field to whichever draft belongs to the place on show. Follow points draft_ at
 * the global draft or that of the open thread and loads it into the field; from then on each
 * change of the text is written through draft_. Submit sends from the same place and clears the
 * draft once the manager has accepted the text, while Tick keeps the button in step with the
 * cooldown.
 */
#include "windows/social/hub/screen/composer.h"

#include <cmath>

#include "base/text.h"
#include "engine/platform/device.h"
#include "windows/social/hub/screen/global_tab.h"
#include "windows/social/hub/screen/pm_tab.h"
#include "windows/social/hub/widgets.h"

namespace ZoMobile {

using namespace SocialHubUi;
namespace Skin = SocialHubSkin;

HubComposer::HubComposer(HubPanel& panel, UiRect& parent) : panel_(panel) {
    root_ = &AddElement(parent, "Composer", Bottom(3, Height, 3, 3));
    Box(*root_, "Line", Top(0, 2, 14, 14), nullptr, Skin::EdgeSoft);
    input_ = &Field(*root_, "Input", Place::Fill(18, 17, 136, 17), "", SocialHubLink::LongestText);
    input_->OnChanged.Subscribe([this](const std::string& text) {
        if (draft_) *draft_ = text;
    });
    input_->OnEnded.Subscribe([this](const std::string&) {
        if (input_->EndedWithDone()) Submit();
    });
    send_ = &Press(*root_, "Send", Place::At(Corner::Right, {-18, 0}, {104, 66}), Skin::Action, "Gönder", 23,
                   [this] { Submit(); });
}

bool HubComposer::Follow() {
    const bool global = panel_.Tab() == HubTab::Global;
    const auto thread = panel_.Tab() == HubTab::Pm ? panel_.Pm().ShownThread() : nullptr;
    std::string* draft = global ? &globalDraft_ : thread ? &thread->Draft : nullptr;
    const int limit = global ? panel_.Manager().TextMax() : SocialHubLink::LongestText;
    if (draft != draft_ || limit != input_->GetSettings().limit) {
        // While draft_ is null, a change reported by the field during the switch is written to
        // neither the old draft nor the new one.
        draft_ = nullptr;
        input_->SetSettings({.limit = limit});
        input_->SetTextQuietly(draft ? *draft : "");
        draft_ = draft;
        thread_ = thread;
    }
    HintOf(*input_).SetText(global   ? "Global sohbete yaz…"
                            : thread ? thread->Name + " adlı oyuncuya yaz…"
                                     : "");
    root_->Owner().SetActive(draft != nullptr);
    return draft != nullptr;
}

void HubComposer::Submit() {
    // Another account may have come to the front in this very frame.
    const std::string* typedFor = draft_;
    if (!Follow() || draft_ != typedFor) return;
    const std::string text(Trimmed(input_->Text()));
    SocialHubManager& manager = panel_.Manager();
    // When the manager declines, the draft and the field stay as they are, so nothing typed is
    // lost.
    if (!(thread_ ? manager.SendPm(thread_->Name, text) : manager.SendGlobal(text))) return;
    draft_->clear();
    input_->SetTextQuietly("");
    if (!thread_) panel_.Global().ToNewest();
    if (!Device::Current().phone) input_->StartEditing();
}

void HubComposer::Tick() {
    const SocialHubManager& manager = panel_.Manager();
    const bool global = panel_.Tab() == HubTab::Global;
    const int seconds = global ? static_cast<int>(std::ceil(manager.SayCooldown())) : 0;
    const bool ready =
        global ? seconds < 1 && manager.State() == SocialHubLinkState::Online : !manager.PmBusy();
    // Seconds and readiness share one number, so the button is touched only when either changes:
    // 2.3 s left rounds up to 3 and gives 6, no wait gives 1 when ready and 0 when not. The
    // initial -1 matches none of them.
    if (std::exchange(sendState_, 2 * seconds + ready) == 2 * seconds + ready) return;
    send_->Owner()
        .GetBelow<Label>(Among::All)
        ->SetText(seconds < 1 ? "Gönder" : fmt::format("{} sn", seconds));
    send_->Target()->SetColor(ready ? Skin::Action : Skin::ActionOff);
}

void HubComposer::TakeBack(std::string& draft, const std::string& text) {
    if (!draft.empty()) return;
    draft = text;
    // The draft may belong to a place that is not on show; then only the string changes, and
    // Follow loads it later.
    if (&draft == draft_) input_->SetTextQuietly(text);
}

}  // namespace ZoMobile
