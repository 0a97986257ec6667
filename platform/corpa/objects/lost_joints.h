#pragma once

// A net under all changes of parts, whichever rule has made them: joints that one has cost though nobody has deleted them, bolts that hold
// nothing any more since another connection, or an opening, has cut their part, and anchors that don't fit those any more that are cast.

#include <span>
#include <utility>
#include <vector>

#include "corpa/records/object.h"
#include "corpa/store/journal.h"

namespace model::objects {

void WatchBolts();  // connections whose bolts have lost their part warn, until that is mended

void NoteLostJoints(std::span<const store::Change_s>);  // of a commit
bool HaveLostJoint(int a, int b);                       // these two
bool HasLostJoints();
struct LostJoints_s {
    std::vector<std::pair<int, int>> pairs;  // were joined, and are no longer
    std::vector<Ids_t> ofBolts;              // the parts of each group that a user has made and that misses one now
    std::vector<Ids_t> leftAlone;            // what hangs together, and hung on a part that was deleted
    Ids_t onPartedAnchors;                   // members: these stand at other distances from each other now
};
LostJoints_s TakeLostJoints();  // since the last time

}  // namespace model::objects
