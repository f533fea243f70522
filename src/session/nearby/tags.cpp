#include "session/nearby/tags.h"

#include "base/text.h"
#include "session/read_message.h"

namespace ZoMobile {

namespace {

enum Kind : std::uint8_t { Tags = 1, OwnTag = 3, Ranks = 14, OneRank = 15 };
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

void TagsFamily::HandleTagVarlock(ZoByteBuffer& in) {
    ReadMessage("ZOMOBILE_TAG: paket okunamadı", [&] {
        in.Skip(1);
        switch (in.ReadUInt8()) {
            case Tags:
                for (int count = in.ReadUInt16(); count > 0; --count) ReadTag(in);
                break;
            case OwnTag:
                in.Skip(1);  // whether the change was granted; the tag that follows counts either way
                ReadTag(in);
                break;
            case Ranks:
                for (int count = in.ReadUInt16(); count > 0; --count) ReadRank(in);
                break;
            case OneRank:
                ReadRank(in);
                break;
            default:
                return;
        }
        OnTagsChanged();
    });
}

void TagsFamily::ReadTag(ZoByteBuffer& in) {
    const std::uint16_t userId = in.ReadUInt16();
    std::string text = in.ReadZoText();
    const Vec3 color{in.ReadUInt8(), in.ReadUInt8(), in.ReadUInt8()};
    if (text.empty() || text == "-")
        tags_.erase(userId);
    else
        tags_[userId] = {std::move(text), Color(color / 255.0f, 1)};
}

void TagsFamily::ReadRank(ZoByteBuffer& in) {
    const std::uint16_t userId = in.ReadUInt16();
    std::string text = in.ReadZoText();
    if (text.empty() || TextLength(text) > LongestRank)
        ranks_.erase(userId);
    else
        ranks_[userId] = std::move(text);
}

}  // namespace ZoMobile
