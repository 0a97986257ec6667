#include "dialogs/views/point_dialogs.h"

#include "commands/kit/fenestra_interface.h"
#include "dialogs/da_dialogs.h"

namespace {

dia_point_input_dialog_t distances{}, angles{"", 1, ""}, number{"", 1, ""};

DA_RECORD(dia_point_input_dialog_t);
constexpr da_field_t fields[] = {DA_FIELD(dia_point_input_dialog_t, "dia_pi_distances", dia_pi_distances),
                                 DA_FIELD(dia_point_input_dialog_t, "dia_pi_npoints", dia_pi_npoints),
                                 DA_FIELD(dia_point_input_dialog_t, "angle_radio", dia_pi_npoints),
                                 DA_FIELD(dia_point_input_dialog_t, "dia_pi_angles", dia_pi_angles),
                                 {}};
DA_DIALOG(dia_point_dist, fields);
DA_DIALOG(dia_point_angle, fields);
DA_DIALOG(dia_point_number, fields);

struct Dialog_s {
    const char* name;
    dia_point_input_dialog_t* values;
};
constexpr Dialog_s dialogs[] = {{"dia_point_dist", &distances}, {"dia_point_angle", &angles}, {"dia_point_number", &number}};

bool isKnown(int input) { return input >= diaPointDistances && input <= diaPointNumber; }

int show(int input) {
    const auto& [name, values] = dialogs[input - 1];
    return kit_dad_displaydialog(name, name, values), 1;
}

}  // namespace

int diaShowPointDistDialog() { return show(diaPointDistances); }
int diaShowPointAngleDialog() { return show(diaPointAngles); }
int diaShowPointNumberDialog() { return show(diaPointNumber); }

bool dia_get_point_input_values(int input, dia_point_input_dialog_t& values) {
    values = *dialogs[isKnown(input) ? input - 1 : 0].values;
    return isKnown(input);
}
