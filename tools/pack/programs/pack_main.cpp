#include "tools/pack/delivery.h"
#include "tools/pack/kept_work.h"

/// pack FOLDER ARCHIVE...: the workshops' archives as one, and divided as players get them.
int main(int count, char** arguments) {
    using namespace ZoMobile::Tools;
    return RunTool(count, arguments, 2, [](const Paths& paths) {
        JoinArchives({paths.begin() + 1, paths.end()}, paths[0] / "assets.zip");
        WriteDelivery(paths[0] / "assets.zip", paths[0] / "built_in.zip", paths[0] / "delivered");
    });
}
