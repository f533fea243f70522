#pragma once

namespace ZoMobile {

/// The components that scenes and models of a world may carry. A start-up hook.
void RegisterEntities();

}  // namespace ZoMobile
