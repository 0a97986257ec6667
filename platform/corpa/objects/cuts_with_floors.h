#pragma once

// A wall on a sloping floor is cut by it: the cut is a copy of that floor. When bays and storeys of a grid get another size it goes on
// having its shape, whatever the ends of the wall do.

#include <utility>
#include <vector>

namespace model::objects {

class CutsWithFloors_c {
public:
    CutsWithFloors_c();  // finds them, before the change
    void Follow() const;

private:
    std::vector<std::pair<int, int>> cuts;  // each with its floor
};

}  // namespace model::objects
