/*
 * Leads the player from a session's character list to a chosen character. A new session is
 * followed through its events, and each list goes either straight to a selection, when a switch
 * target is set and found, or to the select screen, which a routine opens step by step. A
 * cosmetics lookup runs beside that routine and dresses characters as its answers come. The slots
 * and the highlighted index are shared by view, stage and creation page, while a few flags and two
 * routine handles tell what is under way. View, creation page and stage may each be null.
 */
#include "login/characters/character_selection.h"

#include "base/clock.h"
#include "base/log.h"
#include "engine/scene/scene_object.h"
#include "login/characters/character_cosmetics.h"
#include "login/loading/loading_screen.h"
#include "login/page/login_controller.h"
#include "session/entry/account.h"
#include "session/session.h"

namespace ZoMobile {

/// How long the server may think about a chosen character before the player is told.
static constexpr float AnswerSeconds = 15;

// ---- Parts

void CharacterSelection::Use(SelectionParts parts) { parts_ = std::move(parts); }

/// One that cannot be made now is tried again with the next list.
template <class Kept, class Maker>
static void MakeOnce(Kept& part, const Maker& make, CharacterSelection& selection) {
    // A maker that throws leaves the part null, so the code after it tests the part before using
    // it.
    if (part || !make) return;
    try {
        part = make(selection);
    } catch (const std::exception& error) {
        Log::Exception("ZOMOBILE_SELECT_SCREEN", error);
    }
}

void CharacterSelection::MakeParts() {
    MakeOnce(view_, parts_.view, *this);
    MakeOnce(creation_, parts_.creation, *this);
    MakeOnce(stage_, parts_.stage, *this);
}

void CharacterSelection::OnCreated() {
    login_ = Owner().Get<LoginController>();
    Listen(login_->SessionMade, [this](TarrowOnlineSession& session) { Follow(session); });
    Listen(login_->StatusChanged, [this](const std::string& status) {
        // The view gets its status text from this event alone: SetStatus below speaks only to the
        // login controller.
        if (view_) view_->SetStatus(ReadableStatus(status));
    });
}

void CharacterSelection::OnDestroyed() {
    // The stage is held by a Ref and gets closed, while the two views are owned here and end with
    // their pointers.
    if (stage_) stage_->Close();
    view_ = nullptr;
    creation_ = nullptr;
}

void CharacterSelection::SetStatus(const std::string& status) { login_->SetStatus(status); }

// ---- The list

void CharacterSelection::Follow(TarrowOnlineSession& session) {
    // Comes first, so that a routine or a wait from the session before cannot run on into this
    // one.
    Stop();
    EntryFamily& entry = session.Entry();
    Listen(entry.OnCharacterListReceived,
           [this](const std::vector<CharacterSlot>& slots) { TakeList(slots); });
    Listen(entry.OnCharacterCreated,
           [this](bool done, const std::string& message) { Created(done, message); });
    Listen(entry.OnCharacterSelected,
           [this](bool accepted, const std::string& message) { Selected(accepted, message); });
    Listen(session.OnError, [this](const std::string& error) {
        // An error ends the wait for an answer; otherwise Busy() would go on holding the buttons.
        waiting_ = false;
        if (creation_) creation_->SetStatus("Hata: " + error);
    });
}

/// What was under way belongs to a session that is gone.
void CharacterSelection::Stop() {
    opening_.Stop();
    cosmetics_.Stop();
    // With opened_ cleared, OnFrame leaves the view's buttons alone until Open has shown the
    // screen again.
    waiting_ = opened_ = creationUnknown_ = false;
}

std::uint8_t CharacterSelection::Nation() const {
    std::uint8_t told = login_->Session() ? login_->Session()->Entry().Nation() : 0;
    if (told == 1 || told == 2) return told;
    // Without a nation from the server the first occupied slot decides: race 4 gives nation 1,
    // race 12 gives nation 2. Only empty slots give 0.
    for (const CharacterSlot& slot : slots_)
        if (!slot.IsEmpty) return slot.Race < 10 ? 1 : 2;
    return 0;
}

bool CharacterSelection::SessionEnded() const {
    const auto& session = login_->Session();
    // Both conditions count: a failed stage with the game connection still active is not the end.
    return session && session->Stage() == SessionStage::Failed && !session->GameConnectionActive();
}

bool CharacterSelection::Busy() const {
    // After each new character a fresh list is on its way.
    const auto& session = login_->Session();
    const bool listComes = session && session->Stage() == SessionStage::FetchingCharacterList;
    // One of these is enough. OnFrame hands the result to the view, so code that changes a flag
    // need not tell the view itself.
    return opening_.Active() || waiting_ || loadingWorld_ || listComes;
}

void CharacterSelection::TakeList(const std::vector<CharacterSlot>& slots) {
    std::string news;
    // Reading the flag also clears it, so exactly one list settles the open question. With
    // creationSlot_ 2, a list whose slot 2 is still empty means that nothing was made; the old
    // slots_ then stay and the screen is not opened anew.
    if (std::exchange(creationUnknown_, false)) {
        const auto place = static_cast<std::size_t>(creationSlot_);
        if (place < slots.size() && slots[place].IsEmpty) return NotCreated();
        news = "Karakter oluşturuldu.";
    }
    // Must be set before SwitchTo, which searches slots_. When the name is not found there, the
    // select screen opens as usual.
    slots_ = slots;
    if (std::string name = login_->TakeSwitchTarget(); !name.empty() && SwitchTo(name)) return;

    MakeParts();
    if (view_) {
        view_->SetSlots(slots_, highlighted_);
        view_->SetBusy(true, true);
    }
    // Answers are filed by slot number, so a lookup for the old list could dress the wrong
    // character in the new one.
    cosmetics_.Stop();
    const AccountFamily& account = login_->Session()->Account();
    cosmetics_ =
        Start(LookUpCosmetics(account.AccountName(), account.ReloginPassword(), slots_,
                              [this](int slot, const CharacterSlot& character) { Dress(slot, character); }));
    // A running Open is not started again: it reads slots_ itself and so works on with the new
    // list.
    if (opening_.Active())
        Log::Info("ZOMOBILE_CHRSELECT_LIST_UPDATED_DURING_LOAD: {}", slots_.size());
    else
        opening_ = Start(Open(news));
}

/// Straight into the game, without a look at the others.
bool CharacterSelection::SwitchTo(const std::string& name) {
    for (std::size_t i = 0; i < slots_.size(); ++i) {
        if (slots_[i].IsEmpty || slots_[i].CharId != name) continue;
        // Set directly and not through Highlight, since neither view nor stage takes part in this
        // way into the game.
        highlighted_ = static_cast<int>(i);
        WaitFor(slots_[i]);
        SendSelection();
        return true;
    }
    ZoLoadingScreen::Abort("Karakter bulunamadı: " + name);
    return false;
}

void CharacterSelection::Dress(int slot, const CharacterSlot& character) {
    // The slot number is not checked here; it must lie within slots_.
    slots_[static_cast<std::size_t>(slot)] = character;
    // The figure may not stand yet. BuildFigures goes through these numbers afterwards and dresses
    // them again.
    dressedAnew_.insert(slot);
    // For the portraits of the switch window.
    if (const auto& session = login_->Session()) session->Entry().NoteCosmetics(character);
    if (stage_) stage_->Dress(slot, character);
    if (view_) view_->SetSlots(slots_, highlighted_);
}

// ---- Looking at the characters

Routine CharacterSelection::Open(std::string news) {
    MakeParts();
    if (!view_) {  // the login page stays, with its way back
        SetStatus("Karakter seçim ekranı açılamadı");
        co_return;
    }
    if (creation_) creation_->Hide();
    SetStatus("Sahne yükleniyor...");
    // The place is decoration: without it the player still chooses.
    std::string trouble;
    // The routines write into this local by reference. It outlives them because Open waits for
    // each to end.
    if (stage_) co_await OpenStage(trouble);
    opened_ = true;
    login_->CharacterSelectOpened();
    // The view is shown before the figures are built, so they appear while the player can already
    // see the screen.
    view_->Show(true);
    if (stage_ && trouble.empty()) co_await BuildFigures(trouble);

    int first = 0;
    // Runs backwards, so the last hit is the lowest occupied slot: with slot 0 empty and 1 and 2
    // taken, first becomes 2, then 1. If all are empty it stays 0.
    for (int i = static_cast<int>(slots_.size()); i-- > 0;)
        if (!slots_[static_cast<std::size_t>(i)].IsEmpty) first = i;
    // For an empty list Highlight changes nothing, and the -1 left here keeps the check for an
    // occupied slot from indexing.
    highlighted_ = -1;
    Highlight(first);
    view_->SetBusy(false, true);
    bool occupied = highlighted_ >= 0 && !slots_[static_cast<std::size_t>(highlighted_)].IsEmpty;
    // An ended session outranks all other texts; after it come the news, then trouble with the
    // stage, then the hint.
    if (SessionEnded()) news = "HATA: " + login_->Session()->StatusMessage();
    SetStatus(!news.empty()      ? news
              : !trouble.empty() ? trouble
              : occupied         ? "Karakterin hazır. Oyuna Gir'e dokun."
                                 : "Boş bir yuvaya dokun veya Yeni Karakter'i seç.");
}

Routine CharacterSelection::OpenStage(std::string& trouble) {
    try {
        // An account without a nation gets the stage of nation 2. An exception ends here as text
        // in `trouble`, so Open goes on.
        co_await stage_->Open(Nation() ? Nation() : 2, [this](const std::string& text) { SetStatus(text); });
    } catch (const std::exception& error) {
        Log::Exception("ZOMOBILE_CHRSELECT", error);
        trouble = std::string("Karakter sahnesi açılamadı: ") + error.what();
    }
}

Routine CharacterSelection::BuildFigures(std::string& trouble) {
    // Only answers from now on need repeating; earlier ones are already in the slots_ handed to
    // the stage.
    dressedAnew_.clear();
    SetStatus("Karakter modelleri hazırlanıyor...");
    try {
        co_await stage_->BuildFigures(slots_, [this](const std::string& text) { SetStatus(text); });
        // The website may have answered meanwhile.
        for (std::size_t i = 0; i < slots_.size(); ++i)
            if (dressedAnew_.contains(static_cast<int>(i))) stage_->Dress(static_cast<int>(i), slots_[i]);
    } catch (const std::exception& error) {
        Log::Exception("ZOMOBILE_CHRSELECT", error);
        trouble = "Önizleme yüklenemedi";
    }
}

void CharacterSelection::Highlight(int slot) {
    if (slot < 0 || slot >= static_cast<int>(slots_.size())) return;
    highlighted_ = slot;
    if (view_) view_->SetSlots(slots_, slot);
    if (stage_) stage_->Focus(slot, !slots_[static_cast<std::size_t>(slot)].IsEmpty);
}

void CharacterSelection::Step(int direction) {
    int count = static_cast<int>(slots_.size());
    if (count == 0 || Busy()) return;
    // The remainder of a negative number is negative in C++, hence the second round: from 0 one
    // step back among 4 gives -1, then 3, and 3 stays.
    Highlight(((highlighted_ + direction) % count + count) % count);
}

void CharacterSelection::BackToLogin() {
    if (loadingWorld_) return;
    // The routines end before the stage is closed, so that Open cannot resume on a closed one.
    Stop();
    if (login_->Session()) login_->Session()->Disconnect();
    if (stage_) stage_->Close();
    if (view_) view_->Show(false);
    if (creation_) creation_->Hide();
    SetStatus("");
    login_->ReturnedToLogin();
}

void CharacterSelection::OnFrame() {
    if (view_ && opened_) view_->SetBusy(Busy(), !loadingWorld_);
    // delayShown_ lets the message appear once per wait. waiting_ stays set, so the screen remains
    // busy, but going back is still allowed.
    if (!waiting_ || delayShown_ || Clock::RunningSeconds() - waitingSince_ <= AnswerSeconds) return;
    delayShown_ = true;
    ZoLoadingScreen::Abort("Sunucu yanıt vermedi, Geri ile tekrar deneyin.");
    SetStatus("Karakter secimi sunucudan yanit bekliyor. Geri ile tekrar deneyebilirsiniz.");
}

// ---- New ones

void CharacterSelection::OpenCreation() {
    if (slots_.empty() || Busy()) return;
    auto free = [this](std::size_t slot) { return slot < slots_.size() && slots_[slot].IsEmpty; };
    // A highlight of -1 turns into a huge number here, which `free` rejects, so the search starts
    // at slot 0. A search without success ends at the list's size, which is rejected too.
    auto place = static_cast<std::size_t>(highlighted_);
    if (!free(place))
        for (place = 0; place < slots_.size() && !free(place);) ++place;
    if (!free(place)) return SetStatus("Bos karakter yuvasi yok");
    Highlight(static_cast<int>(place));
    ShowCreation();
}

void CharacterSelection::ShowCreation() {
    MakeParts();
    if (!creation_) return SetStatus("Karakter oluşturma ekranı açılamadı");
    // Kept apart from the highlight, so Create and the check in TakeList mean the same place even
    // if the highlight moves.
    creationSlot_ = highlighted_;
    try {
        // Show may throw. The select view and the stage are put away only after it, so a failure
        // leaves the player where they were.
        creation_->Show(Nation());
    } catch (const std::exception& error) {
        Log::Exception("ZOMOBILE_CHRCREATE", error);
        creation_->Hide();
        return SetStatus(error.what());
    }
    if (view_) view_->Show(false);
    if (stage_) stage_->SetFilmed(false);
}

void CharacterSelection::CloseCreation() {
    if (creation_) creation_->Hide();
    if (view_) view_->Show(true);
    if (stage_) stage_->SetFilmed(true);
}

void CharacterSelection::Create(NewCharacter character) {
    if (!login_->Session()) return creation_->SetStatus("Oturum yok");
    if (SessionEnded()) return creation_->SetStatus("Hata: " + login_->Session()->StatusMessage());
    character.slot = static_cast<std::uint8_t>(creationSlot_);
    login_->Session()->Entry().CreateCharacter(character);
}

void CharacterSelection::Created(bool done, const std::string& message) {
    if (!creation_) return;
    const auto& session = login_->Session();
    // A failure while the session is already fetching a list is no certain failure: the flag makes
    // TakeList look whether the place got filled.
    creationUnknown_ = !done && session && session->Stage() == SessionStage::FetchingCharacterList;
    if (creationUnknown_)
        creation_->Wait(message);
    else
        creation_->SetStatus(done ? "Olusturuldu!" : "Hata: " + message);
    if (done)
        CloseCreation();
    else if (session)
        creation_->LockNation(session->Entry().Nation());
}

/// The hall behind the page, or after the way back, is as it was.
void CharacterSelection::NotCreated() {
    // creation_ exists here, because Created sets creationUnknown_ only after testing it.
    const std::string news = "Karakter oluşturulmadı. Tekrar dene.";
    creation_->SetStatus(news);
    SetStatus(news);
}

}  // namespace ZoMobile
