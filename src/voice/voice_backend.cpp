/*
 * Puts the party voice backend on top of a RoomService, which it then owns.
 */
#include "voice/voice_backend.h"

#include "voice/service/room_service.h"
#include "voice/voice_chorda.h"

namespace ZoMobile {

std::unique_ptr<IPartyVoiceBackend> PartyVoiceBackend::Create() {
    return std::make_unique<PartyVoiceChorda>(std::make_unique<RoomService>());
}

}  // namespace ZoMobile
