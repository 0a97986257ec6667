/*
 * Gives .NET code the solid of an object: a corner of its box, its edges, its cuts with a line or
 * a plane, or all its faces. Each request holds a SolidScope_c, which sets the mode, picks the
 * shape and makes the solid, in this order, and takes all of it back at the end. What doesn't fit
 * into a record comes in portions: the caller sends the place to start from, and the result code
 * says whether more follows. Only the faces go out in memory of their own, which the caller then
 * owns.
 */
#include <cstdlib>
#include <vector>

#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "openapi/model/core_interface.h"
#include "openapi/model/solid_records.h"
#include "voluma/query_interface.h"

namespace {

constexpr const char* bothShapes = "dotPluginInterface_ci::GetSolid - Cannot be both unfolded and undeformed (yet)";

// Types that aren't listed, 2 and 3 among them, keep the usual mode; 3 differs only in what
// SolidScope_c passes to sol_create.
unsigned modeOf(dotSolidType_t type, const dotSolidRequest_t& request) {
    unsigned mode = solids::ModeUsual;
    switch (type) {
        case 0: mode = solids::ModeBody; break;
        case 1: mode = solids::ModeBody | solids::ModeFittings; break;
        case 4: mode = solids::ModeBody | solids::ModeFittings | solids::ModePlaneCuts; break;
        case 5: mode = solids::ModeUsual & ~solids::ModeFatherCuts; break;
        case 6: mode = solids::ModeUsual & ~solids::ModeBoltHoles; break;
    }
    // In the request a 2 means yes; other values leave the mode as it is.
    if (request.isUndeformed == 2) mode |= solids::ModeUndeformed;
    if (request.isUnwrapped == 2) mode |= solids::ModeUnwrapped;
    return mode;
}

// Picks the unfolded or undeformed shape for the making of the solid and puts the former one back
// afterwards. If neither is wanted or none could be made, shape stays 0 and there is nothing to
// undo.
class ShapeScope_c {  // while it lives, a part may have another shape
public:
    ShapeScope_c(int id, const dotSolidRequest_t& request) : before(models().GetShape(id)) {
        const bool isUnfolded = request.isUnfolded == 2, isUndeformed = request.isUndeformed == 2;
        qzAssert(!(isUnfolded && isUndeformed), bothShapes);
        if (isUnfolded) shape = models().MakeUnfolded(id);
        // When both are asked for, the unfolded shape wins, and the undeformed one is made only if
        // there is no unfolded one.
        if (isUndeformed && !shape) shape = models().MakeUndeformed(id);
        if (shape) models().SelectShape(shape);
    }
    ~ShapeScope_c() {
        if (!shape) return;
        // The former shape is selected first, so that the one being released is no longer in use.
        models().SelectShape(before);
        models().ReleaseShape(shape);
    }
    // A copy would release the same shape twice.
    ShapeScope_c(const ShapeScope_c&) = delete;
    ShapeScope_c& operator=(const ShapeScope_c&) = delete;

private:
    const int before;
    int shape = 0;
};

// The order of the members matters. They are made from top to bottom, so mode and shape are in
// place when sol_create runs, which isn't told of them; they end in reverse, so the solid goes
// before the shape that it was made from.
struct SolidScope_c {  // while it lives, solids are made as the caller wants them
    SolidScope_c(int id, dotSolidType_t type, const dotSolidRequest_t& request)
        : mode(modeOf(type, request)), shape(id, request), solid(solids::GetQueryInterface()->sol_create(id, type == 3 ? -1 : 0)) {}

    const solids::SolidMode mode;
    const ShapeScope_c shape;
    const solids::Solid_t solid;  // null: none
};

int giveCorner(const solids::Solid_t& solid, dotSolidRecord_s& record) {
    geometry::Extrema_c box;
    if (!solids::GetSolidExtrema(solid, box)) return 0;
    // Query 4 asks for the smallest corner, 5 for the largest.
    record.corner = record.query == 4 ? box.min : box.max;
    return 1;
}

// Answers 4 while edges remain and 5 with the last portion. If a record held 100, a solid with 250
// edges would take firstEdge 0, 100 and 200, with the answers 4, 4 and 5.
int giveEdges(const solids::Solid_t& solid, dotSolidRecord_s& record) {
    if (!solid) return 0;
    constexpr int32_t kinds[] = {0, 1, 1, 2, 0};  // by solids::EdgeType_e
    // A negative start counts as 0. One behind the end gives no edges and the answer 5.
    const size_t size = solid->edges.size(), from = std::min<size_t>(std::max(record.firstEdge, 0), size);
    record.edgeCount = int(std::min<size_t>(size - from, dotSolidRecord_s::mostEdges));
    for (int i = 0; i < record.edgeCount; ++i) {
        const solids::Edge_s& edge = solid->edges[from + i];
        const Vector_c a = geometry::ToLocal(solid->vertices[edge.a]), b = geometry::ToLocal(solid->vertices[edge.b]);
        // The clamp keeps a type outside the table from reading beyond it.
        record.kinds[i] = kinds[std::clamp<int>(edge.type, 0, 4)];
        record.startX[i] = a.x;
        record.startY[i] = a.y;
        record.startZ[i] = a.z;
        record.endX[i] = b.x;
        record.endY[i] = b.y;
        record.endZ[i] = b.z;
    }
    return from + record.edgeCount < size ? 4 : 5;
}

// The length of the cross product is twice the area of the triangle, so points that coincide or
// lie on one line are refused: (0,0,0), (1,0,0), (2,0,0) give 0, while (0,1,0) as the third gives
// 1. The 9 numbers are the three points read in one row.
bool spanPlane(const Vector_c p[3]) {
    return dotAreNumbers({&p[0].x, 9}) && geometry::Length(geometry::Cross(p[1] - p[0], p[2] - p[0])) > 1e-6;
}

int givePoints(std::span<const Vector_c> points, dotIntersectionSolidRecord_s& record) {
    return record.count = dotWritePoints(points, record.found);
}

// A line that misses the solid is no failure: the answer is 1 and the count 0.
int intersectLine(const solids::Solid_t& solid, dotIntersectionSolidRecord_s& record) {
    std::vector<Vector_c> points;
    if (!solid || !dotAreNumbers({&record.points[0].x, 6})) return 0;
    solids::IntersectLine(solid, record.points[0], record.points[1], points);
    givePoints(points, record);
    return 1;
}

// The sign is tested before the conversion, which would make a huge number of a negative one.
template <class List>
bool has(const List& list, int at) {
    return at >= 0 && size_t(at) < list.size();
}

// Picks polygon and loop by the caller's numbers and answers the number of points written, unlike
// the functions below, which answer with a code.
int takeLoop(const solids::Section_s& section, dotIntersectionSolidRecord_s& record) {
    if (!has(section.polygons, record.second) || !has(section.polygons[record.second].loops, record.third)) return 0;
    return givePoints(section.polygons[record.second].loops[record.third].points, record);
}

// The points of a loop from one on: 3 there are more, 2 another loop follows, 1 none.
int takeFrom(const std::vector<solids::SectionLoop_s>& loops, dotIntersectionSolidRecord_s& record) {
    // The caller has to check record.second first, as takeOfPour and takeNext do.
    const std::vector<Vector_c>& points = loops[record.second].points;
    const size_t from = std::min<size_t>(std::max(record.third, 0), points.size());
    givePoints(std::span(points).subspan(from), record);
    // If 100 points fit, a loop of 250 is fetched with third at 0, 100 and 200: the answers are 3,
    // 3, and then 2 or 1.
    return from + record.count < points.size() ? 3 : has(loops, record.second + 1) ? 2 : 1;
}

int takeOfPour(const solids::Section_s& section, dotIntersectionSolidRecord_s& record) {
    // GetIntersectionSolid has already turned away a section without polygons, so the first one
    // exists.
    const auto& loops = section.polygons[0].loops;
    return has(loops, record.second) ? takeFrom(loops, record) : 0;
}

// Walks polygons by first, loops by second and points by third. 4 sends the caller to the next
// polygon, 1 ends the walk. Two polygons with one short loop each give 4 for the first and 1 for
// the second.
int takeNext(const solids::Section_s& section, dotIntersectionSolidRecord_s& record) {
    if (!has(section.polygons, record.first)) return 1;
    const auto& loops = section.polygons[record.first].loops;
    if (!has(loops, record.second)) return 4;
    const int next = takeFrom(loops, record);
    return next == 1 && has(section.polygons, record.first + 1) ? 4 : next;
}

template <class T>
T* copyForCaller(const std::vector<T>& list) {
    // At least one element is asked for, since malloc may answer null for zero bytes and an empty
    // list would look like a lack of memory. The elements are copied into raw memory, so T must be
    // a plain type.
    T* memory = static_cast<T*>(std::malloc(std::max<size_t>(list.size(), 1) * sizeof(T)));  // where .NET code frees COM task memory
    if (memory) std::ranges::copy(list, memory);
    return memory;
}

}  // namespace

// The return value is 1 even when nothing was found; the outcome is in record.result. The count is
// cleared first, so a corner query leaves no old number there.
int dotPluginInterface_ci::GetSolid(dotSolidRecord_s& record) {
    record.edgeCount = 0;
    const SolidScope_c scope(record.id, record.type, record.request);
    const bool isCorner = record.query == 4 || record.query == 5;
    record.result = isCorner                                       ? giveCorner(scope.solid, record)
                    : qzAssert(record.query == 8, "Invalid query") ? giveEdges(scope.solid, record)
                                                                   : 0;
    return 1;
}

// Mode 1 cuts with the line through two points, 2 picks a loop of a plane cut, 3 walks through all
// of them. Count and result are cleared first, so every early return leaves them at 0.
int dotPluginInterface_ci::GetIntersectionSolid(dotIntersectionSolidRecord_s& record) {
    record.count = record.result = 0;
    const SolidScope_c scope(record.id, record.type, record.request);
    if (record.mode == 1) return record.result = intersectLine(scope.solid, record);
    // Three points that span no plane are refused before the cut is calculated.
    if (!scope.solid || (record.mode != 2 && record.mode != 3) || !spanPlane(record.points)) return 0;
    const solids::Section_s section = solids::IntersectPlane(scope.solid, record.points);
    if (section.polygons.empty()) return 0;
    const bool isPour = models().dbGetObjectType(record.id) == DB_POUR_OBJECT;
    // Mode 3 walks pours like other objects. In mode 2 a pour answers with the codes of takeFrom,
    // other objects with the number of points.
    return record.result = record.mode == 3 ? takeNext(section, record) : isPour ? takeOfPour(section, record) : takeLoop(section, record);
}

int dotExportGetSolid2(int id, int type, int unfolded, int undeformed, int unwrapped, int query, Vector_c** vertices, int32_t* vertexCount,
                       Vector_c** normals, int32_t* faceCount, int32_t** index, int32_t* indexCount) {
    // The parameters have no names because only their pointers matter: passing them through
    // dotServeModel refuses the call if one of the six is null. The outputs are written after all
    // lists are complete.
    const auto give = [&](auto&...) {
        if (!qzAssert(query == 6, "Invalid query")) return 0;
        const SolidScope_c scope(id, type, {unfolded, undeformed, unwrapped});
        if (!scope.solid) return 0;
        std::vector<Vector_c> points, directions;
        std::vector<int32_t> places;
        // Each face puts its first point into places, and then the first point of each of its
        // loops. A first face with loops of 4 and 3 points gives 0, 0, 4, and the next face starts
        // with 7.
        for (const solids::Face_s& face : scope.solid->faces) {
            directions.push_back(geometry::DirectionToLocal(face.normal));
            places.push_back(int32_t(points.size()));
            for (int i = 0; i < face.loopCount; ++i) {
                places.push_back(int32_t(points.size()));
                for (const int vertex : scope.solid->loops[size_t(face.firstLoop + i)].vertices)
                    points.push_back(geometry::ToLocal(scope.solid->vertices[vertex]));
            }
        }
        *vertices = copyForCaller(points);
        *vertexCount = int32_t(points.size());
        *normals = copyForCaller(directions);
        *faceCount = int32_t(directions.size());
        *index = copyForCaller(places);
        *indexCount = int32_t(places.size());
        return 1;
    };
    dotServeModel(give, vertices, vertexCount, normals, faceCount, index, indexCount);
    return 5;
}
