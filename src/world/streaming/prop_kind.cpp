/*
 * Sorts a renderer into tree, decor, structure or other by looking for known pieces of words in
 * its names. Classify joins the names of the object, its materials and their pictures into one
 * text; ClassifyName lowers it and tries the three tables in turn.
 */
#include "world/streaming/prop_kind.h"

#include <algorithm>
#include <span>

#include "base/text.h"
#include "engine/draw/pictures.h"
#include "engine/draw/renderers/renderer.h"

namespace ZoMobile {

namespace {

// Pieces in these tables must be lower case, since the text is lowered before the search.
constexpr std::string_view Trees[] = {"tree",   "leap",   "branch", "palm",    "bush",      "root",
                                      "flower", "gras",   "cactus", "cacleaf", "browntree", "graytree",
                                      "dunbul", "dumbul", "gasy",   "3t_tr",   "treepost",  "tr_jk",
                                      "tr_mn",  "yela",   "yelb"};
constexpr std::string_view Decorations[] = {"fence",    "fens",  "rope", "flag",   "lamp",     "torch",
                                            "cart",     "drum",  "fish", "soccer", "net",      "board",
                                            "alpha_zz", "smoke", "fire", "halo",   "bindpoint"};
constexpr std::string_view Structures[] = {
    "house",  "tent",         "wall",        "gate",      "fort",      "tower",    "roof",
    "brick",  "straw",        "bridge",      "booth",     "shrine",    "mine",     "ship",
    "cast",   "door",         "watchtower",  "stwall",    "sandcast",  "beltower", "well",
    "pillar", "sculpture",    "wal",         "chimyo",    "gidung",    "frontier", "grestan2020",
    "jedans", "jojo_grestan", "stone_house", "wood_bung", "wood_booth"};

bool ContainsAny(std::string_view text, std::span<const std::string_view> fragments) {
    return std::ranges::any_of(fragments,
                               [&](std::string_view piece) { return text.find(piece) != text.npos; });
}

}  // namespace

GrestanPropCategory GrestanPropKind::Classify(const Renderer* renderer) {
    if (!renderer) return GrestanPropCategory::Other;
    std::string text = renderer->Owner().Name();
    for (const auto& material : renderer->Materials()) {
        if (!material) continue;
        // The space keeps a piece from arising across two names: "hero" and "otter" run together
        // would hold "root".
        text += ' ' + material->name;
        if (const auto picture = material->MainPicture()) text.append(1, ' ').append(PlainName(*picture));
    }
    return ClassifyName(text);
}

GrestanPropCategory GrestanPropKind::ClassifyName(std::string_view text) {
    const std::string lower = LowerInvariant(text);
    using enum GrestanPropCategory;
    // The first table with a match wins, wherever in the text it lies: "firewall" is Decor by
    // "fire", though "wal" is a structure's piece, and a house whose picture is named "grass" is a
    // Tree. A new piece therefore also takes names away from the tables after its own.
    return ContainsAny(lower, Trees)         ? Tree
           : ContainsAny(lower, Decorations) ? Decor
           : ContainsAny(lower, Structures)  ? Structure
                                             : Other;
}

}  // namespace ZoMobile
