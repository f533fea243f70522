#pragma once

#include <functional>
#include <set>
#include <string>
#include <vector>

#include "engine/scene/object_builder.h"

namespace ZoMobile {
inline namespace Engine {

/// Reads the assets that the objects of a file name, in the background, so that building them does not wait
/// for the disk.
class Preload {
public:
    void Add(std::span<const ObjectRecord> records);
    /// Takes up what has come, for a few milliseconds at most.
    void Advance();
    bool Done() const { return done_ == loads_.size(); }
    float Share() const { return Done() ? 1 : static_cast<float>(done_) / static_cast<float>(loads_.size()); }

private:
    std::vector<std::function<bool()>> loads_;  ///< each tells whether its asset has come
    std::size_t done_ = 0;
    std::set<std::string> templates_;
};

}  // namespace Engine
}  // namespace ZoMobile
