// Which records the dialogs of the description files are bound to.

#include "dialogs/views/point_dialogs.h"
#include "fenestra/binding.h"

namespace {
constexpr da_field_t pointInput[] = {DA_FIELD(dia_point_input_dialog_t, "dia_pi_distances", dia_pi_distances),
                                     DA_FIELD(dia_point_input_dialog_t, "dia_pi_npoints", dia_pi_npoints),
                                     DA_FIELD(dia_point_input_dialog_t, "angle_radio", dia_pi_npoints),
                                     DA_FIELD(dia_point_input_dialog_t, "dia_pi_angles", dia_pi_angles),
                                     {nullptr, 0, 0}};
}  // namespace

const da_structsize_t da_structsizes[] = {DA_STRUCT(dia_point_input_dialog_t), {nullptr, 0}};

const da_dialog_t DaDialogs[] = {
    {"dia_point_dist", pointInput}, {"dia_point_angle", pointInput}, {"dia_point_number", pointInput}, {nullptr, nullptr}};
