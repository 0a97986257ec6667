#pragma once

// What a user has cut out of a part belongs to the edges through which it is cut. Where one of them moves, a notch goes along; a cut from
// edge to edge goes on to there, on its own slope; an opening stays, unless the part around it moves or it lies beside the end, or the edge
// of a plate, that does. A cut through several legs of a bent part of which only some have changed is divided between them.

#include <optional>
#include <vector>

#include "corpa/objects/cut_depths.h"

namespace model::objects {

// False: the legs of one ask for different places, and it can't be divided, so it stays.
bool FollowEdges(const Ids_t& cutters, const std::vector<Piece_s>& before, const std::vector<Piece_s>& now);

// Those beside an edge of a steel plate keep their distance from it. None: they lie between edges of which only some have moved.
std::optional<Vector_c> WayOfHoles(const std::vector<Vector_c>& holes, const Piece_s& before, const Piece_s& now);

Vector_c WayOfPlane(const db_cut_s&, const Piece_s& before, const Piece_s& now);  // that cuts off a corner or an edge of a plate

enum class Cut_e { Nothing, Opening, Notch, Through };                   // from edge to edge
std::vector<Cut_e> WhatItCuts(int cutter, const std::vector<Piece_s>&);  // of each piece

struct Reached_s {
    bool low = false, high = false;
};
Reached_s EndsReachedBy(int cutter, const std::vector<Piece_s>&, const Vector_c& along);

// Through which it came, though their faces may lie elsewhere now. None: it isn't flat, or lies beside all of them
std::vector<size_t> PiecesCutBy(int cutter, const std::vector<Piece_s>& before, const std::vector<Piece_s>& now);

}  // namespace model::objects
