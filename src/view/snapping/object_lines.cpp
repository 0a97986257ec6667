/*
 * Turns the id of a model object into points and lines in the current system, by looking up the
 * object's type and then reading its record, contour, solid or tolerated edges. Small helpers
 * append polylines, arcs and circles to a list; the public functions choose among them and add the
 * flags by which the snap search later decides how near an end must be. An id without a known type
 * gives an empty result, in some functions with a log entry. Between calls only the lines of a few
 * reference pieces are kept, in a static table from which they are handed out by reference.
 */
#include "view/snapping/object_lines.h"

#include <array>
#include <charconv>
#include <memory>

#include "base/model_library.h"
#include "corpa/model/reference_shapes.h"
#include "corpa/model/sketch_figures.h"
#include "corpa/objects/arcs.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/co_object.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/objects/co_visitor.h"
#include "corpa/objects/grid_sections.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "corpa/records/pour.h"
#include "corpa/records/sketch.h"
#include "corpa/store/store.h"
#include "fundora/log.h"
#include "geometry/geo_three_point_arc.h"
#include "view/drawers/grafo/drawing_scope.h"
#include "view/drawers/reference_edges.h"
#include "view/mouse3d/toleration.h"
#include "view/snapping/snap_toolbar.h"
#include "view/space/view_state.h"
#include "view/table/view_table.h"
#include "voluma/query_interface.h"

using namespace snapping;
using geometry::Cross, geometry::Distance, geometry::Dot, geometry::ToLocal;

namespace {

using Points_t = std::vector<Vector_c>;

// Makes a failed read an empty optional, so that a caller can test it in its condition or fall
// back on a default record with value_or.
template <class Record>
std::optional<Record> recordOf(int id) {
    Record record;
    return drReadRecord(id, record) ? std::optional(std::move(record)) : std::nullopt;
}

// From n points come n - 1 lines, so an empty list or a single point adds nothing. Closing takes
// at least three points, because with two the closing line would only run back over the first.
void addPolyline(seltLineItems_t& lines, std::span<const Vector_c> points, int flags = 0, bool isClosed = false) {
    for (size_t i = 1; i < points.size(); ++i) lines.push_back({{points[i - 1], points[i]}, {}, flags});
    if (isClosed && points.size() > 2) lines.push_back({{points.back(), points.front()}, {}, flags});
}

// The entry at half the size becomes the third point of the arc: of 5 points that is index 2.
// Fewer than three points define no arc and go in as straight pieces.
void addArc(seltLineItems_t& lines, std::span<const Vector_c> points, int flags) {  // by points along it
    if (points.size() < 3) return addPolyline(lines, points, flags);
    lines.push_back({{points.front(), points.back()}, points[points.size() / 2], flags});
}

// Two half circles over one diameter. With centre (0,0,0), on (5,0,0) and inPlane (0,3,0), x is
// (5,0,0) and y is (0,5,0), so the arcs pass through (0,5,0) and (0,-5,0). Their ends are merely
// where the circle was divided, hence SELT_NO_ENDS. The three points must not lie on one line, or
// the cross product gives no plane.
void addCircle(seltLineItems_t& lines, const Vector_c& centre, const Vector_c& on, const Vector_c& inPlane) {
    const Vector_c x = on - centre, y = Cross(geometry::Normalised(Cross(x, inPlane - centre)), x);
    for (const double side : {1, -1}) lines.push_back({{centre + x * side, centre - x * side}, centre + y * side, SELT_NO_ENDS});
}

// Only the first figure of the item is used. Its points are converted to the current system here,
// so callers must not convert them again.
std::optional<model::SketchFigure_s> figureOf(int id) {
    const auto item = recordOf<db_sketch_item_s>(id);
    auto figures = item ? model::GetSketchFigures(item->sketch, id) : std::vector<model::SketchFigure_s>();
    if (figures.empty()) return {};
    for (Vector_c& point : figures[0].points) point = ToLocal(point);
    return figures[0];
}

// Takes points at the start, at one third and at two thirds of the list, for example 0, 4 and 8 of
// 12. They stay well apart even when a closed circle ends where it began. Three points that lie
// straight have no centre.
std::optional<Vector_c> centreOf(const model::SketchFigure_s& figure) {
    const Points_t& points = figure.points;
    if ((figure.kind != SKETCH_ARC && figure.kind != SKETCH_CIRCLE) || points.size() < 3) return {};
    const geometry::ThreePointArc_c arc(points[0], points[points.size() / 3], points[points.size() * 2 / 3]);
    return arc.isStraight ? std::nullopt : std::optional(arc.centre);
}

// For a circle, a centre also proves that there are at least three points, so reading points[0]
// and points[1] is within range.
void addFigure(seltLineItems_t& lines, const model::SketchFigure_s& figure) {
    if (figure.kind == SKETCH_LINE) addPolyline(lines, figure.points);
    if (figure.kind == SKETCH_ARC) addArc(lines, figure.points, SELT_ENDS_FROM_AFAR);
    if (const auto centre = centreOf(figure); centre && figure.kind == SKETCH_CIRCLE)
        addCircle(lines, *centre, figure.points[0], figure.points[1]);
}

// Null for an object of any other type, which callers take as having no body. The type is checked
// first, so that sol_create is asked only for the kinds listed.
solids::Solid_t solidOf(int id) {
    constexpr int bodies[] = {DB_PART, DB_ANTIMATERIAL, DB_ADDMATERIAL, DB_WELD_CUT, DB_SURFACING, DB_POUR_OBJECT};
    return std::ranges::count(bodies, models().dbGetObjectType(id)) ? solids::GetQueryInterface()->sol_create(id) : nullptr;
}

// ---- Reference points

bool coincide(const Vector_c& a, const Vector_c& b) { return Distance(a, b) <= 0.01; }

// When Accept answers true, index is final, even if it is still 0. On false the caller goes on to
// FindByName with the same visitor, which therefore holds both the point and the answer.
class ioReferencePointIndexVisitor_c : public coVisitor_c {  // answers false for the kinds whose points have names
public:
    explicit ioReferencePointIndexVisitor_c(const Vector_c& point) : point(point) {}

    bool VisitPart(coCommonObject_c* object) override { return InPointList(*object); }
    bool VisitSurface(coCommonObject_c* object) override { return InPointList(*object); }
    bool VisitConstructionLine(coCommonObject_c* object) override { return OfTwo(*object); }
    bool VisitConstructionCircle(coCommonObject_c* object) override { return OfTwo(*object); }
    bool VisitUserSection(coCommonObject_c*) override { return Unsupported(); }
    bool VisitReferenceAggregate(coCommonObject_c*) override { return Unsupported(); }
    bool VisitParameter(coCommonObject_c*) override { return Unsupported(); }
    bool VisitEquation(coCommonObject_c*) override { return Unsupported(); }
    bool VisitAnalysisNodeLink(coCommonObject_c*) override { return Unsupported(); }

    // Looks for a named position at the point and reads the number at the end of its name:
    // proPOSITION3 gives 3. Without such a position index stays 0.
    void FindByName(const coCommonObject_c& object) {
        constexpr std::string_view prefix = "proPOSITION";
        PropertyValue_s value;
        if (!object.GetProperty("proPOSITIONS", value)) return;
        const auto found = std::ranges::find_if(value.positions, [&](const auto& named) { return coincide(named.second, point); });
        if (found == value.positions.end() || found->first.size() <= prefix.size()) return;
        const char* end = found->first.data() + found->first.size();
        // The digits must reach to the end of the name. Of a name ending in 3a, from_chars would
        // store 3 and stop before the a, so index is set back to 0.
        if (std::from_chars(found->first.data() + prefix.size(), end, index).ptr != end) index = 0;
    }

    int index = 0;

private:
    // Counts from 1 and doesn't stop at a hit, so where several points coincide the last number
    // wins: in A, B, A the point A is number 3.
    bool InPointList(const coCommonObject_c& object) {
        for (int number = 0; const Vector_c& each : io_get_point_list(object.GetId()))
            if (++number; coincide(each, point)) index = number;
        return true;
    }

    // The first point takes precedence if both coincide. For a circle, p[0] is its centre and p[1]
    // a point on it, so those are numbers 1 and 2.
    bool OfTwo(const coCommonObject_c& object) {
        if (const auto line = recordOf<db_construction_s>(object.GetId()))
            index = coincide(line->p[0], point) ? 1 : coincide(line->p[1], point) ? 2 : 0;
        return true;
    }

    static bool Unsupported() { return !qzAssert(false, "!__FSTREXP __FUNCTION__"); }

    const Vector_c point;
};

}  // namespace

// A contour counts only from two corners on; otherwise the points of the axis are returned. The
// numbers from io_get_reference_point_index follow this order, so a change here changes them too.
Points_t io_get_point_list(int id) {
    Points_t points;
    for (const db_corner_s& corner : models().GetContour(id, false)) points.push_back(corner.p);
    return points.size() > 1 ? points : models().GetAxisPoints(id);
}

// A known object that has no centre gives an empty result silently; only a type of 0 or less is
// logged.
std::optional<Vector_c> db_class_get_center_point(int id) {
    const int type = models().dbGetObjectType(id);
    if (const auto circle = type == DB_CIRCLE ? recordOf<db_construction_s>(id) : std::nullopt) return circle->p[0];
    if (const auto figure = type == DB_SKETCH_ITEM ? figureOf(id) : std::nullopt) return centreOf(*figure);
    if (type <= 0) logPrintf(1, "Unknown object id %d of type %d 'db_class_get_center_point'\n", id, type);
    return {};
}

seltLineItems_t io_get_reference_lines(int id) {
    seltLineItems_t lines;
    switch (const int type = models().dbGetObjectType(id)) {
        case DB_PART:
        case DB_ANTIMATERIAL:
        case DB_ADDMATERIAL:
        case DB_WELD_CUT:
            // The points along a curved beam become one arc, so that the search can offer its true
            // curve and not a row of chords. Of the straight kinds only a contour plate is closed.
            if (models().IsCurvedBeam(id))
                addArc(lines, models().GetReferenceLine(id), SELT_ENDS_FROM_AFAR);
            else
                addPolyline(lines, io_get_point_list(id), SELT_ENDS_FROM_AFAR, models().IsContourPlate(id));
            break;
        case DB_SURFACING: addPolyline(lines, io_get_point_list(id), SELT_ENDS_FROM_AFAR, true); break;
        case DB_CIRCLE:
            if (const auto circle = recordOf<db_construction_s>(id)) addCircle(lines, circle->p[0], circle->p[1], circle->p[2]);
            break;
        case DB_CHAMFER:
            if (const auto chamfer = recordOf<db_chamfer_s>(id)) lines.push_back({{chamfer->start, chamfer->end}});
            break;
        case DB_FITTING:
        case DB_CUT:
            if (const auto cut = recordOf<db_cut_s>(id)) lines.push_back({{cut->p[0], cut->p[1]}});
            break;
        case DB_REBAR:
            // A record that can't be read is replaced by an empty one, and the loop does nothing.
            // The loop refers to a member of a temporary, which extends the temporary's life to
            // the end of the loop; a function call after it would not.
            for (const db_polygon_s& polygon : recordOf<db_rebar_s>(id).value_or(db_rebar_s()).polygons)
                addPolyline(lines, polygon.points, SELT_ENDS_AT_HAND);
            break;
        case DB_POUR_BREAK: {  // it reaches from face to face, where the concrete has its own corners
            const auto surface = recordOf<db_pour_break_s>(id).value_or(db_pour_break_s());
            for (const auto& face : surface.faces)
                for (const std::vector<int>& loop : face) {
                    Points_t outline;
                    // A negative index turns into a huge size_t and fails the range test, so a
                    // single comparison excludes both sides.
                    for (const size_t vertex : loop)
                        if (vertex < surface.vertices.size()) outline.push_back(surface.vertices[vertex]);
                    // These ends count only when the pointer is near the end itself, and
                    // SELT_SECOND_CHOICE puts them behind other candidates within the tolerance.
                    addPolyline(lines, outline, SELT_ENDS_AT_HAND | SELT_SECOND_CHOICE, true);
                }
            break;
        }
        case DB_POINT_LOAD:
        case DB_LINE_LOAD:
        case DB_AREA_LOAD:
        case DB_UNIFORM_LOAD:
        case DB_TEMPERATURE_LOAD:
            if (const auto load = recordOf<db_load_s>(id)) {
                // A single point becomes a line without length. The search skips such lines except
                // when it looks for ends, so the load can still be caught at its point.
                // addPolyline then adds nothing for it.
                if (load->points.size() == 1) lines.push_back({{load->points[0], load->points[0]}, {}, SELT_ENDS_FROM_AFAR});
                addPolyline(lines, load->points, SELT_ENDS_FROM_AFAR, true);
            }
            break;
        case DB_SKETCH_ITEM:
            if (const auto figure = figureOf(id)) addFigure(lines, *figure);
            break;
        default:
            if (type <= 0) logPrintf(1, "Unknown object id %d of type %d 'get_reference_lines'\n", id, type);
            addPolyline(lines, models().GetReferenceLine(id));
    }
    return lines;
}

seltLineItems_t io_get_grid_lines(int id, int view) {
    std::optional<db_grid_s> grid;
    {
        // The record is read with the identity as the current system. The scope must close before
        // add runs, because ToLocal there needs the caller's system again.
        const geometry::SystemScope global{geoTransformation_t()};
        grid = recordOf<db_grid_s>(id);
    }
    seltLineItems_t lines;
    const auto add = [&](const geoTransformation_t& plane) {
        for (const GridLine_s& line : model::GetGridLinesInPlane(*grid, plane))  // who clicks amid a long one doesn't mean its end
            lines.push_back({{ToLocal(line.a), ToLocal(line.b)}, {}, SELT_ENDS_AT_HAND});
    };
    geoTransformation_t plane;
    if (grid && applGetViewTransformation(view, plane)) add(plane);
    // Every call of add stands behind a test of grid, since it dereferences it. If the work plane
    // is also the view's plane, the same lines are added twice.
    if (grid && diaGetSnapPlane() == diaSnapWorkPlane) {
        wrld_get_work_plane(plane);
        add(plane);
    }
    return lines;
}

Points_t io_get_end_points(int id) {
    Points_t points;
    if (models().dbGetObjectType(id) == DB_SCREW)
        for (const model::BoltPlace_s& bolt : models().GetBoltPositions(id)) points.push_back(bolt.at);
    if (const solids::Solid_t solid = solidOf(id)) {
        // Counts the sharp edges that meet at each vertex; more than two make a corner. A box
        // corner has three and is kept. A vertex on the rim of a round bar has two along the rim,
        // while the smooth edge along the bar isn't counted, so it is dropped.
        std::vector<int> edgesAt(solid->vertices.size());
        for (const solids::Edge_s& edge : solid->edges)
            if (edge.type != solids::EdgeSmooth) {
                ++edgesAt[edge.a];
                ++edgesAt[edge.b];
            }
        for (size_t i = 0; i < edgesAt.size(); ++i)
            if (edgesAt[i] > 2) points.push_back(ToLocal(solid->vertices[i]));
    }
    return points;
}

// Collects the sharp edges of the solid, then the tolerated edges, then what the type adds. Each
// source may be empty, and none excludes the others, except that lines and circles return their
// reference lines instead.
seltLineItems_t io_get_geometry_lines(int id) {
    seltLineItems_t lines;
    if (const solids::Solid_t solid = solidOf(id))
        for (const solids::Edge_s& edge : solid->edges)
            if (edge.type != solids::EdgeSmooth) lines.push_back({{ToLocal(solid->vertices[edge.a]), ToLocal(solid->vertices[edge.b])}});
    for (const glToleratedEdges_t& piece : glGetToleratedEdges(id))
        for (const auto& [a, b] : piece.segments) lines.push_back({{ToLocal(a), ToLocal(b)}});
    switch (models().dbGetObjectType(id)) {
        case DB_PART: addPolyline(lines, model::objects::MiddleLineOf(id)); break;
        case DB_SCREW:
            // The line reaches from the front to the back of the bolt: with at (0,0,0), axis
            // (0,0,1), front 30 and back 10 it runs from (0,0,30) to (0,0,-10).
            for (const model::BoltPlace_s& bolt : models().GetBoltPositions(id))
                lines.push_back({{bolt.at + bolt.axis * bolt.front, bolt.at - bolt.axis * bolt.back}});
            break;
        case DB_REBAR: {
            const std::unique_ptr<coCommonObject_c> object(model::GetCoCreatorInterface()->CreateFromObject(id));
            // If the object couldn't be created the cast gives null too, and nothing is added.
            // bars points into object and must not be used beyond this case.
            if (const auto* bars = dynamic_cast<const coRebar_c*>(object.get()))
                for (const BarLine_s& bar : bars->GetBarPolylines()) addPolyline(lines, bar.points);
            break;
        }
        case DB_LINE:
        case DB_CIRCLE: return io_get_reference_lines(id);
    }
    return lines;
}

namespace {

// The points in shape->lines are taken in pairs, 0 with 1 and 2 with 3, so they form separate
// lines and no chain; an odd last point is ignored. The triangles yield index pairs into corners.
seltLineItems_t linesOfPiece(int referenceModel, int piece, const geoMatrix4x3_t& toLocal) {
    seltLineItems_t lines;
    const auto shape = piece > 0 ? model::GetReferenceShape(referenceModel, piece) : std::nullopt;
    if (!shape) return lines;
    const Points_t corners = drPlacePoints(*shape, shape->points, toLocal), ends = drPlacePoints(*shape, shape->lines, toLocal);
    for (const auto& [a, b] : drEdgesOf(corners, shape->triangles)) lines.push_back({{corners[size_t(a)], corners[size_t(b)]}});
    for (size_t i = 1; i < ends.size(); i += 2) lines.push_back({{ends[i - 1], ends[i]}});
    return lines;
}

}  // namespace

const seltLineItems_t& io_get_reference_piece_lines(int referenceModel, int piece) {
    struct Known_s {  // asked for at each move of the pointer, and a landscape has a million edges
        int model = 0, piece = 0;
        uint64_t revision = 0;
        std::weak_ptr<const void> file;  // it may be read again
        geoMatrix4x3_t toLocal;
        seltLineItems_t lines;
    };
    static std::array<Known_s, 4> all;
    static size_t next = 0;
    const uint64_t revision = model::store::Db().Revision();
    const std::shared_ptr<const void> file = models().GetContent(referenceModel);
    const geoMatrix4x3_t toLocal = geometry::Current().toLocal;
    // Everything that the lines depend on must match, including the current system, since they are
    // stored in it. The test of file itself is needed: without content both it and an expired weak
    // pointer would be null and compare equal.
    for (const Known_s& one : all)
        if (one.model == referenceModel && one.piece == piece && one.revision == revision && file && one.file.lock() == file &&
            one.toLocal == toLocal)
            return one.lines;
    // The four entries are replaced in turn, 0, 1, 2, 3 and again 0, whether or not they were used
    // lately. The reference returned points into such an entry.
    Known_s& one = all[next++ % all.size()];
    one = {referenceModel, piece, revision, file, toLocal, linesOfPiece(referenceModel, piece, toLocal)};
    return one.lines;
}

seltLineItems_t io_get_section_lines(int id, const Vector_c& onPlane, const Vector_c& normal) {
    const solids::Solid_t solid = solidOf(id);
    if (!solid) return {};
    // A direction within the plane, 1000 long so that the three points lie well apart. The helper
    // axis is z unless the normal is close to it, as the cross product would then vanish: for
    // normal (0,0,1) it is the x axis, and x becomes (0,1000,0). The comparison with 0.7 presumes
    // a normal of unit length.
    const Vector_c x = geometry::Normalised(Cross(normal, std::abs(normal.z) < 0.7 ? Vector_c{0, 0, 1} : Vector_c{1, 0, 0})) * 1000;
    const Vector_c plane[] = {ToLocal(onPlane), ToLocal(onPlane + x), ToLocal(onPlane + Cross(geometry::Normalised(normal), x))};
    seltLineItems_t lines;
    for (const solids::SectionPolygon_s& polygon : solids::IntersectPlane(solid, plane).polygons)
        for (const solids::SectionLoop_s& loop : polygon.loops) addPolyline(lines, loop.points, 0, true);
    return lines;
}

// The type serves only the log entry. The created object belongs to this function and is released
// on return, whichever way the index was found.
int io_get_reference_point_index(int id, int type, const Vector_c& point) {
    const std::unique_ptr<coCommonObject_c> object(model::GetCoCreatorInterface()->CreateFromObject(id));
    if (!object) {
        logPrintf(1, "Unknown object id %d of type %d 'db_class_get_reference_point_index'\n", id, type);
        return 0;
    }
    ioReferencePointIndexVisitor_c visitor(point);
    if (!object->Accept(visitor)) visitor.FindByName(*object);
    return visitor.index;
}
