/*
 * Builds the visible chat from a layout file and keeps it fitted to the screen. The layout is
 * first rewritten so that the log and the typed line become empty places, which the constructor
 * then fills with a scroll view and an input field. FitToCanvas chooses scale and font sizes and
 * ends in FitLog, which sets the height of the scrolled content and puts icons on their lines;
 * ShowLook decides which parts are seen. Tick has to run each frame, since it notices changes of
 * canvas size and of editing. Log, input and send button may be missing, so their users check for
 * null.
 */
#include "windows/chat/chat_panel.h"

#include <cmath>
#include <glm/geometric.hpp>

#include "base/numbers.h"
#include "base/settings.h"
#include "base/text.h"
#include "ui/hud_place.h"
#include "ui/layout/layout_view.h"
#include "ui/taskbar.h"
#include "ui/touch_ui.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/item_icons.h"
#include "ui/widgets/skin_style.h"
#include "world/entities/plates/rank_marks.h"

namespace ZoMobile {

using Node = ZoUif::Node;
using NodeType = ZoUif::NodeType;

namespace {

constexpr const char* Layout = "UI/ZO/re_chatting_box";
/// Where the log and the line stand; the line's node may have any id.
constexpr std::string_view LogArea = "text0", InputArea = "edit0";
constexpr Color DarkGround{0, 0, 0, 0.5f}, DarkerGround{0, 0, 0, 0.7f};

// ---- The layout, as this window wants it

/// The list of players nearby stands at the left, in a column of this width.
constexpr float PlayersColumn = 161;

// Compares with small letters, so it may only be asked once Prepare has lowered the ids.
bool IsUnused(const Node& node) {
    constexpr std::string_view unused[] = {"base_button_area", "btn_gildra_tarrows", "btn_force",
                                           "btn_tarrows",
                                           // The ground is painted by the look.
                                           "img_background", "img_background2", "img_scr_bg", "img_scr_bg2",
                                           "img_edit_bg", "img_edit1", "img_edit2"};
    return node.id.starts_with("btn_check_user_") ||
           std::find(std::begin(unused), std::end(unused), node.id) != std::end(unused);
}

bool BesidePlayers(const SceneObject& element) {
    return element.Name() == "base_chat" || element.Name() == "base_chat_top" ||
           element.Name() == "base_area";
}

/// Moves what stands beside the players' column, with all below it.
void Shift(const SceneObject& parent, float by) {
    for (SceneObject* child : parent.Children()) {
        UiRect* place = UiRect::Of(*child);
        // What is moved here carries its children along. Going on into them would shift a nested
        // match, such as a "base_area" within "base_chat", twice.
        if (place && BesidePlayers(*child)) {
            place->SetPosition(place->Position() + Vec2(by, 0));
            continue;
        }
        // The frame itself stays where it is and only grows or shrinks by the column; its children
        // are still searched.
        if (place && child->Name() == "base_main") place->SetWidth(place->Width() + by);
        Shift(*child, by);
    }
}

/// A picture may name its texture only on one that lies in it.
void TakePictureFromWithin(Node& picture) {
    if (!picture.texture.empty()) return;
    const auto inner = std::ranges::find_if(picture.children, [](const Node& child) {
        return child.type == NodeType::Image && !child.texture.empty();
    });
    if (inner == picture.children.end()) return;
    // The texture and its uv belong together, so both come from the same inner picture.
    picture.uv = inner->uv;
    picture.texture = inner->texture;
}

/// Makes places of what this window builds itself. Texts lie and are sized by its own rule.
void Prepare(Node& node, bool button = false) {
    constexpr int Unsized = 12, Smallest = 10;
    for (Node& child : node.children) {
        if (child.type == NodeType::Image) {
            TakePictureFromWithin(child);
            // What a button's pictures hold stands on the button; in others nothing else is shown.
            if (node.type != NodeType::Button) child.children.clear();
        }
        // Has to come before the comparisons below, which all use small letters, and before the
        // recursion, which looks at the parent's id.
        child.id = LowerInvariant(child.id);
        // The nameless button in the scroll part gets the id that the window's button handler
        // listens for.
        if (child.id.empty() && child.type == NodeType::Button && node.id == "scroll")
            child.id = "btn_scroll_down";
        if (child.type == NodeType::Edit) child.id = InputArea;
        if (child.id == LogArea || child.id == InputArea) {
            // As a bare area without children the node keeps only its rectangle; BuildLog and
            // BuildInput put their own elements there.
            child.type = NodeType::Area;
            child.children.clear();
        }
        if (child.type == NodeType::String) {
            child.style = ZoUif::StyleTextMiddle | (button ? ZoUif::StyleTextCenter : 0);
            // A height below 1 becomes 12, one of 7 becomes 10, and 14 stays.
            child.fontHeight = child.fontHeight < 1 ? Unsized : std::max(child.fontHeight, Smallest);
        }
        // The flag is handed on through pictures inside a button, so a caption lying on such a
        // picture is centred as well.
        Prepare(child, child.type == NodeType::Button || (button && child.type == NodeType::Image));
    }
    // Done after the loop, because erasing inside it would invalidate the iteration, and because
    // the ids are in small letters only now.
    std::erase_if(node.children, IsUnused);
}

Node ReadLayout() {
    Node root = ZoUif::Open(Layout);
    Prepare(root);
    // The root takes the size of the main part, so the scale and the ground are reckoned from
    // that.
    if (const Node* main = root.Find("base_main")) root.rect = main->rect;
    return root;
}

/// So much larger than in the layout.
float ScaleFor(float canvasWidth, float width) {
    // For a canvas 1600 wide and a panel 500 wide, touch gives 0.265 * 1600 / 500 = 0.848. The
    // result is capped by the boosted 1.15 and then raised to the least value, so the lower bound
    // wins if the two ever cross.
    const bool touch = ZoTouchUi::Active();
    const float share = touch ? 0.265f : 0.72f, least = touch ? 0.22f : 0.44f;
    const float most = ZoTouchUi::ScaleBoost() * 1.15f;
    return std::max(least, std::min(most, share * canvasWidth / std::max(width, 1.0f)));
}

// ---- Settings

std::string Setting(std::string_view name) { return "ZO.Chat.UIF." + std::string(name); }

}  // namespace

// ---- Building

ChatPanel::ChatPanel(Canvas& canvas, std::function<void(const std::string&)> tapped)
    : view_(std::make_unique<LayoutView>(
          ReadLayout(), canvas,
          LayoutStyle{.mayLackPictures = true,
                      .bare = {{{0.2f, 0.18f, 0.12f, 0.9f}, {0.05f, 0.06f, 0.08f, 0.75f}}}})) {
    UiRect& root = view_->Root();
    root.Owner().SetName("ZoChatWindow_re_chatting_box");
    root.SetPlace(Place::At(Corner::BottomLeft, {0, 0}, root.Size()));
    ZoUiCanvas::PlaceWindowAboveHotbar(root);
    StandOnHud(view_->Root(), HudPlace::Chat);
    ground_ = &root.Owner().Add<Image>();
    ground_->SetTakesTouches(true);
    view_->OnClick.Subscribe(std::move(tapped));

    // Fingers need more than is seen of the buttons. Above the panel there is room.
    for (Button* button : root.Owner().AllBelow<Button>(Among::All)) {
        // On touch screens a button nearer than 6 to the panel's lower edge, say 4, gets a margin
        // of 24 there, the others 6.
        const float below = root.Area().Max().y - root.AreaOf(button->Rectangle()).Max().y;
        button->Target()->SetTouchMargin({0, 3, 0, ZoTouchUi::Active() && below < 6 ? 24.0f : 6.0f});
    }
    // Collected before the log and the line are built, so that it holds only the layout's own
    // captions. The sizes remembered are the unscaled ones; each fitting starts from them and
    // rounding does not add up.
    for (Label* caption : root.Owner().AllBelow<Label>(Among::All))
        captions_.emplace_back(caption, caption->Style().size);
    if (SceneObject* area = view_->Element(LogArea)) BuildLog(*area);
    if (SceneObject* area = view_->Element(InputArea)) BuildInput(*area);
    // A layout may have the log above them.
    for (const char* id : {"base_scroll", "base_filter"})
        if (SceneObject* above = view_->Element(id)) above->SetSiblingIndex(-1);
    view_->Active("base_filter", false);
    // Clamped before the cast, since a stored number outside 0 to 4 would match no look.
    look_ = static_cast<Look>(Clamp(Settings::GetInt(Setting("Mode")), 0, 4));
    locked_ = Settings::GetInt(Setting("Locked")) == 1;
    Check("btn_chat_lock", locked_);
    // Both need the log and the line to exist already, so they come last.
    FitToCanvas();
    ShowLook();
}

// Defined here because the header only declares LayoutView, and the unique_ptr needs the complete
// type to delete it.
ChatPanel::~ChatPanel() = default;

void ChatPanel::BuildLog(SceneObject& area) {
    scroll_ = &AddScrollView(area, "Log", Place::Fill(), {.slowing = 0.12f, .wheelStep = 24});
    log_ = &AddLabel(*scroll_->Content(), "ChatHistory", Place::Fill(), "",
                     {.align = Corner::TopLeft, .tags = true, .lineSpacing = 1.08f});
    // Some looks have no ground.
    log_->Owner().Add<Outline>().Set({0, 0, 0, 0.8f}, {1, -1});
    scroll_->OnScrolled.Subscribe([this] {
        constexpr float LinesFromBottom = 1.5f;
        // FitLog moves the content itself; without this test its own scrolling would count as the
        // reader's.
        if (fitting_) return;
        // At a font size of 14, being more than 21 above the end counts as reading older lines,
        // and FitLog then stops following the newest.
        readsOlder_ = scroll_->MostOffset() - scroll_->Offset() > LinesFromBottom * log_->Style().size;
    });

    SceneObject* way = view_->Element("scroll_bar");
    // The last child serves as the handle; with fewer than two children the log simply has no bar.
    if (!way || way->Children().size() < 2) return;
    SceneObject& handle = *way->Children().back();
    // The track is invisible but still takes touches.
    way->GetOrAdd<Image>().SetColor(Color(0));
    way->Get<Image>()->SetTakesTouches(true);
    UiRect::Of(handle)->SetPlace(Place::Fill());
    auto& bar = way->Add<ScrollBar>();
    bar.SetTarget(handle.Get<Image>());
    bar.SetHandle(UiRect::Of(handle));
    scroll_->SetBar(&bar);
}

void ChatPanel::BuildInput(SceneObject& area) {
    constexpr int Limit = 128;
    constexpr float Gap = 4;
    // The send button's width follows the line's height: 30 gives 72, while 20 would give 48 and
    // is raised to 56.
    const float height = std::max(UiRect::Of(area)->Height(), 18.0f), width = std::max(height * 2.4f, 56.0f);
    // ShowLook fetches this group from the input's parent without a null check, so the two must
    // stay together.
    area.Add<UiGroup>();
    input_ = &AddInputField(area, "Line", Place::Fill(0, 0, width + Gap, 0), {.color = DarkerGround},
                            {.align = Corner::Left}, {.limit = Limit}, " ");
    hint_ = input_->Owner().FindBelow("Placeholder")->Get<Label>();
    // A child of the input, anchored to its right edge with its own left edge as pivot. It thus
    // fills the strip of width + Gap that the input leaves free, and is hidden along with the
    // line.
    send_ =
        &AddButton(*input_, "SendButton",
                   {.anchorMin = Corner::Right,
                    .anchorMax = Corner::Right,
                    .pivot = Corner::Left,
                    .position = {Gap, 0},
                    .size = {width, ZoTouchUi::Active() ? 1.25f * height : height}},
                   {.sprite = ZoSkinStyle::ActionButton()}, "Gönder", {.bold = true, .wrap = false}, nullptr);
}

// ---- Its place

void ChatPanel::FitToCanvas() {
    UiRect& root = view_->Root();
    // Remembered so that Tick fits again only when the canvas has another size.
    fittedFor_ = root.InCanvas()->Root().Size();
    const float scale = ScaleFor(fittedFor_.x, root.Width());
    root.SetScale(scale);
    // Texts have whole sizes, however large the panel is, and can be read on a small screen.
    constexpr float Readable = 12, SmallestCaption = 11;
    // The sizes are chosen as they appear on the canvas and divided by the scale afterwards. At
    // scale 0.8, with boost and factor 1, 13.5 gives 10.8, rounds to 11, is raised to 12 and is
    // set as 15.
    const float least = Readable / root.InCanvas()->Root().Factor();
    auto size = [scale, least](float plain) {
        return std::max(least, RoundEven(plain * scale * ZoTouchUi::FontBoost())) / scale;
    };
    for (const auto& [caption, plain] : captions_)
        caption->SetFontSize(std::max(SmallestCaption, RoundEven(plain * scale)) / scale);
    if (log_) log_->SetFontSize(size(13.5f));
    // A single line has only the height of its box.
    if (input_)
        for (Label* text : input_->Owner().AllBelow<Label>(Among::All))
            text->SetFontSize(std::min(size(13), 0.8f * input_->Rectangle().Height()));
    // Must follow the loop above, which also reaches this button's caption because the button lies
    // below the input.
    if (send_)
        send_->Owner().GetBelow<Label>()->SetFontSize(std::min(size(12), send_->Rectangle().Width() / 4));
    // Another font size changes the line heights, so content height and icons have to be reckoned
    // anew.
    FitLog();
}

void ChatPanel::ShowPlayersColumn(bool shown) {
    // The layout comes with the column, hence playersColumn_ starts as true. Without this early
    // return a repeated call would shift everything by another 161.
    if (std::exchange(playersColumn_, shown) == shown) return;
    const float by = shown ? PlayersColumn : -PlayersColumn;
    UiRect& root = view_->Root();
    Shift(root.Owner(), by);
    root.SetWidth(root.Width() + by);
    // The width has changed, and the scale depends on it.
    FitToCanvas();
}

void ChatPanel::Tick() {
    constexpr float Gap = 4, Near = 0.5f;
    const bool editing = input_ && input_->Editing();
    // focusing_ bridges the time between FocusInput and the start of editing; from then on
    // Editing() keeps the line visible.
    if (editing) focusing_ = false;
    if (std::exchange(wasEditing_, editing) != editing) ShowLook();

    UiRect& root = view_->Root();
    const Canvas& canvas = root.InCanvas()->Root();
    if (canvas.Size() != fittedFor_) FitToCanvas();
    // The left inset of the safe area keeps the panel clear of a cut-out, and the taskbar's height
    // plus a gap keeps it above the bar.
    const Vec2 place{canvas.SafeArea().x - canvas.Rectangle().Area().x, ZoTaskbar::ReservedHeight() + Gap};
    if (glm::distance(root.Position(), place) > Near) root.SetPosition(place);
}

// ---- The log

void ChatPanel::Show(const ChatHistory& history) {
    if (!log_) return;
    // The indent is measured with the log's present font, so it is made before the text is
    // written.
    ChatHistory::Text text = history.Write(Indent());
    // Set before FitLog, which ends by placing the icons from these marks.
    marks_ = std::move(text.marks);
    log_->SetText(std::move(text.text));
    FitLog();
}

void ChatPanel::FitLog() {
    if (!log_) return;
    fitting_ = true;
    const float size = log_->Style().size;
    // Never less than the visible height, so a short log still fills its view.
    scroll_->SetContentHeight(
        std::max(log_->Layout().size.y + 0.6f * size + 4, scroll_->Rectangle().Height()));
    if (!readsOlder_) scroll_->SetPosition(0);
    fitting_ = false;
    PlaceIcons();
}

void ChatPanel::Scroll(int lines) {
    constexpr float Step = 24;
    // Positive numbers go up to older lines: from offset 100, one line leads to 76.
    if (scroll_) scroll_->SetOffset(scroll_->Offset() - Step * static_cast<float>(lines));
}

std::string ChatPanel::Indent() const {
    const float size = log_->Style().size, blank = TextWidth(" ", log_->Style());
    // As many blanks as cover an icon and a gap of 3: at size 14 with blanks 4 wide, 19.1 / 4
    // gives 5. If a blank measures nothing, 0.3 of the font size stands in and prevents a division
    // by zero.
    const float blanks = std::ceil((1.15f * size + 3) / (blank > 0 ? blank : 0.3f * size));
    return std::string(static_cast<std::size_t>(Clamp(blanks, 2.0f, 12.0f)), ' ');
}

void ChatPanel::PlaceIcons() {
    std::size_t used = 0;
    const float size = 1.15f * log_->Style().size;
    const auto& lines = log_->Layout().lines;
    for (const auto& mark : marks_) {
        // Finds the first line beginning after the mark and steps back one. With lines beginning
        // at 0, 40 and 90, a mark at 40 finds 90 and then 40.
        auto line =
            std::upper_bound(lines.begin(), lines.end(), mark.at,
                             [](std::size_t at, const TextLayout::Line& line) { return at < line.first; });
        // No line begins at or before the mark, as with an empty layout; stepping back would leave
        // the range.
        if (line == lines.begin()) continue;
        --line;
        // The rank lies in the lowest byte, so 0x80000007 gives 7. It is used only when the rank
        // bit is set.
        const auto rank = static_cast<std::uint8_t>(mark.icon);
        auto sprite = mark.icon & ChatHistory::RankIcon ? RankMarks::Resolve(rank, 0).sprite
                                                        : ZoItemIcons::Get(mark.icon);
        if (!sprite) continue;
        // Images are reused from one call to the next and made only when there are too few; the
        // rest are hidden at the end.
        if (used == icons_.size())
            icons_.push_back(&AddImage(*log_, "LootIcon", Place::At(Corner::TopLeft, {0, 0}, {0, 0}),
                                       {.keepAspect = true}));
        Image& icon = *icons_[used++];
        icon.SetSprite(std::move(sprite));
        icon.Rectangle().SetPlace(
            Place::At(Corner::TopLeft, {2, -line->top - (line->height - size) / 2}, Vec2(size)));
        icon.Owner().SetActive(true);
    }
    for (; used < icons_.size(); ++used) icons_[used]->Owner().SetActive(false);
}

// ---- The line

void ChatPanel::FocusInput() {
    if (!input_) return;
    // ShowLook must see this flag first: in the compact looks the line is unusable until then, and
    // editing is to begin on a usable field.
    focusing_ = true;
    ShowLook();
    input_->StartEditing();
}

void ChatPanel::SetHint(std::string hint) {
    if (hint_) hint_->SetText(std::move(hint));
}

// ---- Buttons and looks

void ChatPanel::Check(std::string_view button, bool on) { view_->Check(button, on); }

void ChatPanel::CheckChannel(std::string_view button, bool on) {
    constexpr Color Chosen{0.45f, 0.9f, 1, 1};
    view_->Check(button, on);
    if (auto* image = view_->Get<Image>(button)) image->SetColor(on ? Chosen : Color(1));
}

void ChatPanel::ToggleFilter() {
    filtering_ = !filtering_;
    view_->Active("base_filter", filtering_);
}

void ChatPanel::NextLook() {
    look_ = static_cast<Look>((static_cast<int>(look_) + 1) % 5);
    ShowLook();
}

void ChatPanel::ToggleLock() {
    locked_ = !locked_;
    Check("btn_chat_lock", locked_);
}

void ChatPanel::ShowLook() {
    const bool compact = look_ == Look::LogOnly || look_ == Look::Hidden;
    ground_->SetColor(look_ == Look::Dark ? DarkGround : look_ == Look::Darker ? DarkerGround : Color(0));
    view_->Active("img_sizechange", look_ == Look::Dark || look_ == Look::Darker);
    view_->Active("btn_filter", !compact);
    // The filter's button has just gone, so nothing could close its open box. Going through
    // ToggleFilter keeps filtering_ in step with what is seen.
    if (compact && filtering_) ToggleFilter();
    if (scroll_) scroll_->Owner().SetActive(look_ != Look::Hidden);
    if (!input_) return;
    const bool seen = !compact || focusing_ || input_->Editing();
    auto& group = *input_->Owner().Parent()->Get<UiGroup>();
    group.SetAlpha(seen ? 1 : 0);
    group.SetUsable(seen);
    // A line that is only transparent would still catch touches meant for what lies behind it.
    group.SetTakesTouches(seen);
}

// ---- Settings

void ChatPanel::Save(const ChatHistory& history, std::string_view changed) const {
    // Only the entry named by changed takes this panel's value; the others are read and written
    // back. After a change of "Mode", "Locked" keeps whatever is stored, or its usual value if
    // there is none.
    auto store = [changed](const std::string& name, int value, int usual) {
        const std::string key = Setting(name);
        Settings::SetInt(key, name == changed ? value : Settings::GetInt(key, usual));
    };
    const UiRect& root = view_->Root();
    // At least 1 in each direction, so an empty canvas does not divide by zero.
    const Vec2 share = root.Position() / glm::max(root.InCanvas()->Root().Size(), Vec2(1));
    store("Locked", locked_, 0);
    store("Mode", static_cast<int>(look_), 0);
    Settings::SetFloat(Setting("Height"), 0);
    Settings::SetInt(Setting("Docked"), 1);
    Settings::SetFloat(Setting("X"), share.x);
    Settings::SetFloat(Setting("Y"), share.y);
    for (std::string_view key : ChatHistory::ListenKeys)
        store("Listen." + std::string(key), history.Hears(key), 1);
    Settings::Save();
}

void ChatPanel::Restore(ChatHistory& history) {
    // A missing entry counts as 1, so everything is heard until it is muted. This is static
    // because the window restores the choices before it has a panel.
    for (std::string_view key : ChatHistory::ListenKeys)
        history.SetHears(key, Settings::GetInt(Setting("Listen.") + std::string(key), 1) == 1);
}

}  // namespace ZoMobile
