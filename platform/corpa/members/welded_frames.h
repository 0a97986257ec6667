#pragma once

// Which frames of tubes the workshop welds as a whole.

#include <array>
#include <unordered_map>

#include "corpa/records/object.h"

namespace model::objects {

// Tubes that touch each other, with all that these touch, and that a lorry can carry as one piece: the workshop welds them.
// What is narrow may be longer, as a ladder with its rungs is; but not where `areEndToEnd`: there the site joins its pieces.
// Where the whole is too large, it parts where that takes the fewest joints.
bool AreOfPortableFrame(int main, const Ids_t& secondaries, bool areEndToEnd = false);

// All that touches these two is of tube, and small enough for a lorry.
bool IsTrestle(int leg, int brace);

// Of a railing, or a ring of rails or angles, that no lorry carries as one: the site joins these two.
bool ComeApart(int one, int other);
bool AreTooLargeTogether(int one, int other);  // whatever else is joined to them
bool IsRailTooLarge(int id);                   // alone
bool IsOfLargeLeaf(int id);   // of a gate, say, that no lorry carries, and that can't be parted: the workshop welds it as one
bool IsOfLargeFrame(int id);  // of tubes, which it has welded so already. A bar that is too long alone counts as ordered like that

// Two tubes that meet end to end in a railing, or at a corner of what a lorry can carry, and not at a ridge, where the site joins two
// frames.
enum EndToEnd_e { NOT_WELDED = 0, WELDED_IN_SHOP, WELDED_ON_SITE };
EndToEnd_e AreWeldedEndToEnd(int one, int other);

struct FramePiece_s {
    int first = 0;  // of its tubes; 0: nothing parts the frame
    bool isWhole = false;
};

// While many tubes are joined, their frames stay parted as they were for the first of them.
class PartedFrames_c {
public:
    PartedFrames_c();
    ~PartedFrames_c();
    PartedFrames_c(const PartedFrames_c&) = delete;
    PartedFrames_c& operator=(const PartedFrames_c&) = delete;

private:
    std::array<std::unordered_map<int, FramePiece_s>, 3> pieces, *outer;  // for each way to load them
};

}  // namespace model::objects
