/*
 * Runs a check as a chain of routines that advance with each Step: fetch the manifest, compare
 * sizes, hash where sizes do not settle it, download what is wrong, record the version. Exceptions
 * climb to Guarded, which turns them into a failed progress and event. Download serves both the
 * run and the fetches on demand, and hands an exhausted retry back in its Transfer. For an update
 * the stored version goes to 0 before files change and to the new number after the last one is in
 * place, so a broken update is not taken for complete.
 */
#include "content/patch_downloader.h"

#include <fmt/format.h>

#include <atomic>
#include <cmath>

#include "base/async/background.h"
#include "base/clock.h"
#include "base/files.h"
#include "base/log.h"
#include "base/numbers.h"
#include "base/text.h"
#include "content/apk_version.h"
#include "content/patch_config.h"
#include "content/web_address.h"
#include "net/http.h"

namespace ZoMobile {

namespace {

constexpr int MostAttempts = 3;
constexpr double PauseAfterFailure = 1;
constexpr double ReportInterval = 0.1;

/// Files that are being hashed, as many at a time as there are cores. Dropping it stops the hashing.
class Hashing {
public:
    // Only raises the flag. The tasks share its ownership, so it stays valid for one that is still
    // at work when this object goes.
    ~Hashing() { *stopped_ = true; }
    void Add(std::filesystem::path path, std::string digest) {
        tasks_.push_back(
            InBackground([path = std::move(path), digest = std::move(digest), stopped = stopped_] {
                // The first test lets a task that has not begun end at once; the callback lets
                // Matches ask again during its work.
                return !*stopped && ZoPatchHasher::Matches(path, digest, [&] { return stopped->load(); });
            }));
    }
    // Keeps the task numbers equal to the file numbers. CheckFiles sees by Running that there is
    // no task and goes by the size.
    void AddNone() { tasks_.emplace_back(); }
    BackgroundTask<bool>& operator[](std::size_t file) { return tasks_[file]; }

private:
    std::shared_ptr<std::atomic<bool>> stopped_ = std::make_shared<std::atomic<bool>>(false);
    std::vector<BackgroundTask<bool>> tasks_;
};

/// The stage that a status text stands for.
ZoPatchStage StageOf(std::string_view message) {
    // The texts given to Report must begin like this, so a change of wording has to be made in
    // both places. "Sürüm kontrol ediliyor" matches none and therefore counts as Checking.
    static constexpr std::pair<std::string_view, ZoPatchStage> stages[] = {
        {"İndiriliyor:", ZoPatchStage::Downloading}, {"Doğrulanıyor:", ZoPatchStage::Validating},
        {"Yerel içerik", ZoPatchStage::Validating},  {"Yeniden bağlanılıyor:", ZoPatchStage::Retrying},
        {"Kuruluyor:", ZoPatchStage::Installing},    {"Hazır:", ZoPatchStage::Installing}};
    for (auto [start, stage] : stages)
        if (message.starts_with(start)) return stage;
    return ZoPatchStage::Checking;
}

// A base address in the manifest goes before the configured one. The path is escaped part by part,
// so that its slashes stay separators.
std::string FileAddress(const ZoPatchVersion& version, const ZoPatchFileEntry& entry) {
    std::string base(IsBlank(version.baseUrl) ? ZoPatchConfig::Current().PatchBaseUrl()
                                              : std::string(Trimmed(version.baseUrl)));
    while (base.ends_with('/')) base.pop_back();
    if (!WebAddress::Parse(base)) throw DataError("Patch adresi geçersiz.");
    for (std::string_view part : Split(entry.path, '/')) base += "/" + EscapedForUrl(part);
    return base;
}

/// What broke off of earlier versions of a file is never continued, and would fill the device.
void RemovePartialsOf(const std::filesystem::path& file) {
    const std::string start = file.filename().string() + ".";
    std::error_code ignored;
    // Collected first and removed afterwards, because it is unspecified whether a running
    // directory iteration notices removals.
    std::vector<std::filesystem::path> found;
    for (const auto& entry : std::filesystem::directory_iterator(file.parent_path(), ignored)) {
        // Another file's name may begin with this one's.
        const std::string name = entry.path().filename().string();
        // After "a.bin." only the digest and one more dot may follow. "a.bin.old.<digest>.partial"
        // has a dot before its last one, belongs to "a.bin.old" and stays.
        if (name.starts_with(start) && name.ends_with(".partial") &&
            name.find('.', start.size()) == name.rfind('.'))
            found.push_back(entry.path());
    }
    for (const auto& partial : found) std::filesystem::remove(partial, ignored);
}

/// Tells how much room the device lacks for what is still to come. Empty when there is enough.
std::string LackingRoom(std::int64_t toCome) {
    std::error_code unknown;
    const auto room = std::filesystem::space(Files::PersistentFolder(), unknown);
    // With 50 MiB to come and 48 MiB free, 2 MiB are lacking. If the device cannot be asked, the
    // answer is empty, and the caller tells its own error instead.
    const std::int64_t lacking = toCome - static_cast<std::int64_t>(room.available);
    if (unknown || lacking <= 0) return "";
    return fmt::format("Cihazda yeterli yer yok: {} MB daha gerekli.",
                       Fixed(static_cast<double>(lacking) / 1048576, 1, NumberStyle::Turkish));
}

// Its destructor also runs when the routine throws or is destroyed while suspended, where an
// assignment at the end would be skipped and the flag would stay on.
struct SwitchedOn {
    explicit SwitchedOn(bool& flag) : flag(flag) { flag = true; }
    ~SwitchedOn() { flag = false; }
    bool& flag;
};

}  // namespace

ZoPatchDownloader& ZoPatchDownloader::Instance() {
    static ZoPatchDownloader downloader;
    return downloader;
}

void ZoPatchDownloader::BeginCheckAndPatch() {
    // A call during a run changes nothing. Finish and Fail clear the flag again.
    if (running_) return;
    running_ = true;
    routines_.Start(Guarded());
}

Routine ZoPatchDownloader::Guarded() {
    std::string failure;
    try {
        co_await Run();
    } catch (const std::filesystem::filesystem_error& error) {
        // On a full device not even a folder can be made.
        std::int64_t toCome = 0;
        // PlaceOf is used because LocalPathFor makes folders and could throw again on the full
        // device. For other errors the sum stays 0, LackingRoom answers with nothing, and the
        // error's own text is told.
        if (remote_ && error.code() == std::errc::no_space_on_device)
            for (const auto& file : remote_->files)
                if (!file.IsOnDemand() &&
                    ZoPatchHasher::SizeOf(ZoPatchLocalState::PlaceOf(file.path)) != file.size)
                    toCome += file.size;
        failure = LackingRoom(toCome);
        progress_.OutOfRoom = !failure.empty();
        if (!progress_.OutOfRoom) failure = error.what();
    } catch (const std::exception& error) {
        failure = error.what();
    }
    if (!failure.empty()) Fail(failure);
}

Routine ZoPatchDownloader::Run() {
    meter_.Reset(Clock::RealSeconds());
    currentFile_.clear();
    filesDone_ = filesTotal_ = 0;
    lastReportAt_ = -1;
    // Has to be off before the first Report, which would otherwise call every stage of the new run
    // Completed.
    ready_ = false;
    std::string text;
    co_await FetchManifest(text);
    // A server whose disk is full may well hold an empty one.
    remote_ = IsBlank(text) ? ZoPatchVersion() : ReadJson<ZoPatchVersion>(text);
    // The manifest is stored before it is judged, so RemoteVersion also has one that is refused
    // here. No patched file has been touched yet.
    remote_->Validate(ZoApkVersion::Current());

    int installed = ZoPatchLocalState::LocalContentVersion();
    // A stored 0 means that no complete version is known; it does not count as the same even if
    // the manifest says 0 too.
    co_await CheckFiles(installed > 0 && installed == remote_->contentVersion);
}

Routine ZoPatchDownloader::FetchManifest(std::string& text) {
    const std::string label = "Sürüm kontrol ediliyor";
    Report(label, 0, 0);
    auto config = ZoPatchConfig::Current();
    // With 60 seconds configured, the loop below gives up at 60 and the transfer would only at 65
    // idle ones, so the player gets the message from here.
    int longest = config.RequestTimeoutSeconds();
    // The time is counted below, where the player sees it; the transfer must not give up first.
    HttpTransfer transfer(
        {.url = config.VersionUrl(), .idleSeconds = longest + 5, .redirects = PatchRedirects});
    const double started = Clock::RunningSeconds();
    while (!transfer.Done()) {
        int elapsed = static_cast<int>(Clock::RunningSeconds() - started);
        Report(fmt::format("{} ({}s)", label, elapsed), 0, 0);
        if (elapsed >= longest)
            throw DataError("Patch sunucusuna ulaşılamıyor (zaman aşımı). VPS Apache/disk kontrol et.");
        // Wakes at the next full second or when the transfer ends: at 3.4 seconds the text says 3,
        // and it is renewed at 4.
        co_await Until([&] { return transfer.Done() || Clock::RunningSeconds() - started >= elapsed + 1; });
    }
    if (!transfer.Succeeded())
        throw DataError("Sürüm alınamadı: " + (transfer.Error().empty()
                                                   ? fmt::format("HTTP {}", transfer.Status())
                                                   : transfer.Error()));
    text = transfer.Body();
}

Routine ZoPatchDownloader::CheckFiles(bool sameVersion) {
    // These point into remote_. That holds because only Run replaces the manifest, and running_
    // keeps a second run from starting.
    std::vector<const ZoPatchFileEntry*> files;
    std::vector<std::filesystem::path> places;
    std::int64_t total = 0, done = 0;
    for (const auto& file : remote_->files) {
        if (file.IsOnDemand()) continue;
        files.push_back(&file);
        // Every path is checked and every folder made before the first download, so one bad path
        // stops the run early.
        places.push_back(ZoPatchLocalState::LocalPathFor(file.path));
        total += file.size;
    }
    filesTotal_ = static_cast<int>(files.size());

    if (sameVersion) Report("Yerel içerik kontrol ediliyor", 0, total);
    auto sizes = InBackground([places] {
        std::vector<std::int64_t> sizes;
        for (const auto& place : places) sizes.push_back(ZoPatchHasher::SizeOf(place));
        return sizes;
    });
    co_await Until([&] { return sizes.Done(); });
    std::vector<bool> rightSize;
    for (std::size_t i = 0; auto size : sizes.Take()) rightSize.push_back(size == files[i++]->size);

    // Of a version that was complete once, sizes tell enough.
    if (sameVersion && std::find(rightSize.begin(), rightSize.end(), false) == rightSize.end()) {
        filesDone_ = filesTotal_;
        Finish("Dosyalar güncel", "cached", total);
        co_return;
    }
    // An update that breaks off leaves files that may have the size of those before, and may be withdrawn.
    if (!sameVersion) ZoPatchLocalState::SetLocalContentVersion(0);
    // All digests are started before the loop, so later files are hashed while earlier ones
    // download. For the same version none is taken: only files of the wrong size are fetched
    // again.
    Hashing hashing;
    for (std::size_t i = 0; i < files.size(); ++i)
        if (rightSize[i] && !sameVersion)
            hashing.Add(places[i], files[i]->sha256);
        else
            hashing.AddNone();

    for (std::size_t i = 0; i < files.size(); ++i) {
        const ZoPatchFileEntry& file = *files[i];
        currentFile_ = file.path;
        // The size decides unless a digest was asked for, whose result then replaces it.
        bool ready = rightSize[i];
        if (hashing[i].Running()) {
            Report("Doğrulanıyor: " + file.path, done, total);
            if (!hashing[i].Done()) co_await Until([&] { return hashing[i].Done(); });
            ready = hashing[i].Take();
        }
        if (!ready) {
            // Counts this file and the later ones already known to be wrong. With sizes 10, 20 and
            // 30, of which only the second is right, the first download has 40 to come.
            std::int64_t toCome = file.size;
            for (std::size_t next = i + 1; next < files.size(); ++next)
                if (!rightSize[next]) toCome += files[next]->size;
            Transfer transfer{
                file, places[i],
                [&](std::int64_t bytes) { Report("İndiriliyor: " + file.path, done + bytes, total); }, toCome,
                true};
            co_await Download(transfer);
            // Has to follow the last Report, which replaces progress_, and precede the throw. Fail
            // changes progress_ in place and so passes this on.
            progress_.OutOfRoom = transfer.outOfRoom;
            if (!transfer.failure.empty()) throw DataError(transfer.failure);
        }
        done += file.size;
        ++filesDone_;
        Report("Hazır: " + file.path, done, total);
    }
    ZoPatchLocalState::SetLocalContentVersion(remote_->contentVersion);
    Finish("Dosyalar hazır", "patched", total);
}

Routine ZoPatchDownloader::Download(Transfer& transfer) {
    const ZoPatchFileEntry& entry = transfer.entry;
    // The digest is part of the name: what is left of an older version is never continued into a newer one.
    std::filesystem::path partial = transfer.destination;
    partial += "." + entry.sha256 + ".partial";
    const std::string address = FileAddress(*remote_, entry);
    auto failed = [&](const std::string& why) { Log::Warn("ZOMOBILE_PATCH: {}: {}", entry.path, why); };

    for (int attempt = 0; attempt < MostAttempts; ++attempt) {
        if (attempt > 0 && transfer.ofRun) ReportAgain("Yeniden bağlanılıyor: " + entry.path);
        std::int64_t existing = std::max<std::int64_t>(0, ZoPatchHasher::SizeOf(partial));
        // A partial that is already full, left by a run that ended before the check, is not
        // requested again but goes straight to validation.
        if (existing < entry.size) {
            if (transfer.ofRun) meter_.BeginRequest(Clock::RealSeconds());
            HttpTransfer http({.url = address,
                               .idleSeconds = ZoPatchConfig::Current().RequestTimeoutSeconds(),
                               .redirects = PatchRedirects,
                               .longestBody = entry.size - existing,
                               .file = partial,
                               .resumeAt = existing});
            for (bool more = true; more;) {
                // Read before the figures are taken, so that one more pass reports the final count
                // after the transfer has ended.
                more = !http.Done();
                if (transfer.ofRun) meter_.Observe(http.Received(), Clock::RealSeconds());
                transfer.progress(std::min(entry.size, existing + http.Received()));
                if (more) co_await NextFrame();
            }
            // A 200 to a resumed request carries the file from its start, and a 416 refuses the
            // range; neither continues what is here. The next attempt begins at 0, without a
            // pause. A first request has nothing to resume, so its 200 is a success.
            if (existing > 0 && (http.Status() == 200 || http.Status() == 416)) {
                std::filesystem::remove(partial);  // the server does not resume it
                continue;
            }
            // The partial stays, and the next attempt continues it.
            if (!http.Succeeded()) {
                failed(http.Error().empty() ? fmt::format("HTTP {}", http.Status()) : http.Error());
                co_await RealSeconds(PauseAfterFailure);
                continue;
            }
        }
        if (transfer.ofRun) ReportAgain("Doğrulanıyor: " + entry.path);
        // Later starts trust its size, which it might have after a loss of power without all that is in it.
        auto valid = InBackground(
            [partial, entry] { return ZoPatchHasher::ValidFile(partial, entry) && Files::Keep(partial); });
        co_await Until([&] { return valid.Done(); });
        if (valid.Take()) {
            if (transfer.ofRun) ReportAgain("Kuruluyor: " + entry.path);
            // A mistaken manifest may have made a folder there.
            if (std::filesystem::is_directory(transfer.destination))
                std::filesystem::remove_all(transfer.destination);
            // The partial lies in the same folder as its destination, so this replaces an older
            // file in one step, without copying.
            std::filesystem::rename(partial, transfer.destination);
            RemovePartialsOf(transfer.destination);
            co_return;
        }
        failed("its size or hash is not what the manifest says");
        std::filesystem::remove(partial);
        // Undoes the loop's increment: a bad leftover found at attempt 0 leads to attempt 0 again,
        // now with an empty start, and all three requests remain.
        if (existing >= entry.size) --attempt;  // nothing was asked of the server
    }
    // What the partial already occupies needs no further room: with 100 MB to come, 30 of them
    // present and 50 free, 20 are lacking. Lack of room is named before any other reason, since
    // repeating would not help.
    transfer.failure =
        LackingRoom(transfer.toCome - std::max<std::int64_t>(0, ZoPatchHasher::SizeOf(partial)));
    transfer.outOfRoom = !transfer.failure.empty();
    if (!transfer.outOfRoom)
        transfer.failure = "İndirme tamamlanamadı: " + entry.path + ". Tekrar dene; indirilen bölüm korunur.";
}

Routine ZoPatchDownloader::EnsureOnDemand(std::string prefix, std::function<void(float)> progress,
                                          std::function<void(bool, const std::string&)> finished) {
    // Needs the manifest of an earlier run; it does not fetch one itself.
    if (!remote_ || remote_->files.empty()) {
        finished(false, "Patch bilgisi yok.");
        co_return;
    }
    while (onDemandRunning_) co_await NextFrame();
    // Nothing suspends between the end of the wait and this line, so of several waiting routines
    // only the first to be stepped gets through.
    SwitchedOn running(onDemandRunning_);

    std::vector<ZoPatchFileEntry> files;  // a new run may replace the manifest meanwhile
    std::int64_t total = 0, done = 0;
    for (const auto& file : remote_->files)
        if (file.IsOnDemand() && StartsIgnoringCase(file.FileName(), prefix)) {
            files.push_back(file);
            total += file.size;
        }
    auto report = [&](std::int64_t bytes) {
        // The 1 avoids a division by zero when the files add up to nothing. If no name matches,
        // the loop is skipped and finished hears of success.
        progress(static_cast<float>(done + bytes) / static_cast<float>(std::max<std::int64_t>(1, total)));
    };
    for (const auto& file : files) {
        // ofRun stays false, so this download leaves the meter and the run's progress alone and
        // speaks only through the callback.
        Transfer transfer{file, ZoPatchLocalState::LocalPathFor(file.path), report, total - done};
        try {
            if (ZoPatchHasher::SizeOf(transfer.destination) != file.size) co_await Download(transfer);
        } catch (const std::exception& error) {
            // Errors thrown on the way, such as by the rename, reach the caller through finished
            // like an exhausted retry.
            transfer.failure = error.what();
        }
        if (!transfer.failure.empty()) {
            finished(false, transfer.failure);
            co_return;
        }
        done += file.size;
        report(0);
    }
    finished(true, "");
}

void ZoPatchDownloader::Report(const std::string& message, std::int64_t done, std::int64_t total) {
    double now = Clock::RealSeconds();
    // Starts from the defaults, so that failure marks of an earlier run do not carry over.
    ZoPatchProgress next;
    next.Stage = ready_ ? ZoPatchStage::Completed : StageOf(message);
    next.CurrentFile = currentFile_;
    if (next.Stage == ZoPatchStage::Downloading) {
        // Holds back only repeated figures of the same file: at 60 frames a second about one in
        // six gets out. The first report of a file and the one that reaches the total are always
        // sent.
        if (progress_.Stage == next.Stage && progress_.CurrentFile == currentFile_ && done < total &&
            now - lastReportAt_ < ReportInterval)
            return;
        next.BytesPerSecond = meter_.BytesPerSecond(now);
    }
    lastReportAt_ = now;
    next.FilesDone = filesDone_;
    next.FilesTotal = filesTotal_;
    next.BytesDone = done;
    next.BytesTotal = total;
    next.Message = message;
    next.Completed = ready_;
    next.DownloadedBytes = meter_.DownloadedBytes();
    next.RemainingSeconds = ZoPatchTransferMeter::RemainingSeconds(done, total, next.BytesPerSecond);
    progress_ = std::move(next);
    ProgressChanged(progress_);
}

void ZoPatchDownloader::Finish(const std::string& message, const std::string& code, std::int64_t total) {
    // Both flags are set before the events: Report takes the stage Completed from ready_, and a
    // listener of Finished may begin a new run at once.
    running_ = false;
    ready_ = true;
    Report(message, total, total);
    Finished(true, code);
}

void ZoPatchDownloader::Fail(const std::string& message) {
    Log::Warn("ZOMOBILE_PATCH: {}", message);
    running_ = ready_ = false;
    // Changed in place rather than through Report, so the file, counts and bytes reached stay
    // visible beside the failure.
    progress_.Message = message;
    progress_.Failed = true;
    progress_.Completed = false;
    progress_.Stage = ZoPatchStage::Failed;
    progress_.BytesPerSecond = 0;
    progress_.RemainingSeconds = -1;
    ProgressChanged(progress_);
    Finished(false, message);
}

}  // namespace ZoMobile
