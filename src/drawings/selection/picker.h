#pragma once

// What lies at a point or in a rectangle of the drawing window, in the coordinates of the sheet.

#include <optional>
#include <set>
#include <span>

#include "geometry/plain.h"
#include "plana/selection.h"
#include "view/selection/hit_lists.h"

struct grseCandidate_s : drSelected_s {  // sub: the picked piece, a leader line or a handle; of a view the identifier
    double distance = 0;                 // from the point, in world units
    int priority = 0;                    // the rank of what was hit
};
struct grseIsBetter_s {
    bool operator()(const grseCandidate_s&, const grseCandidate_s&) const;  // higher ranks first, then the nearest, then older objects
};
using grseCandidates_t = std::set<grseCandidate_s, grseIsBetter_s>;  // the best one first

enum grseAreaPickMode_e { GRSE_PICK_ONLY_INSIDE = 0, GRSE_PICK_PARTIAL_PICK = 1 };

class grsePicker_c {  // for one pick. No types: everything that is drawn
public:
    void RunPointPick(const Vector_c& point, std::span<const int> types, const char* window, double tolerance);
    void RunAreaPick(const Vector_c& first, const Vector_c& second, std::span<const int> types, const char* window, grseAreaPickMode_e);
    const grseCandidates_t& GetCandidates() const { return candidates; }

private:
    enum Take_e { TAKE_PLUGINS = 1, TAKE_OBJECTS = 2, TAKE_PIECES = 4 };
    void CollectHits(int take, bool onlyInside);

    double DistanceOf(const seltKitPick_t&) const;

    std::optional<Vector_c> pointer;  // of a pick at a point
    double halfOfHandle = 0;          // in world units: on the screen a handle has always the same size
    grseCandidates_t candidates;
};
