/*
 * Turns the numbers in the server's answers about the king into sentences for the player. Most
 * functions hand their own table to Pick, which finds the code or falls back to a general failure
 * with the number in it. The others choose by kind or operation first, because the same number
 * means different things there.
 */
#include "windows/party/nation/king_words.h"

#include <fmt/format.h>

#include "session/party/king.h"

namespace ZoMobile::KingWords {

namespace {

// Shared, since nominating and withdrawing are refused with the same words outside the period.
constexpr const char* NoNominations = "Şu an aday gösterme dönemi değil.";

// Takes the first entry with that code. An unlisted one still shows its number: -9 from Nomination
// reads "Aday gösterme başarısız (-9).".
std::string Pick(int result, const std::string& failure,
                 std::initializer_list<std::pair<int, std::string>> texts) {
    for (const auto& [code, text] : texts)
        if (code == result) return text;
    return fmt::format("{} ({}).", failure, result);
}

}  // namespace

std::string Nomination(int result) {
    return Pick(result, "Aday gösterme başarısız",
                {{1, "Aday gösterme kaydedildi."},
                 {-2, NoNominations},
                 {-3, "Aday gösterme yetkin yok (ilk 10 klanın lideri olmalısın)."},
                 {-4, "Yalnız kendi ulusundan bir oyuncuyu aday gösterebilirsin."},
                 {-5, "Bu oyuncu zaten aday gösterilmiş."}});
}

std::string Pledge(int result) {
    return Pick(result, "Vaat yazılamadı",
                {{1, "Vaadin panoya yazıldı."},
                 {-1, "Şu an pano yazma dönemi değil."},
                 {-2, "Vaat metni geçersiz."},
                 {-3, "Yalnız adaylar vaat yazabilir."}});
}

// The candidate's name appears only in the text for 1.
std::string Vote(int result, const std::string& candidate) {
    return Pick(result, "Oy verilemedi",
                {{1, "Oyun " + candidate + " adayına kaydedildi."},
                 {-1, "Şu an oylama dönemi değil."},
                 {-2, "Böyle bir aday yok."},
                 {-3, "Bu hesap zaten oy kullanmış."},
                 {-4, "Oy kullanmak için seviyen yetersiz."},
                 {-5, "Oy kullanmak için premium gerekli."}});
}

std::string Resignation(int result) {
    return Pick(result, "Çekilme başarısız",
                {{1, "Adaylıktan çekildin."}, {-2, NoNominations}, {-3, "Aday değilsin."}});
}

std::string Impeachment(int kind, int result) {
    constexpr int request = 8;
    // Any kind but 8 is about the ballot, where 1 means open and all else closed. Kind 8 is about
    // the request period and has a separate refusal for -2.
    if (kind != request) return result == 1 ? "Azil oylaması açık." : "Şu an azil oylaması yok.";
    if (result == 1) return "Azil isteği dönemi açık.";
    return result == -2 ? "Azil isteği için senatör olmalısın." : "Şu an azil isteği dönemi değil.";
}

// Expects a result that Tax has already sorted out as neither 0 nor 1. Each operation has one text
// for -1 and one for all the rest.
std::string TaxRefusal(int operation, int result) {
    if (operation == KingFamily::Scepter)
        return result == -1 ? "Zaten kral asan var." : "Çantada boş yer yok.";
    return result == -1 ? "Bu işlemi yalnız kral yapabilir." : "Vergi oranı 0-10 arasında olmalı.";
}

std::string CommandRefusal(int command, int result) {
    // Stays for a command that is not listed below. The name goes into the general failure and
    // into the text for -3.
    std::string name = "Kral komutu";
    if (command == KingFamily::GildraEvent) name = "Gildra etkinliği";
    if (command == KingFamily::ExpEvent) name = "Tecrübe etkinliği";
    if (command == KingFamily::Prize) name = "Ödül";
    if (command == KingFamily::Weather) name = "Hava durumu";
    if (command == KingFamily::Notice) name = "Kraliyet duyurusu";
    return Pick(result, name + " başarısız",
                {{-1, "Bu komutu yalnız kral kullanabilir."},
                 {-2, "Oyuncu bulunamadı."},
                 {-3, name + " için hazinede yeterli Gildra yok."},
                 {-4, "Hazinede yeterli Gildra yok."}});
}

// The day comes before the month, and only the time is padded: kind 1 with 5, 7, 20, 5 reads
// "Sonraki kral seçimi: 7.5  20:05". A kind other than 1 and 2 gets the last label.
std::string Schedule(int kind, int month, int day, int hour, int minute) {
    const char* label = kind == 1   ? "Sonraki kral seçimi"
                        : kind == 2 ? "Sonraki azil oylaması"
                                    : "Son planlanan azil";
    return fmt::format("{}: {}.{}  {:02}:{:02}", label, day, month, hour, minute);
}

}  // namespace ZoMobile::KingWords
