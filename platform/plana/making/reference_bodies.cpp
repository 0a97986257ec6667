/*
 * Turns the meshes and loose lines of reference models into bodies that a view can draw. Points
 * are brought into the view's system and clipped to its box there, then stored in the bodies in
 * global coordinates. Each piece of a model gets a body of its own for its triangles, while the
 * lines of all pieces share one. A body takes all its faces or lines first; finishing it then
 * gives nothing if it has no edges to show.
 */
#include "plana/making/reference_bodies.h"

#include <array>
#include <cmath>
#include <map>
#include <tuple>

#include "corpa/model/model.h"
#include "corpa/model/reference_shapes.h"
#include "corpa/records/reference.h"
#include "geometry/matrix_math.h"
#include "geometry/vector_math.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

using Polygon_t = std::vector<Vector_c>;  // in the view's system

// Inside is the distance from the side, negative beyond it: for an upper side at 100, a point at
// 30 gives 70 and one at 120 gives -20.
struct Side_s {  // of the view's box
    double Vector_c::*axis;
    double at;
    bool isUpper;
    double Inside(const Vector_c& p) const { return isUpper ? at - p.*axis : p.*axis - at; }
};

// Goes round the polygon, keeps the corners inside and adds a point where an edge crosses the
// side. A polygon wholly outside ends up empty, which the next sides can take as well.
void clip(Polygon_t& polygon, const Side_s& side) {
    Polygon_t left;
    for (size_t i = 0; i < polygon.size(); ++i) {
        const Vector_c &a = polygon[i], &b = polygon[(i + 1) % polygon.size()];
        const double da = side.Inside(a), db = side.Inside(b);
        // A corner exactly on the side is kept here, and the strict comparisons below don't add it
        // a second time.
        if (da >= 0) left.push_back(a);
        if ((da > 0 && db < 0) || (da < 0 && db > 0)) {
            const bool isTurned = std::tie(b.x, b.y, b.z) < std::tie(a.x, a.y, a.z);  // the neighbour gets the very same point
            // With da 30 and db -10 the point lies at 30 / 40 of the way from a to b, or, reckoned
            // from b, at -10 / -40, a quarter of the way back. Starting from the same end for both
            // neighbours avoids different rounding.
            left.push_back(isTurned ? b + (a - b) * (db / (db - da)) : a + (b - a) * (da / (da - db)));
        }
    }
    polygon = left;
}

// Joins the polygons of a mesh: corners at the same place become one vertex, and each edge gathers
// the faces that meet there. Which edges are drawn can only be told in Finish, when all faces are
// known.
class Body_c {
public:
    Body_c(int object, const geoTransformation_t& view, const drBox_s& room) : view(view), room(room) { body->object = object; }

    void AddFace(const Polygon_t& polygon) {
        Vector_c normal;
        // The sum is a normal twice as long as the polygon's area, so slivers with practically no
        // area are dropped before they are normalised.
        for (size_t i = 0; i < polygon.size(); ++i) normal += geometry::Cross(polygon[i], polygon[(i + 1) % polygon.size()]);
        if (geometry::Length(normal) < 1e-3) return;
        normal = geometry::Normalised(normal);
        // The same index serves faces, loops and normals, so nothing may be added to one of them
        // before the last early return.
        const int face = int(body->faces.size());
        solids::Loop_s loop;
        loop.face = face;
        for (const Vector_c& p : polygon) {
            const int vertex = Vertex(p);
            // Corners that fall together as one vertex must not leave an edge from a vertex to
            // itself. Fewer than three different ones in a row make no face.
            if (loop.vertices.empty() || loop.vertices.back() != vertex) loop.vertices.push_back(vertex);
        }
        while (loop.vertices.size() > 1 && loop.vertices.front() == loop.vertices.back()) loop.vertices.pop_back();
        if (loop.vertices.size() < 3) return;
        // The lower vertex comes first in the key, so that two neighbours find the same entry
        // though they run along the edge in opposite directions.
        for (size_t i = 0; i < loop.vertices.size(); ++i)
            beside[std::minmax(loop.vertices[i], loop.vertices[(i + 1) % loop.vertices.size()])].push_back(face);
        solids::Face_s shown;
        shown.solid = body.get();
        shown.index = shown.firstLoop = face;
        shown.loopCount = 1;
        constexpr double edgewise = 1e-5;  // hides nothing, but its rim is seen
        // The face that is shown always turns to the viewer, whichever way the mesh has it. The
        // normal as it was is kept in normals, where IsSeen needs its sign.
        const Vector_c toViewer = normal.z < 0 ? -normal : normal;
        shown.normal = geometry::TransformDirection(view.toGlobal, {toViewer.x, toViewer.y, std::max(toViewer.z, edgewise)});
        body->faces.push_back(shown);
        body->loops.push_back(loop);
        normals.push_back(normal);
    }

    solids::Solid_t Finish() {
        // An edge between two faces is drawn if IsSeen says so, one with a single face unless the
        // view's border has cut it there, and one with three or more in any case.
        for (const auto& [ends, faces] : beside) {
            if (faces.size() == 2 && !IsSeen(normals[size_t(faces[0])], normals[size_t(faces[1])])) continue;
            if (faces.size() == 1 && IsAtBorder(ends.first, ends.second)) continue;
            solids::Edge_s edge;
            edge.solid = body.get();
            edge.index = int(body->edges.size());
            edge.a = ends.first;
            edge.b = ends.second;
            edge.left = faces.front();
            // For an edge with a single face, left and right are the same.
            edge.right = faces.back();
            body->edges.push_back(edge);
        }
        return body->edges.empty() ? nullptr : body;
    }

private:
    static bool IsSeen(const Vector_c& a, const Vector_c& b) {
        constexpr double flat = 0.9999, round = 0.86;  // cosines: 30 degrees and less are steps of one round face
        const double cosine = geometry::Dot(a, b);
        // A right angle has the cosine 0 and is drawn. Facets 15 degrees apart have 0.97 and show
        // only where one faces the viewer and the other doesn't, as the outline of a round face.
        // Nearly flat neighbours never show.
        return cosine < round || (cosine < flat && (a.z > 0) != (b.z > 0));
    }
    bool IsAtBorder(int a, int b) const {  // where the picture ends, but not the piece
        // Wider than the steps of 0.02 in Vertex, since a corner may have been moved to the place
        // of an earlier one.
        constexpr double same = 0.05;
        const Vector_c from = geometry::TransformPoint(view.toLocal, body->vertices[size_t(a)]),
                       to = geometry::TransformPoint(view.toLocal, body->vertices[size_t(b)]);
        // Both ends must lie at the same border. Depth isn't asked about, so an edge made by the
        // front or back of the box is drawn.
        for (const auto axis : {&Vector_c::x, &Vector_c::y})
            for (const double border : {room.min.*axis, room.max.*axis})
                if (std::abs(from.*axis - border) < same && std::abs(to.*axis - border) < same) return true;
        return false;
    }
    int Vertex(const Vector_c& p) {  // pieces of a mesh often have corners of their own at the same place
        // Steps of 0.02: 10 and 10.002 both give 500. The shift keeps coordinates in hundredths
        // off the limits between steps: 10.01 would give 500.5, where the least rounding error
        // decides, but gives 500.87.
        const auto place = [](double x) { return std::llround(x * 50 + 0.37); };
        const auto [known, isNew] = vertices.try_emplace({place(p.x), place(p.y), place(p.z)}, int(body->vertices.size()));
        if (isNew) {
            body->vertices.push_back(geometry::TransformPoint(view.toGlobal, p));
            body->box.Add(body->vertices.back());
        }
        return known->second;
    }

    // References, so the system and the box must outlive this object.
    const geoTransformation_t& view;
    const drBox_s& room;
    std::shared_ptr<solids::Solid_c> body = std::make_shared<solids::Solid_c>();
    std::vector<Vector_c> normals;  // as the mesh has them, in the view's system
    std::map<std::array<long long, 3>, int> vertices;
    std::map<std::pair<int, int>, std::vector<int>> beside;  // the faces at an edge
};

// Lines without a body, such as texts and those of a drawing. They hang on a face that is seen edgewise, and so hide nothing.
class Lines_c {
public:
    Lines_c(int object, const geoTransformation_t& view) : view(view) {
        body->object = object;
        solids::Face_s face;
        face.solid = body.get();
        face.loopCount = 1;
        face.normal = geometry::TransformDirection(view.toGlobal, {0, 1, 1e-5});
        body->faces.push_back(face);
        // Its loop names vertex 0, which exists from the first Add on. Without one, Finish gives
        // no body.
        body->loops.push_back({0, 0, {0}, {}});
    }
    void Add(Vector_c a, Vector_c b, const std::vector<Side_s>& sides) {  // in the view's system
        for (const Side_s& side : sides) {
            // Each side shortens the line further or drops it. Only one end can be outside here,
            // as both outside has returned: with da -10 and db 30, a moves to the point 30 / 40 of
            // the way from b to a.
            const double da = side.Inside(a), db = side.Inside(b);
            if (da < 0 && db < 0) return;
            if (da < 0) a = b + (a - b) * (db / (db - da));
            if (db < 0) b = a + (b - a) * (da / (da - db));
        }
        solids::Edge_s edge;
        edge.solid = body.get();
        edge.index = int(body->edges.size());
        edge.a = int(body->vertices.size());
        edge.b = edge.a + 1;
        body->edges.push_back(edge);
        for (const Vector_c& p : {a, b}) {
            body->vertices.push_back(geometry::TransformPoint(view.toGlobal, p));
            body->box.Add(body->vertices.back());
        }
    }
    solids::Solid_t Finish() { return body->edges.empty() ? nullptr : body; }

private:
    const geoTransformation_t& view;
    std::shared_ptr<solids::Solid_c> body = std::make_shared<solids::Solid_c>();
};

}  // namespace

// Compares only boxes, so a model may be listed of which no part is in the view; bodiesOf then
// gives an empty list.
std::vector<int> referencesIn(const drView_s& view, const std::string& filter) {
    constexpr int shown = 1;
    const geoTransformation_t system = systemOf(view.system);
    std::vector<int> models;
    for (const int id : state().modelLibrary->GetReferenceModels()) {
        const auto* reference = model().Get<db_reference_s>(id);
        const geometry::Extrema_c box = model::GetReferenceBox(id);
        if (reference && reference->display == shown && !box.IsEmpty() && callbacks().PassesFilter(filter, id) &&
            geometry::TransformBox(system.toLocal, box).Overlaps(geometry::Extrema_c(view.box)))
            models.push_back(id);
    }
    return models;
}

std::vector<solids::Solid_t> bodiesOf(int referenceModel, const drView_s& view) {
    const geoTransformation_t system = systemOf(view.system);
    const geometry::Extrema_c room = view.box;
    std::vector<Side_s> sides;
    for (double Vector_c::*axis : {&Vector_c::x, &Vector_c::y, &Vector_c::z}) {
        sides.push_back({axis, room.min.*axis, false});
        sides.push_back({axis, room.max.*axis, true});
    }
    std::vector<solids::Solid_t> bodies;
    // Outside the loop, so that the lines of all pieces end up in one body.
    Lines_c lines(referenceModel, system);
    for (int piece = 1, count = model::GetReferencePieceCount(referenceModel); piece <= count; ++piece) {
        const geometry::Extrema_c box = model::GetReferenceBox(referenceModel, piece);
        // Spares fetching the shape of a piece whose box lies outside the view.
        if (box.IsEmpty() || !geometry::TransformBox(system.toLocal, box).Overlaps(room)) continue;
        const auto shape = model::GetReferenceShape(referenceModel, piece);
        if (!shape) continue;
        const auto inView = [&](const std::vector<float>& xyz) {
            std::vector<Vector_c> points;
            // Takes three numbers for each point and ignores an incomplete rest: 7 numbers give 2
            // points.
            for (size_t i = 2; i < xyz.size(); i += 3) {
                // The origin is in the units of the file, so it is added before scaling and
                // placing.
                const Vector_c inFile = Vector_c{xyz[i - 2], xyz[i - 1], xyz[i]} + shape->origin;
                points.push_back(geometry::TransformPoint(system.toLocal,
                                                          geometry::TransformPoint(shape->place.toGlobal, inFile * (shape->scale * 1000))));
            }
            return points;
        };
        const std::vector<Vector_c> points = inView(shape->points), ends = inView(shape->lines);
        Body_c body(referenceModel, system, view.box);
        for (size_t i = 2; i < shape->triangles.size(); i += 3) {
            Polygon_t polygon;
            for (const size_t corner : {i - 2, i - 1, i}) polygon.push_back(points.at(size_t(shape->triangles[corner])));
            for (const Side_s& side : sides) clip(polygon, side);
            // Clipping may leave nothing of a triangle, or more than three corners, which AddFace
            // takes as well.
            if (polygon.size() > 2) body.AddFace(polygon);
        }
        if (const solids::Solid_t solid = body.Finish()) bodies.push_back(solid);
        // The points come in pairs, two for each line.
        for (size_t i = 1; i < ends.size() && view.curve.empty(); i += 2) lines.Add(ends[i - 1], ends[i], sides);  // they don't bend
    }
    if (const solids::Solid_t solid = lines.Finish()) bodies.push_back(solid);
    return bodies;
}

}  // namespace drawings
