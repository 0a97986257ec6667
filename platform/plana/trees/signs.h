#pragma once

// What the settings of a view add to its parts, and which of their lines they leave out. For the library's own sources.

#include <utility>
#include <vector>

#include "plana/making/room.h"
#include "plana/trees/tree.h"
#include "voluma/solid.h"

namespace drawings {

enum PartSwitch_e : uint32_t {  // drPart_s::switches
    PART_JOINING_SIDES = 8,
    PART_NORTH = 0x10,
    PART_NO_INNER_CONTOURS = 0x40,
    PART_POP_MARKS = 0x2000,
    PART_CHAMFERS = 0x4000,
};

// In the system of the view
void drawNorth(Tree_c&, const drPart_s&, const drView_s&);
inline bool hasSigns(const drPart_s& part) { return (part.switches & (PART_JOINING_SIDES | PART_POP_MARKS)) != 0; }
void drawSigns(Tree_c&, const drPart_s&, const drView_s&, const solids::Solid_c&);

bool hasNorthMark(const drView_s&);                        // or would have one if all of its mark lay alike
Vector_c sideThatLooksNorth(const drCoordinateSystem_s&);  // of a view: along one of its axes; {} when it looks that way itself

std::vector<Rect_s> signsIn(const drView_s&);  // what texts keep clear of, on paper

void forgetFigures();  // of dimensions, which bars leave blank: options have changed, or the drawing is closed

class EdgeLines_c {  // some edges of a part
public:
    bool Has(const Vector_c& a, const Vector_c& b) const;  // global

protected:
    std::vector<std::pair<Vector_c, Vector_c>> lines;
};
bool hasUnwantedLines(const drPart_s&);
struct UnwantedLines_c : EdgeLines_c {  // within hollow sections, and along chamfers but for their outline
    UnwantedLines_c(const drPart_s&, const drView_s&, const solids::Solid_c&);
};
struct ChamferLines_c : EdgeLines_c {  // along one of them, but for the outline
    ChamferLines_c(int chamfer, const drView_s&, const solids::Solid_c& ofPart);
};

}  // namespace drawings
