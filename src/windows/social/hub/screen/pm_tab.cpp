/*
 * Switches one page between three views: the list of threads, an open thread with its head and
 * bubbles, and a form that asks for a name. starting_ and active_ decide which is shown: the form
 * while starting_ is set, otherwise the thread found under active_, and failing that the list. The
 * actions change these two fields and then call ApplyTab or SelectTab on the panel, while Refresh
 * reads them and switches the elements. Partner ranks that are not known yet are looked up on the
 * way, for rows and head alike.
 */
#include "windows/social/hub/screen/pm_tab.h"

#include <algorithm>

#include "base/clock.h"
#include "base/text.h"
#include "ui/widgets/changing_spot.h"
#include "windows/social/hub/screen/player_look.h"
#include "windows/social/hub/screen/sheets.h"
#include "windows/social/hub/widgets.h"
#include "windows/social/local_time.h"
#include "windows/social/partner_rank.h"

namespace ZoMobile {

using namespace SocialHubUi;
namespace Skin = SocialHubSkin;

namespace {

constexpr float ThreadRowHeight = 96;

// The first match decides: staff, then a valid rank, then the nation if the partner's details are
// known, then the plain text colour. FrameIndex has to stay within the six tones of byTier.
Color ThreadTone(const SocialPmThread& thread) {
    constexpr std::uint32_t byTier[] = {0xFFD654, 0xFF8C42, 0xD688FF, 0x68B2FF, 0x76E08C, 0xCED2DC};
    if (thread.Authority == PartnerRank::Staff) return Rgb(0xEB6058);
    if (thread.Authority == PartnerRank::SeniorStaff) return Rgb(0xFF463C);
    if (PartnerRank::Valid(thread.Rank)) return Rgb(byTier[PartnerRank::FrameIndex(thread.Rank)]);
    return thread.HasInfo ? Skin::Nation(thread.Info.Nation) : Skin::Body;
}

std::string PresenceText(const SocialPmThread& thread) {
    switch (thread.Presence) {
        case SocialPresence::Checking:
            return "Durum denetleniyor…";
        case SocialPresence::Online:
            return "<color=#6EE678>●</color>  Çevrimiçi" +
                   (thread.HasInfo ? "   ·   " + PlayerInfo(thread.Info) : "");
        case SocialPresence::Offline:
            return "<color=#787269>●</color>  Çevrimdışı";
        case SocialPresence::Refusing:
            return "<color=#F5CD5A>●</color>  Özel mesaj kabul etmiyor";
        default:
            return "";
    }
}

// The prefix counts towards the length. An own line of 40 units becomes 45 with it, which is no
// longer below 45, so it is cut to 43 and an ellipsis.
std::string Preview(const SocialPmLine& line) {
    const std::string text = (line.Outgoing ? "Sen: " : "") + line.Text;
    return TextLength(text) < 45 ? text : std::string(FirstUnits(text, 43)) + "…";
}

/// Whether there is one.
bool ShowSprite(Image& image, const Ref<Sprite>& sprite) {
    // The result lets callers move a name aside for the picture or put a letter in its place.
    image.SetSprite(sprite);
    image.Owner().SetActive(bool(sprite));
    return bool(sprite);
}

/// Smaller where it would run into its neighbours.
Label& Shrinking(Label& label) {
    TextStyle style = label.Style();
    style.wrap = true;
    style.smallestSize = 14;
    label.SetStyle(style);
    return label;
}

}  // namespace

// ---- Building

HubPmTab::HubPmTab(HubPanel& panel, UiRect& page)
    : panel_(panel),
      inbox_(&AddElement(page, "Inbox", Place::Fill())),
      threads_(
          *inbox_, "Threads", Place::Fill(0, 4, 0, 74), [this](UiRect& row) { return MakeRow(row); },
          [](int) { return ThreadRowHeight; }),
      bubbles_(page) {
    // inbox_ is made in the initialiser list because threads_ is built inside it. Members are made
    // in the order of their declaration, so inbox_ must stay declared above threads_.
    BuildInbox();
    BuildHead(page);
    BuildStart(page);
}

void HubPmTab::BuildInbox() {
    UiRect& bar = AddElement(*inbox_, "Bar", Top(0, 70, 0, 0));
    Box(bar, "Line", Bottom(0, 2, 14, 14), nullptr, Skin::EdgeSoft);
    Text(bar, "Title", Place::Fill(26, 0, 200, 0), "YAZIŞMALAR", {24, Skin::Soft, Corner::Left, true});
    Button& add = Press(bar, "New", Place::At(Corner::Right, {-18, 0}, {150, 54}), Skin::Round(14),
                        Skin::Field, [this] {
                            // active_ can stay as it is, since ShownThread returns none while
                            // starting_ is set.
                            starting_ = true;
                            panel_.ApplyTab();
                        });
    add.Target()->SetTouchMargin(8);
    Icon(add, SocialGlyph::Plus, 24, Skin::Gold, {-44, 0});
    Text(add, "Label", Place::Fill(40, 0, 8, 0), "Yeni", {23, Skin::Ink, Corner::Center, true});
    hint_ =
        &Hint(*inbox_, "Henüz yazışma yok.\n“Yeni” ile bir oyuncuya yaz ya da Oyuncular sekmesinden seç.");
}

void HubPmTab::BuildHead(UiRect& page) {
    UiRect& head = AddElement(page, "Head", Top(0, 74, 0, 0));
    head_ = &head;
    Box(head, "Line", Bottom(0, 2, 14, 14), nullptr, Skin::EdgeSoft);
    Press(head, "Back", Place::At(Corner::Left, {16, 2}, {58, 54}), SocialGlyph::ChevronLeft, 30, Skin::Ink,
          [this] { BackToThreads(); });
    rank_ = &AddImage(head, "Rank", Place::At(Corner::Left, {88, 16}, {34, 34}), {.keepAspect = true});
    name_ = &Text(head, "Name", Place::Fill(), "", {28, Skin::Body, Corner::Left, true});
    presence_ = &Shrinking(Text(head, "Presence", Place::Fill(88, 6, 150, 42), "",
                                {.size = 20, .color = Skin::Soft, .tags = true}));
    Press(head, "Profile", Place::At(Corner::Right, {-84, 2}, {56, 54}), SocialGlyph::Profile, 28, Skin::Ink,
          [this] { panel_.Sheets().OpenProfile(active_); });
    Press(head, "End", Place::At(Corner::Right, {-18, 2}, {56, 54}), SocialGlyph::Close, 22, Skin::Bad,
          [this] {
              // The thread must be closed first, because BackToThreads clears active_.
              panel_.Manager().CloseThread(active_);
              BackToThreads();
          });
}

void HubPmTab::BuildStart(UiRect& page) {
    UiRect& start = AddElement(page, "Start", Place::Fill());
    start_ = &start;
    Press(start, "Back", Place::TopLeft(16, 10, 58, 54), SocialGlyph::ChevronLeft, 30, Skin::Ink,
          [this] { BackToThreads(); });
    Icon(start, SocialGlyph::Mail, 84, {0.62f, 0.50f, 0.30f, 0.50f}, {0, 150});
    Text(start, "Tip", Place::At(Corner::Center, {0, 50}, {600, 80}),
         "Bir oyuncuya özel mesaj yazmak için adını gir\nya da Oyuncular sekmesinden seç.",
         {23, Skin::Soft, Corner::Center});
    newName_ = &Field(start, "Name", Place::At(Corner::Center, {-76, -40}, {400, 66}), "Oyuncu adı",
                      SocialHubProtocol::NameMax);
    // Editing can also end without Done, for instance by leaving the field, and that must not open
    // a thread.
    newName_->OnEnded.Subscribe([this](const std::string&) {
        if (newName_->EndedWithDone()) StartThreadByName();
    });
    Press(start, "Open", Place::At(Corner::Center, {206, -40}, {150, 66}), Skin::Action, "Yazışmayı aç", 21,
          [this] { StartThreadByName(); });
}

SocialHubList::Binder HubPmTab::MakeRow(UiRect& row) {
    row.Owner().SetName("Thread");
    // Shared by the two buttons of the row and its binder, so that a press acts on the thread
    // bound last and not on the one the row was made for.
    auto partner = std::make_shared<std::string>();
    Press(row, "Back", Place::Fill(12, 3, 12, 3), Skin::Round(12), Skin::Row,
          [this, partner] { ShowThread(*partner); });
    Ref<Image> disc =
        &Box(row, "Disc", Place::At(Corner::Left, {30, 0}, {64, 64}), Skin::Disc(), Skin::Field);
    Ref<Label> initial = &Text(*disc, "Initial", Place::Fill(), "", {27, Skin::Body, Corner::Center, true});
    Ref<Image> rank = &AddImage(*disc, "Rank", Place::Fill(9), {.keepAspect = true});
    Ref<Image> frame = &AddImage(row, "RankFrame", Place::TopLeft(104, 6, 300, 51));
    Ref<Label> name = &Text(row, "Name", Place::Fill(), "", {27, Skin::Body, Corner::Left, true});
    Ref<Label> last = &Shrinking(Text(row, "Last", Place::Fill(112, 12, 150, 50), "", {21, Skin::Soft}));
    Ref<Label> time = &Text(row, "Time", Place::At(Corner::TopRight, {-96, -14}, {90, 26}), "",
                            {18, Skin::Faint, Corner::Right});
    Ref<Label> badge = &Badge(row, Place::At(Corner::BottomRight, {-100, 14}, {32, 32}));
    Ref<Button> remove =
        &Press(row, "Delete", Place::At(Corner::Right, {-28, 0}, {56, 54}), SocialGlyph::Close, 22, Skin::Bad,
               [this, partner] { panel_.Manager().CloseThread(*partner); });
    auto removes = std::make_shared<ChangingSpot>();

    return [=, this](int index) {
        const SocialHubStore* store = panel_.Manager().Store();
        // The store may be gone or hold fewer threads than when the list was loaded. The row then
        // keeps its old content.
        if (!store || index >= std::ssize(store->Threads)) return;
        SocialPmThread& thread = *store->Threads[index];
        // Has to come before the tone, the frame and the symbol, which all read thread.Rank.
        FillRank(thread);
        *partner = thread.Name;
        // The number comes from the partner's name and not from the index, because after a reload
        // the same row can hold another thread.
        removes->Show(remove->Owner(), int(std::hash<std::string>()(thread.Name)));
        const Color tone = ThreadTone(thread);
        name->SetText(thread.Name);
        name->SetColor(tone);
        // With a rank frame the name starts at 124 to stand inside it, otherwise at 112.
        name->Rectangle().SetPlace(
            Place::Fill(ShowSprite(*frame, PartnerRank::Frame(thread.Rank)) ? 124 : 112, 46, 190, 10));
        // The disc shows the rank's symbol or, without one, the first letter of the name as a
        // capital.
        initial->SetText(ShowSprite(*rank, PartnerRank::Symbol(thread.Rank))
                             ? ""
                             : UpperInvariant(FirstUnits(thread.Name, 1)));
        initial->SetColor(tone);
        disc->SetColor({Vec3(tone) * 0.26f, 1});

        // Searches from the end for a line that has not failed. With A, B and a failed C the row
        // shows B and its time; if all have failed, it reads as if there were no messages.
        const auto newest = std::find_if(thread.Lines.rbegin(), thread.Lines.rend(),
                                         [](const SocialPmLine& line) { return !line.Failed; });
        const bool any = newest != thread.Lines.rend();
        last->SetText(any ? Preview(*newest) : "Henüz mesaj yok");
        last->SetColor(thread.Unread > 0 ? Skin::Ink : Skin::Soft);
        time->SetText(any ? LocalTime::OfDay(newest->Ticks) : "");
        ShowBadge(*badge, thread.Unread, 9);
    };
}

// ---- What is shown

SocialHubStore::Thread HubPmTab::ShownThread() const {
    // None without a store, while the form is open, or when active_ names no thread in the store.
    const SocialHubStore* store = panel_.Manager().Store();
    return store && !starting_ ? store->FindThread(active_) : nullptr;
}

void HubPmTab::ForgetClosedThread() {
    // Needs a store, so call it only while the manager has one. Dropping the name keeps a later
    // thread with the same partner from opening unasked.
    if (!panel_.Manager().Store()->FindThread(active_)) active_.clear();
}

void HubPmTab::Refresh(const SocialHubStore& store) {
    const auto thread = ShownThread();
    const bool listing = !starting_ && !thread;
    inbox_->Owner().SetActive(listing);
    start_->Owner().SetActive(starting_);
    head_->Owner().SetActive(thread != nullptr);
    if (thread) RefreshHead(*thread);
    bubbles_.Show(thread);
    // Forgetting the store forces a reload when the list comes back, even if the revision has not
    // moved meanwhile.
    if (!listing) listedStore_ = nullptr;
    // The same store at the same revision leaves the list as it stands. The store is compared by
    // address, since another one could have an equal revision.
    if (!listing || (&store == listedStore_ && store.PmRevision == listedRevision_)) return;
    listedStore_ = &store;
    listedRevision_ = store.PmRevision;
    threads_.Reload(static_cast<int>(store.Threads.size()), false);
    hint_->Owner().SetActive(store.Threads.empty());
}

void HubPmTab::RefreshHead(SocialPmThread& thread) {
    // The rank has to be filled in before the symbol, the place of the name and its colour are
    // taken from it.
    FillRank(thread);
    name_->Rectangle().SetPlace(
        Place::Fill(ShowSprite(*rank_, PartnerRank::Symbol(thread.Rank)) ? 130 : 88, 34, 150, 4));
    name_->SetText(thread.Name);
    name_->SetColor(ThreadTone(thread));
    presence_->SetText(PresenceText(thread));
}

// Keeps a rank that is already valid. Otherwise it looks the partner up in the world, at most once
// in two seconds for a name, since rows and head can ask often.
void HubPmTab::FillRank(SocialPmThread& thread) {
    constexpr double SearchGap = 2;
    if (PartnerRank::Valid(thread.Rank)) return;
    const double now = Clock::RealSeconds();
    // Drops entries that are old enough, which also keeps the map small. After a lookup at 10.0, a
    // call at 11.0 still finds its entry and stops at the emplace below, while one at 12.0
    // searches again.
    std::erase_if(rankLookupAt_, [now](const auto& search) { return now - search.second >= SearchGap; });
    // The lower-case key lets different spellings of a name share one wait.
    if (!rankLookupAt_.emplace(LowerInvariant(thread.Name), now).second) return;
    thread.Rank = PartnerRank::InWorld(thread.Name);
    // Counts as a change of the thread, so that whoever compares revisions notices the new rank.
    if (thread.Rank != 0) ++thread.Revision;
}

void HubPmTab::Tick() {
    // The list is ticked only while it is visible; the bubbles are ticked in any case.
    if (inbox_->Owner().Active()) threads_.Tick();
    bubbles_.Tick();
}

// ---- Actions

bool HubPmTab::ShowThread(const std::string& name) {
    // On failure nothing has been changed yet, so the current view stays.
    const auto thread = panel_.Manager().OpenThread(name);
    if (!thread) return false;
    // Takes the name as the thread has it, which need not be spelled like the one passed in. Both
    // fields are set before the tab is selected, so the panel finds the new state.
    active_ = thread->Name;
    starting_ = false;
    panel_.SelectTab(HubTab::Pm);
    return true;
}

// Changes the state alone; BackToThreads also has the panel apply it.
void HubPmTab::LeaveThread() {
    active_.clear();
    starting_ = false;
}

void HubPmTab::BackToThreads() {
    LeaveThread();
    panel_.ApplyTab();
}

void HubPmTab::StartThreadByName() {
    const std::string name(Trimmed(newName_->Text()));
    const SocialHubStore* store = panel_.Manager().Store();
    if (name.empty() || !store) return;
    // The own name is tested before a thread is opened. The field is emptied only on success, so a
    // name that failed can be corrected, and a blocked name gets no notice from here.
    if (store->IsOwn(name))
        panel_.ShowNotice("Kendine özel mesaj gönderemezsin.");
    else if (ShowThread(name))
        newName_->SetTextQuietly("");
    else if (!store->IsBlocked(name))
        panel_.ShowNotice("Bu adla yazışma açılamadı.");
}

}  // namespace ZoMobile
