#include "base/files.h"
#include "engine/canvas/text/built_in_faces.h"
#include "tools/pack/pack.h"

namespace ZoMobile::Tools {

/// From the system's font packages, so that the client shows the same letters on every device.
static void Copy(Pack& pack, const std::string& file, const std::string& folder) {
    std::filesystem::path path = SystemFonts + file;
    std::string name = folder + path.filename().string();
    if (pack.Files().contains(name)) return;
    auto content = Files::Read(path);
    if (!content) throw DataError(path.string() + " is missing; tools/install brings it");
    pack.Add(name, std::move(*content));
}

void CopyTypefaces(Pack& pack) {
    for (const auto& family : BuiltInFaces)
        for (const char* file : family) Copy(pack, file, "Fonts/");
    Copy(pack, "opentype/inter/Inter-SemiBold.otf", "UI/FarholtZO/Fonts/");
}

}  // namespace ZoMobile::Tools
