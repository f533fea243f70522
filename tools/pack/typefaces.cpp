#include "base/files.h"
#include "engine/canvas/built_in_faces.h"
#include "tools/pack/generators.h"

namespace ZoMobile::Tools {

/// From the system's font packages, so that the client shows the same letters on every device.
void CopyTypefaces(Pack& pack) {
    for (const auto& family : BuiltInFaces)
        for (const char* file : family) {
            std::filesystem::path path = std::string(SystemFonts) + file;
            std::string name = "Fonts/" + path.filename().string();
            if (pack.Files().contains(name)) continue;
            auto content = Files::Read(path);
            if (!content) throw DataError(path.string() + " is missing; tools/install brings it");
            pack.Add(name, std::move(*content));
        }
}

}  // namespace ZoMobile::Tools
