/*
 * Keeps the chat's lines and turns them into one tagged text for display. Add appends entries to a
 * bounded queue, FindLatest lets a caller fill in a line that is already stored, and Write joins
 * the newest heard entries and records where pictures belong. A table ties type numbers to mute
 * key, colour and button, so muting works by key and types can share one.
 */
#include "windows/chat/chat_history.h"

#include <algorithm>

#include "base/text.h"
#include "session/social/chat.h"
#include "ui/marks.h"

namespace ZoMobile {

// Type 27 shares the key of type 1, so muting "normal" silences both. Types 7 and 26 have an empty
// key, which is not among ListenKeys, so Hears answers true for them; without a button they are no
// channel to talk in.
static constexpr ChatKind kinds[] = {{1, "normal", "FFFFFF", "btn_normal", "Normal"},
                                     {2, "private", "C0C000", "btn_private", "Özel"},
                                     {3, "party", "00C0C0", "btn_party_force", "Parti"},
                                     {5, "shout", "F86605", "btn_shout", "Bağır"},
                                     {6, "clan", "00FF00", "btn_clan", "Klan"},
                                     {7, "", "64C8FF"},
                                     {15, "union", "80FFFF", "btn_union", "Birlik"},
                                     {26, "", "FFFF00"},
                                     {27, "normal", "FF69B4"}};

// An unlisted type gets the defaults, white and muted with "normal"; the result's own type is then
// 1, not the one asked for.
const ChatKind& ChatKind::Of(std::uint8_t type) {
    static constexpr ChatKind other;
    for (const ChatKind& kind : kinds)
        if (kind.type == type) return kind;
    return other;
}

std::vector<ChatKind> ChatKind::Channels() {
    std::vector<ChatKind> channels;
    for (const ChatKind& kind : kinds)
        if (!kind.button.empty()) channels.push_back(kind);
    return channels;
}

void ChatHistory::Add(Entry entry) {
    // Or somebody could begin a line that looks like another's.
    entry.sender = OnOneLine(std::move(entry.sender));
    entry.message = OnOneLine(std::move(entry.message));
    entries_.push_back(std::move(entry));
    if (entries_.size() > MostLines) entries_.pop_front();
}

ChatHistory::Entry* ChatHistory::FindLatest(std::uint8_t type, std::string_view sender,
                                            std::string_view message) {
    constexpr std::size_t Latest = 3;
    for (std::size_t i = 1; i <= std::min(Latest, entries_.size()); ++i) {
        Entry& entry = entries_[entries_.size() - i];
        if (entry.type == type && entry.sender == sender && entry.message == message) return &entry;
    }
    return nullptr;
}

bool ChatHistory::Hears(std::string_view listenKey) const {
    auto at = std::find(ListenKeys.begin(), ListenKeys.end(), listenKey);
    return at == ListenKeys.end() || !muted_[static_cast<std::size_t>(at - ListenKeys.begin())];
}

void ChatHistory::SetHears(std::string_view listenKey, bool heard) {
    auto at = std::find(ListenKeys.begin(), ListenKeys.end(), listenKey);
    if (at != ListenKeys.end()) muted_[static_cast<std::size_t>(at - ListenKeys.begin())] = !heard;
}

ChatHistory::Text ChatHistory::Write(std::string_view indent) const {
    std::size_t first = entries_.size();
    // Counts back from the newest entry until the budget is spent: with entries costing 2000 each
    // the third would make 6000, so two are written. Tags are not counted.
    for (int length = 0; first > 0; --first) {
        const Entry& entry = entries_[first - 1];
        length += TextLength(entry.sender) + TextLength(entry.message) + 4;
        if (length > MostText) break;
    }

    Text all;
    for (; first < entries_.size(); ++first) {
        const Entry& entry = entries_[first];
        if (!Hears(entry.type)) continue;
        if (!all.text.empty()) all.text += '\n';
        if (entry.icon != 0) {
            // Taken before the indent is added, so the mark points at the first byte of its line;
            // the panel finds the line again by it.
            all.marks.push_back({all.text.size(), entry.icon});
            all.text += indent;
        }
        // What these do not colour themselves is white.
        if (entry.type == ChatType::DeathNotice && HasMarks(entry.message)) {
            all.text += OwnMarks(entry.message);
            continue;
        }
        all.text.append("<color=#").append(ChatKind::Of(entry.type).color).append(">");
        if (!entry.sender.empty()) all.text.append(WithoutMarks(entry.sender)).append(" : ");
        all.text += HasMarks(entry.message) ? OwnMarks(entry.message) : WithoutMarks(entry.message);
        all.text += "</color>";
    }
    return all;
}

}  // namespace ZoMobile
