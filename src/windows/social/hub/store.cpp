/*
 * Keeps one character's global chat, private threads and name lists in memory, and decides what
 * gets in. A global line has to pass both lists before it is sorted in by its number; a private
 * line finds or opens its thread, is appended there and moves that thread to the front. Changes
 * raise revision counters, so a reader can compare a number instead of the contents. SyncEpoch has
 * to come before the lines of a new epoch, because it restarts the numbering. AddPm does not look
 * at the lists: a caller that wants blocked names kept out asks IsBlocked first.
 */
#include "windows/social/hub/store.h"

#include <algorithm>

#include "base/text.h"
#include "windows/social/local_time.h"

namespace ZoMobile {

using SocialHubProtocol::NameMax;

namespace {

constexpr char Separator = '|';

bool Holds(const std::vector<std::string>& list, std::string_view name) {
    return std::any_of(list.begin(), list.end(),
                       [&](const auto& own) { return SameIgnoringCase(own, name); });
}

// Empty, overlong and repeated names are dropped, as are those beyond ListCap. "Ann||ann|Bob"
// gives Ann and Bob: the first spelling wins.
std::vector<std::string> Parse(std::string_view stored) {
    std::vector<std::string> list;
    for (std::string_view name : Split(stored, Separator))
        if (!name.empty() && TextLength(name) <= NameMax && list.size() < SocialHubStore::ListCap &&
            !Holds(list, name))
            list.emplace_back(name);
    return list;
}

}  // namespace

void SocialPmThread::SetRank(std::uint8_t rank, std::uint8_t authority) {
    constexpr int LastRank = 200;
    // 0 and numbers above 200 leave the known rank as it is.
    if (rank >= 1 && rank <= LastRank) Rank = rank;
    if (authority != 0) Authority = authority;
}

SocialHubStore::SocialHubStore(std::string owner, std::string_view blocked, std::string_view muted)
    : Owner(std::move(owner)), blocked_(Parse(blocked)), muted_(Parse(muted)) {}

bool SocialHubStore::IsOwn(std::string_view name) const { return SameIgnoringCase(name, Owner); }
bool SocialHubStore::IsBlocked(std::string_view name) const { return Holds(blocked_, name); }
bool SocialHubStore::IsMuted(std::string_view name) const { return Holds(muted_, name); }
std::string SocialHubStore::BlockedList() const { return Join(blocked_, {&Separator, 1}); }
std::string SocialHubStore::MutedList() const { return Join(muted_, {&Separator, 1}); }

bool SocialHubStore::Toggle(Names& list, std::string_view given, bool on) {
    // A copy: the name may be that of a line which goes.
    const std::string name(Trimmed(given));
    // Holds(...) == on means that the list is already as wanted, so nothing is counted as a
    // change.
    if (name.empty() || IsOwn(given) || Holds(list, name) == on) return false;
    if (on) {
        // With the separator in it, it would come back as the names of others.
        if (list.size() >= ListCap || name.find(Separator) != std::string::npos) return false;
        list.push_back(name);
        // Muting clears the lines already shown, just as blocking does. Taking a name off the list
        // later does not bring them back.
        std::erase_if(Global, [&](const SocialHubLine& line) { return SameIgnoringCase(line.Name, name); });
    } else {
        std::erase_if(list, [&](const std::string& own) { return SameIgnoringCase(own, name); });
    }
    ++GlobalRevision;
    ++PmRevision;
    return true;
}

// ---- The global chat

void SocialHubStore::SyncEpoch(std::uint32_t epoch) {
    if (epoch == epoch_) return;
    // 0 means that no epoch was known yet. Lines added before the first one stay; a change from
    // one epoch to another empties the chat.
    if (epoch_ != 0) {
        Global.clear();
        GlobalUnread = 0;
        ++GlobalRevision;
    }
    epoch_ = epoch;
    lastSeq_ = 0;
}

bool SocialHubStore::AddGlobal(const SocialHubLine& line, bool countUnread) {
    if (line.Seq == 0 || line.Text.empty()) return false;
    // Raised before the lists are asked, so a line that is hidden still counts as received in
    // LastSeq.
    lastSeq_ = std::max(lastSeq_, line.Seq);
    if (IsBlocked(line.Name) || IsMuted(line.Name)) return false;
    // Searched from the back, as new lines mostly belong there. With 5, 7, 9 stored, 8 stops at 7,
    // and base() is the place right after it, before 9. An equal number is a repeat and is
    // refused.
    auto before = std::find_if(Global.rbegin(), Global.rend(),
                               [&](const SocialHubLine& own) { return own.Seq <= line.Seq; });
    if (before != Global.rend() && before->Seq == line.Seq) return false;
    Global.insert(before.base(), line);
    if (Global.size() > GlobalCap) Global.pop_front();
    if (countUnread && !IsOwn(line.Name)) ++GlobalUnread;
    ++GlobalRevision;
    return true;
}

// ---- Threads

int SocialHubStore::PmUnread() const {
    int unread = 0;
    for (const Thread& thread : Threads) unread += thread->Unread;
    return unread;
}

SocialHubStore::Thread SocialHubStore::FindThread(std::string_view name) const {
    for (const Thread& thread : Threads)
        if (SameIgnoringCase(thread->Name, name)) return thread;
    return nullptr;
}

SocialHubStore::Thread SocialHubStore::OpenThread(std::string_view name) {
    name = Trimmed(name);
    if (name.empty() || TextLength(name) > NameMax || IsOwn(name)) return nullptr;
    if (Thread known = FindThread(name)) return known;
    auto thread = std::make_shared<SocialPmThread>();
    thread->Name = name;
    if (Threads.size() >= ThreadLimit) {
        // When the list is full, the thread longest inactive that has nothing unread goes; if all
        // have unread lines, the last one goes. base() points one past the element found, hence
        // the - 1.
        auto read = std::find_if(Threads.rbegin(), Threads.rend(),
                                 [](const Thread& own) { return own->Unread == 0; });
        Threads.erase((read == Threads.rend() ? Threads.end() : read.base()) - 1);
    }
    Threads.insert(Threads.begin(), thread);
    ++PmRevision;
    return thread;
}

void SocialHubStore::Append(SocialPmThread& thread, SocialPmLine line) {
    thread.Lines.push_back(std::move(line));
    if (thread.Lines.size() > ThreadCap) thread.Lines.pop_front();
    ++thread.Revision;
    ++PmRevision;
}

SocialHubStore::Thread SocialHubStore::AddPm(std::string_view partner, const std::string& text, bool outgoing,
                                             bool countUnread, std::int64_t ticks) {
    // An empty text must not open a thread, so it is tested before OpenThread.
    Thread thread = text.empty() ? nullptr : OpenThread(partner);
    if (!thread) return nullptr;
    Append(*thread, {OnOneLine(text), outgoing, false, ticks});
    if (!outgoing && countUnread) ++thread->Unread;
    auto place = std::find(Threads.begin(), Threads.end(), thread);
    // Moves this thread to the front and keeps the order of the others: A, B, C with a line for C
    // becomes C, A, B.
    std::rotate(Threads.begin(), place, place + 1);
    return thread;
}

void SocialHubStore::MarkFailed(const Thread& thread, std::string text) {
    // The failure stands in the thread as an outgoing line of its own. It neither counts as unread
    // nor moves the thread.
    if (thread) Append(*thread, {std::move(text), true, true, LocalTime::Now()});
}

bool SocialHubStore::MarkRead(std::string_view name) {
    Thread thread = FindThread(name);
    if (!thread || thread->Unread == 0) return false;
    thread->Unread = 0;
    ++PmRevision;
    return true;
}

bool SocialHubStore::CloseThread(std::string_view name) {
    const Thread thread = FindThread(name);
    if (!thread) return false;
    std::erase(Threads, thread);
    ++PmRevision;
    return true;
}

}  // namespace ZoMobile
