
/*
 * Makes the effect files from plans that are read out of the pack by name when asked for, and adds
 * them to it.
 */
#include "tools/pack/workshop.h"
#include "tools/effects/plan.h"

namespace ZoMobile::Tools {

static void AddEffects(Pack& pack) {
    auto read = [&](const std::string& name) {
        return std::string(AsText(pack.Take("plans/effects/" + name)));
    };
    for (auto& [path, bytes] : MakeEffects(read)) pack.Add(path, std::move(bytes));
}

std::vector<Generator> Generators() { return {AddEffects}; }

}  // namespace ZoMobile::Tools
