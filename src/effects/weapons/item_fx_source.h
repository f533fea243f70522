#pragma once

#include <string>
#include <vector>

#include "effects/fx_drawing.h"
#include "effects/fx_numbers.h"

namespace ZoMobile {

/// Which items have an effect or a glow of their own, and what those are made of.
class ZoFarholtItemFxSource {
public:
    static constexpr std::string_view Root = "ZoItemFX/FarholtAll/";

    /// In the files z points the other way: see SourceVector.
    struct Part {
        enum Type : int { Sparks = 1, Board, Shape };
        int type = 0;
        float life = 0;
        std::string tex;
        int numTex = 0;
        float texFps = 0;
        bool texLoop = false;
        int src = 0, dst = 0;  ///< blend codes
        Numbers pos;
        float svx = 0, svy = 0;  ///< growth of sparks and boards

        // Sparks.
        int num = 0, numCreate = 0;
        int emit = 0;  ///< 2 flies towards `gather`
        Numbers size, plife, minR, maxR, dir, gather;
        float createDelay = 0, angle = 0, pvel = 0, prot = 0, grav = 0, texRot = 0;
        float fadeIn = 0, fadeOut = 0;  ///< count only without colours
        ColorCodes colors;

        // Boards and shapes.
        float sx = 0, sy = 0, sax = 0, say = 0;
        Numbers rotVel, unitScale;
        std::string shape;

        FxLook Look() const;

        template <class Visitor>
        void Fields(Visitor& field) {
            field("type", type);
            field("life", life);
            field("tex", tex);
            field("numTex", numTex);
            field("texFps", texFps);
            field("texLoop", texLoop);
            field("src", src);
            field("dst", dst);
            field("pos", pos);
            field("svx", svx);
            field("svy", svy);
            field("num", num);
            field("numCreate", numCreate);
            field("emit", emit);
            field("size", size);
            field("plife", plife);
            field("minR", minR);
            field("maxR", maxR);
            field("dir", dir);
            field("gather", gather);
            field("createDelay", createDelay);
            field("angle", angle);
            field("pvel", pvel);
            field("prot", prot);
            field("grav", grav);
            field("texRot", texRot);
            field("fadeIn", fadeIn);
            field("fadeOut", fadeOut);
            field("colors", colors);
            field("sx", sx);
            field("sy", sy);
            field("sax", sax);
            field("say", say);
            field("rotVel", rotVel);
            field("unitScale", unitScale);
            field("shape", shape);
        }
    };
    struct Effect {
        int id = 0, tailId = 0;
        int hitId = 0;         ///< a skill effect; 0 for the usual hit
        bool tailDep = false;  ///< sparks grow with the weapon
        Part main;             ///< what the shell shows
        std::vector<Part> tails;

        template <class Visitor>
        void Fields(Visitor& field) {
            field("id", id);
            field("tailId", tailId);
            field("hitId", hitId);
            field("tailDep", tailDep);
            field("main", main);
            field("tails", tails);
        }
    };

    /// Whether the item's weapon shows an effect of these or none at all.
    static bool HasRow(std::uint32_t item);
    /// Null when there is none.
    static const Effect* TryGet(std::uint32_t item);
    static const Effect* TryGetEffect(int effect);
    /// How it glows; 0 not at all.
    static int ReverseMode(std::uint32_t item);

    /// Empty unless all are there.
    static ZoMobile::Frames Frames(const Part& part);
    /// Its frames in one row, or none.
    static Ref<Texture> TailAtlas(const Part& part);
};

inline Vec3 SourceVector(const Numbers& numbers, Vec3 fallback = Vec3(0)) {
    return numbers.size() < 3 ? fallback : VectorOf(numbers) * Vec3(1, 1, -1);
}

}  // namespace ZoMobile
