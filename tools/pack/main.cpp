#include <cstdio>
#include <exception>

#include "tools/pack/generators.h"
#include "tools/pack/pack.h"

/// pack ARCHIVE FOLDER...: everything in the folders, and what the generators make, as one archive.
int main(int count, char** arguments) {
    using namespace ZoMobile::Tools;
    if (count < 3) {
        std::fprintf(stderr, "usage: pack ARCHIVE FOLDER...\n");
        return 2;
    }
    try {
        Pack pack;
        for (int i = 2; i < count; ++i) pack.AddFolder(arguments[i]);
        Generate(pack);
        pack.Write(arguments[1]);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "pack: %s\n", error.what());
        return 1;
    }
}
