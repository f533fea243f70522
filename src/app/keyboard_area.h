#pragma once

namespace ZoMobile {

/// Where a desktop plays a phone, a shade shows what the phone's keyboard would cover. A start-up hook.
void ShowKeyboardArea();

}  // namespace ZoMobile
