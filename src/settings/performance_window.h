#pragma once

#include <vector>

#include "engine/canvas/elements.h"

namespace ZoMobile {

struct PerformanceRow;

/// Every quality option as a row of one long list, and below it what the world shows now. A tap on a row
/// changes it at once, for all clients.
class ZoPerformanceWindow final : public Component {
public:
    /// That of the current client.
    static void Open();
    void Close();

    void OnFrame() override;
    void OnDestroyed() override;

private:
    void Build();
    /// Each returns how much of the list's height it takes.
    float AddRow(UiRect& list, float y, const PerformanceRow& row);
    float AddDistance(UiRect& list, float y);
    void Refresh();
    void Fit();

    Ref<Image> panel_;
    std::vector<std::pair<Ref<Label>, const PerformanceRow*>> values_;
    Ref<Slider> distance_;
    Ref<Label> distanceText_, status_;
    float nextStatus_ = 0;
};

}  // namespace ZoMobile
