/*
 * Declares the feed that follows a session and shows its weapon kills as rows, from the layout
 * read at creation to the elements destroyed at the end.
 */
#pragma once

#include <optional>

#include "core/session_follower.h"
#include "engine/canvas/elements.h"
#include "hud/kills/kill_feed_fx.h"
#include "ui/layout/uif.h"

namespace ZoMobile {

struct WeaponKillNotice;

/// Kills with great weapons, two rows at most, beside the state bar.
class ZoKillFeed final : public SessionFollower {
public:
    void Receive(const WeaponKillNotice& notice);

    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    struct Row {
        Ref<UiRect> root;
        Ref<TextureImage> glow;
        ZoKillFeedFx::Glow frames;
        // In unscaled clock seconds; OnFrame removes the row once until is reached, unless it is a
        // sample.
        float born, until;
        std::uint16_t killerId, victimId;
        std::uint32_t item;
    };

    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override { ClearRows(); }
    bool ReadLayout();
    Place PlaceOf(const char* id) const;
    void Add(const WeaponKillNotice& notice);
    void AddSamples();
    void RemoveRows(const std::function<bool(const Row&)>& over);
    void ClearRows();
    void Layout();
    void ShowGlow(const Row& row) const;

    // Oldest first; the index is also the slot on the screen.
    std::vector<Row> rows_;
    Ref<Canvas> canvas_;
    Ref<Image> root_;  ///< takes drags while the feed is being placed
    ZoUif::Node layout_;
    // Null if its picture did not load; rows then get a plain dark box.
    Ref<Sprite> frame_;
    Ref<Material> glowMaterial_;
    // Whether the rows are samples, which do not expire.
    bool preview_ = false;
};

}  // namespace ZoMobile
