/*
 * Runs two accounts in one client to check that the shared hub keeps their messages apart. Selvora
 * leaves a draft, Yelvara logs in beside her and writes to her, and then Selvora is brought to the
 * front again. Unread counts are checked on both sides of that change, and the draft must still be
 * there after all connections were dropped.
 */
#include "core/multi_client.h"
#include "realm/realm.h"
#include "tests/driver/visit.h"
#include "windows/social/hub/manager.h"
#include "windows/social/hub/view.h"
#include "windows/social/social_window.h"

// Two accounts share one hub: each keeps its own threads and drafts, also over a lost connection.

namespace ZoMobile::Driver {

namespace {

Routine HubOf(std::string character) {
    // Being online is not enough after a change of client, since the hub may still show the other
    // character's store; IsOwn tells whose it is.
    co_await Await("the hub of " + character, [character] {
        return SocialHubView::Available() && SocialHubView::HubStore()->IsOwn(character) &&
               SocialHubManager::Instance()->State() == SocialHubLinkState::Online;
    });
}

Routine Play(Visit& visit) {
    co_await visit.Enter();
    co_await HubOf("Selvora");
    // The line is typed but not sent before the window closes. It is looked for again at the very
    // end, after another account and a lost connection.
    ZoSocialWindow::Whisper("Korhen");
    co_await visit.Do(R"(
        pause 0.3
        tap Composer/Input
        type "Yarım kalan söz"
        tap Header/Close
        gone "SOSYAL MERKEZ"
        tap text_level_id
        tap AddAccount
        wait Edit_ID
        tap Hide
    )");
    co_await visit.LogIn("deneme3", "sahil99");
    co_await HubOf("Yelvara");
    ZoSocialWindow::Whisper("Selvora");
    co_await visit.Do(R"(
        wait "Selvora adlı oyuncuya yaz"
        pause 0.3
        tap Composer/Input
        type "Arkadaki hesaba selam"
        tap Composer/Send
        wait "Arkadaki hesaba selam<size"
    )");
    // Yelvara is in front here, so the line waiting for Selvora must not count yet; it counts as
    // one after the change.
    Check(ZoSocialWindow::UnreadTotal() == 0, "the client in front counts what another has not read");

    // The visit's session still belongs to the first account, so this brings Selvora to the front.
    ZoMultiClient::Ensure().Select(ZoMultiClient::For(visit.session));
    co_await HubOf("Selvora");
    co_await visit.Do(R"(
        wait ACS_re_whisper_close_Yelvara
        wait "YAZIŞMALAR"
        picture whispers-other-account
    )");
    Check(ZoSocialWindow::UnreadTotal() == 1, "a line for the client in the back is lost");

    visit.realm.DropEverybody();
    // The loss is awaited first, because otherwise the old connection would at once pass for the
    // new one.
    co_await Await("the loss of the connection", [&] { return !visit.session->GameConnectionActive(); });
    co_await Await("a new connection", [&] { return visit.session->GameConnectionActive(); });
    co_await HubOf("Selvora");
    ZoSocialWindow::Whisper("Korhen");
    co_await visit.Do(R"(
        wait "Yarım kalan söz"
        pause 0.5
        tap Composer/Send
        wait "Efendim?<size"
    )");
}

}  // namespace

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "whispers_tour", ZoMobile::Driver::Play);
}
