#pragma once

// What the plot dialog sets, for the next run and the next session.

#include <cstdint>

enum plotOrientation_e { PLOT_LANDSCAPE = 0, PLOT_PORTRAIT = 1, PLOT_AS_IT_FITS = 2 };

struct plotdip_dialog_t {
    char file_name[256] = "";  // the folder of plot files
    int32_t orientation_om = PLOT_AS_IT_FITS;
    double plotscale = 1;
    int32_t copies_om = 1;
    int32_t scale_radio = 0;  // 0: smaller where the paper is, else plotscale
    int32_t plot_area = 0;    // else what the editor's window shows
    int32_t plot_to_file = 0;
    int32_t add_revision_info_to_filename = 0;
    int32_t print_on_multiple_sheets = 0;
};

plotdip_dialog_t& plotdip_record();

bool plotdip_remember_values();  // whether they are kept for the next session
void plotdip_save_dialog_values(const plotdip_dialog_t&);
void plotdip_load_remembered_values(plotdip_dialog_t&);
int plotdip_remembered_device();  // its place in the list, from 0; -1: none
void plotdip_remember_device(int place);
