#pragma once

#include "base/object.h"
#include "tests/fuzz/reader.h"

namespace ZoMobile {
inline namespace Engine {
class Canvas;
class SceneObject;
}  // namespace Engine
}  // namespace ZoMobile

namespace ZoMobile::Fuzz {

/// A spoiled file that lies over the content, in an empty world in which nothing has been read yet.
struct Spoiled {
    const File& file;
    std::string path;  ///< without its endings, as assets are named
    std::string name;  ///< the same without folders
    SceneObject& object;
    Canvas& canvas;

    std::string_view Text() const { return AsText(file.bytes); }
    /// To look up in a table: some of the numbers with which its lines begin, and some items.
    std::vector<int> Ids() const;
    /// Lets what was made of it run, up to the finished draw lists.
    void Play(int frames = 3) const;
};

/// A format of the content. Its seeds are the smallest files that fit each pattern.
struct Format {
    const char* name;
    std::vector<const char*> patterns;
    void (*use)(const Spoiled& spoiled);
    int briefly = 10;
    /// For a format of which our content has no file.
    std::vector<File> (*madeUp)() = nullptr;
};

Reader ReaderOf(const Format& format);

}  // namespace ZoMobile::Fuzz
