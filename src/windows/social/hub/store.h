#pragma once

#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "session/social/hub_protocol.h"

namespace ZoMobile {

enum class SocialPresence : std::uint8_t { Unknown, Checking, Online, Offline, Refusing };

struct SocialPmLine {
    std::string Text;
    bool Outgoing = false;
    bool Failed = false;  ///< then the text says why
    std::int64_t Ticks = 0;
};

/// The private lines exchanged with one partner.
struct SocialPmThread {
    std::string Name;
    std::deque<SocialPmLine> Lines;
    int Unread = 0, Revision = 0;
    SocialPresence Presence = SocialPresence::Unknown;
    SocialHubPlayer Info;
    bool HasInfo = false;
    std::uint8_t Rank = 0, Authority = 0;
    std::string Draft;

    /// Keeps what it knows where these say nothing.
    void SetRank(std::uint8_t rank, std::uint8_t authority);
};

/// What the hub keeps for one character. Every change shows in a revision.
class SocialHubStore {
public:
    static constexpr std::size_t GlobalCap = 150, ThreadCap = 80, ThreadLimit = 20, ListCap = 200;
    using Thread = std::shared_ptr<SocialPmThread>;

    /// The lists in their stored form.
    explicit SocialHubStore(std::string owner, std::string_view blocked = "", std::string_view muted = "");

    std::string Owner;
    std::deque<SocialHubLine> Global;  ///< the oldest first
    std::vector<Thread> Threads;       ///< the one that was active last comes first
    int GlobalUnread = 0, GlobalRevision = 0, PmRevision = 0;

    bool IsOwn(std::string_view name) const;
    bool IsBlocked(std::string_view name) const;
    bool IsMuted(std::string_view name) const;
    std::string BlockedList() const;
    std::string MutedList() const;
    int BlockedCount() const { return static_cast<int>(blocked_.size()); }
    int MutedCount() const { return static_cast<int>(muted_.size()); }
    /// Whether the list has changed.
    bool SetBlocked(std::string_view name, bool on) { return Toggle(blocked_, name, on); }
    bool SetMuted(std::string_view name, bool on) { return Toggle(muted_, name, on); }

    std::uint32_t Epoch() const { return epoch_; }
    std::uint32_t LastSeq() const { return lastSeq_; }
    void SyncEpoch(std::uint32_t epoch);
    bool AddGlobal(const SocialHubLine& line, bool countUnread);

    int PmUnread() const;
    Thread FindThread(std::string_view name) const;
    /// None for what cannot be a partner's name.
    Thread OpenThread(std::string_view name);
    Thread AddPm(std::string_view partner, const std::string& text, bool outgoing, bool countUnread,
                 std::int64_t ticks);
    void MarkFailed(const Thread& thread, std::string text);
    bool MarkRead(std::string_view name);
    bool CloseThread(std::string_view name);

private:
    using Names = std::vector<std::string>;
    bool Toggle(Names& list, std::string_view name, bool on);
    void Append(SocialPmThread& thread, SocialPmLine line);

    Names blocked_, muted_;
    std::uint32_t epoch_ = 0, lastSeq_ = 0;
};

}  // namespace ZoMobile
