#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <string>
#include <string_view>
#include <vector>

namespace ZoMobile {

/// How a kind of chat line is shown, and what can be said in it.
struct ChatKind {
    std::uint8_t type = 1;
    std::string_view listen = "normal";  ///< by which it can be muted; empty for what is always heard
    std::string_view color = "FFFFFF";
    std::string_view button{};  ///< that chooses it for talking; empty for none
    std::string_view hint = "Normal";

    static const ChatKind& Of(std::uint8_t type);
    /// Those that players talk in.
    static std::vector<ChatKind> Channels();
};

/// The lines of a chat, as far as they are heard.
class ChatHistory {
public:
    static constexpr std::size_t MostLines = 200;
    static constexpr int MostText = 5000;
    /// With this bit an icon is the mark of a rank, else an item's picture.
    static constexpr std::uint32_t RankIcon = 0x80000000;

    struct Entry {
        std::uint8_t type = 1;
        std::string sender{}, message{};
        std::uint32_t icon = 0;
        std::uint8_t nation = 0, authority = 0;
    };

    void Add(Entry entry);
    void Clear() { entries_.clear(); }
    const std::deque<Entry>& Entries() const { return entries_; }
    /// Of the last few lines the newest such one; null when it was not heard.
    Entry* FindLatest(std::uint8_t type, std::string_view sender, std::string_view message);

    static constexpr std::array<std::string_view, 6> ListenKeys{"normal", "private", "shout",
                                                                "party",  "clan",    "union"};
    /// Muted lines are not kept, and those from before are not shown.
    bool Hears(std::string_view listenKey) const;
    bool Hears(std::uint8_t type) const { return Hears(ChatKind::Of(type).listen); }
    void SetHears(std::string_view listenKey, bool heard);

    /// All that is shown, with tags.
    struct Text {
        struct Mark {
            std::size_t at;  ///< in bytes
            std::uint32_t icon;
        };
        std::string text;
        std::vector<Mark> marks;
    };
    /// Lines with a picture begin with the indent.
    Text Write(std::string_view indent) const;

private:
    std::deque<Entry> entries_;
    std::array<bool, ListenKeys.size()> muted_{};
};

}  // namespace ZoMobile
