#pragma once

// Lines that stand for several fields on the current page. Readers begin behind the bracket.

#include <vector>

#include "components/inp/dialog_frame.h"

// Groups of fields with pictures, which are added to the list
bool read_slotted_hole(std::vector<InpPicture_s>&);
bool read_long_hole(std::vector<InpPicture_s>&);
bool read_long_hole_with_option(std::vector<InpPicture_s>&, bool isCommonTab);
bool read_extra_length(std::vector<InpPicture_s>&);
bool read_bolt_structure(std::vector<InpPicture_s>&);
bool read_toggle_group();

// Rows of the table of parts
struct InpPartRows_s {
    int taken = 0;  // a line without a row number gets the row behind them
    int last = 0;   // the row of the last line; the first is 1
};
bool read_part_row(InpPartRows_s&);
bool read_profile_row(InpPartRows_s&);
void inp_add_parts_header();                    // of the rows that stand directly in an object body
void inp_add_parts_row_labels(int y, int tab);  // in a tab page
