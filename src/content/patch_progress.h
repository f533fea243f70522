#pragma once

#include <cstdint>
#include <string>

namespace ZoMobile {

enum class ZoPatchStage {
    Checking,
    Validating,
    Downloading,
    Retrying,
    Installing,
    Mounting,
    Completed,
    Failed
};
const char* NameOf(ZoPatchStage stage);

/// How far a check-and-patch run is, as the patch screen shows it.
struct ZoPatchProgress {
    ZoPatchStage Stage = ZoPatchStage::Checking;
    std::string CurrentFile;
    int FilesDone = 0, FilesTotal = 0;
    std::int64_t BytesDone = 0, BytesTotal = 0;
    std::string Message;
    bool Failed = false, Completed = false;
    bool OutOfRoom = false;  ///< why it failed
    std::int64_t DownloadedBytes = 0;
    double BytesPerSecond = 0;
    double RemainingSeconds = -1;  ///< -1 for no estimate

    float Normalized() const;
    /// "1,5 / 3,0 MB · %50", or the message while no size is known.
    std::string Label() const;
};

/// Counts the bytes of a run and smooths their rate. Times are seconds since start.
class ZoPatchTransferMeter {
public:
    void Reset(double now);
    void BeginRequest(double now);
    void Observe(std::int64_t requestBytes, double now);

    std::int64_t DownloadedBytes() const { return downloaded_; }
    double BytesPerSecond(double now) const;
    static double RemainingSeconds(std::int64_t done, std::int64_t total, double rate);

private:
    std::int64_t downloaded_ = 0, requestBytes_ = 0, sampleBytes_ = 0;
    double sampleTime_ = 0, lastReceived_ = 0, rate_ = 0;
};

}  // namespace ZoMobile
