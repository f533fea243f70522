/*
 * Builds a small input prompt once, hidden, and reuses it for each question. Pictures and buttons
 * come from the layout through LayoutView, while the title and the input field are made here at
 * the places the layout names. Ask and AskSecret both go through Show, and Number reads what was
 * typed. The OK button only calls the owner's function, and cancel hides the prompt. When the root
 * is disabled, Forgetting empties the field if Show has marked it as secret.
 */
#include "ui/widgets/count_prompt.h"

#include "base/numbers.h"
#include "content/content_resources.h"
#include "ui/layout/layout_view.h"
#include "ui/layout/uif_atlas.h"
#include "ui/touch_ui.h"
#include "ui/ui_canvas.h"

namespace ZoMobile {

using NodeType = ZoUif::NodeType;

/// Empties the field of a secret when the prompt goes, also with the window that it stands in.
struct ZoClientCountPrompt::Forgetting final : Component {
    // Null while an ordinary question is asked, whose text then stays in the field after closing.
    Ref<InputField> secret;
    void OnDisabled() override {
        if (secret) secret->SetTextQuietly("");
    }
};

ZoClientCountPrompt::ZoClientCountPrompt(Parent parent, float scale, std::function<void()> confirm) {
    constexpr const char* Resource = "UI/ZO/re_tradecount";
    if (!ZoContentResources::Load<DataAsset>(Resource))
        throw DataError("Client re_tradecount.uif bulunamadi");
    const ZoUif::Node layout = ZoUif::Open(Resource);
    const Ref<Texture> atlas = ZoUifAtlas::Load("UI/ZO/re_message_box");
    if (!atlas) throw DataError("Client re_message_box.dxt bulunamadi");
    const ZoUif::Node *title = layout.Find("text_title"), *edit = layout.Find("edit_count");
    if (!title || !edit) throw DataError("re_tradecount lacks text_title or edit_count");

    // Of the layout only its pictures and the two buttons are shown.
    ZoUif::Node shown = layout;
    // Works on a copy, because `title` and `edit` point into `layout` and would dangle if its
    // children were erased.
    std::erase_if(shown.children, [](const auto& node) { return node.type != NodeType::Image; });
    for (const char* id : {"btn_ok", "btn_cancel"})
        if (const ZoUif::Node* button = layout.Find(id)) shown.children.push_back(*button);
    // Whatever name a node gives for its picture, it is cut from this one atlas.
    const LayoutStyle style{.scale = Vec2(scale),
                            .cut = SpriteCut::Exact,
                            .staysPressed = false,
                            .fontScale = scale,
                            .picture = [&](const std::string&) { return atlas; }};
    view_ = std::make_unique<LayoutView>(shown, parent, style);
    SceneObject& root = Root().Owner();
    root.SetName("ClientTradeCount");
    // Unseen, but it takes the touches between the buttons, which would otherwise reach what lies
    // behind.
    root.Add<Image>().SetStyle({.color = Color(0), .touch = true});

    // Node positions share the layout's origin, so that is taken off before scaling: x 130 in a
    // layout at 100 lands at 36 with scale 1.2.
    auto placeOf = [&](const ZoUif::Node& node) {
        return Place::TopLeft(Vec2(node.rect.x - layout.rect.x, node.rect.y - layout.rect.y) * scale,
                              Vec2(node.rect.width, node.rect.height) * scale);
    };
    const float fontSize = RoundEven(15 * scale);
    title_ = &AddLabel(root, "Title", placeOf(*title), "", {.size = fontSize, .color = {1, 0.86f, 0.6f, 1}});

    // The field's background is the child named img_count, or else the first picture among the
    // children; with neither, the field is plain dark.
    const ZoUif::Node* back = edit->Find("img_count");
    for (const ZoUif::Node& child : edit->children)
        if (!back && child.type == NodeType::Image) back = &child;
    const Ref<Sprite> sprite = back ? CutSprite(*back, style) : nullptr;
    input_ = &AddInputField(root, "Count", placeOf(*edit),
                            {.sprite = sprite, .color = sprite ? Color(1) : Color(0.12f, 0.12f, 0.12f, 1)},
                            {.size = fontSize, .align = Corner::Left}, {.kind = InputKind::Integer});

    view_->Click("btn_ok", std::move(confirm));
    // Holds `this`, which stays valid because the class can be neither copied nor moved, with its
    // unique_ptr and its declared destructor.
    view_->Click("btn_cancel", [this] { Hide(); });
    root.Add<Forgetting>();
    // This first disabling clears nothing, since no secret is set yet.
    root.SetActive(false);
}

// Defined here because the header only declares LayoutView, and unique_ptr needs the whole type to
// delete it.
ZoClientCountPrompt::~ZoClientCountPrompt() = default;

std::unique_ptr<ZoClientCountPrompt> ZoClientCountPrompt::OnCanvas(std::function<void()> confirm, int above) {
    Canvas* canvas = ZoUiCanvas::Find();
    if (!canvas) throw DataError("there is no canvas");
    auto prompt =
        std::make_unique<ZoClientCountPrompt>(*canvas, ZoTouchUi::Active() ? 1.6f : 1.2f, std::move(confirm));
    ZoUiCanvas::PlaceWindowAboveHotbar(prompt->Root(), above);
    return prompt;
}

UiRect& ZoClientCountPrompt::Root() const { return view_->Root(); }
bool ZoClientCountPrompt::Visible() const { return view_->Object() && view_->Object()->Active(); }

// Disabling the root also empties a secret field, so the owner has to read Number before it calls
// this.
void ZoClientCountPrompt::Hide() {
    if (SceneObject* root = view_->Object()) root->SetActive(false);
}

void ZoClientCountPrompt::Ask(const std::string& title, const std::string& text, int limit) {
    Show(title, text, {.limit = limit, .kind = InputKind::Integer}, false);
}

void ZoClientCountPrompt::AskSecret(const std::string& title, int limit, bool masked) {
    Show(title, "", {.limit = limit, .kind = InputKind::Digits, .masked = masked}, true);
}

// Kind and limit are set before the text, so that those of the last question no longer apply to
// it.
void ZoClientCountPrompt::Show(const std::string& title, const std::string& text,
                               const InputField::Settings& settings, bool secret) {
    SceneObject& root = Root().Owner();
    title_->SetText(title);
    input_->SetSettings(settings);
    input_->SetTextQuietly(text);
    // Set for every question, also to null: otherwise an ordinary one asked after a secret would
    // lose its text on closing.
    root.Get<Forgetting>()->secret = secret ? input_ : nullptr;
    root.SetActive(true);
    root.SetSiblingIndex(-1);
}

// Gives nothing for an empty field, for text that is no number, and for values outside the range.
std::optional<std::uint64_t> ZoClientCountPrompt::Number(std::uint64_t most) const {
    const auto number = ParseInteger(input_->Text());
    // The sign is tested before the cast, since -1 would turn into the largest 64-bit value and
    // pass when `most` is just as large.
    if (!number || *number < 0 || std::uint64_t(*number) > most) return std::nullopt;
    return std::uint64_t(*number);
}

}  // namespace ZoMobile
