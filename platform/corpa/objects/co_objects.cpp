/*
 * Takes over picked objects and points for many handle classes, and serves grid lines, library
 * sections and sketch values. Each SetInput here tests index, count and geometry before it writes,
 * so refused input leaves the record as it was. Surfaces, chamfers and pour breaks take their part
 * at index 0 and points at index 1; a distance takes its plane first and the other object second.
 * Points arrive in the current system and go into the record unconverted, because Data keeps the
 * record in that system.
 */
#include "corpa/objects/co_objects.h"

#include "corpa/model/model.h"
#include "corpa/model/sketches.h"
#include "corpa/objects/access.h"
#include "corpa/objects/break_planes.h"
#include "corpa/objects/co_visitor.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/shown_faces.h"
#include "geometry/current_system.h"
#include "voluma/query_interface.h"

using namespace model;
using namespace model::objects;

bool coPoint_c::Accept(coVisitor_c& visitor) { return visitor.VisitPoint(this); }
bool coPlane_c::Accept(coVisitor_c& visitor) { return visitor.VisitPlane(this); }
bool grdGrid_c::Accept(coVisitor_c& visitor) { return visitor.VisitGrid(this); }
bool coConstructionLine_c::Accept(coVisitor_c& visitor) { return visitor.VisitConstructionLine(this); }
bool coConstructionCircle_c::Accept(coVisitor_c& visitor) { return visitor.VisitConstructionCircle(this); }
bool coFitting_c::Accept(coVisitor_c& visitor) { return visitor.VisitFitting(this); }
bool coAssembly_c::Accept(coVisitor_c& visitor) { return visitor.VisitAssembly(this); }
bool coSurface_c::Accept(coVisitor_c& visitor) { return visitor.VisitSurface(this); }
bool coChamfer_c::Accept(coVisitor_c& visitor) { return visitor.VisitChamfer(this); }
bool coDistance_c::Accept(coVisitor_c& visitor) { return visitor.VisitDistance(this); }
bool coEquation_c::Accept(coVisitor_c& visitor) { return visitor.VisitEquation(this); }
bool coParameter_c::Accept(coVisitor_c& visitor) { return visitor.VisitParameter(this); }
bool coLoad_c::Accept(coVisitor_c& visitor) { return visitor.VisitLoad(this); }
bool coLoadGroup_c::Accept(coVisitor_c& visitor) { return visitor.VisitLoadGroup(this); }
bool coSketch_c::Accept(coVisitor_c& visitor) { return visitor.VisitSketch(this); }
bool coSketchItem_c::Accept(coVisitor_c& visitor) { return visitor.VisitSketch(this); }
bool coUserSection_c::Accept(coVisitor_c& visitor) { return visitor.VisitUserSection(this); }
bool coTask_c::Accept(coVisitor_c& visitor) { return visitor.VisitTask(this); }
bool coWorkType_c::Accept(coVisitor_c& visitor) { return visitor.VisitWorkType(this); }
bool coHierarchicObject_c::Accept(coVisitor_c& visitor) { return visitor.VisitHierarchicObject(this); }
bool coPourBreak_c::Accept(coVisitor_c& visitor) { return visitor.VisitPourBreak(this); }
bool coPourObject_c::Accept(coVisitor_c& visitor) { return visitor.VisitPourObject(this); }

int coPoint_c::SetInput(int index, const std::vector<Vector_c>& points) {
    if (index != 0 || points.size() != 1) return 0;
    Record().p = points[0];
    return 1;
}

int coPlane_c::SetInput(int index, const std::vector<Vector_c>& points) {
    // The cross product is twice the area of the triangle, so coincident points or three in a
    // line, which span no plane, are refused. The count is tested first, as the indexing needs
    // three points.
    if (index != 0 || points.size() != 3 || geometry::Length(geometry::Cross(points[1] - points[0], points[2] - points[0])) < 1e-3)
        return 0;
    std::ranges::copy(points, Record().p.begin());
    return 1;
}

// ---- Grids

std::vector<GridLine_s> grdGrid_c::GetLines() const {
    // LinesOf gets a copy in global coordinates, as it does for stored grids when they are drawn.
    // Only the line ends are converted back, and the handle's own record is not touched.
    db_grid_s grid = Record();
    productmodel::ToGlobal(grid);
    std::vector<GridLine_s> found = LinesOf(grid);
    for (GridLine_s& line : found) {
        line.a = geometry::ToLocal(line.a);
        line.b = geometry::ToLocal(line.b);
    }
    return found;
}

bool grdGrid_c::ModifyRecord() {
    // Without updatesCoordinates the stored coordinates replace those in the handle, so changes
    // made to them there are dropped while the other fields are still written.
    if (const db_grid_s* stored = store::Db().Get<db_grid_s>(GetId()); stored && !updatesCoordinates)
        std::ranges::copy(stored->coordinates, Record().coordinates);
    return coCommonObject_c::ModifyRecord();
}

int grdGrid_c::SetInput(int index, const std::vector<Vector_c>& points) {
    if (index != 0 || points.size() != 1) return 0;
    Record().origin = points[0];
    return 1;
}

// ---- Construction lines and circles

int coConstructionLine_c::SetInput(int index, const std::vector<Vector_c>& points) {
    if (index != 0 || points.size() != 2 || geometry::Distance(points[0], points[1]) < PointTolerance) return 0;
    std::ranges::copy(points, Record().p.begin());
    return 1;
}

coConstructionCircle_c::coConstructionCircle_c() { Record().type = DB_CIRCLE; }
int coConstructionCircle_c::SetInput(int index, const std::vector<Vector_c>& points) {
    if (index != 0 || points.size() < 2 || points.size() > 3 || geometry::Distance(points[0], points[1]) < PointTolerance) return 0;
    const Vector_c& centre = points[0];
    // This is the radius after a quarter turn: centre 0,0 and point 100,0 give a third point at
    // 0,100. It has the same distance from the centre when both points have the same z.
    const Vector_c square{centre.y - points[1].y, points[1].x - centre.x, 0};  // without a third point it lies in the work plane
    Record().p = {centre, points[1], points.size() > 2 ? points[2] : centre + square};
    return 1;
}

// ---- On parts, and between objects

namespace {

// The assignment comes last, so part changes only after all tests have passed. Its value is the
// identifier, which is not zero for a part.
bool setPart(int& part, int index, const Ids_t& ids) { return index == 0 && ids.size() == 1 && isPart(typeOf(ids[0])) && (part = ids[0]); }

}  // namespace

int coSurface_c::SetInput(int index, const Ids_t& ids) {
    // An identifier that is not a part may stand for a shown face. Its polygon is then matched
    // with the part's solid, and the face is kept by name; without a match the input is refused
    // before anything is written.
    if (setPart(Record().part, index, ids)) return 1;
    FacePolygon_s shown;  // of a part, as it was under the pointer
    if (index != 0 || ids.size() != 1 || !Model_i::Get()->GetShownFace(ids[0], shown) || !isPart(typeOf(shown.part))) return 0;
    const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(shown.part);
    const solids::Face_s* const face = FaceOfPick(solid, shown);
    if (!face) return 0;
    Record().part = shown.part;
    Record().face = face->name;
    return 1;
}
int coSurface_c::SetInput(int index, const std::vector<Vector_c>& points) {
    if (index != 1 || points.size() < 3) return 0;
    // Starting from default corners keeps the other fields of an earlier contour from surviving
    // beside the new points.
    Record().contour.assign(points.size(), {});
    for (size_t i = 0; i < points.size(); ++i) Record().contour[i].p = points[i];
    return 1;
}

namespace {

// x counts on the face to the left of the way from end to end. It means the more level one or, at an upright edge, the one along the
// model's x
bool isPickedBackwards(int part, const Vector_c& start, const Vector_c& end) {
    // Looks for the edge of the solid on which the picked line lies and compares the faces on its
    // two sides. Without a solid or a matching edge the answer is false, and the ends stay as
    // picked.
    const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(part);
    const Vector_c middle = (start + end) / 2, way = geometry::Normalised(end - start);
    for (size_t i = 0; solid && i < solid->edges.size(); ++i) {
        const solids::EdgeGeometry_s edge = solids::GetQueryInterface()->sol_edge(&solid->edges[i]);
        const Vector_c along = geometry::Normalised(edge.b - edge.a);
        const double same = geometry::Dot(along, way), at = geometry::Dot(middle - edge.a, along);
        // The edge may run either way, but its direction must agree to a cosine of 0.9999, about
        // 0.8 degrees. The middle must also fall between the edge's ends and, by the next test,
        // lie within 1 of it.
        if (std::abs(same) < 0.9999 || at < 0 || at > geometry::Distance(edge.a, edge.b)) continue;
        if (geometry::Distance(edge.a + along * at, middle) > 1) continue;
        // Each product lies in its face at right angles to the edge. Only absolute components are
        // compared below, so the sign does not matter. When the edge runs against the picked way,
        // left and right change places.
        const Vector_c left = geometry::Cross(edge.leftNormal, along), right = geometry::Cross(along, edge.rightNormal);
        const Vector_c &x = same > 0 ? left : right, &y = same > 0 ? right : left;
        constexpr double alike = 0.01;
        const double steeper = std::abs(x.z) - std::abs(y.z);
        // With x upright and y level, steeper is 1 and the ends must change. At an upright edge
        // both z are 0, so the model's x decides: x.x of 0 against y.x of 1 also means a change.
        // The margin keeps near ties as picked, whichever way rounding falls.
        return std::abs(steeper) > alike ? steeper > 0 : std::abs(x.x) < std::abs(y.x) - alike;
    }
    return false;
}

}  // namespace

int coChamfer_c::SetInput(int index, const Ids_t& ids) { return setPart(Record().part, index, ids); }
int coChamfer_c::SetInput(int index, const std::vector<Vector_c>& points) {
    if (index != 1 || points.size() != 2 || geometry::Distance(points[0], points[1]) < PointTolerance) return 0;
    Record().start = points[0];
    Record().end = points[1];
    return 1;
}
// Needs the part and both ends set. The solid is compared in global coordinates, so the ends are
// converted for the test only. Calling it again does not swap the ends back, because the swap also
// exchanges the two faces.
void coChamfer_c::TurnToLevelFace() {
    db_chamfer_s& chamfer = Record();
    if (isPickedBackwards(chamfer.part, geometry::ToGlobal(chamfer.start), geometry::ToGlobal(chamfer.end))) SwapEnds(chamfer);
}

int coPourBreak_c::SetInput(int index, const Ids_t& ids) {
    const bool isPour = index == 0 && ids.size() == 1 && typeOf(ids[0]) == DB_POUR_OBJECT;
    return isPour ? (part = ids[0]) : setPart(part, index, ids);
}
int coPourBreak_c::SetInput(int index, const std::vector<Vector_c>& points) {
    if (index != 1 || points.size() != 2) return 0;
    // The plane is cut through the object from the first input, so that input has to come before
    // the points.
    const std::vector<Vector_c> plane = BreakThrough(part, points[0], points[1], depth);
    if (plane.empty()) return 0;
    Record().vertices = plane;
    // The one face names vertices 0 to 3, which relies on BreakThrough giving four corners
    // whenever it gives any.
    Record().faces = {{{0, 1, 2, 3}}};
    return 1;
}

int coDistance_c::SetInput(int index, const Ids_t& ids) {
    if (index < 0 || index > 1 || ids.size() != 1 || !find(ids[0]) || (index == 0 && typeOf(ids[0]) != DB_PLANE)) return 0;
    // The sub-object belongs to the second input only, so SetSubObject must be called before that
    // input is handed over.
    if (index) Record().subObject = subObject;
    (index ? Record().object : Record().plane) = ids[0];
    return 1;
}

// ---- Loads

coLoad_c::coLoad_c(int type) { Record().type = type; }

int coLoad_c::SetInput(int index, const std::vector<Vector_c>& points) {
    const int type = Record().type;
    // Area and uniform loads fall to the last case and want 3. A uniform load takes 3 or more
    // points, the others exactly their number, except that an area load whose record already has
    // four points may be given four again.
    const size_t wanted = type == DB_POINT_LOAD ? 1 : type == DB_LINE_LOAD || type == DB_TEMPERATURE_LOAD ? 2 : 3;
    const bool isOblique = type == DB_AREA_LOAD && points.size() == 4 && Record().points.size() == 4;  // it has followed its roof
    if (index != 0 || (type == DB_UNIFORM_LOAD ? points.size() < wanted : points.size() != wanted && !isOblique)) return 0;
    if (wanted > 1 && geometry::Distance(points[0], points[1]) < PointTolerance) return 0;
    Record().points = points;
    return 1;
}

void coLoadGroup_c::ForEach(const std::function<void(int, const std::string&)>& each) const {
    for (const int id : store::Db().Ids(DB_LOADGROUP))
        if (const db_loadgroup_s* group = read<db_loadgroup_s>(id)) each(id, group->name);
}

// ---- Sketches. Finished ones stand in the library database

int coUserSection_c::Find(const std::string& name) const {
    // The guard makes the library the current database until the return, for the list and for read
    // alike. The identifier found is therefore valid only in the library.
    const store::DbGuard library(store::DB_LIBRARY);
    for (const int id : store::Db().Ids(DB_SKETCH))
        if (const db_sketch_s* sketch = read<db_sketch_s>(id); sketch && sketch->name == name) return id;
    return 0;
}

bool coUserSection_c::Remove(const std::string& name) {
    // The guard inside Find ends when Find returns, so this one is needed for the deletion; the
    // identifier would otherwise be looked up in the wrong database.
    const store::DbGuard library(store::DB_LIBRARY);
    return Model_i::Get()->DeleteObject(Find(name));
}

namespace {

// SetValue hands these numbers out as error codes too, so changing one changes what its callers
// see.
int measureOf(const db_sketch_item_s& item) {  // 1 length 2 radius 3 angle 4 something else; 0: it has no value
    switch (item.kind) {
        case SKETCH_DISTANCE:
        case SKETCH_HORIZONTAL_DISTANCE:
        case SKETCH_VERTICAL_DISTANCE: return 1;
        case SKETCH_RADIUS: return 2;
        case SKETCH_ANGLE: return 3;
        case SKETCH_CHAMFER: return 4;
        default: return 0;
    }
}

}  // namespace

bool coSketchItem_c::GetValue(double& value) const {
    if (!measureOf(Record())) return false;
    value = Record().value;
    return true;
}

bool coSketchItem_c::SetValue(double value, int& error) {
    const int measure = measureOf(Record());
    // A value of -5 gives 2 for a radius and 3 for an angle. Error 4 stands for an item without a
    // value, for infinity or NaN, and for a chamfer that is not positive. The record changes only
    // when the error is 0.
    error = !measure || !std::isfinite(value) ? 4 : value > 0 ? 0 : measure;
    if (!error) Record().value = value;
    return !error;
}
