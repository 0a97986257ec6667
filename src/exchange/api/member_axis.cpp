/*
 * Describes members by a straight axis, by the setbacks at their ends and, if bent or curved, by
 * straight pieces. qzFindMemberAxis splits a placement into a line, the point of the section that
 * lies on it, and offsets; qzFindCutEnds measures what cuts, fittings and other parts do to both
 * ends of such a line. qzStraightPieces makes copies of a part that keep its id, so queries by id
 * still answer for the whole member; qzIsPiece tells them by their contour of two points.
 */
#include "exchange/api/member_axis.h"

#include <cmath>
#include <numbers>
#include <numeric>
#include <utility>

#include "base/model_library.h"
#include "corpa/objects/place.h"
#include "corpa/objects/tapered_profiles.h"
#include "exchange/api/bodies.h"
#include "exchange/api/points.h"
#include "geometry/corner_chamfer.h"
#include "geometry/vector_math.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Length, geometry::Normalised;

namespace {

// The direction by which a part from `a` to `b` is placed with the height of its section along `y`
Vector_c upFor(db_part_s part, const Vector_c& y) {
    model::objects::PartAxes_s axes;
    part.up = y;
    if (!model::objects::PlacePart(part, axes)) return y;
    // Placing may turn the section away from `up`. The angle still missing to `y` is added to `y`
    // beforehand: if placing turns by +90 degrees, the answer is `y` turned by -90.
    const Vector_c& x = axes.frame.x;
    const double angle = std::atan2(Dot(Cross(axes.frame.y, y), x), Dot(axes.frame.y, y));
    return y * std::cos(angle) + Cross(x, y) * std::sin(angle);
}

Vector_c carried(const Vector_c& v, const Vector_c& from, const Vector_c& to) {  // by the shortest turn between two directions
    const Vector_c both = from + to;
    // Both directions must be unit vectors. Opposite ones have no single shortest turn and would
    // divide by zero, so `v` stays as it is.
    return Length(both) < 1e-6 ? v : v - both * (Dot(v, both) / (1 + Dot(from, to))) + to * (2 * Dot(v, from));
}

}  // namespace

Vector_c qzMemberAxis_s::Offset() const { return y * offsetY + z * offsetZ; }
// Rows and columns run 0, 1, 2: with a height of 300, row 0 gives +150 along y, row 1 nothing, row
// 2 -150.
Vector_c qzMemberAxis_s::ToMiddle() const { return y * ((1 - row) * height / 2) + z * ((1 - column) * width / 2); }

bool qzFindMemberAxis(const db_part_s& part, qzMemberAxis_s& axis) {
    db_part_s straight = part;
    // A polybeam is measured along the straight line from its first to its last corner.
    if (part.contour.size() > 2) straight.contour = {part.contour.front(), part.contour.back()};
    model::objects::PartAxes_s axes;
    if (model::objects::isPlate(part) || !model::objects::PlacePart(straight, axes)) return false;
    const auto& [start, end, x, y, z] = axes.frame;
    axis.x = x;
    axis.y = y;
    axis.z = z;
    axis.height = axes.height;
    axis.width = axes.width;
    axis.radius = axes.radius;

    // The plane's directions, which its position codes and offsets mean
    const db_place_s& place = part.place;
    // The rotation counts quarter turns, its offset degrees: 1 and 10 make 100 degrees.
    const double angle = (place.rotation * 90 + place.rotationOffset) * std::numbers::pi / 180, c = std::cos(angle), s = std::sin(angle);
    const Vector_c left = y * c - z * s, outward = y * s + z * c;
    const auto inPlane = [&](const std::array<double, 3>& d) { return x * d[0] + left * d[1] + outward * d[2]; };
    axis.startOffset = inPlane(place.d1);
    axis.endOffset = inPlane(place.d2);

    // A turned section has no such point on the line: then its middle runs beside it.
    if (std::abs(c * s) < 1e-9) {
        const auto side = [](int code) { return code == 1 ? 1 : code == 2 ? -1 : 0; };
        const Vector_c toMiddle = left * side(place.plane) + outward * side(place.depth);
        // Rounding removes the tiny rest of sine and cosine. Unturned, with plane code 1,
        // `toMiddle` is y: row 0, column 1.
        axis.row = 1 - int(std::lround(Dot(toMiddle, y)));
        axis.column = 1 - int(std::lround(Dot(toMiddle, z)));
    }
    // Needs row, column, height and width, which is why they are set before.
    axis.start = start - axis.ToMiddle();
    axis.end = end - axis.ToMiddle();
    // What remains between the part's own point and the axis once the start offset is taken off;
    // the share along x is dropped.
    const Vector_c offset = axis.start - axes.a - axis.startOffset;
    axis.offsetY = Dot(offset, y);
    axis.offsetZ = Dot(offset, z);
    return true;
}

std::array<qzCutEnd_s, 2> qzFindCutEnds(const db_part_s& part, const std::array<Vector_c, 2>& line) {
    std::array<qzCutEnd_s, 2> ends;
    const Vector_c way = Normalised(line[1] - line[0]);
    for (const int id : models().GetChildren(part.id)) {
        db_cut_s cut;
        Vector_c at;
        double along = 0;
        const int kind = models().dbGetObjectType(id);
        if ((kind != DB_FITTING && kind != DB_CUT) || !models().ReadObjectRecord(id, 0, cut)) continue;
        if (!qz_line_plane_intersection(at, line[0], line[1], cut.p[0], cut.p[1], cut.p[2], along)) continue;
        const bool isBeyond = along < 0 || along > 1;
        const Vector_c normal = Normalised(Cross(cut.p[1] - cut.p[0], cut.p[2] - cut.p[0]));
        constexpr double lengthwise = 0.17;                             // within 10 degrees: it tapers the member
        // A piece sees the fittings of the whole member, and one beyond its line may belong to
        // another piece.
        if (isBeyond && (kind == DB_CUT || qzIsPiece(part))) continue;  // only a fitting makes a member longer
        if (kind == DB_CUT && std::abs(Dot(normal, way)) < lengthwise) continue;
        const int end = along < 0.5 ? 0 : 1;
        const double distance = geometry::Distance(line[end], at), known = ends[end].setback;
        const bool counts =
            isBeyond ? known <= 0 && distance > -known : distance > known;  // what is cut off isn't there, however far it went
        if (counts) ends[end] = {isBeyond ? -distance : distance, at, normal};
    }
    const bool isCutByParts = !models().GetChildren(part.id, DB_ANTIMATERIAL).empty();
    // The extent along one x axis says nothing about the ends of curved or bent members, and the
    // body of a piece is that of the whole member.
    if (!isCutByParts || part.radius != 0 || qzIsPiece(part) || model::objects::isPolybeam(part)) return ends;
    const geometry::SystemScope scope(geometry::Current());
    geometry::Extrema_c box;
    if (!models().MakeCurrent(part.id) || !qzFindExtentOfBody(part.id, box)) return ends;
    // The box is in the part's own system, so `line` has to run the same way as its x axis.
    const std::array left{geometry::ToGlobal({box.min.x, 0, 0}), geometry::ToGlobal({box.max.x, 0, 0})};
    for (const int end : {0, 1}) {  // other parts may take the whole end away
        const Vector_c &from = end ? line[1] : line[0], inwards = end ? -way : way;
        const double setback = Dot(left[end] - from, inwards);
        constexpr double least = 0.05;
        // Only a body clearly shorter than the planes explain changes the end, which then counts
        // as cut square.
        if (setback > std::max(ends[end].setback, 0.0) + least) ends[end] = {setback, from + inwards * setback, inwards};
    }
    return ends;
}

bool qzIsPiece(const db_part_s& part) { return part.contour.size() == 2; }

// Each piece is divided off what is left, so the share refers to the remaining length: 2000, 3000
// and 5000 give 0.2, then 3000 / 8000 = 0.375, and the last piece takes the rest. A profile that
// can't be divided goes to all of them unchanged.
std::vector<std::string> qzProfilesOfPieces(std::string rest, const std::vector<double>& lengths) {
    double left = std::accumulate(lengths.begin(), lengths.end(), 0.0);
    std::vector<std::string> profiles;
    for (size_t i = 0; i + 1 < lengths.size(); left -= lengths[i++]) {
        std::string piece = rest, next = rest;
        if (!model::objects::DivideProfile(rest, lengths[i] / left, piece, next)) piece = next = rest;
        profiles.push_back(std::move(piece));
        rest = std::move(next);
    }
    profiles.push_back(std::move(rest));
    return profiles;
}

// Empty for plates, for straight members and when placing fails; callers then have to keep the
// part as it is.
std::vector<db_part_s> qzStraightPieces(const db_part_s& part) {
    constexpr int arcPieces = 8;
    model::objects::PartAxes_s axes;
    const bool isPolybeam = model::objects::isPolybeam(part) && part.contour.size() > 2;
    if ((!isPolybeam && part.radius == 0) || model::objects::isPlate(part) || !model::objects::PlacePart(part, axes)) return {};
    std::vector<Vector_c> line;
    if (isPolybeam) {  // arcs have chords, other bends stay corners
        std::vector<geometry::Corner_s> corners;
        for (const db_corner_s& corner : part.contour)
            corners.push_back({corner.p, corner.chamfer == geometry::CornerArcPoint ? geometry::CornerArcPoint : geometry::CornerSharp});
        for (const geometry::ChamferedPoint_s& p : geometry::ApplyChamfers(corners, false, 1e9, 4 * arcPieces)) line.push_back(p.p);
    } else {
        line = model::objects::CurvePoints(part, arcPieces);
    }

    std::vector<db_part_s> pieces;
    Vector_c way = axes.frame.x, up = upFor(part, axes.frame.y);
    for (size_t i = 0; i + 1 < line.size(); ++i) {
        const Vector_c next = Normalised(line[i + 1] - line[i]);
        // A unit vector has length 1, so less than half tells two points that coincide.
        if (Length(next) < 0.5) continue;
        // Carrying the direction from piece to piece keeps the section from twisting at the bends.
        // It needs the old `way`, so that is replaced only afterwards.
        up = carried(up, way, next);
        way = next;
        db_part_s& piece = pieces.emplace_back(part);
        piece.contour = {{line[i]}, {line[i + 1]}};
        piece.radius = 0;
        piece.up = up;
        piece.place.d2 = part.place.d1;  // beside the line all of it runs as its start does
        // Shifts along the line belong to the outer ends alone: the first piece keeps that of the
        // start, the last one gets that of the end below.
        piece.place.d2[0] = 0;
        if (i) piece.place.d1[0] = 0;
    }
    if (pieces.empty()) return pieces;
    pieces.back().place.d2[0] = part.place.d2[0];
    std::vector<double> lengths;
    // Measured between the contour points, without the shifts at the ends.
    for (const db_part_s& piece : pieces) lengths.push_back(Distance(piece.contour[0].p, piece.contour[1].p));
    const std::vector<std::string> profiles = qzProfilesOfPieces(part.profile, lengths);
    for (size_t i = 0; i < pieces.size(); ++i) model::objects::GiveProfile(pieces[i], profiles[i]);
    return pieces;
}
