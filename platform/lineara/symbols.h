#pragma once

// Symbol libraries as data. A file is JSON: {"symbols": {"37": [["move", x, y], ["line", x, y], ["arc", x, y, k], ["circle", r],
// ["fill", [x, y, ...]], ["text", x, y, height, "..."], ["color", index]]}}, coordinates from -0.5 to 0.5 around the insertion point.

#include <map>
#include <string>
#include <vector>

namespace lineara {

struct SymbolRecord_s {
    enum Kind { Move, Line, Arc, Circle, Fill, Text, Colour } kind;
    std::vector<double> values;  // in the order of the file; Fill: its points; Colour: the index
    std::string text;
};

class SymbolLibrary_c {
public:
    bool Load(const std::string& path);                           // false: missing or broken, and nothing is changed
    const std::vector<SymbolRecord_s>* Symbol(int number) const;  // null when it has none

private:
    std::map<int, std::vector<SymbolRecord_s>> symbols;
};

}  // namespace lineara
