#pragma once

// Which reinforcement lies in which pour: steel is ordered for each of them.

#include <string>
#include <vector>

#include "armora/bars.h"
#include "corpa/records/rebar.h"

namespace model::inquire {

// The pour in which a bar has its middle. While pours are off it is the phase in which its part is to be cast. Precast: none.
std::string PourOfBar(const db_rebar_s& group, const reinforcement::Bar_s&);

struct PourShare_s {
    std::string pour;
    double share = 1;  // of the steel
    double length = 0, width = 0;
};
std::vector<PourShare_s> SharesOfMesh(const db_rebar_s& mesh);  // what pour breaks make of it; one at least

}  // namespace model::inquire
