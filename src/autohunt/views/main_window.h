#pragma once

#include "autohunt/views/parts.h"
#include "ui/layout/uif.h"

namespace ZoMobile {

/// Where the player says how to hunt: two pages, built by code over a picture each. It is drawn anew after
/// every edit, so it always shows the settings as they are.
class GenieMainWindow {
public:
    /// At first it stands beside the quick bar, which is so wide.
    GenieMainWindow(ZoGenieWindow& genie, Canvas& canvas, const ZoUif::Node& layout, float quickWidth);

    GenieFrame& Frame() { return frame_; }
    bool Visible() const { return frame_.Rectangle() && frame_.Rectangle()->Owner().Active(); }
    void Show(bool shown);
    /// Nothing while it is hidden.
    void Draw();
    /// The status line alone, so that news take nothing from under a finger.
    void ShowStatus();

private:
    // Areas are in pixels of the page's picture.
    Image& Img(std::string name, const Rect& area, const ImageStyle& style);
    Image& Art(std::string name, const Rect& area, const char* art);
    Label& Text(std::string name, std::string text, const Rect& area, TextStyle style);
    void Hit(std::string name, const Rect& area, std::function<void()> action);
    /// The same for an edit, which is then saved and shown.
    void Edit(std::string name, const Rect& area, std::function<void()> edit);

    void DrawGnyMain();
    void DrawHeadings();
    void SkillSlot(int slot, const Rect& area, bool disabled);
    void SwitchPair(const std::string& name, int column, float y, bool on, std::function<void(bool)> write);
    void Toggle(const std::string& name, int column, float y, std::string_view id);
    void CheckBox(std::string_view id, const Rect& tick, const Rect& area);
    void PotSlider(const std::string& kind, float valueY, float trackY, int& rate);
    void CodeField();
    void MonsterList();

    void DrawGnyMisc();
    void Head(const std::string& title, int column, float y);
    struct Steps {
        int step, least, most;
        bool previews;
    };
    void MiscStepper(const std::string& title, int column, int& value, const char* unit, Steps steps);

    ZoGenieWindow& genie_;
    GenieFrame frame_;
    float scale_ = 1;
    bool misc_ = false;  ///< the second page
    int selectedFilter_ = -1;
    Ref<Label> status_;
    Ref<InputField> code_;
};

}  // namespace ZoMobile
