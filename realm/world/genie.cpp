/*
 * Keeps each hero's time for the automatic hunt and switches the hunt on and off: on request, when
 * the time runs out, and on a new connection. Acts inside the hunt's packet are unwrapped and
 * heard again as ordinary packets. The same per-hero entry holds a party pass, compared with what
 * others say in chat, and a summoned guard, which Step sends against those who fight its master.
 * Handlers that return false leave the packet to other features too.
 */
#include "realm/party/parties.h"
#include "realm/world/feature.h"
#include "realm/world/skills.h"

namespace ZoMobile::Realm {

namespace {

/// The automatic hunt: its hours, the acts that travel inside its packet, the code that brings others into a
/// party, and the mages' guard.
class Genie final : public Feature {
public:
    explicit Genie(GameWorld& world) : Feature(world) {
        On(WizGenie, OwnMode, &Genie::Control);
        On(WizGenie, Acts, &Genie::Act);
        On(WizGamestart, &Genie::Connected);
        On(Varlock, Reconnect, &Genie::Connected);
        On(Varlock, PartyPass, &Genie::SetPass);
        On(WizChat, &Genie::Overhear);
        On(WizMagicProcess, &Genie::Summon);
    }

private:
    static constexpr u8 OwnMode = 1, Acts = 2, PartyPass = 0xE8, Reconnect = 0xF6;
    enum Sub : u8 { Options = 2, Start = 4, Stop = 5, Hours = 6, PlayerMode = 7 };
    static constexpr double Hour = 3600, Never = 1e12;

    struct Hunter {
        double seconds = 96 * Hour;
        std::string pass;
        Creature* guard = nullptr;

        // Rounds up, so that 0 means no time at all: 3601 seconds count as 2 hours, 1 second as 1.
        u16 HoursLeft() const { return u16(std::ceil(std::max(seconds, 0.0) / Hour)); }
    };

    // ---- On and off

    void Control(Hero& hero, ZoByteBuffer& in) {
        constexpr u16 refused = 0;
        const u8 sub = in.ReadUInt8();
        if (sub == Options) hero.Say(WizGenie, OwnMode, Options, Bytes(100));
        if (sub == Stop) Switch(hero, false);
        if (sub != Start) return;
        // The lookup creates the entry on first use, with its 96 hours. A dead hero, or one
        // without time, falls through to the refusal.
        if (hero.Alive() && hunters_[&hero].HoursLeft() > 0) return Switch(hero, true);
        hero.Say(WizGenie, OwnMode, Start, refused);
    }

    void Switch(Hero& hero, bool on) {
        constexpr u16 accepted = 1;
        hero.hunts = on;
        hero.Say(WizGenie, OwnMode, on ? Start : Stop, accepted, hunters_[&hero].HoursLeft());
        // The hero has had its own answer with the hours, so the last argument leaves it out here.
        world_.TellPayload(hero, WizGenie, ZoByteBuffer::Of(OwnMode, PlayerMode, hero.id, on), &hero);
    }

    /// A hunt outlasts a change of zone, but not its connection.
    bool Connected(Hero& hero, ZoByteBuffer&) {
        if (hero.hunts) Switch(hero, false);
        return false;
    }

    void OnEntered(Hero& hero) override { hero.Say(WizGenie, OwnMode, Hours, hunters_[&hero].HoursLeft()); }

    void Act(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 opcodes[] = {WizMove, WizRotate, WizAttack, WizMagicProcess};
        const u8 act = in.ReadUInt8();
        // Acts count from 1, so 0 must be turned away before the subtraction below: 3 becomes
        // opcodes[2], WizAttack.
        if (act < 1 || act > std::size(opcodes)) return;
        auto inner = ZoByteBuffer::Of(in.ReadBytes(in.Remaining()));
        world_.Hear(hero, opcodes[act - 1], inner);
    }

    void Step(double now) override {
        const double passed = now - std::exchange(steppedAt_, now);
        for (auto& [hero, hunter] : hunters_) {
            // Stands before the check of the hunt, because the guard fights whether or not its
            // master hunts.
            if (hunter.guard && hunter.guard->Alive()) Guard(*hero, *hunter.guard);
            if (!hero->hunts || !hero->player) continue;
            const u16 before = hunter.HoursLeft();
            hunter.seconds -= passed;
            if (hunter.HoursLeft() != before) hero->Say(WizGenie, OwnMode, Hours, hunter.HoursLeft());
            if (hunter.HoursLeft() == 0) Switch(*hero, false);
        }
    }

    // ---- Parties

    void SetPass(Hero& hero, ZoByteBuffer& in) {
        const bool on = in.ReadUInt8() != 0;
        // The plus sign is part of the stored pass, so abc is matched by +abc in chat. Switching
        // off stores an empty pass, which Overhear does not match.
        hunters_[&hero].pass = on ? "+" + in.ReadZoText() : "";
    }

    bool Overhear(Hero& hero, ZoByteBuffer& in) {
        in.Skip(1);
        const std::string text = in.ReadZoText();
        for (auto& [host, hunter] : hunters_)
            if (host != &hero && host->player && !text.empty() && hunter.pass == text)
                world_.Get<Parties>().Invite(*host, &hero);
        return false;
    }

    // ---- The guard

    bool Summon(Hero& hero, ZoByteBuffer& in) {
        constexpr u32 guardSkill = 826;
        constexpr i16 guardPrototype = 8850;
        const SkillAct act = SkillAct::Read(in);
        if (act.step != SkillAct::Effect || act.skill % 1000 != guardSkill) return false;
        const int mana = hero.mp;
        SkillRules(world_, hero).Take(act);
        // Take returns nothing, so success is read from the mana, which Pay lowers before the
        // skill works. This holds only for a skill that costs mana.
        if (hero.mp == mana) return true;  // refused

        // A reference into the map, so that the creature made below is kept and later summonings
        // move and heal it instead of adding another.
        Creature*& guard = hunters_[&hero].guard;
        if (!guard) guard = &world_.Add(MakeTownsman("Muhafız", guardPrototype, hero.position));
        // Leaves view at its old place before zone and position change, and appears again at the
        // new one.
        world_.Vanish(*guard);
        guard->zone = hero.zone;
        guard->position = guard->home = hero.position + Vec3(2, 0, 1);
        guard->hp = guard->maxHp = 600;
        world_.Appear(*guard);
        return true;
    }

    /// It fights whoever fights its master.
    void Guard(const Hero& master, Creature& guard) {
        if (guard.foe) return;
        for (const auto& [id, being] : world_.Everybody())
            if (being->foe == master.id && being->Alive()) guard.foe = id;
    }

    void OnKilled(Being&, Being& victim) override {
        for (auto& [hero, hunter] : hunters_)
            if (hunter.guard == &victim) victim.backAt = Never;
    }

    void OnLeft(Hero& hero) override {
        // The pointer stays in the entry, so the next summoning brings back this same creature.
        Creature* guard = hunters_[&hero].guard;
        if (!guard) return;
        guard->hp = 0;
        guard->backAt = Never;
        world_.Vanish(*guard);
    }

    // Keyed by address, so an entry fits its hero only as long as the hero stays at one place in
    // memory.
    std::map<Hero*, Hunter> hunters_;
    double steppedAt_ = 0;
};

}  // namespace

void AddGenie(GameWorld& world) { world.Install<Genie>(); }

}  // namespace ZoMobile::Realm
