#pragma once

#include "engine/draw/pictures.h"
#include "session/one_request.h"
#include "ui/window.h"

namespace ZoMobile {

/// Registers a clan's mark from a picture that the player has put into the app's folder. The server is first
/// asked whether that is allowed, and gets the picture only then. No answer says which picture it is about,
/// so that one is paid for at a time.
class ZoCrestWindow final : public ZoWindow {
public:
    ZoCrestWindow();
    /// Anew, also when it is open.
    void Begin();

    /// What the server takes: 32 by 32 pixels of 16 bits, as a BMP file.
    static Bytes CrestBitmap(const Picture& crest);

private:
    void Bind(TarrowOnlineSession& session) override;
    void Build(LayoutView& view) override;
    void Preview();
    bool Busy() const;
    void AskToRegister();
    void Allowance(int result);
    void Registered(int result);

    Bytes previewed_;
    Bytes confirmed_;    ///< and to be sent once that is allowed
    Bytes registering_;  ///< was sent
    OneRequest request_;
};

// For this window and the cape shop.

/// All of it on that element; none leaves the place empty.
void ShowTexture(const LayoutPart& view, std::string_view id, Ref<Texture> texture);
void TellOutcome(std::string_view text, bool good);
void TellHint(std::string_view text);

}  // namespace ZoMobile
