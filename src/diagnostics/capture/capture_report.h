#pragma once

#include "diagnostics/capture/capture.h"

namespace ZoMobile {

// Of a capture with at least one sample.
CaptureSummary Summarize(const Capture& capture);
std::string CaptureReport(const Capture& capture, const std::optional<CaptureSummary>& baseline);

// Tables of one row a sample.
std::string FrameCsv(const Capture& capture);
std::string EngineCsv(const Capture& capture);

}  // namespace ZoMobile
