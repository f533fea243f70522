#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "base/async/routine.h"
#include "base/event.h"
#include "content/patch_manifest.h"
#include "content/patch_progress.h"

namespace ZoMobile {

/// Brings the content of this device up to date: asks for the manifest, checks every file, and fetches what
/// is missing or wrong. A broken download goes on where it stopped, and nothing takes its place before its
/// size and digest are right.
class ZoPatchDownloader {
public:
    /// The process's one; features ask it for files on demand.
    static ZoPatchDownloader& Instance();

    void BeginCheckAndPatch();
    /// Once a frame, by whoever shows the progress.
    void Step() { routines_.StepAll(); }

    const ZoPatchProgress& Progress() const { return progress_; }
    /// The manifest of the latest run, also of a failed one.
    const std::optional<ZoPatchVersion>& RemoteVersion() const { return remote_; }
    bool IsRunning() const { return running_; }
    /// The latest run ended with every file in place.
    bool IsReady() const { return ready_; }

    /// Fetches the files on demand whose names begin so. `progress` gets 0 to 1; `finished` whether it
    /// worked, and why not. One such fetch runs at a time.
    Routine EnsureOnDemand(std::string prefix, std::function<void(float)> progress,
                           std::function<void(bool, const std::string&)> finished);

    Event<const ZoPatchProgress&> ProgressChanged;
    /// "cached" or "patched", or why it failed.
    Event<bool, const std::string&> Finished;

private:
    /// Where one download stands. Only those of a check run are reported and metered.
    struct Transfer {
        const ZoPatchFileEntry& entry;
        std::filesystem::path destination;
        std::function<void(std::int64_t)> progress;
        std::int64_t toCome = 0;  ///< bytes of this file and of those that follow it
        bool ofRun = false;
        std::string failure{};  ///< empty when the file is in place
        bool outOfRoom = false;
    };

    Routine Guarded();
    Routine Run();
    Routine FetchManifest(std::string& text);
    Routine CheckFiles(bool sameVersion);
    Routine Download(Transfer& transfer);

    void Report(const std::string& message, std::int64_t done, std::int64_t total);
    void ReportAgain(const std::string& message) {
        Report(message, progress_.BytesDone, progress_.BytesTotal);
    }
    void Finish(const std::string& message, const std::string& code, std::int64_t total);
    void Fail(const std::string& message);

    RoutineRunner routines_;
    ZoPatchProgress progress_;
    ZoPatchTransferMeter meter_;
    std::optional<ZoPatchVersion> remote_;
    bool running_ = false, ready_ = false, onDemandRunning_ = false;
    std::string currentFile_;
    int filesDone_ = 0, filesTotal_ = 0;
    double lastReportAt_ = -1;
};

}  // namespace ZoMobile
