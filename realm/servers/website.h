#pragma once

#include "base/json.h"

namespace ZoMobile::Realm {

class Certificate;
class ServerLoop;
struct Common;

/// Stands in for the game's website, which tells what characters wear beyond their armour: to whoever knows
/// the password of their account, and on a public page for each. Returns the section "website" of a
/// deployment file.
JsonValue OpenWebsite(ServerLoop& loop, const Certificate& certificate, const Common& common);

}  // namespace ZoMobile::Realm
