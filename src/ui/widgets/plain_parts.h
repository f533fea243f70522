#pragma once

#include "content/content_resources.h"
#include "engine/canvas/elements.h"

namespace ZoMobile {

// For what is drawn by code, without a layout.

template <class T>
T& Outlined(T& graphic, Color color = {0, 0, 0, 0.9f}, float width = 1) {
    graphic.Owner().template GetOrAdd<Outline>().Set(color, {width, -width});
    return graphic;
}
template <class T>
T& Shadowed(T& graphic, float alpha = 0.9f, float distance = 1.5f) {
    graphic.Owner().template GetOrAdd<Shadow>().Set({0, 0, 0, alpha}, {distance, -distance});
    return graphic;
}

/// All of a texture of the content; none when it is missing.
inline Ref<Sprite> WholePicture(std::string_view path) {
    auto texture = ZoContentResources::Load<Texture>(path);
    return texture ? Sprite::Whole(texture) : nullptr;
}

/// In front of its siblings.
inline void ShowInFront(SceneObject& element) {
    element.SetActive(true);
    element.SetSiblingIndex(-1);
}

/// For elements that stand beside the object of whoever made them, and shall go with it.
template <class... Parts>
void DestroyElements(const Ref<Parts>&... parts) {
    ((parts ? parts->Owner().Destroy() : void()), ...);
}

}  // namespace ZoMobile
