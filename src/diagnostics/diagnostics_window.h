#pragma once

#include "ui/window_frame.h"

namespace ZoMobile {

/// Where the player measures the game on the own device, with a capture or the section test, and copies the
/// report.
class ZoFpsDiagnosticsWindow final : public Component {
public:
    ZoFpsDiagnosticsWindow();
    /// The window lives on that object from its first opening.
    static void Open(SceneObject& owner);

    void OnFrame() override;

private:
    void Build(LayoutView& view);
    void Show();
    void Refresh();
    /// It stays for so many seconds, or until the next refresh.
    void Say(std::string status, float seconds = 0);
    const std::string& CurrentReport() const;
    /// What measurements live on.
    SceneObject& Host() const;

    void StartCapture();
    void CopyReport();
    void KeepReference();
    void StartSectionTest();
    void OnProbeFinished();

    WindowFrame frame_;
    Ref<Label> status_, report_;
    Ref<ScrollView> scroll_;
    Subscription probeFinished_;
    float refreshAt_ = 0;
    bool showProbe_ = false;
};

}  // namespace ZoMobile
