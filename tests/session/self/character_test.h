#pragma once

#include "realm/world/wire_records.h"
#include "session/items/items.h"
#include "tests/session/session_rig.h"

namespace ZoMobile {

/// "Selvora", user 321, in the world with her record: level 70 of class 101, 1000 HP, 500 MP, 5000 national
/// points, and an empty inventory.
struct CharacterTest : testing::Test {
    CharacterTest() {
        self.UserId = 321;
        self.Name = "Selvora";
        self.Nation = 1, self.Race = 1, self.ClassId = 101, self.Level = 70;
        self.MaxHP = self.HP = 1000, self.MaxMP = self.MP = 500;
        self.Loyalty = 5000;
        self.Items.resize(ZoInventory::Total);
        Enter();
    }
    /// Sends the record again, with what the test has changed in it.
    void Enter() {
        rig.Receive(WizMyinfo, Realm::MyInfo(self).View());
        rig.Sent();
    }
    ZoItemSlot& Bag(int position) { return rig->Items().Inventory().BagSlot(position); }

    SelfPlayerInfo self;
    SessionRig rig;
};

/// Writes down what an event reports: Heard added(event); … EXPECT_THAT(added.Take(), ElementsAre("Tavenn
/// 5"));
template <class... Args>
class Heard {
public:
    explicit Heard(Event<Args...>& event)
        : subscription_(event.Subscribe([this](Args... args) {
              std::string line;
              ((line += (line.empty() ? "" : " ") + Text(args)), ...);
              lines_.push_back(line);
          })) {}
    ~Heard() { subscription_.End(); }
    std::vector<std::string> Take() { return std::exchange(lines_, {}); }

private:
    template <class T>
    static std::string Text(const T& value) {
        if constexpr (std::is_convertible_v<T, std::string>)
            return value;
        else if constexpr (std::is_enum_v<T>)
            return std::to_string(static_cast<int>(value));
        else
            return std::to_string(value);
    }

    std::vector<std::string> lines_;
    Subscription subscription_;
};
template <class... Args>
Heard(Event<Args...>&) -> Heard<Args...>;

}  // namespace ZoMobile
