#pragma once

#include "ui/window.h"
#include "windows/social/commands/commands.h"
#include "windows/social/text_row.h"

namespace ZoMobile {

/// Runs a client's slash commands, offers them in a window of two lists, and lets figures play their emotes.
class ZoCommandList final : public ZoWindow {
public:
    /// For the current client; false when the line is no command.
    static bool Run(std::string_view line);

    ZoCommandList();

private:
    struct List {
        std::vector<TextRow> rows;
        int scroll = 0;
    };
    void Bind(TarrowOnlineSession& session) override;
    void Build(LayoutView& view) override;
    void OnOpened() override { Fill(); }

    void BuildList(SceneObject* node, List& list, void (ZoCommandList::*tap)(int index));
    void Fill();
    void ChooseCategory(int index);
    void Exec(int index);
    void Emote(std::uint16_t userId, std::uint32_t emote) const;

    SlashCommands commands_;
    List categories_, entries_;
    int category_ = 0;
    std::string_view lastCommand_;
};

}  // namespace ZoMobile
