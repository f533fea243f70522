#include "hud/taskbar/taskbar.h"
#include "tests/hud/hud_rig.h"
#include "tests/hud/their_layouts.h"
#include "windows/chat/chat_window.h"

namespace ZoMobile {

/// Another author's layout: the parts come in another order, and the line that is typed has another id.
TEST_F(HudTest, AChatOfAnotherAuthorCanBeUsed) {
    auto change = [](auto& self, ZoUif::Node& node) -> void {
        if (node.type == ZoUif::NodeType::Edit) node.id = "edit_line";
        std::ranges::reverse(node.children);
        for (ZoUif::Node& child : node.children)
            if (child.id != "scroll_bar") self(self, child);
    };
    const TheirLayouts theirs({"UI/ZO/re_chatting_box"},
                              [&](ZoUif::Node& layout) { change(change, layout); });

    HudParts::Current<WorldTaskbar>();
    HudParts::Current<ZoChatWindow>();
    Frames(2);
    EXPECT_GT(Named("base_filter").SiblingIndex(), Named("base_main").SiblingIndex())
        << "they lie below the log";
    Tap(Named("Line"));
    EXPECT_TRUE(Named("Line").Get<InputField>()->Editing());
}

}  // namespace ZoMobile
