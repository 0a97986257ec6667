/*
 * Draws a weld's mark as a symbol template of the view and places one instance of it at the given
 * position. The drawing library builds the mark as a tree of primitives, and a visitor walks that
 * tree to add its parts to the symbol. Tree and layer are obtained before the old template is
 * deleted, so a failure there leaves the earlier mark standing.
 */
#include "view/dgl/weld_marks.h"

#include "corpa/records/connectors.h"
#include "plana/classes/texts.h"
#include "plana/presentation_factory.h"
#include "view/dgl/presentation_symbols.h"
#include "view/dgl/view_colors.h"
#include "view/scene/scene_tables.h"

bool dglDrawWeldMark(const db_weld_s& weld, glObject_t& object, const Vector_c& position) {
    constexpr int layerType = GL_LAYER_VIEW_SYMBOLS;
    constexpr int inFront = 8;
    constexpr glColour_t navy{0, 0, 4};
    constexpr double pixelsPerMillimetre = 5;
    const Vector_c knee{10, 10, 0};  // millimetres on paper

    grclaWeldMark_c mark;
    mark.SetWeldId(weld.id);
    mark.SetPosition(knee);
    const std::unique_ptr<grprPrimitiveGroup_c> tree = grprGraphicalPresentationFactory_ci::CreatePresentation(mark);
    GlLayerRow* layer = glSelectLayerOfType(object, layerType);
    if (!tree || !layer) return false;

    glDeleteSymbolTemplate(object.ObjectType, weld.id, 0, object.ViewNum);
    const SymbolTemplateRow symbol = glNewSymbol(object.ObjectType, weld.id, 0, *layer);
    // The leader runs from the anchor to the knee, 10 * 5 = 50 pixels each way. The visitor gets
    // the same scale, so the mark meets its end.
    glAddSymbolLines(symbol, std::vector<glSegment_t>{{Vector_c(), {knee.x * pixelsPerMillimetre, knee.y * pixelsPerMillimetre, 0}}});
    lumoraSymbolPresentationPrimitiveDrawVisitor_ci visitor(symbol, pixelsPerMillimetre);
    tree->Accept(visitor);
    glSetSymbolMaterial(symbol, dglGetFixedMaterial(object, layerType, navy, inFront));
    return glAddSymbolTemplate(symbol) && glAddSymbolInstanceToObject(object, {0, 0, layerType}, symbol.symbol, {position});
}
