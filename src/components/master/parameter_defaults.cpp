#include "components/master/parameter_defaults.h"

using namespace component;

namespace {

// From one offset to the next the fields are integers, from there to the last one doubles.
void unset(auto& record, size_t integers, size_t doubles, size_t end) {
    for (size_t at = integers; at < doubles; at += sizeof(int32_t)) record.Set(Int_t{at}, UnsetInteger);
    for (size_t at = doubles; at < end; at += sizeof(double)) record.Set(Double_t{at}, UnsetDouble);
}

}  // namespace

int qz_initialize_joint_parameters(qz_joint_parameters_t& record) {
    record = {};
    unset(record, 0, 168, 1344);
    for (const size_t notch : {3024, 3112}) unset(record, notch, notch + 24, notch + 88);
    for (const size_t ratHole : {3200, 3280}) unset(record, ratHole, ratHole + 8, ratHole + 80);
    unset(record, 3360, 3364, 3364);  // of the design only whether to check
    unset(record, 3392, 3400, 3544);  // forces
    return 1;
}

int qz_initialize_screw_parameters(qz_screw_parameters_t& record) {
    record = {};
    unset(record, 0, 48, 1792);
    return 1;
}

int qz_initialize_weld_parameters(qz_weld_parameters_t& record) {
    record = {};
    unset(record, 8, 288, 288);  // then a flag for each weld
    unset(record, 328, 488, 1288);
    unset(record, 1528, 1528, 1848);
    unset(record, 1848, 1928, 1928);
    return 1;
}
