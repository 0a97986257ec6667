#pragma once

// The record of a connection: what a new one starts with, and its up direction as dialogs have it.

#include <optional>
#include <span>
#include <string>

#include "corpa/records/component.h"

void joint_set_unset_values(db_component_fields_s&);  // the numbers of its attribute block; texts stay

struct jointCustomHeader_s {  // as the user has set it for a new custom component
    std::string name, code, description;
    int detailType = 0, positionType = 0;
    int positionIndex = -1;  // into the caller's position codes; negative: none
    int allowsMultiple = 0, exactPositions = 0;
    double verticalOffset = 0, horizontalOffset = 0;
    bool flag = false;  // bit 0x40 of its flags
};
int joint_init_custom_header(db_joint_c_tag*, const jointCustomHeader_s&, std::span<const int> positionCodes);  // 0 for null
int joint_position_code_to_hv(int code, int* vertical, int* horizontal);                                        // 1

// An axis, and two angles in degrees by which the direction leans from it.
struct jointUpDirection_s {
    enum Code_e { MinusZ = 1, PlusZ, PlusX, MinusX, MinusY, PlusY, Automatic };
    int code = PlusZ;
    double angle1 = 0, angle2 = 0;
};
std::optional<Vector_c> joint_up_vector(const jointUpDirection_s&);  // 1000 long; zero when it is automatic. Nothing: unknown code
jointUpDirection_s joint_up_direction(const Vector_c& up);           // from the nearest axis
