#pragma once

#include <algorithm>
#include <deque>
#include <optional>
#include <utility>

#include "base/clock.h"

namespace ZoMobile {

/// Requests whose answers do not say what they are about. Answers come in the order of the requests, so that
/// a late one still belongs to the oldest that waits, though the player was allowed another one meanwhile.
template <class Request>
class OwedAnswers {
public:
    void Add(Request request) { waiting_.push_back({std::move(request), Clock::RealSeconds()}); }
    /// The newest is younger than so many seconds.
    bool Busy(double patience) const {
        return !waiting_.empty() && Clock::RealSeconds() - waiting_.back().sentAt < patience;
    }
    const Request* Newest() const { return waiting_.empty() ? nullptr : &waiting_.back().request; }
    /// How many may still get their answer. Whatever was sent before `answered` has lost its own, see
    /// HeartbeatFamily.
    auto StillDue(double answered) const {
        return StillDue(answered, [](const Request&) { return true; });
    }
    /// How many of those that it fits.
    template <class Fits>
    auto StillDue(double answered, Fits fits) const {
        return std::ranges::count_if(waiting_, [&](const Waiting& waiting) {
            return waiting.sentAt >= answered && fits(waiting.request);
        });
    }
    template <class Visit>
    void Each(Visit visit) const {
        for (const Waiting& waiting : waiting_) visit(waiting.request);
    }

    /// What an answer is about that comes now. If all were sent before `answered`, the newest had hope.
    std::optional<Request> Take(double answered) {
        return Take(answered, [](const Request&) { return true; });
    }
    /// The same among those that it fits. Older ones were passed over.
    template <class Fits>
    std::optional<Request> Take(double answered, Fits fits) {
        auto found = waiting_.end();
        for (auto each = waiting_.begin(); each != waiting_.end(); ++each) {
            if (!fits(each->request)) continue;
            found = each;
            if (each->sentAt >= answered) break;
        }
        if (found == waiting_.end()) return {};
        Request request = std::move(found->request);
        waiting_.erase(waiting_.begin(), found + 1);
        return request;
    }

    template <class Which>
    void Forget(Which which) {
        const auto rest = std::ranges::remove_if(waiting_, which, &Waiting::request);
        waiting_.erase(rest.begin(), rest.end());
    }
    void Clear() { waiting_.clear(); }

private:
    struct Waiting {
        Request request;
        double sentAt;
    };
    std::deque<Waiting> waiting_;
};

}  // namespace ZoMobile
