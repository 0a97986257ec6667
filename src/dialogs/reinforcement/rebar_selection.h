#pragma once

// The dialog "diaRebarSelection": a bar by grade, size and bending radius from the catalog, for the dialog that opened it.

#include <string>

struct diaRebarBranch_t {  // "SELECT_TREE_BRANCH": the bar to show
    std::string size, grade;
    double radius = 0;
    double hooks[6] = {};  // angle, radius and length of both ends
};

// For a size field of another dialog, described as "TextField = mainbar_size; RebarType = Main". The fields of grade, radius and usage
// have the same name with that word in place of "size". 1 when it is open.
int diaSelectRebarForTextField(const char* parentDialog, const char* description);
