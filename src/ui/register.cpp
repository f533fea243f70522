/*
 * Ties BackgroundFlicker to the name under which ComponentTypes knows it.
 */
#include "ui/register.h"

#include "engine/scene/component_types.h"
#include "ui/widgets/background_flicker.h"

namespace ZoMobile {

void RegisterUi() { ComponentTypes::Register<BackgroundFlicker>("BackgroundFlicker"); }

}  // namespace ZoMobile
