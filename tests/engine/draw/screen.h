#pragma once

#include <gmock/gmock.h>

#include <cstdlib>
#include <filesystem>
#include <glm/common.hpp>
#include <glm/vector_relational.hpp>

#include "engine/draw/graphics.h"
#include "engine/platform/window.h"

namespace ZoMobile {

/// A small screen in memory. With ZO_PICTURES set to a folder, tests leave there what they drew.
class TestScreen {
public:
    explicit TestScreen(int width = 320, int height = 240)
        : window_({.title = "test", .width = width, .height = height, .offscreen = true}) {
        Graphics::Clear();
    }

    /// A colour on the screen, counted from the lower left corner.
    Color At(int x, int y) {
        if (!picture_) picture_ = Graphics::ReadScreen();
        return picture_->Pixel(x, y);
    }
    void Save(const std::string& name) {
        picture_ = nullptr;
        if (const char* folder = std::getenv("ZO_PICTURES"))
            Graphics::SaveScreen(std::filesystem::path(folder) / (name + ".png"));
    }

private:
    Window window_;
    Ref<Texture> picture_;
};

/// Equal to a step of 8-bit colour and a little rounding.
MATCHER_P(IsColor, expected, "") {
    return glm::all(glm::lessThan(glm::abs(arg - Color(expected)), Color(0.02f)));
}

}  // namespace ZoMobile
