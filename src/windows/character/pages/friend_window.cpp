/*
 * Shows the session's friends eleven at a time and turns the buttons into requests. The session
 * owns the list; the page keeps only a scroll offset and the selected name, and Refresh redraws
 * every row from these. Requests change nothing here by themselves: the rows follow when the
 * session reports a change, and results are told in the taskbar.
 */
#include "windows/character/pages/friend_window.h"

#include "actors/network_target.h"
#include "base/clock.h"
#include "base/numbers.h"
#include "base/text.h"
#include "control/targets/target_selector.h"
#include "engine/canvas/pointer.h"
#include "session/party/party.h"
#include "session/self/self.h"
#include "session/social/friends.h"
#include "ui/taskbar.h"
#include "windows/character/pages/page_parts.h"
#include "windows/social/social_window.h"

namespace ZoMobile {

namespace {

constexpr int RowCount = 11, LongestName = 20;
constexpr float PollEvery = 10;

// Code 2 means a full list when adding but an invalid name when removing. Codes without a text of
// their own, such as 1, get the general failure.
std::string ResultText(bool adding, std::uint8_t result, const std::string& name) {
    if (result == 0) return name + (adding ? " arkadaş listene eklendi." : " listeden silindi.");
    if (result == 2) return adding ? "Arkadaş listesi dolu." : "Geçersiz isim.";
    return adding ? "Arkadaş eklenemedi (oyuncu çevrimiçi olmalı)." : "Arkadaş silinemedi.";
}

}  // namespace

ZoFriendWindow::ZoFriendWindow()
    : ZoCharacterTabPage({"UI/ZO/fh_re_friends", "ZoFriendWindowPage", "btn_friends"}) {}

void ZoFriendWindow::Bind(TarrowOnlineSession& session) {
    Listen(session.Friends().OnFriendsChanged, [this] { RefreshIfOpen(); });
    Listen(session.Friends().OnFriendResult,
           [](std::uint8_t sub, std::uint8_t result, const std::string& name) {
               // Told whether or not the page is open, since an answer may come after it was
               // closed.
               ZoTaskbar::Notify(ResultText(sub == FriendSub::Add, result, name));
           });
}

// Empty without a session, so callers that stay within its size need no session check of their
// own. It is a view that owns nothing: ask again instead of keeping it.
std::span<const FriendInfo> ZoFriendWindow::List() const {
    if (!Session()) return {};
    return Session()->Friends().Friends();
}

void ZoFriendWindow::Built(LayoutView& view) {
    rows_ = view.Rows("base_friend", RowCount);
    for (int i = 0; i < RowCount; ++i) {
        SetAlign(rows_[i].Get<Label>("strname"), Corner::Left);
        view.Click("base_friend" + std::to_string(i), [this, i] {
            // Row i shows entry i + scroll_, so with a scroll of 4 row 2 selects entry 6. The name
            // is kept instead of the index, so the selection stays with the friend when the list
            // moves. A press on an empty row leaves the selection as it was.
            if (i + scroll_ < std::ssize(List())) selectedName_ = List()[i + scroll_].Name;
            Refresh();
        });
    }
    WireScrollButtons(view.Part("scrollbar_list"), [this](int step) {
        // May step past either end; Refresh brings it back into range before it is used.
        scroll_ += step;
        Refresh();
    });
    view.Click("btn_refresh", [this] { Poll(); });
    view.Click("btn_add", [this] { AddFriend(); });
    ForSelected("Btn_Delete", [this](const FriendInfo& entry) {
        ZoSocialWindow::Confirm("Arkadaş sil", entry.Name + " arkadaş listesinden silinsin mi?",
                                [session = Session(), name = entry.Name] {
                                    if (session) session->Friends().SendFriendRemove(name);
                                });
    });
    ForSelected("btn_party", [this](const FriendInfo& entry) {
        if (!entry.Online()) return ZoTaskbar::Notify(entry.Name + " çevrimdışı.");
        // No session check is needed, because an entry can only come from a session's list.
        if (Session()->Party().SendPartyInvite(entry.Name))
            ZoTaskbar::Notify("Parti daveti gönderildi: " + entry.Name);
    });
    ForSelected("btn_whisper", [](const FriendInfo& entry) { ZoSocialWindow::Whisper(entry.Name); });
}

// The friend is looked up by name at the press, not when the button is wired, so one who has left
// the list since being selected leads to the hint instead of the action. Needs the view, hence
// called from Built.
void ZoFriendWindow::ForSelected(std::string_view id, std::function<void(const FriendInfo&)> action) {
    View()->Click(id, [this, action] {
        for (const FriendInfo& entry : List())
            if (SameIgnoringCase(entry.Name, selectedName_)) return action(entry);
        ZoTaskbar::Notify("Önce listeden bir arkadaş seç.");
    });
}

void ZoFriendWindow::Poll() {
    // Set before the session check, so without a session the next try also waits the full ten
    // seconds. Opening the page polls too and starts the wait anew.
    nextPoll_ = Clock::UnscaledTime() + PollEvery;
    if (!Session()) return;
    FriendsFamily& friends = Session()->Friends();
    // The whole list is asked for until it has arrived; after that the status is enough.
    friends.FriendsLoaded() ? friends.RequestFriendStatus() : friends.RequestFriendList();
}

void ZoFriendWindow::OnFrame() {
    if (PageOpen() && Clock::UnscaledTime() >= nextPoll_) Poll();
}

void ZoFriendWindow::Refresh() {
    const auto friends = List();
    // The last offset still fills all rows: 15 friends allow 0 to 4, while 5 friends allow only 0.
    // A list that has shrunk pulls the offset back here.
    scroll_ = Clamp(scroll_, 0, std::max(0, static_cast<int>(friends.size()) - RowCount));
    const UiRect* selectedRow = nullptr;
    for (int at = scroll_; const LayoutPart& row : rows_) {
        const FriendInfo* entry = at < std::ssize(friends) ? &friends[at] : nullptr;
        ++at;
        // -1 marks a row past the end of the list, whose name is emptied below.
        const int status = entry ? entry->Status : -1;
        if (auto* name = row.Get<Label>("strname")) {
            name->SetText(entry ? entry->Name : "");
            name->SetColor(Rgb(status == FriendInfo::Offline   ? 0x808080
                               : status == FriendInfo::InParty ? 0xFF6060
                                                               : 0x00FF00));
        }
        row.Active("icon_on", status == FriendInfo::Playing);
        row.Active("icon_party", status == FriendInfo::InParty);
        row.Active("icon_off", status == FriendInfo::Offline);
        if (entry && row.Object() && SameIgnoringCase(entry->Name, selectedName_))
            selectedRow = UiRect::Of(*row.Object());
    }
    // The marker hides when the selected friend is scrolled out of sight or gone, though the name
    // stays selected and its buttons still work.
    View()->Active("img_choice", selectedRow != nullptr);
    // Only the height follows the row; the marker keeps its own x from the layout.
    if (auto* choice = selectedRow ? View()->Get<UiRect>("img_choice") : nullptr)
        choice->SetPosition({choice->Position().x, selectedRow->Position().y});
}

void ZoFriendWindow::AddFriend() {
    CanvasInput::HearOnce();
    if (!Session()) return;
    if (List().size() >= FriendsFamily::MostFriends) return ZoTaskbar::Notify("Arkadaş listesi dolu (24).");
    const TargetSelector* selector = TargetSelector::Current();
    const NetworkTarget* target = selector ? selector->CurrentNetworkTarget() : nullptr;
    // A targeted player is added straight away. With no target, an NPC or oneself, the name has to
    // be typed.
    if (!target || target->IsNpc || target->Id == Session()->Self().OwnUserId()) return OpenNamePrompt();
    Session()->Friends().SendFriendAdd(target->DisplayName());
}

void ZoFriendWindow::OpenNamePrompt() {
    const TextStyle words{.size = 13, .color = {1, 0.86f, 0.5f, 1}};
    auto at = [](Vec2 position, Vec2 size) { return Place::At(Corner::Center, position, size); };
    // Pressing the button again replaces an open prompt, so there is only one at a time.
    if (prompt_) prompt_->Destroy();
    prompt_ = &AddImage(View()->Root(), "FriendAddPrompt", Place::Fill(),
                        {.color = {0, 0, 0, 0.55f}, .touch = true})
                   .Owner();
    Image& box = AddImage(*prompt_, "box", at({0, 0}, {260, 120}), {.color = {0.12f, 0.1f, 0.07f, 0.97f}});
    box.Owner().Add<Outline>().Set({0.8f, 0.65f, 0.3f, 1}, {1, -1});
    AddLabel(box, "caption", at({0, 38}, {240, 22}), "Eklenecek karakter adı", words);
    const Ref<InputField> input = &AddInputField(
        box, "input", at({0, 6}, {220, 26}), {.color = {0, 0, 0, 0.6f}}, {.size = 13, .align = Corner::Left},
        {.limit = LongestName, .letters = LetterSet::Latin});
    auto button = [&](const char* caption, float x, bool adds) {
        // Copies what it uses, because it runs after OpenNamePrompt has returned. Both buttons
        // close the prompt; a name of nothing but blanks closes it without a request.
        auto click = [=, this] {
            const std::string_view name = Trimmed(input->Text());
            if (adds && !name.empty() && Session()) Session()->Friends().SendFriendAdd(name);
            // Comes last, since the input that holds the name goes with the prompt.
            prompt_->Destroy();
        };
        AddButton(box, caption, at({x, -36}, {96, 26}), {.color = {0.3f, 0.22f, 0.1f, 1}}, caption, words,
                  click)
            .Target()
            ->SetTouchMargin(6);
    };
    button("Ekle", -55, true);
    button("İptal", 55, false);
    input->StartEditing();
}

}  // namespace ZoMobile
