/*
 * Keeps, under an object's number, a list of segments sorted by sub number, in whichever table was
 * last made current. Insert, find and remove locate their place with behind(), so entries with
 * equal numbers act as a stack: the newest is found and removed first. Without a current table the
 * operations do nothing or answer empty.
 */
#include "view/world/segment_hash.h"

#include <algorithm>
#include <unordered_map>
#include <utility>
#include <vector>

namespace {

struct Piece_s {
    int sub;
    dxksegment_s* segment;
};
using Pieces_t = std::vector<Piece_s>;  // by their numbers; the latest of equal ones comes last

auto behind(Pieces_t& pieces, int sub) { return std::ranges::upper_bound(pieces, sub, {}, &Piece_s::sub); }

}  // namespace

struct wrldSegmentHash_t {
    std::unordered_map<int, Pieces_t> objects;
};

static wrldSegmentHash_t* current = nullptr;

wrldSegmentHash_t* wrld_segment_hash_create() { return new wrldSegmentHash_t; }
void wrld_set_segment_hash(wrldSegmentHash_t* table) { current = table; }

int wrld_segment_hash_insert(int object, int sub, dxksegment_s* segment) {
    if (!current) return 0;
    Pieces_t& pieces = current->objects[object];
    pieces.insert(behind(pieces, sub), {sub, segment});
    return 1;
}

// With subs 0, 3, 3, 5 a search for 3 ends before the 5, and the entry in front of it is the later
// 3. A search for 4 ends at the same place, but 3 is not 4, so the answer is null. The test
// against begin() must come first, or end[-1] would lie outside the list.
dxksegment_s* wrld_segment_hash_find(int object, int sub) {
    if (!current) return nullptr;
    const auto found = current->objects.find(object);
    if (found == current->objects.end()) return nullptr;
    const auto end = behind(found->second, sub);
    return end != found->second.begin() && end[-1].sub == sub ? end[-1].segment : nullptr;
}

void wrld_segment_hash_remove(int object, int sub) {
    if (!wrld_segment_hash_find(object, sub)) return;
    const auto found = current->objects.find(object);
    found->second.erase(behind(found->second, sub) - 1);
    if (found->second.empty()) current->objects.erase(found);
}

std::vector<int> wrld_segment_hash_pieces(int object) {
    std::vector<int> pieces;
    if (!current) return pieces;
    if (const auto found = current->objects.find(object); found != current->objects.end())
        for (const Piece_s& piece : found->second)
            if (piece.sub && (pieces.empty() || pieces.back() != piece.sub)) pieces.push_back(piece.sub);
    return pieces;
}

void wrld_segment_hash_clear() {
    if (current) current->objects.clear();
}

// Resets current before the table is gone, so later calls find no table instead of a freed one.
void wrld_segment_hash_destroy() { delete std::exchange(current, nullptr); }
