#pragma once

#include <optional>
#include <string>

#include "base/object.h"
#include "engine/draw/renderers/sprite.h"

namespace ZoMobile {

/// What NPCs say and offer, by the ids that the server sends. Nothing where the content has no such text.
namespace QuestTexts {

/// "|" stands for a new line in these, and "<selfname>" for the own character.
const std::string* Talk(int id);
const std::string* Menu(int id);
/// The name of the speaker's portrait.
const std::string* TalkImage(int id);

inline constexpr auto PlainPortrait = "npc_base";
/// By its name below "UI/ZO/npcimg/"; none when there is no such picture.
Ref<Sprite> Portrait(const std::string& name);

}  // namespace QuestTexts

}  // namespace ZoMobile
