#pragma once

namespace ZoMobile {

/// How much a zone glows, and how its colours are corrected.
struct Hdr {
    float Threshold, Exposure, Bloom, Saturation, AfterExposure;
};

class ZoHdrZoneTable {
public:
    static constexpr Hdr Default{0.44f, 0.72f, 0.05f, 1.2f, 0.63f};
    static Hdr For(int zone);
};

}  // namespace ZoMobile
