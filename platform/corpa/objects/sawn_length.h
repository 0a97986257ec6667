#pragma once

struct db_part_s;

namespace model::objects {

// Of a bent beam while it is still straight, with its ends as the saw leaves them. `withCutParts`: also where a polygon or another part
// cuts all across. 0: it has no body.
double SawnLength(const db_part_s&, bool alongReference, bool withCutParts);

}  // namespace model::objects
