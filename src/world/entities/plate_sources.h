#pragma once

namespace ZoMobile {

/// From now on nameplates learn titles, tags and military ranks from the session of their own client,
/// whichever that is when they ask. Sources that are there already stay.
void InstallPlateSources();

}  // namespace ZoMobile
