#pragma once

#include <string_view>

namespace ZoMobile {

inline namespace Engine {
class Renderer;
}

enum class GrestanPropCategory { Structure, Tree, Decor, Other };

/// Tells what a prop of the war zone is by pieces of its names.
class GrestanPropKind {
public:
    /// By the names of its object, its materials and their pictures.
    static GrestanPropCategory Classify(const Renderer* renderer);
    static GrestanPropCategory ClassifyName(std::string_view text);
};

}  // namespace ZoMobile
