#pragma once

// The general settings of a custom component, as the wizard asks for them and the editor changes them later.

#include <cstdint>

enum CustomType_e { CustomConnection, CustomDetail, CustomSeam, CustomPart };

struct dia_custom_object_create_dialog_t {
    int32_t unused = 0;
    int32_t type = CustomConnection;
    char name[82]{}, description[256]{}, code[22]{};
    int32_t up = 7;  // automatic
    double angle1 = 0, angle2 = 0;
    int32_t positionType = 0, detailType = 0;
    int32_t definitionPoint = 0, seamDefinitionPoint = 0;  // index into the places of a section
    int32_t allowsMultiple = 0;
    int32_t exactPositions = 1;  // of a part: the middle of its box comes to the picked point
    double horizontalOffset = 0, verticalOffset = 0;
};
static_assert(sizeof(dia_custom_object_create_dialog_t) == 432);

// Both for the current dialog; false for an unknown type. Only what has an effect on the type can be set.
bool customSettingsLayOut(int type, bool exactPositions);
bool customSettingsExactPositions(int type, bool on);
