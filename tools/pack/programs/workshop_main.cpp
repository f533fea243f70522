/*
 * Runs the generators of a workshop in parallel on copies of the same sources, and joins what they
 * add into one archive. KeptWork skips all of that when the sources and the program are unchanged.
 */
#include <future>

#include "base/files.h"
#include "tools/pack/kept_work.h"
#include "tools/pack/workshop.h"

/// NAME ARCHIVE CACHE ASSETS [SOURCE...]: what the workshop's generators make of those sources.
int main(int count, char** arguments) {
    using namespace ZoMobile;
    using namespace ZoMobile::Tools;
    return RunTool(count, arguments, 3, [](const Paths& paths) {
        Pack sources;
        // Paths begin after the program's name, so the first source is number 3.
        for (std::size_t i = 3; i < paths.size(); ++i) sources.AddAsItIs(paths[2], paths[i]);
        const auto archive = KeptWork(paths[1]).ArchiveOf(sources, [&] {
            std::vector<std::future<Pack>> running;
            for (Generator generate : Generators())
                running.push_back(std::async(std::launch::async, [&sources, generate] {
                    Pack pack = sources;
                    generate(pack);
                    return pack;
                }));
            Pack made;
            // Results are collected in the order of the generators, whichever ends first. A path
            // that two of them make throws in Add.
            for (auto& run : running) {
                const Pack pack = run.get();
                for (const auto& [path, content] : pack.Files())
                    if (!sources.Files().contains(path)) made.Add(path, content);
            }
            return made;
        });
        JoinArchives({{archive}}, paths[0]);
    });
}
