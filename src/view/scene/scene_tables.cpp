/*
 * Looks up, links, marks and removes the rows in which the current world records its windows,
 * layers, objects and grid lines, and deletes many of the kit's counterparts along with them. A
 * layer owns its object rows; those with the same Id form a chain ordered by SubId and SubSubId
 * and linked through GlId, which insertion and deletion must keep whole together. Lists of layers
 * per view are made on first request and dropped whenever a layer comes or goes. Deletions that
 * walk a layer's objects gather their targets first, so that the table does not change under the
 * walk.
 */
#include "view/scene/scene_tables.h"

#include <algorithm>
#include <climits>
#include <utility>

#include "base/model_library.h"
#include "corpa/records/types.h"
#include "fundora/log.h"
#include "view/containers/bitmap_fonts.h"
#include "view/containers/grid_lines.h"
#include "view/kit/dzx_context.h"
#include "view/kit/dzx_object_library.h"
#include "view/kit/dzx_objects.h"
#include "view/kit/dzx_symbols.h"
#include "view/scene/graphics_objects.h"
#include "view/scene/materials.h"
#include "view/windows/view_layers.h"

namespace {

GlWorldRow* world = nullptr;  // never destroyed at exit: the kit may be gone by then

// The pointer leads into the map itself, not to a copy. Map nodes do not move when others are
// added or erased, so it holds until its own row goes.
template <class Table, class Key>
auto* rowOf(Table& table, const Key& key) {
    const auto found = table.find(key);
    return found == table.end() ? nullptr : &found->second;
}

// A handle of 0 means that there is none. Without the test for it, a search for 0 would find the
// first window whose handle is not set.
GlWindowRow* windowWith(int GlWindowRow::*column, int value) {
    if (world && value)
        for (auto& [view, window] : world->windows)
            if (window.*column == value) return &window;
    return nullptr;
}

std::vector<GlLayerRow*> layersWhere(auto isWanted) {
    std::vector<GlLayerRow*> layers;
    if (!world) return layers;
    layers.reserve(world->layers.size());
    for (auto& [key, layer] : world->layers)
        if (isWanted(layer)) layers.push_back(&layer);
    return layers;
}

// View 0 takes all layers, another number only that view's own: shared layers have ViewNum 0 and
// drop out. The list is separate from the map, so callers may delete layers while going through
// it.
std::vector<GlLayerRow*> layersOwnedBy(int view) {
    return layersWhere([=](const GlLayerRow& layer) { return !view || layer.ViewNum == view; });
}

void deleteLayerIndexes(GlLayerRow& layer, int view) {
    const size_t deleted = std::erase_if(layer.indexes, [&](const auto& entry) {
        const GlLayerIndexRow& index = entry.second;
        if (view && index.ViewNum != view) return false;
        if (index.GlLayerIndexId) dzx_layerdeleteindex(world->GlWorld, layer.GlLayer, index.GlLayerIndexId);
        return true;
    });
    // Windows are detached only if an index has gone; a layer that had none for this view costs no
    // further calls.
    if (!deleted) return;
    for (const auto& [number, window] : world->windows)
        if (!view || number == view) glDetachLayerFromWindow(window, layer);
}

// Texts and fonts are deleted first, while the row still tells their handles. The row goes even if
// the kit refuses to delete its layer, so the reference passed in is dead afterwards whatever the
// result.
bool glDeleteLayerRowCascade(GlLayerRow& layer) {  // objects, symbols and materials go with the kit's layer
    if (glIsContainerLayerType(layer.GlLayerType)) layer.objects.Each([](int glText, const ObjectRow&) { glTextDelete(glText); });
    for (const auto& [style, font] : layer.fonts) glTextDeleteFont(font);
    deleteLayerIndexes(layer, 0);
    glDeleteLayerPresentations(layer);
    const bool isDeleted = !dzx_deletelayer(world->GlWorld, layer.GlLayer);  // by which it leaves its scenes
    // These lists hold pointers to layer rows and would keep one to the row that is erased next.
    world->layersOf.clear();
    world->layers.erase({layer.GlLayerType, layer.ViewNum});
    return isDeleted;
}

int deleteGridLinesWhere(auto isMeant) {
    if (!world) return 0;
    return static_cast<int>(std::erase_if(world->gridLines, [&](const auto& entry) {
        const GridLineRow& row = entry.second;
        if (!isMeant(row)) return false;
        glGridDeleteLabel(row.GlGrid, row.GlLabel);
        return true;
    }));
}

}  // namespace

GlWorldRow* glGetCurrentWorld() { return world; }
// The new world is in place before the old row is destroyed, so whatever runs during that
// destruction already finds the new one. Null leaves no world.
void glSetCurrentWorld(std::unique_ptr<GlWorldRow> now) { delete std::exchange(world, now.release()); }
int glGetCurrentGlWorld() { return world ? world->GlWorld : 0; }

// ---- Finding rows

GlWindowRow* glSelectWindowRow(int view) { return world ? rowOf(world->windows, view) : nullptr; }
GlWindowRow* glSelectWindowRowByGlWindow(int glWindow) { return windowWith(&GlWindowRow::GlWindow, glWindow); }
GlWindowRow* glSelectWindowRowByGlView(int glView) { return windowWith(&GlWindowRow::GlView, glView); }

std::vector<int> glListWindowViewNums() {
    std::vector<int> views;
    if (world)
        for (const auto& [view, window] : world->windows) views.push_back(view);
    return views;
}

// Shared types are stored under view 0. Asked for view 7, type 1 is looked up as (1, 0), since 1 &
// 0x155 is not 0, but type 2 as (2, 7).
GlLayerRow* glSelectLayerRow(int layerType, int view) {
    return world ? rowOf(world->layers, std::pair(layerType, glIsSharedLayerType(layerType) ? 0 : view)) : nullptr;
}

GlLayerRow* glSelectLayerRowByGlLayer(int glLayer) {
    if (world)
        for (auto& [key, layer] : world->layers)
            if (layer.GlLayer == glLayer) return &layer;
    return nullptr;
}

std::vector<GlLayerRow*> glListLayers() { return layersOwnedBy(0); }

const std::vector<GlLayerRow*>& glListLayersOfView(int view) {
    static const std::vector<GlLayerRow*> none;
    if (!world) return none;
    // The list is filled only when the view is new to the map. An empty result is remembered too,
    // as the entry itself shows that the search was made.
    const auto [known, isNew] = world->layersOf.try_emplace(view);
    if (isNew) known->second = layersWhere([=](const GlLayerRow& layer) { return !view || !layer.ViewNum || layer.ViewNum == view; });
    return known->second;
}

GlLayerIndexRow* glSelectLayerIndexRow(GlLayerRow& layer, int view, int objectType) {
    return rowOf(layer.indexes, std::pair(view, objectType));
}

const GlLayerIndexRow* glSelectLayerIndexRow(int glLayerIndex) {
    if (!world || !glLayerIndex) return nullptr;
    // Minus 12 stands for the layer whose handle is 12, as a whole. Window and object type stay 0
    // in the row made for it.
    if (glLayerIndex < 0) {
        static GlLayerIndexRow whole;
        const GlLayerRow* layer = glSelectLayerRowByGlLayer(-glLayerIndex);
        if (!layer) return nullptr;
        whole.GlLayerIndexId = glLayerIndex;
        whole.GlLayer = layer->GlLayer;
        whole.ViewNum = layer->ViewNum;
        whole.GlStateblock = layer->GlStateblock;
        return &whole;
    }
    for (const auto& [key, layer] : world->layers)
        for (const auto& [place, index] : layer.indexes)
            if (index.GlLayerIndexId == glLayerIndex) return &index;
    return nullptr;
}

// Goes along the chain of the Id, so the cost grows with the number of its rows. The chain is read
// as const; the last lookup by GlId gives the row that may be changed.
ObjectRow* glSelectObjectRow(GlLayerRow& layer, int id, int subId, int subSubId) {
    const ObjectRow* row = glFirstObjectRow(layer, id);
    while (row && (row->SubId != subId || row->SubSubId != subSubId)) row = glNextObjectRow(layer, *row);
    return row ? layer.objects.Find(row->GlId) : nullptr;
}

ObjectRow* glSelectObjectRowByGlId(GlLayerRow& layer, int glId) { return layer.objects.Find(glId); }

// Returns copies, so that the caller can delete rows of the object while going through the list.
std::vector<ObjectRow> glListObjectRows(const GlLayerRow& layer, int id, int subId) {
    std::vector<ObjectRow> rows;
    for (const ObjectRow* row = glFirstObjectRow(layer, id); row; row = glNextObjectRow(layer, *row))
        if (!subId || row->SubId == subId) rows.push_back(*row);
    return rows;
}

const ObjectRow* glFirstObjectRow(const GlLayerRow& layer, int id) {
    const GlLayerRow::RowsOfId_s* rows = layer.rowsOfId.Find(id);
    return rows ? layer.objects.Find(rows->first) : nullptr;
}

const ObjectRow* glNextObjectRow(const GlLayerRow& layer, const ObjectRow& row) {
    return row.NextGlId ? layer.objects.Find(row.NextGlId) : nullptr;
}

const GridLineRow* glSelectGridLineRow(int grid, int line, int view) {
    return world ? rowOf(world->gridLines, std::array{view, grid, line}) : nullptr;
}

const GridLineRow* glSelectGridLineRowByLabel(int glGrid, int glLabel) {
    if (world)
        for (const auto& [key, row] : world->gridLines)
            if (row.GlGrid == glGrid && row.GlLabel == glLabel) return &row;
    return nullptr;
}

bool glHasGridLineLabel(int grid, int view) {
    if (!world) return false;
    const auto first = world->gridLines.lower_bound({view, grid, INT_MIN});
    return first != world->gridLines.end() && first->second.ViewNum == view && first->second.Grid == grid;
}

// ---- Inserting

GlWindowRow* glInsertWindowRow(const GlWindowRow& row) {
    if (!world) return nullptr;
    const auto [at, isNew] = world->windows.try_emplace(row.ViewNum, row);
    if (!isNew) logPrintf(1, "\nDBF_ERROR_DUPLICATEKEY: Window: %d\n", row.ViewNum);
    return isNew ? &at->second : nullptr;
}

GlLayerRow* glInsertLayerRow(GlLayerRow row) {
    if (!world) return nullptr;
    const int glLayer = row.GlLayer;
    // Lists made earlier would lack the new layer. References that glListLayersOfView gave out end
    // here, even if the row is then refused.
    world->layersOf.clear();
    const auto [at, isNew] = world->layers.try_emplace({row.GlLayerType, row.ViewNum}, std::move(row));
    if (!isNew) logPrintf(1, "\nDBF_ERROR_DUPLICATEKEY: Layer: %d\n", glLayer);
    return isNew ? &at->second : nullptr;
}

GlLayerIndexRow* glInsertLayerIndexRow(GlLayerRow& layer, const GlLayerIndexRow& row) {
    const auto [at, isNew] = layer.indexes.try_emplace({row.ViewNum, row.ObjectType}, row);
    if (!isNew) logPrintf(1, "\nDBF_ERROR_DUPLICATEKEY: LayerIndex: %d\n", row.GlLayer);
    return isNew ? &at->second : nullptr;
}

// Finds the row after which the new one belongs, refuses a known GlId or key, then links it in.
// With GlId 11 at SubId 1 and 13 at SubId 3, a row 12 at SubId 2 gets 11 before it and 13 after
// it, and both neighbours are changed to point to 12.
bool glInsertObjectRow(GlLayerRow& layer, const ObjectRow& row) {
    const auto keyOf = [](const ObjectRow& r) { return std::pair(r.SubId, r.SubSubId); };
    GlLayerRow::RowsOfId_s& rows = layer.rowsOfId[row.Id];
    const ObjectRow* before = rows.last ? layer.objects.Find(rows.last) : nullptr;
    if (before && keyOf(*before) >= keyOf(row)) {  // it does not come last, as nearly all do
        const ObjectRow* latest = rows.latest ? layer.objects.Find(rows.latest) : nullptr;
        // The row inserted last is a nearer start than the first one, but only if it doesn't lie
        // behind the new row: the walk goes forward only.
        const bool isAfterLatest = latest && keyOf(*latest) <= keyOf(row);
        before = nullptr;
        for (const ObjectRow* at = isAfterLatest ? latest : layer.objects.Find(rows.first); keyOf(*at) <= keyOf(row);
             at = glNextObjectRow(layer, *at)) {
            before = at;
            // Reached when the key equals that of the last row. There is no next row then, and the
            // loop's condition would read through null.
            if (at->GlId == rows.last) break;
        }
    }
    if (layer.objects.Contains(row.GlId) || (before && keyOf(*before) == keyOf(row))) {
        logPrintf(1, "\nDBF_ERROR_DUPLICATEKEY: Object: Id %d, SubId: %d, SubSubId: %d, ObjectType: %d\n", row.Id, row.SubId, row.SubSubId,
                  row.ObjectType);
        // The lookup above made an empty entry for an unknown Id. It must not remain, as a chain
        // that exists is taken to have a first row.
        if (!rows.first) layer.rowsOfId.Erase(row.Id);
        return false;
    }
    ObjectRow& own = layer.objects[row.GlId];
    own = row;
    own.PreviousGlId = before ? before->GlId : 0;
    // The place that pointed to the next row, in the row before or in the chain's head, now names
    // the new row, and its old value becomes the new row's next. The line after does the same
    // backwards.
    own.NextGlId = std::exchange(before ? layer.objects.Find(before->GlId)->NextGlId : rows.first, row.GlId);
    (own.NextGlId ? layer.objects.Find(own.NextGlId)->PreviousGlId : rows.last) = row.GlId;
    rows.latest = row.GlId;
    return true;
}

bool glInsertGridLineRow(const GridLineRow& row) {
    if (!world) return false;
    const bool isNew = world->gridLines.try_emplace({row.ViewNum, row.Grid, row.Line}, row).second;
    if (!isNew) logPrintf(1, "\nDBF_ERROR_DUPLICATEKEY: Gridline: %d\n", row.Grid);
    return isNew;
}

// ---- Invalidating

int glInvalidateSharedLayerObjects(int view) {
    const auto invalidate = [](ObjectRow& row) {
        constexpr int inComponent = 100;  // what these look like their files say, and nothing else
        if (row.ObjectType != SEL_REFERENCE && row.ObjectType != SEL_REFERENCE + inComponent) row.Flags = 0;
    };
    for (GlLayerRow* layer : layersWhere([](const GlLayerRow& layer) { return !layer.ViewNum; })) {
        const auto invalidateOne = [&](int glId) {
            if (ObjectRow* row = glSelectObjectRowByGlId(*layer, glId)) invalidate(*row);
        };
        // Objects of shared layers that stand in no index are reached only this way; for a single
        // view its indexes tell which objects it shows.
        if (!view) layer->objects.Each([&](int glId, const ObjectRow&) { invalidateOne(glId); });  // also what no view shows now
        for (const auto& [key, index] : layer->indexes)
            if (index.ViewNum == view) index.objects.Each(invalidateOne);
    }
    return world != nullptr;
}

int glRefreshWindowsOfCurrentWorld() { return glInvalidateSharedLayerObjects(0); }

// ---- Deleting

void glDeleteObjectRow(GlLayerRow& layer, int glId) {
    const ObjectRow* row = glSelectObjectRowByGlId(layer, glId);
    if (!row) return;
    // Taken before the row is erased, as the neighbours are then joined to each other: of 11, 12,
    // 13 without 12, 11 leads to 13 and 13 back to 11.
    const int next = row->NextGlId, previous = row->PreviousGlId;
    GlLayerRow::RowsOfId_s& rows = layer.rowsOfId[row->Id];
    (previous ? layer.objects.Find(previous)->NextGlId : rows.first) = next;
    (next ? layer.objects.Find(next)->PreviousGlId : rows.last) = previous;
    // The start for the next insertion must be a row that still exists. If the first row goes,
    // this becomes 0 and the search begins at the head.
    if (rows.latest == glId) rows.latest = previous;
    // Still needs the row for its Id, so it comes before the row is erased. The reference to the
    // chain is not used after this.
    if (!rows.first) layer.rowsOfId.Erase(row->Id);
    layer.objects.Erase(glId);
    for (auto& [key, index] : layer.indexes) index.objects.Erase(glId);
}

int glDeleteLayerIndexesOfWindow(int view) {
    // Shared layers are included, since they too can hold indexes of this view.
    for (GlLayerRow* layer : glListLayers()) deleteLayerIndexes(*layer, view);
    return world != nullptr;
}

int glDeleteLayersOfWorld(int view) {
    bool isDone = world;
    // Written so that a failure does not stop the loop: the remaining layers are still deleted,
    // and the result is false.
    for (GlLayerRow* layer : layersOwnedBy(view)) isDone &= glDeleteLayerRowCascade(*layer);
    return isDone;
}

int glDeleteFlaggedObjects(int view) {
    for (GlLayerRow* layer : layersOwnedBy(view)) {
        // Copies, because deleting inside Each would change the table while it is being walked.
        std::vector<ObjectRow> flagged;
        layer->objects.Each([&](int, const ObjectRow& row) {
            if (row.Flags >> 31) flagged.push_back(row);
        });
        for (const ObjectRow& row : flagged) glDeleteGlObjectRow(*layer, row);
    }
    return world != nullptr;
}

int glDeleteSymbolTemplate(int type, int subType, int key, int view) {
    bool isDeleted = false;
    for (GlLayerRow* layer : layersOwnedBy(view)) {
        const auto symbol = layer->symbols.extract({type, subType, key});
        if (!symbol) continue;
        const bool isFlat = glIsSymbolLayerType(layer->GlLayerType);
        // They must be found while the symbol still exists, as the kit is asked for the symbol of
        // each object. Their rows then go here, or they would name instances that are gone.
        std::vector<int> instances;  // the kit deletes them with their symbol
        layer->objects.Each([&](int glId, const ObjectRow&) {
            int shown = 0;
            (isFlat ? dzx_symbolinstancegetsymbol : dzx_layerobjlibinstancegetobject)(world->GlWorld, layer->GlLayer, glId, &shown);
            if (shown == symbol.mapped()) instances.push_back(glId);
        });
        for (const int instance : instances) glDeleteObjectRow(*layer, instance);
        isDeleted =
            !(isFlat ? dzx_symbollibrarydeletesymbol : dzx_layerobjlibobjectdelete)(world->GlWorld, layer->GlLayer, symbol.mapped());
    }
    return isDeleted;
}

int glDeleteTextures() {
    if (!world) return 0;
    // The table is emptied first and the old rows live until the loop ends, so no row names a
    // texture that has been deleted.
    for (const auto& [file, row] : std::exchange(world->textures, {}))
        dzx_resourcedelete(world->GlWorld, world->GlResourceManager, row.GlTexture);
    return 1;
}

int glDeleteGridLinesOfWindow(int view) {
    return deleteGridLinesWhere([=](const GridLineRow& row) { return row.ViewNum == view; });
}

int glDeleteAllGridLines() {
    return deleteGridLinesWhere([](const GridLineRow&) { return true; });
}

int glDeleteGridLines(int grid, int line, int view) {
    // A quick lookup by key that spares the walk through the grid lines of all views. It needs the
    // view, which comes first in the key.
    if (view && !glHasGridLineLabel(grid, view)) return 0;  // also asked for whatever else is gone
    return deleteGridLinesWhere(
        [=](const GridLineRow& row) { return row.Grid == grid && (!line || row.Line == line) && (!view || row.ViewNum == view); });
}

int glDeleteGridLineLabels(int grid, int line, int objectType, int view) {
    return glIsGridLabelType(objectType) ? glDeleteGridLines(grid, line, view) : 0;
}

// Affects the grid's labels in all views. State 100 is passed to the label as 2, 101 as 1 and 0 as
// 0; other states change nothing.
void glSetGridLineHighlight(int grid, int state) {
    if (!world || (state != 0 && state != 100 && state != 101)) return;
    for (const auto& [key, row] : world->gridLines)
        if (row.Grid == grid) glGridSetLabelState(row.GlGrid, row.GlLabel, state == 100 ? 2 : state == 101);
}
