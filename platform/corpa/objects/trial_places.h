#pragma once

// Rules that look at a building see parts where they don't stand now: where others had brought them from, or as if a ramp lay level.

#include <vector>

#include "corpa/objects/changes.h"
#include "corpa/store/journal.h"

namespace model::objects {

class TrialPlaces_c {  // what was put somewhere is back where it was when this ends
public:
    TrialPlaces_c();
    void Put(int id, const std::vector<Vector_c>& points);  // a part or load
    void Turn(int part, const Vector_c& up);

private:
    const Quiet_c quiet;
    const store::SavePoint_c whole;
};

}  // namespace model::objects
