#pragma once

#include <map>
#include <string>
#include <string_view>

namespace ZoMobile {

/// Which music plays where. Its lines are "Z zone a b c d", with the numbers of four tracks, and "S number
/// file".
class ZoneBgmTable {
public:
    /// The track of the login and the choice of characters.
    static constexpr int Outside = 35;

    static const ZoneBgmTable& Current();
    /// A number that is none ends the reading.
    static ZoneBgmTable Parse(std::string_view text);

    /// 0 for none.
    int Track(int zone, int nation, bool fighting) const;
    /// Empty for none.
    std::string File(int track) const;

private:
    struct ZoneBgm {
        int AurenthBattle, AurenthNormal, DorvakBattle, DorvakNormal;
    };
    void ReadLine(std::string_view line);

    std::map<int, ZoneBgm> zones_;
    std::map<int, std::string> files_;
};

}  // namespace ZoMobile
