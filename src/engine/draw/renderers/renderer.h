#pragma once

#include <optional>

#include "engine/draw/material.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {
inline namespace Engine {

class DrawList;

/// Why a thing is not drawn: one bit for each reason, so that nobody has to restore somebody else's flag. The
/// engine itself uses only the first; the game gives the others their names.
enum class HiddenBy : std::uint32_t { ForcedOff = 1 };

/// Something that cameras see. Each material draws one part of it, so what has fewer materials than parts is
/// drawn in part.
class Renderer : public Component {
public:
    const std::vector<Ref<Material>>& Materials() const { return materials_; }
    void SetMaterials(std::vector<Ref<Material>> materials) { materials_ = std::move(materials); }
    void SetMaterial(Ref<Material> material) { materials_.assign(1, std::move(material)); }
    void SwapMaterials(std::vector<Ref<Material>>& other) { materials_.swap(other); }
    /// Values that count for this renderer in place of those of its materials.
    PropertySet overrides;
    bool castsShadows = true, receivesShadows = true;

    void Hide(HiddenBy reason, bool hidden = true) {
        hidden_ = hidden ? hidden_ | std::uint32_t(reason) : hidden_ & ~std::uint32_t(reason);
    }
    bool Hidden(HiddenBy reason) const { return (hidden_ & std::uint32_t(reason)) != 0; }
    bool Hidden() const { return hidden_ != 0; }
    /// Whether a camera drew it in this frame or the last one.
    bool SeenLastFrame() const;

    /// The box around it in the world; also while it is inactive or hidden.
    virtual Bounds Box() const = 0;
    /// How far it may reach beyond its box, as a factor.
    virtual float Reach() const { return 1; }
    /// Adds what there is to draw. Called for what a camera sees.
    virtual void Collect(DrawList& list) const = 0;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("materials", materials_);
        field("overrides", overrides);
        field("castsShadows", castsShadows);
        field("receivesShadows", receivesShadows);
    }
    void OnEnabled() override;
    void OnDisabled() override;
    /// All that run there.
    static std::span<Renderer* const> In(World& world);

private:
    friend class DrawList;
    std::vector<Ref<Material>> materials_;
    std::uint32_t hidden_ = 0;
    std::vector<Renderer*>* list_ = nullptr;  ///< of its world
    std::size_t place_ = 0;                   ///< in there
    mutable std::int64_t seen_ = -100;
};

/// The box around all renderers at and below an object, as it lies in the world; nothing without any.
std::optional<Bounds> BoxBelow(const SceneObject& object, Among among);

}  // namespace Engine
}  // namespace ZoMobile
