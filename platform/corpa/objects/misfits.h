#pragma once

namespace model::objects {

// What a connection has made may fit none of its parts, above all with values that the user has chosen.
const char* MisfitOf(int component);              // a warning of the group "joint"; null: all of it fits together
const char* MisfitWithNeighbours(int component);  // likewise: with other connections of its parts
bool HasLostSteel(int component);                 // around its bolts, to an opening or a notch that came later
bool AreNearEdges(int group);                     // holes of these bolts, of the part or of its end
bool LieFlatOnSlopes(int group);                  // these bolts have no bevelled washer, though a flange slopes under them
const char* FaultSincePlaced(int group);          // likewise: what changes of its parts can do to a group that was right

}  // namespace model::objects
