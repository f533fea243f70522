/*
 * Tells the asset store which file endings belong to which asset type and how each is read, and
 * registers the component types by name. The readers written out here have two steps: the outer
 * function takes the file and does the parsing or decoding, then returns a function that makes the
 * asset from what it captured. Sprites differ, as their second step loads the texture of the same
 * path.
 */
#include <memory>

#include "engine/draw/animator/animator.h"
#include "engine/draw/camera.h"
#include "engine/draw/drawing.h"
#include "engine/draw/models/clip_player.h"
#include "engine/draw/models/model_asset.h"
#include "engine/draw/passes/reflection_probe.h"
#include "engine/draw/pictures.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/draw/renderers/sprite.h"
#include "engine/draw/surroundings.h"
#include "engine/draw/texture_array.h"
#include "engine/scene/component_types.h"

namespace ZoMobile {
inline namespace Engine {

void Drawing::Register() {
    const std::vector<std::string> pictures = {".png", ".jpg", ".jpeg"};
    AssetStore::Register<Texture>(pictures, [](const AssetFile& file) { return ReadPictureAsset(file); });
    AssetStore::Register<TextureArray>({".slices.png"}, [](const AssetFile& file) {
        const auto ahead = SizeAhead(file);
        // With a size known ahead, this holds width and height but no pixels, and the array gets a
        // function that decodes them later. Otherwise the pixels are decoded here. It is shared
        // because the returned function must be copyable, while the pixels are moved out of it.
        auto picture = std::make_shared<Picture>(ahead ? Picture{ahead->first, ahead->second}
                                                       : DecodePicture(file.bytes));
        // The slices are squares stacked in one column: 64 by 256 pixels are four slices of 64,
        // while 64 by 100 is refused.
        if (picture->height % picture->width != 0) throw DataError("slices that are not square");
        // The file's bytes go along only where pixels are still to be decoded from them. The path
        // loses its ending, so "a/rock.slices.png" is named "a/rock".
        return [picture, ahead, bytes = ahead ? file.bytes : Bytes(),
                path = file.path.substr(0, file.path.rfind(".slices"))] {
            const int size = picture->width, slices = picture->height / size;
            auto array =
                ahead ? MakeAsset<TextureArray>(
                            size, slices, [bytes] { return Texture::Decoded{DecodePicture(bytes).pixels}; })
                      : MakeAsset<TextureArray>(size, size, slices, std::move(picture->pixels));
            array->name = path;
            array->wrap = TextureWrap::Repeat;
            array->mipmaps = true;
            KeepOnCardOnly(*array);
            return array;
        };
    });
    // A sprite and the texture of one path share their pixels.
    AssetStore::Register<Sprite>(pictures, [](const AssetFile& file) {
        // Without its ending the path is the one to load the texture by. When there is no such
        // texture, there is no sprite either.
        return [path = file.path.substr(0, file.path.rfind('.'))] {
            auto texture = AssetStore::Load<Texture>(path);
            return texture ? Sprite::Whole(texture) : nullptr;
        };
    });
    AssetStore::Register<Material>({".material.json"}, [](const AssetFile& file) {
        // "props/rock.material.json" becomes "rock". Without a slash, rfind gives npos, and adding
        // 1 wraps it to 0, so the whole path is kept.
        std::string name = file.path.substr(file.path.rfind('/') + 1);
        name.erase(name.rfind(".material.json"));
        // The text is parsed while the capture is made, so broken JSON fails in the first step,
        // before a material exists.
        return [json = ParseJson(AsText(file.bytes)), name] {
            auto material = Material::Parse(json);
            material->name = name;
            return material;
        };
    });
    ModelAsset::RegisterReaders();
    AssetStore::Register<Avatar>({".avatar.json"}, [](const AssetFile& file) {
        // Unlike a material's name, this one keeps its folder: "hero/body.avatar.json" gives
        // "hero/body".
        return [name = file.path.substr(0, file.path.rfind(".avatar")),
                json = ParseJson(AsText(file.bytes))] { return MakeAsset<Avatar>(name, json); };
    });
    AssetStore::Register<AnimatorController>({".controller.json"}, [](const AssetFile& file) {
        return [json = ParseJson(AsText(file.bytes))] { return MakeAsset<AnimatorController>(json); };
    });

    ComponentTypes::Register<Camera>("Camera");
    ComponentTypes::Register<Light>("Light");
    ComponentTypes::Register<MeshRenderer>("MeshRenderer");
    ComponentTypes::Register<SkinnedRenderer>("SkinnedRenderer");
    ComponentTypes::Register<ClipPlayer>("ClipPlayer");
    ComponentTypes::Register<Animator>("Animator");
    ComponentTypes::Register<ModelClips>("ModelClips");
    ComponentTypes::Register<ReflectionProbe>("ReflectionProbe");
    ComponentTypes::Register<WorldLook>("WorldLook");
}

}  // namespace Engine
}  // namespace ZoMobile
