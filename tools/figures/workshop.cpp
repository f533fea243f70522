/*
 * Supplies the generators that fill a pack with models: AddFigures makes its files from two JSON
 * plans taken out of the pack, while AddBeasts needs no input. Figures come first in the list.
 */
#include "tools/pack/workshop.h"

#include "tools/figures/beasts.h"
#include "tools/figures/figures.h"

namespace ZoMobile::Tools {

static void AddFigures(Pack& pack) {
    const Bytes looks = pack.Take("plans/figures/figures.json"),
                motions = pack.Take("plans/figures/motions.json");
    for (auto& [path, content] : MakeFigures(AsText(looks), AsText(motions)))
        pack.Add(path, std::move(content));
}

static void AddBeasts(Pack& pack) {
    for (auto& [path, content] : MakeBeasts()) pack.Add(path, std::move(content));
}

std::vector<Generator> Generators() { return {AddFigures, AddBeasts}; }

}  // namespace ZoMobile::Tools
