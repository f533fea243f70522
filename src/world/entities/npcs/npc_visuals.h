#pragma once

#include "engine/scene/templates.h"

namespace ZoMobile {

/// Which model an NPC or monster has: the client's own, by the name that the classic tables give it, or one
/// of the set that goes by picture ids, with relatives standing in for missing ones.
class ZoNpcVisualCatalog {
public:
    /// None when there is no model; that is logged once. `byPicture` asks the set by picture ids first, as
    /// for monsters.
    static Ref<ObjectTemplate> Get(int pictureId, int prototypeId, bool byPicture);
    /// The same without holding up the frame: false while something still loads.
    static bool TryGetReady(int pictureId, int prototypeId, bool byPicture, Ref<ObjectTemplate>& model);
};

}  // namespace ZoMobile
