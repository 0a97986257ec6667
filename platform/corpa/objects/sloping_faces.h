#pragma once

// Line cuts, edge chamfers and slanting cut-outs give concrete faces that its box doesn't know. Bars drawn on such a face, or up to it,
// stay there when the concrete gets another size.

#include <map>
#include <vector>

#include "corpa/objects/part_shapes.h"
#include "corpa/records/part.h"

namespace model::objects {

struct SlopingFace_s {
    Vector_c on, normal;
    Vector_c way{};     // in the face, from `on`
    double length = 0;  // it ends there; 0: it goes through the whole part

    double Beside(const Vector_c& p) const { return geometry::Dot(p - on, normal); }
    bool operator==(const SlopingFace_s&) const = default;
};
struct SlopeChange_s {
    SlopingFace_s before, now;
};

std::map<int, SlopingFace_s> LineCutsOf(int part);  // by cut
// Of an edge chamfer, that follows a change of its part. None: it is round, or cuts nothing
std::vector<SlopeChange_s> ChamferChange(const db_chamfer_s& before, int chamfer, const Change_s& part);
std::vector<SlopeChange_s> SlantingEdges(const Change_s& opening, const Shape_s& part);  // those that don't run along the part's axes

// From `at` to `to` by its box: where it lay on such a face, it goes on to that, along the bar that ends there (`leg`, may be null), else
// along the axis of the part which the face crosses most squarely.
Vector_c KeepOnSlopes(const std::vector<SlopeChange_s>&, const Change_s& part, const Vector_c& at, Vector_c to, const Vector_c& leg);

}  // namespace model::objects
