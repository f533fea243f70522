#include "base/async/background.h"
#include "tools/pack/kept_work.h"

/// pack_sources ARCHIVE CACHE ASSETS: every file of the folder as the client loads it, but for the plans of
/// the workshops.
int main(int count, char** arguments) {
    using namespace ZoMobile;
    using namespace ZoMobile::Tools;
    return RunTool(count, arguments, 3, [](const Paths& paths) {
        const KeptWork kept(paths[1]);
        std::vector<BackgroundTask<std::filesystem::path>> running;
        for (const auto& file : SourcesIn(paths[2])) {
            if (*file.lexically_relative(paths[2]).begin() == "plans") continue;
            running.push_back(InBackground([kept, folder = paths[2], file] {
                Pack source;
                source.AddAsItIs(folder, file);
                return kept.ArchiveOf(source, [&] {
                    Pack made;
                    made.AddSource(folder, file);
                    return made;
                });
            }));
        }
        for (auto& run : running) run.Wait();
        Paths archives;
        for (auto& run : running) archives.push_back(run.Take());
        JoinArchives(archives, paths[0]);
    });
}
