/*
 * Fetches what a monster drops and keeps the player's list of items to leave lying. RequestMonster
 * asks the server, and the listener set in Bind passes the answer through TakeDrops into drops_,
 * which the view draws. Changes to the block list stay in draftBlocks_, marked by draftDirty_,
 * until SaveBlocks sends and stores them. A collection's rewards use the same drops_, and
 * collectionRewardMode_ then shuts off the editing. OnFrame must have restored the kept list
 * before PersistBlocks will write it.
 */
#include "windows/items/loot/drop_search.h"

#include <algorithm>

#include "base/letters.h"
#include "base/settings.h"
#include "catalogs/items/equipment_names.h"
#include "catalogs/npc_tables.h"
#include "engine/canvas/pointer.h"
#include "session/nearby/nearby.h"
#include "session/self/kept.h"
#include "session/self/self.h"

namespace ZoMobile {

static constexpr std::size_t MostBlocks = 300, MostMonsters = 300;

void ZoDropSearchWindow::Bind(TarrowOnlineSession& session) {
    // The next session may belong to another character, so OnFrame has to load the list again.
    restored_ = false;
    Listen(session.Loot().OnTargetDropList,
           [this](std::uint16_t prototype, const std::vector<TargetDropEntry>& entries) {
               // When two monsters are chosen in quick succession, the answer for the first is
               // dropped and cannot appear under the second one's name.
               if (collectionRewardMode_ || prototype != requestedProto_) return;
               TakeDrops(entries, "");
               if (drops_.empty()) Say("Drop bulunamadı.");
           });
    Listen(session.Loot().OnChestBlockReset, [this] { ReceiveReset(); });
}

// ---- Drops

void ZoDropSearchWindow::OpenForTarget(std::uint16_t prototype, const std::string& name) {
    if (prototype == 0) return;
    if (Visible()) RefreshSearch();
    if (Open()) RequestMonster(prototype, name);
}

void ZoDropSearchWindow::OpenCollectionRewards(const std::vector<TargetDropEntry>& rewards) {
    // Set before opening, because the window's scale depends on it.
    collectionRewardMode_ = true;
    requestedProto_ = 0;
    requestedName_ = "Collection Race · Random Rewards";
    TakeDrops(rewards, "Olası ödüller; tek tek eşya olasılıkları sunucudan gönderilmiyor.");
    Open();
}

void ZoDropSearchWindow::RequestMonster(std::uint16_t prototype, const std::string& name) {
    const bool rescale = std::exchange(collectionRewardMode_, false);
    requestedProto_ = prototype;
    requestedName_ = name;
    const bool sent = Session() && Session()->Loot().RequestTargetDrops(prototype);
    // Empties the list at once, so the former monster's drops do not stand under the new name
    // while the answer is on its way.
    TakeDrops({}, sent ? "Drop listesi yükleniyor..." : "Sunucuya bağlanılamadı.");
    // Coming from the rewards, the window is opened again to be fitted at the larger scale.
    if (rescale) Open();
}

void ZoDropSearchWindow::TakeDrops(const std::vector<TargetDropEntry>& entries, const char* status) {
    drops_ = entries;
    // Entries without an item would leave holes in the pages.
    std::erase_if(drops_, [](const TargetDropEntry& entry) { return entry.ItemId == 0; });
    dropPage_ = 0;
    Say(status);
}

std::vector<std::pair<std::uint16_t, std::string>> ZoDropSearchWindow::FindMonsters(
    std::string_view query) const {
    constexpr std::uint8_t Monster = 1;
    std::vector<std::pair<std::uint16_t, std::string>> found;
    if (!query.empty()) {
        // The id is checked before it is narrowed to 16 bits, and the limit keeps a short query
        // from building thousands of rows.
        for (const auto& [id, name] : ZoNpcNameTable::Entries())
            if (found.size() < MostMonsters && id >= 1 && id <= 0xFFFF && ContainsPlainly(name, query))
                found.emplace_back(id, name);
    } else if (Session()) {
        // Many of one kind may stand nearby, but each kind gets one row.
        std::set<int> listed;
        for (const auto& [id, npc] : Session()->Nearby().NearbyNpcs()) {
            if (npc.Kind != Monster || npc.ProtoId < 1 || !listed.insert(npc.ProtoId).second) continue;
            // The server names few of them.
            const std::string* known = npc.Name.empty() ? ZoNpcNameTable::Find(npc.ProtoId, true) : nullptr;
            found.emplace_back(npc.ProtoId, known ? *known : npc.Name);
        }
    }
    return found;
}

// ---- What is left lying

void ZoDropSearchWindow::ToggleBlockFromDrop(std::size_t slot) {
    // Pages count from zero: slot 3 on page 2 is entry 2 * 25 + 3 = 53.
    const std::size_t index = std::size_t(dropPage_) * DropsAPage + slot;
    if (index >= drops_.size()) return;
    const std::uint32_t item = drops_[index].ItemId;
    if (collectionRewardMode_) return Say(EquipmentNameCatalog::NameOf(item));
    if (item == GoldItemId || std::ranges::count(draftBlocks_, item) > 0) return;
    if (draftBlocks_.size() >= MostBlocks) return Say("En fazla 300 item bloklanabilir.");
    // Turns to the page where the new item will land. With 10 items already there, 10 / 10 gives
    // page 1, the second one.
    blockPage_ = static_cast<int>(draftBlocks_.size() / BlocksAPage);
    draftBlocks_.push_back(item);
    draftDirty_ = true;
    Draw();
}

void ZoDropSearchWindow::RemoveBlockFromSlot(std::size_t slot) {
    CanvasInput::HearOnce();
    const std::size_t index = std::size_t(blockPage_) * BlocksAPage + slot;
    if (collectionRewardMode_ || index >= draftBlocks_.size()) return;
    draftBlocks_.erase(draftBlocks_.begin() + std::ptrdiff_t(index));
    draftDirty_ = true;
    Draw();
}

void ZoDropSearchWindow::SaveBlocks() {
    if (collectionRewardMode_ || !draftDirty_) return;
    // On failure the draft stays dirty, so saving can be tried again.
    if (!Session() || !Session()->Loot().SaveBlockedDrops(draftBlocks_))
        return Say("Blok listesi sunucuya gönderilemedi.");
    draftDirty_ = false;
    PersistBlocks();
    Say("Blok listesi kaydedildi.");
}

void ZoDropSearchWindow::ResetBlocks() {
    if (collectionRewardMode_) return;
    // This only asks. The draft is cleared in ReceiveReset, when the server confirms.
    const bool sent = Session() && Session()->Loot().ResetBlockedDrops();
    Say(sent ? "Sunucudan sıfırlama bekleniyor..." : "Liste sıfırlanamadı.");
}

void ZoDropSearchWindow::ReceiveReset() {
    draftBlocks_.clear();
    draftDirty_ = false;
    PersistBlocks();
    Say("Blok listesi temizlendi.");
}

void ZoDropSearchWindow::PersistBlocks() const {
    // Before the restore the draft is not yet this character's list, and writing it would replace
    // the kept one.
    if (restored_) KeepItems(Kept::SkippedLoot, Session()->Self().SelfInfo().Name, draftBlocks_);
}

void ZoDropSearchWindow::OnFrame() {
    // The list is kept under the character's name, so this waits until the name is known.
    if (restored_ || collectionRewardMode_ || !Session() || Session()->Stage() != SessionStage::InWorld ||
        !Session()->Self().HasSelfInfo())
        return;
    restored_ = true;
    const std::string& name = Session()->Self().SelfInfo().Name;
    draftBlocks_ = KeptItems(Kept::SkippedLoot, name);
    draftDirty_ = false;
    Draw();
    // A kept list is sent even when it is empty. A character with nothing kept sends nothing, so
    // no empty list goes out in its name.
    if (Settings::Has(KeptUnder(Kept::SkippedLoot, name))) Session()->Loot().SaveBlockedDrops(draftBlocks_);
}

}  // namespace ZoMobile
