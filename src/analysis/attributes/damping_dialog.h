#pragma once

// The damping of a modal analysis: a ratio for each mode, typed or between a first and a last one, and ratios of single points in three
// directions. The dialog of the analysis model opens it, gives it its data and gets them back, all by commands to its name:
//
//     to it:   SET_PARENT_DIALOG_NAME, then SET_DAMPING_MODE_COUNT (int), SET_DAMPING_DIALOG_DATA (dia_damping_dialog_t),
//              SET_MODAL_DAMPING_TABLE (std::vector<double>), SET_COMPOSITE_DAMPING_TABLE (std::vector<dia_composite_ratio_table_t>),
//              SET_MODAL_TABLE_EDITABILITY
//     from it: SET_DAMPING_DATA, SET_MODAL_DAMPING_TABLE_RATIO, SET_COMPOSITE_DAMPING_TABLE_POINT (std::vector<int>),
//              SET_COMPOSITE_DAMPING_TABLE_RATIO_X, _Y and _Z (std::vector<double>); LOAD_MODAL_DAMPING_TABLE_VALUES asks for the ratios

#include <string>
#include <vector>

#include "dialogs/controls/table_control.h"

struct dia_damping_dialog_t {
    int checkbuttonModalRatioEnable = 0;    // the ratios lie between the first and the last
    double text_10418 = 0, text_10419 = 0;  // those two
};
struct dia_composite_ratio_table_t {
    int point = 0;
    double x = 0, y = 0, z = 0;
};

std::vector<double> diaInterpolateDamping(int modes, double first, double last);  // the first two modes are alike; none below 2 modes
int diaSendCompositePointSave(int point);                                         // that the user picked for the table. 0
std::string diaCellText(double value);                                            // as the tables of ratios and of the spectrum show it
double diaCellNumber(std::string typed);                                          // also with a decimal comma

struct dia_spectrum_table_t {
    char first[31], second[31];
};
class diaSpectrumTableControl_ci : public diaCommonTableControl_ci {  // the response spectrum in the dialog of the analysis model
public:
    using diaCommonTableControl_ci::diaCommonTableControl_ci;
    bool AddRow();                                                                     // an empty one, at the end
    bool SetTexts(size_t index, const std::string& first, const std::string& second);  // false behind the last row
    bool SortByFirst();                                                                // "9" before "10"
};
