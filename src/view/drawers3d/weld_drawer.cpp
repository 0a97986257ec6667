// Welds in 3-D views: a symbol, and in views that show them exactly their solid; there the symbol of a selected one is its weld mark.

#include "base/model_library.h"
#include "corpa/objects/co_weld.h"
#include "corpa/objects/seams.h"
#include "corpa/store/store.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "view/dgl/object_highlight.h"
#include "view/dgl/object_symbols.h"
#include "view/dgl/solid_faces.h"
#include "view/dgl/symbols.h"
#include "view/dgl/weld_marks.h"
#include "view/dgl/world_contexts.h"
#include "view/drawers/object_colours.h"
#include "view/drawers3d/dr_gl_drawers.h"
#include "view/libio/draw_views.h"
#include "view/scene/scene_tables.h"
#include "view/selection/object_kinds.h"

namespace {

constexpr int symbols = GL_LAYER_VIEW_SYMBOLS;
constexpr unsigned fastWelds = 0x80;

// Only the two weld bits of the view's forms are passed on, so views that differ in other bits ask
// for the same form.
std::unique_ptr<glObject_t> newObject(const db_weld_s& weld, const dglWorldContext_t& context, int layers) {
    return glNewObject(weld.id, 0, 0, sel_get_object_select_type(weld.id), context.Forms() & (fastWelds | DGL_EXACT_WELDS), context.world,
                       layers);
}

// A seam without a middle gives no position, and the weld then gets neither symbol nor mark.
std::optional<Vector_c> dglWeldSymbolPosition(const db_weld_s& weld) {
    const auto position = model::objects::MiddleOfSeam(weld);
    return position ? std::optional(models().ConvertPoint(weld.id, *position)) : position;
}

dglSymbol_t symbolOfWeld(int mode) { return mode ? dglSymbol_t{13, 76, "welding_select.dwg"} : dglSymbol_t{13, 75, "welding.dwg"}; }

void dglDrawWeldSymbol(glObject_t& object, const db_weld_s& weld, const dglWorldContext_t& context, int mode) {
    const bool isWanted = context.Forms() & (fastWelds | DGL_EXACT_WELDS) && (mode == DGL_NORMAL || mode == DGL_SELECTED);
    const auto position = isWanted ? dglWeldSymbolPosition(weld) : std::nullopt;
    if (!position) return;
    // The mark replaces the symbol only in a view without the fast bit; with both bits set a
    // selected weld keeps a symbol. When no mark can be drawn, the symbol below stands in for it.
    if (mode == DGL_SELECTED && !(context.Forms() & fastWelds) && dglDrawWeldMark(weld, object, *position)) return;
    dglAddSymbol(object, 0, symbols, symbolOfWeld(mode), {*position});
}

// A weld needs both of its parts: as soon as one of them is not represented, the weld isn't seen
// either.
bool isSeen(const db_weld_s& weld) {
    return drIsRepresented(weld.id) && drIsPartRepresented(weld.main) && drIsPartRepresented(weld.secondary);
}

int materialOf(const db_weld_s& weld, const glObject_t& object, int layerType) {
    const drObjectColour_t look = drGetObjectColour(weld.id, 1);
    glColour_t colour = weld.shop == 1 ? dglWeldColour : dglClearWeldColour;
    // The lower of the two values wins, so 80 and 30 give 30. It is worked out before the shade
    // may replace the colour and written back afterwards, or the shade would bring its own opacity
    // along.
    const int opacity = std::min(colour.opacity, look.transparency);
    if (look.isColourRepresented) colour = dglGetObjectShade(weld.id, 1);
    colour.opacity = opacity;
    return dglSetMaterial(glSelectLayerOfType(object, layerType), 1, colour, 1, 2, DGL_OWN_OPACITY);
}

}  // namespace

// Returns 0 when there is nothing to exchange. The fast bit is required because a view with exact
// welds alone may show a selected weld by its mark, which is no symbol to swap.
int dglExchangeWeldSymbol(int id, int mode, int world) {
    const auto* weld = model::store::Db().Get<db_weld_s>(id);
    const dglContext_t context = dglOpenWorldContext(world);
    if (!weld || !(context->Forms() & fastWelds) || (mode != DGL_NORMAL && mode != DGL_SELECTED) || models().IsHidden(id)) return 0;
    const auto object = newObject(*weld, *context, symbols);
    if (!object) return 0;
    glTakeOverCompiledParts(*object);
    return dglExchangeSymbol(*object, symbols, symbolOfWeld(mode));
}

int dglDisplayWeld(int id, int mode, int world) {
    const geometry::SystemScope global{geoTransformation_t()};
    coWeld_c weld;
    if (id < 11 || !weld.Select(id)) return 0;
    if (models().IsHidden(id)) return 1;
    const dglContext_t context = dglOpenWorldContext(world);
    const auto object = newObject(weld.Record(), *context, symbols);
    if (!object) return 0;
    glTakeOverCompiledParts(*object);
    // A symbol that came with the compiled parts is kept as it is; the mode counts only when one
    // has to be drawn.
    if (!glFindPart(*object, {0, 0, symbols})) dglDrawWeldSymbol(*object, weld.Record(), *context, mode);
    return glAddObjectToLayerIndex(*object, context->world);
}

// False means that nothing could be drawn here: no weld, a view that isn't filled, or no graphics
// object. A hidden or unseen weld counts as done and gives true.
bool drGLWeldingDrawer_ci::Draw() {
    const geometry::SystemScope global{geoTransformation_t()};
    const auto* weld = dynamic_cast<const coWeld_c*>(object);
    const dglContext_t context = dglOpenWorldContext(world);
    if (!weld || !context->isFilled) return false;
    if (models().IsHidden(weld->GetId())) return true;
    if (!isSeen(weld->Record())) {
        io_unplot_object_part_in_view(context->world, weld->GetId(), 0, false);
        return true;
    }

    // The layer of the solid, or 0 in a view without exact welds. With 0 only the symbol layer is
    // asked for, and both the solid and its material are skipped below.
    const int body = !(context->Forms() & DGL_EXACT_WELDS)          ? 0
                     : models().HasOwnTransformation(weld->GetId()) ? GL_LAYER_VIEW_OBJECTS
                                                                    : GL_LAYER_OBJECTS;
    const auto graphics = newObject(weld->Record(), *context, body | symbols);
    if (!graphics) return false;
    const int present = glTakeOverCompiledParts(*graphics);
    if (!glFindPart(*graphics, {0, 0, symbols})) dglDrawWeldSymbol(*graphics, weld->Record(), *context, DGL_NORMAL);
    // The solid is fetched only when its layer was not taken over, and a weld may have none.
    if (const solids::Solid_t solid = body & ~present ? weld->GetSolid() : nullptr) {
        dglCreateSolidFaces(*solid, 0, *graphics, true, {}, body);
        dglCreateSolidEdges(*solid, {0, 0, body}, *graphics, solid->flags & solids::SolidInPour ? DGL_EDGES_BROKEN : DGL_EDGES_SOLID);
        glAddObjectRow(*graphics);
    }
    // Done for a solid that was taken over as well, so that its colour follows the present
    // settings.
    if (body) glSetPartMaterial(*graphics, {0, 0, body}, materialOf(weld->Record(), *graphics, body));
    return glAddObjectToLayerIndex(*graphics, context->world);
}
