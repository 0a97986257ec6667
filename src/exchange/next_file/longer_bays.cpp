// What stands behind a bay or storey that has got longer or shorter has moved with its lines, however far.

#include "exchange/next_file/comparer.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <optional>
#include <ranges>
#include <set>
#include <utility>
#include <vector>

#include "base/model_library.h"
#include "exchange/next_file/bays.h"
#include "exchange/next_file/lines.h"
#include "exchange/next_file/spans.h"
#include "exchange/next_file/words.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"

namespace next_file {

// Gathered in a set, so a part with both a mark and a sent line comes once and the ids ascend.
// LinesAsTold keeps this very order, and its callers turn an index into an id by it.
Ids_t Comparer_c::KnownParts() const {
    std::set<int> known;
    std::ranges::copy(std::views::keys(marks), std::inserter(known, known.end()));
    std::ranges::copy(std::views::keys(sent), std::inserter(known, known.end()));
    return {known.begin(), known.end()};
}

Line_t Comparer_c::LineAsTold(int earlier) const {  // as such a file has it
    const auto mark = marks.find(earlier);
    const auto last = sent.find(earlier);
    // The words of the mark come before those last sent, and the first that sentFrom can read win.
    // If there are none, the part is taken where it stands in the model now.
    for (const Words_t* const words : {mark == marks.end() ? nullptr : &mark->second.words, last == sent.end() ? nullptr : &last->second})
        if (const std::optional<Sent_s> told = words ? sentFrom(*words, earlier) : std::nullopt)
            return hasAxesAlone ? told->ends : Line_t(told->points.begin(), told->points.end());
    return models().GetReferenceLine(earlier);
}

std::vector<Line_t> Comparer_c::LinesAsTold() const {
    std::vector<Line_t> lines;
    std::ranges::transform(KnownParts(), std::back_inserter(lines), std::bind_front(&Comparer_c::LineAsTold, this));
    return lines;
}

std::vector<Line_t> Comparer_c::LinesOfFile() const {
    std::vector<Line_t> lines;
    for (const int part : parts) lines.push_back(hasAxesAlone ? endsOf(part).at : models().GetReferenceLine(part));
    return lines;
}

// By members alone: connections have plates anywhere.
Bays_c Comparer_c::BaysBy(const Bays_c::Assumed_s& assumed) const {
    const auto membersOf = [](const Ids_t& ids, std::vector<Line_t> lines) {
        // A plate's line is emptied, not taken out, so that the lines after it keep the index of
        // their ids.
        for (size_t i = 0; i < ids.size(); ++i)
            if (models().IsPlate(ids[i])) lines[i].clear();
        return lines;
    };
    return {membersOf(KnownParts(), LinesAsTold()), membersOf(parts, LinesOfFile()), assumed};
}

namespace {

// Those that lie in the file as told, once these bays have moved them: their indices
std::vector<size_t> findIn(const std::vector<Line_t>& now, const std::vector<Line_t>& was, const Bays_c& bays) {
    // Both sides are compared as cells of 10, so a moved line must round to the very cells of one
    // in the file. The empty key goes out, or parts without a line would match each other.
    std::set<std::vector<Cell_t>> lines;
    for (const Line_t& line : now) lines.insert(rounded(line, 10));
    lines.erase(std::vector<Cell_t>());
    std::vector<size_t> found;
    for (size_t i = 0; i < was.size(); ++i)
        if (lines.contains(rounded(bays.MovedWithThem(was[i]), 10))) found.push_back(i);
    return found;
}

}  // namespace

void Comparer_c::FollowBays(Bays_c all) {
    bays = std::move(all);
    const Ids_t known = KnownParts();
    const std::vector<Line_t> was = LinesAsTold();
    // Parts that the file has but these bays leave in place are not noted: for those in goneAlong,
    // WithBays offers the moved line alone.
    for (const size_t i : findIn(LinesOfFile(), was, bays))
        if (bays.MovedWithThem(was[i]) != was[i]) goneAlong.insert(known[i]);
}

// Only where most of the last file stands in this one, too: a file may hold a part of a hall, and that is another one beside it.
std::optional<Bays_c> Comparer_c::FindLongerBays() const {
    const std::vector<Line_t> was = LinesAsTold(), now = LinesOfFile();
    Bays_c found;
    std::vector<size_t> most;
    // Each cost gives another guess at the bays, and the one that finds most earlier parts wins.
    // On a tie the lower cost stays, as a later one must find more.
    for (const double costOfBay : {0.05, 0.2, 0.5, 0.8}) {
        const Bays_c some = BaysBy({.costOfBay = costOfBay});
        if (some.Longest() < mostMoved) continue;
        std::vector<size_t> all = findIn(now, was, some);
        if (all.size() <= most.size()) continue;
        most = std::move(all);
        found = some;
    }
    if (most.empty()) return std::nullopt;

    const Ids_t known = KnownParts();
    const auto countMembers = [&known](const std::vector<size_t>& some) {
        return size_t(std::ranges::count_if(some, [&known](size_t i) { return !models().IsPlate(known[i]); }));
    };
    const Bays_c nearly = BaysBy({.longestWay = mostMoved});  // other profiles cut their neighbours elsewhere: these stand still
    // A part of the file where one was deleted speaks for a frame that stands still, though no
    // known part is left there to show it.
    const auto stoodHere = [this, gone = DeletedLines()](int part) {
        return sentAndDeleted.contains(endsIn(wordsOf(part))) || IsOnOneOf(gone, part);
    };
    std::vector<size_t> near = findIn(now, was, nearly);
    const auto isNear = [](const Vector_c& p, const Vector_c& q) { return geometry::Distance(p, q) < mostMoved; };
    std::erase_if(near, [&](size_t i) { return !std::ranges::equal(nearly.MovedWithThem(was[i]), was[i], isNear); });
    const size_t standing = countMembers(near) + size_t(std::ranges::count_if(parts, stoodHere));
    // Bays must explain more members than a frame that stands still: with none standing 1 is
    // enough, with 1 it takes 3, with 10 it takes 12, and in no case fewer than fewestAlike.
    if (countMembers(most) < std::max(fewestAlike, standing + std::min<size_t>(standing + 1, 2))) return std::nullopt;

    // The binary search needs parts in ascending order, and now in the same order as parts.
    const auto lineNow = [&](int part) { return now[size_t(std::ranges::lower_bound(parts, part) - parts.begin())]; };
    const Spans_t spans = spansOf(known, std::bind_front(&Comparer_c::LineAsTold, this)), spansNow = spansOf(parts, lineNow);
    const std::optional<Vector_c> whole = wayBetween(spans, spansNow);  // it may have moved as it is, rather
    // If one single way pairs as many parts as the bays do, that simpler reading wins, and
    // FollowFrame goes on to FindWay.
    if (whole && geometry::Length(*whole) >= mostMoved && pairsAt(spans, spansNow, *whole).size() >= most.size()) return std::nullopt;
    Ids_t ids;
    for (const size_t i : most) ids.push_back(known[i]);
    constexpr double leastShare = 0.75;
    // Either share will do, but one must reach three quarters: of an export of 40 parts, 30 found
    // pass, and 29, which make 0.725, don't.
    if (std::max(FindOrigin(ids).share, ShareOfExport(ids)) < leastShare) return std::nullopt;
    return found;
}

// And where it would lie now, if it has gone along
std::vector<Line_t> Comparer_c::WithBays(const Line_t& line, int earlier) const {
    const Line_t moved = bays.MovedWithThem(line);
    if (goneAlong.contains(earlier)) return {moved};
    std::vector<Line_t> lines{line};
    if (moved != line) lines.push_back(moved);
    return lines;
}

std::vector<Sent_s> Comparer_c::WithBays(const Sent_s& sent, int earlier) const {
    std::vector<Sent_s> all;
    for (const Line_t& ends : WithBays(sent.ends, earlier)) {
        all.push_back(sent);
        // Each point goes as far as its end does, so the offset between them is kept: an end that
        // goes from 6000 to 7500 takes its point 1500 along.
        for (const size_t end : {0, 1}) all.back().points[end] += ends[end] - sent.ends[end];
        all.back().ends = ends;
    }
    return all;
}

bool Comparer_c::HasGoneAlong(int part, int earlier) const {
    const auto isThere = [](const Vector_c& p, const Vector_c& q) { return geometry::Distance(p, q) < sameLine; };
    const Line_t was = LineAsTold(earlier), now = bays.MovedWithThem(was);
    // A part that the bays leave in place has not gone along, however well it fits. Otherwise each
    // point must lie within sameLine of the moved one, in the same order.
    return was != now && std::ranges::equal(hasAxesAlone ? EndsInFile(part) : models().GetReferenceLine(part), now, isThere);
}

// Another one of its kind has come to where it was.
bool Comparer_c::HasMadeRoom(int earlier, int part) const { return goneAlong.contains(earlier) && !HasGoneAlong(part, earlier); }

}  // namespace next_file
