#pragma once

// Where the front of a view cuts its parts. Sections show all of these faces; plans and elevations those of walls, columns and the like.

#include "plana/records.h"

namespace drawings {

bool hasCutPlane(const drView_s&);                      // a section, or a detail of one
bool isCutFaceShown(const drView_s&, const drPart_s&);  // with its hatch
const char* hatchOfMaterial(int object);                // what "Automatic" means

}  // namespace drawings
