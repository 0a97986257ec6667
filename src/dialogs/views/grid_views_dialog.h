#pragma once

// The dialog that makes named views along the lines of a grid.

#include <string_view>

#include "base/attributes/attribute_resources.h"

struct dia_grid_views_dialog_t {
    int XDir = 3, YDir = 3, ZDir = 3;                                    // 0 none, 1 the first line, 2 the last one, 3 all
    char XText[80] = "GRID ", YText[80] = "GRID ", ZText[80] = "PLAN ";  // before the label of the line
    char XInFileMenu[81]{}, YInFileMenu[81]{}, ZInFileMenu[81]{};        // sets of view properties
    char get_menu[81]{}, saveas_file[81]{};
};
dia_grid_views_dialog_t* diaGetGridViewsRecord();
gr_resource_t diaGridViewsLayout();

void diaDisplayGridViews();
bool diaMeansAppliedViewValues(std::string_view set);  // no file: the settings as they are
