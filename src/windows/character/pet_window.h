#pragma once

#include <array>

#include "ui/window.h"

namespace ZoMobile {

class MerchantSlot;
class ZoInventory;
class PetFamily;

/// The own pet: how it is, what it does, its bag, and hatching. A shortcut at the top right opens it while
/// there is one. It is drawn by code.
class ZoPetWindow final : public ZoWindow {
public:
    /// The current client's, with the first egg picked.
    static void OpenFromNpc();

    ZoPetWindow();
    void OnFrame() override;
    void OnDestroyed() override;

private:
    struct Bar {
        Ref<Image> fill;
        Ref<Label> text;
        void Set(float share, std::string words) const;
        void Set(int value, int most) const;
    };

    // pet_window.cpp
    void Bind(TarrowOnlineSession& session) override;
    void Build(LayoutView& view) override;
    void BuildBags(UiRect& panel);
    Button& AddAction(UiRect& panel, const char* caption, Rect rect, std::function<void()> action);
    void OnOpened() override { Refresh(); }
    void ShowShortcut();
    void Refresh();
    void ShowPick();
    void Message(const std::string& text);

    // pet_actions.cpp; all need a session.
    ZoInventory& Inventory() const;
    PetFamily& Pet() const;
    /// The first position of the bag whose item passes; -1 for none.
    int FindInBag(const std::function<bool(std::uint32_t item)>& test, int but = -1) const;
    bool WearsPet() const;
    bool PickEgg();
    void Pick(int step);
    void Summon();
    void Feed();
    void TakeFromPet(int place);
    void GiveToPet();
    void Hatch();
    void Transform();

    Ref<SceneObject> shortcut_;
    Ref<Label> title_, stats_, hint_, pickName_;
    Bar life_, mana_, satiety_, experience_;
    std::array<Ref<Graphic>, 3> modes_;
    std::vector<Ref<MerchantSlot>> slots_;
    Ref<MerchantSlot> pickSlot_;
    Ref<InputField> name_;
    int pick_ = -1;  ///< a position of the bag
    float nextRefresh_ = 0;
};

}  // namespace ZoMobile
