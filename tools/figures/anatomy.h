#pragma once

#include "tools/figures/field.h"

namespace ZoMobile::Tools {

/// The reference figure's body, from which skin, clothes and armour are cut.
namespace Anatomy {

Body Trunk();
Body Arms();   ///< up to the wrists
Body Legs();   ///< down to the ankles
Body Hands();  ///< closed around a rod
Body Feet();
Body Neck();
Body Skull();  ///< the head without ears
Body Ears(float pointed);

/// All of it but the head, melted together.
const Body& Figure();

/// Places on the right arm, from the shoulder along it.
Vec3 OnArm(float along, float up = 0, float front = 0);
constexpr float ElbowAt = 0.285f, WristAt = 0.54f;

}  // namespace Anatomy

}  // namespace ZoMobile::Tools
