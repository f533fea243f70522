#pragma once

#include <string>

#include "base/bytes.h"
#include "engine/draw/mesh.h"

namespace ZoMobile {

/// Reads the models of the classic client, which hold all levels of detail at once; only the finest is taken.
class ZoQ5PMesh {
public:
    /// None when the data is no such mesh. Places and texture coordinates stay as they are stored.
    static Ref<Mesh> Load(ByteSpan data, std::string name);
    static Ref<Mesh> LoadResource(const std::string& path);
};

}  // namespace ZoMobile
