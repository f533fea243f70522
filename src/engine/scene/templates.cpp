#include "engine/scene/templates.h"

#include "engine/scene/inner.h"

namespace ZoMobile {
inline namespace Engine {

void CopyWaitingTemplates() {}

}  // namespace Engine
}  // namespace ZoMobile
