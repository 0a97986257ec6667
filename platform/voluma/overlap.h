#pragma once

// What two solids have in common. Global whatever the current system, so that workers may ask.

#include <vector>

#include "voluma/queries.h"

namespace solids {

struct Overlap_s {
    int relation = SolidsApart;  // or one of SolidsOverlap, FirstInside, SecondInside: whether they touch isn't told
    struct Piece_s {
        geometry::Extrema_c box;
        double volume = 0, width = 0;  // the least between two parallel planes, one of them on a face
    };
    std::vector<Piece_s> pieces;  // the largest first
};
bool FindOverlap(const Solid_t&, const Solid_t&, Overlap_s&);  // false when that can't be computed

int TestOverlap(const Solid_t&, const Solid_t&);              // as TestSolids, but those that only touch are apart: that is quicker
int TestOverlap(const Solid_t&, const Solid_t&, Overlap_s&);  // the same. Without pieces: what they have in common had not to be measured

bool FaceEachOther(const Solid_t&, const Solid_t&);  // of two that touch: false where they do so only along an edge or at a corner

double SurfaceDistance(const Solid_t&, const Solid_t&);  // also where one lies inside the other; negative: one of them is no solid
double DistanceWithin(double reach, const Solid_t&, const Solid_t&);  // as Distance; of those farther apart no more than `reach` is told

}  // namespace solids
