/*
 * Turns the faces and edges of a solid into triangles, meshes, lines and textured symbols of a
 * graphics object. Faces are filtered by type and sorted into a plain and a cut part; convex ones
 * become a fan of triangles, the others go through the general mesh. Tiled faces get texture
 * coordinates from a frame laid into each face. Loops, edges and faces refer to each other by
 * index into the arrays of the solid, so these must fit together.
 */
#include "view/dgl/solid_faces.h"

#include <cmath>
#include <span>
#include <string>

#include "base/model_library.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "view/dgl/symbols.h"
#include "view/kit/dzx_objects.h"
#include "view/scene/graphics_primitives.h"
#include "view/scene/scene_tables.h"

using namespace solids;
using geometry::Cross;
using geometry::Dot;

namespace {

constexpr int plainFaces = 0, cutFaces = 3;  // parts of the graphics object

int partOf(const Face_s& face) {
    if (face.type == FacePourBreak || face.type == FacePourBreakOther) return cutFaces;
    qzAssert(face.type == FaceSeen || face.type == FacePartition, "!\"Unknown solid loop type found in dglCreateSolidFaces!\"");
    return plainFaces;
}

// Without allFaces pour breaks drop out as well, and the cut part stays empty.
bool isDrawn(const Face_s& face, bool allFaces) { return face.type == FaceSeen || (allFaces && face.type != FaceCovered); }

std::vector<glLoop_t> loopsOf(const Solid_c& solid, const Face_s& face) {
    std::vector<glLoop_t> loops;
    for (const Loop_s& loop : std::span(solid.loops).subspan(face.firstLoop, face.loopCount)) {
        if (loop.type == FaceCovered) continue;
        glLoop_t& points = loops.emplace_back();
        for (const int vertex : loop.vertices) points.push_back(solid.vertices[vertex]);
    }
    return loops;
}

bool isConvex(const Solid_c& solid, const Face_s& face) {
    if (face.loopCount != 1) return false;
    const std::vector<int>& corners = solid.loops[face.firstLoop].vertices;
    const auto at = [&](size_t i) -> const Vector_c& { return solid.vertices[corners[i % corners.size()]]; };
    // Each turn must go the same way round as the normal. The square (0,0), (1,0), (1,1), (0,1)
    // with its normal along z gives 1 at each corner; the inner corner of an L gives a negative
    // value. Corners on a straight line give 0 and are allowed.
    for (size_t i = 0; i < corners.size(); ++i)
        if (Dot(Cross(at(i + 1) - at(i), at(i + 2) - at(i + 1)), face.normal) < 0) return false;
    return true;
}

// Nearly all faces are convex. They need no tessellation, and keep the normals that make facets look round.
bool addConvexFace(const Solid_c& solid, const Face_s& face, glObject_t& object, glPart_t name) {
    const glCompiledPart_t* part = glEnsurePart(object, name);
    if (!part) return false;
    const Loop_s& loop = solid.loops[face.firstLoop];
    Vector_c points[3], normals[3];  // the first corner, the one before, the present one
    // A fan around the first corner: five corners give the triangles 0-1-2, 0-2-3 and 0-3-4. This
    // fills the face correctly only because it is convex. The first two rounds merely collect
    // points.
    for (size_t i = 0; i < loop.vertices.size(); ++i) {
        points[1] = points[2];
        normals[1] = normals[2];
        const int place = i ? 2 : 0;
        points[place] = solid.vertices[loop.vertices[i]] / 1000;  // the kit counts metres
        normals[place] = face.surface ? dglGetSolidVertexNormal(solid, loop, i) : face.normal;
        if (i >= 2 && dzx_layeraddtriangle(object.GlWorld, part->layer->GlLayer, part->GlId, points, normals)) return false;
    }
    return true;
}

bool addFaces(const Solid_c& solid, glObject_t& object, glPart_t part, bool allFaces) {
    bool isAdded = false;
    // The test for drawing comes first, because partOf asserts on covered faces.
    for (const Face_s& face : solid.faces)
        if (isDrawn(face, allFaces) && partOf(face) == part.SubSubId)
            isAdded |=
                isConvex(solid, face) ? addConvexFace(solid, face, object, part) : glAddMeshToObject(object, part, loopsOf(solid, face));
    return isAdded;
}

std::string textureNameOf(const dglTiles_t& tiles) {
    // The name holds what the picture of the pattern depends on, so equal patterns get equal
    // names. Start and rotation are left out: they only change the texture coordinates. A new
    // property that changes the picture must be added here.
    std::string name = tools::FormatText("tlsObject %d-", static_cast<int>(tiles.entries.size()));
    for (const dglTiles_t::Entry_s& entry : tiles.entries) {
        for (const double measure : entry.measures) name += tools::FormatText("%f-", measure);
        for (const int component : entry.colour) name += tools::FormatText("%d-", component);
    }
    return name + tools::FormatText("%f-%f-", tiles.width, tiles.height);
}

struct TileFrame_s {
    Vector_c origin, x, y;
};
TileFrame_s tileFrameOf(const Face_s& face, const dglTiles_t& tiles) {  // in the object's own system
    const Vector_c up{0, 0, 1}, &normal = face.normal;
    // Within about 26 degrees of level the cross product with the vertical becomes short or
    // vanishes, so the x axis of the current system gives the direction instead. For a wall with
    // normal (0,-1,0) the product is (1,0,0), and y becomes (0,0,1): courses run level and rise
    // upwards.
    const bool isLevel = std::fabs(normal.z) > 0.9;
    const Vector_c along = isLevel ? geometry::TransformDirection(geometry::Current().toGlobal, {1, 0, 0}) : Cross(up, normal);
    const Vector_c x = geometry::Normalised(along - normal * Dot(along, normal)), y = Cross(normal, x);
    const double turn = tiles.rotation * M_PI / 180, c = std::cos(turn), s = std::sin(turn);
    // The start is shifted along the axes before they are turned. At 90 degrees x becomes the old
    // y, and y the old x reversed.
    return {geometry::ToGlobal({}) + x * tiles.x + y * tiles.y, x * c + y * s, y * c - x * s};
}

}  // namespace

Vector_c dglGetSolidVertexNormal(const Solid_c& solid, const Loop_s& loop, size_t corner) {
    Vector_c sum = solid.faces[loop.face].normal;
    int added = loop.face;
    // The two edges that meet in the corner; for corner 0 of 4 these are edges 0 and 3. The loop
    // must have edges.
    for (const size_t side : {corner, (corner + loop.edges.size() - 1) % loop.edges.size()}) {
        const Edge_s& edge = solid.edges[loop.edges[side]];
        const int other = edge.left == loop.face ? edge.right : edge.left;
        // The same neighbour across both edges counts once, and a seam where the face meets itself
        // adds nothing. Normals (1,0,0) and (0,1,0) give about (0.71, 0.71, 0).
        if ((edge.type == EdgeSmooth || edge.type == EdgeTangent) && other != added) sum += solid.faces[added = other].normal;
    }
    // Opposite normals may cancel out; so short a sum has no direction to normalise.
    return geometry::Length(sum) < 0.01 ? sum : geometry::Normalised(sum);
}

bool dglCreateSolidFaces(const Solid_c& solid, int subId, glObject_t& object, bool allFaces, const dglMaterialTable_t& materials,
                         int layerType) {
    bool isAdded = false;
    for (const int faces : {plainFaces, cutFaces}) {
        const glPart_t part{subId, faces, layerType};
        // A part to which nothing was added gets no material either.
        if (!addFaces(solid, object, part, allFaces)) continue;
        glSetPartMaterial(object, part, materials[layerType][faces == cutFaces ? DGL_SLOT_CUT_FACES : DGL_SLOT_NORMAL]);
        isAdded = true;
    }
    return isAdded;
}

bool dglCreateTiledSolidFaces(const Solid_c& solid, glObject_t& object, bool allFaces, const dglTiles_t& tiles, int layerType) {
    static int symbolNumber = 100000;  // above it are pieces that stand for the whole object in picks
    constexpr int surfaceTreatments = 96;
    // Making the object's model current below changes the system; this brings back that of the
    // caller.
    const geometry::SystemScope restored(geometry::Current());
    // The sizes are divisors of the texture coordinates, so they must be above 0.
    if (!(tiles.width > 0 && tiles.height > 0) || !models().MakeCurrent(object.Id)) return false;
    const int material = glGetMaterialFromRecord(object, {{8, 8, 8, 10}, 1, 2, 1, layerType, textureNameOf(tiles), 0});
    if (!material) return false;

    bool isAdded = false;
    for (const Face_s& face : solid.faces) {
        if (!isDrawn(face, allFaces)) continue;
        const auto [origin, x, y] = tileFrameOf(face, tiles);
        std::vector<dglMeshLoop_t> loops;
        for (glLoop_t& points : loopsOf(solid, face)) {
            dglMeshLoop_t& loop = loops.emplace_back(std::move(points));
            for (Vector_c& point : loop.points) {
                // One unit of texture is one whole pattern: 900 mm along x with a width of 600
                // gives 1.5.
                const Vector_c from = point - origin;
                loop.uv.push_back({float(Dot(from, x) / tiles.width), float(Dot(from, y) / tiles.height)});
                // Moves the symbol off the face by the length of its normal, so that the two do
                // not lie in the same plane.
                point += face.normal;
            }
        }
        // The count runs on over all objects and views, so each tiled face has a number of its
        // own.
        ++symbolNumber;
        isAdded |= dglAddMeshSymbol(object, symbolNumber, symbolNumber, surfaceTreatments, loops, layerType, material) != 0;
    }
    return isAdded;
}

bool dglCreateSolidEdges(const Solid_c& solid, glPart_t part, glObject_t& object, dglEdgeMode_e mode, const geometry::Extrema_c* within) {
    bool isAdded = false;
    for (const Edge_s& edge : solid.edges) {
        const Vector_c &a = solid.vertices[edge.a], &b = solid.vertices[edge.b];
        if (within) {
            // Compares the box around the edge, not the edge itself: a slanting edge may be kept
            // although it passes by.
            geometry::Extrema_c box;
            box.Add(a);
            box.Add(b);
            if (!box.Overlaps(*within)) continue;
        }
        // Solid edges are passed on with both normals and their type, so each edge needs a face on
        // either side. Broken ones are chosen here: smooth and tangent edges are left out, and
        // those inside a pour only when the solid is flagged as lying in one.
        if (mode == DGL_EDGES_SOLID)
            isAdded |= glAddEdgeToObject(object, part, a, b, solid.faces[edge.left].normal, solid.faces[edge.right].normal, edge.type) != 0;
        else if (edge.type != EdgeSmooth && edge.type != EdgeTangent && (edge.type != EdgeInsidePour || !(solid.flags & SolidInPour)))
            isAdded |= glAddLineToObject(object, part, a, b, GL_STYLE_DASH_DOT) != 0;
    }
    return isAdded;
}

bool dglAddSolidEdgesAndMaterial(const Solid_c& solid, int subId, glObject_t& object, int material, dglEdgeMode_e mode, int layerType) {
    const glPart_t part{subId, 0, layerType};
    const bool isAdded = dglCreateSolidEdges(solid, part, object, mode);
    // Set even when no edge was added, since faces may already be in this part.
    glSetPartMaterial(object, part, material);
    return isAdded;
}
