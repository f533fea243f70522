#pragma once

namespace ZoMobile {

/// A new run of the client reads its tables, and what was made of them, again.
void ForgetTables();
/// What can be worn.
void UseItemTable();

}  // namespace ZoMobile
