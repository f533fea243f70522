/*
 * Keeps eight macro lines in the settings and shows them in two windows, one to use them and one
 * to write them. The settings are what both windows share: OnOpened and ShowSetup read from them,
 * and the OK button of the setup writes them back. A tapped macro goes to the slash commands first
 * and to the chat if it is none.
 */
#include "windows/social/commands/macro_list.h"

#include "base/settings.h"
#include "base/text.h"
#include "ui/hud_parts.h"
#include "windows/chat/chat_window.h"
#include "windows/social/commands/command_list.h"

namespace ZoMobile {

namespace {

constexpr int MacroCount = 8, LongestMacro = 64;

// The stored lines are found by these names, "ZoMacro.0" to "ZoMacro.7"; a changed name would lose
// what players have saved.
std::string MacroKey(int slot) { return fmt::format("ZoMacro.{}", slot); }

WindowLayout LayoutOf(std::string_view name) {
    return {.resource = fmt::format("UI/FarholtZO/Menu/{}", name),
            .order = 2,
            .maxScale = 1.4f,
            .touchScale = 1.8f,
            .offset = {0, 60},
            .tag = "ZOMOBILE_CMD_UIF"};
}

}  // namespace

ZoMacroList::ZoMacroList()
    : ZoWindow(LayoutOf("ak_co_macro")),
      setup_(LayoutOf("ak_re_macro_setup"), [this](LayoutView& view) { BuildSetup(view); }) {}

void ZoMacroList::Build(LayoutView& view) {
    for (int slot = 0; slot < MacroCount; ++slot) {
        const std::string id = fmt::format("str{}", slot);
        if (auto* text = view.Get<Label>(id)) text->SetAlign(Corner::Left);
        view.Click(id, [this, slot] { UseMacro(slot); });
    }
    const ImageStyle brown{.color = {0.35f, 0.25f, 0.1f, 0.95f}};
    AddButton(view.Root(), "Edit", Place::At(Corner::TopRight, {-46, -14}, {120, 30}), brown, "Düzenle",
              {.size = 14},
              [this] {
                  // The list closes first, so the setup does not open on top of it.
                  Close();
                  ShowSetup();
              })
        .Target()
        ->SetTouchMargin({6, 6, 1, 6});
    AddButton(view.Root(), "Close", Place::At(Corner::TopRight, {-12, -14}, {30, 30}), brown, "X",
              {.size = 14}, [this] { Close(); })
        .Target()
        ->SetTouchMargin({2, 6, 12, 14});
}

void ZoMacroList::OnOpened() {
    for (int slot = 0; slot < MacroCount; ++slot)
        View().Text(fmt::format("str{}", slot), Settings::GetText(MacroKey(slot)));
}

void ZoMacroList::UseMacro(int slot) {
    Close();
    const std::string text = Settings::GetText(MacroKey(slot));
    // "/town" runs as a command, while "hello" makes Run answer false and is said in the chat. So
    // is a line with a slash that no command knows. An empty slot only closes the window.
    if (!text.empty() && !ZoCommandList::Run(text)) ZoChatWindow::SubmitLine(text);
}

void ZoMacroList::ShowSetup() {
    auto* list = HudParts::Current<ZoMacroList>();
    // The view is used only after Show has succeeded. The fields are then filled from the settings
    // each time, which discards edits that were cancelled before.
    if (!list || !list->setup_.Show()) return;
    for (int slot = 0; slot < MacroCount; ++slot)
        if (auto* field = list->setup_.View()->Get<InputField>(fmt::format("edit{}", slot))) {
            field->SetSettings({.limit = LongestMacro});
            field->SetText(Settings::GetText(MacroKey(slot)));
        }
}

void ZoMacroList::BuildSetup(LayoutView& view) {
    view.Translate({{"Setup Macro", "Makro Ayarı"}});
    for (const char* id : {"btn_cancle", "btn_closewindow"}) view.Click(id, [this] { setup_.Hide(); });
    // The handler keeps a reference to view, so the view has to live as long as its button.
    view.Click("btn_ok", [this, &view] {
        for (int slot = 0; slot < MacroCount; ++slot)
            if (const auto* field = view.Get<InputField>(fmt::format("edit{}", slot)))
                Settings::SetText(MacroKey(slot), Trimmed(field->Text()));
        Settings::Save();
        setup_.Hide();
        // The macro command opens the setup without closing this list, which may therefore still
        // be showing the old lines.
        if (Visible()) OnOpened();
    });
}

}  // namespace ZoMobile
