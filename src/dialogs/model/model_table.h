#pragma once

// The table of the dialogs "open" and "save as", in the current dialog. Its rows are diaModelInfo_t.

#include <string>
#include <string_view>

#include "dialogs/controls/table_control.h"
#include "dialogs/model/model_list.h"

class diaModelTable_ci : public diaCommonTableControl_ci {
public:
    using diaCommonTableControl_ci::diaCommonTableControl_ci;

    bool InsertModelRow(const diaModelInfo_t& model) { return InsertRow(model.row, 0, &model); }  // its member "row" is its key
    bool SelectModelByName(std::string_view name, bool select);
    std::string GetSelectedModel() const;  // "" when none is

    // The columns that were sorted by before decide between equal rows; all tables share them. Another column sorts upward, the same one
    // turns round, and `inverse` tells how it is now. With `restore` it tells how it shall be.
    bool SortByColumn(std::string_view column, int& inverse, bool restore);

    // The first row whose text in the column begins so, or the next one when the same was typed before. Its name; "" when there is none.
    std::string FindByTypedText(std::string_view column, const std::string& typed) const;
};

const char* diaModelColumnText(std::string_view column, const diaModelInfo_t&);  // the name for unknown columns
