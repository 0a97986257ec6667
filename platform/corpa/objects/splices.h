#pragma once

// Where a splice joins its bars: at those ends of the two that meet. Global coordinates.

#include <optional>
#include <vector>

#include "corpa/objects/co_rebar.h"

namespace model::objects {

struct SpliceEnds_s {
    bool isEndOfFirst = true, isEndOfSecond = false;  // else its start
    bool doMeet = false;                              // false: the bars lie across or run side by side, and can't be spliced
};
SpliceEnds_s EndsOfSplice(int first, int second);
bool CanBeSpliced(int first, int second);  // those ends lie within a lap of each other. Rings have none

// How far each of the spliced bars runs on beyond the joint for it, as attributes of the splice tell.
inline constexpr const char *FirstLap = "__FirstLap", *SecondLap = "__SecondLap";

struct SpliceJoint_s {
    Vector_c position;               // in the middle of all those ends
    std::vector<BarLine_s> sleeves;  // one over each of them, as a coupling has it
};
std::optional<SpliceJoint_s> JointOfSplice(const db_splice_s&);  // nothing when one of the two has no bars

}  // namespace model::objects
