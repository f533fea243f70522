#include "tools/pack/kept_work.h"

/// pack FOLDER ARCHIVE...: the workshops' archives as the client gets them.
int main(int count, char** arguments) {
    using namespace ZoMobile::Tools;
    return RunTool(count, arguments, 2, [](const Paths& paths) {
        JoinArchives({paths.begin() + 1, paths.end()}, paths[0] / "assets.zip");
    });
}
