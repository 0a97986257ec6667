#pragma once

// What plans and elevations don't show, as it lies beyond their size.

#include <string>
#include <vector>

struct applView_t;

namespace drawings {

// Who asks takes them. Of the drawing that was updated last, since the time before: "PLAN +0: TREAD, STRINGER"
std::vector<std::string> TakePartsCutOff();
std::vector<std::string> TakePartsOutOfReach();  // the same, of what has gone above or below a plan, or farther behind an elevation
// Of new drawings: "GRID A 3", with the number of parts beside a view that holds all of the grid
std::vector<std::string> TakePartsLeftOut();
std::vector<std::string> ViewsWithoutSmallMarks();     // of the open drawing: plans that have no room for them
std::vector<std::string> ViewsWithoutAllDimensions();  // the same, for dimensions of what stands between the lines of the grid
// How far above its level a drawing of the plan shows parts: by the depth of its view, or up to a sloping roof that no other plan has
// whole.
double HeightShownBy(const applView_t& plan);
bool ShowsWithItsRafter(const applView_t& plan, int part);  // though it lies above what the plan reaches: that of a lean-to

}  // namespace drawings
