#pragma once

// The numbering settings: what makes two objects equal, who gets which number, and the series that are numbered by families. All of it is
// kept with the model; the files ".num" give a new one its first settings.

#include <string>

#include "base/attributes/attribute_resources.h"
#include "corpa/model/numbering.h"

struct m3_options_t {
    char get_menu[256] = "", saveas_file[256] = "";
    double m3_tolerance = 1, m3_tolerance_1 = 1, m3_tolerance_2 = 1, m3_tolerance_3 = 1;  // steel, concrete, reinforcement, other
    int m3_renumber_all = 0;
    int m3_modified_options_om = 0;  // 0 compare to old, 1 take a new number, 2 keep the number if possible
    int m3_use_old_numbers = 0, m3_holes = 1, m3_profile_name = 1;
    int m3_new_options_om = 0;  // 0 compare to old, 1 take a new number
    int m3_beam_orientation = 0, m3_column_orientation = 0, m3_use_std_parts = 0;
    int m3_save_numbering_save = 0, m3_automatic_cloning = 1;
    int checkbutton_3664 = 1, checkbutton_3664_1 = 1, checkbutton_3664_2 = 1, checkbutton_3664_3 = 0;  // see Settings_s::checks
    int m3_SortBy1 = 0, m3_SortBy2 = 0, m3_SortBy3 = 0;                                                // see Settings_s::sortKeys
    char m3_SortByUDA1[21] = "", m3_SortByUDA2[21] = "", m3_SortByUDA3[21] = "";
    int radiobox_11900 = 1, radiobox = 1, radiobox_1 = 1;  // of the three keys: 1 ascending, 2 descending
};
extern m3_options_t m3_options;
gr_resource_t diaNumberingSettingsLayout();

int dia_open_numbering_settings();                        // only for users who may change them. 0
void dia_get_numbering_settings(numbering::Settings_s&);  // as they were last applied
void dia_load_numbering_rules();                          // of the model that was opened; one that was never numbered has none
std::string dia_numbering_rules();                        // that hold in this model: a line for each field, its name and its value
void dia_keep_numbering_rules();                          // after a run: whoever numbers next, anywhere, goes on by them
bool dia_numbering_save_on();                             // the model is saved before and after a run
