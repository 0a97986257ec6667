#pragma once

// Which reinforcement lies in which pour: steel is ordered for each of them.

#include <string>
#include <vector>

#include "armora/bars.h"
#include "corpa/records/rebar.h"

namespace model::inquire {

// The first pour that a bar stands in, also as a starter in the concrete below its part: it has to be there before that is cast. A lower
// lift is cast before the next one, and what stands side by side in the order of its numbers. While pours are off it is the phase in which
// the concrete is to be cast. Precast: none.
std::string PourOfBar(const db_rebar_s& group, const reinforcement::Bar_s&);

struct PourShare_s {
    std::string pour;
    double share = 1;  // of the steel
    double length = 0, width = 0;
};
// What pour breaks make of a mesh, where it is larger than a sheet; one share at least.
std::vector<PourShare_s> SharesOfMesh(const db_rebar_s& mesh);

}  // namespace model::inquire
