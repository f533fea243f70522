/*
 * Plays the login from the typed account to the world scene against a practice realm that the
 * fixture runs. Small views and a world bridge take the place of the real ones and keep what they
 * were last told in static fields, which a test reads without holding the view. Answers come over
 * several frames, so tests wait for a condition instead of counting frames. The usual order is
 * Open, Submit, ChooseServer and a wait for the selection; EnterSelection bundles the last three.
 * Two tests near the end need no scene and check how cosmetics are read and how servers are
 * grouped.
 */
#include <gmock/gmock.h>

#include "base/settings.h"
#include "core/multi_client.h"
#include "engine/platform/device.h"
#include "login/characters/character_cosmetics.h"
#include "login/characters/character_selection.h"
#include "login/loading/loading_screen.h"
#include "login/page/login_controller.h"
#include "login/page/login_screen.h"
#include "login/page/remembered_login.h"
#include "login/page/server_groups.h"
#include "realm/realm.h"
#include "session/entry/account.h"
#include "session/session.h"
#include "tests/login/selection_rig.h"

namespace ZoMobile {

/// The login scene on a practice realm; characters are chosen without a stage.
struct Login : SelectionTest {
    // The fields are static because the selection owns the view and the scene makes a new one each
    // time it is loaded, so a test has no lasting pointer to one.
    struct View final : CharacterSelectView {
        void Show(bool shown) override { seen = shown; }
        void SetSlots(const std::vector<CharacterSlot>& slots, int highlighted) override {
            // A negative index means that nothing is highlighted and empties the name; otherwise
            // the index must lie within the slots.
            name = highlighted < 0 ? "" : slots[static_cast<std::size_t>(highlighted)].CharId;
        }
        void SetBusy(bool, bool) override {}
        void SetStatus(const std::string& text) override { status = text; }
        // Statics outlive a test, so the fixture's constructor sets both flags back. While broken
        // is set, the factory hands out no view at all.
        static inline bool seen = false, broken = false;
        static inline std::string name, status;
    };
    struct Creation final : CharacterCreateView {
        void Show(std::uint8_t) override {}
        void Hide() override {}
        void SetStatus(const std::string& text) override { status = text; }
        void Wait(const std::string& text) override { status = text; }
        void LockNation(std::uint8_t) override {}
        static inline std::string status;
    };
    // Takes the part of the world scene: it registers with the multi client when it is created and
    // pumps the active session once a frame. The session is used unchecked, so there has to be an
    // active one as long as this scene runs.
    struct Bridge final : WorldBridge {
        void OnCreated() override { ZoMultiClient::RegisterWorld(*this); }
        void OnFrame() override { GameSession::Current().ActiveSession()->Pump(); }
        bool WorldReady() const override { return true; }
        void PrepareRetainedZoneUnload() override {}
    };

    // Empty settings and a temporary folder come first, so nothing that one test saved is read by
    // the next. The registered function runs at each load of the login scene, and so also on the
    // way back from the world.
    Login() {
        Settings::Reset();
        Files::SetPersistentFolder(folder.Path());
        Device::Current().developer = true;  // no content to wait for
        View::seen = View::broken = false;
        Scenes::Register("Login", [] {
            SceneObject& login = SceneObject::Make("Login");
            login.Add<LoginController>();
            // The flag is looked at when a view is asked for, not when the scene is registered, so
            // a test may still set it after Open.
            login.Add<CharacterSelection>().Use(
                {.view = [](auto&) { return View::broken ? nullptr : std::make_unique<View>(); },
                 .creation = [](auto&) { return std::make_unique<Creation>(); },
                 .stage = {}});
            login.Add<ZoLoginScreen>();
        });
        ZoMultiClient::Ensure();
        ZoLoadingScreen::Bootstrap();
    }
    // The frame loop is emptied here although the base class does it too: realm and folder are
    // members and are destroyed before the base destructor runs. The device is shared by the whole
    // process, so its flag has to be put back.
    ~Login() override {
        FrameLoop::Reset();
        Device::Current().developer = false;
    }

    // Only registers the scene; its bridge is made when the scene is loaded. That lets a test
    // leave the world out and supply it later, between two tries.
    static void MakeWorld() {
        Scenes::Register("World_Havelmere_Mobile", [] { SceneObject::Make("Bridge").Add<Bridge>(); });
    }
    // Files and scenes have to be in place before the load, because the login scene reads them as
    // it comes up. The single frame lets its components start before a test touches them.
    void Open(bool hasWorld = true) {
        if (!illustrated) PutFile("UI/Login/sarvenn_server_background.jpg", "");
        if (hasWorld) MakeWorld();
        Scenes::Load("Login");
        Frame();
    }
    // This and Selection use what they find without a check, so call them only while the login
    // scene is loaded.
    static LoginController& Controller() { return *World::Shared().Find<LoginController>(); }
    static CharacterSelection& Selection() { return *World::Shared().Find<CharacterSelection>(); }
    static std::string Status() { return TextOf("Status"); }
    // The press goes through Click, which does nothing on a hidden or unusable button. A test must
    // therefore check what followed, not rely on the press itself.
    void Submit(std::string_view account, std::string_view password) {
        Named("Edit_ID").Get<InputField>()->SetText(account);
        Named("Edit_PW").Get<InputField>()->SetText(password);
        Click("btn_ok");
    }
    // No row is pressed: Btn_Connect is enough to go on with the server that the list already has
    // chosen.
    void ChooseServer() {
        WaitFor([] { return Seen("Group_ServerList_01"); });
        Click("Btn_Connect");
    }
    // A shown view is not enough, as the selection may still be busy with its list. View::seen
    // also stays true from an earlier visit, so a test that comes here a second time clears it
    // first.
    void EnterSelection() {
        Submit("deneme", "liman42");
        ChooseServer();
        WaitFor([] { return View::seen && !Selection().Busy(); });
    }
    // Both halves are needed: while one scene gives way to the other, the world may be there with
    // the login still loaded.
    static bool InWorld() { return Scenes::Named("World_Havelmere_Mobile") && !Scenes::Named("Login"); }

    bool illustrated = false;  ///< without their picture the servers are the layout's list
    Files::TemporaryFolder folder;
    // Optional so that a test can end the realm halfway with reset(). It is declared after the
    // folder and therefore destroyed before it.
    std::optional<Realm::PracticeRealm> realm{std::in_place};
};

// Takes back the developer flag that the constructor set. Submit must then be answered by the
// message alone, without any session being started.
TEST_F(Login, WaitsForTheContent) {
    Device::Current().developer = false;
    Open();
    Submit("deneme", "liman42");
    EXPECT_EQ(Status(), "Önce oyun dosyalarının indirilmesini bekleyin.");
    EXPECT_FALSE(Controller().Session());
}

TEST_F(Login, LeadsFromTheFormIntoTheWorld) {
    Open();
    // Ticked before the form is sent, so that this login is the one that gets remembered.
    Click("btn_remember");
    EnterSelection();
    EXPECT_EQ(View::name, "Selvora");
    EXPECT_EQ(View::status, "Karakterin hazır. Oyuna Gir'e dokun.");
    EXPECT_FALSE(Seen("Edit_ID"));
    EXPECT_EQ(ZoRememberedLogin::Password(), "liman42");

    // Selvora is highlighted on arrival, and one step on stands Marisk, whose class is 103.
    Selection().Step(1);
    Selection().StartGame();
    WaitFor(InWorld);
    EXPECT_EQ(GameSession::Current().CharacterName, "Marisk");
    EXPECT_EQ(GameSession::Current().ClassId, 103);
    // The scene being up does not mean that the session has arrived, and the loading screen goes
    // separately again, hence a wait for each.
    WaitFor([] { return GameSession::Current().ActiveSession()->Stage() == SessionStage::InWorld; });
    WaitFor([] { return !ZoLoadingScreen::Visible(); });
}

// A first account is remembered, then a second one logs in and switches its character, both
// without the box being ticked. Neither may overwrite or clear the record of the first.
TEST_F(Login, AnotherAccountLeavesTheRememberedOneAlone) {
    Open();
    Click("btn_remember");
    EnterSelection();
    Selection().StartGame();
    WaitFor(InWorld);
    WaitFor([] { return GameSession::Current().ActiveSession()->Stage() == SessionStage::InWorld; });
    // AddAccount comes next, so the client must have finished its own change of scenes first.
    WaitFor([] { return !ZoLoadingScreen::Visible() && !ZoMultiClient::Ensure().Busy(); });

    ZoMultiClient::Ensure().AddAccount();
    WaitFor([] { return Scenes::Named("Login") && Seen("Edit_ID"); });
    // There is a remembered account at this point, yet the form for an additional one comes up
    // blank and unticked.
    EXPECT_EQ(Named("Edit_ID").Get<InputField>()->Text(), "");
    EXPECT_EQ(Named("Edit_PW").Get<InputField>()->Text(), "");
    EXPECT_FALSE(Seen("RememberChecked"));
    ZoMultiClient::Ensure().Close(ZoMultiClient::Ensure().Slots().front().Get());
    WaitFor([] { return ZoMultiClient::Ensure().Slots().empty(); });
    // Two taps tick the box and untick it again. It ends as it began, but the player has now
    // touched it, and even that must not clear the record.
    for (int tap = 0; tap < 2; ++tap) Click("btn_remember");
    // Still true from the first account; without this the wait below would end before the second
    // selection is there.
    View::seen = false;
    Submit("deneme2", "cinar17");
    ChooseServer();
    WaitFor([] { return View::seen && !Selection().Busy(); });
    EXPECT_EQ(ZoRememberedLogin::Account(), "deneme");
    EXPECT_EQ(ZoRememberedLogin::Password(), "liman42");

    Selection().StartGame();
    WaitFor(InWorld);
    WaitFor([] { return !ZoLoadingScreen::Visible() && !ZoMultiClient::Ensure().Busy(); });
    ASSERT_TRUE(LoginController::SwitchToCharacter(GameSession::Current().ActiveSession(), "Tuvarin"));
    // InWorld already holds before the switch has begun, so the login scene is awaited first.
    // Otherwise the next wait would pass at once.
    WaitFor([] { return Scenes::Named("Login") != nullptr; });
    WaitFor([] { return InWorld() && !ZoLoadingScreen::Visible(); });
    EXPECT_EQ(ZoRememberedLogin::Account(), "deneme") << "nobody has ticked anything";
}

TEST_F(Login, TellsWhatIsWrongAndLetsThePlayerGoOn) {
    Open();
    Submit("deneme", "");
    // An empty password is answered within the press itself, so no wait is needed. The wrong one
    // below has to be judged by the realm first.
    EXPECT_EQ(Status(), "Hesap adi ve sifre gerekli");
    Submit("deneme", "yanlis");
    WaitFor([] { return Status() == "HATA: Kullanici adi veya sifre hatali (kod: 0x03)"; });
    EXPECT_TRUE(Seen("Edit_ID"));

    // A full realm still accepts the account and sends its list; the refusal comes only when the
    // server is entered. That is why the list, not the form, must remain on the screen.
    realm->SetFull(true);
    Submit("deneme", "liman42");
    ChooseServer();
    WaitFor([] { return Status() == "HATA: GameServer girisi reddedildi (nation=-1)"; });
    EXPECT_TRUE(Seen("Group_ServerList_01"));
    // The session is gone, so the next press logs in again and brings a fresh list.
    realm->SetFull(false);
    Click("Btn_Connect");
    WaitFor([] { return Status() == "Sunucu seçin"; });
    // The press before only fetched the list; this one connects.
    Click("Btn_Connect");
    WaitFor([] { return View::seen; });
}

TEST_F(Login, StaysWhenTheCharactersCannotBeShown) {
    Open();
    // Set after Open, since it matters only once the selection asks for its view.
    View::broken = true;
    Submit("deneme", "liman42");
    ChooseServer();
    WaitFor([] { return Status() == "Karakter seçim ekranı açılamadı"; });
    // Waits for the list again, which would fail if the error had hidden it. The button must stay
    // usable after this second failure as well.
    ChooseServer();
    EXPECT_TRUE(Named("Btn_Connect").Get<Button>()->Usable());
}

const NewCharacter Newcomer{.name = "Tavenn",
                            .race = 1,
                            .characterClass = 101,
                            .str = 60,
                            .sta = 60,
                            .dex = 60,
                            .intel = 60,
                            .cha = 60};

// A refused choice puts the session into Failed. Creating a character and entering with it must
// still work from there.
TEST_F(Login, ARefusedCharacterLeavesTheOthers) {
    Open();
    EnterSelection();
    // Sent to the session directly, because the selection offers only characters that exist.
    Controller().Session()->Entry().SelectCharacter("Nobody");
    WaitFor([] { return Controller().Session()->Stage() == SessionStage::Failed; });
    Selection().OpenCreation();
    // Taken after OpenCreation, as the highlighted slot is the one that the new character will
    // fill. It must not be -1 here, which the cast would turn into a huge index.
    const auto place = static_cast<std::size_t>(Selection().Highlighted());
    Selection().Create(Newcomer);
    WaitFor([=] { return Selection().Slots()[place].CharId == "Tavenn" && !Selection().Busy(); });
    EXPECT_EQ(Creation::status, "Olusturuldu!");
    Selection().StartGame();
    WaitFor(InWorld);
}

// Looks into the moment between the realm's yes to a new character and the arrival of the list
// that contains it. The checks sit in a stage handler because that moment may be over within a
// frame.
TEST_F(Login, ANewCharacterIsWaitedForBeforeAnyIsChosen) {
    Open();
    EnterSelection();
    Selection().OpenCreation();
    const auto place = static_cast<std::size_t>(Selection().Highlighted());
    bool awaited = false;
    auto listening = Controller().Session()->OnStageChanged.Subscribe([&](SessionStage stage) {
        if (stage != SessionStage::FetchingCharacterList) return;
        // The list that has it is still on its way.
        awaited = true;
        EXPECT_EQ(Creation::status, "Olusturuldu!");
        EXPECT_TRUE(Selection().Slots()[place].IsEmpty);
        EXPECT_TRUE(Selection().Busy());
        EXPECT_EQ(View::status, "Karakterler alınıyor...");
        // Both calls come while the selection is busy and must have no effect. Had a character
        // been chosen, the stage at the end of the test would not be CharacterListReady.
        Selection().Highlight(0);
        Selection().StartGame();
    });
    Selection().Create(Newcomer);
    WaitFor([&] { return awaited; });
    WaitFor([=] { return Selection().Slots()[place].CharId == "Tavenn" && !Selection().Busy(); });
    EXPECT_EQ(Controller().Session()->Stage(), SessionStage::CharacterListReady);
}

TEST_F(Login, AWorldThatCannotBeLoadedLeadsBackToTheCharacters) {
    Open(false);
    EnterSelection();
    // Emptied only now, because the login scene needed its assets to come up. With no scene
    // registered and no assets mounted, there is nothing to load the world from.
    AssetStore::Reset();
    Selection().StartGame();
    WaitFor([] { return View::status.starts_with("Dunya sahnesi acilamadi"); });
    EXPECT_FALSE(Selection().Busy());
    // The failed entry must leave nothing behind: no active session, no busy client, and a
    // selection that can still go back to the form.
    EXPECT_EQ(GameSession::Current().ActiveSession(), nullptr);
    EXPECT_FALSE(ZoMultiClient::Ensure().Busy());
    Selection().BackToLogin();
    EXPECT_TRUE(Seen("Edit_ID"));
}

// The scene fails but the session carries on, so the realm soon has the character in the world
// while the player still sees the selection. The second try then only has to open the scene.
TEST_F(Login, AWorldThatCouldNotBeLoadedIsEnteredAtTheNextTry) {
    Open(false);
    EnterSelection();
    AssetStore::Reset();
    Selection().StartGame();
    WaitFor([] { return View::status.starts_with("Dunya sahnesi acilamadi"); });
    WaitFor([] { return Controller().Session()->Stage() == SessionStage::InWorld; });
    MakeWorld();
    Selection().StartGame();
    // Checked right after the call, with no frame between: choosing again would have moved the
    // session to an earlier stage.
    EXPECT_EQ(Controller().Session()->Stage(), SessionStage::InWorld) << "it is not chosen once more";
    WaitFor(InWorld);
    EXPECT_EQ(GameSession::Current().ActiveSession()->Stage(), SessionStage::InWorld);
}

TEST_F(Login, SwitchesTheCharacterWithoutANewPassword) {
    Open();
    EnterSelection();
    Selection().StartGame();
    WaitFor(InWorld);
    WaitFor([] { return GameSession::Current().ActiveSession()->Stage() == SessionStage::InWorld; });
    // An empty name is turned down at once, and the running session goes on.
    EXPECT_FALSE(LoginController::SwitchToCharacter(GameSession::Current().ActiveSession(), ""));
    // Cleared so that the check after the switch can tell whether the selection was shown on the
    // way.
    View::seen = false;
    ASSERT_TRUE(LoginController::SwitchToCharacter(GameSession::Current().ActiveSession(), "Marisk"));
    // InWorld alone is still true from before the switch, so the name has to be awaited with it.
    WaitFor([] { return InWorld() && GameSession::Current().CharacterName == "Marisk"; });
    EXPECT_FALSE(View::seen);

    WaitFor([] { return GameSession::Current().ActiveSession()->Stage() == SessionStage::InWorld; });
    // True only means that the switch has begun. The name is refused later, and the player then
    // lands in the selection.
    ASSERT_TRUE(LoginController::SwitchToCharacter(GameSession::Current().ActiveSession(), "Nobody"));
    WaitFor([] { return View::seen; });
    WaitFor([] { return !ZoLoadingScreen::Visible(); });
}

// Going back to the selection passes through the login form, which can be used meanwhile. An empty
// press must not stop the way back, whereas a typed account takes its place for good.
TEST_F(Login, WhatIsTypedOnTheWayBackFromTheGameGoesOn) {
    Open();
    EnterSelection();
    Selection().StartGame();
    WaitFor(InWorld);
    auto goBack = [this] {
        WaitFor([] { return GameSession::Current().ActiveSession()->Stage() == SessionStage::InWorld; });
        // A failed ASSERT leaves only this lambda; the test itself would run on.
        ASSERT_TRUE(LoginController::ReturnToCharacterSelect(GameSession::Current().ActiveSession()));
        WaitFor([] { return Scenes::Named("Login") && Seen("Edit_ID"); });
        Frame();
        EXPECT_EQ(Status(), "Karakter seçimine dönülüyor…");
    };
    goBack();
    Click("btn_ok");  // with nothing typed
    View::seen = false;
    WaitFor([] { return View::seen && !Selection().Busy(); });
    Selection().StartGame();
    WaitFor(InWorld);

    goBack();
    Submit("deneme", "liman42");
    const auto typed = Controller().Session();
    ASSERT_TRUE(typed);
    // The way back must have had time to end, since its late result is what could replace the
    // typed session.
    constexpr double Longer = 5;  // than the way back takes
    for (const double since = Clock::RealSeconds(); Clock::RealSeconds() - since < Longer;) Frame(0.1);
    EXPECT_EQ(Controller().Session(), typed);
}

// The layout names no texture for the two fields and the box. Each must then have no sprite but a
// ground of more than half opacity, so that a player can still find it.
TEST_F(Login, CanBeUsedWithoutPictures) {
    const ZoUif::Area page{0, 0, 1024, 768}, part{10, 10, 200, 40};
    const auto made = [part](ZoUif::NodeType type, std::string id) {
        return ZoUif::Node{.type = type, .id = std::move(id), .rect = part};
    };
    const ZoUif::Node form{
        .id = "Group_Login",
        .rect = page,
        .children = {made(ZoUif::NodeType::Edit, "Edit_ID"), made(ZoUif::NodeType::Edit, "Edit_PW"),
                     made(ZoUif::NodeType::Button, "btn_remember")}};
    // Written before Open, as the layout is read when the scene is loaded.
    PutFile("UI/ZO/co_login_us.bytes", AsText(ZoUif::Write({.rect = page, .children = {form}})));
    Open();
    for (const char* id : {"Edit_ID", "Edit_PW", "btn_remember"}) {
        const Image& ground = *Named(id).Get<Image>();
        EXPECT_FALSE(ground.GetSprite()) << id;
        EXPECT_GT(ground.GetColor().a, 0.5f) << id;
    }
}

TEST_F(Login, TakesALayoutOfAnotherSizeAndWithoutServerRows) {
    using enum ZoUif::NodeType;
    const ZoUif::Area page{0, 0, 1280, 1024}, part{10, 10, 200, 40};
    const ZoUif::Node hovered{
        .type = Image, .rect = part, .reserved = 2, .texture = "moon.tga", .uv = {0, 0, 1, 1}};
    const ZoUif::Node thumb{.type = Image, .id = "thumb", .rect = part};
    const ZoUif::Node form{.id = "Group_Login",
                           .rect = {300, 200, 400, 300},
                           .children = {{.type = Edit, .id = "Edit_ID", .rect = part},
                                        {.type = Edit, .id = "Edit_PW", .rect = part},
                                        {.type = Button, .id = "btn_ok", .rect = part, .children = {hovered}},
                                        {.type = ScrollBar, .rect = part, .children = {thumb}}}};
    const ZoUif::Node servers{
        .id = "Group_ServerList", .rect = page, .children = {{.type = Button, .id = "Btn_OK", .rect = part}}};
    PutFile("UI/ZO/co_login_us.bytes", AsText(ZoUif::Write({.rect = page, .children = {form, servers}})));
    Open();
    const UiRect& placed = *Named("Group_Login").Get<UiRect>();
    // The layout's page is 1280 by 1024 and is put on one of 1024 by 768. In numbers, -128 is half
    // of 1024 - 1280, and 256 is 1024 - 768.
    EXPECT_EQ(placed.Position(), Vec2(-128, 256));
    EXPECT_EQ(UiRect::Of(*placed.Owner().Parent())->Size(), Vec2(1024, 768));
    // Plain Image means the node type here because of the using enum above, so the component needs
    // its namespace.
    EXPECT_EQ(Named("btn_ok").Get<Engine::Image>()->GetColor().a, 0);  // only its hovered state has a picture
    // Among::All also covers hidden elements, so the scroll bar's thumb must not have been made at
    // all.
    EXPECT_FALSE(World::Current().FindNamed("thumb", Among::All));

    Submit("deneme", "liman42");
    // This layout has no Group_ServerList_01, and ChooseServer would throw on looking for it, so
    // the steps are written out.
    WaitFor([] { return Seen("Group_ServerList"); });
    Click("Btn_OK");
    WaitFor([] { return View::seen; });
}

// The file is cut off after its first brace. Submit throws if a field is missing, so it also
// proves that the form is there without a layout.
TEST_F(Login, WorksWithoutItsLayout) {
    PutFile("UI/ZO/co_login_us.bytes", "{");
    Open();
    Submit("deneme", "liman42");
    WaitFor([] { return View::seen; });  // the first server, without a list
}

TEST_F(Login, GroupsServersWhereThereIsAPictureForThem) {
    illustrated = true;
    Open();
    Submit("deneme", "liman42");
    WaitFor([] { return Seen("ServerControls"); });
    // Nothing can be entered until a channel is chosen.
    EXPECT_FALSE(Usable("Connect"));
    Click("Server_0");
    EXPECT_TRUE(Seen("Channel_1"));
    // Named throws for an unknown element, so Channel_2 does exist and is merely hidden for this
    // server.
    EXPECT_FALSE(Seen("Channel_2"));
    Click("Channel_1");
    EXPECT_EQ(TextOf("Selection"), "Gümüşay");
    // The first press chose the channel; a second one on it enters without Connect being pressed.
    Click("Channel_1");  // twice in quick succession
    WaitFor([] { return View::seen; });
    EXPECT_EQ(Controller().Session()->Account().ChosenServer().Name, "Gümüşay");
}

TEST_F(Login, AFreshListOfServersNeedsTheAccount) {
    illustrated = true;
    Open();
    Submit("deneme", "liman42");
    WaitFor([] { return Seen("ServerControls"); });
    // Refreshing logs in again with what the form holds, so an emptied account has to bring the
    // form back instead of a list.
    Named("Edit_ID").Get<InputField>()->SetText("");
    Click("Refresh");
    EXPECT_TRUE(Seen("Edit_ID"));
    EXPECT_EQ(Status(), "Hesap adi ve sifre gerekli");
}

TEST_F(Login, ALostConnectionLeavesAWayBack) {
    Open();
    EnterSelection();
    realm.reset();
    WaitFor([] { return View::status.starts_with("HATA: GameServer bağlantısı kesildi"); });
    // Starting on a dead connection must come to an end and not leave the selection busy for good.
    Selection().StartGame();
    WaitFor([] { return !Selection().Busy(); });
    Selection().BackToLogin();
    EXPECT_TRUE(Seen("Edit_ID"));
    // The message about the lost connection belongs to the selection and is not carried over to
    // the form.
    EXPECT_EQ(Status(), "");
}

TEST(Cosmetics, AreReadFromThePublicPage) {
    CharacterSlot slot{.WingItemId = 7, .FairyItemId = 7};
    // A page without the attribute changes nothing, so the 7 stays. Once the attribute is found,
    // what it does not supply becomes 0, as the fairy's 7 does below.
    DressFromPage("<p>no such thing</p>", slot);
    EXPECT_EQ(slot.WingItemId, 7u);
    // Quotes may be written in either escaped form, with or without spaces around the colon. Key
    // 42 gives the wing 700123 and key 44 the left pathos 5, while 99999999999 does not fit into
    // 32 bits and counts as 0.
    DressFromPage(
        R"(<a data-sub-equipment="{&quot;42&quot; : 700123,&#34;44&#34;:5,&quot;48&quot;:99999999999}">)",
        slot);
    EXPECT_EQ(slot.WingItemId, 700123u);
    EXPECT_EQ(slot.LeftPathosItemId, 5u);
    EXPECT_EQ(slot.FairyItemId + slot.TattooItemId, 0u);
}

TEST(ServerGroups, JoinServersByNameOrNumber) {
    // Spells the groups as text, for instance "Tarrow: 1 2; ". A channel is an index into the list
    // passed in, not a server's number.
    auto groups = [](std::vector<ServerListEntry> servers) {
        std::string text;
        for (const ServerGroup& group : ServerGroup::Of(servers)) {
            text += group.name + ":";
            for (int channel : group.channels) text += " " + ChannelName(servers[std::size_t(channel)]);
            text += "; ";
        }
        return text;
    };
    auto server = [](std::string name, int group) {
        return ServerListEntry{.Name = std::move(name), .ServerId = 9, .GroupId = std::int16_t(group)};
    };
    // A name before a bar joins servers whatever their case, spaces or group number, here 0 and 5,
    // and the first spelling names the group. "Ostval|" has nothing after its bar, so it is taken
    // as a whole name.
    EXPECT_EQ(groups({server("Tarrow|1", 0), server("TARROW | 2", 5), server("Ostval|", 0)}),
              "Tarrow: 1 2; Ostval: Ostval|; ");
    // Without bars the group number decides. North and Second share 3 although South stands
    // between them, and groups keep the order in which they first appear.
    EXPECT_EQ(groups({server("North", 3), server("South", 4), server("Second", 3)}),
              "North: North Second; South: South; ");
    // A blank name falls back on the server's number, 9, and leaves the channel's name empty.
    EXPECT_EQ(groups({server(" ", 0)}), "Sunucu 9: ; ");
    // A count of -1 stands for a full server, and the cap is shown only where one is given.
    EXPECT_EQ(PlayersText({.UserCount = -1}), "Dolu");
    EXPECT_EQ(PlayersText({.UserCount = 120}), "120 oyuncu");
    EXPECT_EQ(PlayersText({.UserCount = 120, .PlayerCap = 500}), "120 / 500 oyuncu");
}

}  // namespace ZoMobile
