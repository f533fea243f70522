#pragma once

#include "engine/canvas/graphic.h"

namespace ZoMobile {

/// Sparks that rise slowly over a picture and fade.
class ZoPatchEmbers final : public Graphic {
public:
    void OnFrame() override;
    void Fill(Triangles& out) const override;

private:
    double next_ = 0;
};

}  // namespace ZoMobile
