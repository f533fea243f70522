/*
 * Makes one row of the GM panel from the achievement row's layout and fills it either from a
 * server row or from an event. The constructor hides the parts not needed, puts input fields in
 * place of the layout's values and fits the texts around a copied button. Either Show replaces
 * what the other left, then Stack sets the row below the earlier ones and moves top on. data_
 * tells the two kinds apart afterwards, and Input and Read hand the typed values to the panel.
 */
#include "windows/events/gm/gm_row.h"

#include <fmt/format.h>

#include "base/numbers.h"
#include "catalogs/skill_catalog.h"
#include "engine/scene/templates.h"
#include "ui/marks.h"
#include "ui/widgets/art_parts.h"
#include "ui/widgets/item_icons.h"
#include "ui/widgets/skill_icons.h"

namespace ZoMobile {

namespace {

// The first field serves both kinds of row, so each Show sets the fitting one of these again.
constexpr InputField::Settings Number{.limit = 4, .kind = InputKind::Integer}, Words{.limit = 250};
constexpr Vec2 LargestButton{140, 60};

// The names also decide what can be typed: an empty one hides its field, and an empty first one
// the whole input area. Event 7 thus gets one field, and an event without a case here none.
std::array<std::string, 2> ParamNames(int event) {
    if (event >= 1 && event <= 3) return {"Kayit (dk)", "Oyun (dk)"};
    if (event == 4) return {"Monument (dk)", "Kayit (dk)"};
    if (event == 5) return {"Sure (dk)", "Oran (%)"};
    if (event == 7) return {"Etkinlik No", ""};
    if (event == 9) return {"Savas No (1-6)", ""};
    if (event == 10) return {"Ayar No (0-4)", ""};
    return {};
}

std::string Describe(const GmPanelEvent& event) {
    // What the parameters mean depends on the event, so the cases must agree with the order of
    // names in ParamNames.
    const auto [p0, p1, p2] = event.P;
    if (event.Id >= 1 && event.Id <= 3) return fmt::format("Kayit {} dk, oyun {} dk", p0, p1);
    if (event.Id == 4) return fmt::format("Monument {} dk, kayit {} dk, farming {} dk", p0, p1, p2);
    if (event.Id == 5) return fmt::format("Sure {} dk, upgrade +%{}", p0, p1);
    if (event.Id == 9) return fmt::format("Savas bolgesi {}", p0);
    if (event.Id == 10) return fmt::format("Ayar {}", p0);
    return "";
}

Ref<Sprite> IconOf(const GmPanelRow& row) {
    constexpr int ofItem = 1, ofSkill = 2;
    if (row.IconType == ofItem) return ZoItemIcons::Get(row.Icon);
    // An unknown icon type, an unknown skill and a missing picture all end in null, which leaves
    // the row without an icon.
    const auto* skill = row.IconType == ofSkill ? ZoSkillCatalog::TryGet(row.Icon) : nullptr;
    const Ref<Texture> picture = skill ? ZoSkillIcons::Get(*skill) : nullptr;
    return picture ? Sprite::Whole(picture) : nullptr;
}

}  // namespace

UiRect* CopyButton(const LayoutView& view, const char* id, SceneObject& parent, const char* name,
                   std::function<void()> press) {
    auto* model = view.Get<Button>(id);
    // Callers must be ready for null: a layout without the model button gives no copy.
    if (!model) return nullptr;
    auto* face = model->Owner().Get<Image>();
    Button& copy = AddButton(parent, name, Place::TopLeft({0, 0}, model->Rectangle().Size()),
                             face ? face->Style() : ImageStyle(), std::move(press));
    ControlLook look = model->Look();
    // The copy is a plain button and not a tab, so it drops the sprite for the chosen state.
    if (auto* sprites = std::get_if<ControlSprites>(&look)) sprites->chosen = nullptr;
    copy.SetLook(look);
    auto* caption = model->Owner().GetBelow<Label>(Among::All);
    // Added even if the model has no caption, so that SetCaption finds a label to write to.
    AddLabel(copy, "Caption", Place::Fill(), "", caption ? caption->Style() : TextStyle());
    return &copy.Rectangle();
}

void SetCaption(const Component* button, const std::string& caption) {
    if (!button) return;
    // Writes the same text to each label below the button, and centres it on one line because
    // captions vary in length.
    for (Label* label : button->Owner().AllBelow<Label>(Among::All)) {
        label->SetText(caption);
        Restyle(label, [](TextStyle& style) {
            style.align = Corner::Center;
            style.wrap = false;
        });
    }
}

InputField& MakeField(SceneObject& node, const char* textName, const TextStyle& style,
                      const InputField::Settings& settings) {
    // The layout's own field and labels are switched off and not destroyed; the new field is laid
    // over the whole node.
    if (auto* own = node.Get<InputField>()) own->SetEnabled(false);
    for (Label* label : node.AllBelow<Label>(Among::All)) label->SetEnabled(false);
    return AddInputField(node, textName, Place::Fill(), {.color = {0, 0, 0, 0.55f}}, style, settings);
}

GmRow::GmRow(const LayoutView& panel, SceneObject& region, std::function<void()> press)
    : view_("UI/ZO/fh_re_achievemenu", region) {
    view_.Root().SetPlace(Place::TopLeft({0, 0}, view_.Root().Size()));
    // Parts of the achievement row that have no use here. str_Score and str_Content still lend
    // their rectangles further down.
    for (const char* id : {"btn_RewardItem", "btn_Complete", "btn_open", "btn_close", "Base_type_1",
                           "str_Content", "str_Score"})
        view_.Active(id, false);
    for (const char* id : {"str_Title", "str_RewardTitle"})
        Restyle(view_.Get<Label>(id), [](TextStyle& style) {
            style.align = Corner::Left;
            style.tags = true;
        });
    if (SceneObject* area = view_.Element("Area_Icon")) icon_ = &AddIcon(*area, "gm_icon");

    const LayoutPart inputs = view_.Part("Base_type_0");
    for (int i : {0, 1}) {
        inputs.Active("str_GraphImage_" + std::to_string(i), false);
        if (auto* text = inputs.Get<Label>("str_GraphValue_" + std::to_string(i)))
            in_[i] = &MakeField(text->Owner(), "value",
                                {.size = std::max(11.0f, text->Style().size), .wrap = false}, Number);
    }
    if (auto* rect = view_.Get<UiRect>("Base_type_0")) rect->SetPosition(rect->Position() + Vec2(0, 22));

    toggle_ = CopyButton(panel, "btn_Section_1", *view_.Object(), "gm_toggle", std::move(press));
    const Rect score = view_.RectOr("str_Score", {});
    // The rectangle's y counts downwards and the position's upwards, hence the sign: a score at
    // (500, 10) puts the button at (494, -22).
    if (toggle_) toggle_->SetPosition({score.x - 6, -score.y - 12});
    // The copy of a tab that is larger than a row has room for moves to the row's end.
    if (toggle_ && toggle_->Height() > LargestButton.y)
        toggle_->SetPlace(Place::At(Corner::TopRight, {-8, -9}, LargestButton));
    // Up to there the texts have room, the second one that of an achievement's condition.
    const float end = toggle_ ? view_.Root().AreaOf(*toggle_).x - view_.Root().Area().x - 8 : score.x;
    const Rect title = view_.RectOr("str_Title", {}),
               second = view_.RectOr("str_Content", view_.RectOr("str_RewardTitle", {}));
    if (auto* text = view_.Get<UiRect>("str_Title")) text->SetWidth(end - title.x);
    if (auto* text = view_.Get<UiRect>("str_RewardTitle"))
        text->SetPlace(Place::TopLeft(second.x, second.y, end - second.x, second.height));
    view_.Object()->GetOrAdd<Clip>();
    Hide();
}

void GmRow::Hide() { view_.Object()->SetActive(false); }

void GmRow::Stack(float& top, bool withInput) {
    // The taller height makes room for the input area. Rows of 82, 134 and 82 start at 0, 82 and
    // 216.
    const float height = withInput ? 134 : 82;
    view_.Object()->SetActive(true);
    view_.Active("Base_type_0", withInput);
    view_.Root().SetPosition({0, -top});
    view_.Root().SetHeight(height);
    top += height;
}

void GmRow::SetField(int field, const std::string& label, bool shown) {
    const LayoutPart inputs = view_.Part("Base_type_0");
    const std::string id = "str_name_" + std::to_string(field);
    inputs.Active(id, !label.empty());
    inputs.Text(id, label);
    // Label and field are switched separately: a server row without a help text still has its
    // field.
    if (in_[field]) in_[field]->Owner().SetActive(shown);
}

void GmRow::Show(const GmPanelRow& row, float& top) {
    data_ = row;
    // Event 0 is never listed, so the next event shown here counts as a new one and its fields are
    // filled afresh.
    id_ = 0;
    std::string sub = OwnMarks(row.Sub);
    // The content follows the subtitle in grey, with two spaces between them if there is a
    // subtitle.
    if (!row.Content.empty())
        sub += (sub.empty() ? "" : "  ") + ("<color=#cfcfcf>" + OwnMarks(row.Content) + "</color>");
    view_.Text("str_Title", OwnMarks(row.Title));
    view_.Text("str_RewardTitle", sub);
    // Keeps the lower 24 bits, the three colour channels.
    if (auto* label = view_.Get<Label>("str_RewardTitle")) label->SetColor(Rgb(row.SubColor & 0xFFFFFF));
    // The button is there only if a press would do something, that is open a screen or send an
    // action.
    if (toggle_) toggle_->Owner().SetActive(row.Action != 0 || row.Open != 0);
    SetCaption(toggle_.Get(), row.Button);
    ShowIcon(icon_.Get(), IconOf(row));
    SetField(0, row.Help, true);
    SetField(1, "", false);
    if (in_[0]) {
        in_[0]->SetSettings(Words);
        in_[0]->SetText(row.Default);
    }
    // An input without an action has nothing to be sent with, so its area stays closed.
    Stack(top, row.Input != 0 && row.Action != 0);
}

void GmRow::Show(const GmPanelEvent& event, float& top) {
    // Compares with the event shown before and stores the new id in one step. A server row in
    // between has set id_ to 0.
    const bool same = std::exchange(id_, event.Id) == event.Id;
    data_.reset();
    view_.Text("str_Title", OwnMarks(event.Name) + (event.Active ? "  <color=#40ff40>[ACIK]</color>"
                                                                 : "  <color=#ff6060>[KAPALI]</color>"));
    view_.Text("str_RewardTitle", Describe(event));
    if (auto* label = view_.Get<Label>("str_RewardTitle")) label->SetColor(Color(1));
    if (toggle_) toggle_->Owner().SetActive(true);
    SetCaption(toggle_.Get(), event.Active ? "KAPAT" : "AC");
    ShowIcon(icon_.Get(), nullptr);
    const auto names = ParamNames(event.Id);
    for (int i : {0, 1}) {
        SetField(i, names[i], !names[i].empty());
        // A refresh may come while someone is typing; the text of the same event is then left
        // alone. Another event in this row overwrites it.
        if (!in_[i] || (same && in_[i]->Editing())) continue;
        in_[i]->SetSettings(Number);
        in_[i]->SetText(std::to_string(event.P[i]));
    }
    Stack(top, !names[0].empty());
}

// Empty for event rows and for rows that take no input, even if the field still holds an older
// text.
std::string GmRow::Input() const { return data_ && data_->Input != 0 && in_[0] ? in_[0]->Text() : ""; }

std::uint16_t GmRow::Read(int field, std::uint16_t fallback) const {
    const auto typed =
        in_[field] && in_[field]->Owner().Active() ? ParseInteger(in_[field]->Text()) : std::nullopt;
    // Text that is no number, a negative one such as -5 and one beyond 65535 give the fallback, so
    // the cast can't wrap around.
    return typed && *typed >= 0 && *typed <= 0xFFFF ? std::uint16_t(*typed) : fallback;
}

}  // namespace ZoMobile
