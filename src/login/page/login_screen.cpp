#include "login/page/login_screen.h"

#include <algorithm>
#include <array>

#include "base/log.h"
#include "content/client_profile.h"
#include "content/content_resources.h"
#include "engine/canvas/elements.h"
#include "engine/draw/render_texture.h"
#include "login/page/login_controller.h"
#include "login/page/login_layout.h"
#include "login/page/login_stage.h"
#include "login/page/plain_login.h"
#include "login/page/server_page.h"
#include "session/session.h"

namespace ZoMobile {

static constexpr Vec2 PageSize{1024, 768};
static constexpr float DetailsMargin = 8;
static constexpr Color StatusGold = Rgb(0xFFDC78);

ZoLoginScreen::ZoLoginScreen() = default;
ZoLoginScreen::~ZoLoginScreen() = default;

// ---- Building

void ZoLoginScreen::OnStarted() {
    controller_ = Owner().Get<LoginController>();
    canvas_ = &Canvas::Make("ZoLoginCanvas", 10, {.reference = PageSize, .match = 1});
    canvas_->Owner().SetParent(&Owner());
    const auto classic = ZoClientProfile::ClassicUi();
    BuildBackdrop();
    BuildForm();
    BuildServerPage();
    controller_->UseServerSelection = servers_ != nullptr;

    Listen(controller_->StatusChanged, [this](const std::string& status) { FollowStatus(status); });
    Listen(controller_->LoginFailed, [this](const std::string& error) { FollowFailure(error); });
    Listen(controller_->ServerListReceived,
           [this](const std::vector<ServerListEntry>& servers) { TakeServers(servers); });
    Listen(controller_->CharacterSelectOpened, [this] { canvas_->Owner().SetActive(false); });
    Listen(controller_->ReturnedToLogin, [this] {
        canvas_->Owner().SetActive(true);
        ShowLogin();
    });
    ShowLogin();
}

void ZoLoginScreen::BuildBackdrop() {
    AddImage(*canvas_, "Backdrop", Place::Fill(), {.color = Rgb(0x000000), .touch = true});
    auto moon = ZoContentResources::Load<Texture>("UI/ZO/moon");
    if (!moon) return;
    AddTexture(*canvas_, "Moon", Place::At(Corner::TopLeft, {100, -50}, {666, 666}), moon);
    Start(AddStage());
    if (auto land = ZoContentResources::Load<Texture>("UI/ZO/login_land"))
        AddTexture(*canvas_, "Land",
                   Place::At(Corner::Bottom, {0, 0}, land->Size() * (PageSize.y / land->Size().y)), land);
}

Routine ZoLoginScreen::AddStage() {
    co_await NextFrame();  // the form comes first
    auto create = [this] {
        const auto classic = ZoClientProfile::ClassicUi();
        return ZoLogin1098Stage::Create(canvas_->Owner());
    };
    auto picture = create();
    if (!picture && !ZoContentResources::Ready()) {
        while (!ZoContentResources::Ready()) co_await RealSeconds(0.5);
        picture = create();
    }
    constexpr int place = 2;  // before the moon, behind the land
    if (picture) AddTexture(*canvas_, "Intro3D", Place::Fill(), picture).Owner().SetSiblingIndex(place);
}

void ZoLoginScreen::BuildForm() {
    try {
        ZoUif::Node root = OpenLoginLayout();
        // All else on this page counts on its own size.
        const ZoUif::Area whole = std::exchange(root.rect, {0, 0, int(PageSize.x), int(PageSize.y)});
        view_ = std::make_unique<LayoutView>(root, *canvas_, LoginStyle());
        BindForm();
        if (!account_ || !password_) throw DataError("Group_LogIn eksik");
        UiRect::Of(*form_.Object())
            ->SetPosition({(PageSize.x - float(whole.width)) / 2, float(whole.height) - PageSize.y});
    } catch (const DataError& error) {
        Log::Warn("ZOMOBILE_ZOLOGIN: {}", error.what());
        view_ = std::make_unique<LayoutView>(PlainLoginLayout(), *canvas_, LoginStyle());
        BindForm();
        for (const char* id : {"Edit_ID", "Edit_PW", "btn_ok"})
            form_.Get<Image>(id)->SetStyle({.color = Rgb(0x11151D, 0.9f), .touch = true});
    }
    status_ = &AddLabel(view_->Root(), "Status", Place::Fill(), "", {.color = StatusGold});
    status_->Owner().Add<Shadow>().Set({0, 0, 0, 0.8f}, {1, -1});
    detailsGround_ = &AddImage(*canvas_, "DetailsGround", Place::Fill(), {.color = {0, 0, 0, 0.7f}});
    details_ = &AddLabel(*detailsGround_, "Details", Place::Fill(DetailsMargin), "",
                         {.size = 13, .color = Rgb(0xC8C4B8), .align = Corner::Top});
    detailsGround_->Owner().SetActive(false);
}

void ZoLoginScreen::BindForm() {
    form_ = view_->Part("Group_Login");
    account_ = form_.Get<InputField>("Edit_ID");
    password_ = form_.Get<InputField>("Edit_PW");
    if (!account_ || !password_) return;
    InputField::Settings typed = account_->GetSettings();
    typed.letters = LetterSet::Every;
    account_->SetSettings(typed);
    typed.masked = true;
    password_->SetSettings(typed);
    account_->SetText(controller_->PrefilledAccount());
    password_->SetText(controller_->PrefilledPassword());
    Listen(password_->OnEnded, [this](const std::string&) {
        if (password_->EndedWithDone()) Submit();
    });
    AddVisibilityButton();

    for (const char* id : {"btn_ok", "Btn_Login"}) form_.Click(id, [this] { Submit(); });
    for (const char* id : {"btn_cancel", "Btn_Cancel"})
        form_.Click(id, [this] {
            account_->SetText("");
            password_->SetText("");
            Say("");
        });
    for (const char* id : {"btn_option", "Btn_Option"})
        form_.Click(id, [this] { Say("Ayarlar henüz mevcut değil"); });
    for (const char* id : {"btn_homepage", "Btn_Join"}) form_.Click(id, [this] { controller_->Register(); });
    if (auto* remember = form_.Get<Button>("btn_remember")) {
        remembered_ = &AddLabel(*remember, "RememberChecked", Place::Fill(), "X",
                                {.size = 16, .color = Rgb(0xFFE380), .bold = true});
        form_.Click("btn_remember", [this] {
            controller_->SetRememberAccount(!controller_->RememberAccount());
            ShowRemembered();
        });
        ShowRemembered();
    }
}

void ZoLoginScreen::ShowRemembered() {
    bool on = controller_->RememberAccount();
    remembered_->Owner().SetActive(on);
    // Without a picture it is a dark box, on which the mark can be read.
    if (auto* box = form_.Get<Image>("btn_remember"))
        box->SetColor(!box->GetSprite() ? Color(0.12f, 0.10f, 0.08f, 1)
                      : on              ? Color(1, 0.9f, 0.7f, 1)
                                        : Color(1));
}

void ZoLoginScreen::AddVisibilityButton() {
    constexpr float width = 38, room = 42;
    // What is typed ends where the button begins.
    if (auto* text = password_->Owner().GetBelow<Label>())
        text->Rectangle().SetWidth(text->Rectangle().Width() - room);
    Button& button = AddButton(*password_, "ShowPassword", Place::At(Corner::Right, {-2, 0}, {width, 22}),
                               {.color = {0.12f, 0.10f, 0.07f, 0.95f}}, "GÖR",
                               {.size = 11, .color = Rgb(0xFFECB1), .wrap = false}, nullptr);
    button.SetClick([this, label = Ref<Label>(button.Owner().GetBelow<Label>())] {
        InputField::Settings settings = password_->GetSettings();
        settings.masked = !settings.masked;
        password_->SetSettings(settings);
        label->SetText(settings.masked ? "GÖR" : "GİZ");
    });
}

void ZoLoginScreen::BuildServerPage() {
    servers_ = MakeServerGroups(*this);
    if (!servers_) servers_ = MakeServerList(*this, *view_);
    for (const char* id : {ServerRowsGroup, ServerAreaGroup}) view_->Active(id, false);
}

// ---- The form

void ZoLoginScreen::ShowLogin() {
    form_.Object()->SetActive(true);
    if (servers_) servers_->Show(false);
    PlaceStatus(view_->Root(), Place::At(Corner::TopLeft, {370, -560}, {650, 28}), Corner::Center, 15);
}

void ZoLoginScreen::Submit() {
    Say("");
    controller_->SubmitLogin(account_->Text(), password_->Text());
}

void ZoLoginScreen::PlaceStatus(Parent parent, const Place& place, Vec2 align, float size, int smallestSize) {
    status_->Owner().SetParent(&parent.object, Keep::Local);
    status_->Rectangle().SetPlace(place);
    TextStyle style = status_->Style();
    style.align = align;
    style.size = size;
    style.smallestSize = smallestSize;
    status_->SetStyle(style);
}

void ZoLoginScreen::Say(const std::string& text) {
    // The report of the connection test is too long for the status line.
    const std::size_t report = std::min(text.find("\nBağlantı test"), text.size());
    const bool onForm = form_.Object()->Active();
    const std::size_t line = onForm ? std::min(text.find('\n'), text.size()) : report;
    status_->SetText(text.substr(0, line));
    details_->SetText(text.substr(std::min(line + 1, text.size())));
    // Over a server page it needs a ground of its own, and stands where that has no buttons.
    detailsGround_->Owner().SetActive(line < text.size());
    const Vec2 covered = canvas_->SafeArea().Max() - canvas_->Rectangle().Area().Max();
    Place place = onForm ? Place::At(Corner::Center, {183, -205}, {380, 0})
                         : Place::At(Corner::TopRight, covered - DetailsMargin, {380, 0});
    place.pivot.y = 1;
    detailsGround_->Rectangle().SetPlace(place);
    detailsGround_->Rectangle().SetHeight(details_->PreferredHeight() + 2 * DetailsMargin);
    detailsGround_->Owner().SetSiblingIndex(-1);
}

// ---- What the controller tells

void ZoLoginScreen::FollowStatus(const std::string& status) {
    if (servers_ && (status == "Failed" || status == "ServerListReady" || status == "CharacterListReady"))
        servers_->SetBusy(false);
    Say(ReadableStatus(status));
}

void ZoLoginScreen::FollowFailure(const std::string& error) {
    if (!servers_ || !servers_->Shown()) return ShowLogin();
    Log::Warn("ZOMOBILE_ZOLOGIN: sunucu seciminde hata: {}", error);
    servers_->SetBusy(false);
    Say(servers_->Fail(error));
}

void ZoLoginScreen::TakeServers(const std::vector<ServerListEntry>& servers) {
    if (!servers_) return;
    form_.Object()->SetActive(false);
    servers_->Take(servers);
}

// ---- What the server page asks

void ZoLoginScreen::Connect(int server) {
    const auto& session = controller_->Session();
    // A session that has failed enters no server any more.
    if (!session || session->Stage() == SessionStage::Failed) {
        if (!Refresh()) ShowLogin();
        return;
    }
    // Nor does one that has entered one, whose characters cannot be shown; the player still reads why.
    if (session->Stage() != SessionStage::ServerListReady) return servers_->SetBusy(false);
    Say("Oyun sunucusuna bağlanılıyor...");
    controller_->ConnectToServer(server);
}

bool ZoLoginScreen::Refresh() {
    if (!account_->Text().empty() && !password_->Text().empty())
        return controller_->SubmitLogin(account_->Text(), password_->Text());
    // As after the way back from the game, which needed no typing.
    Say("Hesap adi ve sifre gerekli");
    return false;
}

}  // namespace ZoMobile
