/*
 * Holds the include lines of the source tree to the order of the rooms in src/CMakeLists.txt.
 * House reads that order when it is built; Faults then walks the files, lets Fault judge each
 * include by the rooms at both ends, and returns sorted messages. One test expects none from the
 * real tree, the other plants four different faults in a small one to show that they are noticed.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <regex>
#include <string>
#include <vector>

#include "base/files.h"
#include "base/text.h"
#include "tests/folders.h"

using namespace ZoMobile;
using testing::ElementsAre;
using testing::HasSubstr;
namespace fs = std::filesystem;

// A room stands on rooms whose line in src/CMakeLists.txt comes before its own, so there are no circles.
// Public headers stay quick to compile: of libraries they include the vectors and the text formats only.
namespace {

struct House {
    fs::path src;
    std::vector<std::string> rooms;  ///< from the bottom up

    explicit House(const fs::path& top) : src(top) {
        // Only blanks may stand before the command, so a line that is commented out with # adds no
        // room.
        static const std::regex line(R"(^\s*add_subdirectory\(([^)\s]+)\))");
        std::string list = Files::ReadText(src / "CMakeLists.txt").value_or("");
        std::smatch match;
        // The row needs a name of its own, because the match points into it and would dangle with
        // a temporary.
        for (std::string_view text : Split(list, '\n'))
            if (std::string row(text); std::regex_search(row, match, line)) rooms.push_back(match[1]);
    }

    /// The place in the order, or -1 when the file lies in no room.
    int RoomOf(const std::string& file) const {
        // The longest fitting room wins: with both engine and engine/draw listed,
        // engine/draw/mesh.h belongs to the second. The slash in the comparison keeps a folder
        // engine2 out of engine.
        int best = -1;
        for (int i = 0; i < static_cast<int>(rooms.size()); ++i)
            if (file.starts_with(rooms[i] + "/") && (best < 0 || rooms[i].size() > rooms[best].size()))
                best = i;
        return best;
    }

    std::string Fault(const std::string& file, const std::string& include, bool quoted) const {
        if (quoted) {
            // Paths count from src/ only, so naming a neighbour in the same folder by its bare
            // file name is a fault even if the compiler would find it.
            if (!fs::exists(src / include)) return "is not a path below src/";
            int room = RoomOf(include);
            if (room < 0) return "lies in no room";
            // Includes within one room pass, as only a higher place is refused. A file in no room
            // has place -1, so each room it includes from counts as higher.
            return room > RoomOf(file) ? "stands on a higher floor or in a circle" : "";
        }
        // Standard headers are known by having neither dot nor slash, so <string> passes while
        // <stdio.h> counts as a library's.
        bool standard = include.find_first_of("./") == std::string::npos;
        bool light = standard || include.starts_with("glm/") || include.starts_with("fmt/");
        return file.ends_with(".h") && !light ? "is a library header and belongs into a .cpp file" : "";
    }

    std::vector<std::string> Faults() const {
        static const std::regex line(R"re(^\s*#\s*include\s*(["<])([^">]+)[">])re");
        std::vector<std::string> faults;
        for (const auto& entry : fs::recursive_directory_iterator(src)) {
            std::string file = fs::relative(entry.path(), src).generic_string();
            if (!file.ends_with(".h") && !file.ends_with(".cpp")) continue;
            if (RoomOf(file) < 0) faults.push_back(file + ": lies in no room of src/CMakeLists.txt");
            std::string text = Files::ReadText(entry.path()).value_or("");
            for (std::string_view row : Split(text, '\n')) {
                // The match points into the text of the file, which therefore has to outlive the
                // loop over its rows.
                std::cmatch match;
                if (!std::regex_search(row.data(), row.data() + row.size(), match, line)) continue;
                std::string fault = Fault(file, match[2], match[1] == "\"");
                if (!fault.empty()) faults.push_back(file + ": " + match[2].str() + " " + fault);
            }
        }
        // The order in which a folder is walked is not specified, so sorting keeps the messages
        // the same on every machine.
        std::sort(faults.begin(), faults.end());
        return faults;
    }
};

}  // namespace

TEST(House, EveryRoomStandsOnLowerFloorsOnly) {
    House house(Tests::SourceFolder() / "src");
    // An unreadable list gives no rooms, and an empty tree gives no faults; this stops the test
    // from passing on nothing.
    ASSERT_GT(house.rooms.size(), 5u);
    EXPECT_EQ(Join(house.Faults(), "\n"), "");
}

TEST(House, FaultsAreSeen) {
    Files::TemporaryFolder folder;
    auto write = [&](const char* file, std::string_view text) { Files::Replace(folder.Path() / file, text); };
    write("CMakeLists.txt",
          "add_subdirectory(base)\n# add_subdirectory(old)\nadd_subdirectory(engine/draw)\n");
    write("base/text.h", "#include <string>\n#include <glm/vec2.hpp>\n#include \"engine/draw/mesh.h\"\n");
    write("engine/draw/mesh.h", "#pragma once\n#include \"base/text.h\"\n#include <GLES3/gl3.h>\n");
    write("engine/draw/mesh.cpp", "#include <GLES3/gl3.h>\n#include \"mesh.h\"\n");
    write("old/thing.cpp", "");
    // What is missing here matters too: <string> and glm pass in a header, and the GLES header
    // passes in mesh.cpp.
    EXPECT_THAT(House(folder.Path()).Faults(),
                ElementsAre(HasSubstr("base/text.h: engine/draw/mesh.h stands on a higher floor"),
                            HasSubstr("engine/draw/mesh.cpp: mesh.h is not a path"),
                            HasSubstr("engine/draw/mesh.h: GLES3/gl3.h is a library header"),
                            HasSubstr("old/thing.cpp: lies in no room")));
}
