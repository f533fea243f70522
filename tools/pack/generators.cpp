/*
 * Runs the built-in generators one after another on the same pack. Most add their files
 * themselves; figures and beasts come back as lists of paths and contents, which the two helpers
 * here put in.
 */
#include "tools/pack/generators.h"

#include "tools/figures/beasts.h"
#include "tools/figures/figures.h"
#include "tools/zones/zones.h"

namespace ZoMobile::Tools {

static void AddFigures(Pack& pack) {
    constexpr auto looks = "figures/figures.json", motions = "figures/motions.json";
    // Without a description of looks there are no figures to make, and the motions are not asked
    // for either.
    if (!pack.Files().contains(looks)) return;
    const Bytes looksFile = pack.Take(looks), motionsFile = pack.Take(motions);
    for (auto& [path, content] : MakeFigures(AsText(looksFile), AsText(motionsFile)))
        pack.Add(path, std::move(content));
}

// Needs no source from the pack, so beasts are made on every run.
static void AddBeasts(Pack& pack) {
    for (auto& [path, content] : MakeBeasts()) pack.Add(path, std::move(content));
}

void Generate(Pack& pack) {
    CopyTypefaces(pack);
    AddStick(pack);
    AddTaskbar(pack);
    AddRankMarks(pack);
    AddZones(pack);
    BuildHalls(pack);
    BuildHallAir(pack);
    AddFigures(pack);
    AddBeasts(pack);
    PaintFightArt(pack);
    PaintSwitchWindow(pack);
    PaintCrests(pack);
    PaintVistas(pack);
    PaintLoginArt(pack);
}

}  // namespace ZoMobile::Tools
