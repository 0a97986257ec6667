#pragma once

// Where marks stand. For the sources of this folder.

#include <functional>
#include <optional>
#include <vector>

#include "plana/making/making.h"
#include "plana/making/plan_room.h"
#include "plana/making/room.h"
#include "plana/presentation.h"
#include "plana/records.h"

namespace drawings {

// In a plan, marks that have no room across a part that runs upwards are written along it. What the user turns stays.
constexpr const char* turnedWithPart = "__turned with part";

struct InPlan_s {  // a mark, or a text that points to something
    const drView_s& view;
    const drMark_s* mark;  // null: something else
    Vector_c tip;          // on paper, as all of it
    Rect_s shape;
    std::optional<Rect_s> turned;  // its shape when it is written upwards, where it may be
    double width, leader, margin;
    Vector_c at{};  // where it stands so far
};

struct PlanPlace_s {
    std::optional<Vector_c> at;
    bool isBeside = false, isTurned = false;
};

// taken.cpp
Rect_s rectOf(const geometry::Extrema_c&);
Rect_s inside(const drView_s&);  // marks stand in the frame or near it
void eachPiece(int id, const std::function<void(const grprPrimitive_c&)>& take);

// obstacles.cpp
Obstacles_s obstaclesIn(const drView_s&, int except, Taken_s&);

// places_in_plans.cpp
bool isTurnedWithPart(const drMark_s&);
PlanPlace_s placeInPlan(const InPlan_s& own, const PlanRoom_c&, const std::vector<Rect_s>& texts, Allowed_s);

// settling.cpp
void settle(const std::vector<int>& marks, const drView_s&);

}  // namespace drawings
