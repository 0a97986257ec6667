#pragma once

// Plates, bolts, welds and cuts of a component that a user has deleted. Each run makes them again, and then they go once more, until the
// user applies the component's dialog anew.

#include <map>
#include <string>
#include <vector>

#include "corpa/records/object.h"
#include "corpa/store/store.h"
#include "geometry/plain.h"

namespace model::objects {

constexpr const char* deletedNote = "__deleted";  // of a component: a line for each object

// Which of its type an object is among all that the component makes, and where it lies in the component's frame
struct Deleted_s {
    int type = 0, place = 0;
    geometry::Extrema_c box;
};

// While it lives, what goes of the components around these objects is noted. A component of which nothing is left goes along. Within
// another one it does nothing.
class DeletionByUser_c {
public:
    explicit DeletionByUser_c(const Ids_t& ids);
    ~DeletionByUser_c();
    DeletionByUser_c(const DeletionByUser_c&) = delete;
    DeletionByUser_c& operator=(const DeletionByUser_c&) = delete;

private:
    const bool isOutermost;
    std::map<int, std::vector<std::pair<int, Deleted_s>>> made;  // component → its objects
};

bool HasDeletions(int component);
std::string WhichAreDeleted(const store::Object_s& component);  // as text, wherever they lay
void ForgetDeletions(int component);
void MirrorDeletions(int component);

void StandInForDeleted(int component);  // before a run: so that each of the others finds its own place
void DeleteAgain(int component);        // after it
// Where the deleted object lay that this one stands in for; empty: it stands for none
geometry::Extrema_c BoxOfDeleted(int standIn);

}  // namespace model::objects
