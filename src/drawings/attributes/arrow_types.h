#pragma once

#include <string>
#include <vector>

// Arrows that an environment adds: pictures in the kit's bitmap folders, and "arrows.txt" in the symbol folders, which says which types the
// first numbers of old settings stand for. Read once.

struct gratArrowTypes_s {
    std::vector<std::string> bitmaps;  // without their extension
    std::vector<int> types;            // of the bitmaps
    std::vector<int> listed;
};
const gratArrowTypes_s& GetArrowTypeLists();

bool FillArrowTypeOptionMenu(const char* field);  // false: no bitmap was found, and the menu stays as it is
void TranslateArrowTypeField(const char* field);  // a number that "arrows.txt" has another type for
