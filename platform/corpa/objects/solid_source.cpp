/*
 * Describes model objects as bodies from which the solids library builds their solids. The library
 * asks the source registered by GiveSolids; Describe picks a method by the type of the record,
 * which fills the body with a swept section, separate pieces or ready solids, and then with the
 * cuts that work on it. Along the way `madeFrom` collects the other objects that the result
 * depends on. Coordinates are global throughout. DescribeBody gives the same description to
 * callers that want to work on the body themselves.
 */
#include "corpa/objects/solid_source.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>

#include "corpa/model/model.h"
#include "corpa/model/round_bodies.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/level_sections.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/place.h"
#include "corpa/objects/pour_pieces.h"
#include "corpa/objects/profile_data.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/seams.h"
#include "corpa/objects/treated_faces.h"
#include "corpa/records/pour.h"
#include "corpa/records/sketch.h"
#include "corpa/store/as.h"
#include "corpa/store/former_rows.h"
#include "fundora/common.h"
#include "geometry/corner_chamfer.h"
#include "geometry/current_system.h"
#include "indexa/reinforcement.h"
#include "voluma/form.h"
#include "voluma/holes_near.h"
#include "voluma/query_interface.h"
#include "voluma/straighten.h"
#include "voluma/sweep.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Normalised;
using solids::Body_s, solids::Solid_t;

namespace model::objects {

namespace {

// A cutter gets its own fittings and plane cuts, but ModeCutParts is left out: it is not cut by
// further parts, so cutters don't call for cutters without end.
constexpr unsigned CutterMode = solids::ModeBody | solids::ModeFittings | solids::ModePlaneCuts;

// A diameter of 20 gives corners at 10 and -10, each rounded with radius 10. Having just four
// corners matters to Bolts, which moves them apart to turn the circle into a slot.
solids::Outline_s circle(double diameter) {  // a square whose corners are rounded until nothing else is left
    const double r = diameter / 2;
    solids::Outline_s outline;
    outline.loops.emplace_back();
    for (const auto& [y, z] : {std::pair(-r, -r), std::pair(r, -r), std::pair(r, r), std::pair(-r, r)})
        outline.loops[0].push_back({y, z, 2, r, r});
    return outline;
}

solids::Outline_s hexagon(double acrossFlats) {
    solids::Outline_s outline;
    outline.loops.emplace_back();
    for (int i = 0; i < 6; ++i) {
        // From the width across flats to the radius through the corners: 24 gives 13.86.
        const double angle = M_PI / 3 * i, r = acrossFlats / std::sqrt(3.0);
        outline.loops[0].push_back({r * std::cos(angle), r * std::sin(angle), 0, 0, 0});
    }
    return outline;
}

void addSwept(Body_s& body, const solids::Outline_s& outline, const Vector_c& from, const Vector_c& to, const Vector_c& up,
              const solids::Outline_s& end = {}) {
    // Without a length there is nothing to sweep, and no piece is added. Callers find out by
    // looking whether the body has pieces.
    if (Distance(from, to) < 0.01) return;
    Body_s& piece = body.pieces.emplace_back();
    piece.start = outline;
    piece.end = end;
    piece.path = {{from, 0, 0, 0}, {to, 0, 0, 0}};
    piece.up = up;
}

// A factor for the diameter: a bar of nominal 16 that measures 18 gives 1.125. It stays 1 unless
// the option reads exactly FALSE, and also for meshes and for bars that the catalog doesn't know.
double outOverRibs(const db_rebar_s& bars) {  // by how much they are thicker than their name says, where the firm draws that
    if (!options::Instance() || options::Instance()->GetString("QZ_USE_ONLY_NOMINAL_REBAR_DIAMETER") != "FALSE" || IsMesh(bars)) return 1;
    ::catalogs::RebarCatalog_i* catalog = ::catalogs::GetRebarCatalog();
    const ::catalogs::Rebar_s* known = catalog ? catalog->Find(bars.grade, bars.size) : nullptr;
    return known && known->nominalDiameter > 0 && known->actualDiameter > 0 ? known->actualDiameter / known->nominalDiameter : 1;
}

void add(std::vector<Solid_t>& shapes, const Solid_t& solid) {
    if (solid) shapes.push_back(solid);
}

int chamferOf(const db_corner_s& corner, bool chamfers) {  // an arc point is no chamfer: without it the outline is another one
    return chamfers || corner.chamfer == geometry::CornerArcPoint ? corner.chamfer : geometry::CornerSharp;
}

// Corners are measured in the axes of the frame, and their height along its normal is dropped. The
// body that takes this outline must therefore have `up` along the y of the same frame.
solids::Outline_s contourOutline(const std::vector<db_corner_s>& contour, const PlateFrame_s& frame, bool chamfers) {
    solids::Outline_s outline;
    outline.loops.emplace_back();
    for (const db_corner_s& corner : contour) {
        const Vector_c p = corner.p - frame.origin;
        outline.loops[0].push_back({Dot(p, frame.x), Dot(p, frame.y), chamferOf(corner, chamfers), corner.x, corner.y});
    }
    return outline;
}

// Corners (seen from above, counter-clockwise) as triangles.
std::vector<std::array<int, 3>> triangles(const std::vector<Vector_c>& corners) {
    // Twice the signed area of the triangle: positive for a turn to the left, 0 for three corners
    // on a line.
    const auto turn = [&](int a, int b, int c) { return Cross(corners[b] - corners[a], corners[c] - corners[a]).z; };
    std::vector<int> left(corners.size());
    std::iota(left.begin(), left.end(), 0);
    std::vector<std::array<int, 3>> result;
    while (left.size() > 2) {
        const size_t n = left.size(), before = result.size();
        for (size_t i = 0; i < n; ++i) {  // an ear: a convex corner with no other one inside
            const int a = left[(i + n - 1) % n], b = left[i], c = left[(i + 1) % n];
            // Points on an edge of the ear count as inside, so that no ear is cut off across a
            // corner that touches it. Each ear removes one corner: a square gives two triangles, n
            // corners at most n - 2.
            const bool ear = turn(a, b, c) > 0 && std::ranges::none_of(left, [&](int p) {
                                 return p != a && p != b && p != c && turn(a, b, p) >= 0 && turn(b, c, p) >= 0 && turn(c, a, p) >= 0;
                             });
            if (!ear) continue;
            result.push_back({a, b, c});
            left.erase(left.begin() + i);
            break;
        }
        // A round without an ear would repeat itself for ever.
        if (result.size() == before) break;  // only corners on a line are left
    }
    return result;
}

// Thousands of items may show one shape. Its solid is worked out once, until the shape is another one.
Solid_t solidOfShape(int id) {
    // The weak pointer doesn't keep an old record alive, yet tells for certain whether the row
    // still holds the same one. A bare address could be taken again by a later record.
    struct Known_s {
        std::weak_ptr<const store::Record_s> shape;
        Solid_t solid;
    };
    static std::map<int, Known_s> known;
    const store::Object_s* row = store::Db(store::DB_LIBRARY).Find(id);
    const auto* shape = row ? dynamic_cast<const db_shape_s*>(row->record.get()) : nullptr;
    if (!shape) return nullptr;
    // A changed shape has another record under the same id, so the comparison fails and the solid
    // is made anew.
    if (const auto found = known.find(id); found != known.end() && found->second.shape.lock() == row->record) return found->second.solid;
    // Clearing out before each new entry keeps solids of deleted or replaced shapes from piling
    // up.
    std::erase_if(known, [](const auto& entry) { return entry.second.shape.expired(); });
    return (known[id] = {row->record, solids::FromMesh({shape->vertices, shape->faces})}).solid;
}

// It has no fields, so that DescribeBody can make one for a single call beside the one that is
// registered.
class Source_c : public solids::SolidSource_i {
public:
    // False means that the object has no body: it is not there, is of a type without one, or its
    // data give none. The scope sets the current system to the global one while the description is
    // worked out, whatever the caller had set.
    bool Describe(int object, unsigned mode, int accuracy, int shape, Body_s& body, std::vector<int>& madeFrom) override {
        (void)shape;  // the solids library lays parts flat or straight by itself, from this description
        const geometry::SystemScope global{geoTransformation_t()};
        const store::Object_s* row = find(object);
        if (!row) return false;
        const std::shared_ptr<const store::Record_s> record = row->record;  // kept: describing may run components
        body.object = object;
        body.accuracy = accuracy;
        if (const auto* part = dynamic_cast<const db_part_s*>(record.get())) return Part(*part, mode, body, madeFrom);
        if (const auto* bolt = dynamic_cast<const db_bolt_s*>(record.get())) return Bolts(*bolt, mode, accuracy, body, madeFrom);
        if (const auto* weld = dynamic_cast<const db_weld_s*>(record.get())) return Weld(*weld, body, madeFrom);
        if (record->type == DB_REBAR) return Bars(object, body, madeFrom);
        if (const auto* surface = dynamic_cast<const db_surface_s*>(record.get())) return Surface(*surface, mode, body, madeFrom);
        if (const auto* pour = dynamic_cast<const db_pour_s*>(record.get())) return Pour(*pour, body, madeFrom);
        return false;
    }
    // Tells by a number whether a solid is still up to date. What changes solids without touching
    // the records must therefore enter it: the setting for inner contours turns the bits over,
    // leaving 0 as it is, and the bolt extras go into the upper half, since the shift binds before
    // the exclusive or.
    uint64_t Modification(int object) override {
        uint64_t stamp = GeometryStamp(object);
        if (stamp && Model_i::Get()->AreInnerContoursExcluded()) stamp = ~stamp;
        const BoltExtras_s extras = Model_i::Get()->GetBoltExtras();  // set for a clash check, and 0 else
        if (extras.diameter == 0 && extras.length == 0) return stamp;
        return stamp ^ (std::hash<double>()(extras.diameter) * 31 + std::hash<double>()(extras.length)) << 32;
    }
    int Database() override {
        constexpr int ofFormerRows = 100;
        // Former rows have the same ids as present ones. With another number, 102 instead of 2,
        // their solids are kept apart.
        return store::CurrentDb() + (store::FormerRows_c::Number() ? ofFormerRows : 0);
    }

private:
    // The order counts: first the shape, then its cuts, and straightening last, so that the cuts
    // are taken along with the body.
    bool Part(const db_part_s& part, unsigned mode, Body_s& body, std::vector<int>& madeFrom) {
        if (!(isPlate(part) ? Plate(part, mode, body) : isItem(part) ? Item(part, body) : Bar(part, mode, body))) return false;
        if (part.twin) madeFrom.push_back(part.twin);
        Cuts(part, mode, body, madeFrom);
        if (mode & solids::ModeAsMade) solids::Straighten(body);
        return true;
    }

    bool Plate(const db_part_s& part, unsigned mode, Body_s& body) {
        PlateFrame_s frame;
        if (!PlacePlate(part, frame) || frame.to - frame.from < 0.01) return false;
        // A sweep has flat ends, so a plate with a corner raised or lowered becomes a ready mesh
        // instead. Its path stays empty, by which CutThroughLayer recognises it.
        if (std::ranges::any_of(part.contour, [](const db_corner_s& corner) { return corner.dz1 != 0 || corner.dz2 != 0; })) {
            body.shapes = {Slope(part, frame, mode & solids::ModeCornerChamfers, body.accuracy)};
            return body.shapes[0] != nullptr;
        }
        body.start = contourOutline(part.contour, frame, mode & solids::ModeCornerChamfers);
        body.path = {{frame.origin + frame.normal * frame.from, 0, 0, 0}, {frame.origin + frame.normal * frame.to, 0, 0, 0}};
        body.up = frame.y;
        return true;
    }

    // Builds the mesh from an upper and a lower ring of n corners: vertex i lies above vertex n +
    // i. Heights come from dz1 above and dz2 below, measured from the two faces of the plate.
    Solid_t Slope(const db_part_s& part, const PlateFrame_s& frame, bool chamfers, int accuracy) {  // corners at different heights
        std::vector<geometry::Corner_s> given;
        for (const db_corner_s& corner : part.contour) given.push_back({corner.p, chamferOf(corner, chamfers), corner.x, corner.y});
        const bool fine = accuracy == -1;
        std::vector<db_corner_s> corners;  // those that a chamfer makes lie as high as the one they came from
        for (const geometry::ChamferedPoint_s& point : geometry::ApplyChamfers(given, true, fine ? 0.1 : 1, fine ? 32 : 8)) {
            // The whole corner is copied to keep its heights; then just the place is replaced by
            // that of the chamfer point.
            corners.push_back(part.contour[point.corner]);
            corners.back().p = point.p;
        }
        double area = 0;
        const auto flat = [&](const db_corner_s& corner) {
            return Vector_c{Dot(corner.p - frame.origin, frame.x), Dot(corner.p - frame.origin, frame.y), 0};
        };
        // The sum is twice the signed area: a square of side 1 gives 2, or -2 when it runs
        // clockwise. The triangles need the counter-clockwise order, and so do the side faces to
        // point outwards.
        for (size_t i = 0; i < corners.size(); ++i) area += Cross(flat(corners[i]), flat(corners[(i + 1) % corners.size()])).z;
        if (area < 0) std::ranges::reverse(corners);
        std::vector<Vector_c> plan;
        geometry::PolymeshData_s mesh;
        for (const db_corner_s& corner : corners) {
            plan.push_back(flat(corner));
            mesh.vertices.push_back(corner.p + frame.normal * (frame.to + corner.dz1));
        }
        for (const db_corner_s& corner : corners) mesh.vertices.push_back(corner.p + frame.normal * (frame.from + corner.dz2));
        const int n = int(corners.size());
        // If the normal points against x cross y, what is counter-clockwise in the plan is
        // clockwise seen from the upper face. Each loop is then reversed, else the solid would be
        // inside out.
        const bool upwards = Dot(Cross(frame.x, frame.y), frame.normal) > 0;
        const auto face = [&](std::vector<int> loop) {
            if (!upwards) std::ranges::reverse(loop);
            mesh.faces.push_back({std::move(loop)});
        };
        for (const auto& [a, b, c] : triangles(plan)) {
            face({a, b, c});
            // The lower face looks the other way, hence the reverse order: with n = 4 the triangle
            // 0, 1, 2 has 6, 5, 4 below it.
            face({n + c, n + b, n + a});
        }
        // The remainder closes the ring: with n = 4 the last side is 3, 7, 4, 0.
        for (int i = 0; i < n; ++i) face({i, n + i, n + (i + 1) % n, (i + 1) % n});
        return solids::FromMesh(mesh);
    }

    // Sweeps the section of the profile along the line of the part. A polybeam runs through its
    // corners; another bar has a straight path of two points, and its curve is given by radius and
    // segments, which ModeUndeformed leaves out.
    bool Bar(const db_part_s& part, unsigned mode, Body_s& body) {
        PartAxes_s axes;
        if (!PlacePart(part, axes) || !solids::SetSection(body, part.profile)) return false;
        body.up = axes.frame.z;
        const bool deformed = !(mode & solids::ModeUndeformed);
        if (isPolybeam(part)) {
            // The section keeps its distance from the line of corners on every leg.
            const Vector_c off = axes.frame.start - axes.a;
            solids::Frame_s first{axes.frame.x, axes.frame.y, axes.frame.z};
            body.curveUp = StaysLevel(part);
            if (body.curveUp) {
                body.up = part.up;
                first = solids::FrameAlong(axes.frame.x, part.up);
            }
            // The path goes through the corners themselves, so the offset of the section from them
            // moves into its outline. Each point is taken to global directions, shifted by `off`
            // and measured again in the axes of the first leg. With the same axes and 50 along y,
            // the point (10, 0) becomes (60, 0).
            for (solids::Outline_s* outline : {&body.start, &body.end})
                for (auto& loop : outline->loops)
                    for (solids::OutlinePoint_s& point : loop) {
                        const Vector_c p = off + axes.frame.y * point.y + axes.frame.z * point.z;
                        point.y = Dot(p, first.y);
                        point.z = Dot(p, first.z);
                    }
            for (const db_corner_s& corner : part.contour)  // always with its bends: they make it as long and heavy as it is
                body.path.push_back({corner.p, corner.chamfer, corner.x, corner.y});
            // The end offsets work along the first and the last leg: a start offset of -20 and an
            // end offset of 20 both make the part longer by 20. This needs at least two corners.
            const Vector_c atEnd = geometry::Normalised(part.contour.back().p - part.contour.end()[-2].p);
            body.path.front().p += axes.frame.x * part.place.d1[0];
            body.path.back().p += atEnd * part.place.d2[0];
        } else {
            body.path = {{axes.frame.start, 0, 0, 0}, {axes.frame.end, 0, 0, 0}};
            if (deformed) {
                body.radius = axes.radius;
                body.curveUp = part.curvePlane != 0;
                body.segments = part.segments;
            }
        }
        // The part as made keeps warping and camber even when it is asked for undeformed, but not
        // its shortening. Camber is for straight bars: with a radius or more corners the curve is
        // already given.
        if (deformed || mode & solids::ModeAsMade) {
            body.warp1 = part.warping1;
            body.warp2 = part.warping2;
            if (options::Instance() && options::Instance()->IsDoubleDefined("QZ_WARP_MAX_ANGLE_BETWEEN_CS"))
                body.warpStep = options::Instance()->GetDouble("QZ_WARP_MAX_ANGLE_BETWEEN_CS");
            if (deformed) body.shortening = part.shortening;
            if (part.radius == 0 && body.path.size() == 2) Camber(part, axes, body);
        }
        const bool cuts = part.type == DB_ANTIMATERIAL || part.type == DB_WELD_CUT;  // a tube cuts all that its outside takes up
        if (cuts || Model_i::Get()->AreInnerContoursExcluded()) {
            // The first loop is the outer one and stays; an outline without loops remains empty.
            // Sections between the ends need the same, or the hollow would come back between them.
            const auto fill = [](solids::Outline_s& outline) { outline.loops.resize(std::min<size_t>(outline.loops.size(), 1)); };
            fill(body.start);
            fill(body.end);
            for (auto& [place, outline] : body.between) fill(outline);
        }
        return true;
    }

    // It rises out of the plane in which the beam was placed, along that axis of the section which lies nearer.
    static void Camber(const db_part_s& part, const PartAxes_s& axes, Body_s& body) {
        if (!IsBentByCamber(part)) return;
        const double up = Dot(part.up, axes.frame.z), aside = Dot(part.up, axes.frame.y);
        // At 45 degrees both shares are equal and the y axis is taken; the small margin keeps
        // rounding from changing that. If the chosen axis points against `up`, the sign turns: a
        // camber of 10 becomes -10.
        body.curveUp = std::abs(up) > std::abs(aside) + 1e-9;
        body.cambering = (body.curveUp ? up : aside) < -1e-9 ? -part.cambering : part.cambering;
    }

    bool Item(const db_part_s& part, Body_s& body) {  // the profile names a shape of the definitions database
        // The mesh is shared by the items of this shape and stands in its own system. Placing it
        // gives another solid and leaves the shared one as it was.
        const Solid_t mesh = solidOfShape(std::atoi(part.profile.c_str()));
        const solids::PartFrame_s frame = PlaceItem(part);
        const Solid_t placed = mesh ? solids::Transform(mesh, geometry::CoordinateSystem(frame.start, frame.x, frame.y).toGlobal) : nullptr;
        add(body.shapes, placed);
        return placed != nullptr;
    }

    // Goes through what refers to the part and sorts it into groups, as referrers come in no
    // useful order: added material, fittings, planes, chamfers, cutting parts, holes. What the
    // mode leaves out is skipped before it reaches `madeFrom`. The cuts are appended to those that
    // the body already has.
    void Cuts(const db_part_s& part, unsigned mode, Body_s& body, std::vector<int>& madeFrom) {
        std::vector<solids::Cut_s> cuts[6];  // in the order in which they work
        static constexpr int cutting[] = {DB_FITTING, DB_CUT, DB_CHAMFER, DB_ANTIMATERIAL, DB_ADDMATERIAL, DB_WELD_CUT, DB_SCREW};
        for (const int id : db().Referrers(part.id)) {
            const store::Object_s* row = find(id);
            if (!std::ranges::count(cutting, row->type)) continue;  // welds, assemblies and connections are as many
            const std::shared_ptr<const store::Record_s> record = row->record;
            solids::Cut_s cut;
            cut.source = id;
            if (const auto* plane = store::As<db_cut_s>(record.get())) {
                const bool fitting = plane->type == DB_FITTING;
                if (!(mode & (fitting ? solids::ModeFittings : solids::ModePlaneCuts))) continue;
                cut.kind = fitting ? solids::Cut_s::Fitting : solids::Cut_s::Plane;
                std::ranges::copy(plane->p, cut.p);
                cuts[fitting ? 1 : 2].push_back(cut);
            } else if (const auto* chamfer = store::As<db_chamfer_s>(record.get())) {
                if (!(mode & solids::ModeEdgeChamfers)) continue;
                cut.kind = solids::Cut_s::Chamfer;
                const Vector_c along = Normalised(chamfer->end - chamfer->start);
                // The offsets shorten the chamfer from both ends: from 0 to 1000 with 50 and 30,
                // it runs from 50 to 970.
                cut.p[0] = chamfer->start + along * chamfer->offset[0];
                cut.p[1] = chamfer->end - along * chamfer->offset[1];
                cut.p[2] = (cut.p[0] + cut.p[1]) / 2;
                cut.size = chamfer->x;
                cut.slotX = chamfer->x;
                // Without a second size the chamfer is equal on both sides.
                cut.slotY = chamfer->y > 0 ? chamfer->y : chamfer->x;
                cut.round = chamfer->kind == 2;
                constexpr int bevelled = 2;
                if (chamfer->endType1 == bevelled) cut.runOut[0] = std::max(chamfer->bevel[0], 0.0);
                if (chamfer->endType2 == bevelled) cut.runOut[1] = std::max(chamfer->bevel[1], 0.0);
                cuts[3].push_back(cut);
            } else if (const auto* other = store::As<db_part_s>(record.get())) {
                // A part may refer to this one for other reasons, as its twin does. It cuts or
                // adds only if it names this part as its own and is not an ordinary part.
                if (other->part != part.id || other->type == DB_PART || !(mode & solids::ModeCutParts)) continue;
                // The mode must be set while the cutter is looked up. It takes over whether corner
                // chamfers are wanted, so that cutter and part are shown alike.
                const solids::SolidMode simple(CutterMode | (mode & solids::ModeCornerChamfers));
                // As fine as the part; an unwrapped tube always is, and what a round part cuts: the length of a saddled one hangs on it.
                // A cutter without a body is told as a cut that is left out.
                const bool isFine = mode & solids::ModeUnwrapped || isRoundProfile(other->profile);
                cut.body = solids::FindLike(id, isFine ? -1 : body.accuracy);
                cut.kind = other->type == DB_ADDMATERIAL ? solids::Cut_s::Add : solids::Cut_s::Subtract;
                cuts[other->type == DB_ADDMATERIAL ? 0 : 4].push_back(cut);
            } else if (const auto* bolt = store::As<db_bolt_s>(record.get())) {
                if (!(mode & solids::ModeBoltHoles) || !isNear(*bolt)) continue;
                Holes(*bolt, part.id, cuts[5]);
            } else {
                continue;
            }
            madeFrom.push_back(id);
        }
        for (auto& group : cuts) body.cuts.insert(body.cuts.end(), group.begin(), group.end());
    }

    // Passes each hole as a line with a radius around it, which is rather too large than too
    // small. A hole of 22 with a slot of 30 gives (22 + 30) / 2 + 1 = 27. One bolt of the group
    // within reach is enough to keep the whole group.
    static bool isNear(const db_bolt_s& bolt) {  // to where the solid is looked at
        if (solids::AreAllHolesWanted()) return true;
        constexpr double thickestWall = 100;  // a hole goes on through it
        const double radius = (std::max(bolt.hole, bolt.size) + std::max({bolt.slotX, bolt.slotY, 0.})) / 2 + 1;
        const Vector_c reach = geometry::TransformDirection(BoltSystem(bolt).toGlobal, {0, 0, 1}) * (CutLengthOf(bolt) + thickestWall + 1);
        return std::ranges::any_of(BoltPoints(bolt), [&](const Vector_c& at) {
            return solids::IsHoleWanted({at - reach, at + reach, radius});
        });
    }

    void Holes(const db_bolt_s& bolt, int part, std::vector<solids::Cut_s>& cuts) {
        // A bolt without a hole size cuts with its own diameter. Studs are welded on and make no
        // hole.
        const double diameter = bolt.hole > 0 ? bolt.hole : bolt.size, reach = CutLengthOf(bolt);
        if (diameter <= 0 || ::catalogs::BoltCatalog_i::Get()->IsStudStandard(bolt.standard)) return;
        // The bits of `slots` follow the order of the bolt's parts: 5 means slots in the first and
        // the third part.
        const size_t n = size_t(std::ranges::find(bolt.parts, part) - bolt.parts.begin());
        const bool slotted = bolt.slots >> n & 1, turned = Model_i::Get()->AreSlotSizesSwapped(bolt.id, part);
        const geoMatrix4x3_t system = BoltSystem(bolt).toGlobal;
        const Vector_c axis = geometry::TransformDirection(system, {0, 0, 1}), along = geometry::TransformDirection(system, {1, 0, 0});
        for (const Vector_c& at : BoltPoints(bolt)) {
            solids::Cut_s cut;
            cut.kind = solids::Cut_s::Hole;
            cut.source = bolt.id;
            cut.p[0] = at - axis * reach;
            cut.p[1] = at + axis * reach;
            // The third point shows the direction of the slot, along the x axis of the group.
            cut.p[2] = cut.p[0] + along * 100;
            // An oversized hole stays round: 22 with a slot size of 4 becomes 26. A real slot
            // keeps its diameter and gets two lengths, which change places if they are swapped for
            // this part.
            cut.size = slotted && bolt.slotType == 1 ? diameter + bolt.slotX : diameter;  // oversized
            if (slotted && bolt.slotType != 1) {
                cut.slotX = turned ? bolt.slotY : bolt.slotX;
                cut.slotY = turned ? bolt.slotX : bolt.slotY;
            }
            cuts.push_back(cut);
        }
    }

    // With accuracy -3 and -4 callers place the one bolt, or hole, themselves: it stands in its own system, with z along its axis.
    bool Bolts(const db_bolt_s& bolt, unsigned mode, int accuracy, Body_s& body, std::vector<int>& madeFrom) {
        // The parts are noted before anything can fail. After that, points and stacks go by the
        // same index: each bolt has its own grip, as the parts need not be equally thick under all
        // of them.
        madeFrom.insert(madeFrom.end(), bolt.parts.begin(), bolt.parts.end());
        const std::vector<Vector_c> points = BoltPoints(bolt);
        if (points.empty() || bolt.size <= 0) return false;
        const geoTransformation_t group = BoltSystem(bolt);
        const BoltExtras_s extras = Model_i::Get()->GetBoltExtras();
        const std::vector<BoltStack_s> stacks = StacksOf(bolt.id);
        // Builds one bolt along the z axis of its place, with the head at the top of the stack and
        // the nuts below it. Bodies of holes come first, as they are wanted even for groups that
        // have holes only; then studs, which have neither washer nor nut.
        const auto addPieces = [&](const BoltStack_s& stack, const geoMatrix4x3_t& place) {
            const Vector_c x = geometry::TransformDirection(place, {1, 0, 0}), axis = geometry::TransformDirection(place, {0, 0, 1});
            const auto piece = [&](const solids::Outline_s& outline, double from, double to, const solids::Outline_s& end = {}) {
                addSwept(body, outline, place.t + axis * from, place.t + axis * to, x, end);
            };
            if (mode & solids::ModeHoleBodies || accuracy == -4) {
                if (::catalogs::BoltCatalog_i::Get()->IsStudStandard(bolt.standard)) return;
                const bool isWidened = accuracy < 0 && bolt.slots, isOversized = bolt.slotType == 1;
                solids::Outline_s hole = circle((bolt.hole > 0 ? bolt.hole : bolt.size) + (isWidened && isOversized ? bolt.slotX : 0));
                if (isWidened && !isOversized)
                    for (auto& corner : hole.loops[0]) {
                        // Moving the rounded corners apart gives a slot: with a hole of 22 and a
                        // slot of 30, z goes from 11 to 26 and the whole is 52 long. The radius
                        // stays at 11.
                        corner.y += std::copysign(bolt.slotY / 2, corner.y);
                        corner.z += std::copysign(bolt.slotX / 2, corner.z);
                    }
                // A stack without thickness would be dropped as too short, so the body of a hole
                // is at least 0.1 high.
                piece(hole, stack.bottom, std::max(stack.top, stack.bottom + 0.1));
                return;
            }
            if (bolt.structure & 1) return;  // holes only
            BoltSizes_s sizes = SizesOf(bolt, stack.Grip());
            // The extras are added after the sizes were found for the grip, so they make the drawn
            // bolt larger without choosing another one.
            if (mode & solids::ModeClashBolts) {
                sizes.diameter += extras.diameter;
                sizes.length += extras.length;
            }
            if (sizes.stud) {  // welded onto the plane of its group
                // The length includes the head: 100 with a head of 10 gives a neck up to 90. If
                // the head would take up the whole length, a plain shank is drawn.
                const double neck = sizes.length > sizes.head ? sizes.length - sizes.head : sizes.length;
                piece(circle(sizes.diameter), 0, neck);
                if (neck < sizes.length) piece(circle(sizes.headWidth), neck, sizes.length);
                return;
            }
            // Answers the thickness, so that the caller can move on by it; with 0 nothing is drawn
            // and nothing moves.
            const auto washer = [&](double from, double thickness) {
                if (thickness > 0) piece(circle(sizes.washerWidth), from, from + thickness);
                return thickness;
            };
            const double head = stack.top + washer(stack.top, sizes.washer[0]);
            // A countersunk head lies below its upper end and widens towards it. With that end at
            // 20, a head of 8 and a length of 60, the cone goes from 12 to 20 and the shank from
            // -40 to 12. Otherwise the head stands on top and the shank reaches past its lower
            // face by `above`.
            if (sizes.countersunk) {
                piece(circle(sizes.diameter), head - sizes.head, head, circle(sizes.headWidth));
                piece(circle(sizes.diameter), head - sizes.length, head - sizes.head);
            } else {
                piece(hexagon(sizes.headWidth), head, head + sizes.head);
                piece(circle(sizes.diameter), head + sizes.above - sizes.length, head + sizes.above);
            }
            double below = stack.bottom;
            if (sizes.rod && bolt.extraLength > 0) {  // an anchor: the other nut holds it at its foot
                // Washers and nuts are drawn downwards from `below`. Starting higher by their
                // total thickness, the last nut ends half a diameter above the end of the rod. The
                // minimum keeps the start from rising above the underside of the stack.
                const double foot = head + sizes.above - sizes.length + sizes.diameter / 2;
                below = std::min(below, foot + sizes.washer[1] + sizes.washer[2] + sizes.nut[0] + sizes.nut[1]);
            }
            for (const int i : {1, 2}) below -= washer(below - sizes.washer[i], sizes.washer[i]);
            for (const double nut : sizes.nut)
                if (nut > 0) {
                    piece(hexagon(sizes.nutWidth), below - nut, below);
                    below -= nut;
                }
        };
        if (accuracy == -3 || accuracy == -4) {
            // Here the accuracy was a sign for the kind of call, so an ordinary one is put in its
            // place.
            body.accuracy = 0;
            addPieces(stacks.front(), {});
            return !body.pieces.empty();
        }
        for (size_t i = 0; i < points.size(); ++i) {
            // The bolts of a group share its directions; just the origin differs.
            geoMatrix4x3_t place = group.toGlobal;
            place.t = points[i];
            addPieces(stacks[i], place);
        }
        return !body.pieces.empty();
    }

    // Sweeps the section of each seam along its run, one straight piece for each leg of the path.
    // Where nothing could be swept, there is no body.
    bool Weld(const db_weld_s& weld, Body_s& body, std::vector<int>& madeFrom) {
        madeFrom = {weld.main, weld.secondary};
        for (const int seam : {1, 2}) {
            const double size = weld.seams[seam - 1].size > 0 ? weld.seams[seam - 1].size : 3;  // a weld without a size is still to be seen
            const std::vector<Vector_c> own = OwnSectionOf(weld, seam);
            for (const WeldCrossSection_s& run : WeldedSeamOf(weld, seam))
                for (size_t i = 0; i + 1 < run.path.size() && i < run.a.size(); ++i) {
                    // As drawn, else a triangle between the two faces. Its system: z along the second face.
                    const Vector_c x = Normalised(run.path[i + 1] - run.path[i]), z = run.b[i], y = Cross(z, x);
                    // The section is drawn for a first face on the positive y side. Where it lies
                    // on the other one, the section is mirrored, or the seam would lie outside the
                    // corner between the faces.
                    const double side = Dot(run.a[i], y) < 0 ? -1 : 1;
                    solids::Outline_s section;
                    section.loops.emplace_back();
                    for (const Vector_c& p : own.empty() ? std::vector<Vector_c>{{}, {size, 0, 0}, {0, size, 0}} : own)
                        section.loops[0].push_back({side * p.x, p.y, 0, 0, 0});
                    addSwept(body, section, run.path[i], run.path[i + 1], z);
                }
        }
        return !body.pieces.empty();
    }

    bool Bars(int id, Body_s& body, std::vector<int>& madeFrom) {
        const std::unique_ptr<coCommonObject_c> handle(Model_i::Get()->GetObject(id));
        const auto* rebar = dynamic_cast<const coRebar_c*>(handle.get());
        if (!rebar) return false;
        if (const int part = rebar->GetFather()) madeFrom.push_back(part);
        const double thicker = outOverRibs(*read<db_rebar_s>(id));
        for (const BarLine_s& line : rebar->GetBarPolylines()) {
            Body_s bar;
            bar.start = circle(line.diameter * thicker);
            for (size_t i = 0; i < line.points.size(); ++i) {
                // Bends belong to the points between the ends, so point i has bend i - 1. They are
                // measured on the inside, the path runs in the middle: an inner radius of 32 with
                // a bar of 16 gives 40. Thickness over the ribs changes the section alone and
                // leaves this line as it was.
                const double radius = i > 0 && i <= line.bends.size() ? line.bends[i - 1] + line.diameter / 2 : 0;
                bar.path.push_back({line.points[i], radius > 0 ? 2 : 0, radius, radius});
            }
            if (bar.path.size() < 2) continue;
            // The up direction needs an axis that is not parallel to the first leg: z, or y for a
            // leg that is nearly upright.
            bar.up = Normalised(Cross(std::abs(Normalised(line.points[1] - line.points[0]).z) > 0.9 ? Vector_c{0, 1, 0} : Vector_c{0, 0, 1},
                                      line.points[1] - line.points[0]));
            body.pieces.push_back(std::move(bar));
        }
        return !body.pieces.empty();
    }

    // Cuts through a part end on its faces or close to them: they get longer by what lies on these.
    void CutThroughLayer(const db_part_s& part, double layer, unsigned mode, Body_s& body, std::vector<int>& madeFrom) {
        constexpr double onFace = 0.1;
        const solids::SolidMode simple(CutterMode);
        // The part is built without the parts that cut it, so its extent tells whether a cutter
        // goes through. The mode above must be in force by then.
        const Solid_t whole = solids::GetQueryInterface()->sol_create(part.id);
        for (solids::Cut_s& cut : body.cuts) {
            const db_part_s* const cutter = cut.kind == solids::Cut_s::Subtract ? read<db_part_s>(cut.source) : nullptr;
            PlateFrame_s frame;
            Body_s longer;
            longer.accuracy = body.accuracy;
            // Cutters other than flat plates keep the body that Cuts found for them.
            if (!whole || !cutter || !isPlate(*cutter) || !PlacePlate(*cutter, frame) || !Plate(*cutter, mode, longer)) continue;
            if (longer.path.empty()) continue;  // its corners lie at different heights
            const auto height = [&frame](const Vector_c& p) { return Dot(p - frame.origin, frame.normal); };
            const auto [low, high] = std::ranges::minmax(whole->vertices, {}, height);
            // With the part from 0 to 200, a cutter from -0.05 to 200 goes through on both sides;
            // a layer of 30 makes it reach from -30.05 to 230. One that ends within the part isn't
            // made longer at that end.
            const bool isThroughLow = frame.from <= height(low) + onFace, isThroughHigh = frame.to >= height(high) - onFace;
            if (!isThroughLow && !isThroughHigh) continue;
            if (isThroughLow) longer.path.front().p -= frame.normal * layer;
            if (isThroughHigh) longer.path.back().p += frame.normal * layer;
            // The longer cutter is a new body, so its own fittings and planes must be put on it
            // again. If it cannot be built, the former one stays in use.
            Cuts(*cutter, CutterMode, longer, madeFrom);
            if (const Solid_t solid = solids::Build(longer)) cut.body = solid;
        }
    }

    bool Surface(const db_surface_s& surface, unsigned mode, Body_s& body, std::vector<int>& madeFrom) {
        if (surface.thickness < 0.01) return false;
        if (surface.part) madeFrom.push_back(surface.part);
        const db_part_s* const father = surface.cutByFatherCuts && mode & solids::ModeFatherCuts ? read<db_part_s>(surface.part) : nullptr;
        // Fittings and edge chamfers of the father are masked out here, whatever the mode says.
        if (father) Cuts(*father, mode & (solids::ModePlaneCuts | solids::ModeCutParts | solids::ModeBoltHoles), body, madeFrom);
        // Added material would give the layer a lump of the part, so it is taken out again.
        std::erase_if(body.cuts, [](const solids::Cut_s& cut) { return cut.kind == solids::Cut_s::Add; });
        if (father) CutThroughLayer(*father, surface.thickness + std::abs(surface.depthOffset), mode, body, madeFrom);
        // Each treated area becomes a piece of its own, and the cuts of the body work on them
        // together. Areas that cannot be placed are passed over.
        for (const auto& [contour, outward] : TreatedAreas(surface)) {
            PlateFrame_s frame;
            if (!PlacePlate(contour, outward, surface.thickness, surface.depth, surface.depthOffset, frame)) continue;
            addSwept(body, contourOutline(contour, frame, true), frame.origin + frame.normal * frame.from,
                     frame.origin + frame.normal * frame.to, frame.y);
        }
        return !body.pieces.empty();
    }

    bool Pour(const db_pour_s& pour, Body_s& body, std::vector<int>& madeFrom) {
        madeFrom = pour.parts;
        // The concrete is united first and parted afterwards, since a joint may run through
        // several parts.
        const Solid_t whole = ConcreteOf(pour.parts, body.accuracy, body.shapes);  // what could not be united stands beside it
        if (IsPartedByFaces(pour)) {
            madeFrom.insert(madeFrom.end(), pour.breaks.begin(), pour.breaks.end());
            for (CastPiece_s& piece : PartByJoints(whole, pour.breaks))
                if (HasInside(piece, pour.within)) body.shapes = std::move(piece.solids);
            return !body.shapes.empty();
        }
        add(body.shapes, whole);
        for (size_t i = 0; i < pour.breaks.size() && i < pour.sides.size(); ++i) {
            const db_pour_break_s* one = read<db_pour_break_s>(pour.breaks[i]);
            const auto [on, normal] = one ? PlaneOf(*one) : BreakPlane_s();
            // A break that is no longer there gives no usable normal; it is passed over and does
            // not enter `madeFrom`.
            if (geometry::Length(normal) < 0.5) continue;
            // Any direction in the plane will do, as long as the helper axis is not nearly
            // parallel to the normal.
            const Vector_c x = Normalised(Cross(normal, std::abs(normal.z) < 0.9 ? Vector_c{0, 0, 1} : Vector_c{1, 0, 0}));
            const Vector_c y = Cross(normal, x);
            solids::Cut_s cut;  // what lies on the other side belongs to another pour
            cut.source = pour.breaks[i];
            cut.p[0] = on;
            // The order of the two points decides which way the plane looks: x cross y is the
            // normal, y cross x its opposite. Points 1000 away keep the plane exact.
            cut.p[1] = on + (pour.sides[i] > 0 ? y : x) * 1000;
            cut.p[2] = on + (pour.sides[i] > 0 ? x : y) * 1000;
            body.cuts.push_back(cut);
            madeFrom.push_back(pour.breaks[i]);
        }
        return whole != nullptr;
    }
};

}  // namespace

// Works with accuracy 0 and for the object as built; the list of what it was made from is not
// handed on.
bool DescribeBody(int id, Body_s& body, unsigned mode) {
    std::vector<int> madeFrom;
    return Source_c().Describe(id, mode, 0, 0, body, madeFrom);
}

// The mode must be set before the library is asked. If it has no form to give, the stamp of the
// part together with the mode stands in, so that a change of either gives another form.
solids::Form_s FormIn(unsigned mode, int part) {
    const solids::SolidMode scope(mode);
    if (const solids::Form_s form = solids::FormOfObject(part)) return form;
    return {{GeometryStamp(part), mode}, {}};
}

// The library is given an address, so the source is static and stays valid as long as the process
// runs.
void GiveSolids() {
    static Source_c source;
    solids::GetQueryInterface()->SetSolidSource(&source);
}

}  // namespace model::objects
