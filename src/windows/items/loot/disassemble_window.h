#pragma once

#include <array>
#include <map>
#include <optional>
#include <random>

#include "session/merchants/upgrades.h"
#include "session/owed_answers.h"
#include "ui/window.h"

namespace ZoMobile {

struct ZoItemSlot;

/// Breaks a weapon or a piece of armour into other items, at the NPC who offers that.
class ZoDisassembleWindow final : public ZoWindow {
public:
    /// Why the item cannot be put in; null when it can.
    static const char* Refusal(const ZoItemSlot& item);

    ZoDisassembleWindow();
    void OnFrame() override;

private:
    using Got = UpgradesFamily::DisassembleGot;
    enum class State { Idle, Spinning, Results };
    static constexpr std::size_t BagPlaces = 28, Results = 9;
    struct Placed {
        int position;
        std::uint32_t id;
        friend bool operator==(const Placed&, const Placed&) = default;
    };

    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override { Close(); }
    void Build(LayoutView& view) override;
    void OnClosed() override { Reset(); }
    void Put(int position);
    void StartSpinning();
    void Stop();
    void Result(std::uint16_t code, const std::vector<Got>& got);
    void InventoryChanged();
    void GiveUp();
    void Leave();
    void Reset();
    bool NpcNear() const;
    bool StillInBag() const;
    const ZoItemSlot& Bag(int position) const;
    void Spin();
    void Refresh();
    void DrawResults();

    std::uint16_t npcId_ = 0;
    State state_ = State::Idle;
    std::optional<Placed> placed_;
    OwedAnswers<Placed> requests_;
    std::optional<float> waitUntil_;
    float nextSpin_ = 0;
    std::string text_;
    std::vector<Got> got_;
    /// What has come into each place of the bag, and is shown there only once the player has taken it.
    std::map<int, int> hold_;
    std::vector<std::uint32_t> pool_;
    std::array<std::uint32_t, Results> spin_{};
    std::minstd_rand random_;

    std::array<Ref<Image>, BagPlaces> bagIcons_;
    std::array<Ref<Image>, Results> resultIcons_;
    Ref<Image> crashIcon_;
};

}  // namespace ZoMobile
