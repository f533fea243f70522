/*
 * A small mail window with which other cases exercise ZoWindow. Build collects up to five rows
 * from the layout and gives each a click that notes its letter; OnOpened then fills them through
 * Redraw. The letters are plain strings set from outside, so whoever changes them while the window
 * is open has to call Redraw. The counters tell how often it was bound and unbound and how often
 * the inventory changed.
 */
#pragma once

#include "session/items/items.h"
#include "ui/widgets/merchant_slot.h"
#include "ui/window.h"

namespace ZoMobile {

/// A window as the game has them.
class LettersWindow final : public ZoWindow {
public:
    LettersWindow() : ZoWindow({.resource = "UI/Test/letters", .maxScale = 1.2f, .touchScale = 1.4f}) {}

    struct LetterRow {
        LayoutPart part;
        int letter = -1;
    };
    std::vector<LetterRow> rows;
    std::vector<std::string> letters;
    int opened = -1, bound = 0, unbound = 0, changes = 0;

    using ZoWindow::Frame, ZoWindow::View;

private:
    void Bind(TarrowOnlineSession& session) override {
        ++bound;
        Listen(session.Items().Inventory().Changed, [this](bool) { ++changes; });
    }
    void Unbind() override { ++unbound; }

    void Build(LayoutView& view) override {
        view.Translate({{"Mail", "Posta"}});
        view.Edit("edit_name", {.limit = 20});
        view.Edit("edit_text", {.limit = 128, .lines = true});
        rows = view.Rows<LetterRow>("group_mail", 5);
        // The click keeps a reference to the row, so the vector must not grow or be replaced after
        // this. It reads the letter at the time of the click, which Redraw may have changed since.
        for (LetterRow& row : rows) row.part.Click("area_mail", [this, &row] { opened = row.letter; });
    }
    void OnOpened() override { Redraw(); }

public:
    void Redraw() {
        // Rows without a letter are hidden and hold -1; letters beyond the last row are not shown.
        for (int i = 0; i < static_cast<int>(rows.size()); ++i) {
            bool there = i < static_cast<int>(letters.size());
            rows[i].letter = there ? i : -1;
            rows[i].part.Object()->SetActive(there);
            if (there) rows[i].part.Text("str_subject", letters[i]);
            rows[i].part.Text("str_sender", "Gönderen: Selvora");
        }
        View().Text("str_page", "1/1");
    }
};

}  // namespace ZoMobile
