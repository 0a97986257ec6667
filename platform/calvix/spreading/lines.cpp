/*
 * Turns a line load into loads on bars. AddLine refuses what is too short, splits a roof form into
 * two halves that come back to it, and cuts off the unloaded ends. The moment about the line goes
 * out first, in pieces. The force then goes to bars that run along the line; when these don't
 * cover it just once, their loads are taken back from result and AddInPieces places the force
 * instead.
 */
#include "calvix/spreading/spreader.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>
#include <vector>

#include "corpa/records/load.h"
#include "geometry/vector_math.h"

// Line loads on bars that run along them, and their torsion.

using geometry::Distance;
using geometry::Dot;

namespace analysis::spreading {

namespace {

// Where nobody takes a piece of a line, those do that take the nearest other one. False: there is none
bool fillGaps(std::vector<Shares_t>& takers) {
    // The searches read this copy, so that a gap just filled doesn't count as a taker for the next
    // one. With takers at pieces 0 and 4, piece 1 goes to 0 and pieces 2 and 3 go to 4, as the one
    // ahead wins a tie.
    const std::vector<Shares_t> known = takers;
    const auto isTaken = [](const Shares_t& shares) { return !shares.empty(); };
    if (std::ranges::none_of(known, isTaken)) return false;
    for (auto i = known.begin(); i != known.end(); ++i) {
        const auto next = std::find_if(i, known.end(), isTaken);
        const auto last = std::find_if(std::reverse_iterator(i), known.rend(), isTaken);  // behind it
        const bool isNext = last == known.rend() || (next != known.end() && next - i <= i - last.base() + 1);
        takers[static_cast<size_t>(i - known.begin())] = isNext ? *next : *last;
    }
    return true;
}

}  // namespace

void Spreader_c::AddLine(const db_load_s& load) {
    if (load.points.size() < 2) return Miss(&load);
    constexpr int roof = 1004;
    if (load.form == roof) return AddRoof(load);
    const double length = Distance(load.points[0], load.points[1]);
    if (length - load.distances[0] - load.distances[1] < 1) return Miss(&load);
    const Vector_c along = (load.points[1] - load.points[0]) / length;
    const Line_s line{load, along, load.points[0] + along * load.distances[0], load.points[1] - along * load.distances[1]};
    if (load.moment.x != 0 || load.moment2.x != 0) AddTorsion(line);
    if (!AddToBarsAlong(line)) AddInPieces(line);
}

void Spreader_c::AddRoof(const db_load_s& load) {  // rises to its middle
    const Vector_c along = geometry::Normalised(load.points[1] - load.points[0]);
    // The middle of the loaded stretch, not of the two points: with a length of 10000, 2000 free
    // at the start and none at the end, it lies at 6000.
    const Vector_c middle = (load.points[0] + load.points[1] + along * (load.distances[0] - load.distances[1])) / 2;
    for (const int half : {0, 1}) {
        db_load_s part = load;
        part.form = 1002;
        part.points[1 - half] = middle;
        part.distances[1 - half] = 0;
        if (half) {
            // This half starts at the middle, so its values change places and both halves have the
            // same one where they meet.
            std::swap(part.magnitudes[0], part.magnitudes[1]);
            std::swap(part.moment, part.moment2);
        }
        AddLine(part);
    }
}

void Spreader_c::AddTorsion(const Line_s& line) {  // about itself
    const int pieces = std::clamp(static_cast<int>(line.Length() / 250), 20, 500);
    std::vector<Vector_c> places;
    std::vector<Shares_t> takers;
    for (int i = 0; i < pieces; ++i) {
        places.push_back(line.a + (line.b - line.a) * ((i + 0.5) / pieces));
        const Hit_s hit = BarAt(places.back(), &line.load);
        takers.push_back(hit.bar < 0 ? Shares_t() : Shares_t{{hit, 1}});
    }
    if (!fillGaps(takers)) takers = SharesBetween(line, places);
    for (size_t i = 0; i < takers.size(); ++i) {
        const double moment = std::lerp(line.load.moment.x, line.load.moment2.x, (i + 0.5) / pieces) * line.Length() / pieces;
        for (const auto& [hit, share] : takers[i]) Put(hit, {}, line.along * (moment * share), &line.load);
    }
}

// Which bars on both sides of the line take its pieces. Beyond the ends of the bars, these do at their ends.
std::vector<Shares_t> Spreader_c::SharesBetween(const Line_s& line, const std::vector<Vector_c>& places) {
    std::vector<Shares_t> takers(places.size());
    // An attached load doesn't go to neighbours: the lists stay empty and the callers add nothing
    // from them.
    if (CarrierOf(line.load)) return takers;
    const Panel_s panel = PanelAt(line.load, line.a, line.Way(), line.along, every);
    for (size_t i = 0; i < places.size(); ++i) takers[i] = SharesOf(panel, line.load, places[i], true);
    fillGaps(takers);
    return takers;
}

// Exactly, on bars that run along it. False, and nothing is added, when these don't take all of it, or some of it twice.
bool Spreader_c::AddToBarsAlong(const Line_s& line) {
    const size_t first = result.size();
    std::vector<std::pair<double, double>> covered;  // from and to, along the line
    for (const int i : BarsFor(&line.load)) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        if (!runsAlong(bar, line.along)) continue;
        const Vector_c run = geometry::Normalised(bar.b - bar.a);
        double from = Dot(line.a - bar.a, run) / bar.Length(), to = Dot(line.b - bar.a, run) / bar.Length();
        if (from > to) std::swap(from, to);
        // A line from 4000 to 8000 on a bar from 0 to 6000 gives 0.67 and 1.33, of which 0.67 to 1
        // stays; another bar has to take the rest.
        from = std::clamp(from, 0.0, 1.0);
        to = std::clamp(to, 0.0, 1.0);
        const auto onLine = [&](const Vector_c& p) { return line.a + line.along * Dot(p - line.a, line.along); };
        const Vector_c toLine = onLine(bar.At(from)) - bar.At(from);
        const double aside = std::min(geometry::Length(toLine), geometry::Length(toLine - bar.toMiddle));
        if ((to - from) * bar.Length() < 1 || aside > bar.reach + 200) continue;
        if (BarAt(onLine(bar.At((from + to) / 2)), &line.load, &line.along).bar != i) continue;  // another is nearer
        Load_s& made = Make(LOAD_BAR, i, &line.load);
        made.from = from;
        made.to = to;
        made.force = line.ForceAt(bar.At(from));
        made.forceTo = line.ForceAt(bar.At(to));
        covered.push_back(std::minmax({Dot(bar.At(from) - line.a, line.along), Dot(bar.At(to) - line.a, line.along)}));
    }
    std::ranges::sort(covered);
    double reached = 0, amiss = 0;
    for (const auto& [from, to] : covered) {
        // Gaps and overlaps both count. On a line of 4000, two bars that each cover it whole make
        // 4000 amiss, where less than 4 is allowed. With no bar at all the whole length stays
        // unreached.
        amiss += std::abs(from - reached);
        reached = to;
    }
    if (amiss + std::abs(line.Length() - reached) < 0.001 * line.Length()) return true;
    // Drops just the loads made here; those of AddTorsion lie before first and stay.
    result.resize(first);
    return false;
}

}  // namespace analysis::spreading
