/*
 * Turns the session's inn and trade signals into menus and the chosen lines into requests. Results
 * come back through separate signals and are written to the information box. Founding a clan takes
 * the longest path: AskClanName opens a prompt, FoundClan sends the name and counts it in
 * clansAsked_, and ClanResult takes one off for each answer. Menus and prompts are answered later,
 * so their actions check that this object and its session are still there.
 */
#include "windows/merchants/shop/npc_menus.h"

#include "base/text.h"
#include "session/items/warehouse.h"
#include "session/merchants/services.h"
#include "session/party/clan.h"
#include "session/self/self.h"
#include "session/session.h"
#include "ui/information/information_box.h"
#include "ui/widgets/text_prompt.h"
#include "windows/items/storage/vip_window.h"
#include "windows/quests/npc_menu.h"

namespace ZoMobile {

namespace {

constexpr std::uint32_t Notice = 0xFFF2AB, Refusal = 0xFF8080, Success = 0x9BFF9B;
// The prompt in AskClanName names this limit in its text, so the two have to change together.
constexpr int LongestClanName = 20;
constexpr const char* InClanAlready = "Zaten bir klandasın.";

// Code 1 means success and is dealt with in ClanResult before this is called. A code without a
// case, such as 7, is shown as a number in the general message.
std::string ClanRefusal(std::uint8_t code) {
    switch (code) {
        case 2:
            return "Klan kurmak için seviyen yetersiz.";
        case 3:
            return "Geçersiz klan adı.";
        case 4:
            return "Yeterli coin yok.";
        case 5:
            return InClanAlready;
        case 6:
            return "Bu klan adı kullanılıyor.";
        case 8:
            return "Bu sunucuda klan kurulamaz.";
        case 9:
            return "Bu haritada klan kurulamaz.";
    }
    return "Klan kurulamadı (" + std::to_string(code) + ").";
}

}  // namespace

void ZoNpcMenus::Bind(TarrowOnlineSession& session) {
    // Requests of an earlier session get no answer in this one; left in the count, they would let
    // answers through that nobody here asked for.
    clansAsked_ = 0;
    Listen(session.Warehouse().OnInnMenu, [this](std::uint16_t npc) { ShowInn(npc); });
    Listen(session.Services().OnNpcTradeMenu,
           [this](std::uint16_t npc, bool smith) { ShowTrade(npc, smith); });
    Listen(session.Services().OnItemRepairResult, [](bool done) {
        if (!done)
            ZoInformationBox::Write("Tamir yapılamadı (yetersiz coin ya da onarılamaz eşya).", Refusal);
    });
    Listen(session.Clan().OnClanActionResult,
           [this](std::uint8_t operation, std::uint8_t code) { ClanResult(operation, code); });
}

// The action may hold a plain this and use Session() untested, because both are checked just
// before it runs.
std::function<void()> ZoNpcMenus::Choice(std::function<void()> action) {
    return [self = Ref<ZoNpcMenus>(this), action] {
        if (self && self->Session()) action();
    };
}

void ZoNpcMenus::ShowInn(std::uint16_t npc) {
    ZoQuestMenuWindow::ShowCustom(
        npc, "buysellinn", "Günün bizim handa başlayıp bizim handa bitmeli, değil mi?",
        {{"Depoyu kullan.", Choice([this] { Session()->Services().OpenWarehouseFromMenu(); })},
         {"[VIP] depoyu kullan.", [npc] { ZoVipWarehouseWindow::OpenFromNpc(npc); }},
         {"Klan kur.", Choice([this] { AskClanName(); })}});
}

void ZoNpcMenus::ShowTrade(std::uint16_t npc, bool smith) {
    ZoQuestMenuWindow::ShowCustom(
        npc, smith ? "buysellmu" : "buysellja",
        smith ? "Seni koruyacak tek şey şu an elindeki silahtır."
              : "Bu aletler stratejik bir zaferin başlangıcıdır.",
        {{"Ticaret yapmak istiyorum.", Choice([this] { Session()->Services().OpenPendingMerchant(); })},
         {"Tamir ettirmek istiyorum.", Choice([this] { RepairAll(); })}});
}

void ZoNpcMenus::RepairAll() {
    // This counts requests sent, not items repaired; a refusal comes later through
    // OnItemRepairResult.
    const int sent = Session()->Services().RepairAllEquipped();
    ZoInformationBox::Write(
        sent < 1 ? "Tamir edilecek eşya yok." : std::to_string(sent) + " eşya tamire gönderildi.", Notice);
}

void ZoNpcMenus::AskClanName() {
    // Without self info the question is asked anyway, and the server can still refuse with code 5,
    // which gives the same text.
    if (Session()->Self().HasSelfInfo() && Session()->Self().SelfInfo().ClanId != 0)
        return ZoInformationBox::Write(InClanAlready, Refusal);
    ZoTextPrompt::AskText("Klan adı (en fazla 20 karakter)",
                          [self = Ref<ZoNpcMenus>(this)](const std::string& typed) {
                              if (self && self->Session()) self->FoundClan(typed);
                          },
                          {.limit = LongestClanName, .letters = LetterSet::Latin});
}

void ZoNpcMenus::FoundClan(std::string_view typed) {
    const std::string name(Trimmed(typed));
    // A name of nothing but spaces is empty once trimmed and is dropped without a message.
    if (name.empty()) return;
    if (!Session()->Clan().SendClanCreate(name))
        return ZoInformationBox::Write("Klan isteği gönderilemedi.", Refusal);
    // Counted only after a successful send, since a request that never left gets no answer.
    ++clansAsked_;
    ZoInformationBox::Write("Klan kurma isteği gönderildi: " + name, Notice);
}

void ZoNpcMenus::ClanResult(std::uint8_t operation, std::uint8_t code) {
    constexpr std::uint8_t Create = 1, Founded = 1;
    // Answers to other clan operations come through the same signal. With one request sent, the
    // first answer to it brings the count to 0 and a further one is passed over.
    if (operation != Create || clansAsked_ == 0) return;
    --clansAsked_;
    if (code != Founded) return ZoInformationBox::Write(ClanRefusal(code), Refusal);
    ZoInformationBox::Write("Klan kuruldu.", Success);
    // Asked only after success, as a refusal has founded no clan whose members could be listed.
    Session()->Clan().RequestClanMemberList();
}

}  // namespace ZoMobile
