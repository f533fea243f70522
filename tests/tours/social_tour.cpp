/*
 * Plays through the social windows with scripts of taps and typing, in which the awaited words do
 * the checking. Play enters, waits until the hub is available and runs the parts one after another
 * in the same session, so conversations and windows carry over from one to the next. ClassicWindow
 * has to come last, because it destroys the hub that the first part needs.
 */
#include "engine/scene/scene_object.h"
#include "tests/driver/visit.h"
#include "ui/hud_actions.h"
#include "windows/social/hub/manager.h"
#include "windows/social/hub/view.h"

// The hub, the player menu, rooms, commands and macros, by taps.

namespace ZoMobile::Driver {

namespace {

Routine Hub(Visit& visit) {
    HudActions::Run(HudAction::PrivateMessages);
    // The delimiter with the tilde is needed, because texts such as "(sen)" hold a bracket
    // followed by a quote, which would end a plain raw string. The message is typed with <b> and
    // awaited with ‹b›, so angle brackets in a player's text are shown as other signs and can't
    // act as markup. The companion comes in near the end, after the steps that start from an empty
    // list of conversations, and its whisper has to appear while that list is open.
    co_await visit.Do(R"~(
        wait "Henüz yazışma yok"
        pause 0.3
        tap Tab0
        wait "Herkese selam!"
        tap Composer/Input
        type "Selam, limandan geliyorum <b>"
        pause 0.1
        picture social-hub-typing
        key Return
        wait "geliyorum ‹b›"
        tap Tab1
        wait "(sen)"
        picture social-hub-players
        tap Player/Back
        picture social-hub-actions
        tap "Profili görüntüle"
        wait "Seviye"
        picture social-hub-profile
        tap Profile/Message
        wait "Çevrimiçi"
        tap Composer/Input
        type "Akşam ava çıkıyor muyuz? Tarlalarda buluşalım."
        key Return
        wait "Efendim?"
        pause 0.1
        picture social-hub-thread
        tap Head/Back
        tap Bar/New
        picture social-hub-start
        tap Start/Name
        type "Kimse"
        key Return
        wait "Çevrimdışı"
        pause 0.1
        tap Head/Back
        wait "YAZIŞMALAR"
        companion "deneme2" "cinar17"
        whispers "Selvora" "Orada mısın?"
        wait "Orada mısın?"
        picture social-hub-threads
        tap Header/Close
        gone "SOSYAL MERKEZ"
        wait PmInbox
    )~");
}

Routine Menu(Visit& visit) {
    // The first confirmation brings up an invitation, and the duel counts as agreed only once that
    // has been answered with yes.
    co_await visit.Do(R"~(
        tap base_num5
        wait ACS_re_minimenu
        picture social-menu
        tap btn_default04
        picture social-duel
        tap "ONAYLA"
        wait "1v1 önerdi"
        picture social-invitation
        tap btn_yes
        wait "1v1 kabul edildi."
    )~");
}

Routine Rooms(Visit& visit) {
    HudActions::Run(HudAction::ChatRooms);
    // The numbers in brackets tell how each step went: the room goes from 1/10 to 2/10 on joining
    // with the password and back to 1/10 on leaving. The new room starts at 1/30, with its maker
    // as the one member.
    co_await visit.Do(R"~(
        wait "Tüccarlar(1/10)"
        tap "Tüccarlar(1/10)"
        tap btn_join
        tap edit_password
        type "liman"
        key Return
        picture social-room-password
        tap btn_join
        wait "Tüccarlar(2/10)"
        tap btn_persons
        wait "(yönetici)"
        picture social-room-members
        tap btn_close
        tap btn_exit
        wait "Tüccarlar(1/10)"
        tap btn_make
        tap edit_title
        type "Avcılar"
        key Return
        tap btn_persons
        picture social-room-form
        tap str_persons_1
        tap btn_ok
        wait "Avcılar(1/30)"
        tap btn_cancel
    )~");
}

Routine Commands(Visit& visit) {
    HudActions::Run(HudAction::Commands);
    // The prompt and the list are both cancelled, so neither lies over the macro window that opens
    // next.
    co_await visit.Do(R"~(
        tap "Greeting2"
        pause 0.5
        picture social-commands
        tap list_content/Rows/Row0
        picture social-prompt
        tap "Vazgeç"
        tap btn_cancel
    )~");
    HudActions::Run(HudAction::Macros);
    co_await visit.Do(R"~(
        tap "Düzenle"
        tap edit0
        type "Yardım edin!"
        key Return
        picture social-macro-setup
        tap btn_ok
    )~");
    // Opened a second time to use the macro, which shows that the text confirmed with btn_ok
    // outlasts the window it was typed in.
    HudActions::Run(HudAction::Macros);
    co_await visit.Do(R"~(
        picture social-macros
        tap str0
        hears "Yardım edin!"
    )~");
}

/// It serves while the hub is not there.
Routine ClassicWindow(Visit& visit) {
    // Destroyed and not merely closed: at the end of Hub the window is closed, yet the hub itself
    // is still there and would keep the classic window from serving.
    SocialHubManager::Instance()->Owner().Destroy();
    co_await visit.Do(R"~(
        whispers "Selvora" "Cevap versene, seni bekliyoruz. Kapının önündeyiz."
        wait "Açmak için dokun"
        tap "Açmak için dokun"
        tap edit_chat
        type "Geliyorum"
        pause 0.1
        tap btn_send_mobile
        hears "Geliyorum"
        tap edit_chat
        pause 0.1
        picture social-classic
    )~");
}

Routine Play(Visit& visit) {
    co_await visit.Enter();
    // The first part runs a hub action at once, without a wait of its own, so the hub has to be
    // ready here.
    co_await Await("the hub", SocialHubView::Available);
    // The braced list holds function pointers of one deduced type, so a new part must also take a
    // Visit& and return a Routine. One part finishes before the next begins.
    for (auto part : {Hub, Menu, Rooms, Commands, ClassicWindow}) co_await part(visit);
}

}  // namespace

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "social_tour", ZoMobile::Driver::Play);
}
