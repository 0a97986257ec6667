/*
 * Divides areas bounded by contours into triangles with the GLU tessellator and delivers them as
 * corner ids, coordinates or outline edges. The public functions empty their output and call the
 * same routine with a function that takes one finished triangle at a time. A run record travels
 * through GLU to the callbacks, which collect corners, add points where edges cross and note the
 * status. Output is not emptied again after an error, so the status must be looked at before it is
 * used.
 */
#include "view/scene/tessellation.h"

#include <GL/glu.h>

#include <cmath>
#include <deque>
#include <functional>

namespace {

struct Corner_s {
    glTessPoint_t point;
    bool startsBoundary;  // the edge from it to the next corner
};
using Triangle_t = std::array<Corner_s, 3>;

struct Run_s {
    std::function<void(const Triangle_t&)> take;
    bool wantsIds;
    glTessStatus_e status = GL_TESSELLATED;
    // A deque that grows at its end leaves its elements where they are; a vector would move them
    // and break those pointers.
    std::deque<glTessPoint_t> points;  // the tessellator keeps pointers to them
    Triangle_t triangle;
    int corners = 0;
    // Kept from corner to corner and across triangles, because GLU reports the flag only when it
    // changes.
    bool isBoundary = false;
};

void onEdgeFlag(GLboolean flag, Run_s* run) { run->isBoundary = flag; }  // with this callback the tessellator makes no strips or fans

void onVertex(const glTessPoint_t* point, Run_s* run) {
    run->triangle[run->corners++] = {*point, run->isBoundary};
    if (run->corners == 3) {
        run->corners = 0;
        run->take(run->triangle);
    }
}

// Called where corners coincide or edges cross. With ids wanted, a new point takes the id of the
// nearest source: a crossing at (2, 2) of the edges (0, 0) to (10, 10) and (2, 1) to (2, 9) gets
// that of (2, 1), at distance 1.
void onCombine(const GLdouble at[3], glTessPoint_t* sources[4], const GLfloat weights[4], glTessPoint_t** result, Run_s* run) {
    *result = sources[0];
    if (weights[0] == 0.5f && weights[1] == 0.5f) return;  // two corners at one place
    const auto distance = [&](const glTessPoint_t* p) { return std::hypot(p->x - at[0], p->y - at[1]); };
    const glTessPoint_t* nearest = sources[0];
    if (run->wantsIds) {
        for (const glTessPoint_t* source : std::span(sources, 4))
            if (source && distance(source) < distance(nearest)) nearest = source;
        // Tells the caller that an id may now stand for a point that is not its own. An error
        // noted earlier is kept.
        if (run->status == GL_TESSELLATED) run->status = GL_TESSELLATION_MERGED;
    }
    *result = &run->points.emplace_back(glTessPoint_t{at[0], at[1], nearest->id});
}

void onError(GLenum error, Run_s* run) {
    run->status = error == GLU_TESS_COORD_TOO_LARGE ? GL_TESSELLATION_TOO_LARGE : GL_TESSELLATION_FAILED;
}

glTessStatus_e tessellate(std::span<const glTessContour_t> contours, bool wantsIds, std::function<void(const Triangle_t&)> take) {
    // Done before the tessellator is made, so that this return has nothing to free.
    for (const glTessContour_t& contour : contours)
        for (const glTessPoint_t& p : contour)
            if (!(std::abs(p.x) < 1e37 && std::abs(p.y) < 1e37)) return GL_TESSELLATION_TOO_LARGE;  // also what is no number
    GLUtesselator* tessellator = gluNewTess();
    if (!tessellator) return GL_TESSELLATION_FAILED;
    Run_s run;
    run.take = std::move(take);
    run.wantsIds = wantsIds;
    // The casts hide the signatures from the compiler, so the callbacks' parameters must match by
    // hand what GLU passes, with the run as the last one.
    gluTessCallback(tessellator, GLU_TESS_VERTEX_DATA, reinterpret_cast<_GLUfuncptr>(onVertex));
    gluTessCallback(tessellator, GLU_TESS_COMBINE_DATA, reinterpret_cast<_GLUfuncptr>(onCombine));
    gluTessCallback(tessellator, GLU_TESS_EDGE_FLAG_DATA, reinterpret_cast<_GLUfuncptr>(onEdgeFlag));
    gluTessCallback(tessellator, GLU_TESS_ERROR_DATA, reinterpret_cast<_GLUfuncptr>(onError));
    // Direction of contours counts: a hole inside a contour must run the other way, which gives 1
    // - 1 = 0. Run the same way it gives 2 and is filled.
    gluTessProperty(tessellator, GLU_TESS_WINDING_RULE, GLU_TESS_WINDING_NONZERO);
    gluTessNormal(tessellator, 0, 0, 1);
    gluTessBeginPolygon(tessellator, &run);
    for (const glTessContour_t& contour : contours) {
        gluTessBeginContour(tessellator);
        for (const glTessPoint_t& point : contour) {
            GLdouble at[3] = {point.x, point.y, 0};
            gluTessVertex(tessellator, at, &run.points.emplace_back(point));
        }
        gluTessEndContour(tessellator);
    }
    gluTessEndPolygon(tessellator);
    gluDeleteTess(tessellator);
    return run.status;
}

}  // namespace

glTessStatus_e glTessTriangleIds(std::span<const glTessContour_t> contours, std::vector<std::array<int, 3>>& triangles) {
    triangles.clear();
    return tessellate(contours, true, [&](const Triangle_t& t) { triangles.push_back({t[0].point.id, t[1].point.id, t[2].point.id}); });
}

glTessStatus_e glTessTriangles(std::span<const glTessContour_t> contours, std::vector<std::array<double, 6>>& triangles) {
    triangles.clear();
    return tessellate(contours, false, [&](const Triangle_t& t) {
        triangles.push_back({t[0].point.x, t[0].point.y, t[1].point.x, t[1].point.y, t[2].point.x, t[2].point.y});
    });
}

glTessStatus_e glTessBoundaryEdges(std::span<const glTessContour_t> contours, std::vector<std::array<double, 4>>& edges) {
    edges.clear();
    return tessellate(contours, false, [&](const Triangle_t& t) {
        // The flag of a corner speaks of the edge to the next one, and the last corner wraps round
        // to the first. A square cut into two triangles yields its four sides; the diagonal, met
        // twice, is left out.
        for (int i = 0; i < 3; ++i)
            if (const glTessPoint_t& a = t[i].point, &b = t[(i + 1) % 3].point; t[i].startsBoundary) edges.push_back({a.x, a.y, b.x, b.y});
    });
}
