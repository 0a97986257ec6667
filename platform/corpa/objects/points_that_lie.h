#pragma once

// What lies on planes and lines, and moves with them: ends and corners of parts and loads, picked points of components.

#include <functional>
#include <unordered_set>
#include <vector>

#include "corpa/records/object.h"

namespace model::objects {

std::vector<Vector_c> PointsThatLie(int id);  // none of other objects
// What moves for it to be moved: itself, or the component that has made it at picked points. 0: its connection goes where its parts go.
int BearerOf(int id);

// `moving`: points and parts that move by themselves.
// Free parts keep their shape: these take along what belongs to them, cuts, bars, bolts that hold nothing else.
bool CanMoveWhole(int id, const std::unordered_set<int>& moving);
void DragPoints(int id, const std::function<Vector_c(const Vector_c&)>& placeOf, const std::unordered_set<int>& moving);

}  // namespace model::objects
