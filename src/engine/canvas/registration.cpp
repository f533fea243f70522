/*
 * Makes fonts loadable as assets and canvas components known by name. It only fills the two
 * registries, so it has to run before anything looks up one of these names or loads a font through
 * them.
 */
#include "engine/canvas/elements.h"
#include "engine/draw/material.h"
#include "engine/scene/component_types.h"

namespace ZoMobile {
inline namespace Engine {

void RegisterCanvasTypes() {
    // The returned function holds its own copy of the file, since it outlives this call. A font's
    // name is its path without the ending: "ui/plain.ttf" becomes "ui/plain".
    AssetStore::Register<Font>({".ttf", ".otf"}, [](const AssetFile& file) {
        return [file] { return Font::Read(file.path.substr(0, file.path.rfind('.')), file.bytes); };
    });

    ComponentTypes::Register<UiRect>("UiRect");
    ComponentTypes::Register<Canvas>("Canvas");
    ComponentTypes::Register<InputReceiver>("InputReceiver");
    ComponentTypes::Register<Image>("Image");
    ComponentTypes::Register<TextureImage>("TextureImage");
    ComponentTypes::Register<Label>("Label");
    ComponentTypes::Register<Outline>("Outline");
    ComponentTypes::Register<Shadow>("Shadow");
    ComponentTypes::Register<Clip>("Clip");
    ComponentTypes::Register<Mask>("Mask");
    ComponentTypes::Register<UiGroup>("UiGroup");
    ComponentTypes::Register<Button>("Button");
    ComponentTypes::Register<Toggle>("Toggle");
    ComponentTypes::Register<Slider>("Slider");
    ComponentTypes::Register<ScrollBar>("ScrollBar");
    ComponentTypes::Register<ScrollView>("ScrollView");
    ComponentTypes::Register<InputField>("InputField");
}

}  // namespace Engine
}  // namespace ZoMobile
