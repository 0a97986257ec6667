#include "calvix/spreading/spreader.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "corpa/records/load.h"
#include "geometry/segments.h"
#include "geometry/vector_math.h"

// Bracing, which lies in the plane of a floor, a roof or a wall and carries none of it.

using geometry::Dot;

namespace analysis::spreading {

bool Spreader_c::IsHinged(const Bar_s& bar) const {
    if (!bar.IsFirst() || !bar.IsLast() || bar.members.empty()) return false;
    for (const size_t end : {0u, 1u}) {
        const int member = end ? bar.members.back() : bar.members.front();
        const auto& code = frame.members[static_cast<size_t>(member)].release[end].code;
        if (code[4] == 0 || code[5] == 0) return false;
    }
    return true;
}

// Whether another brace comes to the same place of a deeper bar that runs on there, from the same side. What comes there squarely,
// beside one that slants, is a purlin, and so is what runs along it, as above a beam of the ceiling.
bool Spreader_c::IsTipOfChevron(const Bar_s& bar, int node, const Vector_c& way, const Vector_c& n) const {
    const auto met = MetAt(node);
    const auto isEnd = [](const Bar_s& other, int at) { return at == other.nodes.front().second || at == other.nodes.back().second; };
    for (const auto& [i, at] : met) {
        const Bar_s& girder = frame.bars[static_cast<size_t>(i)];
        if (girder.reach <= bar.reach || isEnd(girder, at) || !liesIn(girder, n)) continue;
        const Vector_c aside = geometry::Cross(girder.b - girder.a, n), along = geometry::Normalised(girder.b - girder.a);
        const auto slantOf = [&along](const Vector_c& v) { return std::abs(Dot(geometry::Normalised(v), along)); };
        for (const auto& [k, end] : met) {
            const Bar_s& other = frame.bars[static_cast<size_t>(k)];
            const Vector_c its = end == other.nodes.front().second ? other.b - other.a : other.a - other.b;
            if (&other != &bar && other.reach < girder.reach && isEnd(other, end) && liesIn(other, n) && IsHinged(other) &&
                Dot(its, aside) * Dot(way, aside) > 0 && slantOf(way) >= 0.4 * slantOf(its) && !runsAlong(other, geometry::Normalised(way)))
                return true;
        }
    }
    return false;
}

End_e Spreader_c::EndOf(const Bar_s& bar, bool isStart, const db_load_s& load, const Vector_c& n) const {
    const int node = (isStart ? bar.nodes.front() : bar.nodes.back()).second;
    const Vector_c way = isStart ? bar.b - bar.a : bar.a - bar.b;
    double left = 360, right = 360;  // degrees to the next ones
    const auto see = [&](const Vector_c& along) {
        const double angle = std::atan2(Dot(geometry::Cross(way, along), n), Dot(way, along)) * 57.29578;
        double& least = angle > 0 ? left : right;
        least = std::min(least, std::abs(angle));
    };
    for (const auto& [i, at] : MetAround(node, bar.reach, n)) {
        const Bar_s& other = frame.bars[static_cast<size_t>(i)];
        if (other.reach <= bar.reach || !liesIn(other, n) || !Passes(load, other.part)) continue;
        if (runsAlong(other, geometry::Normalised(way))) continue;  // a beam of the ceiling right below it
        if (at != other.nodes.back().second) see(other.b - other.a);
        if (at != other.nodes.front().second) see(other.a - other.b);
    }
    if (left + right < 135) return IN_CORNER;
    if (frame.nodes[static_cast<size_t>(node)].supported && std::min(left, right) < 90) return AT_FOOT;
    return IsTipOfChevron(bar, node, way, n) ? AT_TIP : FREE;
}

// Whether a bar only braces the plane of a load, as floors and sheeting don't rest on wind bracing: it is hinged, and goes from
// corner to corner between deeper bars, or as one of two to the middle of one. Hips and valleys have these on one side only, or others
// that end on them.
bool Spreader_c::IsBraceWithin(const db_load_s& load, const Vector_c& n, const Bar_s& bar) const {
    if (!MayBrace(bar, n)) return false;
    const End_e start = EndOf(bar, true, load, n), end = EndOf(bar, false, load, n);
    return start != FREE && end != FREE && (start != AT_FOOT || end != AT_FOOT);
}

// In a wall also what leans between two posts that are as high as it is, however slender these are. Gables and other roofs go above one
// of them.
void Spreader_c::FindBracesOfWall(Panel_s& panel) const {
    const Vector_c& n = panel.normal;
    if (std::abs(n.z) > 0.7) return;
    const Vector_c aside = geometry::Normalised(geometry::Cross(n, {0, 0, 1})), up = geometry::Cross(aside, n);
    const auto riseOf = [&up](const Bar_s& bar) { return std::abs(Dot(geometry::Normalised(bar.b - bar.a), up)); };
    constexpr double level = 0.15, upright = 0.98;
    std::vector<const Bar_s*> posts;
    for (const int i : panel.bars)
        if (const Bar_s& bar = frame.bars[static_cast<size_t>(i)]; riseOf(bar) > upright) posts.push_back(&bar);
    const auto hasPostsAt = [&](const Vector_c& p) {
        bool isLeft = false, isRight = false;
        for (const Bar_s* post : posts) {
            const auto [foot, head] = std::minmax({Dot(post->a, up), Dot(post->b, up)});
            if (Dot(p, up) < foot || Dot(p, up) > head) continue;
            (Dot(post->a - p, aside) < 0 ? isLeft : isRight) = true;
        }
        return isLeft && isRight;
    };
    for (const int i : panel.bars) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        const double rise = riseOf(bar);
        if (rise > level && rise < upright && MayBrace(bar, n) && hasPostsAt(bar.At(0.1)) && hasPostsAt(bar.At(0.9)))
            panel.leaving.insert(i);
    }
}

// A floor or a roof rests on the bars that it touches, and not on bracing that lies lower between them: hinged, askew to all others,
// with higher ones at both ends and on both sides.
void Spreader_c::FindBracesBelow(Panel_s& panel, const Vector_c& n) const {
    if (std::abs(n.z) < 0.7) return;
    const Vector_c up = n.z > 0 ? n : -n;
    const auto topOf = [&up](const Bar_s& bar) { return heightOfTop(bar, up); };
    const auto liesLower = [&](const Bar_s& bar) {
        constexpr double step = 20, near = 500;
        const Vector_c along = geometry::Normalised(bar.b - bar.a), aside = geometry::Cross(up, along);
        const double top = topOf(bar);
        std::array<bool, 2> atEnds{}, besides{};
        for (const int i : panel.bars) {
            const Bar_s& other = frame.bars[static_cast<size_t>(i)];
            if (panel.leaving.contains(i) || runsAlong(other, along)) continue;
            constexpr double square = 0.985;
            if (topOf(other) > top + step && std::abs(Dot(WayOf(i), aside)) > square) return false;  // a low joist of that beam
            for (const size_t k : {0u, 1u}) {
                const Vector_c &p = k ? bar.b : bar.a, &end = k ? other.b : other.a;
                const Vector_c away = other.At(geometry::PlaceOnSegment(p, other.a, other.b)) - p;
                if (!atEnds[k] && geometry::Length(away - up * Dot(away, up)) < near) atEnds[k] = topOf(other) > top + step;
                const double side = Dot(end - bar.a, aside), place = Dot(end - bar.a, along);
                if (std::abs(side) > near && std::abs(side) < bar.Length() && place > -near && place < bar.Length() + near)
                    besides[side > 0] = true;
            }
        }
        return atEnds[0] && atEnds[1] && besides[0] && besides[1];
    };
    std::vector<std::vector<int>> ways;
    for (const int i : panel.bars) {
        if (panel.leaving.contains(i)) continue;
        const auto same = std::ranges::find_if(
            ways, [&](const auto& known) { return runsAlong(frame.bars[static_cast<size_t>(known.front())], WayOf(i)); });
        (same == ways.end() ? ways.emplace_back() : *same).push_back(i);
    }
    for (const std::vector<int>& parallel : ways)
        if (std::ranges::all_of(parallel, [&](int i) {
                const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
                return MayBrace(bar, n) && liesLower(bar);
            }))
            panel.leaving.insert(parallel.begin(), parallel.end());
}

bool Spreader_c::MayBrace(const Bar_s& bar, const Vector_c& n) const {
    if (!liesIn(bar, n) || !IsHinged(bar)) return false;
    for (size_t k = 1; k + 1 < bar.nodes.size(); ++k)
        for (const auto& [i, at] : MetAt(bar.nodes[k].second))
            if (const Bar_s& other = frame.bars[static_cast<size_t>(i)];
                &other != &bar && (at == other.nodes.front().second || at == other.nodes.back().second))
                return false;
    return true;
}

}  // namespace analysis::spreading
