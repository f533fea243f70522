/*
 * Runs a global chat with a short history, and a directory of the heroes in the world. A player
 * joins with Hello, which also brings the lines missed so far; after that, Talk checks what the
 * player says, and Publish numbers it, stores it and sends it to all players who joined. Step sets
 * the clock that Talk measures by and lets the neighbours chat through the same Publish. Listing
 * and looking up players work without joining.
 */
#include <chrono>
#include <deque>

#include "base/text.h"
#include "realm/world/feature.h"
#include "session/social/hub_protocol.h"

namespace ZoMobile::Realm {

namespace {

using namespace SocialHubProtocol;

constexpr u32 Epoch = 1;
constexpr u8 MinLevel = 1, TextMax = 120;
constexpr u16 SayIntervalMs = 2000;
constexpr std::size_t KeptLines = 50;
constexpr double SmallTalkEvery = 20;

constexpr const char* SmallTalk[] = {
    "Herkese selam!", "Kasabanın doğusundaki tarlalarda av bol, gelen var mı?", "Partiye bir rahip aranıyor.",
    "Örsün başında şansım bugün hiç yaver gitmedi; üçüncü kılıcım da yandı.", "Ucuza iksir satan bilen?"};

/// The global chat and the directory of players. The neighbours are always in it, and keep talking.
class Hub final : public Feature {
public:
    explicit Hub(GameWorld& world) : Feature(world) { On(Varlock, Opcode, &Hub::Hear); }

    void Step(double now) override {
        now_ = now;
        if (now < nextTalk_) return;
        nextTalk_ = now + SmallTalkEvery;
        std::vector<const Hero*> neighbours = Everybody();
        std::erase_if(neighbours, [](const Hero* hero) { return hero->player; });
        // The number of lines is fixed before the first one fills lines_: four into an empty
        // history, otherwise one. talked_ walks through speakers and sentences at once; with 3
        // neighbours and 5 sentences, a value of 7 picks neighbour 1 and sentence 2. The check for
        // neighbours also prevents a division by zero.
        for (int left = lines_.empty() ? 4 : 1; left > 0 && !neighbours.empty(); --left, ++talked_)
            Publish(*neighbours[talked_ % neighbours.size()], SmallTalk[talked_ % std::size(SmallTalk)]);
    }

private:
    struct Member {
        std::string said;
        double mayTalkAt = 0;
    };

    std::vector<const Hero*> Everybody() const {
        std::vector<const Hero*> heroes;
        for (const auto& [id, being] : world_.Everybody())
            if (const auto* hero = dynamic_cast<const Hero*>(being)) heroes.push_back(hero);
        // A fixed order lets a client page through the list by offset, and lets the neighbours
        // take turns.
        std::sort(heroes.begin(), heroes.end(), [](auto* a, auto* b) { return a->name < b->name; });
        return heroes;
    }
    // Neighbours belong to it without a greeting; players do once members_ has their name.
    bool InHub(const Hero& hero) const { return !hero.player || members_.contains(hero.name); }
    u16 Online() const {
        const auto heroes = Everybody();
        return static_cast<u16>(
            std::count_if(heroes.begin(), heroes.end(), [this](auto* hero) { return InHub(*hero); }));
    }
    ZoByteBuffer Facts(const Hero& hero) const {
        return ZoByteBuffer::Of(hero.nation, hero.level, hero.characterClass, hero.zone,
                                u8(InHub(hero) ? FlagHub : 0));
    }

    void Hear(Hero& hero, ZoByteBuffer& in) {
        switch (in.ReadUInt8()) {
            case Hello:
                return Greet(hero, in);
            case Ping:
                return TellState(hero);
            case Say:
                return Talk(hero, in);
            case List:
                return ListPlayers(hero, in);
            case Lookup:
                return LookUp(hero, in);
        }
    }

    void TellState(const Hero& hero) const {
        hero.Say(Varlock, Opcode, State, members_.contains(hero.name), Epoch, lastSeq_, Online(), MinLevel,
                 TextMax, SayIntervalMs);
    }

    void Greet(Hero& hero, ZoByteBuffer& in) {
        // A number from another epoch says nothing about this history, so such a client gets all
        // that is kept.
        const bool sameHistory = in.ReadUInt32() == Epoch;
        // The limit keeps lastSeq_ - known from wrapping when the client claims a higher number.
        const u32 known = sameHistory ? std::min(in.ReadUInt32(), lastSeq_) : 0;
        // Joins the hero, or keeps what is remembered of an earlier visit. This must come before
        // TellState, which reports membership and the count of those online.
        members_[hero.name];
        TellState(hero);
        // With lastSeq_ 70, 50 lines kept and 60 known, 10 are missed and sending starts at index
        // 40. With none known, the 70 are cut to the 50 that are left, which also fits the u8
        // below.
        const auto missed = std::min<std::size_t>(lastSeq_ - known, lines_.size());
        auto history = ZoByteBuffer::Of(Opcode, History, static_cast<u8>(missed));
        for (std::size_t i = lines_.size() - missed; i < lines_.size(); ++i) history.Append(lines_[i].View());
        hero.SayPayload(Varlock, history);
    }

    void Talk(Hero& hero, ZoByteBuffer& in) {
        const u16 tag = in.ReadUInt16();
        const std::string text = in.ReadZoText();
        // The tag goes back unchanged, so that the client can match the result to its line.
        auto answer = [&](u8 code, u16 wait = 0) { hero.Say(Varlock, Opcode, SayResult, tag, code, wait); };
        // Must come before members_[hero.name], which would otherwise join the hero by itself.
        if (!members_.contains(hero.name)) return answer(SayNotJoined);
        Member& member = members_[hero.name];
        if (IsBlank(text) || TextLength(text) > TextMax) return answer(SayInvalid);
        // Only the last accepted line counts: the same text is fine again after another one.
        // Refused lines change nothing in member.
        if (text == member.said) return answer(SayRepeat);
        if (now_ < member.mayTalkAt) return answer(SayFast, 1);
        member = {text, now_ + SayIntervalMs / 2000.0};
        answer(SayOk);
        Publish(hero, text);
    }

    void Publish(const Hero& sender, std::string_view text) {
        const auto time =
            static_cast<u32>(std::chrono::system_clock::to_time_t(std::chrono::system_clock::now()));
        // Stored ready to send, so that history and live messages carry the same bytes. Numbers
        // rise by one and the newest line has lastSeq_, which Greet relies on to count what is
        // missed.
        lines_.push_back(ZoByteBuffer::Of(++lastSeq_, time, sender.nation, u8(0), sender.level,
                                          ShortGameText{sender.name}, GameText{text}));
        if (lines_.size() > KeptLines) lines_.pop_front();
        for (const Hero* hero : world_.Players())
            if (InHub(*hero)) hero->Say(Varlock, Opcode, Message, lines_.back().View(), Online());
    }

    void ListPlayers(const Hero& hero, ZoByteBuffer& in) const {
        const u16 request = in.ReadUInt16(), offset = in.ReadUInt16();
        const u8 count = in.ReadUInt8(), filter = in.ReadUInt8();
        in.SByte();
        const std::string search = in.ReadZoText();
        auto found = Everybody();
        std::erase_if(found, [&](const Hero* other) {
            return (!search.empty() && !ContainsIgnoringCase(other->name, search)) ||
                   (filter == FilterSameZone && other->zone != hero.zone) ||
                   (filter == FilterHubOnly && !InHub(*other));
        });
        // Of 45 found, offset 40 and count 20 give 5; offset 60 gives -15, clamped to 0, so the
        // loop reads nothing past the end.
        const int total = static_cast<int>(found.size()), sent = std::clamp<int>(total - offset, 0, count);
        auto page = ZoByteBuffer::Of(Opcode, ListResult, request, u16(total), Online(), offset, u8(sent));
        for (int i = offset; i < offset + sent; ++i) {
            page.Write(ShortGameText{found[i]->name});
            page.Append(Facts(*found[i]).View());
        }
        hero.SayPayload(Varlock, page);
    }

    // Answers each name in the order asked. An unknown one is just the name and false; facts and
    // clan name follow only after true, so a reader must check that flag.
    void LookUp(const Hero& hero, ZoByteBuffer& in) const {
        const u16 request = in.ReadUInt16();
        const u8 count = in.ReadUInt8();
        in.SByte();
        auto answer = ZoByteBuffer::Of(Opcode, LookupResult, request, count);
        for (int i = 0; i < count; ++i) {
            const std::string name = in.ReadZoText();
            const Hero* other = world_.FindHero(name);
            answer.Append(ZoByteBuffer::Of(ShortGameText{name}, other != nullptr).View());
            if (other)
                answer.Append(
                    ZoByteBuffer::Of(Facts(*other).View(), ShortGameText{other->clan.ClanName}).View());
        }
        hero.SayPayload(Varlock, answer);
    }

    // By name; nobody is taken out, so membership outlasts leaving the world.
    std::map<std::string, Member> members_;
    std::deque<ZoByteBuffer> lines_;
    u32 lastSeq_ = 0;
    std::size_t talked_ = 0;
    double now_ = 0, nextTalk_ = 0;
};

}  // namespace

void AddHub(GameWorld& world) { world.Install<Hub>(); }

}  // namespace ZoMobile::Realm
