// Formats tell one and the same part by different lines: its axis, say, and not that at which it was placed. Then new parts get the place
// that the earlier ones have to their lines, so that they can be compared.

#include "exchange/next_file/comparer.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <memory>
#include <optional>
#include <ranges>
#include <utility>
#include <vector>

#include "base/model_library.h"
#include "corpa/objects/co_part.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "exchange/next_file/lines.h"
#include "exchange/next_file/words.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/geo_distance.h"
#include "geometry/vector_math.h"

namespace next_file {

using model::store::Db;

namespace {

// From a point along a line to where that passes another one. 0: they run too much alike
double wayToAxis(const Vector_c& p, const Vector_c& x, const Line_t& other) {
    constexpr double least = 0.25;  // 30 degrees
    const Vector_c its = geometry::Normalised(other[1] - other[0]), across = x - its * geometry::Dot(x, its);
    const double square = geometry::Dot(across, across);
    return square < least ? 0 : geometry::Dot(other[0] - p, across) / square;
}

// A file tells where the middle of a section runs. The part gets the place that the earlier one has to its line, and ends where that ended.
// `all`: the lines of the file
void placeAs(int id, int earlier, const Sent_s& sent, const std::vector<Line_t>& all) {
    const std::unique_ptr<coPart_c> part = openPart(id);
    const Ends_s now = endsOf(id);
    constexpr double turned = 0.9999;
    if (!part || geometry::Dot(now.height, sent.height) < turned) return;
    const Vector_c x = geometry::Normalised(sent.ends[1] - sent.ends[0]);
    const Vector_c wayNow = geometry::Normalised(now.at[1] - now.at[0]);
    std::array<Vector_c, 2> points = sent.points, by;
    for (const size_t end : {0, 1}) {
        by[end] = now.at[end] - sent.ends[end];
        // It ends at the axis of another one still, which only cuts it elsewhere now. That of a sloping one lies beside where it was drawn.
        const Vector_c drawn = sent.ends[end] + x * (end ? sent.setbacks[end] : -sent.setbacks[end]);
        for (const Vector_c& p : {drawn, sent.points[end]}) {
            if (sent.setbacks[end] != 0 && std::abs(geometry::Dot(now.at[end] - p, x)) < samePiece) {  // it runs to there, uncut
                by[end] = by[end] - x * geometry::Dot(by[end], x);
                break;
            }
            const auto passesThere = [&](const Line_t& line) {
                return line != now.at && geo_point_near_segment(line[0], line[1], p, sameLine);
            };
            const auto other = sent.setbacks[end] == 0 ? all.end() : std::ranges::find_if(all, passesThere);
            if (other == all.end()) continue;
            const Vector_c across = by[end] - x * geometry::Dot(by[end], x);
            by[end] = across + wayNow * (wayToAxis(p + across, wayNow, *other) - wayToAxis(p, x, *other));
            break;
        }
        if (geometry::Length(by[end]) > 0.1) points[end] += by[end];
    }
    const auto place = [&] {
        part->SetPoints(points[0], points[1]);
        part->Modify();
    };
    const db_part_s& own = *Db().Get<db_part_s>(earlier);
    for (const size_t end : {0, 1}) {
        const double his = geometry::Dot(by[end], x), offset = (end ? own.place.d2 : own.place.d1)[0];
        const double since = offset - geometry::Dot(sent.ends[end] - sent.points[end], x) - (end ? sent.setbacks[1] : -sent.setbacks[0]);
        if (std::abs(his) < 1 || std::abs(since) < 1) continue;
        if (std::abs(his - since) > 1) return;  // the user has made it longer, too, by an offset: he has to choose
        points[end] -= x * his;
    }
    part->Record().place = own.place;
    part->Record().up = own.up;
    place();
    const auto across = [&x](const Vector_c& way) { return way - x * geometry::Dot(way, x); };
    if (std::ranges::all_of(by, [&](const Vector_c& way) { return geometry::Length(across(way)) < sameLine; })) return;  // keeps its level
    const Ends_s placed = endsOf(id);
    for (const size_t end : {0, 1}) points[end] += across(now.at[end] - placed.at[end]);
    place();
}

}  // namespace

std::vector<Vector_c> Comparer_c::EndsInFile(int part) const {
    const auto axis = axesOfFile.find(part);
    return axis == axesOfFile.end() ? endsOf(part).at : axis->second;
}

// Of a part that stands for this one, with the axis that the file has: that is how the next one will have it, too.
Words_t Comparer_c::WordsInFile(int part, int standing) const {
    Words_t words = wordsWithAxisOf(standing);
    const std::optional<Sent_s> own = sentFrom(words);
    const auto line = axesOfFile.find(part);
    if (!own || line == axesOfFile.end() || line->second.size() != 2) return words;
    const Vector_c x = geometry::Normalised(own->ends[1] - own->ends[0]);
    if (geometry::Dot(line->second[1] - line->second[0], x) < 0) return words;  // it runs the other way there
    for (const size_t end : {0, 1}) {
        const Vector_c& p = line->second[end];
        const double shorter = geometry::Dot(p - own->ends[end], end ? x * -1 : x);
        words[setbacks + end] = tools::FormatText("%.1f", own->setbacks[end] + shorter);
        for (size_t i = 0; i < 3; ++i) words[axis + 3 * end + i] = tools::FormatText("%.4f", std::array{p.x, p.y, p.z}[i]);
    }
    return words;
}

void Comparer_c::PlaceAsSent() {
    if (!hasAxesAlone) return;
    const geometry::SystemScope global{geoTransformation_t()};
    for (const int part : parts) axesOfFile.emplace(part, endsOf(part).at);
    std::multimap<double, std::pair<int, Sent_s>> earlier;  // by x
    const auto add = [&](int id, const Words_t& words) {
        if (Db().Find(id)->father) return;  // its connection places it
        if (const std::optional<Sent_s> one = sentFrom(words, id))
            for (const Sent_s& place : WithBays(*one, id)) earlier.emplace(place.ends[0].x, std::pair(id, place));
    };
    for (const auto& [id, mark] : marks) add(id, mark.words);
    for (const auto& [id, words] : sent) add(id, words);
    for (const auto& [id, states] : sentBefore)
        for (const Words_t& words : states | std::views::values) add(id, words);
    if (earlier.empty()) return;
    std::vector<Way_s> ways;
    std::map<std::pair<int, int>, std::pair<double, Sent_s>> sentLines;  // the nearest of its states
    std::vector<Line_t> all;
    for (const int part : parts) {
        const Line_t line = endsOf(part).at;
        if (line.empty()) continue;
        if (!models().IsPlate(part)) all.push_back(line);
        for (auto it = earlier.lower_bound(line[0].x - mostMoved); it != earlier.end() && it->first <= line[0].x + mostMoved; ++it) {
            const auto& [id, was] = it->second;
            double length = std::max(geometry::Distance(line[0], was.ends[0]), geometry::Distance(line[1], was.ends[1]));
            if (length >= mostMoved && hasOtherHead(line, was.ends)) length = mostMoved - 1;
            if (length >= mostMoved) continue;
            ways.push_back({length + Otherness(part, id, length), part, id});
            auto& known = sentLines.try_emplace({part, id}, length, was).first->second;
            if (length < known.first) known = {length, was};
        }
    }
    for (const int part : isOtherFrame ? Ids_t() : parts) {
        const int own = FindByNumber(part);
        const auto words = sent.find(own);
        const std::optional<Sent_s> one = words == sent.end() ? std::nullopt : sentFrom(words->second, own);
        if (one && sentLines.try_emplace({part, own}, mostMoved, *one).second) ways.push_back({mostMoved, part, own});
    }
    for (const auto& [part, id] : nearest(std::move(ways))) {
        const auto& [length, was] = sentLines.at({part, id});
        placeAs(part, id, was, length < mostMoved ? all : std::vector<Line_t>());  // far from there it meets others
    }
}

// Another format than last time may have the same steel by another line: its axis, say, from end to end.
void Comparer_c::PlaceAsToldBefore() const {
    const geometry::SystemScope global{geoTransformation_t()};
    std::multimap<double, std::pair<int, Sent_s>> earlier;  // by x
    const auto add = [&](int id, const Words_t& words) {
        if (Db().Find(id)->father) return;  // its connection places it
        if (const std::optional<Sent_s> one = sentFrom(words, id))
            for (const Sent_s& place : WithBays(*one, id)) earlier.emplace(place.ends[0].x, std::pair(id, place));
    };
    for (const auto& [id, mark] : marks) add(id, mark.words);
    for (const auto& [id, words] : hasAxesAlone ? decltype(sent)() : sent) add(id, words);
    const auto areNear = [](const auto& some, const auto& others) {
        return geometry::Distance(some[0], others[0]) < samePiece && geometry::Distance(some[1], others[1]) < samePiece;
    };
    for (const int part : earlier.empty() ? Ids_t() : parts) {
        const Line_t steel = endsOf(part).at, drawn = models().GetReferenceLine(part);
        if (steel.empty()) continue;
        const auto last = earlier.upper_bound(steel[0].x + samePiece);
        const auto same = std::find_if(earlier.lower_bound(steel[0].x - samePiece), last, [&](const auto& one) {
            return areNear(steel, one.second.second.ends) && HasItsProfile(part, one.second.first);
        });
        if (same == last || areNear(drawn, same->second.second.points)) continue;
        placeAs(part, same->second.first, same->second.second, {});
    }
}

}  // namespace next_file
