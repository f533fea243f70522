/*
 * Turns a picture id and a prototype id into a model template by trying one name after another
 * until something loads. Get and TryGetReady run the same search and differ only in the loader:
 * one blocks, the other may report that a load is still under way. In that case the search ends as
 * pending, and a later call repeats it from the start. What the set by picture ids yields is
 * remembered by model stem, so that later pictures with the same stem can borrow it.
 */
#include "world/entities/npcs/npc_visuals.h"

#include <map>
#include <string>
#include <vector>

#include "base/log.h"
#include "catalogs/lazy_table.h"
#include "catalogs/npc_tables.h"
#include "content/async_cache.h"

namespace ZoMobile {

namespace {

/// False while the model still loads.
using Loader = bool (*)(const std::string& path, Ref<ObjectTemplate>& model);

bool LoadLater(const std::string& path, Ref<ObjectTemplate>& model) {
    return ZoAsyncResourceCache::TryLoad(path, model);
}

bool LoadNow(const std::string& path, Ref<ObjectTemplate>& model) {
    model = ZoAsyncResourceCache::Load<ObjectTemplate>(path);
    return true;
}

/// Pictures whose models look alike.
int AliasOf(int picture) {
    // One step only, from the picture asked for to the one to try: 5835 gives 5834, while 5834 is
    // no key and gives 0, which Candidates drops.
    static const std::map<int, int> aliases = {
        {5835, 5834},   {5878, 5834},   {5879, 5834},   {28009, 5834},  {28010, 5834}, {30210, 30030},
        {30211, 30030}, {30310, 30030}, {30311, 30030}, {30081, 30010}, {5300, 5301},  {5302, 5301},
        {5303, 5301},   {5304, 5301},   {5400, 5401},   {5402, 5401},   {5403, 5401},  {5404, 5401}};
    const auto found = aliases.find(picture);
    return found == aliases.end() ? 0 : found->second;
}

/// Model names of pictures in the other set; it grows with what was found there.
LazyTable<std::map<std::string, int>> picturesByStem{[] {
    std::map<std::string, int> first;
    // Known from the start, so that their stems lead to them before any search has found them. Of
    // two pictures with one stem, emplace keeps the first.
    for (int picture : {30030, 5834, 5301, 5401})
        first.emplace(ZoNpcLooksCatalog::ModelStemFor(picture), picture);
    return first;
}};

/// The same thing of the other nation, or without its effects.
std::string RelatedStem(std::string stem) {
    // The ending goes first, so that the other rules see the bare name: "obj_dorvak_x_nofx"
    // becomes "obj_aurenth_x".
    if (stem.ends_with("_nofx")) stem.resize(stem.size() - 5);
    if (stem.starts_with("obj_dorvak_")) return "obj_aurenth_" + stem.substr(11);
    if (stem.starts_with("npc_guard_poo_dorvak") || stem.starts_with("npc_guard_poo_aurenth"))
        return "obj_war_tower";
    return stem;
}

/// Pictures of the other set to try, best first.
std::vector<int> Candidates(int picture) {
    std::vector<int> candidates;
    auto add = [&](int one) {
        // Drops ids below 1 and repeats, but keeps the order, which is the order of preference.
        if (one > 0 && std::find(candidates.begin(), candidates.end(), one) == candidates.end())
            candidates.push_back(one);
    };
    add(picture);
    add(AliasOf(picture));
    const std::string stem = ZoNpcLooksCatalog::ModelStemFor(picture);
    if (picture < 1 || stem.empty()) return candidates;
    const std::string related = RelatedStem(stem);
    // A picture with exactly this stem comes before one with the related stem.
    for (const std::string& name : {stem, related})
        if (auto found = picturesByStem->find(name); found != picturesByStem->end()) add(found->second);
    if (related == "obj_war_tower") add(30030);
    if (related == "obj_aurenth_guarddd") add(5834);
    return candidates;
}

// One run through the names. With a model it has succeeded, with pending it must be repeated
// later, and with neither the next name may be tried.
struct Search {
    Loader load;
    Ref<ObjectTemplate> model;
    bool pending = false;

    /// True once the answer is certain, or must be waited for.
    bool Settled() const { return model || pending; }

    void ByPicture(int picture) {
        bool waiting = false;
        for (int candidate : Candidates(picture)) {
            // A candidate that still loads does not end the loop: if a later one is ready, that
            // one is taken at once. Only when none is ready does the search wait.
            if (!load("FarholtMobs/" + std::to_string(candidate), model)) waiting = true;
            if (!model) continue;
            picturesByStem->emplace(ZoNpcLooksCatalog::ModelStemFor(candidate), candidate);
            return;
        }
        pending = waiting;
    }
    void ByStem(const std::string& path) {
        // Does nothing once settled, so Run can call it for one name after the other without
        // checking in between.
        const std::string stem = path.empty() || Settled() ? "" : ZoNpcLooksCatalog::FileStem(path);
        if (stem.empty()) return;
        pending = !load("ZoNpcModels/" + stem, model);
        if (!Settled() && load == LoadNow)
            Log::WarnOnce("ZOMOBILE_NPC_MODEL_MISSING: " + stem + " (disk ZoNpcModels/ or ZO → Mob → aktar)");
    }
    // With byPicture the set by picture ids is asked first, otherwise last. In between come the
    // names from the looks of the picture, then those of the prototype.
    void Run(int picture, int prototype, bool byPicture) {
        if (byPicture) ByPicture(picture);
        if (const NpcLooks* looks = Settled() ? nullptr : ZoNpcLooksCatalog::Find(picture)) {
            ByStem(looks->ModelStem);
            ByStem(looks->Joint);
        }
        if (Settled()) return;
        if (const std::string* stem = NpcModelStem(prototype)) ByStem(*stem);
        // With equal ids this would only look up the same id again.
        if (prototype != picture) ByStem(ZoNpcLooksCatalog::ModelStemFor(prototype));
        if (!byPicture && !Settled()) ByPicture(picture);
    }
};

Search Find(Loader load, int pictureId, int prototypeId, bool byPicture) {
    const int picture = ZoMonsterSsCatalog::ResolvePictureId(pictureId, prototypeId);
    Search search{load};
    search.Run(picture, prototypeId, byPicture);
    // Only the blocking search reports a miss, with the ids as given and as resolved.
    if (!search.Settled() && load == LoadNow) {
        const std::string stem = ZoNpcLooksCatalog::ModelStemFor(picture);
        Log::WarnOnce(fmt::format("ZOMOBILE_NPC_UNMAPPED: picture={} resolvedSs={} proto={} looksStem={}",
                                  pictureId, picture, prototypeId, stem.empty() ? "none" : stem));
    }
    return search;
}

}  // namespace

Ref<ObjectTemplate> ZoNpcVisualCatalog::Get(int pictureId, int prototypeId, bool byPicture) {
    return Find(LoadNow, pictureId, prototypeId, byPicture).model;
}

bool ZoNpcVisualCatalog::TryGetReady(int pictureId, int prototypeId, bool byPicture,
                                     Ref<ObjectTemplate>& model) {
    const Search search = Find(LoadLater, pictureId, prototypeId, byPicture);
    model = search.model;
    // True with an empty model is a final answer too: there is none.
    return !search.pending;
}

}  // namespace ZoMobile
