/*
 * Draws the aids that a view shows of itself: the dashed box of its work area, the origin with its
 * axis letters, the point it turns about and the arrows of its work plane. Each entry point finds
 * its view, deletes what an earlier call left under a fixed negative id, and then builds a new
 * object if there is something to show. Repeated calls therefore replace the marks instead of
 * piling them up.
 */
#include "view/dgl/work_area_marks.h"

#include <array>

#include "fundora/log.h"
#include "geometry/vector_math.h"
#include "view/dgl/symbols.h"
#include "view/dgl/view_colors.h"
#include "view/dgl/world_contexts.h"
#include "view/scene/polygon_meshes.h"
#include "view/scene/scene_tables.h"
#include "view/space/view_state.h"
#include "view/table/view_table.h"

namespace {

constexpr int workAreaId = -6, workAreaType = 89, originId = -2, workPlaneId = -7, targetId = -1001;
constexpr int bodies = GL_LAYER_VIEW_LIBRARY, texts = GL_LAYER_VIEW_CONTAINERS;

bool dglDrawWorkArea(glObject_t& object, int world, int material) {
    Vector_c low, high;
    if (!applGetViewCamera(world, low, high)) return false;
    // Written as a negated comparison so that a distance that is not a number is turned away too.
    if (!(geometry::Distance(low, high) < 1e9)) {
        logPrintf(1, "Workarea is too large to draw!\n");
        return false;
    }

    const glPart_t part{world, 0, GL_LAYER_OBJECTS};
    const auto corner = [&](int i) { return Vector_c{i & 1 ? high.x : low.x, i & 2 ? high.y : low.y, i & 4 ? high.z : low.z}; };
    // Bits 1, 2 and 4 of a corner's number choose the high x, y and z. A line starts only where
    // its bit is clear, so each of the 12 edges is drawn once: corner 5 has only bit 2 clear and
    // gives the single edge to corner 7.
    for (int i = 0; i < 8; ++i)
        for (const int step : {1, 2, 4})
            if (!(i & step)) glAddLineToObject(object, part, corner(i), corner(i + step), GL_STYLE_LONG_DASHED);
    return glSetPartMaterial(object, part, material) && glAddObjectRow(object);
}

void dglDrawOriginMarker(glObject_t& object) {
    dglAddSymbol(object, 0, bodies, {0, 63, "origo_box.dwg"}, {});
    int number = 0;
    for (const auto& [letter, at] : {std::pair{"X", Vector_c{1100, 0, 0}}, {"Y", {0, 1100, 0}}, {"Z", {0, 0, 1100}}})
        glAddTextObject(object, ++number, texts, letter, at, 0, 0, dglGetDefaultFontSize(), dglGetTextColour(2));
}

}  // namespace

int dglDrawWorkAreaInView() {
    const dglContext_t context = dglOpenWorldContext(0);
    if (!context->isFilled) return 0;
    const int world = context->world;
    glDeleteObjectFromWorlds(workAreaId, world, workAreaType, world, GL_LAYER_OBJECTS);
    const auto object = glNewObject(workAreaId, world, 0, workAreaType, context->objectFlags, world, GL_LAYER_OBJECTS);
    if (!object) return 0;
    if (const int material = dglGetFixedMaterial(*object, GL_LAYER_OBJECTS, dglGreen)) dglDrawWorkArea(*object, world, material);
    return glAddObjectToLayerIndex(*object, world);
}

int dglDrawOriginInView() {
    const dglContext_t context = dglOpenWorldContext(0);
    if (!context->isFilled) return 0;
    glDeleteObjectFromWorlds(originId, 0, 0, context->world);
    // One object serves both layers: the box symbol goes to the first, the three letters to the
    // second.
    const auto object = glNewObject(originId, 0, 0, 0, context->objectFlags, context->world, bodies | texts);
    if (!object) return 0;
    if (dglIsOriginInWorkArea(context->world)) dglDrawOriginMarker(*object);
    return glAddObjectToLayerIndex(*object, context->world);
}

int drShowTargetPoint(int view, const Vector_c& point) {
    constexpr int symbols = GL_LAYER_VIEW_SYMBOLS;
    if (!glSelectWindowRow(view)) return 0;
    glDeleteObjectFromWorlds(targetId, 0, 0, view, symbols);
    const auto object = glNewObject(targetId, 0, 0, 0, 0, view, symbols);
    return object && dglAddSymbol(*object, 0, symbols, {0, 64, "TargetPoint.dwg", 3}, {point}) && glAddObjectToLayerIndex(*object, view);
}

int wpRedrawWorkPlaneSymbol(int view) {
    if (!glSelectWindowRow(view)) return 0;
    // Both deletions come before the early returns below, so a plane that has gone back to the
    // origin also loses its old arrows. The symbol template is stored apart from the object and
    // has to be deleted by itself.
    glDeleteObjectFromWorlds(workPlaneId, 0, 0, view, bodies);
    glDeleteSymbolTemplate(0, workPlaneId, 0, view);
    geoTransformation_t plane;
    wrld_get_work_plane(plane);
    if (plane.toGlobal == geoTransformation_t().toGlobal) return 1;  // the marker of the origin shows that one
    if (!glIsWithinBounds(plane.toGlobal.t)) return 1;               // on a part that was placed by mistake

    // A single outline for both arrows, in coordinates of the plane, with the tips at 1000 on its
    // x and y axes. The last corner repeats the first to close it.
    std::vector<Vector_c> arrows = {{-200, -200}, {700, -200}, {700, -300}, {1000, 0},   {700, 300},  {700, 200},  {200, 200},
                                    {200, 700},   {300, 700},  {0, 1000},   {-300, 700}, {-200, 700}, {-200, -200}};
    // The corners become global here. For an unturned plane at x = 5000, the tip of the first
    // arrow lands at x = 6000.
    for (Vector_c& corner : arrows) corner = geometry::TransformPoint(plane.toGlobal, corner);
    const auto object = glNewObject(workPlaneId, 0, 0, 0, 0, view, bodies);
    return object && dglAddPolylineSymbol(*object, workPlaneId, 0, 0, arrows, bodies, dglGetFixedMaterial(*object, bodies, dglRed), 1);
}
