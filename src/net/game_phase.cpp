/*
 * Decides which opcodes a client may send in each phase of its talk with a game server. IsAllowed
 * fetches the list of the current phase and searches it. The lists don't build on each other: what
 * an earlier phase allowed must be listed again to stay allowed.
 */
#include "net/game_phase.h"

#include <algorithm>
#include <initializer_list>

#include "net/opcodes.h"

namespace ZoMobile {

const char* NameOf(GameServerPhase phase) {
    // In the order of the enum, whose value is the index: InGame is 4 and gives the fifth name.
    static const char* const names[] = {"AwaitingVersionCheck", "AwaitingLogin", "CharacterSelect",
                                        "WaitingForGameStart", "InGame"};
    return names[static_cast<std::size_t>(phase)];
}

static std::initializer_list<std::uint8_t> AllowedOutgoing(GameServerPhase phase) {
    // Static, because an initializer_list only refers to its elements; those of a local one would
    // be gone after the return.
    static constexpr std::initializer_list<std::uint8_t> version = {WizVersionCheck}, login = {WizLogin},
                                                         select = {WizSelNation, WizAllcharInfoReq,
                                                                   WizNewChar, WizDelChar, WizSelChar},
                                                         start = {WizGamestart},
                                                         game = {WizMove,     WizRotate,      WizAttack,
                                                                 WizChat,     WizRegene,      WizHome,
                                                                 WizItemMove, WizItemRemove,  WizItemGet,
                                                                 WizTargetHp, WizMagicProcess};
    switch (phase) {
        case GameServerPhase::AwaitingVersionCheck:
            return version;
        case GameServerPhase::AwaitingLogin:
            return login;
        case GameServerPhase::CharacterSelect:
            return select;
        case GameServerPhase::WaitingForGameStart:
            return start;
        case GameServerPhase::InGame:
            return game;
    }
    // A value outside the enum gets an empty list, so nothing may be sent.
    return {};
}

bool GameServerConnectionState::IsAllowed(std::uint8_t opcode) const {
    auto allowed = AllowedOutgoing(phase_);
    return std::find(allowed.begin(), allowed.end(), opcode) != allowed.end();
}

}  // namespace ZoMobile
