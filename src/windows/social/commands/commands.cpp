/*
 * Takes a typed line apart and carries out the slash command in it. RunLine splits the line into a
 * Line, then tries the emotes, the Commands table, the save command and at last the labels of
 * Cats, which get a notice that they are unavailable. The handlers share one shape, a function of
 * a Line, and check the session themselves before they send anything through it. Cats also feeds
 * the command window, so a label there is both something to tap and a word that RunLine
 * recognises.
 */
#include "windows/social/commands/commands.h"

#include <map>

#include "actors/network_target.h"
#include "base/clock.h"
#include "base/letters.h"
#include "base/numbers.h"
#include "base/text.h"
#include "control/targets/target_selector.h"
#include "session/items/trade.h"
#include "session/nearby/states.h"
#include "session/party/clan.h"
#include "session/party/king.h"
#include "session/party/party.h"
#include "session/self/points.h"
#include "session/self/zones.h"
#include "session/social/friends.h"
#include "ui/hud_parts.h"
#include "ui/information/information_box.h"
#include "ui/widgets/questions.h"
#include "ui/widgets/text_prompt.h"
#include "windows/items/bag/seal_password_window.h"
#include "windows/items/storage/vip_window.h"
#include "windows/merchants/stalls/offline_merchant_window.h"
#include "windows/social/commands/macro_list.h"
#include "windows/social/social_window.h"

namespace ZoMobile {

namespace {

// Joins the three forms of an emote: the word that is typed, the value that SendEmote sends and
// the action that a figure plays. RunLine searches by command and EmoteAnim by value. Values and
// actions do not run in step: 11 plays 108, but 12 plays 107.
struct Emote {
    std::string_view command;
    std::uint32_t value;
    int action;
};
constexpr Emote Emotes[] = {{"greeting", 1, 104}, {"greeting2", 2, 105}, {"greeting3", 3, 106},
                            {"provoke", 11, 108}, {"provoke2", 12, 107}, {"provoke3", 13, 109}};

// The views rest and first point into the text given to RunLine, so a Line is good only while that
// call runs. A handler that answers later must copy what it needs, as QuitClan does with the
// session.
struct Line {
    std::string word;  ///< in small letters
    std::string_view rest, first;
    Ref<TarrowOnlineSession> session;
};

void Tell(std::string_view text) { ZoInformationBox::Write(text, 0xFFF2AB); }
void Refuse(std::string_view text) { ZoInformationBox::Write(text, 0xFF3B3B); }

/// A typed name, where names travel without the Turkish letters of the chat.
std::string PlainName(std::string_view typed) { return Spelled(typed, LetterSet::Latin); }

/// Whom the line names, or else who is selected.
std::string Named(const Line& line) {
    // A typed name goes before the selection; with neither, the result is empty and the callers
    // show how the command is used.
    const NetworkTarget* selected = SlashCommands::SelectedPlayer();
    return !line.first.empty() ? std::string(line.first) : selected ? selected->DisplayName() : "";
}

// ---- Oneself and others

void Whisper(const Line& line) {
    if (!line.first.empty()) return ZoSocialWindow::Whisper(std::string(line.first));
    ZoTextPrompt::AskText("PM", [](const std::string& name) {
        if (!IsBlank(name)) ZoSocialWindow::Whisper(std::string(Trimmed(name)));
    });
}

void Town(const Line& line) {
    // A missing session counts as a refusal, just like a false answer from RequestHome.
    line.session&& line.session->Points().RequestHome() ? Tell("Şehre dönüş… (HP ≥ yarı olmalı)")
                                                        : Refuse("Şehre dönülemedi.");
}

void Location(const Line& line) {
    if (const SceneObject* player = ZoClientContext::FindTagged("Player"))
        Tell(fmt::format("Bölge {} : {}, {}", line.session ? line.session->Zones().SelectedZone() : 0,
                         RoundToInt(player->Position().x), RoundToInt(player->Position().z)));
}

void AddFriend(const Line& line) {
    // Only a typed name is respelled; the name of a selected player is taken as it is displayed.
    const std::string name = line.first.empty() ? Named(line) : PlainName(line.first);
    if (name.empty()) return Tell("[Arkadaş ekle] : /Add_Friend karakter adı");
    if (line.session && line.session->Friends().SendFriendAdd(name))
        Tell(name + " arkadaş listesine ekleniyor.");
}

void Trade(const Line& line) {
    const NetworkTarget* player = SlashCommands::SelectedPlayer();
    if (!player) return Tell("[Ticaret] : önce oyuncuyu seç, sonra /Trade");
    // The selection gives the id that the request needs, so a name typed after the command has no
    // effect here.
    const bool sent = line.session && line.session->Trade().SendTradeRequest(player->Id);
    Tell(sent ? "Ticaret isteği gönderildi: " + player->DisplayName() : "Ticaret isteği gönderilemedi.");
}

void Party(const Line& line) {
    const std::string name = Named(line);
    if (name.empty()) return Tell("[Parti kur] : önce oyuncuyu seç, sonra /Party");
    const bool sent = line.session && line.session->Party().SendPartyInvite(name);
    Tell(sent ? "Parti daveti gönderildi: " + name : "Parti daveti gönderilemedi.");
}

void QuitParty(const Line& line) {
    if (!line.session || !line.session->Party().InParty()) return Tell("Partide değilsin.");
    line.session->Party().LeaveParty();
}

void JoinClan(const Line& line) {
    const NetworkTarget* player = SlashCommands::SelectedPlayer();
    if (!player) return Tell("[Klana davet] : önce oyuncuyu seç, sonra /Join_Clan");
    if (line.session) line.session->Clan().SendClanInvite(player->Id);
}

void QuitClan(const Line& line) {
    // Remembers the rank at the moment of asking. If a plain member is made chief before
    // answering, chief is false while IsClanChief is true, and nothing is sent. The session is
    // captured as a Ref of its own because the Line is gone by then.
    const bool chief = line.session && line.session->Clan().IsClanChief();
    ZoRebirthWindow::Ask("Klan", "Klandan ayrılmak istiyor musun?", "Evet", "Hayır",
                         [session = line.session, chief] {
                             // Whoever has become the chief meanwhile would end the clan.
                             if (session && session->Clan().IsClanChief() == chief)
                                 session->Clan().SendClanLeave();
                         });
}

void ClanChat(const Line& line) {
    constexpr std::uint8_t Clan = 6;
    // A command without a message is dropped silently.
    if (line.session && !line.rest.empty()) line.session->Chat().SendChat(Clan, line.rest);
}

// ---- The king

void RoyalOrder(const Line& line) {
    if (line.rest.empty()) return Refuse("/RoyalOrder (mesaj)");
    if (line.session) line.session->King().RequestKingNotice(line.rest);
}

void Prize(const Line& line) {
    const auto parts = Split(line.rest, ' ');
    // A missing or unreadable amount becomes 0 and is refused with the usage line. So are negative
    // amounts and those above 4294967295, which the later cast to 32 bits would otherwise change.
    // "Hero 5000" gives 5000 coins for Hero, and coins other than 0 also prove that parts[0]
    // exists.
    const std::int64_t coins = parts.size() < 2 ? 0 : ParseInteger(parts[1]).value_or(0);
    if (coins == 0 || !std::in_range<std::uint32_t>(coins)) return Refuse("/prize (karakter) (Gildra)");
    if (line.session)
        line.session->King().RequestKingPrize(PlainName(parts[0]), static_cast<std::uint32_t>(coins));
}

/// 0 unless the first word is one of them.
std::uint8_t OneOf(const Line& line, std::initializer_list<int> allowed) {
    // Compares text, not numbers, so "30" matches 30 but "030" and "30%" do not. The allowed
    // numbers must fit in a byte, and 0 must not be among them, since it stands for no match.
    for (int number : allowed)
        if (line.first == std::to_string(number)) return static_cast<std::uint8_t>(number);
    return 0;
}

void Experience(const Line& line) {
    const std::uint8_t percent = OneOf(line, {10, 30, 50});
    if (percent == 0) return Refuse("/ExperiencePoint 10, 30 ya da 50");
    if (line.session) line.session->King().RequestKingExpEvent(percent);
}

void DropRate(const Line& line) {
    const std::uint8_t percent = OneOf(line, {1, 2, 3});
    if (percent == 0) return Refuse("/DropRate 1, 2 ya da 3");
    if (line.session) line.session->King().RequestKingGildraEvent(percent);
}

// The weather type is a template argument, so each weather becomes a plain function that fits the
// Commands table. The range check comes before the cast to a byte, and the usage line repeats the
// word that was typed.
template <std::uint8_t Type>
void Weather(const Line& line) {
    const std::int64_t amount = ParseInteger(line.first).value_or(0);
    if (amount < 1 || amount > 100) return Refuse("/" + line.word + " (1-100)");
    if (line.session) line.session->King().RequestKingWeather(Type, static_cast<std::uint8_t>(amount));
}

// Makes a handler out of a HUD action that needs nothing from the line. The action is a reference
// parameter, so it has to be a constant with static storage.
template <const std::string_view& Action>
void Press(const Line&) {
    HudActions::Run(Action);
}

// Keys must be in small letters, because RunLine lowers the typed word and looks for an exact
// match. Lambdas here cannot capture anything, as the table holds plain function pointers. Emotes
// and "save" are left to RunLine: the first have a table of their own, and the second needs the
// state of a SlashCommands object.
const std::map<std::string_view, void (*)(const Line&)> Commands = {
    {"pm", Whisper},
    {"town", Town},
    {"exit", Press<HudAction::Exit>},
    {"sit/stand", Press<HudAction::Sit>},
    {"location", Location},
    {"add_friend", AddFriend},
    {"chat_room", Press<HudAction::ChatRooms>},
    {"nation_chat", Press<HudAction::ChatRooms>},
    {"macro", [](const Line&) { ZoMacroList::ShowSetup(); }},
    {"vault", [](const Line&) { ZoVipWarehouseWindow::ToggleFromAfar(); }},
    {"item_lock_password", [](const Line&) { ZoSealPasswordWindow::Open(); }},
    {"achieve", Press<HudAction::Achievements>},
    {"trade", Trade},
    {"merchant", Press<HudAction::Vendor>},
    {"slave_merchant", [](const Line&) { ZoSlaveMerchantWindow::Open(); }},
    {"party", Party},
    {"quit_party", QuitParty},
    {"seeking_party", Press<HudAction::PartyBoard>},
    {"join_clan", JoinClan},
    {"quit_clan", QuitClan},
    {"clan_chat", ClanChat},
    {"royalorder", RoyalOrder},
    {"prize", Prize},
    {"experiencepoint", Experience},
    {"droprate", DropRate},
    {"clear", Weather<1>},
    {"rain", Weather<2>},
    {"snow", Weather<3>},
};

bool IsListed(const Line& line) {
    // Some labels contain a blank, while the word ends at the first one. For "/look out" the word
    // is "look" and first is "out", which together match "Look Out".
    const std::string twoWords = fmt::format("{} {}", line.word, line.first);
    for (const auto& cat : SlashCommands::Cats())
        for (std::string_view label : cat.Cmds)
            if (SameIgnoringCase(label, line.word) || SameIgnoringCase(label, twoWords)) return true;
    return false;
}

}  // namespace

// The table is built on the first call and stays for the rest of the run, so spans and labels
// taken from it may be kept. Its order is the order in the window, and category_ there is an index
// into it. A label added here without a handler still counts as a command, but only brings the
// notice that it is unavailable.
std::span<const SlashCommands::Cat> SlashCommands::Cats() {
    // clang-format off
    static const Cat cats[] = {
        {"Private", {"PM", "Town", "Exit", "Greeting", "Greeting2", "Greeting3", "Provoke", "Provoke2", "Provoke3",
                     "Save", "Recommend", "Individual_Battle", "Sit/Stand", "Walk/Run", "Location", "Add_Friend",
                     "Chat_Room", "Macro", "chatblock", "nation_chat", "Vault", "Achieve", "IMIR",
                     "Item_Lock_Password"}},
        {"Trade", {"Trade", "Block_Trade_Request", "Allow_Trade_Request", "Merchant", "Price", "Slave_Merchant"}},
        {"Party", {"Party", "Quit_party", "Seeking_Party", "Block_Party", "Allow_Party"}},
        {"Clan", {"Join_Clan", "Quit_Clan", "Ban_from_Clan", "Command", "Clan_War", "Surrender",
                  "Appoint_as_Assistant_Clan_Leader", "Clan_Chat", "Clan_Battle", "ClanNotice", "Kick"}},
        {"Tarrows", {"Confederacy", "Ban_Tarrows", "Quit_Tarrows", "Report", "Base", "Declaration"}},
        {"Guardian Monster", {"Hide", "Guard", "Defend", "Look Out", "Strategic Formation", "Rest", "Destroy"}},
        {"King", {"RoyalOrder", "Prize", "ExperiencePoint", "DropRate", "Rain", "Snow", "Clear", "Reward"}},
    };
    // clang-format on
    return cats;
}

// Decides whether a tap in the window opens a prompt before the command runs. The entries must be
// in small letters, since the label is lowered before it is compared. Commands that work on the
// selected player, such as "party", are left out and run at once.
bool SlashCommands::NeedsArg(std::string_view label) {
    constexpr std::string_view asking[] = {"pm",
                                           "add_friend",
                                           "ban_from_clan",
                                           "appoint_as_assistant_clan_leader",
                                           "clannotice",
                                           "clan_chat",
                                           "kick",
                                           "royalorder",
                                           "prize",
                                           "experiencepoint",
                                           "droprate",
                                           "rain",
                                           "snow",
                                           "clear"};
    return std::count(std::begin(asking), std::end(asking), LowerInvariant(label)) > 0;
}

std::optional<int> SlashCommands::EmoteAnim(std::uint32_t value) {
    for (const Emote& emote : Emotes)
        if (emote.value == value) return emote.action;
    // No value means an emote that the table does not know, and the caller then plays nothing.
    return std::nullopt;
}

const NetworkTarget* SlashCommands::SelectedPlayer() {
    const TargetSelector* selector = TargetSelector::Current();
    const NetworkTarget* target = selector ? selector->CurrentNetworkTarget() : nullptr;
    // NPCs can be selected too, but the player commands must not reach them.
    return target && !target->IsNpc ? target : nullptr;
}

bool SlashCommands::RunLine(std::string_view text) {
    text = Trimmed(text);
    if (!text.starts_with('/')) return false;
    // Without a blank, find gives npos, and the minimum makes that the end of the text, leaving
    // rest empty. "/PM Hero hi" has its blank at 3, so the word is "pm", rest is "Hero hi" and
    // first is "Hero".
    const std::size_t blank = std::min(text.find(' '), text.size());
    const std::string_view rest = Trimmed(text.substr(blank));
    const Line line{LowerInvariant(text.substr(1, blank - 1)), rest, rest.substr(0, rest.find(' ')),
                    GameSession::Current().ActiveSession()};

    const Emote* emote = std::find_if(std::begin(Emotes), std::end(Emotes),
                                      [&](const Emote& own) { return own.command == line.word; });
    if (emote != std::end(Emotes)) {
        // An emote typed without a session is still a command: nothing is sent, yet the line
        // counts as handled.
        if (line.session) line.session->States().SendEmote(emote->value);
    } else if (auto command = Commands.find(line.word); command != Commands.end()) {
        command->second(line);
    } else if (line.word == "save") {
        Save();
    } else if (IsListed(line)) {
        Tell("Bu komut kullanılamıyor.");
    } else {
        // Tells the caller that the line is still unused; a macro then says it in the chat.
        return false;
    }
    return true;
}

void SlashCommands::Save() {
    constexpr float Pause = 300;
    // The starting value of -999 lets the first save through even at time 0. After a save at 1000,
    // one at 1200 is refused because 200 is below 300, and one at 1300 passes. A refusal leaves
    // saveAt_ alone, so asking too early does not lengthen the wait.
    if (Clock::UnscaledTime() - saveAt_ < Pause) return Tell("Oyun verisi 5 dakikada bir kaydedilebilir.");
    saveAt_ = Clock::UnscaledTime();
    Tell("Oyun verisi sunucuda otomatik kaydediliyor.");
}

}  // namespace ZoMobile
