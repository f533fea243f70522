/*
 * Holds the perk list with its points and offers the requests that spend or take back points. The
 * values are filled by HandlePerks, and OnPerksChanged tells when to read them again.
 */
#pragma once

#include <string>
#include <vector>

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

struct PerkEntry {
    std::uint32_t Index = 0;
    bool Enabled = false;                   ///< can be raised
    std::uint16_t Amount = 0, Maximum = 0;  ///< bonus a point, and most points
    std::string Description;
    bool Percentage = false;
    // Not part of a perk's own record; it comes from the level table behind the list.
    std::uint16_t Allocated = 0;
};

/// Perks, and the points that raise them.
class PerksFamily {
public:
    explicit PerksFamily(SessionLink& link) : link_(link) {}

    // A new list replaces the entries, so keep no pointer to one.
    const std::vector<PerkEntry>& Perks() const { return perks_; }
    std::uint16_t RemainingPerkPoints() const { return remainingPoints_; }
    std::uint32_t PerkResetCoins() const { return resetCoins_; }

    bool RequestPerkPoint(std::uint32_t perkIndex);
    bool RequestPerkReset();
    // Raises no event.
    void Forget();

    void HandlePerks(ZoByteBuffer& in);

    Event<> OnPerksChanged;

private:
    void Read(ZoByteBuffer& in);
    void ReadList(ZoByteBuffer& in);
    void ReadRaise(ZoByteBuffer& in);
    void Say(const char* text) const;

    SessionLink& link_;
    std::vector<PerkEntry> perks_;
    std::uint16_t remainingPoints_ = 0;
    std::uint32_t resetCoins_ = 0;
};

}  // namespace ZoMobile
