/*
 * Changes the layout files on their way in and checks that the windows built from them still work.
 * Each test hands TheirLayouts the paths it concerns and a function that edits the parsed nodes,
 * and only then opens its windows, since they have to be built from the changed nodes.
 */
#include "hud/taskbar/taskbar.h"
#include "tests/hud/hud_rig.h"
#include "tests/hud/their_layouts.h"
#include "ui/information/information_box.h"
#include "windows/chat/chat_window.h"
#include "windows/social/mail_window.h"

namespace ZoMobile {

/// Another author's layout: the parts come in another order, the line that is typed has another id, texts
/// have neither a size nor a place, and pictures name their textures on others within.
TEST_F(HudTest, AChatOfAnotherAuthorCanBeUsed) {
    // A lambda cannot name itself, so it is handed to itself as the first argument in order to go
    // down the tree.
    auto change = [](auto& self, ZoUif::Node& node) -> void {
        if (node.type == ZoUif::NodeType::Edit) node.id = "edit_line";
        node.fontHeight = node.style = 0;
        std::ranges::reverse(node.children);
        // Children are changed before the node itself is wrapped below; the other way round the
        // fresh copy would be visited and wrapped again without end. What lies within the scroll
        // bar stays as it was.
        for (ZoUif::Node& child : node.children)
            if (child.id != "scroll_bar") self(self, child);
        if (node.type != ZoUif::NodeType::Image) return;
        // The picture gets a copy of itself as its only child and then gives up its own texture,
        // so the texture is found one level deeper. The copy has to come first, or it would be
        // without a texture too.
        node.children.assign(1, ZoUif::Node(node));
        node.texture.clear();
    };
    const TheirLayouts theirs({"UI/ZO/re_chatting_box"},
                              [&](ZoUif::Node& layout) { change(change, layout); });

    HudParts::Current<WorldTaskbar>();
    HudParts::Current<ZoChatWindow>();
    Frames(2);
    // Later siblings are drawn over earlier ones, so the filter must come after the main part
    // although the order was reversed.
    EXPECT_GT(Named("base_filter").SiblingIndex(), Named("base_main").SiblingIndex())
        << "they lie below the log";
    const TextStyle caption = Named("btn_shout").GetBelow<Label>()->Style();
    EXPECT_EQ(caption.align, Corner::Center);
    EXPECT_GE(caption.size, 11);
    EXPECT_TRUE(Named("btn_shout").Get<Image>()->GetSprite());
    Tap(Named("Line"));
    EXPECT_TRUE(Named("Line").Get<InputField>()->Editing());
}

TEST_F(HudTest, ATabWhoseTextHasAShadowIsReadOnce) {
    const TheirLayouts theirs({"UI/ZO/re_information_box"}, [](ZoUif::Node& layout) {
        for (ZoUif::Node& node : layout.children)
            if (node.id == "btn_notice") node.children.push_back({.type = ZoUif::NodeType::String});
    });
    HudParts::Current<ZoInformationBox>();
    Frames(1);
    // The second text node stands for the shadow and must not become a label of its own.
    EXPECT_EQ(Named("btn_notice").AllBelow<Label>().size(), 1u);
}

TEST_F(HudTest, IdsMayBeWrittenInCapitals) {
    auto shout = [](auto& self, ZoUif::Node& node) -> void {
        for (char& letter : node.id) letter = static_cast<char>(std::toupper(letter));
        for (ZoUif::Node& child : node.children) self(self, child);
    };
    const TheirLayouts theirs({"UI/ZO/re_information_box", "UI/FarholtZO/Menu/ak_re_mailsystem"},
                              [&](ZoUif::Node& layout) { shout(shout, layout); });

    auto* box = HudParts::Current<ZoInformationBox>();
    HudParts::Current<ZoMailWindow>()->Open();
    box->Add("Geldi", 0xFFFFFF, InfoChannel::Information);
    Frames(2);
    // The parts keep the ids of the layout, so from here on they are looked up in capitals.
    const auto lines = Named("TEXT_MESSAGE").AllBelow<Label>();
    EXPECT_TRUE(std::ranges::any_of(lines, [](Label* line) { return line->Text() == "Geldi"; }));
    rig.Sent();
    Named("BTN_REMOVE_ITEM").Get<Button>()->Click();
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(0x6A, u8(6), u8(3))));
}

}  // namespace ZoMobile
