#pragma once

#include "corpa/model/planes.h"
#include "voluma/solid.h"

namespace model::objects {

// Which face of the solid is the one that was picked. Null: it has none there.
const solids::Face_s* FaceOfPick(const solids::Solid_t&, const FacePolygon_s& picked);

}  // namespace model::objects
