/*
 * Changes how objects of a view look when they are selected, pointed at or released. A request
 * goes through a Highlighter_c, which first hands it on to whatever the object holds and then
 * either changes the state of the drawn rows or redraws a symbol whose shape tells the state.
 * Redrawn symbols are noted in two tables shared by the functions here. From these,
 * dglRestorePointedObjects finds what pointing changed and whether to go back to the selected or
 * the normal look.
 */
#include "view/dgl/object_highlight.h"

#include <algorithm>
#include <initializer_list>
#include <set>
#include <utility>
#include <vector>

#include "base/model_library.h"
#include "corpa/objects/grid_lines.h"
#include "corpa/records/grid.h"
#include "corpa/records/schedule.h"
#include "corpa/records/types.h"
#include "fundora/log.h"
#include "view/dgl/object_symbols.h"
#include "view/dgl/reference_highlight.h"
#include "view/dgl/world_contexts.h"
#include "view/drawers/dr_draw_database.h"
#include "view/drawers/dr_records.h"
#include "view/drawers/put_off.h"
#include "view/drawers3d/dr_gl_drawers.h"
#include "view/mouse3d/highlight_states.h"
#include "view/scene/graphics_objects.h"
#include "view/scene/scene_tables.h"
#include "view/selection/object_kinds.h"
#include "view/table/view_table.h"
#include "view/windows/view_windows.h"

namespace {

bool is(int type, SelectType_e plain) { return type == plain || type == plain + 100; }  // also inside a component
// Single bolts are treated as their group; the offset of 100 for those inside a component is kept.
int withoutBoltPieces(int type) { return is(type, SEL_BOLT) ? type - SEL_BOLT + SEL_BOLTS : type; }

constexpr int workAreaId = -6;
constexpr int symbols = GL_LAYER_VIEW_SYMBOLS, bodies = GL_LAYER_VIEW_LIBRARY, texts = GL_LAYER_VIEW_CONTAINERS;

struct Target_s {
    int id, sub, type, world;
};

// Without a world, so a symbol noted here counts as selected in every view.
std::set<std::pair<int, int>> selectedSymbols;  // object, piece
// These keep type and world as well, because the restore has to redraw each one where it was
// pointed at.
std::vector<Target_s> pointedSymbols;

// The rows know three states; DGL_POINTED_AT_POINT leaves them normal.
int rowState(int mode) { return mode == DGL_SELECTED || mode == DGL_POINTED_AT ? mode : DGL_NORMAL; }
int highlightRows(const Target_s& t, int mode) { return glHighlightObject(rowState(mode), t.id, t.sub, t.world, t.type); }

void deleteRows(const Target_s& t, std::initializer_list<int> layerTypes) {
    for (const int layerType : layerTypes) glDeleteObjectFromWorlds(t.id, t.sub, t.type, t.world, layerType);
}

void deleteOwnSymbol(const Target_s& t, int layerType) {  // one that was defined for this object alone
    deleteRows(t, {layerType});
    glDeleteSymbolTemplate(t.type, t.id, 0, t.world);
}

// Lines share this selection type, so the record type has to decide.
bool isCircle(const Target_s& t) { return is(t.type, SEL_LINE) && models().dbGetObjectType(t.id) == DB_CIRCLE; }

// --- Symbols whose shape tells their state

int redrawSymbol(const Target_s& t, int mode) {
    // The drawing functions for joints, points and splices leave a symbol alone that is already in
    // the view, so the old one must be deleted first or the state would not show. For joints an
    // exchange in place is tried before that. Types not listed here answer 0.
    if (is(t.type, SEL_JOINT)) {
        if (dglExchangeJointSymbol(t.id, mode, t.world)) return 1;
        deleteRows(t, {bodies, texts});
        return dglDrawJointById(t.id, t.sub, mode, t.world, t.type);
    }
    if (t.type == SEL_POINT) {
        deleteRows(t, {bodies, symbols});
        return dglDrawPointById(t.id, t.sub, mode, t.world);
    }
    if (is(t.type, SEL_WELD)) {
        deleteRows(t, {symbols});
        return dglDisplayWeld(t.id, mode, t.world);
    }
    if (is(t.type, SEL_SPLICE)) {
        deleteRows(t, {symbols});
        return dglDisplayRebarSplice(t.id, mode, t.world);
    }
    if (isCircle(t)) {
        for (const int layerType : {bodies, symbols}) glDeleteObjectParts(t.id, 0, 0, 0, t.world, layerType);  // its handles stay
        return dglDrawCircleCentre(t.id, mode, t.world);
    }
    return 0;
}

// Pointing does not touch selectedSymbols, so a selected symbol that is pointed at can return to
// its selected look.
void remember(const Target_s& t, int mode) {
    if (mode == DGL_SELECTED) selectedSymbols.insert({t.id, t.sub});
    if (mode == DGL_POINTED_AT) pointedSymbols.push_back(t);
    if (mode == DGL_NORMAL) selectedSymbols.erase({t.id, t.sub});
}

void redrawObject(const Target_s& t) {
    if (applGetViewType(t.world) != DR_VIEW_3D) return;
    dr_draw_object(t.id, models().dbGetObjectType(t.id), DR_VIEW_3D, dglOpenWorldContext(t.world).get());
}

// With a piece number, that bolt piece must be drawn as part 1 or 2. Without one, the rows of the
// whole group change at once.
int highlightBolts(const Target_s& t, int mode) {
    const auto isDrawn = [&](int sub) {
        return glIsObjectShown(t.id, sub, 1, t.type, t.world) || glIsObjectShown(t.id, sub, 2, t.type, t.world);
    };
    if (t.sub) return isDrawn(t.sub) ? highlightRows(t, mode) : 0;
    return glHighlightViewObjects(t.world, t.id, t.type, rowState(mode));
}

// --- One request, with all that it leads to

class Highlighter_c {
public:
    Highlighter_c(int mode, int world) : mode(mode), world(world) {}

    // Answers for the object itself; what its members answer is dropped. The path holds the
    // objects being worked on, so a hierarchy that leads back to one of them stops there instead
    // of going on for ever. Members come before the test of what is drawn, because an assembly or
    // task may hold drawn objects without being drawn itself.
    int Highlight(int id, int sub, int type) {
        if (id < 11 || !qzAssert(std::ranges::count(path, id) == 0, "!\"Recursion in hierarchy\"")) return 0;
        const Target_s target{id, sub, withoutBoltPieces(type), world};
        path.push_back(id);
        PassOn(target);
        const int result = mode != DGL_POINTED_AT && drIsPutOff(world, id)   ? 1  // it will be drawn as what it is by then
                           : glIsObjectShown(id, sub, 0, target.type, world) ? HighlightDrawn(target)
                                                                             : HighlightPieces(target);
        path.pop_back();
        return result;
    }

private:
    void HighlightAll(const Ids_t& ids) {
        for (const int id : ids) Highlight(id, 0, sel_get_object_select_type(id));
    }

    // DGL_POINTED_AT_POINT leaves containers as they are. Going back to normal removes the mark
    // together with its definition.
    void MarkContainer(const Target_s& t) const {
        if (mode == DGL_NORMAL) deleteOwnSymbol(t, bodies);
        if (mode == DGL_SELECTED || mode == DGL_POINTED_AT) dglRedrawTypedSymbol(t.id, t.sub, t.type, mode == DGL_POINTED_AT, world);
    }

    // Keeps just the direct children: a node belongs to its parent or, when that is 0, to its
    // definition. One with parent 0 and definition 40 is thus below 40. Other related nodes would
    // lead the request back up the tree.
    static Ids_t NodesBelow(int id) {
        Ids_t nodes = models().GetRelated(id, DB_HIERARCHIC_OBJECT);
        std::erase_if(nodes, [=](int node) {
            const auto record = drReadRecord<db_hierarchic_s>(node);
            return !record || (record->parent ? record->parent : record->definition) != id;
        });
        return nodes;
    }

    void PassOn(const Target_s& t) {
        if (is(t.type, SEL_ASSEMBLY)) {
            const Ids_t members = models().GetAssemblyService()->GetAssemblyObjects(t.id, 1, 0);
            HighlightAll(members);
            HighlightAll(sel_get_connectors(members));
            MarkContainer(t);
        } else if (t.type == SEL_TASK) {
            HighlightAll(models().GetRelated(t.id, DB_TASK));
            MarkContainer(t);
        } else if (t.type == SEL_HIERARCHY || t.type == SEL_HIERARCHY_NODE) {
            HighlightAll(NodesBelow(t.id));
            HighlightAll(models().GetRelated(t.id, model::OBJECTS_OF_NODE));
            if (t.type == SEL_HIERARCHY_NODE) MarkContainer(t);
        } else if ((is(t.type, SEL_JOINT) || is(t.type, SEL_MACRO)) && t.sub == 0) {
            // For a component as a whole. Assemblies and tasks among its children are skipped, as
            // each would pass the request on to its own members.
            for (const int member : models().GetChildren(t.id))
                if (const int type = sel_get_object_select_type(member); !is(type, SEL_ASSEMBLY) && type != SEL_TASK)
                    Highlight(member, 0, type);
        }
    }

    int HighlightPieces(const Target_s& t) const {  // of what is not drawn as a whole
        if (is(t.type, SEL_BOLTS)) return highlightBolts(t, mode);
        if (is(t.type, SEL_REFERENCE)) return dglHighlightReferenceObject(t.id, t.sub, world, t.type, mode);
        const auto grid = is(t.type, SEL_GRID) && t.sub == 0 ? drReadRecord<db_grid_s>(t.id) : std::nullopt;
        if (!grid && mode == DGL_NORMAL) return highlightRows(t, mode);  // it may be hidden now, as a slab is behind its pours
        int result = 0;
        // Each line gets a highlighter of its own through the public function. The present one
        // already has the grid's number in its path and would take the line for a recursion.
        if (grid)
            for (const GridLine_s& line : model::objects::LinesOf(*grid))
                result += dglHighlightObjectInWorld(t.id, line.number, t.type, mode, world);
        return result;
    }

    // Tries to exchange the symbol and otherwise deletes and redraws it. The rows get their state
    // last, since the redrawn ones need it too.
    int HighlightWeld(const Target_s& t) {
        if (!dglExchangeWeldSymbol(t.id, mode, t.world)) {
            deleteOwnSymbol(t, symbols);
            redrawSymbol(t, mode);
        }
        if (dglOpenWorldContext(t.world)->Forms() & DGL_EXACT_WELDS) redrawObject(t);  // the body, in the colour of its state
        const int result = highlightRows(t, mode);
        remember(t, mode);
        // Related welds come back through this same method. The flag keeps them from passing the
        // request on in turn, which would lead back to the weld it started from.
        if (!std::exchange(isInLogicalWeld, true)) {
            HighlightAll(models().GetRelated(t.id, DB_WELDING));
            isInLogicalWeld = false;
        }
        return result;
    }

    int HighlightDrawn(const Target_s& t) {
        const bool isLasting = mode == DGL_SELECTED || mode == DGL_NORMAL;
        // Bolts and reference models keep their state by piece, even where a row for the whole
        // exists.
        if (is(t.type, SEL_BOLTS) || is(t.type, SEL_REFERENCE)) return HighlightPieces(t);
        if (is(t.type, SEL_JOINT) || t.type == SEL_POINT) {
            // A point in the DGL_POINTED_AT_POINT state is noted as pointed at, otherwise the
            // restore would not find it.
            remember(t, t.type == SEL_POINT && mode == DGL_POINTED_AT_POINT ? DGL_POINTED_AT : mode);
            return redrawSymbol(t, mode);
        }
        if (t.type == SEL_MACRO) {
            // While the macro is merely pointed at its symbol stays, and the drawing call below
            // then keeps the one it finds.
            if (mode != DGL_POINTED_AT) deleteRows(t, {symbols});
            return dglDrawMacroById(t.id, mode, world);
        }
        if (is(t.type, SEL_SPLICE) || isCircle(t)) {
            if (is(t.type, SEL_SPLICE)) deleteRows(t, {GL_LAYER_OBJECTS});
            const Target_s shown{t.id, isCircle(t) ? 0 : t.sub, t.type, world};  // who points at a handle of a circle points at all of it
            // A selected circle keeps its selected centre while pointed at. It is not noted as
            // pointed at, so the restore has no symbol to redraw for it.
            if (isCircle(t) && !isLasting && selectedSymbols.contains({t.id, 0}))
                return highlightRows(shown, mode);  // its centre is a handle
            // Redrawing comes first so that the new rows, too, get the state set below.
            const int isDrawn = redrawSymbol(shown, mode);
            remember(shown, rowState(mode));
            return highlightRows(shown, mode) && isDrawn;
        }
        // Pointing at a weld or a pour break falls through to the last line and changes the rows
        // alone.
        if (is(t.type, SEL_WELD) && isLasting) return HighlightWeld(t);
        if (t.type == SEL_POUR_BREAK && isLasting) {
            deleteOwnSymbol({t.id, 0, t.type, world}, symbols);
            const int result = applGetViewType(world) == DR_VIEW_3D && dglDrawPourBreakSymbol(t.id, *dglOpenWorldContext(world), mode);
            redrawObject(t);
            return result;
        }
        return highlightRows(t, mode);
    }

    int mode, world;
    Ids_t path;  // from the object that was asked for down to the present one
    bool isInLogicalWeld = false;
};

// The work area of a view is a row with the view's number as its piece: for view 3, piece 3 in
// world 3. The rendering switch follows the selected state.
int highlightWorkArea(int world, int mode) {
    const int result = highlightRows({workAreaId, world, SEL_WORK_AREA, world}, mode);
    glSetWindowRenderingSwitch(world, mode == DGL_SELECTED);
    return result;
}

}  // namespace

int dglHighlightObjectInWorld(int id, int sub, int type, int mode, int world) {
    return Highlighter_c(mode, world).Highlight(id, sub, type);
}

// Answers 0 for types other than bolts and reference models, without touching the view.
int dglHighlightGroupRows(int id, int type, int mode, int world) {
    type = withoutBoltPieces(type);
    return (is(type, SEL_BOLTS) || is(type, SEL_REFERENCE)) && glHighlightViewObjects(world, id, type, rowState(mode));
}

int dglRestorePointedObjects() {
    // The list is emptied before the redrawing starts. Each symbol returns to selected or normal
    // according to selectedSymbols; the states of the rows follow below.
    for (const Target_s& t : std::exchange(pointedSymbols, {}))
        if (glIsObjectShown(t.id, 0, 0, t.type, t.world))  // it may have been hidden meanwhile
            redrawSymbol(t, selectedSymbols.contains({t.id, t.sub}) ? DGL_SELECTED : DGL_NORMAL);
    const int result = glRestoreHighlights();
    dglClearReferenceStatusText();
    return result;
}

int dglHighlightWorkArea(int world) { return highlightWorkArea(world, DGL_SELECTED); }
int dglUnhighlightWorkArea(int world) { return highlightWorkArea(world, DGL_NORMAL); }

// What counts as drawn depends on the type: for bolts one of pieces 1 and 2 in part 1 or 2, for a
// reference model its own piece or a child's. A component without a symbol is shown if one of its
// children is, and this goes down through nested components.
bool dglIsObjectShown(int id, int sub, int type, int world) {
    const auto isDrawn = [=](int object, int piece, int part) { return glIsObjectShown(object, piece, part, type, world); };
    if (is(type, SEL_GRID)) return isDrawn(id, sub, 0);
    if (is(type, SEL_BOLTS)) return isDrawn(id, 1, 1) || isDrawn(id, 2, 1) || isDrawn(id, 1, 2) || isDrawn(id, 2, 2);
    if (is(type, SEL_REFERENCE))
        return isDrawn(id, 1, 1) || std::ranges::any_of(models().GetChildren(id), [&](int member) { return isDrawn(member, 1, 1); });
    if (isDrawn(id, 0, 0)) return true;
    return (is(type, SEL_JOINT) || is(type, SEL_MACRO)) && std::ranges::any_of(models().GetChildren(id), [=](int member) {
               return dglIsObjectShown(member, 0, sel_get_object_select_type(member), world);
           });
}

void dglResetObjectRows(int id) { glInvalidateObject(id); }

void drDropCacheTable() {
    selectedSymbols.clear();
    pointedSymbols.clear();
}
