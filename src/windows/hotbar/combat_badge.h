#pragma once

#include "engine/canvas/graphic.h"

namespace ZoMobile {

/// The badge on a combat button, drawn as shapes: a metal disc with cross-hairs, or with two swords.
class ZoCombatButtonGraphic final : public Graphic {
public:
    bool Target() const { return target_; }
    void SetTarget(bool target);
    void Fill(Triangles& out) const override;

private:
    bool target_ = false;
};

}  // namespace ZoMobile
