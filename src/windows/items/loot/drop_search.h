#pragma once

#include <array>
#include <memory>

#include "session/items/loot.h"
#include "ui/window.h"

namespace ZoMobile {

/// What a monster can drop, and the items that looting shall leave lying. Another one of its kind shows the
/// rewards of a collection race.
class ZoDropSearchWindow final : public ZoWindow {
public:
    ZoDropSearchWindow();

    void OpenForTarget(std::uint16_t prototype, const std::string& name);
    /// Without chances, and without the list of blocked items.
    void OpenCollectionRewards(const std::vector<TargetDropEntry>& rewards);

    void OnFrame() override;

private:
    static constexpr std::size_t DropsAPage = 25, BlocksAPage = 10;

    // What it knows; drop_search.cpp.
    void Bind(TarrowOnlineSession& session) override;
    void RequestMonster(std::uint16_t prototype, const std::string& name);
    void TakeDrops(const std::vector<TargetDropEntry>& entries, const char* status);
    void ToggleBlockFromDrop(std::size_t slot);
    void RemoveBlockFromSlot(std::size_t slot);
    void SaveBlocks();
    void ResetBlocks();
    void ReceiveReset();
    void PersistBlocks() const;
    std::vector<std::pair<std::uint16_t, std::string>> FindMonsters(std::string_view query) const;

    // How it is shown; drop_search_view.cpp.
    void Build(LayoutView& frame) override;
    void BuildSearch(const ZoUif::Node& layout);
    void OnOpened() override;
    void RefreshSearch();
    void Say(std::string status);
    void Draw();

    std::vector<TargetDropEntry> drops_;
    std::vector<std::uint32_t> draftBlocks_;
    std::uint16_t requestedProto_ = 0;
    std::string requestedName_, status_, searched_;
    int dropPage_ = 0, blockPage_ = 0;
    bool draftDirty_ = false, collectionRewardMode_ = false, restored_ = false;

    std::unique_ptr<LayoutView> view_;
    std::array<Ref<Image>, DropsAPage> dropSlots_;
    std::array<Ref<Label>, DropsAPage> percentages_;
    std::array<Ref<Image>, BlocksAPage> blockSlots_;
    Ref<Label> statusText_;
    Ref<InputField> searchInput_;
    Ref<ScrollView> monsters_;
};

}  // namespace ZoMobile
