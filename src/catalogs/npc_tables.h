#pragma once

#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/vectors.h"

namespace ZoMobile {

/// The classic client's description of an NPC's model.
struct NpcLooks {
    int PictureId = 0;
    std::string Name;
    std::string Joint, Anim, Chr;    ///< files of the skeleton, the motions and the figure
    std::vector<std::string> Parts;  ///< files of its skins
    std::string FxPlug;
    int ScaleHint = 100;    ///< in percent
    std::string ModelStem;  ///< the name that its model file goes by, in lower case; may be empty
};

class ZoNpcLooksCatalog {
public:
    /// Null for a picture without a row.
    static const NpcLooks* Find(int pictureId);
    /// Empty without a row.
    static std::string ModelStemFor(int pictureId);
    /// A file's name without folder and ending, in lower case.
    static std::string FileStem(std::string_view path);
};

/// What NPCs and monsters are called, by prototype.
class ZoNpcNameTable {
public:
    /// Null when it has no name. Monsters have a table of their own, which is asked first.
    static const std::string* Find(int prototypeId, bool monster = false);
    static const std::map<int, std::string>& Entries();
    /// Some names are in letters that no typeface of the client has.
    static bool IsReadable(std::string_view name);
};

/// The name of the model file that a prototype has of its own; null when its picture decides.
const std::string* NpcModelStem(int prototypeId);

/// An effect that sits on a joint of an NPC's model, in the classic client's space.
struct NpcFxPlug {
    std::string Bundle;
    int Joint = 0;
    Vec3 Offset{0}, Direction{0};
    float Scale = 1;
};
/// In the order of their table.
std::span<const NpcFxPlug> NpcFxPlugsOf(int pictureId);

/// The picture of a monster that comes without one.
class ZoMonsterSsCatalog {
public:
    static int ResolvePictureId(int pictureId, int prototypeId);
};

}  // namespace ZoMobile
