/*
 * Turns the JSON of a controller into a graph of parameters, states and transitions, with names
 * resolved to indices. Bad data throws a DataError while loading, so an animator can use the
 * indices unchecked. A controller made from another shares its graph and keeps only its own list
 * of clip pairs; Played picks the clip to show for a pair.
 */
#include "engine/draw/animator/controller.h"

#include <algorithm>
#include <cmath>

#include "engine/assets/asset_store.h"
#include "engine/draw/models/model_asset.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

using Kind = AnimatorController::Kind;

// Of several entries with the same name the first is found.
template <class T>
int PlaceOf(const std::vector<T>& all, std::string_view name) {
    const auto found = std::ranges::find(all, name, &T::name);
    return found == all.end() ? -1 : int(found - all.begin());
}

/// -1 when the file names none there.
template <class T>
int Named(const std::vector<T>& all, const JsonValue& name) {
    if (name.IsNull()) return -1;
    const int place = PlaceOf(all, name.AsString());
    // An unknown name must not pass as -1, which has a meaning of its own: a transition without a
    // from leaves any state, and a state without a blend uses its first clip.
    if (place < 0) throw DataError("the controller has no '" + name.AsString() + "'");
    return place;
}

// The place in the list is cast to Kind, so both must keep the same order.
Kind KindNamed(const std::string& name) {
    constexpr const char* names[] = {"float", "int", "bool", "trigger"};
    const auto found = std::ranges::find(names, name);
    if (found == std::end(names)) throw DataError("no parameter is a '" + name + "'");
    return Kind(found - names);
}

bool Flag(const JsonValue& json) { return !json.IsNull() && json.AsBool(); }

float Finite(const JsonValue& json) {
    constexpr double most = 1e6;
    const double number = json.IsNull() ? 0 : json.AsNumber();
    // Written as a negated comparison so that NaN is refused too; a plain "greater than" would let
    // it through. A missing number counts as 0.
    if (!(std::abs(number) <= most)) throw DataError("a number of the controller is out of range");
    return float(number);
}

}  // namespace

int AnimatorController::Graph::ParameterNamed(std::string_view name) const {
    return PlaceOf(parameters, name);
}

// A name may carry the layer in front: "Base Layer.Run" finds the state "Run".
int AnimatorController::Graph::StateNamed(std::string_view name) const {
    constexpr std::string_view layer = "Base Layer.";
    return PlaceOf(states, name.starts_with(layer) ? name.substr(layer.size()) : name);
}

AnimatorController::AnimatorController(const JsonValue& json) {
    Graph graph;
    // Parameters must be read before states, and states before transitions, because each step
    // looks up names from those before it.
    const auto model = json.Find("model") ? AssetStore::Load<ModelAsset>(json["model"].AsString()) : nullptr;
    if (json.Find("parameters"))
        for (const auto& [name, kind] : json["parameters"].Entries())
            graph.parameters.push_back({name, KindNamed(kind.AsString())});
    for (const JsonValue& state : json["states"].Items())
        graph.states.push_back(ReadState(state, graph, model.Get()));
    if (graph.states.empty()) throw DataError("the controller has no state");
    if (json.Find("transitions"))
        for (const JsonValue& way : json["transitions"].Items()) {
            graph.transitions.push_back({.from = Named(graph.states, way["from"]),
                                         .to = Named(graph.states, way["to"]),
                                         .when = Named(graph.parameters, way["when"]),
                                         .unless = Named(graph.parameters, way["unless"]),
                                         .atEnd = Flag(way["atEnd"]),
                                         .seconds = Finite(way["seconds"])});
            if (graph.transitions.back().to < 0) throw DataError("a transition leads nowhere");
        }
    graph_ = std::make_shared<Graph>(std::move(graph));
}

AnimatorController::State AnimatorController::ReadState(const JsonValue& json, const Graph& graph,
                                                        const ModelAsset* model) {
    State state{json["name"].AsString(), Flag(json["loops"]), Named(graph.parameters, json["blend"]), {}};
    if (!json.Find("clips")) return state;
    for (const auto& [name, at] : json["clips"].Entries()) {
        const auto clip = model ? model->Clip(name) : nullptr;
        if (!clip) throw DataError("the controller's model has no clip '" + name + "'");
        // A clip used by several states gets a single pair, so one replacement changes it
        // everywhere. For a new clip the index found is the size of the list, which is where
        // push_back then puts it.
        const auto pair = std::size_t(std::ranges::find(pairs_, clip, &Pair::original) - pairs_.begin());
        if (pair == pairs_.size()) pairs_.push_back({clip, nullptr});
        state.motions.push_back({pair, Finite(at)});
    }
    // The animator's search for neighbouring clips needs ascending values; clips with equal values
    // keep their order.
    std::ranges::stable_sort(state.motions, {}, &State::Motion::at);
    return state;
}

// The pairs are copied in the same order, so the indices in the shared graph fit here as well.
// Replacements are not copied, since Played asks the base for them.
AnimatorController::AnimatorController(const Ref<AnimatorController>& base)
    : graph_(base->graph_), base_(base) {
    for (const Pair& pair : base->pairs_) pairs_.push_back({pair.original, nullptr});
}

// Its own replacement comes first, then whatever the base plays, down to the original in a
// controller without a base. A replacement in the base therefore shows here too, unless this
// controller has its own.
const Ref<AnimationClip>& AnimatorController::Played(std::size_t pair) const {
    if (pairs_[pair].replacement) return pairs_[pair].replacement;
    return base_ ? base_->Played(pair) : pairs_[pair].original;
}

}  // namespace Engine
}  // namespace ZoMobile
