#pragma once

// Who plays whose part when a drawing is made to show other objects. For the library's own sources.

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "corpa/store/store.h"
#include "geometry/plain.h"

namespace drawings {

struct Member_s {  // of what a drawing documents
    int id = 0, type = 0;
    std::string look;
    Vector_c middle;  // in the system of the whole
    bool taken = false;
};
std::string lookOf(const model::store::Record_s*);
// Placed by the points that it was made from: without its solid.
Member_s memberByPoints(const model::store::Store_c&, int id, const geoTransformation_t& system);

// The main objects, which come first, belong together; then those of the same kind and look at the same place, then those that are left,
// nearest first; at last those of the same name: an end plate that has grown is still the end plate.
std::map<int, int> matchMembers(int pattern, std::vector<Member_s> from, int target, std::vector<Member_s> to);

// Each object of the model that a record of a drawing names.
void visitModelObjects(model::store::Record_s&, const std::function<void(int32_t&)>&);

}  // namespace drawings
