#pragma once

#include <array>
#include <functional>
#include <memory>
#include <optional>

#include "ui/layout/layout_view.h"
#include "windows/party/party_shapes.h"

namespace ZoMobile {

struct PartyMemberInfo;

/// How the party looks: a header, a row for each member, a status line and the member menu. It is drawn by
/// code, once; only the bars' pictures and the menu come from the layout.
class PartyBar {
public:
    static constexpr int Rows = 8;
    struct Actions {
        std::function<void()> board, gear, cross, chief, out, besideMenu;
        std::function<void(int row)> tap, longPress;
    };

    PartyBar(const ZoUif::Node& layout, Canvas& canvas, const Actions& actions);
    ~PartyBar();

    SceneObject& Object() const { return panel_->Owner(); }
    /// Whenever the screen has another size.
    void Fit();
    /// Null hides the row.
    void Show(int row, const PartyMemberInfo* member, bool hpText);
    void Choose(int row, bool chosen) const { rows_[row].choice->Owner().SetActive(chosen); }
    /// An empty one hides the line.
    void Status(const std::string& text) const;
    /// False when the layout has none.
    bool OpenMenu(int row);
    void CloseMenu();

    // For the voice controls; rectangles are in the bar's own units.
    Canvas& InCanvas() const { return *canvas_; }
    const Ref<Font>& TextFont() const { return font_; }
    float Scale() const { return scale_; }
    UiRect& RowRoot(int row) const { return *rows_[row].root; }
    Place At(Rect rect) const;
    Image& Box(Parent parent, std::string name, Rect rect, const ImageStyle& style) const;
    /// Returns its icon.
    Image& HeaderButton(std::string name, float x, PartyShape icon, std::function<void()> action) const;

private:
    struct Row {
        Ref<UiRect> root;
        Ref<Label> name, jobName, hpText;
        Ref<Image> hp, mp, leader, jobIcon, rank, badge, choice;
        std::array<Ref<Image>, 4> statusHp;
        std::optional<int> shownClass, shownRank;
    };

    Label& MakeText(Parent parent, std::string name, Rect rect, std::string text, TextStyle style,
                    float outline = 0) const;
    Image& Bar(Parent row, const std::string& name, const ZoUif::Node* progress, Rect rect, Color fill) const;
    void BuildHeader(const Actions& actions);
    void BuildRow(int index, const ZoUif::Node* bars, const Actions& actions);
    void BuildMenu(const ZoUif::Node& source, const Actions& actions);

    Ref<Canvas> canvas_;
    Ref<UiRect> panel_;
    Ref<Image> header_;
    Ref<Font> font_;
    float scale_ = 1;
    Vec2 canvasSize_{0};
    std::array<Row, Rows> rows_;
    Ref<Label> status_;
    Ref<SceneObject> blocker_;
    std::unique_ptr<LayoutView> menu_;
};

}  // namespace ZoMobile
