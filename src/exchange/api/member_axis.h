#pragma once

#include <array>
#include <string>
#include <vector>

#include "corpa/records/part.h"

// Where a beam runs, as exports tell it: the line through the point of its section that its position codes name, and what its offsets add
// to the line that it was placed at. Global coordinates.
struct qzMemberAxis_s {
    Vector_c start, end;              // with all offsets
    Vector_c x, y, z;                 // of the section: along the part, its height, its width
    int row = 1, column = 1;          // of that point: 0 below and to the left, 1 in the middle, 2 above and to the right
    double offsetY = 0, offsetZ = 0;  // of the whole part,
    Vector_c startOffset, endOffset;  // of its ends
    double height = 0, width = 0;
    double radius = 0;  // of a curved beam, through the middle of its section

    Vector_c Offset() const;
    Vector_c ToMiddle() const;  // from the line to the middle of the section
};
bool qzFindMemberAxis(const db_part_s&, qzMemberAxis_s&);  // false for plates, and when its points are gone

// Where what is cut from a part ends its line, and fittings, which may also make it longer. Planes along it only taper it.
struct qzCutEnd_s {
    double setback = 0;  // 0: no plane ends it there; negative: it goes on behind the point
    Vector_c at, normal;
};
std::array<qzCutEnd_s, 2> qzFindCutEnds(const db_part_s&, const std::array<Vector_c, 2>& line);

// For files that know no bent parts: straight ones from corner to corner, or along the arc.
std::vector<db_part_s> qzStraightPieces(const db_part_s&);  // none: the part itself is straight, or a plate
bool qzIsPiece(const db_part_s&);                           // a plane cuts it only where it meets it
// A section that changes along the whole goes on doing so in its pieces: HI600-520-8-12*200, HI520-360-8-12*200.
std::vector<std::string> qzProfilesOfPieces(std::string whole, const std::vector<double>& lengths);
template <class Work>
void qzEachStraightPiece(const db_part_s& part, Work work) {
    const std::vector<db_part_s> pieces = qzStraightPieces(part);
    if (pieces.empty()) return work(part);
    for (const db_part_s& piece : pieces) work(piece);
}
