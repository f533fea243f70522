#pragma once

#include <map>

#include "engine/canvas/elements.h"

namespace ZoMobile {

class NetworkWorldSync;
class TarrowOnlineSession;

/// The signs over the heads of vendors, and their counters. All show their title; the nearest and the own one
/// also a board of items and buttons.
class ZoMerchantHeadDisplays {
public:
    ZoMerchantHeadDisplays(TarrowOnlineSession& session, Canvas& canvas);
    ~ZoMerchantHeadDisplays();

    /// Makes, changes or removes the sign, as the session knows the stall.
    void Refresh(std::uint16_t sid);
    void Tick();

private:
    struct Sign {
        Ref<UiRect> root, title;
        Ref<SceneObject> board;  ///< only while it is shown
        Ref<SceneObject> owner, counter;
        std::string_view kind;
        bool eight = false, counterShown = false;
        float height = 2.2f, nextMeasure = 0;
        Vec2 way{0};                 ///< past the hotbar
        std::uint32_t placedAt = 0;  ///< the owner's placement that the counter has followed
    };
    /// What all signs of a frame are placed by.
    struct View;

    void Remove(Sign& sign);
    void ShowBoard(std::uint16_t sid, Sign& sign, bool shown);
    void AddButtons(std::uint16_t sid, SceneObject& board, float width);
    std::optional<std::uint16_t> FindOwnersAndNearest();
    bool PlaceSign(Sign& sign, const View& view);
    static void PlaceCounter(Sign& sign, bool shown);
    bool IsOwn(std::uint16_t sid) const;

    Ref<TarrowOnlineSession> session_;
    Ref<UiRect> layer_;
    Ref<NetworkWorldSync> world_;
    std::map<std::uint16_t, Sign> signs_;
    Ref<Sprite> sell4_, buy4_, sell8_;
};

}  // namespace ZoMobile
