#pragma once

// For the library's own sources.

#include <map>
#include <vector>

#include "plana/records/view.h"

namespace drawings {

// What the large views of bases tell of things that stay, such as the level of a slab, stands beside the base after this has moved.
class BesideBases_c {
public:
    BesideBases_c();      // before an update
    void Follow() const;  // after all that goes along by itself

private:
    struct Base_s {
        drView_s view;
        std::map<int, Vector_c> places;  // of texts and shapes
    };
    std::vector<Base_s> before;
};

}  // namespace drawings
