#pragma once

// Tables on the sheet: where the drawing's layout puts them. For the library's own sources.

#include <string>
#include <vector>

#include "plana/making/room.h"
#include "plana/records.h"

namespace drawings {

struct PlacedTable_s {
    int id = 0;
    std::string file;
    Rect_s place;  // on the sheet
    double scale = 1;
    bool transparent = false;  // views may stand on it
};
std::vector<PlacedTable_s> tablesOn(const drSheet_s&);  // of the current drawing

struct Margins_s {
    double x = 10, y = 10, spaceX = 10, spaceY = 10;
};
Margins_s marginsOf(const std::string& layout);
std::vector<std::pair<double, double>> sizesOf(const std::string& layout);  // of paper, ascending

}  // namespace drawings
