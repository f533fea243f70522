#pragma once

#include "tools/pack/pack.h"
#include "tools/zones/plan.h"

namespace ZoMobile::Tools {

/// Builds a thing on level ground as the template GrestanChunks/Props/NAME, of which chunks place copies.
/// Beside the kinds of things.h it knows "tent", and "campfire" and "flag", whose pictures move.
void AddChunkProp(Pack& pack, const std::string& name, const ZonePlan::Thing& thing);
/// What those two share.
void AddMovingPictures(Pack& pack);
std::string ChunkPropPath(const std::string& name);

}  // namespace ZoMobile::Tools
