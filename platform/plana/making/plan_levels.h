#pragma once

// What a plan tells of heights and sizes, as a site reads it. For the library's own sources.

#include <map>
#include <string>

#include "plana/records.h"

namespace drawings {

std::string topOfSteel(int world);  // "Top of steel +3.600": of most beams that lie level in this view; "" in all others
// "(+3.450)" of a beam that lies higher or lower, "1500*1500*600 (-0.200)" of a footing, "(+0.020)" of a base plate's underside
std::string placeInPlan(int object, int world);
std::string sizeOfPadFooting(int object, int world);                // which its mark tells where there is room; "" of all others
std::string withoutSize(int footing, int world, std::string text);  // of its mark
bool isDropPanel(int slab);                // thickens the floor over it, as around the head of a column: its underside counts
void followGridPlanes();                   // plans and elevations go with the plane of the grid in which they lie, and are called after it
bool liesOnGrid(const drView_s&);          // in such a plane
int gridPlaneOf(const drView_s&);          // its identifier, or 0
std::string gridPlaneText(int plane);      // where it lies now, and what a level is called
std::string labelInName(const drView_s&);  // of the line of the grid after which the view is called; "" where it isn't
void followGridEnds();                     // a view from line to line, or of all of the grid, stays so in other bays and storeys
void followLevelNames();                   // "PLAN +4000" is "PLAN +4200" when that is what the level is called now

// A drawing is called after its plans and elevations, or the pieces that it shows, until a user gives it another name.
using ViewNames_t = std::map<int, std::string>;
ViewNames_t namesOfModelViews();
void nameAfterViews(const ViewNames_t& before);

std::string linesOfGridIn(const drCoordinateSystem_s&);  // across and up; "" without them
// An area whose edges lay beside these lines, or beyond all of them, and shall do so now
drBox_s followedLines(const drCoordinateSystem_s&, drBox_s area, const std::string& linesBefore);

// Of the drawing; the list takes the new name with the next save.
constexpr const char* nameBeforeLevelMoved = "name before its level moved";

}  // namespace drawings
