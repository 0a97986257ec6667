#pragma once

// Reinforcement that is divided into two objects, or put together from two. Everything is global, and only the last one stores something.

#include <optional>
#include <span>
#include <vector>

#include "corpa/records/rebar.h"

namespace model::objects {

struct BarPieces_s {
    db_rebar_s first, second;
};

enum class Joint_e {
    OfConcrete,  // the pieces of a mesh end with cover before it
    OfSteel,     // they touch
    Lapped,      // they touch, and those of a mesh lap by two spaces, as sheets do
};

// By one of the planes through `on`, the first that does it: across the bars, else between those of a group.
std::optional<BarPieces_s> DivideBars(const db_rebar_s&, const Vector_c& on, std::span<const Vector_c> normals, Joint_e);

// Bars that follow each other become one each, rows side by side become one row. Nothing: they don't fit together, and some would be lost.
std::optional<db_rebar_s> JoinBars(const db_rebar_s& one, const db_rebar_s& other);

std::vector<db_rebar_s> SingleBars(db_rebar_s group);  // each of its bars as an object of its own

void PutOnAxis(db_rebar_s&);  // its polygons are the axes of the bars, not the faces before them

// Square to the bars of a row, and along it, however skew they stand to that. None: the row lies along them.
Vector_c SquareToBars(const std::vector<Vector_c>& shape, const Vector_c& row);

// The second piece; 0: no plane through `on` does it. Its ends and splices are those of the bars that it takes.
int DivideStoredBars(int id, const Vector_c& on, std::span<const Vector_c> normals, Joint_e = Joint_e::OfConcrete);

}  // namespace model::objects
