#include "openapi/drawings/graphic_exports.h"

#include <cmath>
#include <numbers>

#include "drawings/properties/stored_attributes.h"
#include "geometry/vector_math.h"
#include "openapi/drawings/client_lists.h"
#include "openapi/drawings/type_conversions.h"

namespace {

constexpr double degree = std::numbers::pi / 180;

// --- Looks -------------------------------------------------------------------------------------------------

bool tellAttributes(const drGraphic_s& from, dotGrOpenAttributes_t& out) {
    out.arrow = {from.arrow.position, from.arrow.type, from.arrow.height, from.arrow.width};
    out.lineColour = from.color;
    return dotGrCheckSmallCode(false, from.linetype, out.lineType);
}

bool tellAttributes(const drGraphic_s& from, dotGrClosedAttributes_t& out) {
    out.hatch = dotGrTellHatch(from.hatch);
    out.hatchOffsetX = from.hatch_offset_x;
    out.hatchOffsetY = from.hatch_offset_y;
    out.lineColour = from.color;
    out.bulge = from.points.empty() ? 0 : from.points.front().bulge;
    return dotGrCheckSmallCode(false, from.linetype, out.lineType);
}

void takeLine(int lineType, int colour, drGraphic_s& out) {
    dotGrTakeSmallCode(false, lineType, out.linetype);
    out.color = colour;
}

bool takeAttributes(const dotGrOpenAttributes_t& from, drGraphic_s& out) {
    if (!dotAreNumbers({&from.arrow.height, 2})) return false;
    out.arrow = {from.arrow.position, from.arrow.type, from.arrow.height, from.arrow.width};
    takeLine(from.lineType, from.lineColour, out);
    return true;
}

bool takeAttributes(const dotGrClosedAttributes_t& from, drGraphic_s& out) {
    const double numbers[] = {from.hatch.angle, from.hatch.scaleX, from.hatch.scaleY, from.hatchOffsetX, from.hatchOffsetY};
    if (!dotAreNumbers(numbers)) return false;
    dotGrTakeHatch(from.hatch, out.hatch);
    out.hatch_offset_x = from.hatchOffsetX;
    out.hatch_offset_y = from.hatchOffsetY;
    takeLine(from.lineType, from.lineColour, out);
    return true;
}

// --- Shapes ------------------------------------------------------------------------------------------------

void tellShape(const drLine_c& line, dotGrLine_t& out) {
    line.GetPoints(out.start, out.end);
    out.bulge = line.GetBulge();
}

bool takeShape(const dotGrLine_t& from, drLine_c& line) {
    return dotAreNumbers({&from.start.x, 7}) && line.SetPointsAndBulge(from.start, from.end, from.bulge);
}

double radiusOf(double chord, double bulge) { return bulge == 0 ? 0 : chord * (0.25 + bulge * bulge) / (2 * bulge); }

void tellShape(const grclaArc_c& arc, dotGrArc_t& out) {
    arc.GetArcEndPoints(out.start, out.end);
    const double chord = geometry::Distance(out.start, out.end);
    out.radius = chord > 0 ? radiusOf(chord, arc.Fields().points.front().bulge) : 0;
}

bool takeShape(const dotGrArc_t& from, grclaArc_c& arc) {
    if (!dotAreNumbers({&from.start.x, 7})) return false;
    dotGrArc_t before{};
    tellShape(arc, before);  // the radius alone does not tell whether it is more than a half circle: what has not changed stays
    if (before.start == from.start && before.end == from.end && before.radius == from.radius && from.radius != 0) return true;
    const double chord = geometry::Distance(from.start, from.end), radius = std::abs(from.radius);
    const double height = radius - std::sqrt(std::max(radius * radius - chord * chord / 4, 0.0));
    const double bulge = 2 * radius < chord ? 0 : chord <= 0.01 ? 0.5 : std::copysign(height / chord, from.radius);
    return arc.SetArcPoints(from.start, from.end, bulge);
}

template <class Record>
void tellOutline(int id, const drGraphic_s& graphic, Record& out) {
    dotGrSetPointListFromObject(id);
    out.bulge = graphic.points.empty() ? 0 : graphic.points.front().bulge;
}

// One bulge is told for all edges, which may have others. What has not changed stays.
grclaPolygon_c sentOutline(double bulge, const std::vector<drVertex_s>& before) {
    grclaPolygon_c polygon(dotGrGetPointList());
    const bool isTold = !before.empty() && polygon.GetCount() == std::ssize(before) && bulge == before.front().bulge;
    for (int i = 0; i < polygon.GetCount(); ++i) polygon.SetBulgeAt(i, isTold ? before[size_t(i)].bulge : bulge);
    return polygon;
}

void tellShape(const drPolyline_c& line, dotGrPolyline_t& out) { tellOutline(line.GetId(), line.Fields(), out); }

bool takeShape(const dotGrPolyline_t& from, drPolyline_c& line) {
    return dotAreNumbers({&from.bulge, 1}) && line.SetPolylinePolygon(sentOutline(from.bulge, line.Fields().points));
}

void tellShape(const drPolygon_c& polygon, dotGrPolygon_t& out) { tellOutline(polygon.GetId(), polygon.Fields(), out); }

bool takeShape(const dotGrPolygon_t& from, drPolygon_c& polygon) {
    return dotAreNumbers({&from.bulge, 1}) && polygon.SetPolygon(sentOutline(from.bulge, polygon.Fields().points));
}

void tellShape(const grclaCloud_c& cloud, dotGrPolygon_t& out) { tellOutline(cloud.GetId(), cloud.Fields(), out); }
bool takeShape(const dotGrPolygon_t& from, grclaCloud_c& cloud) {  // the library lays the arcs
    const std::vector<drVertex_s>& before = cloud.Fields().points;
    if (!before.empty() && from.bulge == before.front().bulge &&
        std::ranges::equal(dotGrGetPointList(), before, {}, {}, &drVertex_s::point))
        return true;  // its arcs may have another size than those that are laid now
    double bulge = from.bulge;
    const grclaPolygon_c outline = dotGrLibrary().GetCloudOutline(dotGrViewIdToWorld(from.head.view.id), dotGrGetPointList(), bulge);
    return dotAreNumbers({&bulge, 1}) && cloud.SetCloudPolygon(outline, bulge);
}

// One that doesn't stand upright is stored as a polygon, as the editor does. The edges of both can be round, outwards above 0.
void tellShape(const drRectangle_c& rectangle, dotGrRectangle_t& out) {
    const std::vector<drVertex_s>& points = rectangle.Fields().points;
    const bool isTurned = rectangle.Fields().shape == GR_S_POLYGON;
    out.start = points.front().point;
    out.end = points[isTurned ? 2 : 1].point;
    out.bulge = isTurned ? -points.front().bulge : points.front().bulge;
    const Vector_c edge = points[1].point - points[0].point;
    out.angle = isTurned ? std::remainder(std::atan2(edge.y, edge.x) / degree, 180) : 0;
}

bool takeShape(const dotGrRectangle_t& from, drRectangle_c& rectangle) {
    if (!dotAreNumbers({&from.start.x, 6}) || !dotAreNumbers({&from.bulge, 1}) || !dotAreNumbers({&from.angle, 1})) return false;
    drGraphic_s& graphic = rectangle.Fields();
    if (std::abs(std::remainder(from.angle, 90)) < 1e-6) {
        graphic.shape = GR_S_RECTANGLE;
        const bool hasArea = rectangle.SetPoints(from.start, from.end);
        graphic.points.front().bulge = from.bulge;
        return hasArea || dotRefuse("the rectangle has no area");
    }
    const Vector_c along{std::cos(from.angle * degree), std::sin(from.angle * degree), 0}, across{-along.y, along.x, 0};
    const Vector_c diagonal = from.end - from.start;
    const double length = geometry::Dot(diagonal, along), width = geometry::Dot(diagonal, across);
    const double bulge = length * width < 0 ? from.bulge : -from.bulge;  // its corners run clockwise then
    graphic.shape = GR_S_POLYGON;
    graphic.points = {{from.start, bulge}, {from.start + along * length, bulge}, {from.end, bulge}, {from.start + across * width, bulge}};
    return std::abs(length * width) > 1e-9 || dotRefuse("the rectangle has no area");
}

std::unique_ptr<drRectangle_c> findRectangle(const dotGrRecord_t& head) {
    if (auto upright = dotGrFind<drRectangle_c>(head)) return upright;
    const auto polygon = dotGrFind<drPolygon_c>(head);
    if (!polygon || polygon->Fields().points.size() != 4) return nullptr;
    std::unique_ptr<drRectangle_c> rectangle = dotGrLibrary().GetRectangle(0, polygon->GetViewId());
    rectangle->Fields() = polygon->Fields();
    return rectangle;
}

void tellShape(const grclaCircle_c& circle, dotGrCircle_t& out) {
    out.centre = circle.GetCentre();
    out.radius = circle.GetRadius();
}

bool takeShape(const dotGrCircle_t& from, grclaCircle_c& circle) {
    return dotAreNumbers({&from.centre.x, 4}) && circle.SetCentre(from.centre) && circle.SetRadius(from.radius);
}

// --- Requests ----------------------------------------------------------------------------------------------

template <class Record, class Graphic>
bool tell(const Graphic& graphic, Record& record) {
    dotGrFillObjectIdentifiers(record.head, graphic);
    record.visibility = dotGrReadVisibility(graphic);
    tellShape(graphic, record);
    tellAttributes(graphic.Fields(), record.attributes);
    return true;
}

template <class Record, class Graphic>
bool store(Record& record, Graphic& graphic, bool isNew) {
    const int world = dotGrViewIdToWorld(record.head.view.id);
    if (!world || !takeShape(record, graphic) || !takeAttributes(record.attributes, graphic.Fields())) return false;
    graphic.SetView(world);
    if (!(isNew ? graphic.Insert() : graphic.Modify())) return false;
    if (dotGrHideObject(graphic.GetId(), world, record.visibility.request)) graphic.Select();
    return tell(graphic, record);
}

template <class Record, class Graphic>
struct Kind_s {
    static bool Insert(Record& record) {
        const auto graphic = Make();
        return graphic && store(record, *graphic, true);
    }
    static bool Modify(Record& record) {
        const auto graphic = Find(record.head);
        return graphic && store(record, *graphic, false);
    }
    static bool Select(Record& record) {
        const auto graphic = Find(record.head);
        return graphic && tell(*graphic, record);
    }
    static uint32_t Serve(Record* record, bool hasPoints, const char* illegal = "!\"Illegal QueryType.\"",
                          const char* call = __builtin_FUNCTION()) {
        const dotGrRules_t rules{.hasLists = hasPoints, .illegal = illegal, .marksQuery = true};
        return dotGrServe(record, {.remove = dotGrDelete, .insert = Insert, .modify = Modify, .select = Select, .rules = rules}, call);
    }

private:
    static std::unique_ptr<Graphic> Find(const dotGrRecord_t& head) {
        if constexpr (std::is_same_v<Graphic, drRectangle_c>)
            return findRectangle(head);
        else
            return dotGrFind<Graphic>(head);
    }
    static std::unique_ptr<Graphic> Make() {
        auto& library = dotGrLibrary();
        if constexpr (std::is_same_v<Graphic, drLine_c>) return library.GetLine(0, dotGrSheetWorld);
        if constexpr (std::is_same_v<Graphic, grclaArc_c>) return library.GetArc(0, dotGrSheetWorld);
        if constexpr (std::is_same_v<Graphic, drPolyline_c>) return library.GetPolyline(0, dotGrSheetWorld);
        if constexpr (std::is_same_v<Graphic, drPolygon_c>) return library.GetPolygon(0, dotGrSheetWorld);
        if constexpr (std::is_same_v<Graphic, grclaCloud_c>) return library.GetCloud(0, dotGrSheetWorld);
        if constexpr (std::is_same_v<Graphic, drRectangle_c>) return library.GetRectangle(0, dotGrSheetWorld);
        if constexpr (std::is_same_v<Graphic, grclaCircle_c>) return library.GetCircle(0, dotGrSheetWorld);
    }
};

// --- Saved attributes --------------------------------------------------------------------------------------

template <class Attributes>
int readFile(Attributes& attributes, int shape) {
    drGraphic_s graphic;
    graphic.shape = shape;
    const std::string file = dotRead(attributes.file);
    if (!shape || file.empty() || !gr_stored_attributes_to_record(GR_O_GRAPHIC_OBJECT, shape, file, graphic)) return 0;
    return tellAttributes(graphic, attributes);
}

int unknownType() {
    qzAssert(false, "\"Unknown ObjectType\" && 0");
    return 0;
}

}  // namespace

uint32_t dotGrExportLineHandler(dotGrLine_t* line) { return Kind_s<dotGrLine_t, drLine_c>::Serve(line, false, "!\"Invalid QueryType!\""); }
uint32_t dotGrExportArcHandler(dotGrArc_t* arc) { return Kind_s<dotGrArc_t, grclaArc_c>::Serve(arc, false); }
uint32_t dotGrExportPolylineHandler(dotGrPolyline_t* line) { return Kind_s<dotGrPolyline_t, drPolyline_c>::Serve(line, true); }
uint32_t dotGrExportPolygonHandler(dotGrPolygon_t* polygon) { return Kind_s<dotGrPolygon_t, drPolygon_c>::Serve(polygon, true); }
uint32_t dotGrExportCloudHandler(dotGrPolygon_t* cloud) { return Kind_s<dotGrPolygon_t, grclaCloud_c>::Serve(cloud, true); }

uint32_t dotGrExportRectangleHandler(dotGrRectangle_t* rectangle) {
    return Kind_s<dotGrRectangle_t, drRectangle_c>::Serve(rectangle, false);
}

uint32_t dotGrExportCircleHandler(dotGrCircle_t* circle) { return Kind_s<dotGrCircle_t, grclaCircle_c>::Serve(circle, false); }

uint32_t dotGrExportOpenGraphicObjectAttributesHandler(dotGrOpenAttributes_t* attributes, int32_t type) {
    const int shape = type == DOT_GR_LINE ? GR_S_LINE : type == DOT_GR_ARC ? GR_S_ARC : type == DOT_GR_POLYLINE ? GR_S_POLYLINE : 0;
    const auto read = [shape](dotGrOpenAttributes_t& a) { return shape ? readFile(a, shape) : unknownType(); };
    return uint32_t(dotServe(read, attributes));
}

uint32_t dotGrExportClosedGraphicObjectAttributesHandler(dotGrClosedAttributes_t* attributes, int32_t type) {
    constexpr int shapes[] = {GR_S_POLYGON, GR_S_CIRCLE, GR_S_RECTANGLE, GR_S_CLOUD};
    const int shape = type >= DOT_GR_POLYGON && type <= DOT_GR_CLOUD ? shapes[type - DOT_GR_POLYGON] : 0;
    const auto read = [shape](dotGrClosedAttributes_t& a) { return shape ? readFile(a, shape) : unknownType(); };
    return uint32_t(dotServe(read, attributes));
}
