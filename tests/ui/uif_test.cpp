/*
 * Checks the reading and writing of layouts in their two compact binary forms and in JSON. The
 * File helper builds binary samples field by field, and Sample joins them into a small tree, so a
 * change in field order shows up as a failed load or a wrong value. All forms end in the same
 * ZoUif::Node, in which edges have become a position and a size. Errors are compared by their text
 * through ErrorOf.
 */
#include "ui/layout/uif.h"

#include <gmock/gmock.h>

#include "base/errors.h"

namespace ZoMobile {

using NodeType = ZoUif::NodeType;
using testing::HasSubstr;

// Only a DataError counts as a refusal; an exception of another type passes through and fails the
// test.
static std::string ErrorOf(const std::function<void()>& work) {
    try {
        work();
    } catch (const DataError& error) {
        return error.what();
    }
    return "none";
}

// ---- The compact forms

namespace {

/// Writes layouts as their makers did, with every field that the client skips.
struct File : ByteWriter {
    // The old form writes the child count in 32 bits and no version. The other form writes count
    // and version in 16 bits each.
    bool old = false;
    int version = 0;

    // The length is counted in bytes and no terminator is added.
    File& String(std::string_view text) {
        Put<std::int32_t>(static_cast<std::int32_t>(text.size())).Append(AsBytes(text));
        return *this;
    }
    // Begins a node. Its children follow at once, and its own fields come after them through Rest,
    // so the root's fields stand last in the file.
    File& Children(int count) {
        String("skipped");
        if (old)
            Put<std::int32_t>(count);
        else
            Put(static_cast<std::int16_t>(count)).Put(static_cast<std::int16_t>(version));
        return *this;
    }
    // The edges are left, top, right and bottom. Version 2 adds two bytes at the end and version 3
    // one more, so a reader that ignores the version loses its place in the next node.
    File& Rest(std::string_view id, std::array<int, 4> edges, std::uint32_t style = 0) {
        String(id);
        for (int edge : edges) Put(edge);
        Append(Bytes(16, 7)).Put(style).Put<std::uint32_t>(3);
        String("a").String("b").String("c");
        if (version >= 2) Put<std::int16_t>(9);
        if (version >= 3) Put<std::uint8_t>(9);
        return *this;
    }
    // Writes only the type, so the child's own Children call must come next. A root has no type
    // before it.
    File& Child(NodeType type) {
        Put(static_cast<std::uint32_t>(type));
        return *this;
    }
};

/// A root with a text and an image.
Bytes Sample(bool old, int version = 0) {
    File file;
    file.old = old;
    file.version = version;
    file.Children(2).Child(NodeType::String).Children(0).Rest("Title", {10, 20, 110, 50}, 0x00800000);
    // The colour keeps alpha in its highest byte: 0x80 is 128 of 255, followed by full red.
    file.String("Arial").Put<std::int32_t>(14).Put<std::uint32_t>(1).Put(0x80FF0000u);
    // The length of 7 puts two zero bytes behind "Hello", which the reader has to drop.
    file.String(std::string_view("Hello\0\0", 7));
    // The old form lacks this number after a text.
    if (!old) file.Put(5);
    file.Child(NodeType::Image).Children(0).Rest("img", {0, 0, 8, 8});
    // The first four numbers are edges, so 0.25 to 0.75 and 0.5 to 1 are read as a size of 0.5 by
    // 0.5.
    file.String("ui\\frame.dxt").Put(0.25f).Put(0.5f).Put(0.75f).Put(1.0f).Put(0.0f);
    file.Rest("root", {0, 0, 800, 600});
    return file.Release();
}

}  // namespace

TEST(Uif, ReadsBothCompactForms) {
    for (auto [old, version] : {std::pair(false, 0), {false, 1}, {false, 2}, {false, 3}, {true, 0}}) {
        SCOPED_TRACE(testing::Message() << "old " << old << " version " << version);
        ZoUif::Node root = ZoUif::Load(Sample(old, version));
        EXPECT_EQ(root.rect, (ZoUif::Area{0, 0, 800, 600}));
        // The name is written here in capitals because Find ignores case.
        const ZoUif::Node* title = root.Find("TITLE");
        ASSERT_TRUE(title);
        // The edges 10, 20, 110 and 50 give a width of 100 and a height of 30.
        EXPECT_EQ(title->rect, (ZoUif::Area{10, 20, 100, 30}));
        EXPECT_EQ(title->text, "Hello");
        EXPECT_EQ(title->fontHeight, 14);
        EXPECT_EQ(title->style, ZoUif::StyleTextCenter);
        EXPECT_EQ(title->color, Color(1, 0, 0, 128 / 255.0f));
        EXPECT_EQ(root.Find("img")->uv, (Rect{0.25f, 0.5f, 0.5f, 0.5f}));
        EXPECT_EQ(root.Find("img")->reserved, 3u);
    }
}

TEST(Uif, RefusesWhatIsNotExactlyALayout) {
    Bytes longer = Sample(false), shorter = Sample(false);
    // One byte too many is refused just as one too few is.
    longer.push_back(0);
    shorter.pop_back();
    File many, unknown, deep;
    many.Children(4097);
    unknown.Children(1).Put<std::uint32_t>(12);
    // A hundred thousand levels must end in an error and not exhaust the stack.
    for (int i = 0; i < 100'000; ++i) deep.Children(1).Child(NodeType::Base);
    for (const Bytes& file : {Bytes(), longer, shorter, many.Data(), unknown.Data(), deep.Data()})
        EXPECT_EQ(ErrorOf([&] { ZoUif::Load(file); }), "uif: desteklenmeyen format");
}

TEST(Uif, TextsBeyondAsciiReadAsEmpty) {
    File file;
    // 0xFC lies beyond ASCII. The id is read as empty, but the layout itself still loads.
    file.Children(1).Child(NodeType::Base).Children(0).Rest("g\xFC", {}).Rest("", {});
    EXPECT_EQ(ZoUif::Load(file.Data()).children.at(0).id, "");
}

TEST(Uif, WritesWhatItReads) {
    ZoUif::Node root;
    root.rect = {-5, 3, 200, 100};
    for (std::uint32_t type : {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 14, 15, 16, 17}) {
        ZoUif::Node child{.type = NodeType{type}, .id = "n" + std::to_string(type), .rect = {1, 2, 3, 4}};
        if (type == 4) child.texture = "frame", child.uv = {0.5f, 0.25f, 0.25f, 0.5f};
        // An alpha of 0.4 is exactly 102 of 255, so it survives being stored in one byte.
        if (type == 6) child.text = "Text", child.fontHeight = 13, child.color = Rgb(0x102030, 0.4f);
        if (type == 9) child.areaType = 7;
        root.children.push_back(child);
    }
    Bytes file = ZoUif::Write(root);
    ZoUif::Node read = ZoUif::Load(file);
    // Equal bytes would not reveal a field that Write leaves out, so single values are compared as
    // well.
    EXPECT_EQ(ZoUif::Write(read), file);
    EXPECT_EQ(read.rect, root.rect);
    EXPECT_EQ(read.Find("n4")->uv, root.Find("n4")->uv);
    EXPECT_EQ(read.Find("n6")->text, "Text");
    EXPECT_EQ(read.Find("n6")->color, Rgb(0x102030, 0.4f));
    EXPECT_EQ(read.Find("n9")->areaType, 7);

    // Reading lets such an id pass as empty, but writing refuses it and names it in the error.
    root.children[0].id = "düğme";
    EXPECT_THAT(ErrorOf([&] { ZoUif::Write(root); }), HasSubstr("düğme"));
}

// ---- JSON

TEST(UifJson, FieldsBecomeThoseOfNodes) {
    // The text starts with a byte order mark and has a stray "{" after the root, and neither
    // disturbs the reading.
    ZoUif::Node node = ZoUifJson::Load(
        "\xEF\xBB\xBF"
        R"({"type":"string", "id":"a\u00e7\ud83d\ude00\n", "rect":[10.5, 11.5, 110, 50],
        "style":268435456.9, "reserved":-1, "fontH":50, "color":4294901760, "uv":[0.25, 0, 1, 0.5],
        "id2":null, "text":"eski", "text":"yeni", "children":[7, {"type":"Button"}, {"type":"list"}]} {)");
    EXPECT_EQ(node.type, NodeType::String);
    // The two escapes d83d and de00 are a surrogate pair and make one character.
    EXPECT_EQ(node.id, "aç😀\n");
    // Halves go to the even number: 10.5 becomes 10 and 11.5 becomes 12, which leaves 100 by 38.
    EXPECT_EQ(node.rect, (ZoUif::Area{10, 12, 100, 38}));
    // The fraction of 268435456.9 is cut off, while -1 wraps round to all bits set.
    EXPECT_EQ(node.style, ZoUif::StyleEditPassword);
    EXPECT_EQ(node.reserved, 0xFFFFFFFFu);
    EXPECT_EQ(node.fontHeight, 66);
    EXPECT_EQ(node.color, Color(1, 0, 0, 1));
    EXPECT_EQ(node.uv, (Rect{0.25f, 0, 0.75f, 0.5f}));
    // When a key comes twice, the last one wins.
    EXPECT_EQ(node.text, "yeni");
    // The 7 is no object and is skipped. "Button" with a capital is no known type and becomes
    // Base.
    ASSERT_EQ(node.children.size(), 2u);
    EXPECT_EQ(node.children[0].type, NodeType::Base);
    EXPECT_EQ(node.children[1].type, NodeType::List);

    // A value of the wrong kind, or a rect with three edges, leaves the field at its default.
    ZoUif::Node empty = ZoUifJson::Load(R"({"rect":[1,2,3], "color":"red", "fontH":null})");
    EXPECT_EQ(empty.rect, ZoUif::Area());
    EXPECT_EQ(empty.color, Color(1));
    EXPECT_EQ(empty.fontHeight, 0);
}

// The heights fit a factor of 1.33, with halves going to the even number: 50 gives 66.5 and
// becomes 66, 150 gives 199.5 and becomes 200.
TEST(UifJson, FontHeightsAreRoundedToEven) {
    for (auto [points, height] : {std::pair(12, 16), {10, 13}, {50, 66}, {150, 200}})
        EXPECT_EQ(ZoUifJson::Load("{\"fontH\":" + std::to_string(points) + "}").fontHeight, height);
}

TEST(UifJson, SaysWhatIsWrong) {
    // Where the second text is empty, only the prefix "uif json: " is asked for.
    const std::pair<std::string, const char*> cases[] = {
        {"[1]", "kök nesne değil"},
        {"null", "kök nesne değil"},
        {"{\"a\":", "beklenmeyen son"},
        {"{\"a\" 1}", "':' bekleniyordu"},
        {"{\"a\":[1 2]}", "',' bekleniyordu"},
        {"{\"a\":1,}", "metin bekleniyordu"},
        {"{\"a\":trie}", "true"},
        {"{\"a\":\"x", ""},
        {"{\"a\":\"\\u12g4\"}", ""},
        {"{\"a\":1-2}", ""},
        {"{\"a\":" + std::string(100'000, '['), ""},
    };
    for (const auto& [text, error] : cases)
        EXPECT_THAT(ErrorOf([&] { ZoUifJson::Load(text); }), HasSubstr("uif json: " + std::string(error)))
            << text.substr(0, 40);
}

TEST(UifJson, IsToldFromTheCompactForms) {
    // The first character after an optional mark and blanks decides, and it must be "{". An array
    // is therefore not taken for a layout.
    for (const char* json : {"{", "\xEF\xBB\xBF\n {", "\t\r\n{ "})
        EXPECT_TRUE(ZoUifJson::IsJson(AsBytes(json)));
    for (const char* other : {"", "  ", "5{", "[{"}) EXPECT_FALSE(ZoUifJson::IsJson(AsBytes(other)));
    // A compact file starts with the length of its first string, here 7, and not with a brace.
    EXPECT_FALSE(ZoUifJson::IsJson(Sample(false)));
}

}  // namespace ZoMobile
