/*
 * Keeps one decoded sprite for a clan, shared by all clients, and answers lookups with it or with
 * a flag for the grade. RequestIfNeeded sends the question through a session and notes it as
 * pending. The answer arrives through the subscriptions made in Boot; it is decoded, reduced and
 * stored, and OnMarkReady then tells listeners to look again. Boot has to run first, or no answer
 * reaches the store.
 */
#include "world/entities/plates/clan_marks.h"

#include <map>
#include <set>

#include "base/numbers.h"
#include "character/worn/clan/cape_appearance.h"
#include "content/content_resources.h"
#include "session/nearby/player_records.h"
#include "session/party/clan.h"
#include "session/session.h"
#include "world/entities/plates/clan_mark_pictures.h"
#include "world/entities/plates/nameplate.h"

namespace ZoMobile {

namespace {

// The longer side of a kept mark, in pixels.
constexpr int LargestKept = 64, Grades = 5;

struct Entry {
    std::uint16_t version = 0;
    Ref<Sprite> sprite;
};
// A new mark replaces the clan's old one, so a lookup for another version misses.
std::map<std::uint16_t, Entry> byClan;
/// An open request for a clan's mark: the version that it was made for, and who waits for the answer.
struct Request {
    std::uint16_t version = 0;
    Ref<const TarrowOnlineSession> session;
};
// One open request for a clan, whatever the version; while it stands, nothing more is asked.
std::map<std::uint16_t, Request> pending;
/// Clan and version. A server sends the mark that it has, whichever was wanted; asking again changes nothing.
std::set<std::pair<std::uint16_t, std::uint16_t>> answered;
std::array<Ref<Sprite>, Grades> gradeFlags;

Picture ReduceLargeMark(Picture picture) {
    // A mark of 256 by 128 gives 4 and becomes 64 by 32.
    const double times = double(std::max(picture.width, picture.height)) / LargestKept;
    if (times <= 1) return picture;
    // A side of 1 divided by 4 would round to 0, so one pixel is the least.
    auto reduced = [&](int size) { return std::max(1, RoundToInt(size / times)); };
    return Resampled(picture, reduced(picture.width), reduced(picture.height));
}

/// Any client may ask for those again.
void ForgetRequestsOf(const TarrowOnlineSession& session) {
    std::vector<std::uint16_t> lost;
    std::erase_if(pending, [&](const auto& request) {
        const bool its = request.second.session == &session;
        if (its) lost.push_back(request.first);
        return its;
    });
    // Told after the erasing is done, since a listener may ask again and so write to pending.
    for (std::uint16_t clan : lost) ZoClanMarkStore::OnMarkReady(clan);
}

}  // namespace

void ZoClanMarkStore::Boot() {
    static Subscription marks, outdated, lost;
    // A second Boot ends the earlier subscriptions, so no event is handled twice.
    marks.End();
    outdated.End();
    lost.End();
    marks = ClanFamily::OnClanMark.Subscribe(StoreMark);
    outdated = ClanFamily::OnClanMarksOutdated.Subscribe(Clear);
    lost = ClanFamily::OnClanMarkRequestsLost.Subscribe(ForgetRequestsOf);
    byClan.clear();
    pending.clear();
    answered.clear();
    gradeFlags = {};
}

void ZoClanMarkStore::RequestIfNeeded(TarrowOnlineSession& session, std::uint16_t clan,
                                      std::uint16_t version) {
    // Without a grade, Resolve finds a stored mark of this version or nothing, never a flag.
    if (clan == 0 || version == 0 || pending.contains(clan) || Resolve(clan, version)) return;
    // Noted as pending when the session accepts the request; otherwise a later call tries again.
    if (!answered.contains({clan, version}) && session.Clan().RequestClanMark(clan))
        pending[clan] = {version, &session};
}

void ZoClanMarkStore::StoreMark(std::uint16_t clan, std::uint16_t version, ByteSpan image) {
    // Taken out before the checks, so that an empty or broken answer closes the request too.
    const auto request = pending.extract(clan);
    if (clan == 0 || image.empty()) return;
    auto decoded = DecodeClanMark(image);
    if (!decoded)
        return Log::Warn("ZOMOBILE_CLAN_MARK: unsupported image for clan {} ({} bytes)", clan, image.size());
    Picture picture = ReduceLargeMark(std::move(*decoded));
    const auto texture = Texture::Make(picture.width, picture.height, std::move(picture.pixels));
    texture->name = "ClanMark_" + std::to_string(clan) + "_v" + std::to_string(version);
    byClan[clan] = {version, Sprite::Whole(texture)};
    // Holds the version asked for, not the one received. If 5 was wanted and 4 came, Resolve still
    // misses 5, and this stops listeners from asking for ever.
    if (request) answered.insert({clan, request.mapped().version});
    OnMarkReady(clan);
}

Ref<Sprite> ZoClanMarkStore::Resolve(std::uint16_t clan, std::uint16_t version, std::uint8_t grade) {
    const auto found = byClan.find(clan);
    if (found != byClan.end() && (version == 0 || version == found->second.version))
        return found->second.sprite;
    return GradeFlag(grade);
}

Ref<Texture> ZoClanMarkStore::ResolveTexture(std::uint16_t clan, std::uint16_t version, std::uint8_t grade) {
    const Ref<Sprite> sprite = Resolve(clan, version, grade);
    return sprite ? sprite->Picture() : nullptr;
}

Ref<Sprite> ZoClanMarkStore::GradeFlag(std::uint8_t grade) {
    if (grade < 1 || grade > Grades) return nullptr;
    Ref<Sprite>& flag = gradeFlags[grade - 1];
    if (flag) return flag;
    // Grade 1 is the file ending in 00, grade 5 the one in 04.
    const std::string path = "UI/ZO/mark_flag0" + std::to_string(grade - 1);
    auto texture = ZoContentResources::Load<Texture>(path + "_64x64");
    if (!texture) texture = ZoContentResources::Load<Texture>(path);
    // A failed load is not remembered; the next call tries again.
    if (!texture) return nullptr;
    texture->filter = TextureFilter::Point;
    return flag = Sprite::Whole(texture);
}

void ZoClanMarkStore::Clear() {
    std::set<std::uint16_t> dropped;
    // The maps are emptied before listeners hear of it, and a clan found in both is told of once.
    for (const auto& [clan, entry] : std::exchange(byClan, {})) dropped.insert(clan);
    for (const auto& [clan, request] : std::exchange(pending, {})) dropped.insert(clan);
    answered.clear();
    for (std::uint16_t clan : dropped) OnMarkReady(clan);
}

void ShowClanMark(SceneObject& actor, TarrowOnlineSession& session, const ClanLook& clan) {
    ZoClanMarkStore::RequestIfNeeded(session, clan.ClanId, clan.ClanMarkVersion);
    const Ref<Sprite> mark = ZoClanMarkStore::Resolve(clan.ClanId, clan.ClanMarkVersion);
    if (auto* plate = actor.Get<ZoNameplate>()) plate->SetClanMark(mark);
    // Version 0 may still find a mark for the plate, but the cape then gets none.
    ZoCapeAppearance::ApplyClanMark(actor, mark && clan.ClanMarkVersion ? mark->Picture() : nullptr);
}

}  // namespace ZoMobile
