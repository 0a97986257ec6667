// Lines, areas, symbols, files and links drawn by hand.

#include <algorithm>
#include <cmath>
#include <numbers>

#include "geometry/vector_math.h"
#include "plana/arcs.h"
#include "plana/commands/helpers.h"
#include "plana/commands/path.h"
#include "plana/making/tied_shapes.h"

using geometry::Distance;

namespace drawings {

namespace {

// Turns picked points into graphics in two ways. The commands for lines, areas, arcs and circles
// check their points and hand them to insertGraphic, which fills a record with the stored
// attributes, puts it into the current drawing and posts a rebuild; they return the new id, or 0
// if nothing was made. The commands for files, links and embedded objects go through framed
// instead and return an object that the caller owns and that isn't inserted here. onSheet drops
// the depth before points enter a record.
Vector_c onSheet(const Vector_c& p) { return {p.x, p.y, 0}; }  // picks may have a depth

int insertGraphic(int view, GrShape_e shape, std::vector<drVertex_s> points, double base = 0, double height = 0) {
    constexpr double farthest = 1e10;
    // Written as a negated "less than" so that NaN, which compares false, counts as far too and
    // the graphic is refused.
    const auto isFar = [](const drVertex_s& v) { return !(std::abs(v.point.x) < farthest && std::abs(v.point.y) < farthest); };
    if (std::ranges::any_of(points, isFar)) return 0;
    drGraphic_s record;
    record.shape = shape;
    takeStored(record, shape);
    // Set again because the stored attributes are written into the whole record and may carry
    // another shape.
    record.shape = shape;
    record.view = view;
    const bool canBeRound = shape == GR_S_LINE || shape == GR_S_POLYLINE || shape == GR_S_POLYGON || shape == GR_S_RECTANGLE;
    // The rounding sits in the points that the stored attributes left in the record, so it must be
    // read before they are replaced. If it isn't 0, it overrides the bulge of each vertex; arcs
    // and clouds keep their own.
    const double roundness = canBeRound && !record.points.empty() ? record.points.front().bulge : 0;
    record.points = std::move(points);
    for (drVertex_s& vertex : record.points) vertex = {onSheet(vertex.point), roundness ? roundness : vertex.bulge};
    // A line has one segment, which starts at the first point, so a bulge on the last one would
    // have nothing to bend.
    if (shape == GR_S_LINE) record.points.back().bulge = 0;
    record.base = base;
    record.height = height;
    if (shape == GR_S_LINE || shape == GR_S_ARC) {
        // For a line or an arc the values passed in give way to the chord and the bulge times the
        // chord: a chord of 100 with bulge 0.2 gives base 100 and height 20.
        record.base = Distance(record.points[0].point, record.points[1].point);
        record.height = record.points[0].bulge * record.base;
    }
    if (!state().current || !state().current->Insert(record)) return 0;
    tieShape(record.id);
    all().PostEvent(GR_E_REBUILD, 0, record.id, view, GR_O_GRAPHIC_OBJECT);
    return record.id;
}

std::vector<drVertex_s> corners(const std::vector<Vector_c>& points) {  // doubles left out
    std::vector<drVertex_s> all;
    // Compared with the last point kept, not with the one before, so small steps add up: of x = 0,
    // 0.006 and 0.012 the second goes and the third stays.
    for (const Vector_c& p : points)
        if (all.empty() || Distance(all.back().point, p) > 0.01) all.push_back({p, 0});
    return all;
}

}  // namespace

int DrawingCommands_i::CreateLine(int view, const Vector_c& a, const Vector_c& b) {
    return Distance(a, b) > 0.01 ? insertGraphic(view, GR_S_LINE, {{a, 0}, {b, 0}}) : 0;
}
int DrawingCommands_i::CreatePolyline(int view, const std::vector<Vector_c>& points) {
    const std::vector<drVertex_s> v = corners(points);
    return v.size() < 2 ? 0 : insertGraphic(view, GR_S_POLYLINE, v);
}
int DrawingCommands_i::CreatePolygon(int view, const std::vector<Vector_c>& points) {
    std::vector<drVertex_s> v = corners(points);
    // An outline picked back to its start, A B C D A, is stored as A B C D.
    if (v.size() > 3 && Distance(v.front().point, v.back().point) < 0.01) v.pop_back();
    return v.size() < 3 ? 0 : insertGraphic(view, GR_S_POLYGON, v);
}
int DrawingCommands_i::CreateCloud(int view, const std::vector<Vector_c>& points) {
    double bulge = 0;
    const grclaPolygon_c outline = GetCloudOutline(view, points, bulge);
    return outline.GetCount() < 3 ? 0 : insertGraphic(view, GR_S_CLOUD, outline.Vertices(), cloudChord(), bulge);
}
int DrawingCommands_i::CreateRectangle(int view, const Vector_c& a, const Vector_c& b, const char* kind) {
    if (std::abs(a.x - b.x) <= 0.01 || std::abs(a.y - b.y) <= 0.01) return 0;
    constexpr struct {
        std::string_view kind;
        GrShape_e shape;
    } files[] = {{"asc", GR_S_TEXT_FILE}, {"dwg", GR_S_DWG}, {"link", GR_S_LINK}, {"link_drawing", GR_S_DRAWING_LINK}};
    for (const auto& file : files) {  // they lie in a rectangle
        // No kind, or one that isn't in the table, ends in the plain rectangle below.
        if (!kind || file.kind != kind) continue;
        drForeignObject_s inside;
        // Asked before the insertion, so that a refusal leaves no frame behind in the drawing.
        if (!callbacks().FillStoredAttributes(inside.type, file.shape, "", inside)) return 0;
        const int id = insertGraphic(view, file.shape, {{a, 0}, {b, 0}});
        return id && all().SetForeignObject(id, inside) ? id : 0;
    }
    return insertGraphic(view, GR_S_RECTANGLE, {{a, 0}, {b, 0}});
}
int DrawingCommands_i::CreateArc(int view, const Vector_c& start, const Vector_c& to, const Vector_c& middle) {
    const Vector_c from = onSheet(start), centre = onSheet(middle);
    if (Distance(from, onSheet(to)) < 0.01 || Distance(from, centre) < 0.01 || Distance(onSheet(to), centre) < 0.01) return 0;
    const Vector_c a = from - centre, b = onSheet(to) - centre;
    // The signed angle from a to b; a full turn is added where it isn't positive, so the arc runs
    // counter-clockwise. Around 0,0 with a = (10,0) and b = (0,-5) it is -90 degrees, thus 270,
    // and the end is put at (0,-10).
    double sweep = std::atan2(a.x * b.y - a.y * b.x, a.x * b.x + a.y * b.y);
    if (sweep <= 0) sweep += 2 * std::numbers::pi;
    const Vector_c end = centre + geometry::Normalised(b) * geometry::Length(a);  // on the circle through the first point
    if (Distance(from, end) < 0.01) return 0;                                     // nothing, or all round
    return insertGraphic(view, GR_S_ARC, {{from, BulgeOfSweep(sweep)}, {end, 0}});
}
int DrawingCommands_i::CreateCircle(int view, const Vector_c& centre, const Vector_c& passing) {
    // Flattened first, so that depth doesn't enlarge the circle. The record gets the centre as its
    // one point and the diameter as base: a pick 3 across and 4 up gives radius 5 and base 10.
    const double radius = Distance(onSheet(centre), onSheet(passing));
    return radius > 0.01 ? insertGraphic(view, GR_S_CIRCLE, {{centre, 0}}, 2 * radius) : 0;
}

grclaPolygon_c DrawingCommands_i::GetCloudOutline(int, const std::vector<Vector_c>& points, double& bulge) {
    std::vector<drVertex_s> v = corners(points);
    if (v.size() > 3 && Distance(v.front().point, v.back().point) < 0.01) v.pop_back();
    if (v.size() < 3) return {};
    bulge = cloudBulge;
    return grclaPolygon_c(v);
}

// Files and links
// -------------------------------------------------------------------------------------------------------------------------------

namespace {

template <class T>
std::unique_ptr<T> framed(grclaView_c& view, const Vector_c& at, const std::string& name, drSize_s size, const drSize_s& natural) {
    auto object = std::make_unique<T>();
    // The shape that the new object already has chooses the stored attributes. View, name, size
    // and position are set after them and so prevail.
    takeStored(static_cast<drGraphic_s&>(object->Record()), static_cast<drGraphic_s&>(object->Record()).shape);
    object->SetView(view.GetWorld() ? view.GetWorld() : 10);
    object->SetName(name);
    // Width and height are replaced independently when they are 0, negative or NaN. Asked for 50
    // by 0 with a natural size of 100 by 70 and a scale of 20, the object is set to 1000 by 1400.
    if (!(size.width > 0)) size.width = natural.width;
    if (!(size.height > 0)) size.height = natural.height;
    const double scale = all().GetViewScale(view.GetWorld());
    object->SetSize(size.width * scale, size.height * scale);
    object->SetPosition(at);
    return object;
}

}  // namespace

std::unique_ptr<grclaTextFile_c> DrawingCommands_i::CreateTextFile(grclaView_c& view, const Vector_c& at, const std::string& file,
                                                                   const drSize_s& size, int scaling) {
    auto object = framed<grclaTextFile_c>(view, at, file, size, all().GetTextFileSize(file, drFont_c()));
    object->SetScalingType(scaling);
    return object;
}

std::unique_ptr<grclaDrawingLink_c> DrawingCommands_i::CreateDrawingLink(grclaView_c& view, const Vector_c& at, int drawing,
                                                                         const std::string& extraInfo, const drSize_s& size, int scaling) {
    drSize_s natural{100, 70};
    all().GetPaperSize(drawing, natural.width, natural.height);
    auto object = framed<grclaDrawingLink_c>(view, at, "", size, natural);
    // If the link is refused, the half-made object is freed with its pointer and the caller gets
    // null.
    if (!object->SetLinkedDrawing(drawing)) return nullptr;
    object->SetExtraInfo(extraInfo);
    object->SetScalingType(scaling);
    return object;
}

std::unique_ptr<grclaEmbeddedObject_c> DrawingCommands_i::CreateEmbeddedObject(grclaView_c& view, const Vector_c& at,
                                                                               const std::string& file, double sx, double sy) {
    auto object = framed<grclaEmbeddedObject_c>(view, at, file, {}, all().GetEmbeddedObjectSize(file, sx, sy));
    object->SetScale(sx > 0 ? sx : 1, sy > 0 ? sy : 1);
    return object;
}

std::unique_ptr<grclaLink_c> DrawingCommands_i::CreateLinkObject(grclaView_c& view, const Vector_c& at, const std::string& address,
                                                                 const std::string& text, double width, double height, int type) {
    const std::string shown = text.empty() ? address : text;
    // The natural width follows the words shown, which are the address if there is no text: words
    // 28 wide get a frame of 30 by 5.
    auto object = framed<grclaLink_c>(view, at, address, {width, height}, {all().GetTextWidth(shown, drFont_c()) + 2, 5});
    object->SetExtraInfo(text);
    object->SetScalingType(type);
    return object;
}

int DrawingCommands_i::GetPointCount(const char* kind) {
    // Null counts as an empty kind and needs one point. The four names must match the table in
    // CreateRectangle, which spans those kinds between two corners.
    const std::string_view k = kind ? kind : "";
    return k == "asc" || k == "dwg" || k == "link" || k == "link_drawing" ? 2 : 1;
}

}  // namespace drawings
