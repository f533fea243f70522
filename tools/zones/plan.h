#pragma once

#include <string>
#include <vector>

#include "engine/scene/fields.h"

namespace ZoMobile::Tools {

/// A colour in a plan: "#d8c7a2".
struct Paint {
    Vec3 rgb{1};
};
void FromJson(const JsonValue& json, Paint& paint);

/// A zone as its file in assets/Zones describes it: the lie of the land, and what stands on it. Places are x
/// and z in metres, turns are in degrees, and a thing that is not turned looks south.
struct ZonePlan {
    struct Flat {  ///< level ground, such as a town's
        Vec2 at{0}, size{10};
        float height = 0, edge = 20;
        template <class V>
        void Fields(V& field) {
            field("at", at);
            field("size", size);
            field("height", height);
            field("edge", edge);
        }
    };
    struct Hill {  ///< or, with a negative height, a hollow
        Vec2 at{0}, radius{50};
        float height = 10;
        template <class V>
        void Fields(V& field) {
            field("at", at);
            field("radius", radius);
            field("height", height);
        }
    };
    struct Way {
        std::vector<Vec2> points;
        float width = 4;
        std::string ground = "earth";  ///< or "paving" or "grass"; later ones lie over earlier ones
        template <class V>
        void Fields(V& field) {
            field("points", points);
            field("width", width);
            field("ground", ground);
        }
    };
    struct Square {
        Vec2 at{0}, size{10};
        std::string ground = "paving";
        template <class V>
        void Fields(V& field) {
            field("at", at);
            field("size", size);
            field("ground", ground);
        }
    };
    struct Thing {  ///< the kinds are those of houses.cpp, castle.cpp and props.cpp
        std::string kind, name;
        Vec2 at{0}, size{0};
        std::vector<Vec2> points;
        float turn = 0, height = 0;
        int floors = 2;
        Paint color, roof;
        template <class V>
        void Fields(V& field) {
            field("kind", kind);
            field("name", name);
            field("at", at);
            field("size", size);
            field("points", points);
            field("turn", turn);
            field("height", height);
            field("floors", floors);
            field("color", color);
            field("roof", roof);
        }
    };
    struct Grove {
        Vec2 at{0}, radius{30};
        int count = 10;
        std::vector<std::string> kinds;
        template <class V>
        void Fields(V& field) {
            field("at", at);
            field("radius", radius);
            field("count", count);
            field("kinds", kinds);
        }
    };

    float size = 256;     ///< of the zone, from its corner at (0, 0)
    float height = 0;     ///< of the land where nothing else is said
    float rolling = 4;    ///< how much it goes up and down by itself
    float water = -1000;  ///< its surface
    Rect heart;           ///< x, z, width and depth of what is drawn in finer steps
    struct Sun {
        float yaw = 50, height = 24;  ///< the way in which it shines, and how high it stands, in degrees
        Paint color;
        float strength = 1;
        template <class V>
        void Fields(V& field) {
            field("yaw", yaw);
            field("height", height);
            field("color", color);
            field("strength", strength);
        }
    } sun;
    std::string ground = "Ground";  ///< the name of the terrain's root
    JsonValue colors;               ///< of the ground's shader
    std::vector<Flat> flats;
    std::vector<Hill> hills;
    std::vector<Way> ways;
    std::vector<Square> squares;
    std::vector<Thing> things;
    std::vector<Grove> groves;
    JsonValue objects;  ///< of the scene file, as they are

    template <class V>
    void Fields(V& field) {
        field("size", size);
        field("height", height);
        field("rolling", rolling);
        field("water", water);
        field("heart", heart);
        field("sun", sun);
        field("ground", ground);
        field("colors", colors);
        field("flats", flats);
        field("hills", hills);
        field("ways", ways);
        field("squares", squares);
        field("things", things);
        field("groves", groves);
        field("objects", objects);
    }
};

}  // namespace ZoMobile::Tools
