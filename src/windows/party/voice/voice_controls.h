#pragma once

#include <array>

#include "engine/canvas/elements.h"
#include "ui/widgets/changing_spot.h"
#include "windows/party/party_bar.h"

namespace ZoMobile {

class PartyVoiceManager;
class PartyVoiceUI;
class ZoPartyWindow;

/// Voice on the party bar: two buttons in its header, and in each row a sign of who speaks. It lies on the
/// bar's object, and so runs only while that is shown.
class PartyVoiceControls final : public Component {
public:
    void Build(ZoPartyWindow& window, PartyBar& bar);
    void MarkVoiceDirty() { voiceDirty_ = true; }

    void OnFrame() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    struct VoiceRow {
        Ref<SceneObject> Root;
        Ref<Image> Icon, Slash;
        std::array<Ref<UiRect>, 3> Bars;
        bool Speaking = false;
    };

    void BuildVoiceHeader(float right);
    void BuildVoiceRow(int index);
    void BuildVoiceRowParts(int index);
    void StepVoice();
    void RefreshVoice();
    /// The manager follows this window's session.
    bool Own() const;
    bool VoiceUsable(const PartyVoiceManager* manager) const;

    void OnMicButton();
    void OnVoiceButton();
    void OnVoiceRowTap(int index);
    void OnMicrophoneDenied() const;

    Ref<ZoPartyWindow> window_;
    PartyBar* bar_ = nullptr;  ///< takes this object with it when it goes
    std::array<VoiceRow, PartyBar::Rows> voiceRows_;
    Ref<Image> voiceIcon_, micIcon_, micSlash_;
    ChangingSpot connectOrMute_;
    Ref<PartyVoiceUI> voiceMenu_;
    Ref<PartyVoiceManager> voiceManager_;
    Subscription changed_, denied_;
    bool voiceDirty_ = true;
    float voiceNext_ = 0;
};

}  // namespace ZoMobile
