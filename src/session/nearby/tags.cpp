/*
 * Keeps the tags and military ranks of players in two tables by user id and answers lookups from
 * them. Tag messages and the packet of the balances fill the tables through ReadTag and ReadRank,
 * which raise no event themselves; their callers raise OnTagsChanged once after reading. Answers
 * to a tag change and the details of an inspected player are passed on as events and not stored.
 */
#include "session/nearby/tags.h"

#include "base/text.h"
#include "session/read_message.h"

namespace ZoMobile {

namespace {

enum Kind : std::uint8_t {
    Choose = 0,
    Tags = 1,
    Change = 2,
    OwnTag = 3,
    CardNeeded = 4,
    Taken = 5,
    Failed = 6,
    Ranks = 14,
    OneRank = 15
};
constexpr std::uint8_t VarlockTagInfo = 0xD1, VarlockCoin64ViewInfo = 0xF5;
constexpr int LongestRank = 24;

}  // namespace

const PlayerTag* TagsFamily::TryGetPlayerTag(std::uint16_t userId) const {
    const auto found = tags_.find(userId);
    return found == tags_.end() ? nullptr : &found->second;
}

std::string TagsFamily::MilitaryRankOf(std::uint16_t userId) const {
    const auto found = ranks_.find(userId);
    return found == ranks_.end() ? "" : found->second;
}

void TagsFamily::ClearTags() {
    tags_.clear();
    ranks_.clear();
}

void TagsFamily::NoteNewId(std::uint16_t before, std::uint16_t now) {
    auto move = [=](auto& texts) {
        auto own = texts.extract(before);
        // Whatever stood under the new id belonged to somebody else and goes even when the old id
        // had no text. It must go before the insert, which would not replace an existing entry.
        texts.erase(now);
        if (!own) return;
        own.key() = now;
        texts.insert(std::move(own));
    };
    if (before == now) return;
    move(tags_);
    move(ranks_);
    OnTagsChanged();
}

bool TagsFamily::SendTagChange(std::string_view tag, std::uint32_t color) {
    tag = Trimmed(tag);
    // The length is counted after trimming. Of the colour the three lower bytes are sent, lowest
    // first: 0x0000FF goes out as 255, 0, 0, and the top byte is dropped.
    return link_.MayPlay() && !tag.empty() && TextLength(tag) <= LongestTag &&
           link_.Send(Varlock, VarlockTagInfo, Change, GameText{tag}, std::uint8_t(color),
                      std::uint8_t(color >> 8), std::uint8_t(color >> 16));
}

// Returns false on success too, since the result says whether the packet is used up.
bool TagsFamily::ReadSelfTagFromUiInfo(ZoByteBuffer& in) {
    try {
        in.Skip(43);
        const std::uint16_t userId = in.ReadUInt16();
        in.ReadZoText();
        in.Skip(9);
        ReadTag(in, userId);
    } catch (const ShortRead&) {
        // Not every server sends a tag with the balances.
        return false;
    }
    OnTagsChanged();
    return false;
}

bool TagsFamily::HandleViewInfoVarlock(ByteSpan payload) {
    constexpr std::size_t QuestsAndPerks = 84, FirstPerk = 58;
    if (payload[0] == VarlockCoin64ViewInfo) return OnViewInfoCoins(ReadAt<std::uint64_t>(payload, 1)), true;
    // The perks fill the payload exactly: 13 levels of 2 bytes from offset 58 end at 84. A change
    // to either constant or to the perk count has to keep this sum.
    if (payload.size() != QuestsAndPerks) return false;
    ByteReader in(payload.subspan(FirstPerk));
    std::array<std::uint16_t, ViewInfoPerkCount> perks;
    for (std::uint16_t& level : perks) level = in.U16();
    OnViewInfoPerks(perks);
    return true;
}

void TagsFamily::HandleTagVarlock(ZoByteBuffer& in) {
    ReadMessage("ZOMOBILE_TAG: paket okunamadı", [&] {
        in.Skip(1);
        switch (in.ReadUInt8()) {
            case Tags:
                for (int count = in.ReadUInt16(); count > 0; --count) ReadTag(in, in.ReadUInt16());
                break;
            case OwnTag: {
                const bool granted = in.ReadUInt8() == 0;
                const std::string tag = ReadTag(in, in.ReadUInt16());
                // Raised before the result, so whoever hears of the success already finds the new
                // tag in the table. The tag is stored even when the first byte is not 0; only the
                // message is left out then.
                OnTagsChanged();
                if (granted) OnTagResult("Tag değiştirildi: " + tag, true);
                return;
            }
            case Choose:
                return OnTagChangeRequested();
            case CardNeeded:
                return OnTagResult(
                    "Tag değiştirmek için Tag kartı gerekli (" + std::to_string(TagChangeItemId) + ").",
                    false);
            case Taken:
                return OnTagResult("Bu tag zaten kullanılıyor.", false);
            case Failed:
                return OnTagResult("Tag değiştirilemedi.", false);
            case Ranks:
                for (int count = in.ReadUInt16(); count > 0; --count) ReadRank(in);
                break;
            case OneRank:
                ReadRank(in);
                break;
            default:
                return;
        }
        // Reached only by the kinds that changed a table and did not return above.
        OnTagsChanged();
    });
}

std::string TagsFamily::ReadTag(ZoByteBuffer& in, std::uint16_t userId) {
    std::string text = in.ReadZoText();
    // The braces matter: they guarantee reading from left to right, so red, green and blue keep
    // their order. All reads come before the table is touched, so a tag that is cut off leaves the
    // old one in place.
    const Vec3 color{in.ReadUInt8(), in.ReadUInt8(), in.ReadUInt8()};
    if (text.empty() || text == "-")
        tags_.erase(userId);
    else
        tags_[userId] = {text, Color(color / 255.0f, 1)};
    return text;
}

void TagsFamily::ReadRank(ZoByteBuffer& in) {
    const std::uint16_t userId = in.ReadUInt16();
    std::string text = in.ReadZoText();
    // A rank that is too long is treated like none and also removes the one known before.
    if (text.empty() || TextLength(text) > LongestRank)
        ranks_.erase(userId);
    else
        ranks_[userId] = std::move(text);
}

}  // namespace ZoMobile
