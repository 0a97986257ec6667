/*
 * Finds the straight beams between which a bent plate lies, one at most for each of its two long
 * edges. The longest leg stands for the whole plate: its middle is moved out to both edges, and
 * the model is searched there. BarsWhereItLies tries the same part as a hoop if no edge has a
 * beam.
 */
#include "corpa/members/folded_plates.h"

#include <algorithm>
#include <cmath>

#include "corpa/members/axes.h"
#include "corpa/members/cages.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"

using geometry::Distance, geometry::Dot;

namespace model::objects {

std::vector<std::pair<int, Vector_c>> BarsAtEdges(int plate) {
    constexpr double root = 3, touching = 1, square = 0.01, askew = 0.7;  // a weld bridges the first
    constexpr int foldedProfile = 52;
    const db_part_s* const part = read<db_part_s>(plate);
    const int type = TypeOfProfile(plate);
    const Bar_c bar(part && isPolybeam(*part) && (type == FlatProfile || type == foldedProfile) ? plate : 0);
    if (!bar) return {};
    const PartAxes_s& axes = bar.Chord();
    const Vector_c across = axes.height > axes.width ? axes.frame.y : axes.frame.z;
    const std::vector<Vector_c> line = bar.Line();
    Vector_c middle;
    double longest = 0;
    for (size_t i = 1; i < line.size(); ++i) {
        const double length = Distance(line[i - 1], line[i]);
        if (std::abs(Dot(line[i] - line[i - 1], across)) > square * length) return {};  // it is bent over its edges
        // Of legs of equal length the first one stays.
        if (length <= longest) continue;
        longest = length;
        middle = (line[i - 1] + line[i]) / 2;
    }
    std::vector<std::pair<int, Vector_c>> found;
    for (const Vector_c& outwards : {across, -across}) {
        const Vector_c edge = middle + outwards * (std::max(axes.height, axes.width) / 2);
        geometry::Extrema_c around;
        around.Add(edge);
        around.Grow(root);
        for (const int id : Model_i::Get()->ObjectsInBox(around)) {
            PartAxes_s beam;
            // The beam has to run along the edge rather than away from it: more than about 45
            // degrees off the outward direction.
            if (id == plate || !IsBarAt(id, edge, beam) || std::abs(Dot(beam.frame.x, outwards)) > askew) continue;
            // The point 3 beyond the edge must lie at least 1 deep in the beam. A gap of 2 just
            // passes, and one of 3 does not.
            if (isPolybeam(*read<db_part_s>(id)) || Outside(edge + outwards * root, beam) > -touching) continue;
            found.emplace_back(id, edge);
            break;
        }
    }
    return found;
}

std::vector<std::pair<int, Vector_c>> BarsWhereItLies(int plate) {
    std::vector<std::pair<int, Vector_c>> bars = BarsAtEdges(plate);
    return bars.empty() ? BarsAtHoop(plate) : bars;
}

}  // namespace model::objects
