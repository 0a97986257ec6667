/*
 * Finds the row of the scene tables to which a kit hit belongs, and adds what picking needs to
 * know about its look. The hit's layer decides the path: a layer without a row is tried as a grid,
 * any other leads to an object row, whose colours are then read from the kit by kind of layer. The
 * kit's functions return nonzero on failure, so the chains of || stop at the first call that
 * fails.
 */
#include "view/mouse3d/scene_hits.h"

#include "corpa/objects/grid_lines.h"
#include "corpa/records/grid.h"
#include "lumora/renderers.h"
#include "view/containers/grid_lines.h"
#include "view/drawers/dr_records.h"
#include "view/drawers/visibility_status.h"
#include "view/kit/dzx_object_library.h"
#include "view/kit/dzx_objects.h"
#include "view/kit/dzx_rebars.h"
#include "view/kit/dzx_scenes.h"
#include "view/kit/dzx_symbols.h"
#include "view/scene/scene_tables.h"
#include "view/snapping/cursor_symbols.h"

namespace {

void readModelObject(const GlWindowRow& window, const DxHit_s& hit, glSceneHit_t& found) {
    const int kit = hit.context, layer = hit.layer;
    int style = 0, material = 0, isTwoSided = 1;
    dzxColour_s faces, edges;
    // Each call needs what the ones before it wrote. Nothing is assigned until both colours are
    // known, so a failure leaves the record's look as it was.
    if (dzx_scenecontextgetlayerindexstyle(kit, window.GlScene, window.GlSceneContext, layer, hit.index, &style) ||
        dzx_layerobjectgetmaterial(kit, layer, hit.object, &material) ||
        dzx_layermaterialgetcoloura(kit, layer, style, material, 0, &faces) ||
        dzx_layermaterialgetcolourb(kit, layer, style, material, 0, &edges))
        return;
    // The result isn't checked: if the kit writes nothing, the initial 1 stands and the object
    // counts as two-sided.
    dzx_layermaterialgetflag(kit, layer, style, material, 0, &isTwoSided);
    found.faceOpacity = faces.alpha;
    found.edgeOpacity = edges.alpha;
    found.isTwoSided = isTwoSided;
}

// Rebars and library objects have a material by style, symbols have none. For library objects and
// symbols the instance first leads to its shape, and the shape to the material.
float opacityOfOneColour(const GlWindowRow& window, const DxHit_s& hit, int layerType) {  // 1 when the kit doesn't tell
    const int kit = hit.context, layer = hit.layer;
    int style = 0, shape = 0, material = 0;
    dzxColour_s colour;
    const auto noStyle = [&] { return dzx_scenecontextgetlayerstyle(kit, window.GlScene, window.GlSceneContext, layer, &style); };
    bool isUnknown;
    if (glIsRebarLayerType(layerType))
        isUnknown = noStyle() || dzx_layerrebarobjectgetmaterial(kit, layer, hit.object, &material) ||
                    dzx_layerrebarmaterialgetcolor(kit, layer, style, material, 0, &colour);
    else if (glIsLibraryLayerType(layerType))
        isUnknown = noStyle() || dzx_layerobjlibinstancegetobject(kit, layer, hit.object, &shape) ||
                    dzx_layerobjlibobjectgetmaterial(kit, layer, shape, &material) ||
                    dzx_layerobjlibmaterialgetcolor(kit, layer, style, material, 0, &colour);
    else
        isUnknown = dzx_symbolinstancegetsymbol(kit, layer, hit.object, &shape) || dzx_symbolgetmaterial(kit, layer, shape, &material) ||
                    dzx_symbolmaterialgetcolour(kit, layer, material, &colour);
    return isUnknown ? 1 : colour.alpha;
}

std::optional<glSceneHit_t> findGridLine(const DxHit_s& hit) {
    int grid = 0, label = 0;
    const GridLineRow* row =
        glGridFindPicked(hit.context, hit.layer, hit.object, grid, label) ? nullptr : glSelectGridLineRowByLabel(grid, label);
    if (!row) return {};
    glSceneHit_t found;
    const auto drawn = drReadRecord<db_grid_s>(row->Grid);
    const int count = drawn ? int(model::objects::LinesOf(*drawn).size()) : 0;  // a view may show them twice, also in the work plane
    found.record.id = row->Grid;
    // Brings repeated lines back to the first set: with 5 lines, row 7 becomes (7 - 1) % 5 + 1 =
    // 2. If the grid can't be read or has no lines, the row's own number is kept, which also
    // avoids a modulo by zero.
    found.record.sub = count ? (row->Line - 1) % count + 1 : row->Line;
    found.record.glId = label;
    found.record.type = 54;
    found.isGridLine = true;
    return found;
}

}  // namespace

std::optional<glSceneHit_t> glFindSceneObjectRow(const GlWindowRow& window, const DxHit_s& hit) {
    GlLayerRow* layer = glSelectLayerRowByGlLayer(hit.layer);
    // Grid lines have no layer row, so their records keep layer type and layer 0.
    if (!layer) return findGridLine(hit);
    const ObjectRow* row = glSelectObjectRowByGlId(*layer, hit.object);
    // The cursor's own symbols lie under the pointer too and must not be found.
    if (!row || glIsCursorObject(row->Id)) return {};
    glSceneHit_t found;
    glPickHit_t& record = found.record;
    record.id = row->Id;
    record.sub = row->SubId;
    record.subSub = row->SubSubId;
    record.glId = row->GlId;
    record.flags = row->Flags;
    record.type = row->ObjectType;
    record.layerType = layer->GlLayerType;
    record.glLayer = layer->GlLayer;
    record.isShadow = drVisibilityStatusIsShadow(window.ViewNum, row->Id);
    found.isBar = glIsRebarLayerType(layer->GlLayerType);
    // Only object layers tell faces from edges; elsewhere one opacity serves for both.
    if (glIsObjectLayerType(layer->GlLayerType))
        readModelObject(window, hit, found);
    else
        found.faceOpacity = found.edgeOpacity = opacityOfOneColour(window, hit, layer->GlLayerType);
    return found;
}

// The limits belong to the upper class: 0.05 is transparent, 0.9 opaque. The picker lets only
// opaque faces hide what is behind them, so an object at 0.89 hides nothing.
int glTransparencyClass(float opacity) { return opacity < 0.05f ? GL_INVISIBLE : opacity < 0.9f ? GL_TRANSPARENT : GL_OPAQUE; }
