#pragma once

#include <span>

#include "actors/labourers.h"
#include "session/self/labour.h"
#include "windows/quests/labour_controller.h"

namespace ZoMobile {

struct LabourController::Kind {
    struct Area {
        int zone;  ///< 1, 2 and 21 stand for their groups
        Rect ground;
    };
    std::span<const Area> areas;
    std::span<const std::uint32_t> tools;  ///< the first ids of a thousand each
    int toolKind;

    bool (LabourFamily::*running)() const;
    bool (LabourFamily::*start)(), (LabourFamily::*attempt)(), (LabourFamily::*stop)();
    Event<std::uint16_t, bool> LabourFamily::*onState;
    Event<std::uint16_t, std::uint16_t> LabourFamily::*onResult;
    Event<std::uint16_t> LabourFamily::*onError;
    std::map<std::uint16_t, float> Labourers::*others;

    float motionSeconds;
    int actionId;
    std::span<const char* const> actions;  ///< for rigs without that id

    const char *buttonName, *caption, *hintWithTool, *hintWithoutTool, *started, *wornOut;
    const char* errors[6];  ///< codes 2 to 7
    const char* failure;
    /// Null for nothing to say.
    const char* (*resultText)(std::uint16_t effect);
};

}  // namespace ZoMobile
