/*
 * Shows the clan's page: its name, notice, counts and mark, and a roster in pages with one member
 * selected. Prepare reshapes the layout before the view is built, Built then finds the rows and
 * binds the buttons, and Refresh draws the page from the session's data. Bind ties session events
 * to that redraw and passes the results of actions and donations to two helpers, one for actions
 * with their dialogs and one for the point panels. Paging and selecting change only the page
 * number or the selected name and then call Refresh.
 */
#include "windows/party/clan/clan_window.h"

#include <fmt/format.h>

#include "base/numbers.h"
#include "base/text.h"
#include "session/items/warehouse.h"
#include "session/party/clan.h"
#include "session/party/clan_sub.h"
#include "session/self/self.h"
#include "ui/widgets/art_parts.h"
#include "windows/character/character_window.h"
#include "windows/character/pages/page_parts.h"
#include "windows/party/clan/clan_actions.h"
#include "windows/party/clan/clan_point_panels.h"
#include "windows/party/class_icons.h"
#include "world/entities/plates/clan_marks.h"

namespace ZoMobile {

namespace {

using Node = ZoUif::Node;
using NodeType = ZoUif::NodeType;

constexpr const char* PageLayout = "UI/ZO/re_clan_window";

// The code is the index into the names: 2 gives "Vice leader", 6 "Officer". 100 stands apart from
// the table, and other codes from 7 up give "-", as does the 0 that Refresh passes without a clan.
const char* DutyName(std::uint8_t duty) {
    constexpr const char* names[] = {"-",       "Leader", "Vice leader", "Punished",
                                     "Trainee", "Member", "Officer"};
    constexpr std::uint8_t Captain = 100;
    return duty < std::size(names) ? names[duty] : duty == Captain ? "Captain" : "-";
}

bool IsOneOf(std::string_view id, std::initializer_list<std::string_view> ids) {
    return std::ranges::any_of(ids, [&](std::string_view other) { return SameIgnoringCase(id, other); });
}

// These buttons get the top layer, and BindButton leaves them alone. Both spellings of the clan's
// tab are needed, because layers are sorted before Prepare renames it.
bool IsNavigation(std::string_view id) {
    return IsOneOf(id, {"btn_state", "btn_clan", "btn_clanW", "btn_close", "btn_friends", "btn_title"});
}

/// The frame lies behind everything, the tabs before it.
int LayerOf(const Node& node) {
    // The height decides for the second texture: at y 59 it is frame and goes to layer 0, at y 60
    // it is content and stays in layer 1. Navigation is tested first, so its ids win over the
    // picture.
    constexpr int LowestOfFrame = 59;
    const bool frame =
        node.type == NodeType::Image &&
        (ContainsIgnoringCase(node.texture, "re_clan_window0") ||
         (ContainsIgnoringCase(node.texture, "re_various_frame") && node.rect.y <= LowestOfFrame));
    return IsNavigation(node.id) ? 2 : frame ? 0 : 1;
}

void DropUnused(Node& node) {
    const bool picture = node.type == NodeType::Image;
    // Buttons other than the bank's lose their text children, as their pictures already carry the
    // caption.
    const bool captionInPicture = node.type == NodeType::Button && !SameIgnoringCase(node.id, "btn_bank");
    std::erase_if(node.children, [&](const Node& child) {
        return IsOneOf(child.id, {"skill_on", "btn_force"}) ||
               (picture && child.type == NodeType::Image && child.reserved != 0) ||
               (captionInPicture && child.type == NodeType::String);
    });
    if (StartsIgnoringCase(node.id, "grp_member_list_")) {
        TakeNode(node, "edit_title");
        // Layouts have samples there, which would stand beside empty places.
        ForEachNode(node, [](Node& part) { part.text.clear(); });
    }
    // Nothing is typed on the page itself.
    if (node.type == NodeType::Edit) node.type = NodeType::Base;
}

}  // namespace

// Gives the two buttons of the list's scroll bar ids that can be bound: reserved 0 pages back, 1
// pages on, and higher values keep their id. The point panels use this too, so it must run before
// a view is built from the nodes.
void NamePagingButtons(Node& node) {
    if (node.type != NodeType::ScrollBar || !SameIgnoringCase(node.id, "scrollbar_list")) return;
    for (Node& child : node.children)
        if (child.type == NodeType::Button && child.reserved < 2)
            child.id = child.reserved ? PageOn : PageBack;
}

// The helpers get the window while it is still being constructed. That works because their
// constructors only store the reference; they must not call into it there.
ZoClanWindow::ZoClanWindow()
    : ZoCharacterTabPage({PageLayout, "ClanPage", "btn_clan", "ZOMOBILE_CLAN_UIF"}),
      actions_(std::make_unique<ClanActions>(*this)),
      points_(std::make_unique<ClanPointPanels>(*this)) {}
// Defined here, where both helpers are complete types, as unique_ptr needs that to delete them.
ZoClanWindow::~ZoClanWindow() = default;

void ZoClanWindow::Toggle() { PageOpen() ? ZoCharacterStateWindow::Hide() : Open(); }

void ZoClanWindow::Bind(TarrowOnlineSession& session) {
    ClanFamily& clan = session.Clan();
    Listen(session.Self().OnSelfInfoReceived, [this](const SelfPlayerInfo&) { RefreshIfOpen(); });
    Listen(clan.OnClanDataChanged, [this] { RefreshIfOpen(); });
    Listen(clan.OnClanActionResult, [this](std::uint8_t sub, std::uint8_t result) {
        // Whoever founds a clan talks to the innkeeper, who answers.
        if (sub != ClanSub::Create) actions_->ShowResult(sub, result);
    });
    Listen(clan.OnClanNpDonationConfirmed,
           [this](std::uint32_t amount) { points_->DonationEnded(amount, true); });
    Listen(clan.OnClanNpDonationUnconfirmed,
           [this](std::uint32_t amount) { points_->DonationEnded(amount, false); });
    // Marks become ready for other clans too; only the player's own is on this page.
    Listen(ZoClanMarkStore::OnMarkReady, [this](std::uint16_t id) {
        if (Session() && id == Session()->Self().SelfInfo().ClanId) RefreshIfOpen();
    });
    // The session may already hold data when it is bound, and no event would come for those.
    RefreshIfOpen();
}

// Null without a session as well as without a clan, so this one test covers both for callers.
ClanFamily* ZoClanWindow::OwnClan() const {
    return Session() && Session()->Clan().HasClan() ? &Session()->Clan() : nullptr;
}

std::span<const ClanMemberInfo> ZoClanWindow::Members() const {
    if (!OwnClan()) return {};
    return OwnClan()->ClanMembers();
}

// The selection is kept by name, not by row or pointer, so it survives paging and a roster in a
// new order. Null when nobody is selected or the name is no longer in the roster.
const ClanMemberInfo* ZoClanWindow::SelectedMemberInfo() const {
    if (selected_)
        for (const ClanMemberInfo& member : Members())
            if (member.Name == *selected_) return &member;
    return nullptr;
}

// ---- Building

LayoutStyle ZoClanWindow::Style(int smallestFont) {
    // Shared by the page and the point panels, which differ in their smallest font. Parts without
    // width or height still exist and can be looked up, but their graphic is switched off.
    return {.cut = SpriteCut::Inset,
            .mayLackPictures = true,
            .staysPressed = false,
            .smallestFont = smallestFont,
            .finish = [](const Node& node, SceneObject& object) {
                if (auto* graphic = object.Get<Graphic>();
                    graphic && (node.rect.width < 1 || node.rect.height < 1))
                    graphic->SetEnabled(false);
            }};
}

LayoutStyle ZoClanWindow::Prepare(Node& layout) {
    // Dialogs are taken first, while the layout still has its own structure; below, groups are
    // dissolved and texts dropped.
    actions_->TakeDialogs(layout);
    std::vector<Node> parts;
    for (Node& child : layout.children) {
        // Sorting works only among siblings, so what lies in a group is lifted to the top level to
        // be layered with the rest.
        if (child.id == "group")
            std::ranges::move(child.children, std::back_inserter(parts));
        else
            parts.push_back(std::move(child));
    }
    // The sort has to be stable: parts of the same layer keep the layout's order, and so what
    // covers what among them.
    std::ranges::stable_sort(parts, {}, LayerOf);
    layout.children = std::move(parts);
    ForEachNode(layout, [](Node& node) {
        DropUnused(node);
        NamePagingButtons(node);
        // Some layouts call the clan's tab otherwise.
        if (StartsIgnoringCase(node.id, "btn_clanw")) node.id = "btn_clan";
    });
    return Style(8);
}

void ZoClanWindow::Built(LayoutView& view) {
    // Rows come first, since RefreshRow indexes them without a check.
    rows_ = view.Rows("grp_member_list_", RowCount);
    for (Label* label : view.Object()->AllBelow<Label>(Among::All))
        Restyle(label, [](TextStyle& style) {
            style.cut = true;
            style.smallestSize = 7;
        });
    for (const LayoutPart& row : rows_)
        for (int k = 0; k < ClassIcons; ++k)
            if (auto* icon = row.Get<Image>("img_class_" + std::to_string(k)); icon && ClassIcon(k))
                icon->SetSprite(ClassIcon(k));
    actions_->StandOn(view);
    points_->StandOn(view);
    for (Button* button : view.Object()->AllBelow<Button>(Among::All)) BindButton(*button);
    view.Click("btn_clan", Show);
}

// Picks the handler from the button's id, compared in lower case; the clan actions get the exact
// spelling. A button that nothing claims ends up unusable.
void ZoClanWindow::BindButton(Button& button) {
    const std::string &exact = button.Owner().Name(), id = LowerInvariant(exact);
    if (IsNavigation(id)) return;
    if (id == "btn_bank")
        return button.SetClick([this] {
            if (Session()) Session()->Warehouse().RequestClanWarehouse();
        });
    if (id == "btn_clan_refresh") return button.SetClick([this] { RequestFreshData(); });
    if (id == "btn_clan_point") return button.SetClick([this] { points_->OpenDonationPanel(); });
    if (id == "btn_clan_save") return button.SetClick([this] { points_->OpenPointShowPanel(); });
    // The id has been lowered, so both paging ids must be lower case to match. Stepping too far
    // does no harm, as Refresh clamps the page.
    if (id == PageBack || id == PageOn)
        return button.SetClick([this, step = id == PageOn ? 1 : -1] {
            rosterPage_ += step;
            Refresh();
        });
    for (int row = 0; row < RowCount; ++row) {
        if (id != "btn_selected" + std::to_string(row)) continue;
        // Remembers the unlit picture, which RefreshRow puts back once the row is no longer
        // selected.
        rowSprites_[row] = button.Owner().Get<Image>()->GetSprite();
        return button.SetClick([this, row] {
            // The member is worked out at the press, not at binding, because page and roster
            // change in between. A press on an empty row keeps the selection.
            if (const int at = rosterPage_ * RowCount + row; at < std::ssize(Members()))
                selected_ = Members()[at].Name;
            Refresh();
        });
    }
    button.SetUsable(actions_->BindClanAction(exact, button));
}

// ---- Showing

void ZoClanWindow::RequestFreshData() {
    if (!OwnClan()) return;
    OwnClan()->RequestClanMemberList();
    OwnClan()->RequestClanNpInfo();
}

// An open dialog is closed only when another page takes over, while the point panels close either
// way.
void ZoClanWindow::Left(bool forOtherPage) {
    if (forOtherPage) actions_->CloseDialog();
    points_->Close();
}

void ZoClanWindow::OnFrame() {
    if (PageOpen()) actions_->Tick();
}

// Needs a built page, since the view is used without a test. `self` is set only together with
// `clan`, so testing `clan` guards both.
void ZoClanWindow::Refresh() {
    const LayoutView& view = *View();
    const ClanFamily* clan = OwnClan();
    const SelfPlayerInfo* self = clan ? &Session()->Self().SelfInfo() : nullptr;
    // Numbers not known yet show as "-": an online count of -1 gives "-", but 0 gives "0". Without
    // a clan the member line ends in "-/-".
    auto known = [](bool is, auto number) { return is ? std::to_string(number) : "-"; };
    view.Text("text_clan_name", clan ? self->ClanName : "-");
    view.Text("text_clan_grade", clan ? "Grade " + std::to_string(self->ClanGrade) : "-");
    view.Text("text_clan_remium", "-");
    view.Text("text_notice", clan ? clan->ClanNotice() : "");
    view.Text("text_clan_duty", DutyName(clan ? clan->SelfClanDuty() : 0));
    const int online = clan ? clan->ClanOnlineCount() : 0, capacity = clan ? clan->ClanMemberCapacity() : 0;
    view.Text("text_current_member_count", "Current Online Number : " + known(online >= 0, online));
    view.Text("text_clan_member_count",
              "Total number of members : " + known(clan && clan->ClanRosterReady(), Members().size()) + "/" +
                  known(capacity >= 1, capacity));
    if (auto* symbol = view.Get<Image>("img_symbol")) {
        // Asks for the mark, then shows what can be resolved now. When it arrives later,
        // OnMarkReady refreshes the page; until there is a sprite the image stays off.
        if (clan) ZoClanMarkStore::RequestIfNeeded(*Session(), self->ClanId, self->ClanMarkVersion);
        symbol->SetStyle(
            {.sprite = clan ? ZoClanMarkStore::Resolve(self->ClanId, self->ClanMarkVersion) : nullptr,
             .keepAspect = true});
        symbol->SetEnabled(bool(symbol->GetSprite()));
    }
    // Page and selection are put right before the rows are drawn, as both are read there. If the
    // roster shrinks, the last page left is shown, and a selected member who is gone is
    // deselected.
    rosterPage_ = Clamp(rosterPage_, 0, PageCount(Members().size(), RowCount) - 1);
    if (!SelectedMemberInfo()) selected_.reset();
    for (int row = 0; row < RowCount; ++row) RefreshRow(row);
    points_->Refresh();
}

void ZoClanWindow::RefreshRow(int index) {
    const int at = rosterPage_ * RowCount + index;
    const ClanMemberInfo* member = at < std::ssize(Members()) ? &Members()[at] : nullptr;
    const LayoutPart& row = rows_[index];
    row.Text("text_character", member ? member->Name : "");
    row.Text("text_level", member ? std::to_string(member->Level) : "");
    row.Text("text_duty", member ? DutyName(member->DutyCode) : "");
    row.Text("text_memo", member ? member->Memo : "");
    row.Text("text_last_access", !member            ? ""
                                 : member->IsOnline ? "Online"
                                                    : fmt::format("{} h", member->HoursSinceLastLogin));
    // Switches on the one icon that fits the member's class and the others off; an empty row shows
    // none.
    for (int k = 0; k < ClassIcons; ++k)
        row.Active("img_class_" + std::to_string(k), member && k == ClassIconIndex(member->ClassId));

    auto* button = View()->Get<Button>("btn_selected" + std::to_string(index));
    if (!button) return;
    button->SetUsable(member != nullptr);
    const Ref<Sprite>& lit = std::get<ControlSprites>(button->Look()).highlighted;
    // The selected row borrows the button's highlighted picture and falls back to its own if there
    // is none. With nothing selected the comparison fails for every name.
    button->Owner().Get<Image>()->SetSprite(member && member->Name == selected_ && lit ? lit
                                                                                       : rowSprites_[index]);
}

}  // namespace ZoMobile
