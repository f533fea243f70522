#pragma once

#include <array>

#include "engine/draw/renderers/sprite.h"
#include "ui/layout/uif.h"

/// The pictures of the private window and its inbox. Their layouts only lend pictures and places; whatever is
/// missing has a plain colour.
namespace ZoMobile::WhisperArt {

inline constexpr const char *WindowLayout = "UI/ZO/re_whisper_open", *RowLayout = "UI/ZO/re_whisper_close";

/// An empty node where there is no such layout.
ZoUif::Node Open(const std::string& resource);
/// Its own, or that of its normal state.
Ref<Sprite> SpriteOf(const ZoUif::Node* node);
const ZoUif::Node* Child(const ZoUif::Node* node, std::size_t index);
/// One for each PartnerRank::FrameIndex.
using Frames = std::array<Ref<Sprite>, 7>;
Frames HeaderFrames(const ZoUif::Node* node);
Ref<Sprite> Sliced(std::string_view texture, float border);

}  // namespace ZoMobile::WhisperArt
