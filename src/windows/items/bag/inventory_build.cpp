/*
 * Turns the window's layout into live objects and ties them to the window's behaviour. Build opens
 * the layout, lets Prepare strip and adjust its nodes, and only then hands it to a LayoutView,
 * whose finish callback passes nodes with their objects to Finish. From there slot areas go to
 * BuildSlot and buttons to ActionOf, which fill slots_ and toggles_, the lists that refreshing
 * later walks through. Afterwards Build adds what the layout does not bring: the touch blockers,
 * the figure, the hidden delete question and the message box.
 */
#include "base/log.h"
#include "base/numbers.h"
#include "base/text.h"
#include "quality/view_options.h"
#include "session/items/inventory.h"
#include "session/nearby/helmet.h"
#include "ui/hud_parts.h"
#include "ui/hud_place.h"
#include "ui/widgets/merchant_slot.h"
#include "windows/items/bag/character_view.h"
#include "windows/items/bag/inventory_window.h"
#include "windows/items/storage/vip_window.h"

namespace ZoMobile {

namespace {

using Node = ZoUif::Node;
using NodeType = ZoUif::NodeType;

// In units of the layout, y down.
constexpr Rect MainRect{204, 2, 397, 612}, CosRect{10, 57, 218, 519}, InfoRect{239, 96, 177, 205};

// A layout area is a slot if its areaType matches a row and its id is a number below places. The
// name only goes into the name of the scene object.
struct SlotArea {
    int areaType, places;
    const char* name;
};
/// In the order of the sections.
constexpr SlotArea SlotAreas[] = {{1, ZoInventory::SlotMax, "Equip"},
                                  {2, ZoInventory::HaveMax, "Bag"},
                                  {17, ZoInventory::TaviskMax, "Cos"},
                                  {18, ZoInventory::MbagMax, "Mbag"}};

// The result points into SlotAreas itself, not to a copy, because BuildSlot works out the section
// from its address. With areaType 2, the id "5" gives the Bag row, while "-1", "abc" or a number
// from HaveMax upwards gives null.
const SlotArea* SlotAreaOf(const Node& node) {
    const auto number = ParseInteger(node.id);
    for (const SlotArea& area : SlotAreas)
        if (number && area.areaType == node.areaType && *number >= 0 && *number < area.places) return &area;
    return nullptr;
}

// The test differs by type: groups stay unless they are named here, strings go if their id is a
// number, and areas go unless they are a slot or one of the two named ones. Of the remaining types
// only buttons and images stay.
bool IsUnused(const Node& node) {
    switch (node.type) {
        case NodeType::Base:
        case NodeType::Static:
            return node.id == "base_LockImg" || node.id == "base_bag" || node.id == "base_inven_notice";
        case NodeType::String:
            return ParseInteger(node.id).has_value();
        case NodeType::Area:
            return node.id != "area_samma" && node.id != "area_char" && !SlotAreaOf(node);
        default:
            return node.type != NodeType::Button && node.type != NodeType::Image;
    }
}

/// Leaves what this window shows of its layout, as it shows it.
void Prepare(Node& parent) {
    // Erasing comes before the loop, so dropped groups are not descended into and the vector does
    // not change while it is walked.
    std::erase_if(parent.children, IsUnused);
    for (Node& node : parent.children) {
        if (node.type == NodeType::Base || node.type == NodeType::Static || node.id == "area_samma") {
            // Groups cover the whole window, so that places count from its corner.
            node.rect = parent.rect;
            Prepare(node);
            continue;
        }
        // Below the groups only buttons keep children, and of those only images. Slots, strings
        // and the rest become leaves.
        std::erase_if(node.children, [&](const Node& child) {
            return node.type != NodeType::Button || child.type != NodeType::Image;
        });
        // Raises small text only: a height of 5 becomes 7, one of 10 stays.
        node.fontHeight = std::max(node.fontHeight, 7);
        // Texts of the layout with this prefix are blanked, string_Destroy2 included;
        // string_Destroy alone gets a fixed question.
        if (node.id.starts_with("string_")) node.text = node.id == "string_Destroy" ? "EŞYAYI SİL" : "";
    }
}

/// Keeps touches from the world, behind all else in that group.
UiRect& AddBlocker(SceneObject& group, Rect area) {
    // The blocker is a child of the group, so it comes and goes with it. That is how the costume
    // panel stops taking touches once base_cos is switched off.
    Image& blocker = AddImage(group, "RaycastBlocker", Place::TopLeft(area.Min(), area.Size()),
                              {.color = Color(0), .touch = true});
    blocker.Owner().SetSiblingIndex(0);
    return blocker.Rectangle();
}

}  // namespace

// Steps here depend on each other: SetCosOpen needs both view_ and cosBlocker_, and does nothing
// if the layout had no base_cos.
void ZoInventoryWindow::Build(LayoutView& frame) {
    Node layout = ZoUif::OpenInCorner("UI/ZO/re_inventory");
    Prepare(layout);
    // Finish appends to both lists while the new view is made, so entries of an earlier build have
    // to go first.
    slots_.clear();
    toggles_.clear();
    view_ = std::make_unique<LayoutView>(
        layout, frame.Root(),
        LayoutStyle{.cut = SpriteCut::Exact,
                    .mayLackPictures = true,
                    .staysPressed = false,
                    .fontScale = 1.25f,
                    .finish = [this](const Node& node, SceneObject& object) { Finish(node, object); }});
    SceneObject &window = frame.Root().Owner(), &panel = view_->Root().Owner();
    window.SetName("ZoInventory");
    // The frame takes the size of the layout, and FitInventory later divides by the window's
    // height to find the scale.
    frame.Root().SetSize(view_->Root().Size());
    // Where the costume panel is closed, touches go to the world.
    window.Get<Image>()->SetTakesTouches(false);
    mainBlocker_ = &AddBlocker(panel, MainRect);
    if (SceneObject* costume = view_->Element("base_cos")) cosBlocker_ = &AddBlocker(*costume, CosRect);
    SetCosOpen(false);
    // cosBlocker_ stays empty when the layout has no base_cos, hence the check.
    for (const auto& part : {mainBlocker_, cosBlocker_})
        if (part) StandOnHud(*part, HudPlace::ItemWindow);

    if (SceneObject* area = view_->Element("area_char")) {
        ZoInventoryCharacterView::Attach(*area);
        area->SetSiblingIndex(-1);
    } else {
        Log::Warn("ZOMOBILE_INVENTORY: area_char bulunamadi (karakter gorunumu yok)");
    }
    // The question has its own blocker over the whole main panel, so that slots and buttons under
    // it get no touches while it is open. It starts hidden.
    if (SceneObject* question = view_->Element("area_samma")) {
        AddBlocker(*question, MainRect);
        question->SetActive(false);
    } else {
        Log::Warn("ZOMOBILE_INVENTORY: area_samma silme onayi UIF'de bulunamadi");
    }

    // The box hangs from its lower left corner, at x 239 and y 96 + 205 = 301. When ShowInfo
    // changes the height, the lower edge stays there and the upper one moves.
    Place place = Place::TopLeft(InfoRect.x, InfoRect.Max().y, InfoRect.width, InfoRect.height);
    place.pivot = Corner::BottomLeft;
    Image& box = AddImage(panel, "ItemInfo", place, {.color = {0, 0, 0, 0.75f}});
    // The 6 units on each side are the 12 that ShowInfo adds to the height of the text; change
    // both together.
    info_ = &AddLabel(box, "Text", Place::Fill(6), "",
                      {.size = 12, .color = Rgb(0xFFEBA0), .align = Corner::Top});
}

void ZoInventoryWindow::Finish(const Node& node, SceneObject& object) {
    if (node.id == "img_TrashLock") trashImage_ = UiRect::Of(object);
    if (node.type == NodeType::Area && SlotAreaOf(node)) BuildSlot(node, object);
    if (node.type == NodeType::Button) {
        // Matches by prefix and in either case, so several ids can count as the trash button. The
        // last one finished is kept in trashButton_.
        const bool trash = StartsIgnoringCase(node.id, "btn_trashlock");
        if (trash) trashButton_ = UiRect::Of(object);
        // selected_ is read at the click, not here, and may be null then. ActionOf is not called
        // for the trash button.
        object.Get<Button>()->SetClick(trash ? [this] { OpenTrashConfirm(selected_.Get()); }
                                             : ActionOf(node.id));
    }
    if (auto* label = object.Get<Label>()) {
        // Labels keep their own style but lose wrapping. string_Destroy2 instead gets a fresh
        // style in which only the size is set.
        TextStyle style = label->Style();
        style.wrap = false;
        label->SetStyle(node.id == "string_Destroy2" ? TextStyle{.size = 12} : style);
    }
}

// Call this only for nodes that SlotAreaOf accepts, since its result is used unchecked; Finish
// tests that first.
void ZoInventoryWindow::BuildSlot(const Node& node, SceneObject& object) {
    const SlotArea& area = *SlotAreaOf(node);
    auto& slot = object.Add<SlotView>();
    // The row number in SlotAreas is the value of the Section. An area of type 17 with id "3" is
    // in row 2, thus Section::Cos with pos 3, and its object is called "Slot_Cos_3".
    slot.section = Section(&area - SlotAreas);
    slot.pos = int(*ParseInteger(node.id));
    object.SetName(std::string("Slot_") + area.name + "_" + std::to_string(slot.pos));
    slots_.emplace_back(&slot);

    MerchantSlot& view = MerchantSlot::Attach(object);
    slot.view = &view;
    view.InBag = slot.section == Section::Bag;
    view.HoldSeconds = 0.55f;
    // The callbacks hold the slot by reference, which relies on slot and view being components of
    // the same object.
    view.Tap = [this, &slot] { Tap(slot); };
    view.RightClick = [this, &slot] { RightClick(slot); };
    view.LongPress = [this, &slot] {
        // When Hold returns false, the view is told to let the tap follow, so the press is not
        // used up.
        if (!Hold(slot)) slot.view->LetTapFollow();
    };
    view.Hover = [this, &slot](bool over) {
        // On its way to the buttons of a pinned tooltip the mouse crosses other slots.
        if (!tooltip_.Pinned()) over ? ShowItemInfo(slot, false) : tooltip_.Hide(false);
    };
    view.MayDrag = [this, &slot] { return BeginDrag(slot); };
    view.DropOn = [this, &slot](SceneObject* target) { EndDrag(slot, target); };
}

// Registers how to read the state and returns the click handler. The handler updates all toggles,
// not just its own, since one flip can change another: choosing btn_bag2 also unchecks btn_bag1.
std::function<void()> ZoInventoryWindow::AddToggle(const std::string& id, std::function<bool()> on,
                                                   std::function<void()> flip) {
    toggles_.push_back({id, std::move(on)});
    return [this, flip = std::move(flip)] {
        flip();
        UpdateToggles();
    };
}

// Runs while the layout is built and returns what a click will do later. For toggles it also adds
// an entry to toggles_, so calling it twice for an id would register that id twice.
std::function<void()> ZoInventoryWindow::ActionOf(const std::string& id) {
    if (id == "btn_close") return [this] { Close(); };
    if (id == "btn_open_cos") return [this] { SetCosOpen(true); };
    if (id == "btn_close_cos") return [this] { SetCosOpen(false); };
    if (id == "Btn_VipVault") return ZoVipWarehouseWindow::ToggleFromAfar;
    if (id == "btn_Destroy_ok") return [this] { ConfirmTrash(); };
    if (id == "btn_Destroy_cancel") return [this] { CancelTrash(); };
    if (id == "btn_item_arrangement") return [this] { ArrangeInventory(); };
    if (id == "btn_bag1" || id == "btn_bag2") {
        // The comparison gives the page number: 0 for btn_bag1, 1 for btn_bag2.
        const int page = id == "btn_bag2";
        return AddToggle(
            id, [this, page] { return mbagPage_ == page; },
            [this, page] {
                // Must precede Refresh, which reads mbagPage_ to find the items of the magic bag
                // slots.
                mbagPage_ = page;
                Refresh();
            });
    }
    // Without a session this and the next toggle read as on.
    if (id == "btn_helmetview")
        return AddToggle(
            id, [this] { return !Session() || !Session()->Helmet().HideHelmet(); },
            [this] { ToggleHelmet(false); });
    if (id == "btn_TaviskView")
        return AddToggle(
            id, [this] { return !Session() || !Session()->Helmet().HideTavisk(); },
            [this] { ToggleHelmet(true); });
    for (const auto& button :
         {std::pair("btn_WingPreView", ViewOption::Wing), std::pair("btn_emblePreView", ViewOption::Emblem),
          std::pair("btn_PathosView", ViewOption::Pathos)})
        if (const ViewOption option = button.second; id == button.first)
            return AddToggle(
                id, [option] { return ZoViewOptions::Shows(option); },
                [option] { ZoViewOptions::Show(option, !ZoViewOptions::Shows(option)); });
    // Buttons of the layout with no behaviour here still answer, with a message.
    return [this] { ShowInfo("Bu özellik henüz eklenmedi"); };
}

}  // namespace ZoMobile
