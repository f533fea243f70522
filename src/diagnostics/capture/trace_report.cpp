/*
 * Turns the entries and open effects that the skill trace holds into Turkish text for the capture
 * report and into a CSV table. AppendReport sums the work by skill, then lists the slowest loads,
 * the slowest actor builds and the effects open at the last sample, while AppendFrame does the
 * like for one frame. Both pick entries through Top, which hands out pointers to the trace's own
 * entries, and print them through AppendEntries. Nothing is kept between calls, so a report shows
 * the trace as it stands at that moment.
 */
#include "diagnostics/capture/trace_report.h"

#include <algorithm>
#include <map>

#include "base/measuring/skill_trace.h"
#include "base/measuring/timing.h"
#include "base/text.h"
#include "catalogs/skill_catalog.h"

namespace ZoMobile {

namespace {

using Trace = ZoSkillPerformanceTrace;
using Entry = Trace::Entry;

// Indexed by the number of a TraceOperation, so a row must stand at the place of its enumerator,
// and a new operation needs a row here. The name goes to the CSV and the label to the report.
// AppendSkills also takes the width of its totals from this table.
constexpr struct {
    const char *name, *label;
} Operations[] = {{"Packet", "Gelen skill paketi"},    {"Send", "Giden skill isteği"},
                  {"Animation", "Animasyon başlatma"}, {"Visual", "Skill görsel akışı"},
                  {"FxSpawn", "FX paketi oluşturma"},  {"FxPart", "FX katmanı oluşturma"},
                  {"Asset", "Kaynak yükle"},           {"WorldBuild", "Aktör görselini hazırla"},
                  {"Preload", "FX ön hazırlık adımı"}};
// Indexed directly by the number of the context's Source, so the order must follow that enum.
constexpr const char* Origins[] = {"Unknown",        "Network",           "Local", "Standalone",
                                   "Persistent",     "Targeting",         "Anvil", "Arrival",
                                   "MobPreparation", "PlayerPreparation", "Warmup"};
// A stage past the end of this table is printed as its number by ContextText, so stage 7 reads 7.
constexpr const char* Stages[] = {"0", "CASTING", "FLYING", "EFFECTING", "FAIL/CANCEL", "DURATION_END"};

std::string Ms(std::int64_t ticks) { return Fixed(ZoRuntimeTiming::Milliseconds(ticks), 2); }
// Start is in ticks like the durations; 12345 ms reads 12.345.
std::string SecondsOf(const Entry& entry) {
    return Fixed(ZoRuntimeTiming::Milliseconds(entry.Start) / 1000, 3);
}
bool IsLoad(const Entry& entry) { return entry.Operation == TraceOperation::Asset; }

// Skill 0 marks work that belongs to no skill, such as persistent effects. A skill without a
// loaded name still shows its number, so that the row can be traced.
std::string SkillText(std::uint32_t skill) {
    if (skill == 0) return "Skill yok (nesne/kalıcı FX)";
    const std::string_view name = ZoSkillCatalog::LoadedName(skill);
    return fmt::format("{} / {}", skill, name.empty() ? "adı tabloda bulunamadı" : name);
}

// A negative actor is unknown. One with a number but no label keeps the number, so that its
// entries can still be matched with each other.
std::string ActorText(int actor) {
    if (actor < 0) return "bilinmiyor";
    const std::string_view label = Trace::LabelOf(actor);
    return fmt::format("{} / {}", actor, label.empty() ? "kayıt sırasında aktör çözülemedi" : label);
}

// The caster is resolved to a label here, while effect and target stay bare numbers.
std::string ContextText(const TraceContext& context) {
    const std::string stage =
        context.Stage < std::size(Stages) ? Stages[context.Stage] : std::to_string(context.Stage);
    return fmt::format("{}; FX={}; kullanan={}; hedef={}; aşama={}; kaynak={}", SkillText(context.Skill),
                       context.Fx, ActorText(context.Caster), context.Target, stage,
                       Origins[int(context.Source)]);
}

/// Names come from the server, and must not begin a row of their own.
std::string Quoted(std::string text) {
    // The text is put on one line first, then inner quotes are doubled, as CSV readers expect
    // within a quoted field.
    return '"' + Replaced(OnOneLine(std::move(text)), "\"", "\"\"") + '"';
}

// The longest entries that the predicate accepts, at most limit of them. The pointers are good
// only as long as the trace keeps its entries in place, so they are for use at once.
template <class Wanted>
std::vector<const Entry*> Top(std::size_t limit, Wanted wanted) {
    std::vector<const Entry*> top;
    for (const Entry& entry : Trace::Entries())
        if (wanted(entry)) top.push_back(&entry);
    // Stable, so entries of equal length stay in the order of the trace.
    std::ranges::stable_sort(top, std::greater(), &Entry::Ticks);
    // The smaller of both sizes, because growing the list to the limit would fill it with null
    // pointers that AppendEntries would follow.
    top.resize(std::min(top.size(), limit));
    return top;
}

// Only a load can be found or missing, so for other operations the Found flag is not printed at
// all.
void AppendEntries(ReportText& out, const std::vector<const Entry*>& entries) {
    for (const Entry* entry : entries)
        out.Line("  t={} sn; {}={} ms; {}{}{}{}", SecondsOf(*entry), Operations[int(entry->Operation)].label,
                 Ms(entry->Ticks), ContextText(entry->Context),
                 entry->Path.empty() ? "" : "; dosya/katman=", entry->Path,
                 !IsLoad(*entry) ? ""
                 : entry->Found  ? "; bulundu"
                                 : "; EKSİK");
}

void AppendLive(ReportText& out, std::size_t sample) {
    out.Line("  Kare sonundaki açık FX nesneleri (varlıkları tek başına donma nedeni değildir):");
    if (Trace::LiveIn(sample).empty()) out.Line("    İzlenen açık FX yok.");
    for (const Trace::LiveEffect& effect : Trace::LiveIn(sample))
        out.Line("    {}; katman={}; görünürlük izni olan={}", ContextText(effect.Context), effect.Parts,
                 effect.Visible);
    // Layers that did not fit into the list are reported as a number, so that a short list is not
    // taken for a complete one.
    if (const int overflow = Trace::LiveOverflow(sample))
        out.Line("    Liste sınırını aşan katman: {}", overflow);
}

// One row a skill, the costliest effect creation first. The columns must not be added up, since a
// load can run within the creation of an effect and would count twice.
void AppendSkills(ReportText& out) {
    constexpr std::size_t MostRows = 24;
    struct Sum {
        int count = 0;
        std::int64_t ticks = 0, peak = 0;
    };
    using Totals = std::array<Sum, std::size(Operations)>;
    std::map<std::uint32_t, Totals> bySkill;
    for (const Entry& entry : Trace::Entries()) {
        // The first entry of a skill creates its row with zeros for all operations, so the output
        // below can read any column without a check.
        Sum& sum = bySkill[entry.Context.Skill][std::size_t(entry.Operation)];
        // The old values are read before the new ones are stored. Entries of 5 and then 3 ticks
        // give a count of 2, a total of 8 and a peak of 5.
        sum = {sum.count + 1, sum.ticks + entry.Ticks, std::max(sum.peak, entry.Ticks)};
    }
    using enum TraceOperation;
    // A map keeps its order by skill, so the rows are copied out to be ranked by time.
    std::vector<std::pair<std::uint32_t, Totals>> rows(bySkill.begin(), bySkill.end());
    // Skills with equal effect time, among them those with none, stay in ascending order of their
    // number.
    std::ranges::stable_sort(rows, std::greater(),
                             [](const auto& row) { return row.second[int(FxSpawn)].ticks; });
    rows.resize(std::min(rows.size(), MostRows));
    out.Line(
        "Skill: gelen aşama / giden istek / FX oluşturma | FX toplam / en ağır ms | yükleme çağrısı, toplam "
        "/ en ağır ms | animasyon başlangıcı toplam ms");
    for (const auto& [skill, of] : rows) {
        const Sum &fx = of[int(FxSpawn)], &loads = of[int(Asset)];
        out.Line("{}: {} / {} / {} | {} / {} | {}, {} / {} | {}", SkillText(skill), of[int(Packet)].count,
                 of[int(Send)].count, fx.count, Ms(fx.ticks), Ms(fx.peak), loads.count, Ms(loads.ticks),
                 Ms(loads.peak), Ms(of[int(Animation)].ticks));
    }
}

}  // namespace

void TraceReport::AppendReport(ReportText& out, std::size_t lastSample) {
    out.Line("\nSKILL / FX TEŞHİSİ v3 — ID, aşama, aktör ve kaynak yükleme");
    out.Line(
        "Kaynak süreleri ZoContentResources::Load/LoadAll çağrısının duvar süresidir; Vantor iç "
        "önbelleği/disk/decode/GPU aktarımı ayrı ölçülmez.");
    out.Line(
        "Paket / görsel / FX / katman / yükleme iç içedir; toplanmaz. Paket aşaması sayısı vuruş veya damage "
        "sayısı değildir.");
    out.Line(
        "FX sayacı oluşturma çağrılarını sayar; ayar/mesafe nedeniyle görsel üretmeden dönenler de dahil "
        "olabilir. Açık FX listesi ayrıca gösterilir.");
    // Entries that found no room are only counted, and the sums and lists below do not contain
    // them.
    out.Line("İzlenen olay: {} / {}; kapasite nedeniyle tutulamayan: {}", Trace::Entries().size(),
             Trace::Capacity, Trace::Dropped());
    AppendSkills(out);
    out.Line("EN AĞIR KAYNAK YÜKLEMELERİ:");
    AppendEntries(out, Top(12, IsLoad));
    out.Line("EN AĞIR AKTÖR HAZIRLAMA ADIMLARI (NPC/mob/oyuncu):");
    AppendEntries(out,
                  Top(10, [](const Entry& entry) { return entry.Operation == TraceOperation::WorldBuild; }));
    out.Line("KAYIT BİTİMİNDE:");
    AppendLive(out, lastSample);
    out.Line(
        "Canlı FX listesi kayıt başlamadan önce açılanları da kapsar; bazı eski/yerel kaynaklarda aktör "
        "bilinmeyebilir. Kaybolan FX'ler son kare listesinde bulunmaz.");
}

void TraceReport::AppendFrame(ReportText& out, std::int64_t frame, std::size_t sample) {
    out.Line("  Aynı karedeki skill/FX işlemleri (iç içe süreler toplanmaz):");
    // The four longest operations may hide the loads, so up to three of the frame's longest loads
    // are added where they are not yet listed. If two of the three are among the four already,
    // five lines come out. Comparing pointers is enough, as both lists point at the same entries.
    auto heaviest = Top(4, [=](const Entry& entry) { return entry.Frame == frame; });
    if (heaviest.empty()) out.Line("    Bu karede izlenen skill işlemi yok.");
    for (const Entry* load :
         Top(3, [=](const Entry& entry) { return entry.Frame == frame && IsLoad(entry); }))
        if (!std::ranges::count(heaviest, load)) heaviest.push_back(load);
    AppendEntries(out, heaviest);
    AppendLive(out, sample);
}

std::string TraceReport::Csv() {
    ReportText out;
    out.Line(
        "frame,seconds,operation,duration_ms,skill_id,skill_name,fx_id,caster_id,caster,target_id,stage,"
        "source,resource_path,resource_found");
    // The values below must keep the order of the header above. The stage stays a number here, and
    // resource_found is empty for anything but a load.
    for (const Entry& entry : Trace::Entries()) {
        const TraceContext& c = entry.Context;
        out.Line("{},{},{},{},{},{},{},{},{},{},{},{},{},{}", entry.Frame, SecondsOf(entry),
                 Operations[int(entry.Operation)].name, Ms(entry.Ticks), c.Skill, Quoted(SkillText(c.Skill)),
                 c.Fx, c.Caster, Quoted(ActorText(c.Caster)), c.Target, c.Stage, Origins[int(c.Source)],
                 Quoted(entry.Path),
                 !IsLoad(entry) ? ""
                 : entry.Found  ? "1"
                                : "0");
    }
    // A member is not moved from on return by itself, so without the move the whole table would be
    // copied.
    return std::move(out.text);
}

}  // namespace ZoMobile
