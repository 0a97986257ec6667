#include "view/world/segment_hash.h"

#include <climits>
#include <map>
#include <utility>
#include <vector>

struct wrldSegmentHash_t {
    std::map<std::pair<int, int>, std::vector<dxksegment_s*>> segments;
};

static wrldSegmentHash_t* current = nullptr;

wrldSegmentHash_t* wrld_segment_hash_create() { return new wrldSegmentHash_t; }
void wrld_set_segment_hash(wrldSegmentHash_t* table) { current = table; }

int wrld_segment_hash_insert(int object, int sub, dxksegment_s* segment) {
    if (!current) return 0;
    current->segments[{object, sub}].push_back(segment);
    return 1;
}

dxksegment_s* wrld_segment_hash_find(int object, int sub) {
    if (!current) return nullptr;
    const auto found = current->segments.find({object, sub});
    return found == current->segments.end() ? nullptr : found->second.back();
}

void wrld_segment_hash_remove(int object, int sub) {
    if (!current) return;
    const auto found = current->segments.find({object, sub});
    if (found == current->segments.end()) return;
    found->second.pop_back();
    if (found->second.empty()) current->segments.erase(found);
}

std::vector<int> wrld_segment_hash_pieces(int object) {
    std::vector<int> pieces;
    if (!current) return pieces;
    for (auto at = current->segments.lower_bound({object, INT_MIN}); at != current->segments.end() && at->first.first == object; ++at)
        if (at->first.second) pieces.push_back(at->first.second);
    return pieces;
}

void wrld_segment_hash_clear() {
    if (current) current->segments.clear();
}

void wrld_segment_hash_destroy() { delete std::exchange(current, nullptr); }
