/*
 * Moves the ends of cuts along when the faces of their part move, so that a cut that went through
 * still does and a notch keeps its depth. A part is seen as box-like pieces and a cut as an axis
 * with the range it covers along that; where the faces meet the axis before and now gives the
 * shift of either end, which reshape writes to the model. The earlier pieces have to be taken
 * before the part changes.
 */
#include "corpa/objects/cut_depths.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <string>

#include "corpa/objects/access.h"
#include "corpa/objects/edge_cuts.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rules.h"

using geometry::Dot;

namespace model::objects {

namespace {

struct Range_s {
    double low = 0, high = 0;
};

Range_s rangeOf(const std::vector<Vector_c>& corners, const Vector_c& axis) {
    const auto along = [&axis](const Vector_c& p) { return Dot(p, axis); };
    const auto [low, high] = std::ranges::minmax(corners, {}, along);
    return {along(low), along(high)};
}

Vector_c middleOf(const std::vector<Vector_c>& corners) {
    Vector_c sum;
    for (const Vector_c& p : corners) sum += p;
    return sum / double(std::max<size_t>(corners.size(), 1));
}

// The range is measured along the axis from the origin of coordinates, so it can be compared with
// the faces. Corners stay empty for a bar.
struct Cutter_s {  // how it goes into its part
    Vector_c axis, middle;
    Range_s range;
    std::vector<Vector_c> corners{};  // of its outline
};

std::optional<Cutter_s> cutterOf(const db_part_s& cut) {
    if (isPlate(cut)) {
        PlateFrame_s frame;
        if (!PlacePlate(cut, frame)) return {};
        const double origin = Dot(frame.origin, frame.normal);
        return Cutter_s{frame.normal, middleOf(pointsOf(cut.contour)), {origin + frame.from, origin + frame.to}, pointsOf(cut.contour)};
    }
    // An item, a bent or a curved cutter has no single axis here, so its depth is left alone.
    const bool isStraight = !isItem(cut) && !isPolybeam(cut) && cut.radius == 0;
    if (PartAxes_s axes; isStraight && PlacePart(cut, axes)) {
        const auto& [from, to] = std::pair(axes.frame.start, axes.frame.end);
        return Cutter_s{axes.frame.x, (from + to) / 2, {Dot(from, axes.frame.x), Dot(to, axes.frame.x)}};
    }
    return {};
}

// Where the cutter's own line comes into the piece and out again, which may lie askew to it. The edge of a plate is as far as that reaches.
Range_s facesOn(const Cutter_s& cutter, const Piece_s& piece) {
    const auto slopeTo = [&cutter](const Vector_c& normal) { return std::abs(Dot(normal, cutter.axis)); };
    Vector_c normal = std::ranges::max(piece.normals, {}, slopeTo);
    // A bar has three square normals, one of which comes to at least 0.577; this is for a plate,
    // with its one normal, that is met from its edge.
    if (slopeTo(normal) < 0.5) normal = cutter.axis;
    const Range_s faces = rangeOf(piece.corners, normal);
    const double slope = Dot(normal, cutter.axis), from = Dot(cutter.middle, cutter.axis), at = Dot(cutter.middle, normal);
    // An oblique axis has farther to go: a face 40 off with a slope of 0.8 is met after 50. A
    // negative slope turns low and high round, so they are sorted.
    const auto [low, high] = std::minmax({from + (faces.low - at) / slope, from + (faces.high - at) / slope});
    return {low, high};
}

Range_s facesOn(const Cutter_s& cutter, const std::vector<Piece_s>& pieces, const std::vector<size_t>& which) {
    // Starts from a real piece, as a range of 0 to 0 would draw the origin in; so which must not
    // be empty.
    Range_s all = facesOn(cutter, pieces[which[0]]);
    for (const size_t i : which) {
        const auto [low, high] = facesOn(cutter, pieces[i]);
        all = {std::min(all.low, low), std::max(all.high, high)};
    }
    return all;
}

// How much farther than at the middle those faces lie at the corners of the outline: a part that is turned leans there.
Range_s leaningOn(const Cutter_s& cutter, const Piece_s& piece) {
    const Range_s atMiddle = facesOn(cutter, piece);
    Range_s farther;
    for (const Vector_c& corner : cutter.corners) {
        const auto [low, high] = facesOn({cutter.axis, corner, cutter.range}, piece);
        farther = {std::min(farther.low, low - atMiddle.low), std::max(farther.high, high - atMiddle.high)};
    }
    return farther;
}

void reshape(int id, const Cutter_s& cutter, const Range_s& by) {
    db_part_s cut = *read<db_part_s>(id);
    if (!isPlate(cut)) {
        PlacePoint(cut.start, pointAt(cut.start) + cutter.axis * by.low);
        PlacePoint(cut.end, pointAt(cut.end) + cutter.axis * by.high);
        return;
    }
    if (const double thicker = by.high - by.low; std::abs(thicker) > 0.01)
        cut.profile = "PL" + std::to_string(int(std::ceil(cutter.range.high - cutter.range.low + thicker)));
    // Placed again, as the thickness decides where its faces come, then shifted until their middle
    // is right: 0 to 20 with 5.3 more at the top has its middle at 12.65, so PL26 reaches from
    // -0.35 to 25.65.
    PlateFrame_s frame;
    if (!PlacePlate(cut, frame)) return;
    const double middle = (cutter.range.low + by.low + cutter.range.high + by.high) / 2,
                 found = Dot(frame.origin, cutter.axis) + (frame.from + frame.to) / 2;
    for (db_corner_s& corner : cut.contour) corner.p += cutter.axis * (middle - found);
    Update(cut);
}

// The section goes on without twist behind each corner.
solids::PartFrame_s carriedTo(const Vector_c& from, const Vector_c& to, const Vector_c& corner, const solids::PartFrame_s& last) {
    solids::PartFrame_s frame;
    frame.x = geometry::Normalised(to - from);
    const Vector_c axis = geometry::Cross(last.x, frame.x);
    const double cosine = Dot(last.x, frame.x);
    const auto turned = [&](const Vector_c& v) {
        // The shortest turn that takes the last direction to the new one. Straight back there is
        // no single such turn and 1 + cosine nears 0, so the vector is kept.
        return cosine < -0.9999 ? v : v * cosine + geometry::Cross(axis, v) + axis * (Dot(axis, v) / (1 + cosine));
    };
    frame.y = turned(last.y);
    frame.z = turned(last.z);
    // How far the section lies off the line, measured in the last leg's axes and given again in
    // the new ones.
    const Vector_c aside = last.start - corner, by = frame.y * Dot(aside, last.y) + frame.z * Dot(aside, last.z);
    frame.start = from + by;
    frame.end = to + by;
    return frame;
}

}  // namespace

std::vector<Piece_s> PiecesOf(const db_part_s& part, const Vector_c& start, const Vector_c& end) {
    if (isItem(part)) return {};
    if (isPlate(part)) {
        PlateFrame_s frame;
        if (!PlacePlate(part, frame)) return {};
        std::vector<Vector_c> corners;
        for (const db_corner_s& corner : part.contour)
            for (const double face : {frame.from, frame.to}) corners.push_back(corner.p + frame.normal * face);
        return {{corners, {frame.normal}}};
    }
    const std::vector<Vector_c> line = part.contour.size() > 1 ? pointsOf(part.contour)
                                       : part.radius != 0      ? CurvePoints(part)
                                                               : std::vector{start, end};
    std::vector<Piece_s> pieces;
    db_part_s leg = part;
    leg.radius = 0;
    leg.contour.assign(2, {});
    PartAxes_s axes;
    for (size_t i = 1; i < line.size(); ++i) {
        leg.contour[0].p = line[i - 1];
        leg.contour[1].p = line[i];
        // A bent bar takes its frame from the leg before, while height and width stay as the first
        // leg gave them.
        if (i > 1 && isPolybeam(part))
            axes.frame = carriedTo(line[i - 1], line[i], line[i - 2], axes.frame);
        else if (!PlacePart(leg, axes))
            return {};
        const Vector_c up = axes.frame.y * (axes.height / 2), aside = axes.frame.z * (axes.width / 2);
        std::vector<Vector_c>& corners = pieces.emplace_back(Piece_s{{}, {axes.frame.x, axes.frame.y, axes.frame.z}}).corners;
        for (const Vector_c& p : {axes.frame.start, axes.frame.end})
            for (const Vector_c& q : {up + aside, up - aside, aside - up, -up - aside}) corners.push_back(p + q);
    }
    return pieces;
}

std::optional<double> DistanceAlong(const Vector_c& way, const Vector_c& from, const Piece_s& piece) {
    constexpr double parallel = 1e-6;
    // Narrowed by each pair of faces to the stretch of the line that lies between all of them.
    Range_s inside{std::numeric_limits<double>::lowest(), std::numeric_limits<double>::max()};
    for (const Vector_c& normal : piece.normals) {
        const Range_s faces = rangeOf(piece.corners, normal);
        const double at = Dot(from, normal), slope = Dot(way, normal), low = faces.low - PointTolerance - at,
                     high = faces.high + PointTolerance - at;
        if (std::abs(slope) < parallel) {
            if (low > 0 || high < 0) return {};
            continue;
        }
        inside.low = std::max(inside.low, std::min(low / slope, high / slope));
        inside.high = std::min(inside.high, std::max(low / slope, high / slope));
    }
    if (inside.low > inside.high) return {};
    // 0 where from lies inside, else the way to the nearer end of that stretch, ahead or behind.
    // It is a distance if way has length 1.
    return std::max({inside.low, -inside.high, 0.0});
}

Ids_t CuttersOf(int part) {
    const store::Store_c& model = store::Db(store::DB_MODEL);
    Ids_t cutters = model.Referrers(part, DB_ANTIMATERIAL);
    std::ranges::copy(model.Referrers(part, DB_WELD_CUT), std::back_inserter(cutters));
    return cutters;
}

// Signed along the cutter's axis: -10 and 10 lengthen it by 20 in all.
void Deepen(int id, double lowBy, double highBy) {
    if (const auto cutter = cutterOf(*read<db_part_s>(id))) reshape(id, *cutter, {lowBy, highBy});
}

void FollowFaces(const Ids_t& cutters, const std::vector<Piece_s>& before, const std::vector<Piece_s>& now) {
    constexpr double flush = 0.1;
    // Pieces are matched by their place in the list, so a part that has gained or lost a leg is
    // left alone.
    if (before == now || before.size() != now.size()) return;
    for (const int id : cutters) {
        const auto cutter = cutterOf(*read<db_part_s>(id));
        if (!cutter || productmodel::RefuseLocked(id)) continue;
        const auto piece = std::ranges::min_element(
            before, {}, [&](const Piece_s& one) { return geometry::Distance(middleOf(one.corners), cutter->middle); });
        const Piece_s& same = now[size_t(piece - before.begin())];
        if (std::abs(Dot(piece->normals.front(), same.normals.front())) < 0.8) continue;  // that face now looks elsewhere
        std::vector<size_t> through = PiecesCutBy(id, before, now);                       // several legs, as both walls of a chute
        if (through.size() < 2) through = {size_t(piece - before.begin())};
        const Range_s &own = cutter->range, was = facesOn(*cutter, before, through), is = facesOn(*cutter, now, through);
        const bool comesFromLow = own.low < was.low + flush;
        const bool comesFromHigh = own.high > was.high - flush;
        const bool isBeside = own.high < was.low + flush || own.low > was.high - flush;
        if (isBeside || !(comesFromLow || comesFromHigh)) continue;
        const double lowBy = is.low - was.low, highBy = is.high - was.high;
        // A cut from one side moves as a whole and keeps its depth: faces 0 to 300 that become 0
        // to 340 take a notch from 250 to 310 to 290 to 350. One through both follows each face: 0
        // to 10 becoming 0 to 16 takes -5 to 15 to -5 to 21.
        Range_s by{comesFromLow ? lowBy : highBy, comesFromHigh ? highBy : lowBy};
        if (comesFromLow && comesFromHigh) {
            // A part that leans more than before needs a longer cut at the corners of the outline;
            // one that leans less doesn't shorten it.
            const Range_s leant = leaningOn(*cutter, *piece), leans = leaningOn(*cutter, same);
            by.low += std::min(leans.low - leant.low, 0.0);
            by.high += std::max(leans.high - leant.high, 0.0);
        }
        if (std::max(std::abs(by.low), std::abs(by.high)) > 0.01) reshape(id, *cutter, by);
    }
}

}  // namespace model::objects
