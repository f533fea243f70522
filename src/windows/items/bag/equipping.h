#pragma once

#include <cstdint>
#include <string>

namespace ZoMobile {

class TarrowOnlineSession;
struct SelfPlayerInfo;

// Putting on what lies in the bag. The answer is why it could not be asked for; empty when it was.

/// Into the first free place that takes it, else in exchange for what is in the first such place.
std::string EquipBagPos(TarrowOnlineSession& session, std::uint32_t itemId, int bagPosition);
/// The first item with that id.
std::string EquipFromBag(TarrowOnlineSession* session, std::uint32_t itemId);
/// Whether it is a thing to wear, also when this character cannot.
bool IsEquippable(std::uint32_t itemId, const SelfPlayerInfo& self);

}  // namespace ZoMobile
