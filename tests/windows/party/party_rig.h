#pragma once

#include "base/settings.h"
#include "tests/hud/hud_rig.h"
#include "windows/character/character_window.h"
#include "windows/social/social_window.h"

namespace ZoMobile {

/// "Selvora", user 321 of clan 77, with seven free points and 5000 national points.
struct PartyWindowsTest : HudTest {
    PartyWindowsTest() {
        Settings::Reset();
        self.ClanId = 77, self.ClanName = "Varnholt";
        self.BonusPoints = 7, self.Strength = 250;
        Enter();
        Part<ZoSocialWindow>();
        Part<ZoCharacterStateWindow>();
    }
    /// On the HUD, and bound to the session.
    template <class T>
    T& Part() {
        T& part = *HudParts::Current<T>();
        Frames(2);
        rig.Sent();
        return part;
    }
    void Click(std::string_view name) { Named(name).Get<Button>()->Click(); }
    void Write(std::string_view field, std::string_view text) {
        Named(field).Get<InputField>()->SetText(text);
    }
    /// Whether some text on the screen has these words.
    bool Says(std::string_view words) const {
        return std::ranges::any_of(canvas->Owner().AllBelow<Label>(), [&](const Label* label) {
            return label->Text().find(words) != std::string::npos;
        });
    }

    void Joins(u16 id, const std::string& name, bool leader = false) {
        rig.Receive(WizParty, u8(3), id, u8(leader ? 100 : 1), GameText{name}, u16(900), u16(450), u8(60),
                    u16(105), u16(100), u16(100), u8(1));
    }
    /// She is the chief, unless she has another duty; the others are "Uye1" and so on.
    void Roster(u16 count, u8 ownDuty = 1) {
        auto out = ZoByteBuffer::Of(u8(13), u8(1), u16(0), u16(2), u16(100), GameText{"<b>Duyuru"}, count);
        for (int i = 0; i < count; ++i)
            out.Append(ZoByteBuffer::Of(LatinText{i ? "Uye" + std::to_string(i) : "Selvora"},
                                        u8(i ? 5 : ownDuty), u8(0), u8(60), u16(214), true, GameText{"eski"},
                                        u32(0))
                           .View());
        rig.Receive(WizTarrowsProcess, out.View());
    }
    /// All in the first tab, and each with title 1; the first is done, and worn.
    void Achievements(u16 count) {
        for (u16 id = 1; id <= count; ++id)
            rig.Receive(WizAchieve, u8(64), u8(1), id == count, u16(1), id, u8(1), u8(0), u16(1), u16(10),
                        u32(0), u32(0), u16(0), u32(5), u32(0), GameText{"Av " + std::to_string(id)},
                        GameText{"Avlan"});
        rig.Receive(WizAchieve, u8(64), u8(2), true, u16(1), u16(1), GameText{"Usta"}, ByteSpan(Bytes(18)));
        rig.Receive(WizAchieve, u8(65), u16(1), u16(1), u32(0), u16(1), u16(1), u8(4), u64(0));
    }
};

}  // namespace ZoMobile
