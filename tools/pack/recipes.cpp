/*
 * Decides by the end of a file's name how it is converted or checked. The small functions here
 * serve as the `make` of simple kinds; layouts, items and skills use `makeWithOthers`, since they
 * work on the pack too.
 */
#include "tools/pack/recipes.h"

#include <vector>

#include "base/json.h"
#include "engine/draw/models/model_data.h"
#include "engine/draw/pictures.h"

namespace ZoMobile::Tools {

static Bytes Copied(std::string_view text) { return {text.begin(), text.end()}; }

// The decoded picture is dropped; the file's own bytes go on unchanged.
static Bytes CheckPicture(ByteSpan file) {
    DecodePicture(file);
    return {file.begin(), file.end()};
}

static Bytes CheckModel(ByteSpan file) {
    Bytes bytes(file.begin(), file.end());
    DecodeModel({"", bytes});
    return bytes;
}

static Bytes CompactJson(ByteSpan file) { return Copied(ToJsonText(ParseJson(AsText(file)))); }

const Recipe* FindRecipe(const std::string& name) {
    // The first match wins, so longer endings stand before ".json": "a.items.json" ends with both
    // and has to reach MakeItems.
    static const std::vector<Recipe> recipes = {
        {".layout.json", ".bytes", nullptr, MakeLayout},
        {".items.json", ".bytes", nullptr, MakeItems},
        {".skills.json", ".txt", nullptr, MakeSkills},
        {".disguises.json", ".bytes", MakeDisguises},
        {".json", ".json", CompactJson},
        {".png", ".png", CheckPicture},
        {".jpg", ".jpg", CheckPicture},
        {".glb", ".glb", CheckModel},
        {".wav", ".ogg", EncodeSound},
        {".flac", ".ogg", EncodeSound},
    };
    for (const Recipe& recipe : recipes)
        if (name.ends_with(recipe.source)) return &recipe;
    return nullptr;
}

}  // namespace ZoMobile::Tools
