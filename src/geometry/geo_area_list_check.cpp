/*
 * Debugging and test aid for area lists: one half prints or verifies the pointers that tie areas,
 * loops and vertices together, the other compares outlines and answers with a
 * geoAreaListDifference_e value. Printing and checking share the walkers forEachLoop and
 * forEachVertex, which hand every element to a callback. The comparisons build on each other:
 * lists compare areas, areas compare loops, and loops are copied into point arrays for a cyclic
 * comparison. The lists stay as they are, except for the marks that CheckAreaListInternals clears
 * on request.
 */
#include "geometry/geo_area_list_check.h"

#include <cmath>
#include <cstdio>

#include "geometry/geo_point_array.h"

namespace {

void printExtrema(const geo_area_list_a& list, const char* indent) {
    const auto &min = list.min, &max = list.max;
    std::printf("%sextrema min(%8.2f,%8.2f,%8.2f) max(%8.2f,%8.2f,%8.2f)\n", indent, min.x, min.y, min.z, max.x, max.y, max.z);
}

void printArea(const geo_area_a& area) {
    std::printf("Area: %p\n", static_cast<const void*>(&area));
    std::printf(" pOuterLoop  : %p\n", static_cast<const void*>(area.pOuterLoop));
    std::printf(" pLoops      : %p\n", static_cast<const void*>(area.pLoops));
    std::printf(" pNext       : %p\n", static_cast<const void*>(area.pNext));
    std::printf(" pPrev       : %p\n", static_cast<const void*>(area.pPrev));
}

void printLoop(const geo_loop_a& loop, bool outer) {
    std::printf(" Loop: %p is %s\n", static_cast<const void*>(&loop), outer ? "Outer loop" : "Inner loop (hole)");
    std::printf("  pPolygon    : %p\n", static_cast<const void*>(loop.pPolygon));
    std::printf("  Type        : %d\n", loop.Type);
    std::printf("  pArea       : %p\n", static_cast<const void*>(loop.pArea));
    if (loop.pNext) std::printf("  pNext       : %p\n", static_cast<const void*>(loop.pNext));
    if (loop.pPrev) std::printf("  pPrev       : %p\n", static_cast<const void*>(loop.pPrev));
}

void printVertex(const geo_vertex_a& vertex, int number) {
    std::printf("  Vertex: %p\n", static_cast<const void*>(&vertex));
    std::printf("   pLoop       : %p\n", static_cast<const void*>(vertex.pLoop));
    std::printf("   pNext       : %p\n", static_cast<const void*>(vertex.pNext));
    std::printf("   pPrev       : %p\n", static_cast<const void*>(vertex.pPrev));
    if (vertex.Going) std::printf("   Going       : %d\n", vertex.Going);
    if (vertex.Taken) std::printf("   Taken       : %d\n", vertex.Taken);
    if (vertex.pNeighbour) std::printf("   pNeighbour  : %p\n", static_cast<const void*>(vertex.pNeighbour));
    const Vector_c& p = vertex.point;
    std::printf("   Point %d (%8.2f %8.2f) z:%8.2f (should be 0.0)\n", number, p.x, p.y, p.z);
}

// The outer loop first, then the others as they are linked.
template <class Visit>
void forEachLoop(const geo_area_a& area, Visit visit) {
    if (area.pOuterLoop) visit(*area.pOuterLoop);
    for (geo_loop_a* loop = area.pLoops; loop; loop = loop->pPrev)
        if (loop != area.pOuterLoop) visit(*loop);
}

// The ring is closed, so the walk ends on coming back to pPolygon and not at a null. A vertex that
// is its own successor is visited once. Numbers start at 0. The chain of pNext has to be intact,
// or the walk doesn't end here.
template <class Visit>
void forEachVertex(const geo_loop_a& loop, Visit visit) {
    geo_vertex_a* vertex = loop.pPolygon;
    int number = 0;
    if (vertex) do
            visit(*vertex, number++);
        while ((vertex = vertex->pNext) != loop.pPolygon);
}

// Zero stands for equal, so callers use the result directly as a condition for "different".
int compareLoops(const geo_loop_a& a, const geo_loop_a& b) {
    std::vector<Vector_c> p, q;
    geo_loop_to_points(p, a);
    geo_loop_to_points(q, b);
    return geo_loop_points_compare(static_cast<int>(p.size()), p.data(), static_cast<int>(q.size()), q.data());
}

// The outer loop may stand anywhere in the chain and is stepped over where it turns up. With the
// chain H2, H1, outer: null gives H2, H2 gives H1, and H1 gives null.
const geo_loop_a* nextHole(const geo_area_a& area, const geo_loop_a* loop) {  // after null: the first one
    loop = loop ? loop->pPrev : area.pLoops;
    return loop && loop == area.pOuterLoop ? loop->pPrev : loop;
}

}  // namespace

// A null list still gets the header and the closing line; only the walk is left out.
void PrintAreaListInternals(const geo_area_list_a* list) {
    if (!list) std::puts("NULL area_list in print_area_list");
    std::printf("PrintAreaListInternals pAreaList %p\n", static_cast<const void*>(list));
    if (list) printExtrema(*list, "");
    for (const geo_area_a* area = list ? list->pAreas : nullptr; area; area = area->pPrev) {
        printArea(*area);
        forEachLoop(*area, [area](const geo_loop_a& loop) {
            printLoop(loop, &loop == area->pOuterLoop);
            forEachVertex(loop, printVertex);
        });
        if (area->pOuterLoop && area->pOuterLoop != area->pLoops)
            std::puts(" Skipped the outer loop for not repeating stuff (outer loop was not first).");
    }
    std::puts("Done printing area_list");
}

// Counts every broken rule and goes on, so that one run reports them all. A null list has no
// errors and passes. The walk itself relies on pNext and pPrev, which are not among the things
// checked.
bool CheckAreaListInternals(geo_area_list_a* list, bool marksAllowed, bool clearMarks, bool verbose) {
    if (verbose && !list) std::puts("NULL area_list in print_area_list");
    if (verbose && list) printExtrema(*list, " ");
    int errors = 0;
    // The values go to printf as they are, so their number and types must fit the conversions in
    // the message.
    const auto check = [&errors](bool right, const char* message, auto... values) {
        if (right) return;
        std::printf(message, values...);
        ++errors;
    };
    for (const geo_area_a* area = list ? list->pAreas : nullptr; area; area = area->pPrev) {
        if (verbose) printArea(*area);
        forEachLoop(*area, [&](const geo_loop_a& loop) {
            if (verbose) printLoop(loop, &loop == area->pOuterLoop);
            check(loop.pArea == area, "Error: corrupted area found in Boolean.\n");
            forEachVertex(loop, [&](geo_vertex_a& vertex, int number) {
                const Vector_c& p = vertex.point;
                if (verbose) std::printf("   Point %d (%8.2f %8.2f %8.2f)\n", number, p.x, p.y, p.z);
                check(vertex.pLoop == &loop, "Error, found corrupted loop->area in Boolean.\n");
                check(marksAllowed || !vertex.Going, "Error, found corrupted loop in Boolean (going=%d).\n", vertex.Going);
                check(marksAllowed || !vertex.Taken, "Error, found corrupted loop in Boolean (taken=%d).\n", vertex.Taken);
                check(marksAllowed || !vertex.pNeighbour, "Error, found corrupted loop in Boolean (neighbour).\n");
                // Height is only reported, and only when verbose: it doesn't count as an error.
                if (verbose && std::abs(p.z) > 0.0001)
                    std::printf("   Alert in Boolean. 2D Point %d (%8.2f %8.2f) has also 3D-data z:%8.2f (should be 0.0)\n", number, p.x,
                                p.y, p.z);
                // Comes after the checks, so marks that are not allowed are still reported before
                // they vanish.
                if (clearMarks) {
                    vertex.Going = vertex.Taken = 0;
                    vertex.pNeighbour = nullptr;
                }
            });
        });
    }
    if (verbose) std::puts("Done printing area_list");
    return errors == 0;
}

// The order of the tests matters: two empty loops are equal even with null pointers, while a null
// pointer with a positive count is undecided. 4 points against 5 give geoListOtherCount without a
// look at the points.
int geo_loop_points_compare(int n1, const Vector_c* a, int n2, const Vector_c* b) {
    if (n1 != n2) return geoListOtherCount;
    if (n1 == 0) return geoListEqual;
    if (!a || !b) return geoListUndecided;
    return geo_points_differ_cyclic(n1, a, b) ? geoListOtherVertices : geoListEqual;
}

// The chains begin with the newest element, so a null pPrev there proves that it is the only one.
// A list with the same polygon and a hole therefore gives geoListOtherLoops before vertices are
// compared.
int geo_area_list_compare_polygon(int n, const Vector_c* points, const geo_area_list_a* list) {
    if (!points || !list || !list->pAreas || !list->pAreas->pOuterLoop) return geoListUndecided;
    if (list->pAreas->pPrev) return geoListOtherAreas;
    if (list->pAreas->pLoops->pPrev) return geoListOtherLoops;
    std::vector<Vector_c> loop;
    geo_loop_to_points(loop, *list->pAreas->pOuterLoop);
    return geo_loop_points_compare(n, points, static_cast<int>(loop.size()), loop.data());
}

// Holes are compared pairwise in the order of their chains, so the same holes linked in another
// order count as different. Any difference of the outer loops becomes geoListUndecided; later
// results mean that the outlines agree and the holes don't.
int geo_area_compare(const geo_area_a* a, const geo_area_a* b) {
    if (!a || !b || !a->pOuterLoop || !b->pOuterLoop || compareLoops(*a->pOuterLoop, *b->pOuterLoop)) return geoListUndecided;
    const geo_loop_a *p = nextHole(*a, nullptr), *q = nextHole(*b, nullptr);
    for (; p && q; p = nextHole(*a, p), q = nextHole(*b, q))
        if (const int difference = compareLoops(*p, *q)) return difference;
    // A hole left over on either side means that the numbers of holes differ.
    return p || q ? geoListOtherLoops : geoListEqual;
}

int geo_area_list_compare(const geo_area_list_a* a, const geo_area_list_a* b) {
    if (!a || !b || !a->pAreas) return geoListUndecided;
    // Counts up over one list and down over the other: 3 areas against 2 leave 1, and so does any
    // inequality leave something other than 0.
    int surplus = 0;
    for (const geo_area_a* area = a->pAreas; area; area = area->pPrev) ++surplus;
    for (const geo_area_a* area = b->pAreas; area; area = area->pPrev) --surplus;
    if (surplus) return geoListOtherAreas;
    for (const geo_area_a* area = a->pAreas; area; area = area->pPrev) {
        // Starts as a difference so that the search runs, and stops at the first equal area.
        // Without a match the result is that of the last comparison, the one with the oldest area
        // of b.
        int difference = geoListUndecided;
        for (const geo_area_a* other = b->pAreas; other && difference; other = other->pPrev) difference = geo_area_compare(area, other);
        if (difference) return difference;
    }
    return geoListEqual;
}
