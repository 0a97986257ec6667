#pragma once

// The dialog "dia_design_param_string": one value of a table of design parameters, or of the factors of a design code, with its
// explanation.

#include <string>

struct vamDesignValue_s {
    int id = 0;                // of the parameter or factor
    std::string engine, code;  // by their names
    bool isParameter = true;   // else a factor of the code
    int row = 0;               // its key in the table
    std::string value, dialog, table;
};
int vamDesignParamDialogOpen(const vamDesignValue_s&);
