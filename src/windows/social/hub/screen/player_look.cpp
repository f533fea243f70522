#include "windows/social/hub/screen/player_look.h"

#include <fmt/core.h>

#include "catalogs/character_class.h"
#include "content/content_resources.h"
#include "windows/social/hub/widgets.h"

namespace ZoMobile {

using namespace SocialHubUi;
namespace Skin = SocialHubSkin;

namespace {

constexpr int Families = 5;
constexpr const char* Initials[Families] = {"W", "R", "M", "P", "Y"};

/// -1 for a class that there is not.
int FamilyOf(int classId) {
    constexpr int families[] = {-1, 0, 1, 2, 3, 0, 0, 1, 1, 2, 2, 3, 3, 4, 4, 4};
    return classId % 100 < std::ssize(families) ? families[classId % 100] : -1;
}

Ref<Sprite> ClassIcon(int classId) {
    struct Icon {
        Ref<Sprite> sprite;
        bool missing = false;
    };
    static Icon icons[2 * Families];
    if (FamilyOf(classId) < 0 || classId < 100 || classId > 299) return nullptr;
    const int index = FamilyOf(classId) + (classId >= 200 ? Families : 0);
    Icon& icon = icons[index];
    if (!icon.missing && !(icon.sprite && icon.sprite->Picture())) {
        const auto texture = ZoContentResources::Load<Texture>(fmt::format("UI/ZO/class_{}", index));
        icon = {texture ? Sprite::Whole(texture) : nullptr, !texture};
    }
    return icon.sprite;
}

}  // namespace

std::string PlayerInfo(const SocialHubPlayer& player) {
    return fmt::format("Lv.{}  ·  {}  ·  {}", player.Level, CharacterClassInfo::Name(player.ClassId),
                       Skin::Zone(player.Zone));
}

Color NameColor(const SocialHubPlayer& player) { return player.IsGm() ? Skin::Gold : Skin::Nation(player.Nation); }

HubClassDisc::HubClassDisc(Parent parent, const Place& place, float initialSize) {
    disc_ = &Box(parent, "Disc", place, Skin::Disc(), Skin::Field);
    initial_ = &Text(*disc_, "Initial", Place::Fill(), "", {initialSize, Skin::Body, Corner::Center, true});
    picture_ = &AddImage(*disc_, "Class", Place::At(Corner::Center, {0, 0}, place.size * 0.82f), {.keepAspect = true});
}

void HubClassDisc::Show(const SocialHubPlayer& player) const {
    const Color color = Skin::Nation(player.Nation);
    const auto icon = ClassIcon(player.ClassId);
    const int family = FamilyOf(player.ClassId);
    disc_->SetColor({Vec3(color) * 0.28f, 1});
    picture_->SetSprite(icon);
    picture_->Owner().SetActive(bool(icon));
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
