#pragma once

// Pour breaks as a drawing shows them: where they go through its concrete, not where the user has drawn them.

#include <vector>

#include "plana/records.h"

namespace drawings {

std::vector<int> jointsThrough(const std::vector<int>& parts);  // between the pours of these

struct JointEdge_s {  // as the view shows it
    Vector_c a, b;
    bool isVisible = true;  // on the side of the concrete that faces us
};
std::vector<JointEdge_s> edgesOfJoint(int joint, const drView_s&);     // in the parts that the view shows. Its system is the current one
bool extentOfJoint(int joint, const drView_s&, geometry::Extrema_c&);  // around the visible ones; false: there are none

}  // namespace drawings
