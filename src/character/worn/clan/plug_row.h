#pragma once

#include <optional>

#include "catalogs/table_rows.h"
#include "engine/scene/space.h"

namespace ZoMobile {

/// Where on a figure a cape or an armband belongs: fields 1 to 11 of their tables.
struct PlugPlace {
    int Joint = 0;
    Vec3 Position{0};
    Quat Rotation{1, 0, 0, 0};
    Vec3 Scale{1};

    /// Nothing when one of them is no number.
    static std::optional<PlugPlace> Of(const TableRow& row) {
        const auto joint = row.TryNumber<int>(1);
        const auto numbers = TryFloats<10>(row, 2);
        if (!joint || !numbers) return std::nullopt;
        const auto& n = *numbers;
        return PlugPlace{*joint, {n[0], n[1], n[2]}, Quat(n[6], n[3], n[4], n[5]), {n[7], n[8], n[9]}};
    }
};

}  // namespace ZoMobile
