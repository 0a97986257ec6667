#pragma once

// Which profiles suit which parts, and how the two parts of a twin profile lie to each other.

#include <string>

#include "corpa/records/part.h"

namespace model {

enum PartForm_e { FORM_ANY = -1, FORM_SECTION = 0, FORM_PLATE = 2, FORM_FOLDED_PLATE = 3, FORM_ITEM = 5 };
PartForm_e GetPartForm(const db_part_s&);
// A sheet is bent over its width: that stands square to the plane of its corners, in whichever order the profile names its sizes.
void TurnFoldedPlate(db_part_s&);
bool CheckProfile(const std::string& profile, PartForm_e);  // the catalog knows it, and it makes a part of this form

enum TwinArrangement_e {
    TWIN_PARALLEL = 0,  // both face the same way
    TWIN_MIRRORED = 1,  // back to back: the second one runs the other way
    TWIN_TURNED = 6,    // the second one is the first turned about the axis
};
struct TwinSettings_s {
    double dx = 0, dy = 0;  // gaps in the plane and across it
    int arrangement = TWIN_TURNED;
};

// A twin profile is described by one record, as if it were a single part, and its settings. Both go by its first part.
bool IsFirstTwin(int id);
bool ReadTwinProfile(int first, db_part_s&, TwinSettings_s&);    // false also when one of the two is gone
bool WriteTwinProfile(const db_part_s&, const TwinSettings_s&);  // both parts or, when one is locked, none

}  // namespace model
