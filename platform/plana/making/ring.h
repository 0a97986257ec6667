#pragma once

// Equal parts that stand round a tube, as the treads of a spiral stair: each has its own angle, and the rest is the same.
// For the library's own sources.

#include <optional>
#include <vector>

#include "plana/records.h"

namespace drawings {

bool isRoundBar(int part);  // or a tube: it is set by its middle
// `parts`: the tube first. Each ring in order along it; a bracket that stands askew may be one by itself. Parts that only stand square to
// one another and to the tube's own sides are none.
std::vector<std::vector<int>> ringsOf(const std::vector<int>& parts);

// Seen from the end of the tube: as far out as the middle of the part, from the tube's axis in the direction in which its sides run.
constexpr int SPOKE = 915;  // one more word of features.h
std::optional<Vector_c> spokeAt(int part, const drView_s&);
// Seen from the end of a tube: foot and tip of a plate that runs along it, but a little askew, where one plane square to the tube cuts its
// outer face. Their line tells the angle at which it stands.
constexpr int TRACE_FOOT = 917, TRACE_TIP = 918;  // two more of these words
std::optional<Vector_c> traceAt(int plate, int word, const drView_s&);
// In which a plate of any outline runs outwards, where the view of a tube shows it flat. None: it is something else.
std::optional<Vector_c> wayOfSpoke(int part, const drView_s&);

}  // namespace drawings
