/*
 * Runs the quest windows on a test HUD: parts are built, fed packets, and clicked and read by
 * name. The lazy tables are reset before and after a test, so that rows delivered in one cannot
 * reach the next.
 */
#pragma once

#include "catalogs/lazy_table.h"
#include "tests/hud/hud_rig.h"

namespace ZoMobile {

struct QuestsTest : HudTest {
    QuestsTest() { LazyTables::ResetAll(); }
    ~QuestsTest() override { LazyTables::ResetAll(); }
    template <class... Parts>
    void With() {
        (HudParts::Current<Parts>(), ...);
        Frames(2);
        // Empties the log of sent packets, so that a test sees just what it caused itself.
        rig.Sent();
    }
    bool Seen(std::string_view name) const { return canvas->Owner().FindBelow(name, Among::Active); }
    void Click(std::string_view name) { Named(name).Get<Button>()->Click(); }
    /// Tables of an operator's own, in place of ours.
    void Deliver(const std::string& table, std::string_view rows) {
        Files::Replace(rig.folder.Path() / "UI/ZO" / (table + ".txt"), rows);
        AssetStore::Reset();
        AssetStore::Mount(Tests::Assets());
        AssetStore::Mount(rig.folder.Path());
    }
    void Enter(u16 zone) { rig.Receive(WizZoneChange, u8(3), zone, u16(100), u16(100), i16(0)); }
};

}  // namespace ZoMobile
