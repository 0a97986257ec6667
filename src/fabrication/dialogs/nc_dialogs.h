#pragma once

// The dialogs of the NC output, and the records that their sets of values hold.

#include <cstdint>
#include <string>

#include "base/attributes/attribute_resources.h"

struct dia_nc_files_t {
    int32_t PartsOption = 1;    // 0 all parts, 1 the selected ones
    char settings[10000] = "";  // the table of entries, as ncSettingsName_ci writes it
    char get_menu[81] = "standard", saveas_file[81] = "";
};
dia_nc_files_t* diaGetNcFilesRecord();
bool diaMakesPopMarks();  // with any of the entries
bool diaMakesScribing();
int diaMarksOf(const std::string& settings);  // model::Marks_e of the entry with this name
gr_resource_t diaNcFilesLayout();

struct dia_nc_header_settings_t {
    char lines[128] = "";  // codes in their order; empty: all 24
    char aTextInfoOneOnPiece[80] = "", aTextInfoTwoOnPiece[80] = "", aTextInfoThreeOnPiece[80] = "", aTextInfoFourOnPiece[80] = "";
    char get_menu[81] = "standard", saveas_file[81] = "";
};
dia_nc_header_settings_t* diaGetNcHeaderRecord();
gr_resource_t diaNcHeaderLayout();

struct dia_pop_mark_settings_t {
    int32_t AdvancedOptionForPopMarksCheckButton = 0;   // the next three count
    int32_t AdvancedPopMarkRotateOption = 1;            // as ncMarkSettings_t::rotate
    double HoleDiameterText = 5;                        // of marks that are drilled through
    int32_t checkbutton_721 = 0;                        // marks inside holes are left out
    int32_t checkbutton_722 = 1;                        // studs are marked
    int32_t checkbutton_723 = 1;                        // marks are shown in the view when files are created
    char rules[10000] = "* * * * LEFT NONE 30 0 ALL;";  // as NcPopMarkRuleText writes them, with ";" after each
    char get_menu[81] = "standard", saveas_file[81] = "";
};
dia_pop_mark_settings_t* diaGetPopMarkRecord();
gr_resource_t diaPopMarkLayout();

struct dia_scribing_settings_t {
    char rules[10000] = "* * * * 0 1 0 0;";  // as NcScribingRuleText writes them, with ";" after each
    char get_menu[81] = "standard", saveas_file[81] = "";
};
dia_scribing_settings_t* diaGetScribingRecord();
gr_resource_t diaScribingLayout();

struct nc_mis_list_settings_t;
nc_mis_list_settings_t* diaGetMisRecord();  // of the material lists

int diaShowNcDialog();

// After a set of the dialog was loaded
bool diaInitializeNcFileSettings();
bool diaInitializeNcHeaders();
bool diaInitializePopMarks();
bool diaInitializeScribings();
