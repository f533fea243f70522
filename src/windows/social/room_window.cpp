/*
 * Shows the server's chat rooms and carries the player's wishes to join, leave or create one to
 * the session. Requests go out through Session()->ChatRooms(), and the answers come back through
 * the listeners set in Bind, which update the state and call Draw or Refresh. Draw is the one
 * place that corrects the selection and scroll position after the list, filter or scroll has
 * changed. Joining and leaving share way_, so that one of them has to be answered, or its wait has
 * to end, before the next is sent.
 */
#include "windows/social/room_window.h"

#include "base/clock.h"
#include "base/letters.h"
#include "base/numbers.h"
#include "base/text.h"
#include "session/self/self.h"
#include "ui/information/information_box.h"
#include "ui/widgets/text_prompt.h"

namespace ZoMobile {

namespace {

// Draw and ShowMembers use the row counts to address numbered layout elements, such as img_lock_00
// to img_lock_19 and str_00 to str_09.
constexpr int Rows = 20, MemberRows = 10, LongestName = 30, LongestPassword = 8;
constexpr InputField::Settings Secret{.limit = LongestPassword, .letters = LetterSet::Every, .masked = true};
constexpr float RowHeight = 17, RefreshSeconds = 10;
// The position in this table is the form's choice number: str_persons_0 stands for 10 users and
// str_persons_5 for 200.
constexpr std::uint16_t MaxUsers[] = {10, 30, 50, 100, 150, 200};
constexpr const char* OtherNation = "Başka ulusun odasına giremezsin.";

WindowLayout LayoutOf(std::string_view name, int order, Vec2 offset) {
    return {.resource = fmt::format("UI/FarholtZO/Menu/ak_re_chatroom_{}", name),
            .order = order,
            .maxScale = 1.6f,
            .touchScale = 2.2f,
            .offset = offset,
            .tag = "ZOMOBILE_CHATROOM_UIF"};
}

void Tell(std::string_view text) { ZoInformationBox::Write(text, 0xFFF2AB); }
void Refuse(std::string_view text) { ZoInformationBox::Write(text, 0xFF3B3B); }

// A missing field reads as empty, just like one holding only spaces, so the callers' check for
// empty text covers both.
std::string Typed(const LayoutView& view, std::string_view id) {
    const auto* field = view.Get<InputField>(id);
    return field ? std::string(Trimmed(field->Text())) : "";
}

// Applies the limit and masking as well as emptying the field, so a dialog does not reopen with
// what was typed before.
void Clear(const LayoutView& view, std::string_view id, const InputField::Settings& settings) {
    view.Edit(id, settings);
    if (auto* field = view.Get<InputField>(id)) field->SetText("");
}

}  // namespace

ZoChatRoomWindow::ZoChatRoomWindow()
    : ZoWindow(LayoutOf("channellist", 1, {0, 0})),
      password_(LayoutOf("password", 2, {0, 40}), [this](LayoutView& view) { BuildPassword(view); }),
      form_(LayoutOf("creat", 2, {0, 40}), [this](LayoutView& view) { BuildForm(view); }),
      members_(LayoutOf("room", 2, {260, 0}), [this](LayoutView& view) { BuildMembers(view); }) {}

void ZoChatRoomWindow::Bind(TarrowOnlineSession& session) {
    ChatRoomsFamily& family = session.ChatRooms();
    // Keeps a copy of the rooms, because the list is drawn again later on clicks, scrolling and
    // searches.
    Listen(family.OnChatRoomList, [this](const std::vector<ChatRoomInfo>& rooms) {
        rooms_ = rooms;
        Draw();
    });
    Listen(family.OnChatRoomCreated, [this](bool created, std::uint16_t) {
        created ? Tell("Oda kuruldu. Odaya yazmak için mesajın başına \\ koy.") : Refuse("Oda kurulamadı.");
        // Asks for the list after a failure too, since the one on display may be out of date.
        Refresh();
    });
    Listen(family.OnChatRoomJoined, [this](std::uint8_t result, std::uint16_t) { Joined(result); });
    Listen(family.OnChatRoomLeft, [this] {
        // Releases way_ first, so that a new join can be sent at once.
        way_.Answered();
        Tell("Odadan çıktın.");
        members_.Hide();
        Refresh();
        Draw();
    });
    Listen(family.OnChatRoomMembers, [this](const auto&... told) { ShowMembers(told...); });
}

// ---- The list

void ZoChatRoomWindow::Build(LayoutView& view) {
    view.Active("base_public", false);
    view.Active("base_private", true);
    view.Active("btn_change", false);
    view.Translate({{"Channel list", "Sohbet Odaları"}, {"Private", "Odalar"}});
    view.Text("str_pri_channel_output", "");
    view.Click("btn_up", [this] { Scroll(-1); });
    view.Click("btn_down", [this] { Scroll(1); });
    view.Click("btn_cancel", [this] { Close(); });
    for (const char* id : {"btn_pri_refresh", "btn_pub_refresh"}) view.Click(id, [this] { Refresh(); });
    view.Click("btn_search", [this] { Search(); });
    view.Click("btn_join", [this] { Join(); });
    view.Click("btn_make",
               [this] { CurrentRoom() >= 0 ? Refuse("Zaten bir odadasın; önce çık.") : OpenForm(); });
    view.Click("btn_change", [] { Refuse("Oda ayarı değiştirme bu sunucuda yok."); });
    view.Click("btn_persons", [this] {
        // A current room of 0 or more also proves that there is a session, which the next line
        // uses without a check.
        if (CurrentRoom() < 0) return Refuse("Bir odada değilsin.");
        Session()->ChatRooms().RequestChatRoomMembers();
    });
    view.Click("btn_exit", [this] { Leave(); });

    // Rows made for an earlier view must not outlive it in this list.
    rows_.clear();
    SceneObject* area = view.Element("base_pri_channel_area");
    if (area) area->Add<Clip>();
    // Without the area no rows are made; Draw checks for that.
    for (int row = 0; area && row < Rows; ++row)
        rows_.emplace_back(*area, fmt::format("Room{}", row),
                           Place::Row(RowHeight * static_cast<float>(row), RowHeight), 4, [this, row] {
                               // The row finds its room at the time of the click: with scroll_ at
                               // 5, row 3 means rooms[8] of the filtered list. A click below the
                               // last room leaves the selection as it was.
                               const auto rooms = VisibleRooms();
                               if (scroll_ + row < std::ssize(rooms)) selected_ = rooms[scroll_ + row]->Index;
                               Draw();
                           });
}

void ZoChatRoomWindow::OnOpened() {
    // Shows the rooms already known while the new list is on its way.
    Draw();
    Refresh();
}

void ZoChatRoomWindow::OnClosed() {
    // The dialogs are frames of their own and have to be hidden along with the list.
    for (WindowFrame* dialog : {&password_, &form_, &members_}) dialog->Hide();
}

void ZoChatRoomWindow::OnFrame() {
    // Unscaled time keeps the refresh going at its pace whatever the game's time scale is.
    if (Visible() && Clock::UnscaledTime() >= nextRefresh_) Refresh();
}

int ZoChatRoomWindow::CurrentRoom() const {
    return Session() ? Session()->ChatRooms().CurrentChatRoom() : -1;
}

std::vector<const ChatRoomInfo*> ZoChatRoomWindow::VisibleRooms() const {
    // These pointers lead into rooms_ and become invalid when a new list replaces it, so they may
    // be used within one call but not stored.
    std::vector<const ChatRoomInfo*> rooms;
    for (const ChatRoomInfo& room : rooms_)
        if (filter_.empty() || ContainsPlainly(room.Name, filter_)) rooms.push_back(&room);
    return rooms;
}

void ZoChatRoomWindow::Refresh() {
    // Set on every refresh, so one asked for by hand also puts off the automatic one by 10
    // seconds. It is set without a session too, which keeps OnFrame from trying again each frame.
    nextRefresh_ = Clock::UnscaledTime() + RefreshSeconds;
    if (Session()) Session()->ChatRooms().RequestChatRooms();
}

void ZoChatRoomWindow::Draw() {
    constexpr Color Chosen{1, 0.85f, 0.3f, 0.35f}, Own = Rgb(0x78FF78);
    const auto rooms = VisibleRooms();
    const int count = static_cast<int>(rooms.size());
    // A selected room that has gone, or that the filter now hides, is no longer selected, so Join
    // cannot act on a room that is out of sight.
    if (std::none_of(rooms.begin(), rooms.end(), [this](auto* room) { return room->Index == selected_; }))
        selected_ = -1;
    // Scroll relies on this bound: 25 rooms allow 0 to 5, and 20 or fewer allow only 0. It comes
    // before the visibility check, so the state stays right while the window is closed.
    scroll_ = Clamp(scroll_, 0, std::max(0, count - Rows));
    if (!Visible()) return;

    const bool inRoom = CurrentRoom() >= 0;
    View().Active("btn_exit", inRoom);
    View().Active("btn_join", !inRoom);
    if (SceneObject* button = View().Element(inRoom ? "btn_exit" : "btn_join"))
        joinOrLeave_.Show(*button, inRoom);
    for (int row = 0; row < Rows; ++row) {
        // Null past the end of the list, which turns off the row's icons and hides its text.
        const ChatRoomInfo* room = scroll_ + row < count ? rooms[scroll_ + row] : nullptr;
        View().Active(fmt::format("img_lock_{:02}", row), room && room->Password);
        View().Active(fmt::format("img_dorvak_{:02}", row), room && room->Nation == 1);
        View().Active(fmt::format("img_aurenth_{:02}", row), room && room->Nation == 2);
        // The icons belong to the layout, the text rows to this window; the latter are missing if
        // the layout had no area for them.
        if (rows_.empty()) continue;
        if (room)
            rows_[row].Show(fmt::format("{}({}/{})", OnOneLine(room->Name), room->Current, room->Max),
                            room->Index == CurrentRoom() ? Own : Color(1),
                            room->Index == selected_ ? Chosen : Color(0));
        else
            rows_[row].Hide();
    }
}

void ZoChatRoomWindow::Scroll(int rows) {
    scroll_ += rows;
    Draw();
}

void ZoChatRoomWindow::Search() {
    ZoTextPrompt::AskText("Oda ara", [this](const std::string& text) {
        // An empty answer clears the filter and shows all rooms again.
        filter_ = Trimmed(text);
        selected_ = -1;
        scroll_ = 0;
        Draw();
    });
}

// ---- Joining

bool ZoChatRoomWindow::OnTheWay() const { return Session() && way_.Waits(Session()->Heartbeat()); }

void ZoChatRoomWindow::Enter(const std::string& password) {
    // Sends to the room in joining_, which Join has to set first. The wait starts only if the
    // request really went out, so a failed one does not block the next try.
    if (Session() && !OnTheWay() && Session()->ChatRooms().JoinChatRoom(joining_, password)) way_.Sent();
}

void ZoChatRoomWindow::Leave() {
    if (Session() && !OnTheWay() && Session()->ChatRooms().LeaveChatRoom()) way_.Sent();
}

void ZoChatRoomWindow::Join() {
    const auto room = std::find_if(rooms_.begin(), rooms_.end(),
                                   [this](const ChatRoomInfo& own) { return own.Index == selected_; });
    if (room == rooms_.end()) return Refuse("Önce bir oda seç.");
    if (!Session()) return;
    const std::uint8_t nation = Session()->Self().SelfInfo().Nation;
    // Nation 0 on either side skips the check. A room of nation 1 refuses a player of nation 2
    // here, without asking the server.
    if (room->Nation != 0 && nation != 0 && room->Nation != nation) return Refuse(OtherNation);
    if (OnTheWay()) return;
    // Remembered apart from selected_, which a refresh or another click may change while the
    // password is being typed.
    joining_ = room->Index;
    // An open room is entered at once; for a locked one the password dialog calls Enter later.
    if (!room->Password)
        Enter("");
    else if (password_.Show())
        Clear(*password_.View(), "edit_password", Secret);
}

void ZoChatRoomWindow::BuildPassword(LayoutView& view) {
    view.Translate({{"Enter the password.", "Şifreyi yaz."}});
    view.Click("btn_cancel", [this] { password_.Hide(); });
    view.Click("btn_join", [this, &view] {
        const std::string password = Typed(view, "edit_password");
        if (password.empty()) return Refuse("Şifreyi yaz.");
        Enter(password);
        // Closes without waiting for the answer; a wrong password is reported by Joined, and the
        // player has to press join again.
        password_.Hide();
    });
}

void ZoChatRoomWindow::Joined(std::uint8_t result) {
    constexpr std::uint8_t Entered = 0, AlreadyThere = 1, WrongPassword = 4, WrongNation = 5;
    // Any answer, good or bad, ends the wait.
    way_.Answered();
    if (result == Entered) {
        Tell("Odaya girdin. Odaya yazmak için mesajın başına \\ koy.");
        Refresh();
    } else {
        Refuse(result == AlreadyThere    ? "Zaten bu odadasın."
               : result == WrongPassword ? "Şifre yanlış."
               : result == WrongNation   ? OtherNation
                                         : "Oda yok ya da dolu.");
    }
    Draw();
}

// ---- A new room

void ZoChatRoomWindow::BuildForm(LayoutView& view) {
    view.Translate({{"Room name", "Oda adı"},
                    {"Password", "Şifre"},
                    {"Options", "Tür"},
                    {"Max admissions", "En çok kişi"},
                    {"Public", "Açık"},
                    {"Private", "Şifreli"}});
    for (int choice = 0; choice < std::ssize(MaxUsers); ++choice) {
        const std::string id = fmt::format("str_persons_{}", choice);
        view.Text(id, std::to_string(MaxUsers[choice]));
        // The callbacks keep a reference to the view, so they may only run while the form's view
        // exists.
        view.Click(id, [this, &view, choice] {
            maxChoice_ = choice;
            UpdateForm(view);
        });
    }
    for (int choice : {0, 1})
        view.Click(fmt::format("str_option_{}", choice), [this, &view, choice] {
            privateRoom_ = choice == 1;
            UpdateForm(view);
        });
    view.Active("btn_change", false);
    // Opens the list of choices; UpdateForm closes it once one has been picked.
    view.Click("btn_option", [&view] { view.Active("base_option", true); });
    view.Click("btn_persons", [&view] { view.Active("base_persons", true); });
    view.Click("btn_cancel", [this] { form_.Hide(); });
    view.Click("btn_ok", [this, &view] { Create(view); });
}

void ZoChatRoomWindow::OpenForm() {
    // The view is only dereferenced after Show has succeeded.
    if (!form_.Show()) return;
    const LayoutView& view = *form_.View();
    Clear(view, "edit_title", {.limit = LongestName});
    Clear(view, "edit_password", Secret);
    // Every new form starts as an open room for 10 users, whatever was chosen last time.
    privateRoom_ = false;
    maxChoice_ = 0;
    UpdateForm(view);
}

void ZoChatRoomWindow::UpdateForm(const LayoutView& view) const {
    view.Active("base_option", false);
    view.Active("base_persons", false);
    view.Text("str_option_output", privateRoom_ ? "Şifreli" : "Açık");
    view.Text("str_persons_output", std::to_string(MaxUsers[maxChoice_]));
    // The password can be typed only for a private room. Text left in the field after switching
    // back to open is ignored by Create.
    if (auto* password = view.Get<InputField>("edit_password")) password->SetUsable(privateRoom_);
}

void ZoChatRoomWindow::Create(const LayoutView& view) {
    const std::string name = Typed(view, "edit_title"),
                      password = privateRoom_ ? Typed(view, "edit_password") : "";
    if (name.empty()) return Refuse("Oda adını yaz.");
    if (privateRoom_ && password.empty()) return Refuse("Şifreli oda için şifre yaz.");
    // The outcome arrives through OnChatRoomCreated; the form does not wait for it.
    if (Session()) Session()->ChatRooms().CreateChatRoom(name, password, MaxUsers[maxChoice_]);
    form_.Hide();
}

// ---- Members

void ZoChatRoomWindow::BuildMembers(LayoutView& view) {
    view.Text("str_userlistoutput", "");
    view.Click("btn_close", [this] { members_.Hide(); });
    for (const char* id : {"btn_kickout", "btn_handover"})
        view.Click(id, [] { Refuse("Bu işlem bu sunucuda yok."); });
}

void ZoChatRoomWindow::ShowMembers(const std::string& title, int current, int most,
                                   const std::vector<ChatRoomMember>& members) {
    // The answer may come after the player has closed the window, and must not open the dialog
    // then.
    if (!Visible() || !members_.Show()) return;
    const LayoutView& view = *members_.View();
    view.Text("str_title", OnOneLine(title));
    view.Text("str_user_count", fmt::format("{}/{}", current, most));
    // Goes through all ten rows even for a shorter list, so that names from an earlier room are
    // cleared. Of 14 members the first ten are listed, while the count still says 14.
    for (int i = 0; i < MemberRows; ++i) {
        const ChatRoomMember* member = i < std::ssize(members) ? &members[i] : nullptr;
        view.Text(fmt::format("str_{:02}", i),
                  member ? OnOneLine(member->Name) + (member->Manager ? " (yönetici)" : "") : "");
        view.Active(fmt::format("img_{:02}", i), member != nullptr);
    }
}

}  // namespace ZoMobile
