#pragma once

#include <array>

#include "ui/layout/layout_view.h"

namespace ZoMobile {

class TarrowOnlineSession;
struct SelfPlayerInfo;

/// Spends free stat points. The server takes them one at a time, so ten are a batch that goes on with each
/// answer, and a popup tells how far it has come.
class StatPoints {
public:
    struct Stat {
        std::uint8_t type;  ///< as the server knows it
        const char *name, *button;
        std::uint8_t SelfPlayerInfo::*value;
        int rowY, popupY;
    };
    static const std::array<Stat, 5> Stats;
    /// Places beside the stats, larger than their buttons.
    static void AddTouchRows(ZoUif::Node& layout);
    static std::string TouchRow(const Stat& stat) { return std::string("StatTouch_") + stat.name; }

    /// `corner` is the page's in its layout; `changed` redraws the page.
    StatPoints(const LayoutView& page, Vec2 corner, const Ref<TarrowOnlineSession>& session,
               std::function<void()> changed);

    /// Without those of the batch.
    int Free() const;
    std::string FreeLine() const { return "Boş puan: " + std::to_string(Free()); }
    /// How many more points the stat can take.
    int Room(const Stat& stat) const;
    /// Its name, and its value once the batch is through.
    std::string Caption(const Stat& stat, const char* unknown) const;
    void Queue(const Stat& stat, int count);
    /// The own record has changed: the batch goes on if that was its answer.
    void Confirm();
    void Tick();

    void OpenPopup(const Stat& stat);
    void RefreshPopup();
    /// Stops the batch.
    void ClosePopup();

private:
    const SelfPlayerInfo* Self() const;
    int Pending(const Stat& stat) const { return batch_.stat == &stat ? batch_.remaining : 0; }
    bool RequestNext();
    void Progress(int total, const char* ending = " işlendi; sıradaki bekleniyor.");
    void Stop(std::string reason);

    const Ref<TarrowOnlineSession>& session_;
    std::function<void()> changed_;
    struct {
        const Stat* stat = nullptr;
        int remaining = 0, total = 0;
        int previousValue = 0, previousPoints = 0;  ///< before the point that is on its way
        float deadline = 0;
    } batch_;

    Vec2 corner_;
    const Stat* selected_ = nullptr;
    Ref<UiRect> popup_;
    Ref<Label> title_, available_, status_;
    Ref<Button> plusOne_, plusTen_;
};

}  // namespace ZoMobile
