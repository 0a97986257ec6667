/*
 * Keeps the compiled objects of the kit in step with the rows and layer indexes of the scene
 * tables. A drawer's graphics object first takes over the rows that still suit its flags, then
 * gets new parts, which are compiled, recorded and at last entered in the index of a view. Parts
 * must be recorded before they are shown, and those that never were are released with the object.
 * The functions by identifier work straight on the rows. On object layers a shadow is told by the
 * index that holds the object: the plain one or the one with GL_SHADOWS.
 */
#include "view/scene/graphics_objects.h"

#include <algorithm>
#include <utility>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "corpa/records/types.h"
#include "fundora/log.h"
#include "view/containers/bitmap_fonts.h"
#include "view/drawers/put_off.h"
#include "view/drawers/visibility_status.h"
#include "view/kit/dzx_object_library.h"
#include "view/kit/dzx_objects.h"
#include "view/kit/dzx_rebars.h"
#include "view/kit/dzx_symbols.h"
#include "view/mouse3d/highlight_states.h"
#include "view/scene/materials.h"
#include "view/scene/scene_tables.h"
#include "view/selection/selection_table.h"
#include "view/windows/view_layers.h"

namespace {

bool drawsSolidEdges = false;

bool isOneOf(int value, std::initializer_list<int> values) { return std::ranges::count(values, value); }

// The order of object.parts. SubId weighs most, so parts with SubId -1 come before those from 0
// up. The binary search below works only while each insertion goes through placeOf.
std::array<int, 3> keyOf(const glCompiledPart_t& part) { return {part.SubId, part.SubSubId, part.layer->GlLayerType}; }

// Where the part is, or where it would have to be inserted; the caller must compare the key before
// taking the answer for a find.
auto placeOf(auto& parts, glPart_t part) {
    return std::ranges::lower_bound(parts, std::array{part.SubId, part.SubSubId, part.LayerType}, {}, keyOf);
}

// On these layers a view shows what its indexes hold. On the others a row alone counts as shown.
bool hasLayerIndexes(const GlLayerRow& layer) { return glIsObjectLayerType(layer.GlLayerType) || layer.GlLayerType == GL_LAYER_REBARS; }

// Takes the object out of the kit alone; its row is the caller's matter. Layer types that none of
// the tests claims are treated as bars.
bool release(const GlLayerRow& layer, int glId) {
    const int type = layer.GlLayerType;
    if (glIsContainerLayerType(type)) return glTextDelete(glId) == 0;
    const auto remove = glIsObjectLayerType(type)    ? dzx_layerdeleteobject
                        : glIsSymbolLayerType(type)  ? dzx_symbollibrarydeleteinstance
                        : glIsLibraryLayerType(type) ? dzx_layerobjlibinstancedelete
                                                     : dzx_layerrebarobjectdelete;
    return remove(glGetCurrentGlWorld(), layer.GlLayer, glId) == DZ_ERROR_OK;
}

// Flags tell the form in which an object is drawn. Views share compiled parts, and the one that asks for the finer form decides.
bool mustBeRebuilt(const glObject_t& object, unsigned has) {
    const unsigned wants = object.Flags;
    const int type = object.ObjectType;
    // This stands before the test for empty flags, so even glInvalidateObject doesn't have these
    // built again.
    if (isOneOf(type, {SEL_GRID, SEL_GRID_INSIDE, SEL_GRID_PLANE, SEL_LINE})) return false;
    // Zero is what glInvalidateObject leaves in a row. With it, or with 0x8000, the part goes
    // whatever the view wants.
    if (!has || has & 0x8000) return true;
    // Either form replaces the other: 0x40 is rebuilt for 0x10, and 0x10 for 0x20 or 0x40.
    if (object.SubSubId == 2) return (has & 0x60 && wants & 0x10) || (has & 0x10 && wants & 0x60);
    // One way only: 0x1 is rebuilt for 0x2, but a part that has 0x2 also serves a view that wants
    // 0x1. A part with 0x200 gives way to both.
    if (isOneOf(type, {SEL_PART, SEL_PART_INSIDE}) && !(has & 0x2)) return (has & 0x1 && wants & 0x2) || (has & 0x200 && wants & 0x3);
    if (isOneOf(type, {SEL_BOLTS, SEL_BOLTS_INSIDE})) return (has & 0x4 && wants & 0x8) || (has & 0x8 && wants & 0x4);
    // Only 0x80 without 0x100 gives way: a weld with 0x80 is rebuilt for 0x100, one with 0x180
    // stays.
    if (isOneOf(type, {SEL_WELD, SEL_WELD_INSIDE})) return (has & 0x180) == 0x80 && wants & 0x100;
    return false;
}

// Notes which views show the part before deleting it, while the indexes can still tell.
// glAddObjectToLayerIndex uses the note to show the new part there again.
void throwAway(glObject_t& object, GlLayerRow& layer, const ObjectRow& row) {
    std::vector<int> views;
    for (const auto& [key, index] : layer.indexes)
        if (index.objects.Contains(row.GlId)) views.push_back(index.ViewNum);
    object.replaced.push_back({&layer, row.SubId, std::move(views)});
    glDeleteGlObjectRow(layer, row);
}

// Keeps the object's rows that isMeant lets through. The answer joins the types of the layers with
// a kept row, so a type absent from it is one the drawer has to fill. A row that was thrown away
// adds neither to the answer nor to the count.
int takeOver(glObject_t& object, int* count, auto isMeant) {
    int layerTypes = 0, taken = 0;
    for (GlLayerRow* layer : object.layers) {
        if (!layer) continue;
        for (const ObjectRow& row : glListObjectRows(*layer, object.Id)) {
            if (row.ObjectType != object.ObjectType || !isMeant(row)) continue;
            // Flags are compared on object layers alone; bars, symbols and texts are kept whatever
            // form was asked for.
            if (glIsObjectLayerType(layer->GlLayerType) && mustBeRebuilt(object, row.Flags)) {
                throwAway(object, *layer, row);
                continue;
            }
            // Marked as recorded, so that glAddObjectRow doesn't enter it again and the destructor
            // leaves it in the kit. The search allows a second takeover without doubling parts.
            const glPart_t part{row.SubId, row.SubSubId, layer->GlLayerType};
            if (!glFindPart(object, part))
                object.parts.insert(placeOf(object.parts, part), {row.SubId, row.SubSubId, row.GlId, layer, true});
            layerTypes |= layer->GlLayerType;
            ++taken;
        }
    }
    if (count) *count = taken;
    return layerTypes;
}

// Grid labels and parts outside the object layers have nothing to compile and pass as done.
bool compile(const glObject_t& object, const glCompiledPart_t& part) {
    if (glIsGridLabelType(object.ObjectType) || !glIsObjectLayerType(part.layer->GlLayerType)) return true;
    const int error = dzx_layercompileobject(object.GlWorld, part.layer->GlLayer, part.GlId);
    if (error) logPrintf(1, "dzx_layercompileobject() failed: %d\n", error);
    return qzAssert(!error, "!\"dzx_layercompileobject() failed\"");
}

bool enterIndex(GlLayerRow& layer, int view, int type, int subId, int glId) {
    GlLayerIndexRow* index = glSelectLayerIndexRow(layer, view, type);
    if (!index) index = glCreateLayerIndex(layer, view, type);
    if (!index) return false;
    if (index->objects.Contains(glId)) return true;
    // SubId -1 is entered in the table but never attached in the kit. The kit comes first: if it
    // refuses, the table doesn't claim what isn't there.
    if (subId != -1 && index->GlLayerIndexId)
        if (dzx_layerindexattachobject(glGetCurrentGlWorld(), layer.GlLayer, index->GlLayerIndexId, glId)) return false;
    index->objects.Insert(glId);
    return true;
}

bool leaveIndex(GlLayerRow& layer, int view, int type, int subId, int glId) {
    GlLayerIndexRow* index = glSelectLayerIndexRow(layer, view, type);
    // Erase has to stand before the test for -1, or auxiliary parts would remain in the table.
    // Nothing to leave counts as done.
    if (!index || !index->objects.Erase(glId) || subId == -1 || !index->GlLayerIndexId) return true;
    return !dzx_layerindexdetachobject(glGetCurrentGlWorld(), layer.GlLayer, index->GlLayerIndexId, glId);
}

// Moves an object to the right one of its two indexes. The exclusive or flips GL_SHADOWS: what
// becomes a shadow leaves the plain type and enters the one with the bit, and the other way round.
// The visibility status must be set before.
bool show(GlLayerRow& layer, int view, const ObjectRow& row) {
    const bool isShadow = glIsObjectLayerType(layer.GlLayerType) && drVisibilityStatusIsShadow(view, row.Id);
    const int type = row.ObjectType | (isShadow ? GL_SHADOWS : 0);
    return leaveIndex(layer, view, type ^ GL_SHADOWS, row.SubId, row.GlId) && enterIndex(layer, view, type, row.SubId, row.GlId);
}

// On GL_LAYER_VIEW_REBARS the bar itself is told whether it is a shadow. Layers without indexes
// need nothing more.
bool attach(const glObject_t& object, const glCompiledPart_t& part, int view) {
    if (part.layer->GlLayerType == GL_LAYER_VIEW_REBARS)
        glShowBarAsShadow(*part.layer, part.GlId, drVisibilityStatusIsShadow(view, object.Id));
    if (!hasLayerIndexes(*part.layer)) return true;
    return show(*part.layer, view, {object.Id, part.SubId, part.SubSubId, part.GlId, object.Flags, object.ObjectType});
}

// The caller needn't know whether the object is a shadow: both indexes are tried, and absence from
// one is no failure.
bool detach(GlLayerRow& layer, int view, int objectType, int subId, int glId) {
    return leaveIndex(layer, view, objectType, subId, glId) && leaveIndex(layer, view, objectType | GL_SHADOWS, subId, glId);
}

// Pieces above this number show a symbol that was made for them alone: the tiles of a surface, a temporary line.
void deleteOwnSymbol(GlLayerRow& layer, const ObjectRow& row) {
    constexpr int lastShared = 100000, surfaceTreatments = 96;
    if (!glIsLibraryLayerType(layer.GlLayerType) || row.SubId <= lastShared) return;
    // The symbol may be filed under either key. extract takes the entry out of the table, so the
    // same symbol isn't deleted twice.
    for (const std::array key : {std::array{surfaceTreatments, row.SubId, row.SubId}, std::array{row.ObjectType, row.Id, row.SubId}})
        if (const auto symbol = layer.symbols.extract(key))
            dzx_layerobjlibobjectdelete(glGetCurrentGlWorld(), layer.GlLayer, symbol.mapped());
}

// With both a view and a layer type there is one layer to look up, and if it is missing nothing is
// visited. Otherwise the layers listed for the view are gone through.
void forEachRow(int id, int subId, int view, int layerType, auto visit) {
    const auto visitRowsOf = [&](GlLayerRow& layer) {
        for (const ObjectRow& row : glListObjectRows(layer, id, subId)) visit(layer, row);
    };
    if (view && layerType) {
        if (GlLayerRow* const only = glSelectLayerRow(layerType, view)) visitRowsOf(*only);
        return;
    }
    for (GlLayerRow* layer : glListLayersOfView(view))
        if (!layerType || layer->GlLayerType == layerType) visitRowsOf(*layer);
}

}  // namespace

glObject_t::~glObject_t() {
    // Recorded parts belong to the scene tables and outlive the object. The others have no row by
    // which they could be found later.
    for (const glCompiledPart_t& part : parts)
        if (!part.isRecorded) release(*part.layer, part.GlId);
}

std::unique_ptr<glObject_t> glNewObject(int id, int subId, int subSubId, int objectType, unsigned flags, int view, int layerMask) {
    auto object = std::make_unique<glObject_t>();
    if (!glGetCurrentWorld() || !glEnsureLayers(object->layers, view, layerMask)) return nullptr;
    object->Id = id;
    object->SubId = subId;
    object->SubSubId = subSubId;
    object->ObjectType = objectType;
    object->Flags = flags;
    object->ViewNum = view;
    object->GlWorld = glGetCurrentGlWorld();
    return object;
}

int glTakeOverCompiledParts(glObject_t& object, int* rows) {
    // Set here because grid labels return before takeOver, which would set it.
    if (rows) *rows = 0;
    if (glIsGridLabelType(object.ObjectType)) return glHasGridLineLabel(object.Id, object.ViewNum) ? GL_LAYER_VIEW_OBJECTS : 0;
    return takeOver(object, rows, [&](const ObjectRow& row) {
        // Two zeros take all rows. Otherwise both numbers must agree: 0 and 2 take only rows with
        // SubId 0 and SubSubId 2.
        return (!object.SubId && !object.SubSubId) || (row.SubId == object.SubId && row.SubSubId == object.SubSubId);
    });
}

int glRecompileObjectSubPart(glObject_t& object) {
    return takeOver(object, nullptr, [&](const ObjectRow& row) { return row.SubSubId == object.SubSubId; });
}

// ---- Parts

GlLayerRow* glSelectLayerOfType(const glObject_t& object, int layerType) {
    GlLayerRow* layer = object.layers[glLayerTypeSlot(layerType)];
    return layer && layer->GlLayerType == layerType ? layer : nullptr;
}

const glCompiledPart_t* glFindPart(const glObject_t& object, glPart_t part) {
    const auto found = placeOf(object.parts, part);
    return found != object.parts.end() && keyOf(*found) == std::array{part.SubId, part.SubSubId, part.LayerType} ? &*found : nullptr;
}

const glCompiledPart_t* glEnsurePart(glObject_t& object, glPart_t part) {
    if (const glCompiledPart_t* found = glFindPart(object, part)) return found;
    const GlLayerRow* layer = glSelectLayerOfType(object, part.LayerType);
    int glId = 0;
    if (!layer || dzx_layercreateobject(object.GlWorld, layer->GlLayer, &glId)) return nullptr;
    glAppendPart(object, part, glId);
    // Searched again, since the part's place in the vector is known only after the insertion.
    return glFindPart(object, part);
}

// Doesn't look for a part of the same name, so the caller must have done so. Until glAddObjectRow
// records the part, the graphics object owns it.
void glAppendPart(glObject_t& object, glPart_t part, int glId) {
    GlLayerRow* layer = glSelectLayerOfType(object, part.LayerType);
    if (!qzAssert(layer, "layer")) return;
    // A selected object that is built again would otherwise lose its look while it stays selected.
    if (selt_is_object_selected(object.Id, part.SubId, 0)) {
        const auto setState = glIsRebarLayerType(part.LayerType) ? dzx_layerrebarobjectsetstate : dzx_layersetobjectstate;
        qzAssert(!setState(object.GlWorld, layer->GlLayer, layer->GlStateblock, glId, 100), "Result && \"dzx_layerrebarobjectsetstate\"");
    }
    object.parts.insert(placeOf(object.parts, part), {part.SubId, part.SubSubId, glId, layer, false});
}

// The highest plus one, and gaps stay: 1 and 4 give 5. A part with -1 changes nothing.
int glNextSubSubId(const glObject_t& object, int subId) {
    int next = 1;
    for (const glCompiledPart_t& part : object.parts)
        if (part.SubId == subId) next = std::max(next, part.SubSubId + 1);
    return next;
}

bool glGetFirstPartSubId(const glObject_t& object, int& subId) {
    if (object.parts.empty()) return false;
    // The parts are sorted, so this is the lowest SubId, which is -1 if there is an auxiliary
    // part.
    subId = object.parts[0].SubId;
    return true;
}

bool glIsAuxiliaryPart(const glObject_t& object, int index) {
    // The cast turns a negative index into a huge one, which the same comparison refuses.
    return size_t(index) < object.parts.size() && object.parts[index].SubId == -1;
}

// ---- Recording and showing

int glAddObjectRow(glObject_t& object) {
    int lastType = 0;
    for (glCompiledPart_t& part : object.parts) {
        if (!part.isRecorded && compile(object, part)) {
            part.isRecorded =
                glInsertObjectRow(*part.layer, {object.Id, part.SubId, part.SubSubId, part.GlId, object.Flags, object.ObjectType});
            if (!part.isRecorded) logPrintf(1, "glAddObjectRow: %d %d\n", object.Id, part.SubId);
        }
        // Overwritten by each part, so the answer speaks of the last one only; an earlier failure
        // shows in isRecorded.
        lastType = part.isRecorded ? part.layer->GlLayerType : 0;
    }
    return lastType;
}

int glAddObjectToLayerIndex(glObject_t& object, int view) {
    // The exchange empties the list, so a later call doesn't repeat this. A new part goes back to
    // the views that showed one of the same layer and SubId; SubSubId isn't compared. The view
    // asked for is left to the loop below.
    for (const glObject_t::Replaced_s& old : std::exchange(object.replaced, {}))
        for (const glCompiledPart_t& part : object.parts)
            if (part.isRecorded && part.layer == old.layer && part.SubId == old.SubId)
                for (const int other : old.views)
                    if (other != view) attach(object, part, other);
    bool isDone = true;
    // Unrecorded parts are not shown, and &= goes on after a failure so that the rest still
    // appears.
    for (const glCompiledPart_t& part : object.parts) isDone &= part.isRecorded && attach(object, part, view);
    return isDone;
}

int glAttachObjectPart(glObject_t& object, int view, glPart_t name) {
    const glCompiledPart_t* part = glFindPart(object, name);
    return part && attach(object, *part, view);
}

int glDetachObjectFromLayerIndexes(const glObject_t& object, int view) {
    bool isDone = true;
    for (const glCompiledPart_t& part : object.parts) isDone &= detach(*part.layer, view, object.ObjectType, part.SubId, part.GlId);
    return isDone;
}

// ---- By identifier

int glDetachObject(int id, int subId, int objectType, int view, int layerType) {
    bool isDone = glGetCurrentWorld();
    forEachRow(id, subId, view, layerType, [&](GlLayerRow& layer, const ObjectRow& row) {
        // Without objectType the row's own type names the index.
        isDone &= detach(layer, view, objectType ? objectType : row.ObjectType, row.SubId, row.GlId);
    });
    return isDone;
}

// objectType doesn't narrow the rows. It decides on grid lines: they go when it names a grid
// label, or when it is 0 and no row was deleted.
int glDeleteObjectFromWorlds(int id, int subId, int objectType, int view, int layerType) {
    int count = 0;
    forEachRow(id, subId, view, layerType, [&](GlLayerRow& layer, const ObjectRow& row) { count += glDeleteGlObjectRow(layer, row); });
    if (glIsGridLabelType(objectType) || (!objectType && !count)) count += glDeleteGridLines(id, subId, view);
    return count;
}

int glDeleteObjectParts(int id, int subId, int subSubId, int objectType, int view, int layerType) {
    int count = 0;
    forEachRow(id, subId, view, layerType, [&](GlLayerRow& layer, const ObjectRow& row) {
        // forEachRow takes 0 as all SubIds, but here 0 means 0, so the numbers are compared again.
        if (row.SubId == subId && row.SubSubId == subSubId && (!objectType || row.ObjectType == objectType))
            count += glDeleteGlObjectRow(layer, row);
    });
    return count + glDeleteGridLineLabels(id, subId, objectType, view);
}

bool glIsObjectShown(int id, int subId, int subSubId, int objectType, int view) {
    // Comes before the tables are read, so that whatever it draws is counted.
    drDrawPutOff(view, id);
    if (glIsGridLabelType(objectType)) return glHasGridLineLabel(id, view);
    return std::ranges::any_of(glListLayersOfView(view), [&](GlLayerRow* layer) {
        const ObjectRow* row = glSelectObjectRow(*layer, id, subId, subSubId);
        const auto isIn = [&](int type) {
            const GlLayerIndexRow* index = glSelectLayerIndexRow(*layer, view, type);
            return index && index->objects.Contains(row->GlId);
        };
        return row && (!hasLayerIndexes(*layer) || isIn(objectType) || isIn(objectType | GL_SHADOWS));
    });
}

bool glIsAnythingShown(int id, int view) {
    return std::ranges::any_of(glListLayersOfView(view), [&](GlLayerRow* layer) {
        // The first row answers for the whole layer, and its own type names the index.
        const ObjectRow* row = glFirstObjectRow(*layer, id);
        if (!row) return false;
        const auto isIn = [&](int type) {
            const GlLayerIndexRow* index = glSelectLayerIndexRow(*layer, view, type);
            return index && index->objects.Contains(row->GlId);
        };
        return !hasLayerIndexes(*layer) || isIn(row->ObjectType) || isIn(row->ObjectType | GL_SHADOWS);
    });
}

bool glShowAsShadow(int id, int view, bool on) {
    if (drVisibilityStatusIsShadow(view, id) == on) return on;
    // Set before the rows are visited, because show asks the status which index to choose.
    drVisibilityStatusSetShadow(view, id, on);
    if (drIsPutOff(view, id)) return on;
    bool hasShadow = false;
    forEachRow(id, 0, view, 0, [&](GlLayerRow& layer, const ObjectRow& row) {
        if (layer.GlLayerType == GL_LAYER_VIEW_REBARS && glShowBarAsShadow(layer, row.GlId, on)) hasShadow = on;
        // The index where the object must be now: the plain one if it is to become a shadow, else
        // the one with GL_SHADOWS. What isn't in it is not moved.
        const GlLayerIndexRow* index =
            glIsObjectLayerType(layer.GlLayerType) ? glSelectLayerIndexRow(layer, view, row.ObjectType | (on ? 0 : GL_SHADOWS)) : nullptr;
        if (index && index->objects.Contains(row.GlId) && show(layer, view, row)) hasShadow = on;
    });
    // Nothing took the shadow, so the status mustn't claim one.
    if (!hasShadow) drVisibilityStatusSetShadow(view, id, false);
    return hasShadow;
}

void glInvalidateObject(int id) {
    // Zero flags make mustBeRebuilt refuse the part at the next takeover. The visited row is
    // const, hence the search by GlId.
    forEachRow(id, 0, 0, 0, [](GlLayerRow& layer, const ObjectRow& row) { glSelectObjectRowByGlId(layer, row.GlId)->Flags = 0; });
}

// The row comes by value because its entry in the table goes first, and a reference might point
// there.
int glDeleteGlObjectRow(GlLayerRow& layer, ObjectRow row) {
    glDeleteObjectRow(layer, row.GlId);
    if (!release(layer, row.GlId)) {
        logPrintf(1, "glDeleteGlObjectRow: %d %d\n", row.Id, row.SubId);
        return 0;
    }
    // After release, since the instance released there may be the one that showed this symbol. If
    // the kit refused, neither symbol nor highlights are touched.
    deleteOwnSymbol(layer, row);
    glForgetHighlights(layer.GlLayer, row.GlId);
    return 1;
}

int glDeleteAllObjects() {
    int count = 0;
    for (GlLayerRow* layer : glListLayers()) {
        std::vector<ObjectRow> rows;
        // Copied first, as each deletion takes a row out of the table that is being walked.
        layer->objects.Each([&](int, const ObjectRow& row) { rows.push_back(row); });
        for (const ObjectRow& row : rows) count += glDeleteGlObjectRow(*layer, row);
    }
    return count + glDeleteAllGridLines();
}

int glRemoveClosedModelRows() {
    if (!glGetCurrentWorld()) return 0;
    glDeleteAllObjects();
    return 1;
}

int glDeleteFlaggedObjectsOfView(int view) { return glSelectWindowRow(view) && glDeleteFlaggedObjects(view); }

void glSetSolidEdgesMode(bool onlyEdges) { drawsSolidEdges = onlyEdges; }
bool glGetSolidEdgesMode() { return drawsSolidEdges; }

int glReadSolidEdgesOption() {
    int isChecked = 0;
    kit_dam_getcheckvalue("chkOptDrawSolidEdges", &isChecked);
    drawsSolidEdges = isChecked;
    return 0;
}

DA_CALLBACK_AS(glDrawSolidEdgesCB, glReadSolidEdgesOption);
