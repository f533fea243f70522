/*
 * Builds and refreshes the pet's window, and keeps a button on the HUD that toggles it. Build
 * creates the widgets and stores references to them; Refresh later fills them from the pet's
 * state. Refresh runs on opening, when the session reports a change of the pet, and about twice a
 * second while the window is visible. Clicks lead to the pet's requests, and answers come back as
 * texts through Message. The picked bag position is checked again at each full refresh, because
 * the bag can change under it.
 */
#include "windows/character/pet_window.h"

#include <fmt/format.h>

#include "base/clock.h"
#include "base/numbers.h"
#include "catalogs/items/equipment_names.h"
#include "engine/platform/input.h"
#include "hud/share.h"
#include "session/items/inventory.h"
#include "session/self/pet.h"
#include "session/self/self.h"
#include "ui/hud_parts.h"
#include "ui/hud_place.h"
#include "ui/taskbar.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/merchant_slot.h"

namespace ZoMobile {

namespace {

constexpr Vec2 PanelSize{420, 640};
constexpr Color Gold = Rgb(0xE8C470), Back{0.05f, 0.05f, 0.07f, 0.97f};
constexpr Color ButtonColor{0.32f, 0.24f, 0.12f, 0.95f}, ButtonOn{0.72f, 0.5f, 0.16f, 1};
constexpr float Columns[] = {20, 148, 276};
// The index here is also the index into modes_ and Columns: Build makes the buttons by it and
// Refresh lights them by it. A further mode needs room in both.
constexpr std::pair<const char*, std::uint8_t> Modes[] = {
    {"Saldır", PetMode::Attack}, {"Savun", PetMode::Defence}, {"Topla", PetMode::Looting}};

Place At(Rect rect) { return Place::TopLeft(rect.x, rect.y, rect.width, rect.height); }

Label& AddText(Parent parent, Rect rect, std::string text, float size, Color color = Color(1)) {
    return AddLabel(parent, "Text", At(rect), std::move(text),
                    {.size = size, .color = color, .align = Corner::Left});
}

// The box is just the faint background. The slot sits on a child that fills it, so item and
// background are separate elements.
MerchantSlot& AddSlot(Parent parent, std::string name, Rect rect) {
    Image& box = AddImage(parent, std::move(name), At(rect), {.color = {1, 1, 1, 0.08f}});
    return MerchantSlot::Attach(AddElement(box, "Item", Place::Fill()).Owner());
}

}  // namespace

ZoPetWindow::ZoPetWindow() : ZoWindow({.size = PanelSize, .touchScale = 1.6f}) {}

void ZoPetWindow::Bind(TarrowOnlineSession& session) {
    Listen(session.Pet().OnPetChanged, [this] { Refresh(); });
    Listen(session.Pet().OnPetMessage, [this](const std::string& text) { Message(text); });
}

// The window must be open before PickEgg, which writes to the slot and label made by Build. The
// message comes last and replaces the general hint. Without an egg the earlier pick stays.
void ZoPetWindow::OpenFromNpc() {
    auto* window = HudParts::Current<ZoPetWindow>();
    if (!window || !window->Open()) return;
    window->Message(
        window->Session() && window->PickEgg()
            ? "Yumurta seçildi. Alttaki kutuya Pemmul'un adını yaz, sonra Kuluçka'ya bas."
            : "Çantanda Pemmul yumurtası yok. Görünüm değiştirmek için eşyayı seçip Dönüştür'e bas.");
}

// ---- Building

Button& ZoPetWindow::AddAction(UiRect& panel, const char* caption, Rect rect, std::function<void()> action) {
    // The session is looked up at the click, not when the button is built, so a button does
    // nothing while there is none. Actions given here may therefore use Pet() and Inventory()
    // without a check of their own.
    return AddButton(panel, std::string(caption) + "Button", At(rect), {.color = ButtonColor}, caption,
                     {.size = 16}, [this, action] {
                         if (Session()) action();
                     });
}

void ZoPetWindow::Build(LayoutView& view) {
    UiRect& panel = view.Root();
    panel.Owner().SetName("ZoPetWindow");
    panel.Owner().Get<Image>()->SetColor(Back);
    title_ = &AddText(panel, {20, 14, 330, 30}, "PEMMUL", 22, Gold);
    TextStyle heading = title_->Style();
    heading.smallestSize = 12;
    title_->SetStyle(heading);
    // Closing must work without a session too, so the guarded click of AddAction is replaced by a
    // plain one. The null action is just a placeholder.
    AddAction(panel, "X", {370, 12, 36, 34}, nullptr).SetClick([this] { Close(); });

    auto bar = [&](const char* name, float y, Color color) {
        AddText(panel, {20, y, 90, 24}, name, 15);
        Image& track =
            AddImage(panel, std::string(name) + "Bar", At({110, y + 2, 290, 20}), {.color = {1, 1, 1, 0.1f}});
        // Both parts are children of the track. The label is added after the fill, and the fill
        // starts at 0 until the first Refresh.
        return Bar{&AddImage(track, "Fill", Place::Fill(),
                             {.color = color, .reveal = Reveal::FromLeft, .amount = 0}),
                   &AddLabel(track, "Value", Place::Fill(), "-", {.size = 13})};
    };
    life_ = bar("Can", 58, {0.75f, 0.15f, 0.15f, 1});
    mana_ = bar("Mana", 88, {0.2f, 0.35f, 0.85f, 1});
    satiety_ = bar("Tokluk", 118, {0.85f, 0.6f, 0.15f, 1});
    experience_ = bar("Tecrübe", 148, {0.55f, 0.8f, 0.25f, 1});
    stats_ = &AddText(panel, {20, 178, 380, 22}, "", 15);

    AddText(panel, {20, 208, 380, 20}, "Mod", 15, Gold);
    // The target graphic of each button is kept, since Refresh shows the current mode by
    // recolouring it.
    for (std::size_t i = 0; i < modes_.size(); ++i)
        modes_[i] = AddAction(panel, Modes[i].first, {Columns[i], 230, 124, 40}, [this, i] {
                        if (!Pet().RequestPetMode(Modes[i].second)) Message("Önce Pemmul'u çağır.");
                    }).Target();
    AddAction(panel, "Çağır", {Columns[0], 282, 124, 40}, [this] { Summon(); });
    AddAction(panel, "Geri gönder", {Columns[1], 282, 124, 40}, [this] {
        if (!Pet().RequestPetUnsummon()) Message("Pemmul çağrılı değil.");
    });
    AddAction(panel, "Besle", {Columns[2], 282, 124, 40}, [this] { Feed(); });
    BuildBags(panel);

    name_ = &AddInputField(panel, "PetName", At({20, 552, 380, 34}), {.color = {1, 1, 1, 0.1f}},
                           {.size = 16, .align = Corner::Left}, {.limit = 15},
                           "Yeni Pemmul adı (kuluçka için, en fazla 15)");
    hint_ =
        &AddLabel(panel, "Hint", At({20, 592, 380, 40}),
                  "Pemmul'u omuz yuvasına tak, sonra Çağır. Kuluçka/dönüşüm için önce Pemmul NPC'sine konuş.",
                  {.size = 13, .color = {1, 1, 1, 0.7f}, .align = Corner::TopLeft});
}

void ZoPetWindow::BuildBags(UiRect& panel) {
    AddText(panel, {20, 334, 380, 20}, "Pemmul çantası (dokun: çantana al)", 15, Gold);
    for (int i = 0; i < ZoPetState::InventorySize; ++i) {
        // Slots are added in the order of the pet's places, so slot i shows and takes from place
        // i. They stand 64 apart and are 58 wide, leaving gaps of 6: slot 2 begins at 20 + 128 =
        // 148.
        slots_.push_back(&AddSlot(panel, "PetSlot" + std::to_string(i), {20 + 64 * float(i), 358, 58, 58}));
        slots_.back()->Tap = [this, i] {
            if (Session()) TakeFromPet(i);
        };
    }
    AddText(panel, {20, 428, 380, 20}, "Çanta eşyası (Pemmul'a ver / kuluçka / dönüşüm)", 15, Gold);
    AddAction(panel, "<", {20, 452, 40, 46}, [this] { Pick(-1); });
    pickSlot_ = &AddSlot(panel, "Pick", {66, 452, 46, 46});
    pickName_ = &AddText(panel, {118, 452, 236, 46}, "Eşya seç", 14);
    AddAction(panel, ">", {360, 452, 40, 46}, [this] { Pick(1); });
    AddAction(panel, "Pemmul'a ver", {Columns[0], 506, 124, 38}, [this] { GiveToPet(); });
    AddAction(panel, "Kuluçka", {Columns[1], 506, 124, 38}, [this] { Hatch(); });
    AddAction(panel, "Dönüştür", {Columns[2], 506, 124, 38}, [this] { Transform(); });
}

// ---- Showing

void ZoPetWindow::OnFrame() {
    // Comes before the check for visibility, because the shortcut is needed most while the window
    // is closed.
    ShowShortcut();
    if (!Visible()) return;
    if (Input::KeyPressed(Key::Escape) && InWorld().TakesInput()) return Close();
    if (Clock::UnscaledTime() >= nextRefresh_) Refresh();
}

void ZoPetWindow::OnDestroyed() {
    // The shortcut hangs under the root of the canvas, not under this window, so it would outlive
    // the window, and its click holds this.
    if (shortcut_) shortcut_->Destroy();
}

void ZoPetWindow::ShowShortcut() {
    // The order matters: Pet() and WearsPet() go through the session, so they may be reached only
    // after the test for it. A pet worn but not summoned is enough to show the button.
    const bool wanted = Session() && Session()->Self().HasSelfInfo() && (Pet().Pet().Active || WearsPet());
    // The button is made once, when first wanted. If no canvas is found, shortcut_ stays empty and
    // the next frame tries again.
    if (Canvas* canvas = wanted && !shortcut_ ? ZoUiCanvas::Find() : nullptr) {
        Button& button =
            AddButton(canvas->Root(), "PetShortcut", Place::At(Corner::TopRight, {-16, -68}, {110, 44}),
                      {.color = ButtonColor}, "Pemmul", {.size = 18}, [this] { Toggle(); });
        button.Target()->SetTouchMargin(11);
        shortcut_ = &button.Owner();
        StandOnHud(*UiRect::Of(*shortcut_), HudPlace::PetButton);
    }
    // Later changes hide or show the same button rather than making a new one.
    if (shortcut_) shortcut_->SetActive(wanted);
}

void ZoPetWindow::Bar::Set(float share, std::string words) const {
    fill->SetAmount(Clamp01(share));
    text->SetText(std::move(words));
}

void ZoPetWindow::Bar::Set(int value, int most) const {
    // A maximum below 1 means there is no useful value yet, and the bar shows a dash. Otherwise
    // 150 of 300 reads "150 / 300".
    Set(Share(value, most), most < 1 ? "-" : fmt::format("{} / {}", value, most));
}

void ZoPetWindow::Refresh() {
    constexpr float Hungry = 20;
    // Set before the early return, so that a visible window without a session also waits half a
    // second between tries.
    nextRefresh_ = Clock::UnscaledTime() + 0.5f;
    if (!Visible() || !Session()) return;
    const ZoPetState& pet = Pet().Pet();
    title_->SetText("PEMMUL" +
                    (pet.Active || !pet.Name.empty() ? fmt::format("  {}  Lv.{}", pet.Name, pet.Level) : "") +
                    (pet.Active ? "" : "  (çağrılı değil)"));
    life_.Set(int(pet.HP), pet.MaxHP);
    mana_.Set(int(pet.MP), pet.MaxMP);
    const float satiety = pet.SatisfactionPercent();
    // The pet gives percents, the bar takes a share from 0 to 1: 15 percent fills 0.15 of it.
    // Being below Hungry, 15 also adds the hunger warning, but only for an active pet.
    satiety_.Set(satiety / 100,
                 Fixed(satiety, 1, NumberStyle::Turkish) + (pet.Active && satiety < Hungry ? "%  AÇ!" : "%"));
    experience_.Set(pet.ExpPercent / 100, Fixed(pet.ExpPercent, 2, NumberStyle::Turkish) + "%");
    stats_->SetText(
        pet.Active ? fmt::format("Saldırı {}   Savunma {}   Direnç {}", pet.Attack, pet.Defense, pet.Resist)
                   : "");
    for (std::size_t i = 0; i < modes_.size(); ++i)
        modes_[i]->SetColor(pet.Active && pet.Mode == Modes[i].second ? ButtonOn : ButtonColor);
    for (std::size_t i = 0; i < slots_.size(); ++i) slots_[i]->Set(pet.Items[i].Id, pet.Items[i].Count);
    ShowPick();
}

void ZoPetWindow::ShowPick() {
    // The picked item may have been moved or used since the last call. An empty position drops the
    // pick, so that handlers testing pick_ < 0 see that nothing is chosen.
    const std::uint32_t item = pick_ < 0 ? 0 : Inventory().BagSlot(pick_).Id;
    if (!item) pick_ = -1;
    // The count is fixed at 1: the slot shows which item is picked, not how many lie there.
    pickSlot_->Set(item, 1);
    pickName_->SetText(item ? EquipmentNameCatalog::NameOf(item) : "Eşya seç");
}

void ZoPetWindow::Message(const std::string& text) {
    ZoTaskbar::Notify(text);
    // Empty until Build has run; a text from the session then reaches the taskbar alone.
    if (hint_) hint_->SetText(text);
}

}  // namespace ZoMobile
