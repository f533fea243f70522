#pragma once

#include "diagnostics/wording.h"

/// What the skill trace has recorded, in words.
namespace ZoMobile::TraceReport {

void AppendReport(ReportText& out, std::size_t lastSample);
/// The heaviest work of one frame, and the effects that were alive after it.
void AppendFrame(ReportText& out, std::int64_t frame, std::size_t sample);
/// One row an entry.
std::string Csv();

}  // namespace ZoMobile::TraceReport
