#include "world/entities/register.h"

#include "actors/world_object_event.h"
#include "engine/scene/component_types.h"
#include "world/entities/session_bridge.h"
#include "world/entities/world_sync.h"

namespace ZoMobile {

void RegisterEntities() {
    ComponentTypes::Register<OnlineSessionBridge>("OnlineSessionBridge");
    ComponentTypes::Register<NetworkWorldSync>("NetworkWorldSync");
    ComponentTypes::Register<WorldObjectEvent>("WorldObjectEvent");
}

}  // namespace ZoMobile
