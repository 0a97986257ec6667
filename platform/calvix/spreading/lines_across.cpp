/*
 * Cuts a line load into 200 to 1000 pieces and looks for what takes each, for lines that
 * AddToBarsAlong couldn't place. A piece that hits a bar goes to it, but a bar that is crossed
 * keeps just the nearest piece. The others wait in loose until the next hit is known, and settle
 * then hands them out. Forces on bars are gathered in tenths and become loads at the end.
 */
#include "calvix/spreading/spreader.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>
#include <vector>

#include "corpa/records/load.h"
#include "geometry/segments.h"
#include "geometry/vector_math.h"

// Line loads that cross the bars, piece by piece.

using geometry::Distance;
using geometry::Dot;

namespace analysis::spreading {

// Between two beams side by side a floor spans squarely, also where a line crosses them askew.
std::pair<Hit_s, Hit_s> Spreader_c::SquarelyTo(const Vector_c& p, Hit_s one, Hit_s other) const {
    if (one.bar < 0 || other.bar < 0) return {one, other};
    const Bar_s &first = frame.bars[static_cast<size_t>(one.bar)], &second = frame.bars[static_cast<size_t>(other.bar)];
    const double onFirst = geometry::PlaceOnSegment(p, first.a, first.b), onSecond = geometry::PlaceOnSegment(p, second.a, second.b);
    const auto isWithin = [](double place) { return place > 0 && place < 1; };
    // Both feet must lie strictly inside their bars; else the places found on the line stay.
    if (runsAlong(first, geometry::Normalised(second.b - second.a)) && isWithin(onFirst) && isWithin(onSecond)) {
        one.place = onFirst;
        other.place = onSecond;
    }
    return {one, other};
}

// What a line crosses takes it in one place. Beside that the line lies on the floor, though it may still be within reach.
void Spreader_c::KeepCrossings(std::vector<Hit_s>& hits, const Vector_c& along) const {
    for (auto first = hits.begin(); first != hits.end();) {
        const auto end = std::find_if(first, hits.end(), [&](const Hit_s& hit) { return hit.bar != first->bar; });
        const Bar_s* const bar = first->bar < 0 ? nullptr : &frame.bars[static_cast<size_t>(first->bar)];
        // From about 26 degrees on, a bar counts as crossed. If pieces 10 to 14 hit it at
        // distances 40, 20, 5, 20 and 40, piece 12 stays and the others become loose. Bent bars
        // and those at a flatter angle keep their pieces.
        const bool isCrossed = bar && !bar->IsBent() && std::abs(Dot(geometry::Normalised(bar->b - bar->a), along)) < 0.9;
        const auto crossing = std::min_element(first, end, [](const Hit_s& a, const Hit_s& b) { return a.distance < b.distance; });
        for (; first != end; ++first)
            if (isCrossed && first != crossing) *first = {};
    }
}

void Spreader_c::AddInPieces(const Line_s& line) {
    const db_load_s& load = line.load;
    Tenths_s tenths;
    const int pieces = std::clamp(static_cast<int>(line.Length() / 100), 200, 1000);
    const auto add = [&](const Hit_s& hit, const Vector_c& force) {
        if (hit.bar == ground) return TakeIntoGround(hit, force, load);
        const Bar_s& bar = frame.bars[static_cast<size_t>(hit.bar)];
        // The length of bar that one piece covers: half a piece at 60 degrees, nothing at a square
        // crossing. Half of it is passed on, as a part of the bar's length.
        const double onBar = std::abs(Dot(geometry::Normalised(bar.b - bar.a), line.along)) * line.Length() / pieces;
        tenths.Add(hit, force, onBar / 2 / bar.Length());
    };
    struct Piece_s {
        Vector_c at, force;
    };
    std::vector<Piece_s> all, loose;  // over no part: the line rests on the parts before and behind, by the law of the lever
    Hit_s last;
    Vector_c lastAt;
    db_load_s along = load;
    // FloorAt keeps floors by load id and primary axis and clears them when either changes, so
    // this copy gets floors made for the direction of the line.
    along.primaryAxis = line.along;
    std::optional<Panel_s> around;
    const auto sharesAtAnEnd = [&](const Vector_c& at) {  // of what lies there, or of the bars on both sides; beyond them: none
        if (const Floor_s* floor = FloorAt(along, line.Way(), at)) return SharesOn(*floor, at);
        if (CarrierOf(load)) return Shares_t();
        if (!around) around = PanelAt(load, line.a, line.Way(), line.along, every);
        return SharesAt(*around, load, at, true);
    };
    const auto settle = [&](const Hit_s& next, const Vector_c& nextAt) {
        for (const auto& [at, force] : std::exchange(loose, {})) {
            // The bar before, then the next one, may still take the piece whole; it is shared out
            // only if neither does.
            const Hit_s before = PieceAt(at, force, last), over = before.bar < 0 ? PieceAt(at, force, next) : before;
            if (over.bar >= 0) {
                add(over, force);
                continue;
            }
            if (const Shares_t shares = last.bar < 0 || next.bar < 0 ? sharesAtAnEnd(at) : Shares_t(); !shares.empty()) {
                for (const auto& [hit, share] : shares) add(hit, force * share);
                continue;
            }
            // With hits at 1000 and 5000, a piece at 2000 gives a quarter to the next and three
            // quarters to the last. At an end of the line there is one hit, which takes it whole.
            const double share = last.bar < 0 ? 1 : next.bar < 0 ? 0 : Distance(lastAt, at) / Distance(lastAt, nextAt);
            const auto [one, other] = SquarelyTo(at, last, next);
            if (next.bar >= 0) add(other, force * share);
            if (last.bar >= 0) add(one, force * (1 - share));
        }
    };
    const auto crossingOf = [&](const Hit_s& hit, const Vector_c& at) {  // the middle of the piece may lie beside it
        const Bar_s& bar = frame.bars[static_cast<size_t>(hit.bar)];
        if (bar.IsBent() || std::abs(Dot(geometry::Normalised(bar.b - bar.a), line.along)) > 0.9) return at;
        return line.a + line.along * Dot(bar.At(hit.place) - line.a, line.along);
    };
    std::vector<Hit_s> hits;
    for (int i = 0; i < pieces; ++i) {
        const Vector_c p = line.a + (line.b - line.a) * ((i + 0.5) / pieces);
        all.push_back({p, line.ForceAt(p) * (line.Length() / pieces)});
        hits.push_back(BarUnder(all.back().force, p, &load));
    }
    // Works on runs of hits on the same bar, so it needs those of the whole line before any piece
    // is given out.
    KeepCrossings(hits, line.along);
    for (size_t i = 0; i < all.size(); ++i) {
        if (hits[i].bar < 0) {
            loose.push_back(all[i]);
            continue;
        }
        const Vector_c at = crossingOf(hits[i], all[i].at);
        // Must come before last and lastAt move on, for the loose pieces lie between these and the
        // new hit.
        settle(hits[i], at);
        add(hits[i], all[i].force);
        last = hits[i];
        lastAt = at;
    }
    if (last.bar >= 0) {
        // What is still loose lies behind the last hit. The empty next one marks the end of the
        // line.
        settle({}, {});
    } else {
        std::vector<Vector_c> places;
        for (const Piece_s& piece : all) places.push_back(piece.at);
        const std::vector<Shares_t> takers = SharesBetween(line, places);
        for (size_t i = 0; i < takers.size(); ++i)
            for (const auto& [hit, share] : takers[i]) add(hit, all[i].force * share);
    }
    if (tenths.forces.empty()) return Miss(&load);
    AddTenths(tenths, &load);
}

}  // namespace analysis::spreading
