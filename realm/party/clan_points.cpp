/*
 * Moves loyalty points from members into the fund of their clan and keeps count of who gave what.
 * Hear does all the work on clan records owned by the Clans feature, which listens to the same
 * message. It returns true only for requests it has dealt with, and false for other requests or a
 * hero without a clan.
 */
#include "realm/party/clans.h"
#include "session/party/clan_sub.h"

namespace ZoMobile::Realm {

namespace {

/// National points that members give to their clan.
class ClanPoints final : public Feature {
public:
    explicit ClanPoints(GameWorld& world) : Feature(world) { On(WizTarrowsProcess, &ClanPoints::Hear); }

private:
    bool Hear(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 Done = 1;
        constexpr u32 Kept = 1000;
        Clans::Clan* clan = world_.Get<Clans>().Of(hero);
        if (!clan) return false;
        switch (const u8 sub = in.ReadUInt8()) {
            case ClanSub::NpInfo:
                hero.Say(WizTarrowsProcess, sub, Done, hero.loyalty, clan->fund);
                return true;
            case ClanSub::PointMethod:
                // A choice of 0 only asks. Others are stored one lower, so 2 becomes 1, and only
                // the chief's is taken; everybody gets the method now in force.
                if (const u8 choice = in.ReadUInt8(); choice != 0 && world_.Get<Clans>().Leads(hero))
                    clan->pointMethod = choice - 1;
                hero.Say(WizTarrowsProcess, sub, Done, clan->pointMethod);
                return true;
            case ClanSub::Donate:
                // The giver must keep 1000: with 1500 points, 500 can go but 501 cannot. The sum
                // is made in u64 so that a huge amount cannot wrap and pass. A refusal sends
                // nothing.
                if (const u32 amount = in.ReadUInt32(); u64(amount) + Kept <= hero.loyalty) {
                    hero.loyalty -= amount;
                    clan->fund += amount;
                    // Gifts add up by name, starting from 0 for a new giver.
                    clan->donations[hero.name] += amount;
                    hero.Say(WizLoyaltyChange, Done, hero.loyalty, hero.monthlyLoyalty);
                }
                return true;
            case ClanSub::DonationList: {
                auto out = ZoByteBuffer::Of(sub, u8(clan->donations.size()));
                for (const auto& [name, points] : clan->donations)
                    out.Append(ZoByteBuffer::Of(LatinText{name}, points).View());
                hero.SayPayload(WizTarrowsProcess, out);
                return true;
            }
        }
        return false;
    }
};

}  // namespace

void AddClanPoints(GameWorld& world) { world.Install<ClanPoints>(); }

}  // namespace ZoMobile::Realm
