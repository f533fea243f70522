/*
 * Gives item tests bag contents, touch gestures and readable results on top of the HUD rig. Put
 * changes the session's inventory directly, without a packet. Gestures find an active object by
 * name below the canvas, take the centre of its screen area and push pointer events, with a frame
 * after each one so that it is handled before the next. A window therefore has to be added, and
 * its object visible, before it can be touched.
 */
#pragma once

#include "base/files.h"
#include "catalogs/items/item_rules.h"
#include "tests/hud/hud_rig.h"
#include "ui/information/information_box.h"

namespace ZoMobile {

/// A warrior with the client's own item table, and a finger for her windows.
struct ItemsTest : HudTest {
    static constexpr u32 Potion = 389010000, Sword = 121101000, Dagger = 111311000, Ring = 330110000,
                         MagicBag = 700011000;

    ItemsTest() : HudTest({1920, 1080}) {
        ItemRules::UseTable();
        // LastNotice uses the current box without a null check, so it has to exist from the start.
        HudParts::Current<ZoInformationBox>();
    }
    // The rules are set through static calls and would otherwise last into the next test.
    ~ItemsTest() override { ItemRules::Use(nullptr); }

    /// Listens to the session from now on.
    template <class T>
    T& Add() {
        T& window = *HudParts::Current<T>();
        Frames(1);
        return window;
    }
    /// In place of our own; it lasts as long as that folder.
    static void UseLayout(const Files::TemporaryFolder& folder, const std::string& name,
                          std::string_view text) {
        // The name "re_inventory" becomes UI/ZO/re_inventory.bytes inside the folder, which is
        // mounted once the file is there.
        Files::Replace(folder.Path() / "UI/ZO" / (name + ".bytes"), text);
        AssetStore::Mount(folder.Path());
    }
    ZoInventory& Inventory() { return rig->Items().Inventory(); }
    void Put(int position, u32 id, u16 count = 1) {
        Inventory().SetBagSlot(position, {.Id = id, .Duration = 1, .Count = count});
    }

    SceneObject* Seen(std::string_view name) const { return canvas->Owner().FindBelow(name, Among::Active); }
    Vec2 At(std::string_view name) const {
        // Throwing puts the missing name into the test's failure, where going on would dereference
        // null.
        if (!Seen(name)) throw ArgumentError(std::string(name) + " is not seen");
        return UiRect::Of(*Seen(name))->ScreenArea().Center();
    }
    void Finger(InputEvent::Kind kind, Vec2 at) {
        Input::Push({.kind = kind, .pointer = 0, .position = at});
        Frames(1);
    }
    void TapOn(std::string_view name, double seconds = 0) {
        const Vec2 at = At(name);
        Finger(InputEvent::Kind::PointerDown, at);
        // A single frame of that length lies between press and release, so 0.6 makes a long press.
        if (seconds > 0) Frames(1, seconds);
        Finger(InputEvent::Kind::PointerUp, at);
    }
    void Drag(std::string_view from, std::string_view to) {
        // Both points are read before the press, so nothing the drag changes on screen can shift
        // its target.
        const Vec2 start = At(from), end = At(to);
        Finger(InputEvent::Kind::PointerDown, start);
        // A short move of 20 on both axes comes first, so that the drag starts near its source
        // before the finger jumps to the target.
        Finger(InputEvent::Kind::PointerMove, start - Vec2(20));
        Finger(InputEvent::Kind::PointerMove, end);
        Finger(InputEvent::Kind::PointerUp, end);
    }
    /// Into the field of that name, else into the prompt's.
    void Fill(const std::string& text, std::string_view field = "ClientTradeCount") {
        Seen(field)->GetBelow<InputField>()->SetText(text);
    }
    bool Reads(std::string_view text) const {
        return std::ranges::any_of(canvas->Owner().AllBelow<Label>(),
                                   [&](const Label* label) { return label->Text() == text; });
    }
    std::string LastNotice() const {
        const auto& lines = ZoClientInstance<ZoInformationBox>::Current()->Lines(InfoChannel::Notice);
        return lines.empty() ? "" : lines.back().text;
    }
};

}  // namespace ZoMobile
