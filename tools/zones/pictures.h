#pragma once

#include "tools/drawing/painting.h"
#include "tools/pack/pack.h"

namespace ZoMobile::Tools {

/// The pictures that all zones share, below Zones/Pictures. They are nearly grey: their colours come from the
/// materials.
void AddZonePictures(Pack& pack);
/// One of those, or of what the ground is made of: "grass", "earth", "paving" and "rock".
Painting& ZonePicture(const std::string& name);

/// Pixel by pixel, several at once.
Painting Painted(int width, int height, const std::function<Color(int x, int y)>& color);
Painting Halved(Painting& picture);
/// Square pictures of one size, as a file of slices has them.
Painting Stacked(const std::vector<Painting*>& slices);

}  // namespace ZoMobile::Tools
