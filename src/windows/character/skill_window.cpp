#include "windows/character/skill_window.h"

#include <algorithm>
#include <string_view>

#include "base/clock.h"
#include "engine/canvas/elements.h"
#include "session/self/points.h"
#include "session/self/self.h"
#include "session/session.h"
#include "ui/hud_parts.h"
#include "ui/widgets/message_box.h"
#include "ui/widgets/skill_icons.h"
#include "windows/hotbar/hotbar.h"
#include "windows/hotbar/skill_drag.h"

namespace ZoMobile {

namespace {

using ZoCombatSkillRules::ClassLine;

constexpr Color Bright(1, 0.85f, 0.42f, 1), Grey(0.5f, 0.5f, 0.5f, 1);

/// How layouts call the parts of each class.
struct ClassParts {
    ClassLine line;
    std::string_view tab, point;
};
constexpr ClassParts Classes[] = {{ClassLine::Warrior, "btn_blade", "img_berserker_"},
                                  {ClassLine::Rogue, "btn_ranger", "img_hunter_"},
                                  {ClassLine::Mage, "btn_mage", "img_sorcerer_"},
                                  {ClassLine::Priest, "btn_cleric", "img_shaman_"}};

const ClassParts& PartsOf(int classId) {
    const ClassLine line = ZoCombatSkillRules::LineOf(classId);
    for (const ClassParts& parts : Classes)
        if (parts.line == line) return parts;
    return Classes[0];
}

std::string Id(std::string_view start, int number) { return std::string(start) + std::to_string(number); }

}  // namespace

ZoSkillWindow::ZoSkillWindow()
    : ZoWindow({.resource = "UI/ZO/re_skill",
                .maxScale = 1.2f,
                .anchor = Corner::Right,
                .offset = {-12, 35},
                .tag = "ZOMOBILE_SKILL_UIF"}) {}

void ZoSkillWindow::Bind(TarrowOnlineSession& session) {
    Listen(session.Points().OnSkillResetResult, [this](std::uint8_t result, std::uint32_t price) {
        constexpr std::uint8_t done = 1, nothingToDo = 2;
        Say(result == done          ? "Skill puanları sıfırlandı."
            : result == nothingToDo ? "Sıfırlanacak skill puanı yok."
                                    : "Skill sıfırlanamadı. Gerekli Gildra: " + std::to_string(price));
    });
    Listen(session.Self().OnSelfStatsChanged, [this](const SelfPlayerInfo&) { Redraw(); });
}

int ZoSkillWindow::Points(int tree) const {
    const auto& session = Session();
    if (!session || !session->Self().HasSelfInfo() || !session->Self().SelfInfo().SkillPoints) return 0;
    return (*session->Self().SelfInfo().SkillPoints)[std::size_t(tree)];
}

int ZoSkillWindow::Level() const {
    return Session() && Session()->Self().HasSelfInfo() ? Session()->Self().SelfInfo().Level : 0;
}

/// The last tree opens at level 60.
int ZoSkillWindow::Room(int tree) const {
    constexpr int masterLevel = 60;
    return (tree == MasterTree ? std::max(Level(), masterLevel) - masterLevel : Level()) - Points(tree);
}

std::string ZoSkillWindow::TreeName(int tree) {
    const int index = tree - FirstTree;
    if (tree == MasterTree) return "Master";
    const auto* label = View().Get<Label>(Id(PartsOf(GameSession::Current().ClassId).point, index));
    return label && !label->Text().empty() ? label->Text() : std::to_string(index + 1) + ". Job";
}

// ---- Building

void ZoSkillWindow::Build(LayoutView& view) {
    BuildPoints(view);
    BuildTabs(view);
    BuildSkills(view);
    if (auto* hotbar = HudParts::Current<ZoHotbar>()) hotbar->KeepClearOf(view.Root());
}

void ZoSkillWindow::BuildPoints(LayoutView& view) {
    view.Click("btn_reset_skill", [this] {
        ZoUifMessageBox::Show("Skill", "Tüm skill puanları sıfırlansın mı? Sunucu Gildra kesebilir.", "Evet",
                              "Vazgeç", [this] {
                                  Say(Session() && Session()->Points().RequestSkillReset()
                                          ? "Skill sıfırlama isteği gönderildi."
                                          : "Skill sıfırlama isteği gönderilemedi.");
                              });
    });
    auto spend = [this](int tree) {
        spending_ = tree;
        Redraw();
    };
    for (int tree = FirstTree; tree <= MasterTree; ++tree)
        view.Click(Id("btn_", tree - 1), [spend, tree] { spend(tree); });
    view.Click("btn_spend_1", [this] { AllocateSkillPoints(spending_, 1); });
    view.Click("btn_spend_10", [this] { AllocateSkillPoints(spending_, 10); });
    view.Click("btn_spend_none", [spend] { spend(0); });
}

void ZoSkillWindow::BuildTabs(LayoutView& view) {
    auto open = [this](int tree) {
        return [this, tree] {
            tree_ = tree;
            page_ = 0;
            Redraw();
        };
    };
    view.Click("btn_public", open(0));
    view.Click("btn_master", open(MasterTree));
    for (const ClassParts& parts : Classes)
        for (int i = 0; i < 3; ++i) view.Click(Id(parts.tab, i), open(FirstTree + i));
    auto turn = [this](int pages) {
        return [this, pages] {
            page_ += pages;
            Redraw();
        };
    };
    view.Click("btn_left", turn(-1));
    view.Click("btn_right", turn(1));
}

void ZoSkillWindow::BuildSkills(LayoutView& view) {
    for (int cell = 0; cell < PageSize; ++cell)
        for (const std::string& id : {std::to_string(cell), Id("string_list_", cell)}) {
            view.Click(id, [this, cell] { Select(cell); });
            if (SceneObject* element = view.Element(id)) element->GetOrAdd<SkillDragHandle>();
        }
}

// ---- What it shows

void ZoSkillWindow::OnOpened() {
    SkillCasting* casting = SkillCasting::Current();
    if (casting && casting_ != casting) {
        casting_ = casting;
        Listen(casting->OnSkillsChanged, [this] { Redraw(); });
        Listen(casting->OnMessageChanged, [this] { ShowStatus(); });
    }
    spending_ = 0;
    Redraw();
}

void ZoSkillWindow::OnFrame() {
    if (!Visible() || Clock::Time() < nextStatus_) return;
    nextStatus_ = Clock::Time() + 1;
    ShowStatus();
}

void ZoSkillWindow::Redraw() {
    if (!Visible()) return;
    ShowPoints();
    ShowSkills();
    ShowSelected();
    ShowStatus();
}

void ZoSkillWindow::ShowPoints() {
    LayoutView& view = View();
    const ClassParts& own = PartsOf(GameSession::Current().ClassId);
    for (const ClassParts& parts : Classes)
        for (int i = 0; i < 3; ++i) {
            view.Active(Id(parts.tab, i), &parts == &own);
            view.Active(Id(parts.point, i), &parts == &own);
            view.Check(Id(parts.tab, i), tree_ == FirstTree + i);
        }
    view.Check("btn_public", tree_ == 0);
    view.Check("btn_master", tree_ == MasterTree);
    view.Text("string_skillpoint", std::to_string(Points(0)));
    for (int tree = FirstTree; tree <= MasterTree; ++tree) {
        view.Text(Id("string_", tree - 1), std::to_string(Points(tree)));
        view.Text(Id("tab_", tree - FirstTree), TreeName(tree));
        view.Enable(Id("btn_", tree - 1), CanAddSkillPoint(tree));
    }
    view.Active("group_spend", spending_ != 0);
    if (spending_) view.Text("string_spend", TreeName(spending_) + " - puan ekle");
}

std::vector<const ZoSkillWindow::Skill*> ZoSkillWindow::Listed() const {
    std::vector<const Skill*> listed;
    if (casting_)
        for (const Skill& skill : casting_->Skills())
            if (skill.Category == tree_) listed.push_back(&skill);
    return listed;
}

void ZoSkillWindow::ShowSkills() {
    const auto listed = Listed();
    const int pages = std::max(1, (int(listed.size()) + PageSize - 1) / PageSize);
    page_ = std::clamp(page_, 0, pages - 1);
    View().Text("string_page", std::to_string(page_ + 1));
    for (int cell = 0; cell < PageSize; ++cell) {
        const std::size_t place = std::size_t(page_ * PageSize + cell);
        const Skill* skill = place < listed.size() ? listed[place] : nullptr;
        const std::string icon = std::to_string(cell), name = Id("string_list_", cell);
        for (const std::string& id : {icon, name, Id("cell_", cell)}) View().Active(id, skill != nullptr);
        if (!skill) continue;
        const auto texture = ZoSkillIcons::Get(*skill);
        const auto picture = texture ? Sprite::Whole(texture) : nullptr;
        if (auto* image = View().Get<Image>(icon)) {
            image->SetSprite(picture);
            image->SetColor(!picture          ? Color(0.17f, 0.18f, 0.21f, 1)
                            : skill->Unlocked ? Color(1)
                                              : Color(0.4f, 0.4f, 0.4f, 0.82f));
        }
        View().Text(name, skill->Name);
        if (auto* label = View().Get<Label>(name)) label->SetColor(skill->Unlocked ? Bright : Grey);
        for (const std::string& id : {icon, name})
            if (auto* handle = View().Get<SkillDragHandle>(id)) {
                handle->skill = skill->Unlocked ? skill->Id : 0;
                handle->icon = picture;
            }
    }
}

void ZoSkillWindow::ShowSelected() {
    const Skill* skill = casting_ ? casting_->Find(selected_) : nullptr;
    View().Text("string_info", skill ? skill->Name + "\n" + skill->Description : "");
    View().Text("string_skill_mp", skill ? "MP " + std::to_string(skill->Mana) : "");
    View().Text("string_skill_level", skill ? "Seviye " + std::to_string(skill->Required) : "");
}

void ZoSkillWindow::ShowStatus() {
    if (!Visible() || !casting_) return;
    View().Text("string_skill_item2", casting_->Message());
    std::string lasts;
    if (const int seconds = casting_->Effects().SecondsOverTime(selected_))
        lasts = "Süreli etki " + std::to_string(seconds) + "s";
    if (const int seconds = casting_->Effects().SecondsOfBuff(selected_))
        lasts += (lasts.empty() ? "" : "  •  ") + ("Güçlendirme " + std::to_string(seconds) + "s");
    View().Text("string_skill_item0", lasts);
}

void ZoSkillWindow::Say(std::string message) {
    if (casting_) casting_->SetMessage(std::move(message));
    Redraw();
}

// ---- What it does

void ZoSkillWindow::Select(int cell) {
    const auto listed = Listed();
    const std::size_t place = std::size_t(page_ * PageSize + cell);
    if (place >= listed.size()) return;
    const Skill skill = *listed[place];
    selected_ = skill.Id;
    if (auto* hotbar = HudParts::Current<ZoHotbar>()) hotbar->ChooseSkill(skill);
    Redraw();
}

void ZoSkillWindow::AllocateSkillPoints(int tree, int count) {
    if (!Session() || !Session()->Self().HasSelfInfo() || tree < FirstTree) return;
    count = std::min({count, Points(0), Room(tree)});
    int sent = 0;
    while (sent < count && Session()->Points().RequestSkillPoint(std::uint8_t(tree))) ++sent;
    spending_ = 0;
    Say(sent ? std::to_string(sent) + " skill puanı gönderildi." : "Skill puanı verilemedi.");
}

}  // namespace ZoMobile
