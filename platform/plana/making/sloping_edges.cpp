/*
 * Ties a point to a long edge that runs askew, so that it can be found again after the part has
 * changed. placeOnSlope picks the nearest fitting line from linesOf and packs its number and the
 * distance beside it into one negative word; followSlope unpacks the word and slides along the
 * measured direction to where the line is now. alongSlope does the same upright, after a shift
 * sideways with a neighbouring feature that endBeside can supply.
 */
#include "plana/making/sloping_edges.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/records/part.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/curve.h"
#include "plana/making/places.h"
#include "plana/state.h"
#include "plana/view_map.h"

using geometry::Dot;

namespace drawings {

namespace {

// A distance of up to 300 to either side in steps of 1/20 takes 2 * 6000 + 1 = 12001 words for a
// line. From lastOnSlope down, an int has room for more than 3900 lines.
constexpr int stepsInMillimetre = 20, most = 300 * stepsInMillimetre, wordsOfALine = 2 * most + 1;

struct Line_s {
    int number;  // the same one while the part keeps its form
    Vector_c from, to;
    Vector_c Along() const { return geometry::Normalised(to - from); }
    // Positive to the left of the line as it runs from `from` to `to`, so the order of the ends
    // matters to stored words.
    double Beside(const Vector_c& p) const { return geometry::Cross(Along(), p - from).z; }
    // Shifts the line by `beside` and meets it where the level is that of p, measured square to
    // `along`. It divides by the share of the line in that direction, so callers must first rule
    // out a line parallel to `along`. Past the ends it allows the distance beside the line and 0.5
    // more.
    std::optional<Vector_c> Level(const Vector_c& p, const Vector_c& along, double beside) const {  // with p
        const Vector_c way = Along(), start = from + Vector_c{-way.y, way.x, 0} * beside, up{-along.y, along.x, 0};
        const Vector_c there = start + way * (Dot(p - start, up) / Dot(way, up));
        const double place = Dot(there - start, way), slack = std::abs(beside) + 0.5;
        return place > -slack && place < geometry::Distance(from, to) + slack ? std::optional(there) : std::nullopt;
    }
};

// Both long sides of a straight part and the middle between them, or the edges of a plate
std::vector<Line_s> linesOf(int part, const drView_s& view) {
    const auto* record = model().Get<db_part_s>(part);
    if (!record || !state().modelLibrary || Curve_c(view)) return {};
    std::vector<Line_s> lines;
    if (state().modelLibrary->IsContourPlate(part)) {
        const geometry::SystemScope scope(systemOf(view.system));
        std::vector<Vector_c> corners;
        for (const db_corner_s& corner : state().modelLibrary->GetContour(part)) corners.push_back({corner.p.x, corner.p.y, 0});
        // The last corner joins up with the first, which closes the outline.
        for (size_t i = 0; i < corners.size(); ++i) lines.push_back({int(i), corners[i], corners[(i + 1) % corners.size()]});
        return lines;
    }
    const std::vector<Feature_s> box = turnedCornersOf(part, view);
    if (box.size() != 4 || record->radius != 0 || state().modelLibrary->IsPolybeam(part)) return {};
    const Vector_c &a = box[0].point, &b = box[1].point, &c = box[2].point, &d = box[3].point;
    constexpr double slender = 2;
    const double right = geometry::Distance(a, b), up = geometry::Distance(a, d);
    // A part less than twice as long as wide has no clear long sides, and a small change could
    // swap them and their numbers.
    if (std::max(right, up) < slender * std::min(right, up)) return {};
    if (right > up) return {{0, a, b}, {1, (a + d) / 2, (b + c) / 2}, {2, d, c}};
    return {{0, a, d}, {1, (a + b) / 2, (d + c) / 2}, {2, b, c}};
}

bool slopes(const Line_s& line, const Vector_c& along) {  // so that it still tells a place along the dimension
    // Shares of the measured direction: under 0.0005 the edge is practically square to it and no
    // point would move; 0.71 is an edge at about 45 degrees.
    constexpr double least = 0.0005, steepest = 0.71;
    const double share = std::abs(Dot(line.Along(), along));
    return geometry::Distance(line.from, line.to) > 1 && share > least && share < steepest;
}

}  // namespace

SlopePlace_s placeOnSlope(int part, const Vector_c& p, const Vector_c& along, const drView_s& view) {
    SlopePlace_s place{0, double(most) / stepsInMillimetre};
    for (const Line_s& line : linesOf(part, view)) {
        const double beside = line.Beside(p), away = std::abs(beside);
        // `slopes` has to come before Level, as it keeps out lines parallel to `along`. Of lines
        // equally near, the first stays.
        if (away >= place.away || !slopes(line, along) || !line.Level(p, along, beside)) continue;
        place = {lastOnSlope - line.number * wordsOfALine - most - int(std::lround(beside * stepsInMillimetre)), away};
    }
    return place;
}

// Needs a word for which isOnSlope holds; others would give a negative `rest`.
std::optional<Vector_c> followSlope(int part, int word, const Vector_c& p, const Vector_c& along, const drView_s& view) {
    const int rest = lastOnSlope - word, number = rest / wordsOfALine;
    const double beside = double(rest % wordsOfALine - most) / stepsInMillimetre;
    const std::vector<Line_s> lines = linesOf(part, view);
    const auto line = std::ranges::find(lines, number, &Line_s::number);
    if (line == lines.end() || std::abs(Dot(line->Along(), along)) > 0.99) return {};
    const auto now = line->Level(p, along, beside);
    constexpr double same = 1.0 / stepsInMillimetre;
    // The word holds the distance rounded to 1/20. Without this, a point on an unchanged part
    // would creep a little with each call.
    return now && geometry::Distance(*now, p) < same ? std::optional(p) : now;
}

Feature_s endBeside(int part, const Vector_c& p, const drView_s& view) {
    std::vector<Feature_s> ends = featuresOf(part, view);
    std::erase_if(ends, [](const Feature_s& f) {
        return f.word != WORK_START && f.word != WORK_END && (f.word < FIRST_PLATE_CORNER || f.word >= GRID_LOW);
    });
    return nearestOf(ends, p, 1e9);
}

std::optional<Vector_c> alongSlope(const Feature_s& place, const Feature_s& beside, const drView_s& view) {
    const auto now = featureAt(beside.object, beside.word, view);
    // A neighbour that is no longer there gives no shift, and the place still goes up or down with
    // its edge.
    const Vector_c aside{now ? now->x - beside.point.x : 0, 0, 0};
    return followSlope(place.object, place.word, place.point + aside, upright, view);
}

}  // namespace drawings
