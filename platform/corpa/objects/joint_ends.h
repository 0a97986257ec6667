#pragma once

#include <vector>

#include "corpa/objects/cut_depths.h"
#include "corpa/records/object.h"

namespace model::objects {

// Joints of concrete that end at others go on ending there when these are moved. Made before the change.
class JointEnds_c {
public:
    explicit JointEnds_c(const Ids_t& moving);  // those among them that are joints
    void Follow() const;

private:
    struct End_s {
        int joint;
        size_t corner;  // 0 or 1: of its line
        int other;      // at which it ends
    };
    std::vector<End_s> ends;
};

// Joints through a part that gets thicker, or lies on the other side of its line now, go on reaching from face to face.
void DeepenJoints(int part, const std::vector<Piece_s>& before, const std::vector<Piece_s>& now);

}  // namespace model::objects
