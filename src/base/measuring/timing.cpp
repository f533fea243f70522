/*
 * Adds up the time of finished scopes in two tables: totals per slot since Start, and ticks per
 * slot for two recent frames. Work kinds take the first slots and frame markers follow them, so
 * one index serves both enums. A closing scope reaches End, which writes both tables; Of and Read
 * only look them up.
 */
#include "base/measuring/timing.h"

#include <algorithm>
#include <array>

#include "base/clock.h"

namespace ZoMobile {

namespace {

constexpr std::size_t Slots = ZoRuntimeTiming::Size + static_cast<std::size_t>(FrameMarker::Count);

// In the order of WorkKind, whose value is the index; a new kind needs its label at the same place
// here.
constexpr std::array<std::string_view, ZoRuntimeTiming::Size> Labels{
    "Ağ paketlerini işle",       "Oyuncu / ekipman yükle",   "Mob yükle",
    "Karakter kemik animasyonu", "Uzak oyuncu hareketi",     "Mob animasyonu",
    "Skill efektini oluştur",    "Skill sprite efektleri",   "Parçacık efektleri",
    "Skill mesh efektleri",      "Item efektleri",           "Nick / clan / HP yazıları",
    "Görüş / görünürlük",        "Zemin yüksekliği sorgusu", "Silah / aksesuar kemik takibi",
    "Skill kontrol / arayüz",    "Genie kontrol döngüsü",    "Pelerin simülasyonu / mesh",
    "Pelerin hazırlığı",         "Görünür kemik araması",    "Pathos bağlantı kontrolü",
    "Kanat bağlantı kontrolü",   "Kanat animasyonu",         "Kamera / çarpışma",
    "Silah model animasyonu",    "Harita ayarları / tarama"};

/// Odd and even frames take turns; the first scope that ends in a frame empties its row.
struct Row {
    std::int64_t frame = -1;
    std::array<std::int64_t, Slots> ticks{};
};
std::array<Row, 2> rows;
std::array<ZoRuntimeTiming::Total, Slots> totals;

// Frames 100 and 101 use rows 0 and 1; once a scope ends in frame 102, row 0 is taken over and
// Read gives 0 for frame 100.
Row& RowOf(std::int64_t frame) { return rows[static_cast<std::size_t>(frame & 1)]; }

}  // namespace

void ZoRuntimeTiming::Start() {
    totals = {};
    rows = {};
    active_ = true;
}

ZoRuntimeTiming::Total ZoRuntimeTiming::Of(WorkKind kind) { return totals[SlotOf(kind)]; }
std::string_view ZoRuntimeTiming::Label(WorkKind kind) { return Labels[SlotOf(kind)]; }
// The added 1 keeps a clock at zero from giving 0, which a scope takes for not measured; it
// cancels out in differences.
std::int64_t ZoRuntimeTiming::Now() { return static_cast<std::int64_t>(Clock::RealSeconds() * 1e9) + 1; }

std::int64_t ZoRuntimeTiming::Read(std::int64_t frame, std::size_t slot) {
    const Row& row = RowOf(frame);
    return row.frame == frame ? row.ticks[slot] : 0;
}

void ZoRuntimeTiming::End(std::size_t slot, std::int64_t start) {
    // A scope that is still open at Stop and ends while the timers are off is not counted.
    if (!active_) return;
    const std::int64_t elapsed = Now() - start, frame = Clock::FrameNumber();
    Row& row = RowOf(frame);
    if (row.frame != frame) row = {.frame = frame};
    row.ticks[slot] += elapsed;
    Total& total = totals[slot];
    total.ticks += elapsed;
    ++total.calls;
    total.peak = std::max(total.peak, elapsed);
}

}  // namespace ZoMobile
