/*
 * Gives lines, arcs, circles, rectangles, polygons and clouds their own view of one common graphic
 * record. A vertex holds the bulge of the edge that starts there, while base and height change
 * meaning with the kind: chord and arc height for lines and arcs, the diameter in base for
 * circles, chord and bulge for clouds. Foreign graphics carry a second block, `foreign`, which
 * Select loads and which Insert and Modify write after the record.
 */
#include "plana/classes/graphics.h"

#include <algorithm>
#include <cmath>

#include "geometry/vector_math.h"
#include "plana/arcs.h"
#include "plana/commands/path.h"
#include "plana/state.h"

using geometry::Distance;

namespace {

// A missing point yields a shared default instead of reading past the end; it is static because a
// reference is returned. Getters tell by their result whether both points were there.
const Vector_c& pointOf(const drGraphic_s& g, size_t i) {
    static const Vector_c none;
    return i < g.points.size() ? g.points[i].point : none;
}

bool setEnds(drGraphic_s& g, const Vector_c& start, const Vector_c& end, double bulge) {
    g.points = {{start, bulge}, {end, 0}};
    // Base and height must follow the points: a chord of 100 with bulge 0.5 stores a height of 50.
    g.base = Distance(start, end);
    g.height = bulge * g.base;
    return true;
}

double bulgeOf(const drGraphic_s& g) { return g.points.empty() ? 0 : g.points[0].bulge; }

bool polygonOf(const drGraphic_s& g, grclaPolygon_c& polygon, double& bulge) {
    polygon = grclaPolygon_c(g.points);
    // Only the first vertex's bulge is reported, whatever the other edges have.
    bulge = bulgeOf(g);
    return !g.points.empty();
}

bool setPolygon(drGraphic_s& g, const grclaPolygon_c& polygon, int least) {
    // A polygon with too few corners is refused before the record is touched.
    if (polygon.GetCount() < least) return false;
    g.points = polygon.Vertices();
    return true;
}

}  // namespace

bool drLine_c::GetPoints(Vector_c& start, Vector_c& end) const {
    start = pointOf(Fields(), 0);
    end = pointOf(Fields(), 1);
    return Fields().points.size() > 1;
}

// The old bulge is read before setEnds replaces the points. Being a ratio, it keeps the arc's form
// while its height grows with the chord.
bool drLine_c::SetPoints(const Vector_c& start, const Vector_c& end) { return setEnds(Fields(), start, end, GetBulge()); }
bool drLine_c::SetPointsAndBulge(const Vector_c& start, const Vector_c& end, double bulge) { return setEnds(Fields(), start, end, bulge); }
double drLine_c::GetBulge() const { return bulgeOf(Fields()); }

bool grclaArc_c::GetArcEndPoints(Vector_c& start, Vector_c& end) const {
    start = pointOf(Fields(), 0);
    end = pointOf(Fields(), 1);
    return Fields().points.size() > 1;
}

bool grclaArc_c::GetArcPoints(Vector_c& start, Vector_c& middle, Vector_c& end) const {
    if (!GetArcEndPoints(start, end)) return false;
    const double bulge = bulgeOf(Fields());
    // ArcOf needs a bulge other than 0, so a straight arc takes the middle of its chord.
    middle = drawings::IsStraight(bulge) ? (start + end) / 2 : drawings::ArcOf(start, end, bulge).Middle();
    return true;
}

bool grclaArc_c::SetArcPoints(const Vector_c& start, const Vector_c& end, double bulge) { return setEnds(Fields(), start, end, bulge); }

// Keeps both ends, the side and the choice between shorter and longer arc, and changes only the
// bulge.
bool grclaArc_c::SetArcRadius(double radius) {
    Vector_c start, end;
    if (!GetArcEndPoints(start, end)) return false;
    const double half = Distance(start, end) / 2;
    // No circle through both ends has a radius below half the chord. The negated comparison also
    // refuses NaN, and ends that coincide leave nothing to divide by.
    if (!(radius >= half) || half == 0) return false;
    const double before = bulgeOf(Fields());
    const double height = radius - std::sqrt(radius * radius - half * half);  // of the shorter arc
    // Ends 60 apart with radius 50 give a height of 50 - 40 = 10 and a bulge of 10/60. If the old
    // bulge was beyond 0.5, more than a half circle, the height is 100 - 10 = 90 and the bulge
    // 1.5.
    const double bulge = (std::abs(before) > 0.5 ? 2 * radius - height : height) / (2 * half);
    return setEnds(Fields(), start, end, before < 0 ? -bulge : bulge);
}

drCoordinateSystem_s grclaArc_c::GetCoordinateSystem() const {
    Vector_c start, end;
    // Fewer than two points, or a straight arc, have no centre to start from; the start point then
    // stands in for it.
    if (!GetArcEndPoints(start, end) || drawings::IsStraight(bulgeOf(Fields()))) return {start, end, start};
    const drawings::Arc_s arc = drawings::ArcOf(start, end, bulgeOf(Fields()));
    // acos(0) is a quarter turn, so the third point lies on the circle a quarter counter-clockwise
    // from the start, whichever way the arc runs.
    return {arc.centre, start, arc.At(arc.start + std::acos(0.0))};
}

Vector_c grclaCircle_c::GetCentre() const { return pointOf(Fields(), 0); }

bool grclaCircle_c::SetCentre(const Vector_c& centre) {
    // A circle has its centre as its only point; the size stays in base, untouched.
    Fields().points = {{centre, 0}};
    return true;
}

double grclaCircle_c::GetRadius() const { return Fields().base / 2; }

bool grclaCircle_c::SetRadius(double radius) {
    // Refuses zero, negative values and NaN; radius 25 is stored as base 50.
    if (!(radius > 0)) return false;
    Fields().base = 2 * radius;
    return true;
}

std::vector<Vector_c> drRectangle_c::GetCorners() const {
    const Vector_c a = pointOf(Fields(), 0), b = pointOf(Fields(), 1);
    // The two stored points may be any opposite corners; sorting them makes the result start at
    // the lower left and run counter-clockwise.
    const Vector_c low{std::min(a.x, b.x), std::min(a.y, b.y), 0}, high{std::max(a.x, b.x), std::max(a.y, b.y), 0};
    return {low, {high.x, low.y, 0}, high, {low.x, high.y, 0}};
}

bool drRectangle_c::GetPoints(Vector_c& a, Vector_c& b) const {
    a = pointOf(Fields(), 0);
    b = pointOf(Fields(), 1);
    return Fields().points.size() > 1;
}

bool drRectangle_c::SetPoints(const Vector_c& a, const Vector_c& b) {
    Fields().points = {{a, 0}, {b, 0}};
    // The points are stored in either case; false tells that the rectangle has no width or no
    // height.
    return a.x != b.x && a.y != b.y;
}

bool drPolygon_c::GetPolygon(grclaPolygon_c& polygon, double& bulge) const { return polygonOf(Fields(), polygon, bulge); }
bool drPolygon_c::SetPolygon(const grclaPolygon_c& polygon) { return setPolygon(Fields(), polygon, 3); }
bool drPolyline_c::GetPolylinePolygon(grclaPolygon_c& polygon, double& bulge) const { return polygonOf(Fields(), polygon, bulge); }
bool drPolyline_c::SetPolylinePolygon(const grclaPolygon_c& polygon) { return setPolygon(Fields(), polygon, 2); }

bool grclaCloud_c::GetCloudPolygon(grclaPolygon_c& polygon, double& bulge) const {
    const drGraphic_s& g = Fields();
    polygon = grclaPolygon_c(drawings::outlineOf(g));
    // For a cloud, height holds the bulge itself, not a length; at 0 the first vertex's bulge
    // answers.
    bulge = g.height != 0 ? g.height : bulgeOf(g);
    return !g.points.empty();
}

bool grclaCloud_c::SetCloudPolygon(const grclaPolygon_c& polygon, double bulge) {
    if (!setPolygon(Fields(), polygon, 3)) return false;
    // Must come before height is set: a height of 0 marks a cloud that has no chord yet, and an
    // existing cloud keeps its own.
    if (Fields().height == 0) Fields().base = drawings::cloudChord();
    Fields().height = bulge != 0 ? bulge : drawings::cloudBulge;
    return true;
}

// Files and links ---------------------------------------------------------------------------------------------------------------------

bool drForeignGraphic_c::Insert() { return drObject_c::Insert() && drawings::all().SetForeignObject(GetId(), foreign); }
// The foreign block is stored apart from the record, and only once the record itself has been
// written.
bool drForeignGraphic_c::Modify() { return drObject_c::Modify() && drawings::all().SetForeignObject(GetId(), foreign); }

bool drForeignGraphic_c::Select(int id) {
    if (!grclaPlaceable_c::Select(id)) return false;
    drawings::all().GetForeignObject(id, foreign);
    return true;
}

grclaPlaceable_c::Place_s drForeignGraphic_c::Places() {
    Place_s place{{}, &Graphic().fixed, nullptr, nullptr};
    // These pointers reach into the vector of points, so they hold only until it is replaced or
    // resized, as SetSize does.
    for (drVertex_s& v : Graphic().points) place.points.push_back(&v.point);
    return place;
}

bool drForeignGraphic_c::GetSize(double& width, double& height) const {
    const Vector_c size = pointOf(Graphic(), 1) - pointOf(Graphic(), 0);
    // The second point may lie on either side of the first, hence the absolute values.
    width = std::abs(size.x);
    height = std::abs(size.y);
    return Graphic().points.size() > 1;
}

bool drForeignGraphic_c::SetSize(double width, double height) {
    if (width < 0 || height < 0) return false;
    const Vector_c at = pointOf(Graphic(), 0);
    // The first point stays; the second is put to its right and above, even if it lay elsewhere
    // before.
    Graphic().points = {{at, 0}, {at + Vector_c{width, height, 0}, 0}};
    return true;
}

drFont_c drForeignGraphic_c::GetFont() const { return drFont_c(drFont_s{foreign.text_font, foreign.text_color, foreign.text_height}); }

// The font is kept in the foreign block, so it reaches the drawing with the next Insert or Modify.
bool drForeignGraphic_c::SetFont(const drFont_c& font, int) {
    const drFont_s record = font.Record();
    foreign.text_font = record.FontName;
    foreign.text_color = record.text_colour;
    foreign.text_height = record.height;
    return true;
}

// The link holds the drawing's database name, not its number, and looks the number up at each
// call.
int grclaDrawingLink_c::GetLinkedDrawing() const { return drawings::all().FindDrawing(foreign.identifier); }

bool grclaDrawingLink_c::SetLinkedDrawing(int drawing) {
    foreign.identifier = drawings::all().GetDatabaseNameOfDrawing(drawing);
    // An empty name means that the drawing could not be named; the former link has been
    // overwritten by then.
    return !foreign.identifier.empty();
}

// Plug-in objects -----------------------------------------------------------------------------------------------------------------------

bool grclaPlugin_c::SetName(const std::string& name) {
    // The limit counts bytes, not characters.
    if (name.empty() || name.size() > 255) return false;
    Fields().name = name;
    return true;
}

bool grclaPlugin_c::Explode() {
    drawings::DrawingDb_c* db = drawings::owner(GetId());
    // Works on the store directly, without Modify; false when no drawing database owns the id.
    return db && db->store.Erase(GetId());
}

int grclaPlugin_c::IsPluginChild(int id, int, int) {
    const std::vector<int> fathers = drawings::all().GetAttachedRows(id, GR_O_PLUGIN);
    // Answers the identifier of the first plug-in object that the row is attached to, not just 1;
    // 0 means none.
    return fathers.empty() ? 0 : fathers.front();
}
