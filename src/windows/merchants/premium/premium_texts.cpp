/*
 * Builds the Turkish texts of the premium bar from a premium's type and the time left. Label and
 * Tip look the type up through KindOf, while Remaining, ClanRemaining and Tip leave the wording of
 * hours and days to Left. Nothing is kept between calls.
 */
#include "windows/merchants/premium/premium_texts.h"

#include <fmt/format.h>

namespace ZoMobile::PremiumText {

namespace {

struct Kind {
    std::uint8_t type = 0;
    std::string_view name{}, description{};
};

Kind KindOf(std::uint8_t type) {
    static constexpr Kind kinds[] = {{1, "NORMAL", "Genel artış sağlayan premium."},
                                     {2, "ULTRA", "Genel artış; BP ve etkinlik itemleri verir."},
                                     {3, "BRONZE", "Bronze ile oyunu bir üst seviyeye taşı."},
                                     {5, "GOLD", "EXP ve loot artışı."},
                                     {7, "PLATINUM", "Bonus TC veren tercih edilen premium."},
                                     {8, "ROYAL"},
                                     {10, "DC", "Item drop oranı artar; daha çok Gildra ve item."},
                                     {11, "EXP", "Tecrübe kazancı artar; daha hızlı level."},
                                     {12, "WAR", "Savaş katkı puanı artar."}};
    for (const Kind& kind : kinds)
        if (kind.type == type) return kind;
    // An unlisted type gives an empty name rather than an error, so Label(4) is " PREMIUM".
    return {};
}

std::string Left(int hours) {
    // Days are rounded down: 47 hours read as 1 day, 23 still as 23 hours.
    return hours < 24 ? fmt::format("{} saat kaldı", hours) : fmt::format("{} gün kaldı", hours / 24);
}

}  // namespace

std::string Label(std::uint8_t type) { return fmt::format("{} PREMIUM", KindOf(type).name); }

std::string Remaining(int hours) {
    return hours < 1 ? "Premium süresinin son günü." : "Premium Service : " + Left(hours) + ".";
}

std::string ClanRemaining(int minutes) {
    // 150 minutes reach Left as 2 hours, 1440 as 24 and so as 1 day.
    return "Clan Premium : " + (minutes < 60 ? fmt::format("{} dakika kaldı", minutes) : Left(minutes / 60)) +
           ".";
}

std::string Tip(std::uint8_t type, int hours) {
    const Kind kind = KindOf(type);
    // For a type without a description, such as 8, the blank line is dropped too.
    return fmt::format("[{} Premium]\n : {}{}{}", kind.name,
                       hours < 0    ? "Henüz alınmadı"
                       : hours == 0 ? "Son gün"
                                    : Left(hours),
                       kind.description.empty() ? "" : "\n\n", kind.description);
}

}  // namespace ZoMobile::PremiumText
