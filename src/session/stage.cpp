/*
 * Gives a session stage its name for display by using the stage's number as an index into a table.
 * The returned text is a literal that stays valid for the whole run, so nobody has to free it.
 */
#include "session/stage.h"

#include <cstddef>

namespace ZoMobile {

const char* NameOf(SessionStage stage) {
    // The order must stay that of SessionStage, from Idle at 0 to Reconnecting at 18. A new stage
    // needs its name at the same place here, because the index is not checked.
    static const char* const names[] = {"Idle",
                                        "ConnectingToLogin",
                                        "LoginVersionCheck",
                                        "LoginCrypto",
                                        "LoggingIn",
                                        "FetchingServerList",
                                        "ServerListReady",
                                        "ConnectingToGame",
                                        "GameVersionCheck",
                                        "GameLoggingIn",
                                        "FetchingCharacterList",
                                        "CharacterListReady",
                                        "CreatingCharacter",
                                        "SelectingCharacter",
                                        "CharacterSelected",
                                        "EnteringWorld",
                                        "InWorld",
                                        "Failed",
                                        "Reconnecting"};
    return names[static_cast<std::size_t>(stage)];
}

}  // namespace ZoMobile
