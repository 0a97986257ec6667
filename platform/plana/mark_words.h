#pragma once

// What elements of marks say that is no property of a model object. For the library's own sources.

#include <string>
#include <vector>

#include "plana/texts.h"

namespace drawings {

std::string lengthText(double length, const drMarkElement_s& as = {});  // usually in millimetres, or in inches to the sixteenth

constexpr char beforeDistance[] = " c/c ", beforeDistanceInInches[] = " @ ";  // of spread bars

std::string profileText(const std::string& profile);                    // "PL12.7*304.8" as the user writes it: PL1/2X12
std::string profileOf(int object, std::string_view field = "PROFILE");  // with as many decimals as in lists

std::string camberOf(int part, const drMarkElement_s& as);  // as typed for the workshop, else what the part is modelled with
std::string sizeOf(int part);                               // figures of its profile: "300", "10*200"
std::string facingOf(int part);                             // where the face looks that its front view shows: "NE"; "" up or down

// On which side of their main parts these lie in the view (a world): "N/S", "F/S", "N/S F/S"
struct Sides_s {
    int near = 0, far = 0, middle = 0;
    std::string Text() const;  // with a blank in front; "" if some lie in the middle, or one side has more than the other
};
Sides_s sidesOf(const std::vector<int>& parts, int world);

// In which face of the concrete bars lie that the view shows one over the other, and in which layer from there: "T1" at the top, "B2" above
// the lowest ones; in a wall "N1" near to the viewer, "F1" on the far side. "" where one face alone has bars.
std::string layerOfBars(int bars, int world);

// Legs of angles that stand out towards the viewer or away from him; the object is an angle or the bolts in such legs.
std::string gageOfOutstandingLeg(int object, int world, const drMarkElement_s& as);    // from the heel to the nearest row of holes
std::string betweenOutstandingLegs(int object, int world, const drMarkElement_s& as);  // from row to row, of two angles back to back

}  // namespace drawings
