#pragma once

// How deep an anchor plan goes: on stepped or sloping ground it shows all bases up to where those of the next level begin. For the
// library's own sources.

#include <string>

#include "plana/records.h"

namespace drawings {

std::string heightsOfBases(const drCoordinateSystem_s& plan, const drBox_s&, const std::string& filter);  // the lowest and the highest
drBox_s withAllBases(const drView_s& plan);  // its box; that of another view as it is
void noteBases(const drView_s& plan);
// Where a base has come that is higher or lower than all before. Else the depth of the plan is for the user to say.
void followBases(drView_s& plan);

}  // namespace drawings
