#pragma once

// Properties of construction planes and of distances: "New" dialogs hold them for what is made next, "Edit" dialogs show and change those
// that exist.

#include <cstdint>

struct dia_plane_dialog_save_t {
    int32_t unused = 0;
    char name[81] = "Plane";
    int32_t magnetic = 0;
    int32_t nameEnable = 1, magneticEnable = 1;
};

bool diaGetPlaneDialogValues(dia_plane_dialog_save_t*);  // for a new plane; false for null
bool diaShowPlaneDialogEdit();
bool diaOpenPlaneDialogForObject(int plane);
int diaOpenDistanceDialogForObject(int distance);  // 1 opened
bool diaShowDistanceCreationFailed(int code);      // a BindingFailure_e. True when the user has seen it
