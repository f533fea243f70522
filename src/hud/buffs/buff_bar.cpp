/*
 * Keeps the list of effects that run on the own character and turns magic events into changes of
 * it. Bind listens to the session and replays what already runs, TakeStep picks the steps that
 * concern the own character, and Begin adds an entry or restarts it. Entries leave through Remove,
 * which destroys their cards; OnFrame calls it on a slow tick for those that have run out.
 * Cancelling and extending send a request and note the wait, and one pair of extendPending fields
 * holds the single extension that awaits its answer.
 */
#include "hud/buffs/buff_bar.h"

#include <algorithm>

#include "catalogs/combat_skill_rules.h"
#include "catalogs/items/consumable_catalog.h"
#include "session/items/items.h"
#include "session/nearby/states.h"
#include "session/self/magic.h"
#include "session/self/self.h"
#include "session/self/zones.h"
#include "ui/taskbar.h"
#include "ui/widgets/item_icons.h"

namespace ZoMobile {

namespace Rules = ZoCombatSkillRules;

namespace {

// The first is how long a cancel or extend request counts as unanswered, the second the pause
// between two refreshes of the cards.
constexpr float AnswerSeconds = 2, TickSeconds = 0.2f;
constexpr std::uint32_t FirstScrollSkill = 500'000;

}  // namespace

void ZoActiveBuffBar::Bind(TarrowOnlineSession& session) {
    // OnCreated can give up before it makes the panel. Nothing is listened to then, so the
    // handlers below may rely on panel_ and canvas_.
    if (!panel_) return;
    Unbind();
    MagicFamily& magic = session.Magic();
    Listen(magic.OnMagicProcess, [this](const MagicProcessInfo& step) { TakeStep(step); });
    Listen(magic.OnBuffTypeExpired, [this](std::uint8_t type) {
        Remove([type](const Buff& buff) {
            const Skill* skill = ZoSkillCatalog::TryGet(buff.skillId);
            return skill && Rules::ExpiryMatches(type, *skill);
        });
    });
    Listen(magic.OnBuffExtended, [this](std::uint32_t skill, int seconds) { TakeExtended(skill, seconds); });
    Listen(session.Items().OnItemStackConsumed,
           [this](std::uint32_t item, std::uint32_t amount) { TakeConsumed(item, amount); });
    Listen(session.Zones().OnZoneTeleport, [this](std::uint16_t) { Clear(); });

    // The loop runs over a copy, because TakeStep can reach SetMagicSnapshotBuffType, which works
    // on the snapshots of the same MagicFamily.
    for (MagicBuffSnapshot running : std::vector(magic.ActiveMagicSnapshots())) {
        const int left = RoundToInt(std::ceil(running.EndsAt - Clock::Time()));
        // Begin counts from the present, so the step must carry what is left and not the full
        // length: 12.3 seconds left become 13. The clamp keeps the value within 16 bits.
        running.Magic.DurationSeconds = static_cast<std::int16_t>(Clamp(left, 0, 32767));
        if (left > 0) TakeStep(running.Magic);
    }
}

void ZoActiveBuffBar::Unbind() {
    Clear();
    recentItems_.clear();
}

void ZoActiveBuffBar::TakeStep(const MagicProcessInfo& step) {
    const Skill* skill = ZoSkillCatalog::TryGet(step.SkillId);
    // The step holds ids as signed 16-bit numbers. The cast brings those above 32767 back, so -1
    // compares as 65535.
    auto own = [this](std::int16_t id) { return std::uint16_t(id) == Session()->Self().OwnUserId(); };
    if (!skill || !(own(step.TargetId) || (own(step.CasterId) && Rules::TargetsSelf(*skill)))) return;
    if (step.Stage == SkillStep::Effect) return Begin(*skill, step);
    // A failure matters only as the refusal of the extension that is still awaited; other failed
    // casts pass without a message.
    if (step.Stage != SkillStep::Failure || Clock::Time() >= extendPendingUntil_ ||
        extendPendingSkill_ != skill->Id)
        return;
    extendPendingUntil_ = 0;
    ZoTaskbar::Notify(
        "Sunucu süre uzatmayı reddetti (buff'ın item'ı çantada olmalı, her buff bir kez uzar).");
}

// Settles the length first: the table's duration, an hour for stealth and its detection, or else a
// transformation, which needs a duration from the server. All returns come before the first
// change, so a rejected step leaves the running cards as they were.
void ZoActiveBuffBar::Begin(const Skill& skill, const MagicProcessInfo& step) {
    constexpr int LongestStealth = 3600;
    int duration = Rules::Duration(skill);
    const bool hides = duration < 1 && (Rules::IsStealth(skill) || Rules::IsStealthDetect(skill));
    const bool transform = duration < 1 && !hides;
    if (hides) duration = LongestStealth;
    if (transform && (!Rules::IsTransform(skill) || step.DurationSeconds < 1)) return;
    const bool typed = Rules::Type4Duration(skill) >= 1;
    if (typed && step.Y < 1) return;

    const int type = typed ? skill.Type4BuffType : 0;
    Session()->Magic().SetMagicSnapshotBuffType(skill.Id, type);
    // One transformation replaces another, and a buff replaces one of the same type. Type 0 means
    // no type and replaces nothing. The skill's own entry is spared, so a recast keeps its card
    // and place.
    Remove([&](const Buff& other) {
        return other.skillId != skill.Id &&
               ((transform && other.transform) || (type > 0 && other.buffType == type));
    });
    if (!Find(skill.Id)) AddCard(active_.emplace_back(Buff{.skillId = skill.Id}));

    // Looked up only now, since Remove and emplace_back both move entries within active_.
    Buff& buff = *Find(skill.Id);
    // The server's duration goes before the table's: with 0 from the server and 120 in the table,
    // the buff runs 120 seconds.
    const int seconds = step.DurationSeconds >= 1 ? step.DurationSeconds : duration;
    buff.buffType = type;
    buff.transform = transform;
    buff.untimed = hides && step.DurationSeconds < 1;
    // A recast counts as a new buff and may be extended once more.
    buff.extended = false;
    buff.startedAt = Clock::Time();
    buff.endsAt = buff.startedAt + float(seconds);
    buff.cancelPendingUntil = 0;
    buff.icon->SetSprite(IconOf(skill));
    buff.time->SetText(buff.untimed ? "" : Rules::SecondsLabel(seconds));
    buff.card->SetAlpha(1);
    LayOut();
    RefreshPicker();
}

// Handles both orders of events. If the effect is still to come, IconOf finds the item in
// recentItems_; if the card already stands, its icon is changed here.
void ZoActiveBuffBar::TakeConsumed(std::uint32_t itemId, std::uint32_t amount) {
    const Skill* skill = amount ? ZoConsumableCatalog::TryGetSkill(itemId) : nullptr;
    if (!skill || Rules::Duration(*skill) < 1) return;
    recentItems_[skill->Id] = {itemId, Clock::Time()};
    const Buff* buff = Find(skill->Id);
    if (!buff || buff->Remaining() <= 0) return;
    if (auto icon = ZoItemIcons::Get(itemId)) buff->icon->SetSprite(icon);
}

// erase_if asks the predicate exactly once for each entry, so the card can be destroyed inside it.
// The layout is redone only if something went; Clear on an empty list therefore never touches the
// panel.
void ZoActiveBuffBar::Remove(const std::function<bool(const Buff&)>& ended) {
    const auto removed = std::erase_if(active_, [&](const Buff& buff) {
        if (!ended(buff)) return false;
        buff.card->Owner().Destroy();
        return true;
    });
    if (removed) LayOut();
}

void ZoActiveBuffBar::Clear() {
    picker_.Close();
    Remove([](const Buff&) { return true; });
}

void ZoActiveBuffBar::OnFrame() {
    constexpr float TransformGrace = 2;
    // An open picker keeps the tick going without any buffs, as RefreshPicker is what closes it
    // when its time is over.
    if ((active_.empty() && !picker_.IsOpen()) || !Session() || Clock::Time() < nextTick_) return;
    nextTick_ = Clock::Time() + TickSeconds;
    Remove([this](const Buff& buff) {
        // The server may just have made it last longer.
        const bool extending = Clock::Time() < extendPendingUntil_ && extendPendingSkill_ == buff.skillId;
        // An entry that has run out stays while its extension is awaited, because TakeExtended
        // needs it to add the seconds to. A transformation also ends when the character's state
        // names another skill, but only after two seconds, which gives that state time to follow
        // the effect.
        return (buff.Remaining() <= 0 && !extending) ||
               (buff.transform && Clock::Time() - buff.startedAt > TransformGrace &&
                Session()->States().OwnTransformSkillId() != buff.skillId);
    });
    for (const Buff& buff : active_) ShowTime(buff);
    RefreshPicker();
    RefreshTip();
    ShowPanel();
}

// The pointer is good only until active_ next grows or shrinks.
Buff* ZoActiveBuffBar::Find(std::uint32_t skillId) {
    const auto found = std::ranges::find(active_, skillId, &Buff::skillId);
    return found == active_.end() ? nullptr : &*found;
}

std::string ZoActiveBuffBar::NameOf(std::uint32_t skillId) {
    const Skill* skill = ZoSkillCatalog::TryGet(skillId);
    return skill && !skill->Name.empty() ? skill->Name : std::to_string(skillId);
}

// ---- Ending one, and making one last longer

void ZoActiveBuffBar::Cancel(std::uint32_t skillId) {
    Buff* buff = Find(skillId);
    const Skill* skill = ZoSkillCatalog::TryGet(skillId);
    // Until the wait is over, further double taps send nothing. The card stays, dimmed by
    // ShowTime, until an event or its end time removes it.
    if (!buff || !skill || Clock::Time() < buff->cancelPendingUntil) return;
    if ((Rules::IsSupport(*skill) || buff->transform) && Session()->Magic().RequestCancelBuff(skillId))
        buff->cancelPendingUntil = Clock::Time() + AnswerSeconds;
}

bool ZoActiveBuffBar::CanExtend(const Buff& buff) {
    constexpr int Morals[] = {Rules::OnSelf, Rules::OnFriend, Rules::OnPartyMember, Rules::AroundParty, 11};
    const Skill* skill = ZoSkillCatalog::TryGet(buff.skillId);
    return !buff.extended && !buff.untimed && buff.buffType >= 1 && buff.skillId < FirstScrollSkill &&
           buff.Remaining() > 0 && skill && std::ranges::count(Morals, skill->Moral) > 0;
}

// True means that the picker is open, even if it has no buff to offer. A second extension cannot
// begin while one is unanswered.
bool ZoActiveBuffBar::BeginExtend(const UiRect* anchor) {
    if (Clock::Time() < extendPendingUntil_ || !panel_ || !canvas_) return false;
    picker_.Open(*canvas_, anchor);
    RefreshPicker();
    return true;
}

void ZoActiveBuffBar::Extend(std::uint32_t skillId) {
    picker_.Close();
    const Buff* buff = Find(skillId);
    // Checked again here, since the buff can run out or be replaced while the picker is open, and
    // a tap on a card comes here without the picker's selection.
    if (!buff || !CanExtend(*buff))
        return ZoTaskbar::Notify(buff && buff->extended ? "Bu buff zaten bir kez uzatıldı."
                                 : buff && skillId >= FirstScrollSkill
                                     ? "Bu scroll buff'ı uzatılamaz (sunucu kuralı)."
                                     : "Bu büyünün süresi uzatılamaz.");
    if (!Session()->Magic().RequestExtendBuff(skillId)) return;
    extendPendingSkill_ = skillId;
    extendPendingUntil_ = Clock::Time() + AnswerSeconds;
}

void ZoActiveBuffBar::TakeExtended(std::uint32_t skillId, int seconds) {
    // Ends the wait even if the card is gone, so that the next extension need not sit out the two
    // seconds.
    extendPendingUntil_ = 0;
    Buff* buff = Find(skillId);
    if (!buff) return;
    buff->extended = true;
    // Adds to the end, not to the present: 10 seconds left and 60 more make 70.
    buff->endsAt += float(seconds);
    ZoTaskbar::Notify(NameOf(skillId) + " süresi uzatıldı.");
}

}  // namespace ZoMobile
