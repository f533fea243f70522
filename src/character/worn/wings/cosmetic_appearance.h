#pragma once

#include <cstdint>
#include <string>

#include "character/worn/wings/wearer.h"
#include "quality/performance_visual.h"

namespace ZoMobile {

/// The fairy and the tattoo of an actor: models in the format of wings, with effects on their joints.
class ZoCosmeticAppearance final : public Component {
public:
    static constexpr int AfterAnimationOrder = WornThingsOrder;
    struct Fx {
        std::string bundle;
        int joint = 0;  ///< of the model
        template <class Visitor>
        void Fields(Visitor& field) {
            field("bundle", bundle);
            field("joint", joint);
        }
    };
    struct Entry {
        std::uint32_t id = 0;
        std::string file;
        int joint = 0;  ///< of the rig
        std::vector<Fx> fx;
        template <class Visitor>
        void Fields(Visitor& field) {
            field("id", id);
            field("file", file);
            field("joint", joint);
            field("fx", fx);
        }
    };

    /// Item 0 is none. The same again costs nothing.
    static void Apply(SceneObject& actor, std::uint32_t fairyItem, std::uint32_t tattooItem);
    /// True when the files of both are loaded; ask once a frame.
    static bool TryPrepare(std::uint32_t fairyItem, std::uint32_t tattooItem);
    /// Null for an item that shows nothing.
    static const Entry* Find(std::uint32_t item);

    ZoWingModel* Fairy() const { return fairy_.hung.Model(); }
    ZoWingModel* Tattoo() const { return tattoo_.hung.Model(); }

    void OnAfterAnimation() override;
    void OnDestroyed() override;

private:
    struct Slot {
        std::uint32_t item = 0;
        std::optional<Entry> entry;
        HungModel hung;
    };

    void Set(Slot& slot, std::uint32_t item);
    void Build(Slot& slot);
    void Tick(Slot& slot, WingAction action, bool check);
    WingAction Action();

    Slot fairy_, tattoo_;
    Wearer wearer_;
    ZoHiddenCheck hiddenCheck_;
    float nextSocketCheck_ = 0, movingUntil_ = 0;
};

}  // namespace ZoMobile
