// A bay or storey that has got longer moves all that stands behind it by one and the same step, however long that is. Where several have,
// each side of them has its own.

#include "exchange/next_file/comparer.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <optional>
#include <ranges>
#include <set>
#include <vector>

#include "base/model_library.h"
#include "exchange/next_file/lines.h"
#include "exchange/next_file/spans.h"
#include "exchange/next_file/words.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"

namespace next_file {

namespace {

void leaveOut(Spans_t& spans, const std::map<int, int>& pairs) {
    std::set<int> known;
    for (const auto& [earlier, part] : pairs) known.insert({earlier, part});
    std::erase_if(spans, [&known](const Span_s& span) { return known.contains(span.part); });
}

// Bays keep their order. In a regular hall some parts may seem to have gone to the far end of it.
bool passOthers(const Line_t& moved, const Vector_c& way, const Line_t& standing) {
    const Vector_c x = geometry::Normalised(way);
    std::map<Cell_t, std::set<double>> rows;  // along the way
    const auto rowOf = [&x](const Vector_c& p) { return rounded({p - x * geometry::Dot(p, x)}, 10).front(); };
    for (const Vector_c& p : standing) rows[rowOf(p)].insert(geometry::Dot(p, x));
    const auto passesOne = [&](const Vector_c& p) {
        const auto row = rows.find(rowOf(p));
        if (row == rows.end()) return false;
        const double from = geometry::Dot(p, x);
        const auto next = row->second.upper_bound(from + sameLine);
        return next != row->second.end() && *next < from + geometry::Length(way) - sameLine;
    };
    return 2 * std::ranges::count_if(moved, passesOne) > std::ssize(moved);
}

}  // namespace

Ids_t Comparer_c::KnownParts() const {
    std::set<int> known;
    std::ranges::copy(std::views::keys(marks), std::inserter(known, known.end()));
    std::ranges::copy(std::views::keys(sent), std::inserter(known, known.end()));
    return {known.begin(), known.end()};
}

Line_t Comparer_c::LineAsTold(int earlier) const {  // as such a file has it
    const auto mark = marks.find(earlier);
    const auto last = sent.find(earlier);
    for (const Words_t* const words : {mark == marks.end() ? nullptr : &mark->second.words, last == sent.end() ? nullptr : &last->second})
        if (const std::optional<Sent_s> told = words ? sentFrom(*words, earlier) : std::nullopt)
            return hasAxesAlone ? told->ends : Line_t(told->points.begin(), told->points.end());
    return models().GetReferenceLine(earlier);
}

// Only where most of the last file stands in this one, too: a file may hold a part of a hall, and that is another one beside it.
bool Comparer_c::FindLongerBays() {
    const geometry::SystemScope global{geoTransformation_t()};
    const auto lineInFile = [this](int part) { return hasAxesAlone ? endsOf(part).at : models().GetReferenceLine(part); };
    const Spans_t allOfThem = spansOf(KnownParts(), [this](int part) { return LineAsTold(part); }), allOfFile = spansOf(parts, lineInFile);
    std::set<std::vector<Cell_t>> linesOfFile;
    for (const Span_s& span : allOfFile) linesOfFile.insert(rounded(lineInFile(span.part), 10));

    Spans_t was = allOfThem, now = allOfFile;
    Bays_c found;
    std::map<int, int> known = pairsAt(was, now, {});
    if (known.empty()) return false;  // the whole frame has moved
    for (Spans_t* const spans : {&was, &now}) leaveOut(*spans, known);
    Line_t standing;
    for (const int earlier : std::views::keys(known)) std::ranges::copy(LineAsTold(earlier), std::back_inserter(standing));
    found.Add(standing, {});
    double longest = 0;
    for (std::optional<Vector_c> step; (step = wayBetween(was, now));) {
        const std::map<int, int> moved = pairsAt(was, now, *step);
        Line_t ends;
        for (const int earlier : std::views::keys(moved)) std::ranges::copy(LineAsTold(earlier), std::back_inserter(ends));
        if (moved.empty() || passOthers(ends, *step, standing)) break;
        Bays_c longer = found;
        longer.Add(ends, *step);
        for (Spans_t* const spans : {&was, &now}) leaveOut(*spans, moved);
        const auto isAcross = [&](const Span_s& span) {
            return linesOfFile.contains(rounded(longer.MovedWithThem(LineAsTold(span.part)), 10));
        };
        if (moved.size() < fewestAlike && std::ranges::none_of(was, isAcross)) break;
        found = std::move(longer);
        known.insert(moved.begin(), moved.end());
        longest = std::max(longest, geometry::Length(*step));
    }
    if (longest < mostMoved) return false;

    Ids_t all;
    for (const Span_s& span : allOfThem)
        if (known.contains(span.part) || linesOfFile.contains(rounded(found.MovedWithThem(LineAsTold(span.part)), 10)))
            all.push_back(span.part);
    const std::optional<Vector_c> whole = wayBetween(allOfThem, allOfFile);  // it may have another origin, rather
    if (whole && geometry::Length(*whole) >= mostMoved && pairsAt(allOfThem, allOfFile, *whole).size() >= all.size()) return false;
    constexpr double most = 0.75;
    if (std::max(FindOrigin(all).share, ShareOfExport(all)) < most) return false;
    bays = std::move(found);
    return true;
}

// And where it would lie now, if it has gone along
std::vector<Line_t> Comparer_c::WithBays(const Line_t& line) const {
    const Line_t moved = bays.MovedWithThem(line);
    std::vector<Line_t> lines{line};
    if (moved != line) lines.push_back(moved);
    return lines;
}

std::vector<Sent_s> Comparer_c::WithBays(const Sent_s& sent) const {
    std::vector<Sent_s> all{sent};
    if (const Line_t moved = bays.MovedWithThem(sent.ends); moved != sent.ends) {
        all.push_back(sent);
        for (const size_t end : {0, 1}) all.back().points[end] += moved[end] - sent.ends[end];
        all.back().ends = moved;
    }
    return all;
}

bool Comparer_c::HasGoneAlong(int part, int earlier) const {
    const auto isThere = [](const Vector_c& p, const Vector_c& q) { return geometry::Distance(p, q) < sameLine; };
    const std::vector<Line_t> places = WithBays(LineAsTold(earlier));
    return places.size() > 1 &&
           std::ranges::equal(hasAxesAlone ? EndsInFile(part) : models().GetReferenceLine(part), places.back(), isThere);
}

}  // namespace next_file
