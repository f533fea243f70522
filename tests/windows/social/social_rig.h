/*
 * Gives the social tests one fixture: it starts the overlay, plays the server for chat partners
 * and the hub, and finds widgets by name or text. Lookups go through All, which searches the HUD
 * and, once StartHub has run, the hub too. The packet builders return what a test expects to have
 * been sent, while the other packet helpers deliver what a server would send.
 */
#pragma once

#include "tests/windows/chat/chat_rig.h"
#include "windows/social/hub/manager.h"
#include "windows/social/social_window.h"

namespace ZoMobile {

using testing::HasSubstr;
using testing::Not;

/// The chat and the social overlay of "Selvora"; the hub comes with StartHub or JoinHub.
struct SocialTest : ChatWindowTest {
    static constexpr u8 Hub = 0x93;

    explicit SocialTest(Vec2 screen = {1280, 720}, float density = 0) : ChatWindowTest(screen, density) {
        HudParts::Current<ZoSocialWindow>();
        Frames(1);
    }
    // Runs steps of 0.05 s. Adding 0.5 rounds to the nearest step, so 0.3 s gives 6 frames even if
    // the division yields 5.999.
    void Wait(double seconds) { Frames(static_cast<int>(seconds / 0.05 + 0.5), 0.05); }

    void StartHub() {
        SocialHubManager::Bootstrap();
        hub = SocialHubManager::Instance();
        Frames(2);
    }
    void JoinHub() {
        StartHub();
        HubState(true);
        Frames(2);
        rig.Sent();
    }
    void HubState(bool joined) {
        rig.Receive(Varlock, Hub, u8(1), joined, u32(7), u32(0), u16(12), u8(10), u8(0), u16(1500));
    }
    void HubLine(u32 seq, const std::string& name, const std::string& text) {
        rig.Receive(Varlock, Hub, u8(3), seq, u32(0), u8(1), u8(0), u8(60), ShortGameText{name},
                    GameText{text}, u16(12));
    }
    /// Players called "Oyuncu0" and so on.
    void HubPage(u16 request, int total, int offset) {
        // A page holds up to 30 players: a total of 65 at offset 60 gives 5. The offset must not
        // exceed the total, or the count turns negative.
        const int count = std::min(30, total - offset);
        auto page = ZoByteBuffer::Of(Hub, u8(5), request, u16(total), u16(12), u16(offset), u8(count));
        for (int i = offset; i < offset + count; ++i)
            page.Append(ZoByteBuffer::Of(ShortGameText{fmt::format("Oyuncu{}", i)}, u8(1), u8(60), u16(101),
                                         u8(21), u8(1))
                            .View());
        rig.Receive(Varlock, page.View());
    }
    void ConfirmPartner(const std::string& name) {
        rig.Receive(WizChatTarget, u8(1), i16(1), GameText{name});
    }
    static WirePacket AskPartner(const std::string& name) {
        return Packet(WizChatTarget, u8(1), GameText{name});
    }
    // Names no recipient: the partner is the one confirmed before, which is why AskPartner has to
    // come first.
    static WirePacket Private(const std::string& text) { return Packet(WizChat, u8(2), GameText{text}); }
    /// What was sent since the last time, of one opcode.
    std::vector<WirePacket> Sent(u8 opcode) {
        // Takes everything out of the record, so packets of other opcodes are lost to later calls
        // as well.
        auto sent = rig.Sent();
        std::erase_if(sent, [opcode](const WirePacket& packet) { return packet.opcode != opcode; });
        return sent;
    }

    /// The last one of that name that is seen, on the HUD or in the hub.
    SceneObject& Seen(std::string_view name) const {
        // The last match wins, and All puts the hub's elements after those of the HUD, so the hub
        // comes first for equal names.
        SceneObject* found = nullptr;
        for (UiRect* element : All<UiRect>())
            if (element->Owner().Name() == name) found = &element->Owner();
        if (!found) throw ArgumentError("nobody sees " + std::string(name));
        return *found;
    }
    /// All texts that are seen, one a line.
    std::string Screen() const {
        std::string texts;
        for (const Label* label : All<Label>()) texts += label->Text() + "\n";
        return texts;
    }
    void Press(std::string_view name) {
        Tap(Seen(name));
        Frames(2);
    }
    void PressText(std::string_view text) {
        const auto labels = All<Label>();
        const auto last = std::find_if(labels.rbegin(), labels.rend(), [&](Label* label) {
            return label->Text().find(text) != std::string::npos;
        });
        if (last == labels.rend()) throw ArgumentError("nobody reads " + std::string(text));
        Tap((*last)->Owner());
        Frames(2);
    }
    InputField& Field(std::string_view name) const { return *Seen(name).Get<InputField>(); }
    std::string Told() const {
        const auto& lines = box->Lines(InfoChannel::Notice);
        return lines.empty() ? "" : lines.back().text;
    }

    template <class T>
    std::vector<T*> All() const {
        auto all = canvas->Owner().AllBelow<T>();
        if (hub)
            for (T* part : hub->Owner().AllBelow<T>()) all.push_back(part);
        return all;
    }

    Ref<SocialHubManager> hub;
};

struct SocialPhoneTest : SocialTest {
    SocialPhoneTest() : SocialTest({2400, 1080}, 420) {
        // The notch takes 90 pixels on the left (90 + 2310 = 2400). Both values are set after the
        // base has run its first frame, so the layout has to follow a later change.
        device.safeArea = {90, 0, 2310, 1080};
        device.keyboardShare = 0.45f;
    }
};

}  // namespace ZoMobile
