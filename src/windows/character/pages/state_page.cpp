/*
 * Builds the character sheet out of two layouts joined into one tree, and fills its texts from the
 * player's own record. Make opens and joins the layouts, and the constructor wires the tabs, the
 * stat buttons, the perks and the quick panel to StatPoints and PerkPage. Refresh writes all texts
 * anew and is also what StatPoints calls when its batch changes. The owner reports a changed
 * record through StatsChanged and must call Tick, which passes the time on to both parts.
 */
#include "windows/character/pages/state_page.h"

#include <fmt/format.h>

#include "base/text.h"
#include "catalogs/character_class.h"
#include "content/content_resources.h"
#include "engine/draw/painted_texture.h"
#include "session/merchants/premium.h"
#include "session/self/self.h"
#include "session/session.h"
#include "ui/widgets/art_parts.h"
#include "ui/widgets/quick_point_panel.h"
#include "windows/character/character_window.h"
#include "windows/character/pages/page_parts.h"
#include "windows/character/self/rebirth_window.h"

namespace ZoMobile {

namespace {

using Node = ZoUif::Node;
using NodeType = ZoUif::NodeType;

constexpr const char *StateLayout = "UI/ZO/re_page_state", *FrameLayout = "UI/ZO/re_various_frame";
constexpr std::string_view TitleTabId = "btn_title";
// Used for the tab's node as well as for its painted picture, so that the one-pixel borders are
// not stretched.
constexpr int TabWidth = 63, TabHeight = 30;

// The order matters: the particular ids have to be tested before the general "Text_" prefix. The
// remaining nodes are told apart by their text.
Color TextColor(const Node& node) {
    if (node.id == "Text_Cash" || node.id == "Text_tl_Cash") return Rgb(0x60CCE8);
    if (node.id == "Text_Id") return Rgb(0xECE8D6);
    if (node.id == "Text_Class") return Rgb(0xC4B262);
    if (node.id == "Text_BonusPoint") return Rgb(0xE83434);
    if (node.id.starts_with("Text_")) return Rgb(0xEEECE4);
    const std::string_view text = Trimmed(node.text);
    if (text == "TC" || text == "TL") return Rgb(0xE22222);
    return text == "Stat Point" ? Rgb(0xE2DECE) : Rgb(0xCEC8A8);
}

void Recolor(Node& node) {
    if (node.type == NodeType::String) node.color = TextColor(node);
    // What lies inside a button keeps the colours of its layout.
    if (node.type == NodeType::Button) return;
    for (Node& child : node.children) Recolor(child);
}

/// The sheet, the frame without the tabs of pages that there are not, and the perks, as one layout.
Node Joined(Node state, Node frame) {
    // The joined area is the smallest that holds both. From x 10, width 300 and x 0, width 320,
    // left is 0 and the width max(310, 320) - 0 = 320.
    const ZoUif::Area a = state.rect, b = frame.rect;
    const int left = std::min(a.x, b.x), top = std::min(a.y, b.y);
    const ZoUif::Area all{left, top, std::max(a.x + a.width, b.x + b.width) - left,
                          std::max(a.y + a.height, b.y + b.height) - top};
    // Done before the two are joined, so that only the frame loses buttons and those of the sheet
    // stay.
    ForEachNode(frame, [](Node& node) {
        std::erase_if(node.children, [](const Node& child) {
            constexpr std::string_view kept[] = {"btn_state", "btn_clan", "btn_close", "btn_friends",
                                                 TitleTabId};
            return child.type == NodeType::Button && std::ranges::none_of(kept, [&](std::string_view id) {
                       return SameIgnoringCase(id, child.id);
                   });
        });
        if (!SameIgnoringCase(node.id, TitleTabId)) return;
        // The tab is painted by TitleTab, so its own children are dropped and its size is set to
        // that of the painting.
        node.children.clear();
        node.rect.width = TabWidth;
        node.rect.height = TabHeight;
    });
    // The perks are taken out while the state is still whole, as it is moved away in the next
    // step. They are put back after Recolor and the touch rows, so they keep their own colours and
    // come last among the children.
    Node perks = PerkPage::Section(TakeNode(state, "base_perks"), all);
    Node whole{.rect = all, .children = {std::move(state), std::move(frame)}};
    Recolor(whole);
    StatPoints::AddTouchRows(whole);
    whole.children.push_back(std::move(perks));
    // Runs last so that buttons in the perks are centred as well.
    ForEachNode(whole, [](Node& node) {
        if (node.type == NodeType::Button) CenterCaptions(node);
    });
    return whole;
}

/// No layout has pictures for the tab of the titles.
Ref<Sprite> TitleTab(bool pressed) {
    // Each of the two looks is painted at its first use and then kept for the life of the program.
    static Ref<Sprite> sprites[2];
    if (sprites[pressed]) return sprites[pressed];
    return sprites[pressed] = Sprite::Whole(PaintTexture(TabWidth, TabHeight, [=](Vec2 pixel) {
               // The second value is the distance to the nearest edge. The pixel (1, 10) gives
               // min(1, 10, 61, 19) = 1, which is past the dark rim and on the lighter line; from
               // 2 on comes the filling.
               const float up = pixel.y / TabHeight,
                           in = std::min({pixel.x, pixel.y, TabWidth - 1 - pixel.x, TabHeight - 1 - pixel.y});
               auto rising = [&](Color low, Color high) { return low + (high - low) * up; };
               if (in < 1) return Rgb(0x05060A, 0.9f);
               if (in < 2) return rising(Rgb(0x57451D), Rgb(0x93783A));
               return pressed ? rising(Rgb(0x1C212B), Rgb(0x3A3320)) : rising(Rgb(0x171B23), Rgb(0x2B3340));
           }));
}

void FinishButton(const Node& node, SceneObject& object) {
    Image& image = *object.Get<Image>();
    if (SameIgnoringCase(node.id, TitleTabId)) {
        image.SetSprite(TitleTab(false));
        object.Get<Button>()->SetLook(ControlSprites{.pressed = TitleTab(true)});
        AddLabel(object, "Word", Place::Fill(), "Unvan", {.size = 15, .color = Rgb(0xE8E6E1)});
    } else if (std::ranges::none_of(node.children, [](const Node& child) {
                   return child.reserved == 0 && CutSprite(child, {.mayLackPictures = true});
               })) {
        // None of the children with reserved 0 yields a picture, so a plain half-dark filling
        // keeps the button visible.
        image.SetSprite(nullptr);
        image.SetColor({0.28f, 0.2f, 0.1f, 0.8f});
    }
}

// Called through StateStyle with a node and the object made for it.
void Finish(const Node& node, SceneObject& object) {
    if (node.type == NodeType::Button) FinishButton(node, object);
    // An area under one unit has nothing to show, so its graphic is switched off while the object
    // itself stays.
    if (auto* graphic = object.Get<Graphic>(); graphic && (node.rect.width < 1 || node.rect.height < 1))
        graphic->SetEnabled(false);
    Restyle(object.Get<Label>(), [&](TextStyle& style) {
        if (object.Parent()->Get<Button>()) {
            style.smallestSize = 8;
        } else if (node.id == "Text_Level") {
            // Three larger, but held between 15 and 20: 11 becomes 15, 16 becomes 19 and 18
            // becomes 20.
            style.size = std::max(15.0f, std::min(20.0f, style.size + 3));
            style.smallestSize = 12;
            style.bold = true;
            style.align = Corner::Center;
        } else {
            style.wrap = false;
            // Refresh gives this title a text with its own line break, so the two lines are set
            // closer together.
            if (node.id == "Title_RealmPoint") style.lineSpacing = 0.8f;
        }
    });
}

LayoutStyle StateStyle() {
    return {.cut = SpriteCut::Inset,
            .mayLackPictures = true,
            .staysPressed = false,
            .smallestFont = 11,
            .textShadow = Color(0, 0, 0, 0.85f),
            .finish = Finish};
}

// 12 with a bonus of 3 gives "12(+3)", and without a bonus just "12".
std::string WithBonus(int value, int bonus) {
    return bonus ? fmt::format("{}(+{})", value, bonus) : std::to_string(value);
}

}  // namespace

std::unique_ptr<StatePage> StatePage::Make(UiRect& panel, const Ref<TarrowOnlineSession>& session) {
    // A missing sheet gives null without a log entry, unlike a missing frame or broken data.
    if (!ZoContentResources::Load<DataAsset>(StateLayout)) return nullptr;
    const char* tag = "ZOMOBILE_STATE_UIF";
    try {
        Node state = ZoUif::Open(StateLayout);
        if (!ZoContentResources::Load<DataAsset>(FrameLayout))
            throw DataError(std::string("missing character frame ") + FrameLayout);
        // Errors from here on, those of joining and building included, are logged under the
        // frame's tag.
        tag = "ZOMOBILE_STATE_UIF character frame";
        return std::make_unique<StatePage>(Joined(std::move(state), ZoUif::Open(FrameLayout)), panel,
                                           session);
    } catch (const DataError& error) {
        Log::Error("{}: {}", tag, error.what());
        return nullptr;
    }
}

// The view has to be made before the points and the perks, which are built on it, and the order of
// the members in the class sees to that. The callback reaches perks_, which does not exist yet
// while points_ is made, so StatPoints must not call it from its constructor.
StatePage::StatePage(const Node& layout, UiRect& panel, const Ref<TarrowOnlineSession>& session)
    : session_(session),
      view_(layout, panel, StateStyle()),
      points_(view_, {layout.rect.x, layout.rect.y}, session, [this] { Refresh(); }),
      perks_(view_, session) {
    view_.Object()->SetName("CharacterPage");
    view_.Object()->SetActive(false);
    Root().SetPlace(Place::TopLeft({0, 0}, Root().Size()));
    ZoCharacterStateWindow::WireTabs(view_, "btn_state");
    // Both the button and the larger place beside it open the popup. The entries are static, so
    // the references held by the handlers stay valid.
    for (const StatPoints::Stat& stat : StatPoints::Stats)
        for (const std::string& id : {std::string(stat.button), StatPoints::TouchRow(stat)})
            view_.Click(id, [this, &stat] {
                if (!perks_.IsOpen()) points_.OpenPopup(stat);
            });
    view_.Click("btn_reset_stat", ZoLevelRebirthWindow::ShowChoice);
    view_.Click("btn_perks", [this] {
        // This also stops a running batch, so no points are spent unseen beneath the perks.
        CloseStatPopup();
        perks_.Show(true);
    });
    AddQuickPanel(panel);
}

// The rows hold functions instead of values, so the panel reads the current state whenever it
// asks. They capture this page, which therefore has to live as long as the panel calls them.
void StatePage::AddQuickPanel(UiRect& panel) {
    std::vector<ZoQuickPointPanel::Row> rows;
    for (const StatPoints::Stat& stat : StatPoints::Stats)
        rows.push_back({.Label = [this, &stat] { return points_.Caption(stat, "-"); },
                        .Plus1 = [this, &stat] { points_.Queue(stat, 1); },
                        .Plus10 = [this, &stat] { points_.Queue(stat, 10); },
                        .CanAdd = [this, &stat] { return points_.Room(stat) > 0; }});
    ZoQuickPointPanel::Create(
        panel, [this] { return points_.FreeLine(); }, std::move(rows),
        [this] { return Shown() && !perks_.IsOpen(); });
}

void StatePage::Refresh() {
    // Comes before the check below, so the perks are brought up to date even without a record.
    perks_.Refresh();
    // Until there is a record the texts stay as they were.
    if (!session_ || !session_->Self().HasSelfInfo()) return;
    const SelfPlayerInfo& self = session_->Self().SelfInfo();
    const PremiumFamily& premium = session_->Premium();
    using std::to_string;
    // The free points come from StatPoints and not straight from the record, so those waiting in a
    // batch are already taken off. The name is written under two ids that differ only in case.
    const std::pair<std::string_view, std::string> texts[] = {
        {"Text_Id", self.Name},
        {"Text_ID", self.Name},
        {"Text_Level",
         to_string(self.Level) + (self.RebirthLevel ? " / " + to_string(self.RebirthLevel) : "")},
        {"Text_Class", CharacterClassInfo::Name(self.ClassId)},
        {"Text_Nation", self.Nation == 1 ? "Dorvak" : "Aurenth"},
        {"Text_Exp", Thousands(self.Exp) + " / " + Thousands(self.MaxExp)},
        {"Text_BonusPoint", to_string(points_.Free())},
        {"Text_Strength", WithBonus(self.Strength, self.StrengthBonus)},
        {"Text_Stamina", WithBonus(self.Stamina, self.StaminaBonus)},
        {"Text_Dexterity", WithBonus(self.Dexterity, self.DexterityBonus)},
        {"Text_Intelligence", WithBonus(self.Intelligence, self.IntelligenceBonus)},
        {"Text_MagicAttack", WithBonus(self.MagicAttack, self.MagicAttackBonus)},
        {"Text_AP", to_string(self.Attack)},
        {"Text_GP", to_string(self.Defense)},
        {"Text_RealmPoint", Thousands(self.Loyalty) + " / " + Thousands(self.MonthlyLoyalty)},
        {"Title_RealmPoint", "Contribut\niveness"},
        {"Title_Strength", "STR"},
        {"Title_Stamina", "HP"},
        {"Title_Dexterity", "DEX"},
        {"Title_Intelligence", "INT"},
        {"Title_MagicAttack", "MP"},
        {"Text_RegistFire", to_string(self.FireResist)},
        {"Text_RegistIce", to_string(self.IceResist)},
        {"Text_RegistLightR", to_string(self.LightningResist)},
        {"Text_RegistMagic", to_string(self.MagicResist)},
        {"Text_RegistCurse", to_string(self.CurseResist)},
        {"Text_RegistPoison", to_string(self.PoisonResist)},
        {"Text_Cash", premium.HasBalances() ? Thousands(premium.TarrowCash()) : "-"},
        {"Text_tl_Cash", premium.HasBalances() ? Thousands(premium.TlBalance()) : "-"},
        {"Text_HP", fmt::format("{} / {}", self.HP, self.MaxHP)},
        {"Text_MP", fmt::format("{} / {}", self.MP, self.MaxMP)}};
    for (const auto& [id, text] : texts) view_.Text(id, text);
    // This looks at the free points alone; whether a stat is at its limit is decided by Room, in
    // the popup and in Queue.
    for (const StatPoints::Stat& stat : StatPoints::Stats) view_.Enable(stat.button, points_.Free() > 0);
    points_.RefreshPopup();
}

void StatePage::StatsChanged() {
    // The batch must take in the answer before anything is drawn. From 80 with ten waiting the
    // caption reads 90, and after an answer 81 + 9 is 90 again; drawn first it would jump to 91.
    points_.Confirm();
    Refresh();
}

// The batch's deadline is checked only through here, so without these calls an unanswered request
// would block further points.
void StatePage::Tick() {
    perks_.Tick();
    points_.Tick();
}

}  // namespace ZoMobile
