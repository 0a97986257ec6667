#pragma once

// Plots the drawing in the editor, else those selected in the drawing list.

#include <string>

#include "drawings/output/device_choice.h"
#include "drawings/production/drawing_list.h"
#include "plana/selection.h"

// The drawings of a run. When some are not up to date the user is asked: all, only the others, or none.
int plotdip_check_drawings(gr_drawing_list_t&);  // how many
bool plotdip_is_up_to_date(const gr_drawing_list_table_t&);

class plotRun_c {  // around the output of several drawings: nothing is selected meanwhile, and the list dialog stays as it is
public:
    plotRun_c();
    ~plotRun_c();
    plotRun_c(const plotRun_c&) = delete;
    plotRun_c& operator=(const plotRun_c&) = delete;

private:
    drSelection_t selected;
};
// During a run. `isOfList`: those selected in the drawing list, also while another one is open
int plotGetChosenDrawings(gr_drawing_list_t&, bool isOfList);

// Without the dialog and without questions; only drawings that are up to date. Whether it was written. The name is taken as it is.
bool plotdip_print_drawing(int drawing, const plotSettings_s&);
bool plotdip_print_drawing_to_file(int drawing, const std::string& file, const plotSettings_s&);
