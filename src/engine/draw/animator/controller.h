#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "base/json.h"
#include "engine/draw/models/clip.h"

namespace ZoMobile {
inline namespace Engine {

class ModelAsset;

/// The states of an Animator and the ways between them. A file ends in .controller.json:
///
///   { "model": "path of the model that has the clips",
///     "parameters": { "Speed": "float", "Sitdown": "bool", "State": "int", "Attack": "trigger" },
///     "states": [ { "name": "Locomotion", "loops": true, "blend": "Speed", "clips": { "Idle": 0, "run": 1 }
///     },
///                 { "name": "Attack", "clips": { "attack": 0 } } ],
///     "transitions": [ { "to": "Attack", "when": "Attack", "seconds": 0.1 },
///                      { "from": "Attack", "to": "Locomotion", "atEnd": true, "seconds": 0.2 } ] }
///
/// It begins in the first state. A state blends the two clips between whose numbers its "blend" parameter
/// lies. A transition without "from" leaves any other state; "unless" is the opposite of "when".
class AnimatorController final : public Object {
public:
    enum class Kind { Float, Int, Bool, Trigger };
    struct Parameter {
        std::string name;
        Kind kind;
    };
    struct State {
        struct Motion {
            std::size_t clip;  ///< among the pairs
            float at;
        };
        std::string name;
        bool loops = false;
        int blend = -1;
        std::vector<Motion> motions;  ///< by growing number
    };
    /// States and parameters by their places; -1 for none.
    struct Transition {
        int from = -1, to = -1, when = -1, unless = -1;
        bool atEnd = false;
        float seconds = 0;
    };
    struct Graph {
        std::vector<Parameter> parameters;
        std::vector<State> states;
        std::vector<Transition> transitions;

        int ParameterNamed(std::string_view name) const;
        /// Also by its full path, "Base Layer.Attack".
        int StateNamed(std::string_view name) const;
    };
    struct Pair {
        Ref<AnimationClip> original, replacement;
    };

    /// Throws DataError for a name that the file or its model lacks.
    explicit AnimatorController(const JsonValue& json);
    /// One with the same states, in which clips can be replaced without touching the other.
    explicit AnimatorController(const Ref<AnimatorController>& base);

    const std::shared_ptr<const Graph>& States() const { return graph_; }
    /// None unless it was made of another.
    const Ref<AnimatorController>& Base() const { return base_; }
    /// Every clip of the states once. A replacement counts from the next frame on.
    std::span<Pair> Pairs() { return pairs_; }
    const Ref<AnimationClip>& Played(std::size_t pair) const;

private:
    State ReadState(const JsonValue& json, const Graph& graph, const ModelAsset* model);

    std::shared_ptr<const Graph> graph_;
    Ref<AnimatorController> base_;
    std::vector<Pair> pairs_;
};

}  // namespace Engine
}  // namespace ZoMobile
