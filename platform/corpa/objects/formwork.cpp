#include "corpa/objects/formwork.h"

#include <cmath>
#include <map>
#include <set>

#include "corpa/objects/access.h"
#include "corpa/objects/place.h"

namespace model::objects {

void SetOutFormwork(const std::vector<Reach_s>& all, BayShift_c& shift) {
    std::map<std::pair<int, size_t>, std::set<long>> rows;  // by kind and bay: where they stand
    for (const Reach_s& one : all) {
        const db_part_s* const part = typeOf(one.id) == DB_PART ? read<db_part_s>(one.id) : nullptr;
        if (part && isConcretePart(*part) && one.high - one.low < PointTolerance && shift.IsBetween(one.low))
            rows[{part->kind, shift.BayOf(one.low)}].insert(std::lround(one.low * 10));
    }
    // Beams and planks side by side stay as far from each other, so that what lies between them is alike.
    for (const auto& [where, places] : rows)
        if (places.size() == 1) shift.SetOut(double(*places.begin()) / 10);
}

}  // namespace model::objects
