#include "base/files.h"
#include "tools/pack/generators.h"

namespace ZoMobile::Tools {

/// From the system's font packages, so that the client shows the same letters on every device.
void CopyTypefaces(Pack& pack) {
    for (const char* file : {"opentype/inter/Inter-Regular.otf", "opentype/inter/Inter-Bold.otf",
                             "opentype/inter/Inter-Italic.otf", "opentype/inter/Inter-BoldItalic.otf",
                             "truetype/dejavu/DejaVuSans.ttf", "truetype/dejavu/DejaVuSans-Bold.ttf"}) {
        std::filesystem::path path = std::filesystem::path("/usr/share/fonts") / file;
        auto content = Files::Read(path);
        if (!content) throw DataError(path.string() + " is missing; tools/install brings it");
        pack.Add("Fonts/" + path.filename().string(), std::move(*content));
    }
}

}  // namespace ZoMobile::Tools
