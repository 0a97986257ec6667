#pragma once

// Solids for .NET code: corners, edges, faces, and where lines and planes meet them. All points in the current coordinate system.

#include "openapi/model/record.h"

struct dotSolidRequest_t {
    int32_t isUnfolded, isUndeformed, isUnwrapped;  // 2: yes
};

// What a solid is made of: 0 the bare profile, 1 with fittings, 4 with plane cuts too, 5 all but what cuts of its part do to a treatment,
// 6 all but bolt holes; else all
using dotSolidType_t = int32_t;

struct dotSolidRecord_s {
    static constexpr int mostEdges = 199;
    int32_t id, reserved[4];
    int32_t firstEdge;
    Vector_c corner;
    char reserved2[2384];
    dotSolidRequest_t request;
    int32_t reserved3;
    int32_t edgeCount;
    int32_t kinds[mostEdges];  // 0 sharp, 1 smooth, 2 of a hole
    double startX[mostEdges], startY[mostEdges], startZ[mostEdges], endX[mostEdges], endY[mostEdges], endZ[mostEdges];
    int32_t query;  // 4 minimum, 5 maximum, 8 edges
    dotSolidType_t type;
    int32_t result;  // 0 there is no solid; edges: 5 these were the last, 4 there are more
    int32_t gap;
};
static_assert(offsetof(dotSolidRecord_s, request) == 2432 && offsetof(dotSolidRecord_s, kinds) == 2452);
static_assert(offsetof(dotSolidRecord_s, startX) == 3248 && offsetof(dotSolidRecord_s, query) == 12800);

struct dotIntersectionSolidRecord_s {
    int32_t id;
    int32_t first, second, third;  // where to go on, from 0: polygon, loop, point; in mode 2 `second` is the polygon and `third` the loop,
                                   // but of pours the loop and the point, with the result of mode 3
    Vector_c points[3];            // a line, or origin, x point and plane point
    int32_t count, gap;
    dotPointColumns_t found;
    dotSolidRequest_t request;
    int32_t mode;  // 1 line, 2 a loop of a section, 3 the same, with what comes next as the result
    dotSolidType_t type;
    int32_t result;  // mode 2 how many points; 3: 3 more points, 2 another loop, 4 another polygon, 1 nothing more
};
static_assert(sizeof(dotIntersectionSolidRecord_s) == 2496);

// The whole solid, for query 6. Vertices are listed loop by loop; the index has for each face the place of its first vertex, and then that
// of each of its loops. The caller frees the three buffers as COM task memory. 5, whatever happened; without a solid nothing is written.
VG_EXPORT int dotExportGetSolid2(int id, int type, int unfolded, int undeformed, int unwrapped, int query, Vector_c** vertices,
                                 int32_t* vertexCount, Vector_c** normals, int32_t* faceCount, int32_t** index, int32_t* indexCount);
