#include "voluma/unfold.h"

#include <algorithm>
#include <cmath>

#include "geometry/corner_chamfer.h"
#include "geometry/vector_math.h"
#include "voluma/queries.h"
#include "voluma/sweep.h"

namespace solids {

using geometry::Distance;
using geometry::Dot;
using geometry::Normalised;

namespace {

struct Piece_s {  // a straight piece, where it lies and where it will lie
    Vector_c a, b;
    Frame_s frame;
    double bend = 0, turn = 0;  // behind it: length along the axis, angle
    double place = 0;           // of `a` along the flat part
};

double depthTowards(const Outline_s& outline, double y, double z) {  // of the section in the direction of a bend
    double low = 0, high = 0;
    for (const auto& loop : outline.loops)
        for (const OutlinePoint_s& p : loop) low = std::min(low, p.y * y + p.z * z), high = std::max(high, p.y * y + p.z * z);
    return high - low;
}

}  // namespace

bool Unfold(Body_s& body, bool neutralAxis) {
    if (body.path.size() < 3) return false;
    std::vector<geometry::Corner_s> corners;
    for (const PathPoint_s& p : body.path) corners.push_back({p.p, p.chamfer, p.chamferX, p.chamferY});
    const Accuracy_s fine = AccuracyOf(-1);
    const auto points = geometry::ApplyChamfers(corners, false, fine.chord, fine.circle);

    std::vector<Piece_s> pieces;
    for (size_t i = 0; i + 1 < points.size(); ++i) {
        if (points[i].curve) {
            if (!pieces.empty()) pieces.back().bend += Distance(points[i].p, points[i + 1].p);
        } else if (Distance(points[i].p, points[i + 1].p) > 0.01) {
            pieces.push_back({points[i].p, points[i + 1].p, {}, 0, 0, 0});
        }
    }
    if (pieces.size() < 2) return false;
    pieces[0].frame = FrameAlong(Normalised(pieces[0].b - pieces[0].a), body.up);
    double length = 0;
    for (size_t i = 0; i < pieces.size(); ++i) {
        Piece_s& piece = pieces[i];
        piece.place = length;
        length += Distance(piece.a, piece.b);
        if (i + 1 == pieces.size()) break;
        const Vector_c next = Normalised(pieces[i + 1].b - pieces[i + 1].a);
        pieces[i + 1].frame = CarriedTo(next, piece.frame);
        const double turn = std::acos(std::clamp(Dot(next, piece.frame.x), -1.0, 1.0));
        if (piece.bend > 0 && turn > 1e-6) {
            // The arc by its radius, not by its chords; on the inner face when the neutral axis does not count.
            const Vector_c inward = Normalised(next - piece.frame.x * Dot(next, piece.frame.x));
            const double radius = piece.bend / turn,
                         depth = depthTowards(body.start, Dot(inward, piece.frame.y), Dot(inward, piece.frame.z));
            length += neutralAxis ? piece.bend : std::max(0.0, radius - depth / 2) * turn;
        }
    }

    const Frame_s flat = pieces[0].frame;
    const Vector_c start = pieces[0].a;
    const auto pieceAt = [&](const Vector_c& p) -> const Piece_s& {
        const auto off = [&](const Piece_s& piece) {
            const double t = std::clamp(Dot(p - piece.a, piece.frame.x), 0.0, Distance(piece.a, piece.b));
            return Distance(p, piece.a + piece.frame.x * t);
        };
        return *std::ranges::min_element(pieces, {}, off);
    };
    const auto matrixOf = [&](const Piece_s& piece) {  // turns the piece into the line of the first one
        const geoMatrix4x3_t from = geometry::CoordinateSystem(piece.a, piece.frame.x, piece.frame.y).toLocal;
        const geoMatrix4x3_t to = geometry::CoordinateSystem(start + flat.x * piece.place, flat.x, flat.y).toGlobal;
        geoMatrix4x3_t m;
        for (int i = 0; i < 3; ++i)
            for (int j = 0; j < 3; ++j) m.r[i][j] = to.r[i][0] * from.r[0][j] + to.r[i][1] * from.r[1][j] + to.r[i][2] * from.r[2][j];
        m.t = geometry::TransformPoint(to, from.t);
        return m;
    };
    for (Cut_s& cut : body.cuts) {
        const geoMatrix4x3_t m = matrixOf(pieceAt(cut.body ? (cut.body->box.min + cut.body->box.max) / 2 : cut.p[0]));
        for (Vector_c& p : cut.p) p = geometry::TransformPoint(m, p);
        if (cut.body) cut.body = Transform(cut.body, m);
    }
    body.path = {{start}, {start + flat.x * length}};
    body.up = flat.z;
    return true;
}

}  // namespace solids
