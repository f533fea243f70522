/*
 * Reads the tables that place weapon models and answers lookups by a model's stem or by race. Each
 * table is read when first needed and then shared by all callers; rows that do not parse are
 * passed over. Pointers returned from a table point into it, so they must not be kept across its
 * reload. For the panel, an entry is also put onto the plug and mesh here.
 */
#include "character/legacy/weapons/plug_tables.h"

#include <limits>
#include <set>

#include "base/log.h"
#include "catalogs/lazy_table.h"
#include "catalogs/table_rows.h"
#include "character/legacy/weapons/attachment_manager.h"

namespace ZoMobile {

namespace {

using namespace Legacy;
using Tables = WeaponPlugTables;

// Makes a missing table look like an empty one; readers that warn about a missing one call
// ReadTable themselves.
std::vector<TableRow> RowsOf(std::string_view path) {
    return ReadTable(path).value_or(std::vector<TableRow>());
}

/// Position, rotation and scale, from that field on.
std::optional<Tables::Placement> PlacementAt(const TableRow& row, std::size_t first) {
    // Ten fields in a row: three of position, four of rotation, three of scale. From field 2 they
    // reach to field 11, and one that fails to parse voids the whole placement.
    const auto position = row.TryDecimals<3>(first), scale = row.TryDecimals<3>(first + 7);
    const auto rotation = row.TryDecimals<4>(first + 3);
    if (!position || !rotation || !scale) return std::nullopt;
    return Tables::Placement{*position, TurnOf(*rotation), *scale};
}

struct ClientTables {
    ByStem<Tables::ClientPlug> plugs;
    std::map<std::uint8_t, float> heights;
};

LazyTable<ClientTables> client{[] {
    ClientTables tables;
    const auto rows = ReadTable("ZoWeaponPlugs");
    if (!rows) Log::Warn("ZOMOBILE_WEAPON: ZoWeaponPlugs table missing");
    for (const TableRow& row : rows.value_or(std::vector<TableRow>())) {
        // The word in the first field tells a height from a plug, so no model here can have the
        // stem "race". A race row that fails to parse is dropped, not tried as a plug.
        if (row.Text(0) == "race") {
            const auto race = row.TryNumber<std::uint8_t>(1);
            if (const auto height = row.TryDecimals<1>(3); race && height) tables.heights[*race] = height->x;
        } else if (const auto placement = PlacementAt(row, 2); placement && row.Size() >= 13) {
            // Field 12 is a flag and must be there; field 13 may be left out and then reads "raw".
            tables.plugs.Put(row.Text(0), {*placement, row.Text(12) == "1",
                                           std::string(row.Size() > 13 ? row.Text(13) : "raw")});
        }
    }
    return tables;
}};

LazyTable<ByStem<bool>> standardBasis{[] {
    ByStem<bool> table;
    // Rows with another word are left out, so that a lookup can tell "not stated" from "native".
    for (const TableRow& row : RowsOf("ZoWeaponBasis"))
        if (row.Size() == 2 && IsAmong(row.Text(1), {"standard", "native"}))
            table.Put(row.Text(0), row.Text(1) == "standard");
    return table;
}};

LazyTable<ByStem<Tables::Placement>> placements{[] {
    ByStem<Tables::Placement> table;
    for (const TableRow& row : RowsOf("ZoWeaponPlacements"))
        if (const auto placement = PlacementAt(row, 1); placement && row.Size() == 11)
            table.Put(row.Text(0), *placement);
    return table;
}};

LazyTable<std::set<std::string>> missingPlacementsLogged;
// Has no reader of its own: Load fills it, and empty means not loaded yet.
LazyTable<std::optional<ByStem<ZoPanelWeaponPlugData::Entry>>> panel;

}  // namespace

const Tables::ClientPlug* Tables::TryGetClientPlug(std::string_view stem) { return client->plugs.Find(stem); }
// Reaching into the table is what makes it load.
void Tables::LoadClientPlugs() { *client; }

void Tables::ReloadClientPlugs() {
    client.Reset();
    LoadClientPlugs();
}

float Tables::HeightOfRace(std::uint8_t race) {
    const auto found = client->heights.find(race);
    // Both limits are excluded: 2.1 is taken as it stands, while 0 or 180 falls back to the usual
    // 1.8.
    const bool sound = found != client->heights.end() && found->second > 0.3f && found->second < 4;
    return sound ? found->second : ZoTesselPlugSet::UsualHeight;
}

Vec3 Tables::DiagRawPlugScale(std::string_view stem) {
    const ClientPlug* plug = TryGetClientPlug(stem);
    // NaN marks an unknown stem. It never equals itself, so a caller must test for it with isnan,
    // not by comparison.
    return plug ? plug->Scale : Vec3(std::numeric_limits<float>::quiet_NaN());
}

std::optional<bool> Tables::TryGetStandardPanelBasis(std::string_view stem) {
    const bool* standard = standardBasis->Find(stem);
    return standard ? std::optional(*standard) : std::nullopt;
}

// Only drops the table; unlike the client plugs, it is read again at the next lookup.
void Tables::ReloadWeaponBasis() { standardBasis.Reset(); }
const Tables::Placement* Tables::TryGetPlacement(std::string_view stem) { return placements->Find(stem); }
bool Tables::FirstMissOf(std::string_view stem) {
    // Lower case makes two spellings of a stem count as one miss, and insert reports true only for
    // the first.
    return missingPlacementsLogged->insert(LowerInvariant(stem)).second;
}

// ---- The panel's

const ZoPanelWeaponPlugData::Entry* ZoPanelWeaponPlugData::TryGet(std::string_view stem) {
    Load();
    return *panel ? (*panel)->Find(stem) : nullptr;
}

void ZoPanelWeaponPlugData::Load() {
    // A missing table leaves this empty, so a later lookup tries again. A table without one good
    // row counts as loaded.
    if (*panel) return;
    const auto rows = ReadTable("ZoPanelWeaponPlugs");
    if (!rows)
        return Log::Warn(
            "ZO_PANEL_PLUG: missing Resources/ZoPanelWeaponPlugs.txt — Vantor import / meta gerekli");
    auto& table = panel->emplace();
    for (const TableRow& row : *rows) {
        const auto joint = row.TryNumber<int>(1);
        auto placement = PlacementAt(row, 2);
        if (row.Size() < 14 || !joint || !placement) continue;
        placement->Rotation = UnitTurn(placement->Rotation);
        table.Put(row.Text(0),
                  {*placement, *joint, row.Text(13) == "1" || SameIgnoringCase(row.Text(13), "true")});
    }
    Log::Info("ZO_PANEL_PLUG: loaded {} stems", table.Size());
}

void ZoPanelWeaponPlugData::Reload() {
    panel.Reset();
    Load();
}

void ZoPanelWeaponPlugData::ApplyTo(SceneObject* plug, SceneObject* mesh, const Entry& entry,
                                    bool meshMirrorX, std::string_view stem) {
    WeaponAttachmentManager::ApplyPanelRangedPlug(plug, mesh, entry.Position, entry.Rotation, entry.Scale,
                                                  meshMirrorX);
    // Without a plug the call above has changed nothing, so the mesh must be left alone too.
    if (!plug || !mesh) return;
    const auto standard = stem.empty() ? std::nullopt : Tables::TryGetWeaponBasisStandard(stem);
    // Has to come after the call above, whose mesh basis it replaces, mirroring included. What the
    // basis table says of the stem outweighs the entry's own flag, which counts only when the
    // table is silent.
    if (standard ? !*standard : entry.NativeCharacter) Place(*mesh, Vec3(0), HalfTurn, Vec3(1));
}

}  // namespace ZoMobile
