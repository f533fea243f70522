#include "tools/pack/delivery.h"
#include "tools/pack/kept_work.h"

/// pack FOLDER ARCHIVE... SOURCES: the archives as one, and divided as players get them. What is written by
/// hand stands in the last one, and takes the place of what the workshops make.
int main(int count, char** arguments) {
    using namespace ZoMobile::Tools;
    return RunTool(count, arguments, 2, [](const Paths& paths) {
        JoinArchives({{paths.back()}, {paths.begin() + 1, paths.end() - 1}}, paths[0] / "assets.zip");
        WriteDelivery(paths[0] / "assets.zip", paths[0] / "built_in.zip", paths[0] / "delivered");
    });
}
