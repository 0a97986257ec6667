#pragma once

#include <optional>

#include "corpa/objects/arcs.h"
#include "plana/records/view.h"
#include "plana/state.h"

namespace drawings {

inline bool isAlongArc(int part) {  // a curved beam, or a polybeam that is drawn through a point on its arc
    const auto* record = model().Get<db_part_s>(part);
    return record && model::objects::RadiusOf(*record) != 0;
}

// Of the face in which the bar has a hole at `near` from the centre: solids follow it by chords.
double radiusOfFace(int part, double near);

// Where the axis of a curved part runs over or under a place, however far away along `free`. Others have their middle everywhere: none
std::optional<Vector_c> axisAt(int part, const drCoordinateSystem_s&, const Vector_c&, double Vector_c::*free);

// Where the plane of a view crosses the line of a curved part. None: it doesn't, or the part is straight
std::optional<Vector_c> cutOfArc(int part, const drCoordinateSystem_s&);

}  // namespace drawings
