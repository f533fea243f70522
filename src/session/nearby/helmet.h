#pragma once

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

/// Who does not want to be seen in a helmet or a costume.
class HelmetFamily {
public:
    explicit HelmetFamily(SessionLink& link) : link_(link) {}

    // Of the own character.
    bool HideHelmet() const { return hideHelmet_; }
    bool HideTavisk() const { return hideTavisk_; }

    /// They hold from the moment that it is sent.
    bool RequestHelmet(bool hideHelmet, bool hideTavisk);

    void HandleHelmet(ByteSpan payload);

    /// Any player, and whether helmet and costume are hidden now.
    Event<std::uint16_t, bool, bool> OnHelmetChanged;

private:
    SessionLink& link_;
    bool hideHelmet_ = false, hideTavisk_ = false;
};

}  // namespace ZoMobile
