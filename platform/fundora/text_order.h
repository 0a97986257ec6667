#pragma once

// How names are sorted and filtered everywhere: as a person would, without regard to the case of letters.

#include <string>
#include <string_view>

namespace tools {

bool NaturalLess(std::string_view a,
                 std::string_view b);  // numbers by their value: "b2" before "b10". A strict order: names that differ only in case differ
struct NaturalOrder_s {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const { return NaturalLess(a, b); }
};

bool MatchesPattern(std::string_view text,
                    std::string_view pattern);  // the whole text; * any characters, ? one, [a-f3] one of these, [!…] none of these

}  // namespace tools
