#pragma once

#include "engine/canvas/elements.h"
#include "session/social/hub_protocol.h"

namespace ZoMobile {

/// "Lv.60  ·  class  ·  zone"
std::string PlayerInfo(const SocialHubPlayer& player);
Color NameColor(const SocialHubPlayer& player);

/// A disc in a nation's colour with the picture of a class, or its initial.
class HubClassDisc {
public:
    HubClassDisc() = default;
    HubClassDisc(Parent parent, const Place& place, float initialSize);
    void Show(const SocialHubPlayer& player) const;
    /// Of somebody who is not known.
    void ShowBlank(std::string sign) const;

private:
    Ref<Image> disc_, picture_;
    Ref<Label> initial_;
};

}  // namespace ZoMobile
