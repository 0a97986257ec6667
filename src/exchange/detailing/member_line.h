#pragma once

// How the PML, HLI and PDMS files describe a part: by a line between two points and the direction of its height, plates by an outline and a
// thickness. Global coordinates; false or empty: the part has none.

#include <array>
#include <vector>

#include "corpa/records/part.h"

struct pmlLine_s {
    std::array<Vector_c, 2> ends{};
    Vector_c up;  // along the height of the section
};

// Over the whole extent of the part. `atCardinalPoint`: through the point that its position codes name; else, and for curved parts, through
// the middle of the section.
bool pml_member_line(const db_part_s&, bool atCardinalPoint, pmlLine_s&);
// The same for files that know square ends only: through the middle of the section, and ending where skew ends cut it.
bool qz_square_line(const db_part_s&, pmlLine_s&);
bool pdms_member_line(const db_part_s&, pmlLine_s&);  // of a plate through its thickness

// Where fittings cut the line. With QZ_PML_EXPORT_USE_ADDITIONAL_CUT_DIST the ends then lie 1 mm further out.
struct pmlCuts_s {
    bool isCut = false;
    int freeEnd = 0;                     // 1 or 2: the one without a fitting
    std::array<Vector_c, 2> outwards{};  // normals of the end faces
};
pmlCuts_s pml_member_cuts(const db_part_s&, std::array<Vector_c, 2>& ends);

std::vector<Vector_c> pml_plate_outline(const db_part_s&);  // of a plate in its middle, of any other part its section at the start
double pml_plate_thickness(const db_part_s&);               // 0 for what is no plate
// A part whose section the other program does not know becomes a plate with this section for its outline, half way along the part. Its
// thickness, the length between its cut ends.
double pml_center_plate_outline(const db_part_s&, std::vector<Vector_c>& outline, std::array<Vector_c, 2>& ends);
