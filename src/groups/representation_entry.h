#pragma once

#include <compare>
#include <string>

struct diaRepresentationEntry_t {        // how the object representation wants an object shown
    std::string group;                   // whose rule it met
    int colour = -1, transparency = -1;  // -1: the rules don't say
    int auxiliary = 0;                   // what an automatic colour goes by
    int red = 0, green = 0, blue = 0;    // to 255; all 0: the number holds
    auto operator<=>(const diaRepresentationEntry_t&) const = default;
};
