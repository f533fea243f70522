/*
 * Keeps one process-wide path that Use replaces and Store returns by reference.
 */
#include "net/certificates.h"

namespace ZoMobile::Certificates {

static std::filesystem::path trusted;

void Use(const std::filesystem::path& store) { trusted = store; }
const std::filesystem::path& Store() { return trusted; }

}  // namespace ZoMobile::Certificates
