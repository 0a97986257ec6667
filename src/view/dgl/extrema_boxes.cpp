/*
 * Draws a box as twelve line segments in the library layer of the current view. The object type
 * chooses class and colour, and the mode chooses the identifiers under which the box is filed.
 * Temporary boxes are also noted in a set shared by the whole file, which dglClearExtremaBoxes
 * works through to delete them in each view. Boxes of the other modes are not noted, so they have
 * to be deleted by their identifiers.
 */
#include "view/dgl/extrema_boxes.h"

#include <set>

#include "corpa/records/types.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "view/dgl/figures.h"
#include "view/dgl/view_colors.h"
#include "view/dgl/world_contexts.h"
#include "view/scene/polygon_meshes.h"
#include "view/scene/scene_tables.h"

namespace {

// As a set it holds a box once, however often it is redrawn.
std::set<std::pair<int, int>> temporaryBoxes;  // view and object

struct Classes_s {
    int attached = 0, temporary = 0;
};

Classes_s GetClassesFromObjectType(int type) {
    if (type == SEL_ASSEMBLY || type == SEL_REFERENCE) return {1098, 1097};
    if (type == SEL_HIERARCHY_NODE) return {1058, 1057};
    if (type == SEL_TASK) return {1098, 1070};
    qzAssert(false, "!\"Invalid ObjectType passed to GetClassesFromObjectType.\"");
    return {};
}

std::vector<glSegment_t> edgesOf(const geometry::Extrema_c& box) {
    const auto corner = [&](int i) {
        // The bits of i choose the maximum in x, y and z: corner 5 has the greatest x and z and
        // the least y. Each corner is made global by itself, so the box keeps the directions of
        // the current system.
        return geometry::ToGlobal({i & 1 ? box.max.x : box.min.x, i & 2 ? box.max.y : box.min.y, i & 4 ? box.max.z : box.min.z});
    };
    std::vector<glSegment_t> edges;
    // An edge is added only from the end whose bit is clear, so each of the twelve comes once:
    // corner 0 starts three, corner 6 starts one and corner 7 none.
    for (int from = 0; from < 8; ++from)
        for (const int axis : {1, 2, 4})
            if (!(from & axis)) edges.push_back({corner(from), corner(from | axis)});
    return edges;
}

}  // namespace

// An attached box is piece 1 of the object itself and a marked one piece 2, so the two can stand
// side by side. A temporary box goes under dglNoObject with the object's identifier as its
// sub-identifier. Only the attached mode uses subId.
void dglDrawExtremaBox(int id, int subId, int objectType, dglBoxMode_e mode, const geometry::Extrema_c& box) {
    constexpr int layer = GL_LAYER_VIEW_LIBRARY;
    const Classes_s classes = GetClassesFromObjectType(objectType);
    const int world = dglOpenWorldContext(0)->world;
    if (box.IsEmpty() || !glIsWithinBounds(box.min) || !glIsWithinBounds(box.max) || !glSelectWindowRow(world)) return;
    // Measures and markers are numbered from 1 under the same identifier, as piece 0: a box mustn't take the place of one.
    const auto object = mode == DGL_BOX_ATTACHED    ? glNewObject(id, subId, 1, classes.attached, 32, world, layer)
                        : mode == DGL_BOX_TEMPORARY ? glNewObject(dglNoObject, id, 1, classes.temporary, dglTemporaryFlags, world, layer)
                                                    : glNewObject(id, 0, 2, classes.attached, dglTemporaryFlags, world, layer);
    if (!object || glTakeOverCompiledParts(*object)) return;
    const glColour_t colour = objectType == SEL_TASK             ? glColour_t{5, 10, 2}
                              : objectType == SEL_HIERARCHY_NODE ? glColour_t{5, 10, 7}
                                                                 : glColour_t{10, 5, 0};
    dglAddLineFigure(*object, edgesOf(box), glGetLayerTypeMaterial(glSelectLayerOfType(*object, layer), 0, colour, 2, 4, DGL_OWN_OPACITY));
    if (mode == DGL_BOX_TEMPORARY) temporaryBoxes.insert({world, id});
}

void dglDrawExtremaBoxes(std::span<const dglExtremaBox_t> boxes, int objectType, dglBoxMode_e mode) {
    for (const auto& [object, subId, box] : boxes) dglDrawExtremaBox(object, subId, objectType, mode, box);
}

bool dglClearExtremaBoxes() {
    // The identifiers must match those given to the temporary box when it was drawn. A view whose
    // layer isn't found is passed over, and its entries are dropped too.
    for (const auto& [world, id] : temporaryBoxes)
        if (GlLayerRow* layer = glSelectLayerRow(GL_LAYER_VIEW_LIBRARY, world)) dglDeleteFigure(*layer, dglNoObject, id, 1);
    temporaryBoxes.clear();
    return true;
}
