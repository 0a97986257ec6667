#pragma once

// The outlines of a part, face by face: front "v", top "o", bottom "u" and behind "h". A face sees as much of the material as belongs to
// it (web, flange, wall), and its outline is the shadow of that: what a slanted cut leaves anywhere in its thickness.

#include <optional>
#include <string>
#include <vector>

#include "fabrication/nc/nc_part.h"

struct ncFace_t {
    char letter = 'v';
    char reference = ' ';      // from where y is measured: "o", "u", "s"
    Vector_c y, out;           // axes in the part's system: across the face, and towards who looks at it
    double low = 0, high = 0;  // the material along `out`
    double section = 0;        // where it is cut
    double bends = 0;          // of a web within the profile: how far it bends away on both sides; `low` and `high` have that, too
    Vector_c origin;           // lowest corner

    double Surface() const { return high - bends; }
    double Inside() const { return 2 * section - Surface(); }  // the other side of the wall
    bool IsVOrU() const { return letter == 'v' || letter == 'u'; }
    Vector_c ToFace(const Vector_c&) const;  // x, y, and the height along `out`
};

struct ncOutline_t {
    std::vector<Vector_c> points;  // open, from its start point; z is 0
    bool isOuter = true;
};

double NcCutPlaneHeight();
bool NcKeepsSections();                 // outlines tell where the material was cut, and no longer how far its slanted edges reach
bool NcHasWallAngles(const ncPart_t&);  // of an unwrapped tube; the wall of a thin one is cut square when it lies flat
std::optional<ncFace_t> NcFace(const ncPart_t&, char letter);  // nothing: this profile is not worked on there
// On "v" and "u"; on the others the machine looks from the other side.
bool NcRunsCounterClockwise(const ncFace_t&);           // its outer outlines; holes run the other way
bool NcHasBlindCuts(const ncPart_t&, const ncFace_t&);  // outlines only tell what goes through
// Each outer one is followed by its holes.
std::vector<ncOutline_t> NcOutlines(const ncPart_t&, const ncFace_t&);
size_t NcContourStartIndex(const std::vector<Vector_c>&);  // smallest x to the hundredth, then smallest y
