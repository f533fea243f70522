#pragma once

namespace ZoMobile {

/// How full a bar is; empty where there is no most.
inline float Share(int now, int most) { return most < 1 ? 0 : float(now) / float(most); }

}  // namespace ZoMobile
