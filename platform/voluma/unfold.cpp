/*
 * Lays a bent body out straight. The constructor reads the path into legs and arcs, gives each its
 * length and place on the flat part, notes the bends, and then divides the pieces into straight
 * slices. Holes, fittings, chamfers and added parts then move rigidly with the section beside
 * them, while planes and subtracted parts become new cutters slice by slice. Poses count from the
 * start of the path, cuts are global. Callers must look at the bends before laying anything flat:
 * an empty list means that there is nothing to unfold.
 */
#include "voluma/unfold.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
#include <span>

#include "geometry/vector_math.h"
#include "voluma/in_box.h"
#include "voluma/plane_areas.h"
#include "voluma/queries.h"
#include "voluma/sweep.h"

namespace solids {

using geometry::Cross;
using geometry::Distance;
using geometry::Dot;
using geometry::Extrema_c;
using geometry::Length;
using geometry::Normalised;

namespace {

constexpr double pi = std::numbers::pi;

double angleBetween(const Vector_c& a, const Vector_c& b) { return std::atan2(Length(Cross(a, b)), Dot(a, b)); }

Vector_c turned(const Vector_c& v, const Vector_c& axis, double angle) {
    return v * std::cos(angle) + Cross(axis, v) * std::sin(angle) + axis * (Dot(axis, v) * (1 - std::cos(angle)));
}

bool staysLevel(const Body_s& body) { return body.curveUp && body.radius == 0 && body.path.size() > 2; }

struct Pose_s {  // of the section: its origin on the path, and its axes
    Vector_c p;
    Frame_s frame;

    // Both take directions: for a point, callers subtract p before Local and add it after Global.
    Vector_c Local(const Vector_c& v) const { return {Dot(v, frame.x), Dot(v, frame.y), Dot(v, frame.z)}; }
    Vector_c Global(const Vector_c& v) const { return frame.x * v.x + frame.y * v.y + frame.z * v.z; }
};

struct Piece_s {  // a leg or an arc
    Pose_s start;
    std::optional<Vector_c> up;    // of a section that stays level
    double length = 0, place = 0;  // on the flat part
    double turn = 0, radius = 0;   // of an arc of the path; a leg does not turn
    Vector_c inward;               // towards the centre of an arc, in the section's axes

    // The start is turned about the arc's centre, at p + toCentre * radius. A quarter turn of
    // radius 100 from 0 along x, with the centre towards y, ends at (100, 100, 0). With `up` the
    // frame is made anew from the direction instead of turning with the arc.
    Pose_s At(double share) const {
        if (turn == 0) return {start.p + start.frame.x * (length * share), start.frame};
        const Vector_c toCentre = start.Global(inward), axis = Cross(start.frame.x, toCentre);
        const auto on = [&](const Vector_c& v) { return turned(v, axis, turn * share); };
        const Vector_c x = on(start.frame.x);
        return {start.p + (toCentre - on(toCentre)) * radius, up ? FrameAlong(x, *up) : Frame_s{x, on(start.frame.y), on(start.frame.z)}};
    }
    // The angle is taken from the arc's middle, so the jump of a full turn lies opposite to it and
    // a point beside the arc goes to the nearer end. On a quarter turn, 200 degrees past the start
    // arrives as -160; less 45 that is -205, wrapped 155, so the share is 2.2, beyond the end.
    double ShareOf(const Vector_c& p) const {
        const Vector_c local = start.Local(p - start.p);
        if (turn == 0) return local.x / length;
        return 0.5 + std::remainder(std::atan2(local.x, radius - Dot(local, inward)) - turn / 2, 2 * pi) / turn;
    }
};

struct Slice_s {  // a leg, or a short part of an arc that counts as straight
    // Points into `pieces`, so slices are made after the last piece is added; a copied development
    // would still point into the first.
    const Piece_s* piece;
    Pose_s pose;
    double length, place, stretch;  // stretch: from `length` to what it takes on the flat part
    Extrema_c box;                  // around its material, in the axes of `pose`
};

// The path as legs and arcs, and where they come to lie.
class Development_c {
public:
    Development_c(const Body_s& body, bool neutralAxis) : neutralAxis(neutralAxis) {
        const std::vector<geometry::Corner_s> corners = PathCorners(body, {});
        // Returning early leaves `bends` empty. Fewer than three corners make a straight path.
        if (corners.size() < 3 || body.start.loops.empty()) return;
        std::vector<geometry::Corner_s> outline;
        for (const OutlinePoint_s& p : body.start.loops[0]) outline.push_back({{0, p.y, p.z}, p.chamfer, p.chamferX, p.chamferY});
        for (const auto& point : geometry::ApplyChamfers(outline, true, tolerance, 32)) section.push_back(point.p);
        if (section.size() < 3) return;
        hollow = body.start.loops.size() > 1;
        origin = corners[0].p;
        flat = frame = FrameAlong(Normalised(corners[1].p - origin), body.up);
        if (staysLevel(body)) up = body.up;

        const auto points = geometry::ApplyChamfers(PathCorners(body, origin), false, 1e9, 720);
        const auto chord = [&](size_t i) { return points[i + 1].p - points[i].p; };
        const auto bend = [&](size_t i) { return Cross(Normalised(chord(i)), Normalised(chord(i + 1))); };
        for (size_t i = 0, end = 0; i + 1 < points.size(); i = end) {
            end = i + 1;  // the chords of one arc are equally long and turn alike
            while (points[i].curve && end + 1 < points.size() && points[end].curve &&
                   std::fabs(Length(chord(end)) / Length(chord(i)) - 1) < 1e-6 && Distance(bend(end - 1), bend(i)) < 1e-6)
                ++end;
            // bend(i) reads point i + 2, which is there because end > i + 1 was tested first.
            // Equal chords that do not turn become one leg; a leg no longer than the tolerance is
            // dropped.
            if (end > i + 1 && Length(bend(i)) > 1e-9)
                addArc(points[i].p, chord(i), chord(i + 1), end - i);
            else if (Distance(points[i].p, points[end].p) > tolerance)
                addLeg(points[i].p, points[end].p);
        }
        for (const Piece_s& piece : pieces) slice(piece);
        // Cuts are carried with the nearest slice without asking whether there is one; an empty
        // list of bends keeps callers away from LayFlat.
        if (slices.empty()) bends.clear();
    }

    const std::vector<Bend_s>& Bends() const { return bends; }

    void LayFlat(Body_s& body) const {
        // Works the shift `by` into the solid, since the steps below read the solid alone, as
        // global coordinates.
        for (Cut_s& cut : body.cuts)
            if (cut.body) cut.body = Transform(cut.body.solid, {.t = cut.body.by});
        // Gathered apart: FitsLastEnd still needs the bent path and the loop runs over the old
        // cuts, while one cut may become none or several.
        std::vector<Cut_s> cuts;
        for (const Cut_s& cut : body.cuts) switch (cut.kind) {
                case Cut_s::Hole: drill(cut, cuts); break;
                case Cut_s::Fitting: cuts.push_back(fitting(cut, FitsLastEnd(body, cut))); break;
                case Cut_s::Plane:
                case Cut_s::Subtract: develop(cut, cuts); break;
                case Cut_s::Chamfer: cuts.push_back(carried(cut, (cut.p[0] + cut.p[1]) / 2 - origin)); break;
                case Cut_s::Add:
                    cuts.push_back(cut.body ? carried(cut, (cut.body.solid->box.min + cut.body.solid->box.max) / 2 - origin) : cut);
                    break;
            }
        body.cuts = std::move(cuts);
        body.path = {{origin}, {origin + flat.x * length}};
        body.up = flat.z;
        body.radius = body.warp1 = body.warp2 = body.cambering = body.shortening = 0;  // a bent part ignores them
    }

private:
    // In the section's axes, measured from the path: an outline from y = 0 to 10 has its middle at
    // 5 and a depth of 10 along y.
    std::pair<double, double> extent(const Vector_c& direction) const {  // of the section
        const auto [low, high] = std::ranges::minmax(section, {}, [&](const Vector_c& p) { return Dot(p, direction); });
        return {Dot(low, direction), Dot(high, direction)};
    }
    double middle(const Vector_c& direction) const { return (extent(direction).first + extent(direction).second) / 2; }
    double depth(const Vector_c& direction) const { return extent(direction).second - extent(direction).first; }

    void addBend(double place, const Vector_c& inward, double turn, double radius) {
        const Vector_c axis = Cross({1, 0, 0}, inward);
        // The sign tells bends to opposite sides apart: inward along y counts as positive, along
        // -y or z as negative. Where y and z of the axis cancel out, y alone decides.
        const double side = std::abs(axis.y + axis.z) > 1e-6 ? axis.y + axis.z : axis.y;
        bends.push_back({place, (side < 0 ? -turn : turn) * 180 / pi, radius, std::abs(axis.y) > 0.7 ? depth({0, 1, 0}) : 0});
    }

    // Into a new direction. At a mitre, answers how much earlier than on the path the neutral lines of both sides meet.
    double turnTo(const Vector_c& x) {
        const double turn = angleBetween(frame.x, x);
        // Seen in the old frame, so before `frame` is replaced: the side to which the new
        // direction leans.
        const Vector_c inward = Normalised({0, Dot(x, frame.y), Dot(x, frame.z)});
        frame = up ? FrameAlong(x, *up) : CarriedTo(x, frame);
        // The first piece has nothing to bend from, and an arc that starts in the leg's direction
        // makes no mitre; the frame is set all the same.
        if (pieces.empty() || turn < 1e-4) return 0;
        // With the middle 50 inside the path, a right angle gives 50 * tan(45°) = 50: two legs of
        // 1000 come out at 950. A middle outside the path makes this negative and lengthens them.
        const double early = middle(inward) * std::tan(turn / 2);
        if (pieces.back().turn == 0) {
            pieces.back().length -= early;
            length -= early;
        }
        addBend(length, inward, turn, 0);
        return early;
    }

    void addLeg(const Vector_c& a, const Vector_c& b) {
        // Must come first: it turns `frame` into the leg's direction and corrects `length`, where
        // this leg starts.
        const double early = turnTo(Normalised(b - a));
        pieces.push_back({{a + frame.x * early, frame}, up, Distance(a, b) - early, length, 0, 0, {}});
        length += pieces.back().length;
    }

    void addArc(const Vector_c& a, const Vector_c& first, const Vector_c& second, size_t chords) {
        // Chords of 19.6 that turn by 11.25 degrees give a radius of 9.8 / sin(5.625°), about 100,
        // and 8 of them a quarter turn.
        const double step = angleBetween(first, second), turn = step * double(chords), radius = Length(first) / 2 / std::sin(step / 2);
        const Vector_c axis = Normalised(Cross(first, second));
        // The arc sets out half a step before the direction of its first chord.
        turnTo(turned(Normalised(first), axis, -step / 2));
        const Pose_s start{a, frame};
        const Vector_c inward = start.Local(Cross(axis, frame.x));
        // Radius of the inner face, not below 0. For a plate 10 thick, centred on a path of radius
        // 100, it is 95, so a quarter turn lies flat on 149.2, or on 157.1 when measured at half
        // the thickness.
        const double inner = std::max(0.0, radius - extent(inward).second);
        pieces.push_back({start, up, turn * (neutralAxis ? inner + depth(inward) / 2 : inner), length, turn, radius, inward});
        addBend(length + pieces.back().length / 2, inward, turn, inner);
        length += pieces.back().length;
        frame = pieces.back().At(1).frame;
    }

    void slice(const Piece_s& piece) {
        if (piece.length < tolerance) return;
        const auto boxOf = [&](double along) {
            Extrema_c box;
            for (const Vector_c& p : section) {
                box.Add(p);
                box.Add(p + Vector_c{along, 0, 0});
            }
            return box;
        };
        if (piece.turn == 0) return slices.push_back({&piece, piece.start, piece.length, piece.place, 1, boxOf(piece.length)});
        const Vector_c neutral = piece.inward * middle(piece.inward);
        const double radius = std::max(piece.radius - middle(piece.inward), 1.0);
        // A slice turns by 11.25 degrees at most, and by less where its chord would leave the arc
        // by more than the accuracy allows. The 1e-6 keeps rounding from making 9 slices where 8
        // fit exactly.
        const int count = int(std::ceil(piece.turn / std::min(pi / 16, 2 * std::acos(1 - AccuracyOf(-1).chord / radius)) - 1e-6));
        for (int i = 0; i < count; ++i) {  // along the chords of the neutral line
            const Pose_s from = piece.At(double(i) / count), to = piece.At(double(i + 1) / count), half = piece.At((i + 0.5) / count);
            const Vector_c a = from.p + from.Global(neutral);
            // `stretch` turns the chord into the slice's share of the flat length, so that
            // neighbours meet there without gaps: a quarter turn of 149.2 in 8 slices lays 18.65
            // for a chord of 19.60, a stretch of 0.95.
            const double chord = Distance(a, to.p + to.Global(neutral)), laid = piece.length / count;
            slices.push_back({&piece, {a - half.Global(neutral), half.frame}, chord, piece.place + laid * i, laid / chord, boxOf(chord)});
        }
    }

    // From global coordinates to the flat part, for what lies at a pose.
    geoMatrix4x3_t layOut(const Pose_s& pose, double place, double stretch = 1) const {
        const Pose_s laid{origin + flat.x * place, flat};
        const auto direction = [&](const Vector_c& v) {
            const Vector_c local = pose.Local(v);
            return laid.Global({local.x * stretch, local.y, local.z});
        };
        // The images of the axes are the matrix's columns. Its shift is chosen so that the pose's
        // own point, origin + pose.p, lands on laid.p.
        const Vector_c x = direction({1, 0, 0}), y = direction({0, 1, 0}), z = direction({0, 0, 1});
        return {{{x.x, y.x, z.x}, {x.y, y.y, z.y}, {x.z, y.z, z.z}}, laid.p - direction(origin + pose.p)};
    }

    Cut_s carried(Cut_s cut, const Piece_s& piece, double share) const {  // as it is, with the section at that place
        const geoMatrix4x3_t m = layOut(piece.At(share), piece.place + piece.length * share);
        for (Vector_c& p : cut.p) p = geometry::TransformPoint(m, p);
        cut.body = Transform(cut.body.solid, m);
        return cut;
    }

    Cut_s carried(const Cut_s& cut, const Vector_c& p) const {  // with the section nearest to a point
        // The clamped point is the nearest one of the slice's box, so for a point inside the
        // distance is 0.
        const Slice_s& nearest = *std::ranges::min_element(slices, {}, [&](const Slice_s& slice) {
            const Vector_c local = slice.pose.Local(p - slice.pose.p), &low = slice.box.min, &high = slice.box.max;
            return Distance(local,
                            {std::clamp(local.x, low.x, high.x), std::clamp(local.y, low.y, high.y), std::clamp(local.z, low.z, high.z)});
        });
        // Asks the arc itself, not its straight slice, and holds the place within the piece.
        return carried(cut, *nearest.piece, std::clamp(nearest.piece->ShareOf(p), 0.0, 1.0));
    }

    // A fitting stays where it crosses the section's middle, coming from its end.
    Cut_s fitting(const Cut_s& cut, bool atEnd) const {
        // `normal` points to the side that goes away, and `stays` asks about the section's middle
        // at a share of a piece.
        const Vector_c normal = Cross(cut.p[1] - cut.p[0], cut.p[2] - cut.p[0]), centre{0, middle({0, 1, 0}), middle({0, 0, 1})};
        const auto stays = [&](const Piece_s& piece, double share) {
            const Pose_s pose = piece.At(share);
            return Dot(normal, origin + pose.p + pose.Global(centre) - cut.p[0]) <= 0;
        };
        for (size_t i = 0; i < pieces.size(); ++i) {
            const Piece_s& piece = pieces[atEnd ? pieces.size() - 1 - i : i];
            double outer = atEnd, inner = !atEnd;
            // At the fitting's own end this means that the plane lies beyond the part; on a later
            // piece, that it passes at the joint.
            if (stays(piece, outer)) return carried(cut, piece, outer);
            // Halfway is tried too, since on an arc the middle line may stay there and be gone
            // again at the far end.
            if (stays(piece, 0.5)) inner = 0.5;
            if (!stays(piece, inner)) continue;
            // Halving keeps `inner` staying and `outer` going: on a leg of 1000 with the plane at
            // 300 from the start, the share closes in on 0.3.
            for (int step = 0; step < 40; ++step) (stays(piece, (outer + inner) / 2) ? inner : outer) = (outer + inner) / 2;
            return carried(cut, piece, inner);
        }
        // Nothing was found to stay, so the fitting keeps to its own end.
        return carried(cut, atEnd ? pieces.back() : pieces.front(), atEnd);
    }

    Extrema_c reachOf(const Slice_s& slice, double margin) const {  // the outer slices take in what fittings may add
        // Needs a slice from `slices` itself, as the ends are told by address. The margin widens y
        // and z; x is set anew, so inner slices meet without overlapping.
        Extrema_c box = slice.box;
        box.Grow(margin);
        box.min.x = &slice == &slices.front() ? -10 * length : 0;
        box.max.x = &slice == &slices.back() ? 11 * length : slice.length;
        return box;
    }

    // A hole keeps its form. There is one wherever its axis goes through the part.
    void drill(const Cut_s& cut, std::vector<Cut_s>& cuts) const {
        const Vector_c from = cut.p[0] - origin, way = cut.p[1] - cut.p[0];
        struct Passage_s {
            double from, to;  // shares of `way`
            size_t slice;
        };
        std::vector<Passage_s> passages;
        for (size_t i = 0; i < slices.size(); ++i) {
            const Vector_c a = slices[i].pose.Local(from - slices[i].pose.p), d = slices[i].pose.Local(way);
            const Extrema_c box = reachOf(slices[i], 0);
            Passage_s passage{0, 1, i};
            for (const auto axis : {&Vector_c::x, &Vector_c::y, &Vector_c::z}) {
                const double across = std::sqrt(std::max(0.0, 1 - std::pow(Normalised(d).*axis, 2)));
                // A round hole of 20 along y widens the box by 10 in x and by 0 in y. The tiny
                // slope gives huge shares instead of a division by 0: the axis is then not limited
                // if it runs between the two sides, and misses if not.
                const double margin = (cut.size + std::max(cut.slotX, cut.slotY)) / 2 * across, slope = d.*axis != 0 ? d.*axis : 1e-12;
                const double t1 = (box.min.*axis - margin - a.*axis) / slope, t2 = (box.max.*axis + margin - a.*axis) / slope;
                passage.from = std::max(passage.from, std::min(t1, t2));
                passage.to = std::min(passage.to, std::max(t1, t2));
            }
            if (passage.from < passage.to) passages.push_back(passage);
        }
        for (size_t i = 0, end = 0; i < passages.size(); i = end) {  // through neighbouring slices it is one passage
            double low = passages[i].from, high = passages[i].to;
            for (end = i + 1; end < passages.size() && passages[end].slice == passages[end - 1].slice + 1; ++end) {
                // Shares of 0.2 to 0.4 and, in the next slice, 0.38 to 0.5 make one hole at 0.35;
                // shares that lie apart make two.
                if (passages[end].from > high || passages[end].to < low) break;
                low = std::min(low, passages[end].from);
                high = std::max(high, passages[end].to);
            }
            cuts.push_back(carried(cut, from + way * ((low + high) / 2)));
        }
    }

    // What a cut part or a plane takes away, slice by slice.
    void develop(const Cut_s& cut, std::vector<Cut_s>& cuts) const {
        if (cut.kind == Cut_s::Subtract && !cut.body) return cuts.push_back(cut);
        developIn(slices, cut, cuts);
    }

    // Each slice costs as much as the cutter has faces: one with many is divided first, until few slices share a piece of it.
    void developIn(std::span<const Slice_s> some, const Cut_s& cut, std::vector<Cut_s>& cuts) const {
        constexpr size_t many = 500;
        if (some.size() > 1 && cut.body && cut.body.solid->faces.size() > many) {
            const size_t half = some.size() / 2;
            for (const std::span<const Slice_s> part : {some.first(half), some.subspan(half)}) {
                Cut_s piece = cut;
                bool isTooHard = false;
                piece.body = InBox(cut.body.solid, {}, boxAround(part), &isTooHard);
                // No body and not too hard means that the cutter has nothing here; when too hard,
                // it goes on undivided. A single slice ends the division.
                if (piece.body || isTooHard) developIn(part, piece.body ? piece : cut, cuts);
            }
            return;
        }
        for (const Slice_s& slice : some) {
            if (cut.body && !reaches(*cut.body.solid, slice)) continue;
            Cut_s part;
            part.kind = Cut_s::Subtract;
            part.source = cut.source;
            Mesh_s mesh;
            const bool done = takenFrom(slice, cut, mesh) && (!isSheet(*slice.piece) || squareThrough(slice, mesh));
            if (done && mesh.polygons.empty()) continue;
            // From the bent place to the flat one, stretched along x to fit the slice's share of
            // the flat length.
            if (done)
                part.body = Transform(SolidOf(std::move(mesh), origin, 0, 0, nullptr), layOut(slice.pose, slice.place, slice.stretch));
            cuts.push_back(part);  // without a body it is told as left out
        }
    }

    Extrema_c boxAround(std::span<const Slice_s> some) const {  // global, with room for all that they take in
        Extrema_c around;
        for (const Slice_s& slice : some) {
            const Extrema_c box = reachOf(slice, 10);
            for (const double x : {box.min.x, box.max.x})
                for (const double y : {box.min.y, box.max.y})
                    for (const double z : {box.min.z, box.max.z}) around.Add(origin + slice.pose.p + slice.pose.Global({x, y, z}));
        }
        around.Grow(10);
        return around;
    }

    // Compares boxes in the slice's axes, to spare the costly cutting; a cutter that passes may
    // still take nothing.
    bool reaches(const Solid_c& cutter, const Slice_s& slice) const {
        Extrema_c box;
        for (const Vector_c& p : cutter.vertices) box.Add(slice.pose.Local(p - origin - slice.pose.p));
        return box.Overlaps(reachOf(slice, 1));
    }

    bool takenFrom(const Slice_s& slice, const Cut_s& cut, Mesh_s& mesh) const {
        const Extrema_c box = reachOf(slice, 1);
        std::vector<Vector_c> corners;
        // Counter-clockwise seen against x, as Prism asks.
        for (const auto& [y, z] : {std::pair(box.min.y, box.min.z), {box.max.y, box.min.z}, {box.max.y, box.max.z}, {box.min.y, box.max.z}})
            corners.push_back(slice.pose.p + slice.pose.Global({box.min.x, y, z}));
        mesh = Prism(corners, {0, 0, 0, 0}, slice.pose.frame.x * (box.max.x - box.min.x), "");
        if (cut.kind == Cut_s::Subtract) return Combine(mesh, MeshOf(*cut.body.solid, origin), BooleanCommon);
        const Vector_c staying = Normalised(Cross(cut.p[2] - cut.p[0], cut.p[1] - cut.p[0]));
        const Clip_e done = ClipByPlane(mesh, staying, Dot(staying, cut.p[0] - origin), "");
        if (done == ClipAll) mesh = {};
        // Three points in one line give no direction of unit length, and that counts as failed.
        return done != ClipFailed && Length(staying) > 0.5;
    }

    bool isSheet(const Piece_s& arc) const {  // a flat, bent the easy way
        const double thickness = depth(arc.inward), width = depth(Cross({1, 0, 0}, arc.inward));
        // A solid rectangle fills its own bounds: a flat of 10 by 100 passes when bent across the
        // 10, but not on edge, and a channel does not pass.
        return arc.turn != 0 && !hollow && thickness <= width && std::fabs(AreaSize({section}, {1, 0, 0})) > 0.999 * thickness * width;
    }

    // A sheet is cut before it is bent, square to its faces: along the outline that the cutter has at half the thickness.
    bool squareThrough(const Slice_s& slice, Mesh_s& mesh) const {
        // Half the thickness and 1 more, so that the prisms pass through both faces.
        const Vector_c &inward = slice.piece->inward, normal = slice.pose.Global(inward), half = normal * (depth(inward) / 2 + 1);
        // A cutter that stays short of the middle leaves no loops here, and so takes nothing from
        // the sheet.
        const MeshSection_s outline = Section(mesh, normal, Dot(normal, slice.pose.p) + middle(inward), 1);
        mesh = {};
        // Outer loops come first, as holes can be subtracted only from what is there. The sign of
        // the area tells them apart.
        for (const bool holes : {false, true})
            for (const MeshSection_s::Loop_s& loop : outline.loops) {
                const double area = AreaSize({loop.points}, normal);
                if ((area < 0) != holes || std::fabs(area) < tolerance) continue;
                std::vector<Vector_c> corners;
                for (const Vector_c& p : loop.points) corners.push_back(p - half);
                if (holes) std::ranges::reverse(corners);
                Mesh_s prism = Prism(corners, std::vector<char>(corners.size()), half * 2, "");
                Simplify(prism);
                if (!Combine(mesh, prism, holes ? BooleanSubtract : BooleanUnite)) return false;
            }
        return true;
    }

    bool neutralAxis, hollow = false;
    std::vector<Vector_c> section;  // the outer loop, with x = 0
    Vector_c origin;                // the start of the path; poses count from it
    Frame_s flat, frame;            // at the start, and as far as the path is read
    std::optional<Vector_c> up;     // of a section that stays level, wherever the path rises round corners
    // Flat length of the pieces read so far; after the constructor, of the whole path.
    double length = 0;
    std::vector<Piece_s> pieces;
    std::vector<Slice_s> slices;
    std::vector<Bend_s> bends;
};

}  // namespace

bool Unfold(Body_s& body, bool neutralAxis) {
    const Development_c development(body, neutralAxis);
    if (development.Bends().empty()) return false;
    development.LayFlat(body);
    return true;
}

std::vector<Bend_s> BendsOf(const Body_s& body, bool neutralAxis) {
    if (staysLevel(body)) return {};  // it is twisted as well, and none of its lines runs square across
    const Development_c development(body, neutralAxis);
    std::vector<Bend_s> bends = development.Bends();
    if (bends.empty() || body.cuts.empty()) return bends;
    // The flat part is built from a copy, to learn where the cuts leave its ends.
    Body_s flat = body;
    development.LayFlat(flat);
    const Solid_t solid = Build(flat);
    if (!solid) return {};
    const Vector_c x = Normalised(flat.path[1].p - flat.path[0].p);
    const auto place = [&](const Vector_c& p) { return Dot(p - flat.path[0].p, x); };
    const auto [first, last] = std::ranges::minmax(solid->vertices, {}, place);
    // Must come before the places are moved: when the part begins at 50, a bend at 30 goes and one
    // at 400 becomes 350.
    std::erase_if(bends, [&](const Bend_s& bend) { return bend.place <= place(first) || bend.place >= place(last); });
    for (Bend_s& bend : bends) bend.place -= place(first);
    return bends;
}

}  // namespace solids
