#pragma once

// Identifiers of what the parts of an analysis model become.

#include <unordered_set>

namespace analysis::framing {

enum class Kind_e { BAR, MEMBER, AREA };

// Identifiers follow from the analysis part, so that results find their objects again. Members have 1 to 255, bars 256 to 510, areas 511.
// What finds no place there gets one below.
class Identifiers_c {
public:
    int Of(int analysisPart, Kind_e kind, int index) {  // from 0
        const int first = kind == Kind_e::MEMBER ? 1 : kind == Kind_e::BAR ? 256 : 511, most = kind == Kind_e::AREA ? 1 : 255;
        if (const int id = 0x40000000 + (analysisPart & 0x1FFFFF) * 512 + first + index; index < most && taken.insert(id).second) return id;
        uint64_t hash = 1469598103934665603u;
        for (const int value : {analysisPart, static_cast<int>(kind), index}) hash = (hash ^ static_cast<uint64_t>(value)) * 1099511628211u;
        int id = 0x10000000 + static_cast<int>((hash >> 20) % 0x0E000000);
        while (!taken.insert(id).second) ++id;
        return id;
    }

private:
    std::unordered_set<int> taken;
};

}  // namespace analysis::framing
