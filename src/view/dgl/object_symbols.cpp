// Points, components, cuts, splices and pour breaks. Welds are in drawers3d/weld_drawer.cpp, boxes in grouping_boxes.cpp.

#include "view/dgl/object_symbols.h"

#include <algorithm>
#include <numbers>

#include "base/model_library.h"
#include "corpa/objects/co_objects.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/objects/splices.h"
#include "dialogs/object/class_symbol.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "model/components/component_editor.h"
#include "view/dgl/object_highlight.h"
#include "view/dgl/reinforcement.h"
#include "view/dgl/symbols.h"
#include "view/dgl/view_colors.h"
#include "view/dgl/world_contexts.h"
#include "view/drawers/dr_records.h"
#include "view/drawers/object_colours.h"
#include "view/drawers3d/dr_gl_drawers.h"
#include "view/libio/draw_views.h"
#include "view/scene/scene_tables.h"
#include "view/selection/object_kinds.h"
#include "view/table/view_table.h"

using geometry::Length, geometry::Normalised;

namespace {

constexpr int flat = GL_LAYER_VIEW_SYMBOLS, bodies = GL_LAYER_VIEW_LIBRARY, texts = GL_LAYER_VIEW_CONTAINERS;

// DGL_POINTED_AT_POINT does not count as marked.
bool isMarked(int mode) { return mode == DGL_SELECTED || mode == DGL_POINTED_AT; }
// A vector shorter than 0.01 has no direction and is returned as it is, so a symbol shifted by it
// stays practically at its origin.
Vector_c withLength(const Vector_c& v, double length) { return Length(v) < 0.01 ? v : Normalised(v) * length; }

// `place` is called when the view has no symbol of the object yet; handles, its other pieces there, don't count.
int drawSymbol(int id, int selectType, unsigned flags, int world, int layerType, auto place) {
    // Parts that were compiled earlier must be taken over before the search, or an existing symbol
    // would be missed and placed twice. Since an existing one is kept, a caller that wants another
    // look has to delete it beforehand. The row is added to the index either way.
    const auto object = glNewObject(id, 0, 0, selectType, flags, world, layerType);
    if (!object) return 0;
    glTakeOverCompiledParts(*object);
    if (!glFindPart(*object, {0, 0, layerType})) place(*object);
    return glAddObjectToLayerIndex(*object, world);
}

template <class Record_t>
int drawById(int id, int world, auto draw) {
    // Records are read and drawn in global coordinates, so the scope has to last until draw has
    // returned.
    const geometry::SystemScope global{geoTransformation_t()};
    const dglContext_t context = dglOpenWorldContext(world);
    const auto record = id > 10 && context->isFilled ? drReadRecord<Record_t>(id) : std::nullopt;
    return record ? draw(*record, *context) : 0;
}

// --- Points

int drawPoint(const db_point_s& point, const dglWorldContext_t& context, int mode) {
    constexpr int type = 3;
    applView_t view;
    // Points of other kinds get no symbol.
    if ((point.kind != 1 && point.kind != 2) || !applGetViewRecord(view, context.world)) return 0;
    const int layerType = context.PointType() ? bodies : flat;
    return drawSymbol(point.id, type, context.objectFlags, context.world, layerType, [&](glObject_t& object) {
        // The height is the point's z in the view's own system: it chooses between the symbol for
        // points in the view plane and the one for points off it. The placement itself stays
        // global.
        const auto [file, number] =
            dglPointSymbolName(context.PointType(), geometry::TransformPoint(view.view_system.toLocal, point.p).z, mode);
        dglAddSymbol(object, 0, layerType,
                     {.kind = type, .variant = number, .file = file, .scale = context.scale / 100, .isInFront = false}, {point.p});
    });
}

// --- Components

glPlacement_t placementOfJoint(const Vector_c (&p)[3]) {  // beside its origin, which lies inside the main part, and upright
    // The symbol stands 125 from p[0] towards p[1]. It is turned from z to the direction of p[2]
    // about an axis square to both: for up (1000, 0, 0) the axis is y and the angle 90. When up
    // points straight down the cross product vanishes, so x serves as the axis for the half turn.
    constexpr double aside = 125;
    const Vector_c up = p[2] - p[0], axis = geometry::Cross({0, 0, 1}, up);
    const double degrees = std::atan2(Length(axis), up.z) * 180 / std::numbers::pi;
    return {p[0] + withLength(p[1] - p[0], aside), std::abs(degrees - 180) > 0.0001 ? Normalised(axis) : Vector_c{1, 0, 0}, degrees};
}

dglSymbol_t symbolOfJoint(int id, int selectType, bool isSelected) {
    const int status = models().GetJointStatus(id) + 1;  // the library counts from 0
    const auto [file, number] = dglJointSymbolName(isSelected, status, models().IsConceptual(id));
    return {selectType, number, file};
}

// If the component or its main part is not represented, what the view still shows of it is removed
// instead. The component open in the editor gets no symbol.
int drawJoint(int id, const dglWorldContext_t& context, bool isSelected) {
    const auto* stored = model::store::Db().Get<db_joint_c_tag>(id);  // a copy of all its values would take longer than the symbol
    if (!stored) return 0;
    const db_joint_c_tag& joint = *stored;
    const int selectType = sel_get_object_select_type(id);
    if (!drIsRepresented(joint.id) || !drIsPartRepresented(joint.main))
        return io_unplot_object_part_in_view(context.world, joint.id, 0, false);
    Vector_c p[3];
    if (joint.id == jointGetEditedCustomComponentId() || !models().GetCoordinateSystem(joint.id, p)) return 0;
    const glPlacement_t place = placementOfJoint(p);
    const bool hasLabel = context.display[4];
    // The label is a separate part in the text layer type, so erasing a joint means deleting from
    // both layer types. It shows the code, or the name when there is no code, cut to 80
    // characters.
    if (hasLabel)
        drawSymbol(joint.id, selectType, context.objectFlags, context.world, texts, [&](glObject_t& object) {
            const std::string& label = joint.code.empty() ? joint.name : joint.code;
            glAddTextObject(object, 0, texts, label.substr(0, 80), p[0], 0, 0, dglGetDefaultFontSize(), dglGetPartLabelColour());
        });
    return drawSymbol(joint.id, selectType, context.objectFlags, context.world, bodies,
                      [&](glObject_t& object) { dglAddSymbol(object, 0, bodies, symbolOfJoint(joint.id, selectType, isSelected), place); });
}

// Like drawJoint, but without a label: the macro needs a symbol of its own and a coordinate
// system, otherwise nothing is drawn. The symbol stands 100 from the origin towards p[1]. Variants
// run from 51 to 54: a conceptual selected one is 51 + 2 + 1 = 54.
int drawMacro(const db_macro_c_tag& macro, const dglWorldContext_t& context, bool isSelected) {
    if (!drIsRepresented(macro.id) || !drIsPartRepresented(macro.main))
        return io_unplot_object_part_in_view(context.world, macro.id, 0, false);
    Vector_c p[3];
    if (!od_find_macro_symbol(macro.joint_no) || !models().GetCoordinateSystem(macro.id, p)) return 0;
    return drawSymbol(macro.id, macro.selectType, context.objectFlags, context.world, flat, [&](glObject_t& object) {
        const bool isConceptual = models().IsConceptual(macro.id);
        const std::string file = std::string(isConceptual ? "conceptual_macro" : "macro") + (isSelected ? "_select.dwg" : ".dwg");
        dglAddSymbol(object, 0, flat, {macro.selectType, 51 + 2 * isConceptual + isSelected, file}, {p[0] + withLength(p[1] - p[0], 100)});
    });
}

}  // namespace

// File and number must name the same look, as eight looks share the numbers 67 to 74. A selected
// point off the plane in the view-sized form is point2_selected.dwg with 67 + 4 + 1 = 72. The
// model-sized form changes for DGL_SELECTED alone, the other one also when pointed at. The negated
// comparison makes a height that is not a number count as off the plane.
dglSymbolName_t dglPointSymbolName(bool isSizedInModel, double height, int mode) {
    const bool isAside = !(std::abs(height) < 0.01), isSelected = isSizedInModel ? mode == DGL_SELECTED : isMarked(mode);
    return {std::string(isAside ? "point2" : "point1") + (isSelected ? "_selected" : "") + (isSizedInModel ? "_model.dwg" : ".dwg"),
            67 + 4 * isAside + 2 * isSizedInModel + isSelected};
}

// Uses the coordinate system the caller has set, whereas dglDrawPointById switches to the global
// one itself.
int dglDrawPointRecord(const db_point_s& point, dglWorldContext_t& context) { return drawPoint(point, context, DGL_NORMAL); }

int dglDrawPointById(int id, int, int mode, int world) {
    return drawById<db_point_s>(id, world, [=](const auto& point, auto& context) { return drawPoint(point, context, mode); });
}

// Expects the status already raised by one, as symbolOfJoint does: 2 is a warning, anything else
// below 3 is fine, and 3 or more is an error. The numbers run from 1 to 12; a conceptual, selected
// joint with an error has 2 + 6 + 3 = 11.
dglSymbolName_t dglJointSymbolName(bool isSelected, int status, bool isConceptual) {
    const auto [state, number] = status == 2 ? std::pair("_warning", 1) : status < 3 ? std::pair("_ok", 3) : std::pair("_error", 2);
    return {std::string(isConceptual ? "conceptual_joint" : "joint") + state + (isSelected ? "_select.dwg" : ".dwg"),
            number + 6 * isConceptual + 3 * isSelected};
}

int dglDrawJointRecord(const db_object_s& object, dglWorldContext_t& context) { return drawJoint(object.id, context, false); }

int dglDrawJointById(int id, int, int mode, int world, int) {
    // Every mode but 0 gives the selected symbol, pointing included.
    return drawById<db_object_s>(id, world, [=](const auto&, auto& context) { return drawJoint(id, context, mode != 0); });
}

// Swaps the symbol without working out its placement again. On 0, redrawSymbol deletes the old
// rows and draws the joint anew; for the component open in the editor that leaves no symbol, as
// drawJoint refuses it too.
int dglExchangeJointSymbol(int id, int mode, int world) {
    if (id == jointGetEditedCustomComponentId()) return 0;
    const int selectType = sel_get_object_select_type(id);
    const auto object = glNewObject(id, 0, 0, selectType, dglOpenWorldContext(world)->objectFlags, world, bodies);
    if (!object) return 0;
    glTakeOverCompiledParts(*object);
    return dglExchangeSymbol(*object, bodies, symbolOfJoint(id, selectType, mode != DGL_NORMAL));
}

int dglDrawMacroRecord(const db_object_s& object, dglWorldContext_t& context) {
    const auto macro = drReadRecord<db_macro_c_tag>(object.id);
    return macro && drawMacro(*macro, context, false);
}

int dglDrawMacroById(int id, int mode, int world) {
    return drawById<db_macro_c_tag>(id, world, [=](const auto& macro, auto& context) { return drawMacro(macro, context, mode != 0); });
}

// Draws the cut as a closed outline of four corners, of which the record holds three. The fourth
// is b + c - a: for a (0, 0, 0), b (100, 0, 0) and c (0, 50, 0) it is (100, 50, 0). Fittings get a
// solid line, other cuts dash and dot. If the cut part is not represented, the outline is removed
// from the view.
int dglDrawCutRecord(const db_cut_s& cut, dglWorldContext_t& context) {
    constexpr glPart_t outline{0, 0, GL_LAYER_OBJECTS};
    constexpr glColour_t darkBlue{0, 0, 5};  // the background is a light one
    if (!drIsPartRepresented(cut.part)) return io_unplot_object_part_in_view(context.world, cut.id, 0, false);
    return drawSymbol(cut.id, cut.selectType, DGL_FAST_PARTS, context.world, outline.LayerType, [&](glObject_t& object) {
        const auto& [a, b, c] = cut.p;
        glAddPolylineToObject(object, outline, std::array{a, b, b + c - a, c, a},
                              cut.type == DB_FITTING ? GL_STYLE_SOLID : GL_STYLE_DASH_DOT);
        glSetPartMaterial(object, outline, dglGetFixedMaterial(object, outline.LayerType, darkBlue));
        glAddObjectRow(object);
    });
}

// Both layer types are cleared first, since the centre may have been drawn in either. The drawer
// is bound to the address of the local circle, so it has to finish drawing before this returns.
bool dglDisplayConstructionCircle(int id, int mode, int world) {
    coConstructionCircle_c circle;
    const dglContext_t context = dglOpenWorldContext(world);
    if (!circle.Select(id) || circle.GetType() != DB_CIRCLE || !context->isFilled) return false;
    for (const int layerType : {flat, bodies}) glDeleteObjectFromWorlds(id, 0, 0, context->world, layerType);
    dglDrawCircleCentre(id, mode, context->world);
    return drGLConstructionCircleDrawer_ci().Bind(&circle, context->world)->Draw();
}

// --- Splices

int dglDisplayRebarSplice(int id, int mode, int world) {
    coRebarSplice_c splice;
    return splice.Select(id) && dglCompileRebarSplice(splice, world, mode);
}

// A splice that is not represented is taken out of the view. The markers are drawn along with a
// new symbol, so they stay untouched when the view already has one. Without a joint position
// neither is added.
int dglCompileRebarSplice(coRebarSplice_c& splice, int world, int mode) {
    const dglContext_t context = dglOpenWorldContext(world);
    const int id = splice.GetId();
    if (!dglIsSpliceRepresented(splice.Record())) return io_unplot_object_part_in_view(context->world, id, 0, false);
    return drawSymbol(id, sel_get_object_select_type(id), context->Forms() & 0x3000000, world, flat, [&](glObject_t& object) {
        const auto joint = model::objects::JointOfSplice(splice.Record());
        if (!joint) return;
        const dglSymbol_t symbol{98, 84 + isMarked(mode), isMarked(mode) ? "rebar_splice_select.dwg" : "rebar_splice.dwg",
                                 context->scale / 100};
        dglAddSymbol(object, 0, flat, symbol, {joint->position});
        dglDrawSpliceMarkers(id, world);
    });
}

// --- Pour breaks

int dglDrawPourBreakSymbol(int id, dglWorldContext_t& context, int mode) {
    constexpr int type = 59;
    const geometry::SystemScope global{geoTransformation_t()};
    const auto surface = drReadRecord<db_pour_break_s>(id);
    // A missing record trips the assertion and ends with 0 before an object is created.
    const auto object = qzAssert(surface.has_value(), "m_pPourBreak") ? glNewObject(id, 0, 0, type, 2, context.world, flat) : nullptr;
    if (!object) return 0;
    qzAssert(mode == DGL_SELECTED || mode == DGL_NORMAL, "100 == SelectionType || 0 == SelectionType");
    const dglSymbol_t symbol =
        mode == DGL_SELECTED ? dglSymbol_t{type, 113, "pourbreak_select.dwg"} : dglSymbol_t{type, 112, "pourbreak.dwg"};

    constexpr int first = 100001;  // a click there takes the whole joint, and no handle of it
    int item = first;
    // Puts a symbol in the middle of the outline edges of each face, using its first loop and
    // leaving out further ones. Item numbers run on from face to face, so no two symbols share
    // one.
    for (const auto& loops : surface->faces) {
        if (loops.empty()) continue;
        const std::vector<int>& outline = loops.front();
        // Long outlines get a symbol on every fourth edge: 63 points give up to 63 symbols, 64
        // points give up to 16. The remainder joins the last point to the first. As size_t a
        // negative index becomes huge, so the one comparison with the number of vertices rejects
        // it as well.
        for (size_t i = 0; i<outline.size(); i += outline.size()> 63 ? 4 : 1)
            if (const size_t a = outline[i], b = outline[(i + 1) % outline.size()]; std::max(a, b) < surface->vertices.size())
                dglAddSymbol(*object, item++, flat, symbol, {(surface->vertices[a] + surface->vertices[b]) / 2});
    }
    // True once at least one symbol was added.
    return item > first;
}
