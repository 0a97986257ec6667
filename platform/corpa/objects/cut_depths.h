#pragma once

// Openings go through their part, and pockets into it, however thick it gets: cuts follow the faces through which they come.

#include <optional>
#include <vector>

#include "corpa/records/part.h"
#include "geometry/plain.h"

namespace model::objects {

struct Piece_s {  // a body that a straight piece of a part fits into
    std::vector<Vector_c> corners;
    std::vector<Vector_c> normals;  // of its flat faces, each for two that are opposite; those at the ends of a bar first
    bool operator==(const Piece_s&) const = default;
};

// One for each leg of a part; none for items. Its definition points stand, or stood, at `start` and `end`.
std::vector<Piece_s> PiecesOf(const db_part_s&, const Vector_c& start, const Vector_c& end);

// How far the point lies in front of the piece or behind it, seen along `way`. 0: inside. Nothing: it passes it by.
std::optional<double> DistanceAlong(const Vector_c& way, const Vector_c& from, const Piece_s&);

Ids_t CuttersOf(int part);
void Deepen(int cutter, double lowBy, double highBy);  // its ends on its own axis go that way along it
void FollowFaces(const Ids_t& cutters, const std::vector<Piece_s>& before, const std::vector<Piece_s>& now);

}  // namespace model::objects
