#pragma once

// Load groups, surface patterns, colours, previews of shapes.

#include <functional>
#include <string>
#include <vector>

#include "corpa/model/settings.h"
#include "corpa/records/object.h"
#include "geometry/plain.h"

namespace model {

class ObjectExtras_i {
public:
    int GetLoadGroup(int load);
    Ids_t GetLoadsOfGroup(int group);
    int FindLoadGroup(const std::string& name);
    int GetWindLoadGroup(int type, int direction);  // 0: the model has none yet

    std::vector<geometry::PolymeshData_s> PreviewShape(int kind, const std::vector<Vector_c>& points, const Vector_c& direction);
    geometry::PolymeshData_s FinalShape(int kind, const geometry::PolymeshData_s&);
};

}  // namespace model
