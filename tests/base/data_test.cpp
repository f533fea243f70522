/*
 * Pins down the basic data helpers: text and its encodings, numbers, byte reading, JSON records,
 * settings and cryptography. Most cases are plain input and expected output, chosen at the edges:
 * half characters, overflow, broken input and missing data. Only Settings is shared state, and its
 * test resets it at the end.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "base/bytes.h"
#include "base/crypto.h"
#include "base/files.h"
#include "base/letters.h"
#include "base/numbers.h"
#include "base/record.h"
#include "base/settings.h"
#include "base/text.h"

namespace ZoMobile {

TEST(Text, CountsAndCutsAsTheWireDoes) {
    // Counted in UTF-16 units: the emoji takes two, the letters one each. A cut after three would
    // split it, so only two letters remain.
    EXPECT_EQ(TextLength("ığ😀a"), 5);
    EXPECT_EQ(FirstUnits("ığ😀a", 3), "ığ") << "never half a character";
    EXPECT_EQ(Trimmed("\u00A0\u3000 Selvora \t"), "Selvora");
    EXPECT_TRUE(IsBlank(" \u2003"));
}

TEST(Text, IgnoresCaseTheSameWayEverywhere) {
    EXPECT_TRUE(SameIgnoringCase("TITLE", "title"));
    EXPECT_FALSE(SameIgnoringCase("ı", "I")) << "only a Turkish locale would fold these";
    EXPECT_FALSE(SameIgnoringCase("İ", "i"));
    EXPECT_TRUE(SameIgnoringCase("ŞÖLEN", "şölen"));
    EXPECT_LT(CompareIgnoringCase("abc", "ABD"), 0);
    EXPECT_TRUE(ContainsIgnoringCase("Kılıç ustası", "USTA"));
}

TEST(Text, GameTextKeepsTheTurkishLetters) {
    // The expected text is written in two pieces because "a" is a hex digit and would otherwise
    // become part of the escape before it. Letters the encoding lacks turn into a question mark.
    EXPECT_EQ(TurkishFromText("ğıa漢"),
              "\xF0\xFD"
              "a?");
    EXPECT_EQ(TextFromTurkish("\xF0\xFD\xFE"), "ğış");
    EXPECT_EQ(LatinFromText("éş"), "\xE9?");
}

TEST(Text, IsSpelledWithTheLettersThatArrive) {
    // Each set keeps what it can and spells the rest with near letters, joins combining marks to
    // their letter, and drops what has no counterpart, such as emoji. The Icelandic letters share
    // their byte values with the Turkish ones, hence the fourth case.
    const struct {
        std::string typed, game, latin;
    } cases[] = {
        {"Şahin Işık", "Şahin Işık", "Sahin Isik"},
        {"Çiğdem Öğüt İ", "Çiğdem Öğüt İ", "Çigdem Ögüt I"},
        {"“bak” – ‘tamam’… 👋🏽", "\"bak\" - 'tamam'... ", "\"bak\" - 'tamam'... "},
        {"ÐÝÞðýþ", "ĞİŞğış", "DYThdyth"},
        {"s\u0327o\u0308", "şö", "sö"},
        {"Łukasz 漢 Й", "Lukasz  ", "Lukasz  "},
    };
    for (const auto& [typed, game, latin] : cases) {
        EXPECT_EQ(Spelled(typed, LetterSet::Game), game);
        EXPECT_EQ(TextFromTurkish(TurkishFromText(game)), game) << "others read what was shown";
        EXPECT_EQ(Spelled(typed, LetterSet::Latin), latin);
        EXPECT_EQ(TextFromLatin(LatinFromText(latin)), latin);
        // Text spelled for Latin reads the same as Turkish, so only letters on which both
        // encodings agree may be left in it.
        EXPECT_EQ(TextFromTurkish(LatinFromText(latin)), latin);
        EXPECT_EQ(Spelled(typed, LetterSet::Every), typed);
    }
}

TEST(Text, IsFoundByItsPlainLetters) {
    // Accents and case are dropped on both sides, so it matters neither which one has them nor
    // which lacks them.
    EXPECT_TRUE(ContainsPlainly("Can İksiri", "iksir"));
    EXPECT_TRUE(ContainsPlainly("Kılıç ustası", "KILIC U"));
    EXPECT_TRUE(ContainsPlainly("kilic", "Kılıç"));
    EXPECT_FALSE(ContainsPlainly("Kılıç", "kalkan"));
}

TEST(Numbers, FormatsAndRounds) {
    // An exact half goes to the even neighbour, and what does not fit an int stops at its limit.
    EXPECT_EQ(RoundToInt(2.5), 2);
    EXPECT_EQ(RoundToInt(1e20), INT32_MAX);
    EXPECT_EQ(Grouped(-1234567, NumberStyle::Turkish), "-1.234.567");
    EXPECT_EQ(Grouped(999), "999");
    // Rounded to zero, the value also loses its minus sign.
    EXPECT_EQ(Fixed(-0.001, 2), "0.00");
    EXPECT_EQ(Fixed(1.25, 1, NumberStyle::Turkish), "1,2");
    EXPECT_EQ(UpTo(3.10, 2), "3.1");
    EXPECT_EQ(Hex(10), "0A");
    EXPECT_EQ(ParseInteger(" 12 "), 12);
    EXPECT_FALSE(ParseInteger("12a"));
    EXPECT_FALSE(ParseInteger("99999999999999999999"));
}

TEST(ByteReader, RefusesToReadPastTheEndAndStaysWhereItWas) {
    Bytes data = {1, 0, 2};
    ByteReader in(data);
    EXPECT_EQ(in.U16(), 1);
    // Only one byte is left. The failed read must not consume it, as the next line shows.
    EXPECT_THROW(in.U32(), ShortRead);
    EXPECT_EQ(in.U8(), 2);
    // A count that the remaining data cannot hold is refused before anyone reserves memory for it.
    EXPECT_THROW(in.Count(1'000'000'000, 8), DataError);
}

// One list of fields serves both directions: ReadJson fills them by name, and WriteJson writes
// them in this order.
struct Dish {
    std::string name = "soup";
    int price = 3;
    std::vector<double> sizes;
    template <class Visitor>
    void Fields(Visitor& field) {
        field("name", name);
        field("price", price);
        field("sizes", sizes);
    }
};

TEST(Json, ReadsRecordsAndKeepsDefaults) {
    auto dish =
        ReadJson<Dish>("\xEF\xBB\xBF{\"unknown\": {}, \"price\": 4.0, \"name\": null, \"sizes\": [1, 2.5]}");
    EXPECT_EQ(dish.name, "soup");
    EXPECT_EQ(dish.price, 4);
    EXPECT_EQ(dish.sizes, (std::vector{1.0, 2.5}));
    EXPECT_EQ(WriteJson(dish), R"({"name":"soup","price":4,"sizes":[1.0,2.5]})");
}

TEST(Json, SaysWhatIsWrong) {
    for (const char* broken :
         {"{\"price\": \"x\"}", "{\"price\": 4.5}", "{\"price\": 99999999999}", "[1", "[]", "{} {}"})
        EXPECT_THROW(ReadJson<Dish>(broken), JsonError) << broken;
    // Nesting this deep has to end in an error, not in an exhausted stack.
    EXPECT_THROW(ParseJson(std::string(100'000, '[')), JsonError);
}

TEST(Json, AmongManyKeysTheLastOfANameHolds) {
    std::string text = "{";
    // Each key ends with a comma, so the three repeats can follow. They replace the earlier values
    // and leave the count at 100,000.
    for (int key = 0; key < 100'000; ++key) text += "\"k" + std::to_string(key) + "\": 0,";
    const JsonValue read = ParseJson(text + R"("k3": 1, "k32": 2, "k99999": 3})");
    EXPECT_EQ(read.Entries().size(), 100'000u);
    EXPECT_EQ(read["k3"].AsInteger(), 1);
    EXPECT_EQ(read["k32"].AsInteger(), 2);
    EXPECT_EQ(read["k99999"].AsInteger(), 3);
}

TEST(Settings, SurviveARestartAndABrokenFile) {
    Files::TemporaryFolder folder;
    auto file = folder.Path() / "settings.json";
    Settings::Open(file);
    Settings::SetInt("ZO.Bar./..", 3);
    Settings::SetFloat("ZO.Volume", 0.5f);
    Settings::SetText("ZO.Name", "Işık");
    Settings::Save();
    // Opening again reads the file, so the values below come from the disk.
    Settings::Open(file);
    EXPECT_EQ(Settings::GetInt("ZO.Bar./.."), 3);
    EXPECT_EQ(Settings::GetFloat("ZO.Volume"), 0.5f);
    EXPECT_EQ(Settings::GetText("ZO.Name"), "Işık");
    // The stream is a temporary and closes at the end of the statement, so the torn text is on
    // disk before Open reads it.
    std::ofstream(file) << "{torn";
    Settings::Open(file);
    EXPECT_FALSE(Settings::Has("ZO.Name"));
    EXPECT_TRUE(std::filesystem::exists(file.string() + ".broken"));
    // Lets go of the file before the folder is removed at the end of the scope.
    Settings::Reset();
}

TEST(Crypto, MatchesKnownAnswers) {
    EXPECT_EQ(LowerHex(Sha256::Of(AsBytes("abc"))),
              "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    EXPECT_EQ(ToBase64(AsBytes("ab")), "YWI=");
    EXPECT_EQ(FromBase64("YWI="), (Bytes{'a', 'b'}));
    EXPECT_FALSE(FromBase64("Y?I="));
    Bytes key(32, 1), iv(16, 2);
    Bytes secret = EncryptAesCbc(key, iv, AsBytes("word"));
    EXPECT_EQ(AsText(DecryptAesCbc(key, iv, secret)), "word");
    // "word" is padded to one block of 16 bytes. With 15 left it is no whole block, so decryption
    // refuses it.
    secret.pop_back();
    EXPECT_THROW(DecryptAesCbc(key, iv, secret), DataError);
}

}  // namespace ZoMobile
