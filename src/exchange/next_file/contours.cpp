/*
 * Joins two independent changes to one outlined part, where the earlier part here and the one from
 * the file each differ from a state the sender may have had. wayFrom tells a mere move from a new
 * shape by shifting the contour back, and hasStayedAlong checks that the other side left the moved
 * axes alone. joinContours tries the states in the order given, changes the file's part in the
 * model at the first that fits, and returns that state with our ends and contour in it.
 */
#include "exchange/next_file/contours.h"

#include <algorithm>
#include <array>
#include <memory>
#include <optional>
#include <vector>

#include "base/model_library.h"
#include "corpa/objects/co_part.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "exchange/next_file/lines.h"
#include "exchange/next_file/words.h"
#include "geometry/vector_math.h"

namespace next_file {

using model::store::Db;

namespace {

db_part_s movedBy(const Vector_c& way, db_part_s part) {
    for (db_corner_s& corner : part.contour) corner.p = corner.p + way;
    return part;
}

// How far it has moved since. None: it has another shape, too
std::optional<Vector_c> wayFrom(const Words_t& state, const db_part_s& part, const Words_t& now) {
    const Vector_c way = endsFrom(now)[0] - endsFrom(state)[0];
    return contourWord(movedBy(way * -1, part)) == state[Contour] ? std::optional(way) : std::nullopt;
}

// Compares both ends only on the axes of the move: for a way of (0, 0, 200) just the two z words
// must be equal. A zero way gives false, as there is nothing to carry over.
bool hasStayedAlong(const Vector_c& way, const Words_t& now, const Words_t& state) {
    const std::array by{way.x, way.y, way.z};
    for (size_t i = 0; i < 3; ++i)
        if (by[i] != 0 && (now[Ends + i] != state[Ends + i] || now[Ends + 3 + i] != state[Ends + 3 + i])) return false;
    return by != std::array<double, 3>{};
}

}  // namespace

std::optional<Words_t> joinContours(int part, int earlier, const std::vector<Words_t>& states) {
    const db_part_s ours = *Db().Get<db_part_s>(earlier), his = *Db().Get<db_part_s>(part);
    if (ours.contour.size() < 3 || his.contour.size() < 3) return std::nullopt;
    const Words_t mine = wordsOf(earlier), next = wordsOf(part);
    // The file still has a contour its sender knew, so he has neither moved nor reshaped it.
    if (std::ranges::any_of(states, [&next](const Words_t& state) { return state[Contour] == next[Contour]; })) return std::nullopt;
    for (const Words_t& state : states) {
        const std::optional<Vector_c> myWay = wayFrom(state, ours, mine), hisWay = wayFrom(state, his, next);
        if (myWay && hasStayedAlong(*myWay, next, state)) {
            if (!models().MoveObjects({part}, *myWay)) return std::nullopt;
        } else if (hisWay && !myWay && hasStayedAlong(*hisWay, mine, state)) {
            const std::unique_ptr<coPart_c> joined = openPart(part);
            if (!joined) return std::nullopt;
            joined->Record().contour = movedBy(*hisWay, ours).contour;
            if (!joined->Modify()) return std::nullopt;
        } else {
            continue;
        }
        // Read again after the change, since the cuts may differ now; ours count as known only if
        // they came out equal.
        const Words_t both = wordsOf(part);
        Words_t known = state;
        std::copy(mine.begin() + Ends, mine.begin() + End, known.begin() + Ends);
        known[Contour] = mine[Contour];
        if (both[Cuts] == mine[Cuts]) known[Cuts] = mine[Cuts];
        return known;
    }
    return std::nullopt;
}

}  // namespace next_file
