/*
 * Declares a voice panel that is its own object on the canvas, made through Create and then shown
 * and hidden by Toggle and Close. It keeps no session, but asks the given source at each redraw,
 * and it hears of voice changes through one subscription to the manager.
 */
#pragma once

#include <array>

#include "engine/canvas/elements.h"

namespace ZoMobile {

class PartyVoiceManager;
class TarrowOnlineSession;
struct PartyMemberInfo;

/// The small panel beside the party bar: how voice stands, its switches, and each member's mute and volume.
class PartyVoiceUI final : public Component {
public:
    using SessionSource = std::function<Ref<TarrowOnlineSession>()>;

    /// Hidden.
    static PartyVoiceUI& Create(Canvas& canvas, Ref<Font> font, float scale, SessionSource session);
    // Closes the panel if it is shown, otherwise opens it next to the given rectangle.
    void Toggle(const UiRect& beside);
    void Close() { Owner().SetActive(false); }

    void OnFrame() override;

private:
    // The rows are built once, for this many.
    static constexpr int MaxMembers = 8;
    /// A switch or a chip.
    struct Pill {
        Ref<Image> back;
        Ref<Label> label;
    };
    struct Level {
        Ref<Slider> slider;
        Ref<Label> value;
    };
    struct MemberRow {
        Ref<SceneObject> Root;
        Ref<Label> Name, State;
        Ref<Image> Dot;
        Pill Mute;
        Ref<Slider> Volume;
        // Whose row it is now, by name; empty while the row is unused.
        std::string Member;
    };

    Place At(Rect rect) const;
    Label& Text(Parent parent, std::string name, Rect rect, std::string text, TextStyle style) const;
    Pill MakePill(Parent parent, std::string name, std::string labelName, Rect rect, float size,
                  std::function<void()> action) const;
    Pill Switch(const std::string& title, float y, void (*action)(PartyVoiceManager&));
    Pill Chip(const std::string& title, int column, bool (*stored)(), void (*store)(bool));
    Slider& MakeSlider(Parent parent, std::string name, Vec2 at, float width,
                       std::function<void(int)> changed) const;
    Level MakeLevel(const std::string& name, std::string caption, float y, void (*store)(int));
    void Build();
    void BuildMember(int index);

    void Bind(PartyVoiceManager* manager);
    void Refresh();
    void ShowMember(MemberRow& row, const PartyMemberInfo& member, bool bound, bool micMuted) const;
    static void Paint(const Pill& pill, bool on, const char* onText = nullptr, const char* offText = nullptr);
    void KeepOnCanvas() const;

    Ref<Canvas> canvas_;
    // tail_ holds what lies below the member rows and moves with their number.
    Ref<UiRect> root_, tail_;
    Ref<Font> font_;
    // unit_ is the canvas length of one panel unit, fixed in Create; next_ is when the next timed
    // redraw is due.
    float unit_ = 1, next_ = 0;
    SessionSource session_;
    Ref<PartyVoiceManager> manager_;
    Subscription changed_;
    Ref<Image> statusDot_;
    Ref<Label> statusText_;
    Pill enabled_, mic_, speaker_, noise_, echo_, gain_;
    Level output_, input_;
    std::array<MemberRow, MaxMembers> members_;
    bool dirty_ = true;
    // Starts at -1, which no count equals, so the first refresh lays the panel out even for 0
    // members.
    int shownMembers_ = -1;
};

}  // namespace ZoMobile
