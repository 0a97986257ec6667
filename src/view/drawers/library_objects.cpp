/*
 * Puts an object described by the model library into the view being drawn. 2-D views have a drawer
 * of their own; for 3-D views a scene object is made here, with bodies, tiles and labels on
 * separate layers. Parts that were compiled earlier are taken over first, and what they cover
 * decides which layers are still to be built. The finished object is then entered in the layer
 * index of its world.
 */
#include "view/drawers/library_objects.h"

#include <memory>
#include <vector>

#include "base/model_library.h"
#include "corpa/objects/co_object.h"
#include "geometry/vector_math.h"
#include "view/dgl/solid_faces.h"
#include "view/dgl/tile_patterns.h"
#include "view/dgl/view_colors.h"
#include "view/dgl/world_contexts.h"
#include "view/drawers/dr_drawer_factory.h"
#include "view/drawers/dr_records.h"
#include "view/drawers/grafo/library_figures.h"
#include "view/drawers/object_colours.h"
#include "view/scene/graphics_primitives.h"
#include "view/scene/scene_tables.h"
#include "view/selection/object_kinds.h"
#include "view/space/view_state.h"
#include "view/table/view_table.h"
#include "view/windows/interaction.h"

namespace {

using model::DrawnObject_s;

// For a surface treatment the class is the number at the start of its group text; other objects
// give their own colour, and an id without an object gives 0. The pointer owns what the library
// returns.
int classOf(int id) {
    if (const auto surface = drReadRecord<db_surface_s>(id)) return drClassOfText(surface->group);  // as in 2-D views
    const std::unique_ptr<coCommonObject_c> object(models().GetObject(id));
    return object ? object->GetColour() : 0;
}

void addSolids(glObject_t& object, const DrawnObject_s& drawn, int layerType, const dglMaterialTable_t& materials) {
    const bool isTakenAway = drawn.type == DB_CHAMFER;  // shown as cut parts are
    for (const solids::Solid_t& solid : drawn.solids) {
        if (!solid) continue;
        // A chamfer gets no faces, only broken edges in the material of cut parts, so the body
        // behind it stays visible.
        if (!isTakenAway) dglCreateSolidFaces(*solid, 0, object, true, materials, layerType);
        dglAddSolidEdgesAndMaterial(*solid, 0, object, materials[layerType][isTakenAway ? DGL_SLOT_CUT_PART : DGL_SLOT_SECOND],
                                    isTakenAway ? DGL_EDGES_BROKEN : DGL_EDGES_SOLID, layerType);
    }
}

constexpr int layerOfTiles = GL_LAYER_VIEW_LIBRARY;  // each view has its own, which leave it with their object

void addTiles(glObject_t& object, const DrawnObject_s& drawn) {
    const auto surface = drReadRecord<db_surface_s>(drawn.id);
    // Without a surface record or a pattern there are no tiles, and the loop adds nothing.
    const std::optional<dglTiles_t> tiles = surface ? dglGetTilesOf(*surface) : std::nullopt;
    for (const solids::Solid_t& solid : drawn.solids)
        if (tiles && solid) dglCreateTiledSolidFaces(*solid, object, true, *tiles, layerOfTiles);
}

void addLines(glObject_t& object, const DrawnObject_s& drawn, int layerType, int material, double symbolSize) {
    // The piece number is part of the key, so lines of different pieces are separate parts. The
    // material is set only where the line was added.
    for (const DrawnObject_s::Line_s& line : drawn.lines)
        if (glAddLineToObject(object, {line.piece, 0, layerType}, line.a, line.b, line.lineType))
            glSetPartMaterial(object, {line.piece, 0, layerType}, material);
    for (const DrawnObject_s::Symbol_s& symbol : drawn.symbols) {
        // A symbol is a cross of three lines through its point, along x, y and z: size 200 reaches
        // 100 to either side. All symbols share piece 0.
        for (const Vector_c& axis : {Vector_c{1, 0, 0}, Vector_c{0, 1, 0}, Vector_c{0, 0, 1}})
            glAddLineToObject(object, {0, 0, layerType}, symbol.at - axis * symbolSize / 2, symbol.at + axis * symbolSize / 2,
                              GL_STYLE_SOLID);
        glSetPartMaterial(object, {0, 0, layerType}, material);
    }
}

int drawIn3dView(const DrawnObject_s& drawn, int world) {
    // Answers 1 though nothing is made, so that the caller takes the object as drawn.
    if (sel_is_grid_plane(drawn.id) && !glGridPlanesVisibleWithUserPlanes()) return 1;  // a line of its grid stands for it
    const dglContext_t context = dglOpenWorldContext(world);
    // Bodies look the same in all views; figures are made for one.
    const int layerType = drawn.solids.empty() ? GL_LAYER_VIEW_OBJECTS : GL_LAYER_OBJECTS;
    // Tiles need a body to lie on, so a surface treatment without solids has none.
    const bool canHaveTiles = drawn.type == DB_SURFACING && layerType == GL_LAYER_OBJECTS;
    const int layers = layerType | (canHaveTiles ? layerOfTiles : 0) | (drawn.texts.empty() ? 0 : GL_LAYER_VIEW_CONTAINERS);
    const auto object = glNewObject(drawn.id, 0, 0, sel_get_object_select_type(drawn.id), DGL_EXACT_PARTS, world, layers);
    if (!object) return 0;
    // A set of layer bits: those whose parts need not be built again. The branches below depend on
    // it.
    const int present = glTakeOverCompiledParts(*object), objectClass = classOf(drawn.id);

    dglMaterialTable_t materials;
    dglSetObjectLayerColours(objectClass, *object, layerType, false, materials);
    dglMaterialSlots_t& slots = materials[layerType];
    // A colour of its own replaces the normal and second materials but not the one for cut parts,
    // so a chamfer keeps its look. 0 means that it has none.
    if (drawn.colour) slots[DGL_SLOT_NORMAL] = slots[DGL_SLOT_SECOND] = dglGetPaletteMaterial(*object, drawn.colour, layerType, false);

    if (present & layerType) {
        // The shape is already there; only its material may have changed.
        glSetPartMaterial(*object, {0, 0, layerType}, slots[drawn.type == DB_CHAMFER ? DGL_SLOT_CUT_PART : DGL_SLOT_SECOND]);
    } else {
        if (present & layerOfTiles) {  // those of the old shape
            // The body is about to be built anew, so tiles taken over would lie on the former
            // shape. They leave both the worlds and this object's list of parts. As the body's bit
            // is missing in present, the test further down then builds new ones.
            glDeleteObjectFromWorlds(drawn.id, 0, object->ObjectType, 0, layerOfTiles);
            std::erase_if(object->parts, [](const glCompiledPart_t& part) { return part.layer->GlLayerType == layerOfTiles; });
        }
        addSolids(*object, drawn, layerType, materials);
        addLines(*object, drawn, layerType, slots[DGL_SLOT_SECOND], context->scale);
        glAddObjectRow(*object);
    }
    // True when either bit is missing. A body taken over without tiles gets just the tiles; with
    // both present nothing is done.
    if (const int whole = layerType | layerOfTiles; canHaveTiles && (present & whole) != whole) {
        addTiles(*object, drawn);
        glAddObjectRow(*object);
    }
    if (!(present & GL_LAYER_VIEW_CONTAINERS)) {
        const dglFloatColour_t colour = dglGetPartLabelColour();
        // Numbers the labels from 0, to tell them apart within the object.
        int number = 0;
        for (const DrawnObject_s::Text_s& text : drawn.texts)
            glAddTextObject(*object, number++, GL_LAYER_VIEW_CONTAINERS, text.text, text.at, 0, 0, dglGetDefaultFontSize(), colour);
    }
    return glAddObjectToLayerIndex(*object, world);
}

}  // namespace

int drDrawLibraryObject(const DrawnObject_s& drawn) {
    // World 0 stands for the one being drawn. A view that is neither 2-D nor 3-D gives 0, not
    // drawn.
    const int world = drawn.world ? drawn.world : wrld_get_draw_world();
    switch (applGetViewType(world)) {
        case DR_VIEW_2D: return drDrawLibraryObjectGrafo(drawn);
        case DR_VIEW_3D: return drawIn3dView(drawn, world);
        default: return 0;
    }
}
