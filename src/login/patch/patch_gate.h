#pragma once

#include <memory>
#include <string>

#include "content/apk_version.h"
#include "engine/scene/component.h"

namespace ZoMobile {

class ZoPatchView;

/// From the start of the app until its content is up to date and mounted: looks for a newer app, runs the
/// patch downloader and shows how far that is.
class ZoPatchGate final : public Component {
public:
    /// Asks the patch server before there is anything to show, and takes its answer.
    static void BeginAhead();
    static void GoOnAhead();
    /// One for the process.
    static void Bootstrap();
    /// The content is there, or nobody waits for it.
    static bool LoginReady();

    ZoPatchGate();
    ~ZoPatchGate() override;
    void OnStarted() override;
    void OnFrame() override;

private:
    Routine Run();
    Routine OfferNewerApp();
    void ShowRequiredApp(const std::string& latest);
    void Finish(bool done, const std::string& code);
    Routine MountContent();
    void Retry();

    std::unique_ptr<ZoPatchView> view_;  ///< none where there is nothing to tell
    std::string appPage_;
    bool mounting_ = false;
    bool appTooOld_ = false;  ///< nothing else helps any more
};

}  // namespace ZoMobile
