/*
 * Holds the achievement tables, the character's progress in them and the titles worn.
 * RequestAchieveData asks for tables, states and summary; the replies come through Read, which
 * stores them and raises events. Tables arrive in parts and stay for later requests once complete,
 * while states and summary are asked for again each time. Small replies either change one status
 * directly or ask the server for fresh data.
 */
#include "session/self/achievements.h"

#include <algorithm>

#include "base/clock.h"
#include "session/read_message.h"

namespace ZoMobile {

namespace {

constexpr double Patience = 6;
constexpr std::uint8_t DefinitionsKind = 1;

// Gives a pointer into the map itself, or null for an unknown id. It must not be kept across a
// RequestAchieveData, which may clear the tables.
template <class Map>
auto* FindIn(const Map& map, std::uint16_t id) {
    const auto found = map.find(id);
    return found == map.end() ? nullptr : &found->second;
}

// Braces evaluate their initialisers from left to right, so the order written here is the order on
// the wire. Moving a field would shift everything read after it.
AchieveDefinition ReadDefinition(ZoByteBuffer& in) {
    return {.Id = in.ReadUInt16(),
            .Type = in.ReadUInt8(),
            .Tab = in.ReadUInt8(),
            .TitleId = in.ReadUInt16(),
            .Point = in.ReadUInt16(),
            .ItemNum = in.ReadUInt32(),
            .ItemCount = in.ReadUInt32(),
            .ReqTime = in.ReadUInt16(),
            .Need0 = in.ReadUInt32(),
            .Need1 = in.ReadUInt32(),
            .Name = in.ReadZoText(),
            .Description = in.ReadZoText()};
}

// Reads in wire order like ReadDefinition. Defence alone is signed, so a title may lower it.
AchieveTitle ReadTitle(ZoByteBuffer& in) {
    return {.Id = in.ReadUInt16(),
            .Name = in.ReadZoText(),
            .Str = in.ReadUInt16(),
            .Hp = in.ReadUInt16(),
            .Dex = in.ReadUInt16(),
            .Int = in.ReadUInt16(),
            .Mp = in.ReadUInt16(),
            .Attack = in.ReadUInt16(),
            .Defence = in.ReadInt16(),
            .LoyaltyBonus = in.ReadUInt16(),
            .ExpBonus = in.ReadUInt16()};
}

}  // namespace

const AchieveDefinition* AchievementsFamily::FindDefinition(std::uint16_t id) const {
    return FindIn(definitions_, id);
}
const AchieveTitle* AchievementsFamily::FindTitle(std::uint16_t titleId) const {
    return FindIn(titles_, titleId);
}

// An achievement the server has not mentioned gets a default state, so callers need no check for
// null.
AchieveState AchievementsFamily::StateOf(std::uint16_t id) const {
    const AchieveState* state = FindIn(states_, id);
    return state ? *state : AchieveState();
}

// The span looks into byTab_ and holds only until the tables are next cleared or added to.
std::span<const std::uint16_t> AchievementsFamily::OfTab(int tab) const {
    const auto found = byTab_.find(tab);
    if (found == byTab_.end()) return {};
    return found->second;
}

// True once a request has gone more than 6 seconds without everything arriving: asked at 100, it
// is still false at 106 and true at 106.5. Before the first request it is false.
bool AchievementsFamily::AchieveServerSilent() const {
    return askedAt_ && !Ready() && Clock::RealSeconds() - *askedAt_ > Patience;
}

// ---- Requests

template <class... Fields>
bool AchievementsFamily::SendAchieve(std::uint8_t sub, const Fields&... fields) {
    return link_.MayPlay() && link_.Send(WizAchieve, sub, fields...);
}

bool AchievementsFamily::RequestAchieveData() {
    if (!link_.MayPlay()) return false;
    // Once everything is there, a mere refresh does not start the wait for the server again.
    if (!Ready()) askedAt_ = Clock::RealSeconds();
    // Parts left from an unfinished attempt are thrown away before the tables are asked for anew,
    // so the two do not mix. Complete tables are neither cleared nor requested again.
    if (!AchieveDefsReady()) {
        definitions_.clear();
        byTab_.clear();
        titles_.clear();
        definitionsComplete_ = titlesComplete_ = false;
        SendAchieve(AchieveSub::Tables);
    }
    SendAchieve(AchieveSub::States);
    // Only this last send decides the answer; the results of the ones before it are not looked at.
    return SendAchieve(AchieveSub::Summary);
}

bool AchievementsFamily::RequestAchieveGift(std::uint16_t id) { return SendAchieve(AchieveSub::Gift, id); }
bool AchievementsFamily::StartAchieveChallenge(std::uint16_t id) {
    return SendAchieve(AchieveSub::StartChallenge, id);
}
bool AchievementsFamily::StopAchieveChallenge(std::uint16_t id) {
    return SendAchieve(AchieveSub::StopChallenge, id);
}
bool AchievementsFamily::SetCoverTitle(std::uint16_t achieveId) {
    return SendAchieve(AchieveSub::CoverTitle, achieveId, std::uint16_t{0});
}
bool AchievementsFamily::SetSkillTitle(std::uint16_t achieveId) {
    const AchieveDefinition* definition = FindDefinition(achieveId);
    // The title's id comes from the definition, so before the tables have arrived 0 is sent in its
    // place.
    return SendAchieve(AchieveSub::SkillTitle, achieveId,
                       definition ? definition->TitleId : std::uint16_t{0});
}
bool AchievementsFamily::ResetCoverTitle() { return SendAchieve(AchieveSub::ResetCoverTitle); }
bool AchievementsFamily::ResetSkillTitle() { return SendAchieve(AchieveSub::ResetSkillTitle); }

// ---- Replies

void AchievementsFamily::HandleAchievePacket(ZoByteBuffer& in) {
    // An empty packet is passed over here, without the warning that reading its first byte would
    // cause.
    if (in.Size() > 0) ReadMessage("ZOMOBILE_ACHIEVE_PARSE", [&] { Read(in); });
}

void AchievementsFamily::Read(ZoByteBuffer& in) {
    const std::uint8_t sub = in.ReadUInt8();
    switch (sub) {
        case AchieveSub::Completed: {
            const std::uint16_t id = in.ReadUInt16();
            SetAchieveStatus(id, AchieveState::Completed);
            OnAchieveCompleted(id);
            // The completion carries only an id, so the counters and recent entries are fetched
            // anew.
            SendAchieve(AchieveSub::Summary);
            return;
        }
        case AchieveSub::Gift:
        case AchieveSub::StartChallenge:
        case AchieveSub::StopChallenge: {
            const std::uint16_t id = in.ReadUInt16();
            // Any value but 1 is a refusal: the status stays as it was, yet listeners still hear
            // of it with done false.
            const bool done = in.ReadUInt16() == 1;
            if (done)
                SetAchieveStatus(id, sub == AchieveSub::Gift             ? AchieveState::Rewarded
                                     : sub == AchieveSub::StartChallenge ? AchieveState::Challenged
                                                                         : AchieveState::Open);
            return OnAchieveResult(sub, id, done);
        }
        case AchieveSub::CoverTitle:
        case AchieveSub::SkillTitle:
        case AchieveSub::ResetCoverTitle:
        case AchieveSub::ResetSkillTitle: {
            // The size includes the sub byte, so 3 is the least that holds an id; a shorter reply
            // is reported with id 0.
            const std::uint16_t id = in.Size() >= 3 ? in.ReadUInt16() : 0;
            // The titles worn are stored only by ReadStates, so they are asked for instead of
            // being worked out from this reply.
            SendAchieve(AchieveSub::States);
            // A removal that failed has a reason behind the id.
            return OnAchieveResult(sub, id, sub <= AchieveSub::SkillTitle || in.Size() < 4);
        }
        case AchieveSub::Summary:
            return ReadSummary(in);
        case AchieveSub::Tables:
            return ReadTablePart(in);
        case AchieveSub::States:
            return ReadStates(in);
    }
}

void AchievementsFamily::SetAchieveStatus(std::uint16_t id, std::uint8_t status) {
    // An unknown id gets an entry here, with its other fields at their defaults.
    states_[id].Status = status;
    OnAchieveChanged();
}

void AchievementsFamily::ReadSummary(ZoByteBuffer& in) {
    // Filled apart from summary_, so a message that breaks off leaves the former summary whole.
    Summary summary;
    for (auto& counter : summary.Counters) counter = in.ReadUInt32();
    for (auto& id : summary.Recent) id = in.ReadUInt16();
    for (auto& done : summary.TabDone) done = in.ReadUInt16();
    summary_ = summary;
    OnAchieveChanged();
}

// Adds one part of either table. Entries read before an error stay, but the throw skips the
// completion mark, so the table still counts as unfinished. Listeners hear nothing until
// AchieveDefsReady() holds.
void AchievementsFamily::ReadTablePart(ZoByteBuffer& in) {
    const bool ofDefinitions = in.ReadUInt8() == DefinitionsKind, last = in.ReadUInt8() != 0;
    for (int left = in.ReadUInt16(); left > 0; --left) {
        if (ofDefinitions) {
            Store(ReadDefinition(in));
        } else {
            const AchieveTitle title = ReadTitle(in);
            titles_[title.Id] = title;
        }
    }
    if (last) (ofDefinitions ? definitionsComplete_ : titlesComplete_) = true;
    if (AchieveDefsReady()) OnAchieveChanged();
}

// Keeps byTab_ and definitions_ in agreement, also when an id comes twice or has moved to another
// tab.
void AchievementsFamily::Store(AchieveDefinition definition) {
    const std::uint16_t id = definition.Id;
    // Must run before definitions_ is overwritten, since only the old entry tells which tab lists
    // the id. Without it the id would be listed twice.
    if (const AchieveDefinition* old = FindDefinition(id)) std::erase(byTab_[old->Tab], id);
    auto& ids = byTab_[definition.Tab];
    // Keeps each tab in ascending order: 8 goes into {3, 7, 9} between 7 and 9.
    ids.insert(std::ranges::lower_bound(ids, id), id);
    definitions_[id] = std::move(definition);
}

void AchievementsFamily::ReadStates(ZoByteBuffer& in) {
    worn_ = {in.ReadUInt16(), in.ReadUInt16(), in.ReadUInt16(), in.ReadUInt16()};
    int left = in.ReadUInt16();
    // Cleared only after the count was read, so a message too short for that keeps the old states.
    // One that breaks off later leaves just the entries read so far.
    states_.clear();
    for (; left > 0; --left) {
        const std::uint16_t id = in.ReadUInt16();
        states_[id] = {in.ReadUInt8(), in.ReadUInt32(), in.ReadUInt32()};
    }
    statesComplete_ = true;
    OnAchieveChanged();
}

}  // namespace ZoMobile
