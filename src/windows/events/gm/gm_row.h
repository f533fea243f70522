#pragma once

#include <array>
#include <memory>
#include <optional>

#include "session/events/gm_panel.h"
#include "ui/layout/layout_view.h"

namespace ZoMobile {

/// A copy of one of the panel's buttons, with another action. Null where the layout has no such button.
UiRect* CopyButton(const LayoutView& view, const char* id, SceneObject& parent, const char* name,
                   std::function<void()> press);
/// All texts of a button.
void SetCaption(const Component* button, const std::string& caption);
/// Makes a node of a layout a text field.
InputField& MakeField(SceneObject& node, const char* textName, const TextStyle& style,
                      const InputField::Settings& settings);

/// One row of the game master's panel: a row of a page that the server sent, or one of its events.
class GmRow {
public:
    /// Throws DataError without its layout.
    GmRow(const LayoutView& panel, SceneObject& region, std::function<void()> press);

    void Hide();
    // Both stand at `top`, and move that on by their height.
    void Show(const GmPanelRow& row, float& top);
    void Show(const GmPanelEvent& event, float& top);

    /// None on the events screen.
    const std::optional<GmPanelRow>& Data() const { return data_; }
    std::uint8_t EventId() const { return id_; }
    std::string Input() const;
    std::uint16_t Read(int field, std::uint16_t fallback) const;

private:
    void Stack(float& top, bool withInput);
    void SetField(int field, const std::string& label, bool shown);

    LayoutView view_;
    std::array<Ref<InputField>, 2> in_;
    Ref<UiRect> toggle_;
    Ref<Image> icon_;
    std::optional<GmPanelRow> data_;
    std::uint8_t id_ = 0;
};

}  // namespace ZoMobile
