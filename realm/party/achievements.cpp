/*
 * Keeps a book for each hero with the state of his achievements, the titles he wears and his
 * hunts. Hear answers requests by their first byte, while OnKilled counts monsters and completes
 * the hunting achievements. A completed one becomes rewarded when its gift has been handed over.
 * Step stores the current time, against which timed challenges are started and ended. The tables
 * above the class are constant and shared by all heroes, and ids in a book must exist in them.
 */
#include "session/self/achievements.h"

#include <algorithm>

#include "realm/items/belongings.h"
#include "realm/world/rules.h"

namespace ZoMobile::Realm {

namespace {

constexpr u8 Hunting = 1, Conditions = AchieveDefinition::Conditions;

/// Those that count count monsters.
const AchieveDefinition definitions[] = {
    {1, Conditions, 0, 1, 10, LifePotion, 5, 0, 1, 0, "İlk Adım", "Kasabaya var."},
    {2, Conditions, 0, 2, 20, 0, 0, 0, 1, 1, "Yoldaş", "Bir klana ve partiye katıl."},
    {3, Hunting, 0, 3, 10, ManaPotion, 5, 0, 1, 0, "İlk Av", "Bir canavar avla."},
    {4, Hunting, 0, 4, 30, 0, 0, 0, 25, 0, "Usta Avcı", "25 canavar avla."},
    {5, Conditions, 0, 0, 10, 0, 0, 0, 1, 0, "Tutumlu", "Depona Gildra yatır."},
    {6, Conditions, 0, 0, 15, 0, 0, 0, 1, 0, "Tüccar", "Kendi tezgâhını aç."},
    {20, Conditions, 1, 0, 10, 0, 0, 0, 1, 0, "Yardımsever", "Bir görevi bitir."},
    {40, Conditions, 2, 0, 25, 0, 0, 0, 1, 0, "Er Meydanı", "Arenada kazan."},
    {60, Hunting, 3, 0, 40, LifePotion, 20, 0, 100, 0, "Kırların Efendisi", "100 canavar avla."},
    {80, Hunting, 4, 0, 50, ManaPotion, 10, 120, 3, 0, "Rüzgâr Gibi", "İki dakikada üç av."}};
const AchieveTitle titles[] = {{1, "Yolcu"},
                               {2, "Can Yoldaşı", 1, 3, 1, 1, 1, 2, 5, 1, 2},
                               {3, "Çaylak Avcı", 1},
                               {4, "Usta Avcı", 3, 0, 2, 0, 0, 4, -2, 0, 3}};

// Gives null for an unknown id, and so for the 0 that stands for no achievement in a book.
const AchieveDefinition* Find(u16 id) {
    const auto found = std::ranges::find(definitions, id, &AchieveDefinition::Id);
    return found == std::end(definitions) ? nullptr : found;
}

// Writes the fields from left to right; the comma fold guarantees that order, on which the layout
// of the messages rests.
template <class... Fields>
void Add(ZoByteBuffer& out, const Fields&... fields) {
    (out.Write(fields), ...);
}

/// Achievements and titles. Everybody begins with the first two.
class Achievements final : public Feature {
public:
    explicit Achievements(GameWorld& world) : Feature(world) { On(WizAchieve, &Achievements::Hear); }

private:
    struct Book {
        // The first still has its gift to collect, the second is already settled.
        std::map<u16, AchieveState> states{{1, {AchieveState::Completed}}, {2, {AchieveState::Rewarded}}};
        // Newest first; 0 is an empty place.
        std::array<u16, 3> recent{2, 1, 0};
        // These hold ids of achievements, not of titles; TitleOf turns one into the other.
        u16 cover = 0, skill = 0;
        u32 hunts = 0;
        // One end time serves the whole book, and the table has one definition with a ReqTime.
        double challengeEnds = 0;
    };

    void Hear(Hero& hero, ZoByteBuffer& in) {
        using namespace AchieveSub;
        Book& book = books_[hero.id];
        const u8 sub = in.ReadUInt8();
        if (sub == Tables) return ShowTables(hero);
        if (sub == States) return ShowStates(hero, book);
        if (sub == Summary) return ShowSummary(hero, book);
        if (sub == ResetCoverTitle || sub == ResetSkillTitle) return Wear(hero, book, sub, 0);
        // The requests settled above carry no id, so they must return before this read.
        const AchieveDefinition* definition = Find(in.ReadUInt16());
        if (!definition) return;
        // An id met for the first time gets a default state here.
        AchieveState& state = book.states[definition->Id];
        if (sub == CoverTitle || sub == SkillTitle)
            return Wear(hero, book, sub, state.Done() ? definition->Id : 0);
        bool done = false;
        // Give comes last in the condition, so an item is stowed only for a completed achievement.
        // If the bag has no room, the state stays Completed and the gift can be asked for again.
        if (sub == Gift && state.Status == AchieveState::Completed && Give(hero, *definition)) {
            state.Status = AchieveState::Rewarded;
            done = true;
        } else if (sub != Gift &&
                   state.Status == (sub == StartChallenge ? AchieveState::Open : AchieveState::Challenged)) {
            // The whole state is replaced, so kills counted earlier do not carry over into a
            // challenge or out of it.
            state = {sub == StartChallenge ? AchieveState::Challenged : AchieveState::Open};
            // With a ReqTime of 120, a start at 1000 ends at 1120; a kill at exactly 1120 still
            // counts.
            book.challengeEnds = now_ + definition->ReqTime;
            done = true;
        }
        hero.Say(WizAchieve, sub, definition->Id, u16(done));
    }

    static bool Give(Hero& hero, const AchieveDefinition& definition) {
        // With no item to give, the gift counts as given, so the achievement can still become
        // rewarded.
        if (definition.ItemNum == 0) return true;
        const int place = Stow(hero, NewItem(definition.ItemNum, u16(definition.ItemCount)));
        if (place >= 0) TellBagPlace(hero, place);
        return place >= 0;
    }

    // An id of 0 finds nothing and gives title 0, which is how the resets take a title off.
    static u16 TitleOf(u16 achievement) { return Find(achievement) ? Find(achievement)->TitleId : 0; }

    void Wear(Hero& hero, Book& book, u8 sub, u16 achievement) {
        (sub == AchieveSub::CoverTitle || sub == AchieveSub::ResetCoverTitle ? book.cover : book.skill) =
            achievement;
        // Always worked out from the cover, so a change of the skill title leaves it as it was.
        hero.coverTitle = TitleOf(book.cover);
        hero.Say(WizAchieve, sub, achievement);
        world_.Appear(hero);
    }

    // Messages and kills bring no time with them, so the last step's time is kept for them.
    void Step(double now) override { now_ = now; }

    void OnKilled(Being& killer, Being& victim) override {
        auto* hero = dynamic_cast<Hero*>(&killer);
        // Only a hero's victory over a creature counts; a fight between heroes does not.
        if (!hero || !dynamic_cast<Creature*>(&victim)) return;
        Book& book = books_[hero->id];
        ++book.hunts;
        for (const AchieveDefinition& definition : definitions) {
            AchieveState& state = book.states[definition.Id];
            // An overdue challenge is noticed at the next kill, not when its time runs out. This
            // must come before the count, or the late kill would still help to complete it.
            if (state.Status == AchieveState::Challenged && now_ > book.challengeEnds) state = {};
            // Timed achievements count only during a challenge, the others only while open, so
            // completed ones no longer change.
            const u8 counting = definition.ReqTime ? AchieveState::Challenged : AchieveState::Open;
            // The increment stands last so that it runs only for states that count. With a Need0
            // of 25, the first 24 kills go on to the next definition and the 25th falls through.
            if (definition.Type != Hunting || state.Status != counting || ++state.Count0 < definition.Need0)
                continue;
            state.Status = AchieveState::Completed;
            // The oldest drops out: {2, 1, 0} becomes {3, 2, 1} after achievement 3.
            book.recent = {definition.Id, book.recent[0], book.recent[1]};
            hero->Say(WizAchieve, AchieveSub::Completed, definition.Id);
        }
    }

    static void ShowTables(const Hero& hero) {
        // Two messages, marked 1 for achievements and 2 for titles, each with the number of its
        // entries ahead of them.
        auto out = ZoByteBuffer::Of(AchieveSub::Tables, u8(1), true, u16(std::size(definitions)));
        for (const AchieveDefinition& d : definitions)
            Add(out, d.Id, d.Type, d.Tab, d.TitleId, d.Point, d.ItemNum, d.ItemCount, d.ReqTime, d.Need0,
                d.Need1, GameText{d.Name}, GameText{d.Description});
        hero.SayPayload(WizAchieve, out);
        out = ZoByteBuffer::Of(AchieveSub::Tables, u8(2), true, u16(std::size(titles)));
        for (const AchieveTitle& t : titles)
            Add(out, t.Id, GameText{t.Name}, t.Str, t.Hp, t.Dex, t.Int, t.Mp, t.Attack, t.Defence,
                t.LoyaltyBonus, t.ExpBonus);
        hero.SayPayload(WizAchieve, out);
    }

    static void ShowStates(const Hero& hero, const Book& book) {
        auto out = ZoByteBuffer::Of(AchieveSub::States, book.cover, TitleOf(book.cover), book.skill,
                                    TitleOf(book.skill), u16(book.states.size()));
        // Before the first kill this holds only the starting entries and ids asked about; a kill
        // adds one for each definition.
        for (const auto& [id, state] : book.states) Add(out, id, state.Status, state.Count0, state.Count1);
        hero.SayPayload(WizAchieve, out);
    }

    static void ShowSummary(const Hero& hero, const Book& book) {
        constexpr u32 MinutesALevel = 37, Nobody = 0;
        std::array<u16, AchievementsFamily::Tabs> done{};
        u32 score = 0;
        for (const auto& [id, state] : book.states) {
            if (!state.Done()) continue;
            // Find cannot give null here, since states come from known definitions or from the two
            // a book starts with. Taking 1 or 2 out of the table would break that, and each Tab
            // must stay below Tabs.
            ++done[Find(id)->Tab];
            score += Find(id)->Point;
        }
        // The time is not measured but reckoned from the level: level 10 gives 370.
        auto out = ZoByteBuffer::Of(AchieveSub::Summary, hero.level * MinutesALevel, book.hunts, Nobody,
                                    Nobody, score);
        for (u16 id : book.recent) out.Write(id);
        for (u16 count : done) out.Write(count);
        hero.SayPayload(WizAchieve, out);
    }

    std::map<u16, Book> books_;
    double now_ = 0;
};

}  // namespace

void AddAchievements(GameWorld& world) { world.Install<Achievements>(); }

}  // namespace ZoMobile::Realm
