#include "base/async/background.h"
#include "tools/pack/kept_work.h"
#include "tools/pack/recipes.h"

/// pack_sources ARCHIVE CACHE ASSETS: every file of the folder as the client loads it, but for the plans of
/// the workshops. What has its form already takes the place of what is made of another source.
int main(int count, char** arguments) {
    using namespace ZoMobile;
    using namespace ZoMobile::Tools;
    return RunTool(count, arguments, 3, [](const Paths& paths) {
        const KeptWork kept(paths[1]);
        std::vector<std::pair<bool, BackgroundTask<std::filesystem::path>>> running;
        for (const auto& file : SourcesIn(paths[2])) {
            if (*file.lexically_relative(paths[2]).begin() == "plans") continue;
            const Recipe* recipe = FindRecipe(file.filename().string());
            const bool asItIs = !recipe || recipe->source == recipe->packed;
            running.emplace_back(asItIs, InBackground([kept, folder = paths[2], file] {
                                     Pack source;
                                     source.AddAsItIs(folder, file);
                                     return kept.ArchiveOf(source, [&] {
                                         Pack made;
                                         made.AddSource(folder, file);
                                         return made;
                                     });
                                 }));
        }
        for (auto& [asItIs, run] : running) run.Wait();
        Paths ready, made;
        for (auto& [asItIs, run] : running) (asItIs ? ready : made).push_back(run.Take());
        JoinArchives({ready, made}, paths[0]);
    });
}
