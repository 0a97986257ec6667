#pragma once

// Parts that touch each other, or stand a joint apart, and whether they still do after many of them have moved.

#include <memory>
#include <utility>
#include <vector>

#include "corpa/records/object.h"
#include "geometry/geo_box_index.h"

namespace model::objects {

class Contacts_c {
public:
    Contacts_c();  // as all parts stand now. What connections make goes along with their parts
    // Which have met then, and now stand apart or in each other.
    std::vector<std::pair<int, int>> Parted() const;
    Ids_t CurvedAnew() const;  // with another radius

private:
    struct Body_s {
        int id = 0;
        geometry::Extrema_c box;
        std::vector<Vector_c> points;
        double radius = 0;
    };
    std::vector<Body_s> bodies;
    std::unique_ptr<geoBoxIndex_c> boxes;
};

void NoteContacts();  // before a grid takes its parts along; the first in an operation counts
bool AreContactsNoted();
struct Parted_s {
    std::vector<std::pair<int, int>> pairs;
    Ids_t curvedAnew;
};
Parted_s TakeParted();  // since then. Forgets what was noted

}  // namespace model::objects
