#pragma once

// Where the front of a view cuts its parts. Sections show all of these faces; plans and elevations those of walls, columns and the like.

#include <optional>

#include "plana/records.h"

namespace drawings {

// Plans end half a metre above their floor or so. Walls are cut higher up, where one sees their windows.
double topShownOf(const drView_s&, int object);
// How deep it is drawn: a floor that falls a little is shown wholly, though its low end lies deeper than the view reaches
double bottomShownOf(const drView_s&, int object);
bool hasCutPlane(const drView_s&);  // a section, or a detail of one
// An elevation on a grid line reaches some way out in front of it. What runs through the line is cut there, so that its openings are seen.
bool isCutOnGridLine(const drView_s&, int object);
// At which depth of the view the face lies that is shown of the part, with its hatch. None: it isn't cut.
std::optional<double> cutPlaneOf(const drView_s&, const drPart_s&);
constexpr double behindCut = 0.05;        // there the face is looked for: by more than solids take for one plane
const char* hatchOfMaterial(int object);  // what "Automatic" means

}  // namespace drawings
