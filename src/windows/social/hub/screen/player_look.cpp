/*
 * Turns a player record into what the hub shows of it: a line of text, a name colour, and a disc
 * with a class picture or a letter. The constructor builds the disc's elements once. Show and
 * ShowBlank then only repaint them, so one disc can serve one player after another.
 */
#include "windows/social/hub/screen/player_look.h"

#include <fmt/core.h>

#include "catalogs/character_class.h"
#include "windows/party/class_icons.h"
#include "windows/social/hub/widgets.h"

namespace ZoMobile {

using namespace SocialHubUi;
namespace Skin = SocialHubSkin;

namespace {

constexpr const char* Initials[ClassFamilies] = {"W", "R", "M", "P", "Y"};

}  // namespace

std::string PlayerInfo(const SocialHubPlayer& player) {
    return fmt::format("Lv.{}  ·  {}  ·  {}", player.Level, CharacterClassInfo::Name(player.ClassId),
                       Skin::Zone(player.Zone));
}

Color NameColor(const SocialHubPlayer& player) {
    return player.IsGm() ? Skin::Gold : Skin::Nation(player.Nation);
}

HubClassDisc::HubClassDisc(Parent parent, const Place& place, float initialSize) {
    disc_ = &Box(parent, "Disc", place, Skin::Disc(), Skin::Field);
    initial_ = &Text(*disc_, "Initial", Place::Fill(), "", {initialSize, Skin::Body, Corner::Center, true});
    picture_ = &AddImage(*disc_, "Class", Place::At(Corner::Center, {0, 0}, place.size * 0.82f),
                         {.keepAspect = true});
}

void HubClassDisc::Show(const SocialHubPlayer& player) const {
    const Color color = Skin::Nation(player.Nation);
    const auto icon = ClassIcon(ClassIconIndex(player.ClassId));
    const int family = ClassFamily(player.ClassId);
    disc_->SetColor({Vec3(color) * 0.28f, 1});
    // The sprite can be null; the picture is then hidden and the letter takes its place.
    picture_->SetSprite(icon);
    picture_->Owner().SetActive(bool(icon));
    // A family below 0 has no entry in Initials, so it must be caught before the index is used.
    initial_->SetText(icon ? "" : family < 0 ? "?" : Initials[family]);
    initial_->SetColor(color);
}

void HubClassDisc::ShowBlank(std::string sign) const {
    disc_->SetColor(Skin::Field);
    picture_->Owner().SetActive(false);
    initial_->SetText(std::move(sign));
    initial_->SetColor(Skin::Faint);
}

}  // namespace ZoMobile
