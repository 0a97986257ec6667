#include "calvix/framing/builder.h"

#include <algorithm>
#include <utility>

#include "geometry/vector_math.h"

// Rigid links between axes that pass each other.

using geometry::Distance;

namespace analysis::framing {

void Builder_c::Link(const Crossing_s& crossing) {
    const int a = NodeOn(frame.bars[static_cast<size_t>(crossing.bar[0])], crossing.place[0]);
    const int b = NodeOn(frame.bars[static_cast<size_t>(crossing.bar[1])], crossing.place[1]);
    if (Distance(frame.nodes[static_cast<size_t>(a)].at, frame.nodes[static_cast<size_t>(b)].at) < 1) {  // no room for a link
        if (a != b) frame.links.push_back({0, {a, b}, 0});
        if (!crossing.hinges[0] && !crossing.hinges[1]) return;
        const auto isEnd = [](double place) { return place == 0 || place == 1; };  // who runs on would break there
        const bool isAtFirst = isEnd(crossing.place[0]) && (crossing.hinges[0] || !isEnd(crossing.place[1]));
        hinges.insert(isAtFirst ? std::pair(crossing.bar[0], a) : std::pair(crossing.bar[1], b));
        return;
    }
    const bool isRigid = !crossing.hinges[0] && !crossing.hinges[1] && !crossing.slides;
    if (isRigid && !rigidLinks.emplace(std::min(a, b), std::max(a, b)).second) return;  // two beams meet on top of a third
    Link_s& link = frame.links.emplace_back(Link_s{0, {a, b}, 0});
    for (size_t end = 0; end < 2; ++end)
        if (crossing.hinges[end]) link.release[end].code = {0, 0, 0, 0, 1, 1};
    if (!crossing.slides) return;
    const Bar_s& along = frame.bars[static_cast<size_t>(crossing.bar[0])];
    link.localY = geometry::Normalised(along.b - along.a);
    link.release[1].code[1] = 1;
}

// An end counts as such within the depth of the other bar.
int Builder_c::EndOf(const Bar_s& bar, double place, double near) {
    const double from = place * bar.Length(), to = (1 - place) * bar.Length();
    return std::min(from, to) > near ? -1 : from <= to ? 0 : 1;
}

}  // namespace analysis::framing
