/*
 * Builds a layer over the panel with two cards, one with actions for a player and one with the
 * profile, of which one is visible at a time. Show stores the name in player_, picks the card,
 * requests the profile and calls Refresh, which fills the visible card from what the manager knows
 * so far. Later calls of Refresh bring in data that arrives afterwards. The actions copy the name,
 * close the sheet and then act, because Close clears player_.
 */
#include "windows/social/hub/screen/sheets.h"

#include "catalogs/character_class.h"
#include "windows/social/hub/screen/composer.h"
#include "windows/social/hub/screen/pm_tab.h"
#include "windows/social/hub/widgets.h"

namespace ZoMobile {

using namespace SocialHubUi;
namespace Skin = SocialHubSkin;

// The result holds markup, so it needs a label with tags switched on, as profileFacts_ is.
static std::string Fact(std::string_view title, const std::string& value) {
    return fmt::format("<color=#A8A297>{}</color>     <b>{}</b>", title, value);
}

HubSheets::HubSheets(HubPanel& panel, UiRect& parent) : panel_(panel) {
    root_ = &AddElement(parent, "Sheet", Place::Fill(3));
    Press(*root_, "Scrim", Place::Fill(), Skin::Round(16), Skin::Scrim, [this] {
        Close();
    }).SetLook(PlainLook{});
    BuildActions();
    BuildProfile();
    // Lets the layer start hidden and with an empty player_, the state in which Refresh does
    // nothing.
    Close();
}

UiRect& HubSheets::AddCard(std::string name, const Place& place) {
    UiRect& card = AddElement(*root_, std::move(name), place);
    Box(card, "Back", Place::Fill(), Skin::Round(18), Skin::Head, true);
    Box(card, "Frame", Place::Fill(), Skin::Frame(18), Skin::Edge);
    return card;
}

void HubSheets::BuildActions() {
    UiRect& card = AddCard("Actions", Bottom(14, 462, 14, 14));
    actionCard_ = &card;
    actionName_ = &Text(card, "Name", Top(20, 42, 28, 28), "", {30, Skin::Body, Corner::Left, true});
    actionInfo_ = &Text(card, "Info", Top(62, 30, 28, 28), "", {21, Skin::Soft});
    // Returns the label so that captions which depend on the player can be set later. Mute and
    // block start empty and get their text in Refresh.
    auto add = [&](float y, SocialGlyph icon, const char* caption, Color color,
                   std::function<void()> action) {
        Button& button = Press(card, "Action", Top(y, 72, 22, 22), Skin::Round(12), color, std::move(action));
        Icon(button, icon, 30, Skin::Ink, {24, 0}, Corner::Left);
        return &Text(button, "Label", Place::Fill(74, 0, 16, 0), caption, {25, Color(1), Corner::Left, true});
    };
    add(108, SocialGlyph::Mail, "Özel mesaj gönder", Skin::Action, [this] { Message(); });
    add(190, SocialGlyph::Profile, "Profili görüntüle", Skin::ActionOff, [this] { OpenProfile(player_); });
    muteLabel_ = add(272, SocialGlyph::Mute, "", Skin::ActionOff, [this] { ToggleMute(); });
    blockLabel_ = add(354, SocialGlyph::Block, "", Skin::Danger, [this] { ToggleBlock(); });
}

void HubSheets::BuildProfile() {
    UiRect& card = AddCard("Profile", Place::Between(Corner::Left, Corner::Right, {22, -270}, {-22, 270}));
    profileCard_ = &card;
    disc_ = HubClassDisc(card, Place::TopLeft(30, 30, 112, 112), 44);
    profileName_ = &Text(card, "Name", Top(36, 48, 166, 24), "", {34, Skin::Body, Corner::Left, true});
    profileNation_ = &Text(card, "Nation", Top(86, 30, 166, 24), "", {22, Skin::Soft});
    profileState_ =
        &Text(card, "State", Top(118, 30, 166, 24), "", {.size = 21, .color = Skin::Soft, .tags = true});
    Box(card, "Line", Top(170, 2, 26, 26), nullptr, Skin::EdgeSoft);
    profileFacts_ = &Text(card, "Facts", Top(192, 230, 34, 30), "",
                          {.size = 25, .color = Skin::Body, .align = Corner::TopLeft, .tags = true});
    TextStyle facts = profileFacts_->Style();
    facts.lineSpacing = 1.5f;
    profileFacts_->SetStyle(facts);

    // Places a button between two fractions of the card's width, 26 from the card's edges and 6
    // from an inner border. The buttons that meet at 0.4 are therefore 12 apart. The comparisons
    // with 0 and 1 hold because exactly these values are passed.
    auto between = [](float from, float to) {
        return Place::Between({from, 0}, {to, 0}, {from == 0 ? 26 : 6, 26}, {to == 1 ? -26 : -6, 96});
    };
    Press(card, "Message", between(0, 0.4f), Skin::Action, "Özel mesaj", 23, [this] { Message(); });
    profileBlock_ =
        &Press(card, "Block", between(0.4f, 0.74f), Skin::Danger, "", 23, [this] { ToggleBlock(); });
    Press(card, "Done", between(0.74f, 1), Skin::ActionOff, "Kapat", 23, [this] { Close(); });
}

void HubSheets::OpenActions(std::string name) {
    const SocialHubStore* store = panel_.Manager().Store();
    // The own character is turned away here and not in Show, so OpenProfile does accept it.
    if (store && !store->IsOwn(name)) Show(std::move(name), false);
}

void HubSheets::Show(std::string name, bool profile) {
    // An empty name comes from a list row whose player has not arrived; it would also mean a
    // closed sheet.
    if (name.empty() || !panel_.Manager().Store()) return;
    player_ = std::move(name);
    panel_.Composer().Blur();
    root_->Owner().SetActive(true);
    root_->Owner().SetSiblingIndex(-1);
    // The cards must be switched before Refresh, which looks at actionCard_ to learn which labels
    // to fill.
    actionCard_->Owner().SetActive(!profile);
    profileCard_->Owner().SetActive(profile);
    panel_.Manager().RequestProfile(player_);
    Refresh();
}

void HubSheets::Close() {
    root_->Owner().SetActive(false);
    // The empty name is what marks the sheet as closed and makes Refresh return at once.
    player_.clear();
}

void HubSheets::Refresh() {
    if (player_.empty()) return;
    const SocialHubManager& manager = panel_.Manager();
    // There are three cases: null while no answer is there, a profile that is not online, and one
    // that is. Only the last gives known, whose details are shown; the second reads as offline.
    const SocialHubPlayer* found = manager.TryGetProfile(player_);
    const SocialHubPlayer* known = found && found->Online ? found : nullptr;
    const bool blocked = manager.IsBlocked(player_), actions = actionCard_->Owner().Active();
    Label& name = actions ? *actionName_ : *profileName_;
    // The name passed to Show serves until the player's record brings its own spelling.
    name.SetText(known ? known->Name : player_);
    name.SetColor(known ? NameColor(*known) : Skin::Body);
    // The profile's block button was made with its caption inside, so the label is looked up below
    // it.
    Label& block = actions ? *blockLabel_ : *profileBlock_->Owner().GetBelow<Label>(Among::All);
    block.SetText(blocked ? "Engeli kaldır" : "Engelle");
    if (actions) {
        actionInfo_->SetText(known ? PlayerInfo(*known) : found ? "Çevrimdışı" : "");
        muteLabel_->SetText(manager.IsMuted(player_) ? "Sessizden çıkar" : "Sessize al");
    } else {
        profileBlock_->Target()->SetColor(blocked ? Skin::ActionOff : Skin::Danger);
        RefreshProfile(known, found != nullptr);
    }
}

void HubSheets::RefreshProfile(const SocialHubPlayer* known, bool found) {
    // Without a known player the nation is 0, which leaves the line empty.
    const int nation = known ? known->Nation : 0;
    profileNation_->SetText(nation == 1 ? "Dorvak" : nation == 2 ? "Aurenth" : "");
    // Refresh has just coloured the name, so this must run after it for the two to match.
    profileNation_->SetColor(profileName_->GetColor());
    if (!known) {
        profileState_->SetText(found ? "<color=#787269>●</color>  Çevrimdışı ya da bilgisi gizli"
                                     : "Bilgi alınıyor…");
        profileFacts_->SetText("");
        // The facts are emptied first, or those of the player shown before would remain.
        return disc_.ShowBlank("?");
    }
    profileState_->SetText(
        fmt::format("<color=#6EE678>●</color>  Çevrimiçi{}", known->InHub() ? "  ·  global sohbette" : ""));
    profileFacts_->SetText(fmt::format("{}\n{}\n{}\n{}", Fact("Seviye", std::to_string(known->Level)),
                                       Fact("Sınıf", CharacterClassInfo::Name(known->ClassId)),
                                       Fact("Harita", Skin::Zone(known->Zone)),
                                       Fact("Klan", known->Clan.empty() ? "—" : Clean(known->Clan))));
    disc_.Show(*known);
}

void HubSheets::Message() {
    // A copy is needed, as Close clears player_ before the thread is opened.
    const std::string name = player_;
    Close();
    panel_.Pm().ShowThread(name);
}

void HubSheets::ToggleMute() {
    const std::string name = player_;
    // The state before the change is kept because it picks both the new value and the wording. The
    // notice appears only if SetMuted reports success.
    const bool was = panel_.Manager().IsMuted(name);
    Close();
    if (panel_.Manager().SetMuted(name, !was))
        panel_.ShowNotice(
            name + (was ? " artık sessizde değil." : " sessize alındı: global mesajları gösterilmeyecek."));
}

void HubSheets::ToggleBlock() {
    const std::string name = player_;
    // Read before SetBlocked, for afterwards it would give the opposite notice.
    const bool was = panel_.Manager().IsBlocked(name);
    Close();
    if (panel_.Manager().SetBlocked(name, !was))
        panel_.ShowNotice(name +
                          (was ? " için engel kaldırıldı." : " engellendi: mesajları sana ulaşmayacak."));
}

}  // namespace ZoMobile
