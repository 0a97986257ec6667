#pragma once

// Distances of components: what keeps a member at its place beside the parts that the component joins, whatever their profiles are.
// A handle is a point by which a member can be stretched: an end, a corner. Sub-object 0 means the member as a whole.

#include <map>
#include <string>

#include "corpa/records/component.h"

namespace model {

// Why a member can't be bound; the codes of the messages about it.
enum BindingFailure_e {
    BOUND_IN_DIRECTION = 1,
    BOUND_IN_ALL_DIRECTIONS = 2,
    NOT_PARALLEL = 3,
    NO_BINDING = 7,
    INPUT_PART = 9,
    BOUND_ALREADY = 10,
    BOUND_TO_ITSELF = 11,
};

// A new distance from a member to the nearest face of a part, or to a plane. Its identifier, or minus a failure.
int BindToObject(int component, int object, int sub, int target);

// Members that have no distance yet get some to the faces of the input parts, hidden ones; how many were made. member 0: all.
int BindToInputs(int component, int member = 0);

// Instances join parts that lie another way round: a distance from a part then counts from the side that looks where the definition's did.
void TurnToSides(int distance);

// Moves what is bound to where its distances say, and measures those that only measure.
// `refused`: takes members that can't be made as their distances say, each with the reason.
void ApplyDistances(int component, std::map<int, std::string>* refused = nullptr);
std::string WhyNoPart(const db_distance_s&);                // can be made with its value
bool MeasureDistance(const db_distance_s&, double& value);  // false: it has no plane, or lost it

}  // namespace model
