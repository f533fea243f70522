#pragma once

namespace ZoMobile {

/// The first scene as long as there is no login page: says what this client knows and has.
void BuildWelcome();

}  // namespace ZoMobile
