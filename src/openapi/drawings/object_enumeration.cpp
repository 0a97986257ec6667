/*
 * Answers requests for sets of drawings or drawing objects page by page. A request with start 0
 * runs collect, which turns to the drawing list, the client's last picks or the contents of one
 * drawing, and puts rows of identifier and type into storage kept for the client. serve then
 * copies the page that begins at start into the record and drops the storage once the last row has
 * gone out. Requests with another start read that storage only, so they must come from the same
 * client and move start on by the counts received.
 */
#include "openapi/drawings/object_enumeration.h"

#include <algorithm>
#include <set>
#include <utility>

#include "drawings/production/drawing_list_dialog.h"
#include "drawings/selection/selection_info.h"
#include "openapi/drawings/client_lists.h"
#include "openapi/drawings/drawing_picker.h"
#include "openapi/drawings/type_conversions.h"

namespace {

drawings::Drawings_i& plana() { return dotGrLibrary(); }

// --- Drawings ----------------------------------------------------------------------------------------------

void addDrawings(const std::vector<int>& drawings, dotGrFoundObjects_t& out) {
    // A drawing whose kind converts to type 0 is left out, so there can be fewer rows than
    // drawings.
    for (const int id : drawings)
        if (const int type = dotGrGetDotDrawingTypeFromDBType(plana().GetDrawingKind(id))) out.push_back({id, type});
}

bool collectDrawings(int kind, dotGrFoundObjects_t& out) {
    // Without a parent and a drawing only these two kinds have a meaning. Kinds 6 and 8 end here
    // with false, upon which serve drops the client's storage and answers 0.
    if (!qzAssert(kind == DOT_GR_ENUMERATE_SELECTED || kind == DOT_GR_ENUMERATE_ALL, "false")) return false;
    std::vector<int> selected;
    if (kind == DOT_GR_ENUMERATE_SELECTED) gr_get_selected_drawings(selected);
    addDrawings(kind == DOT_GR_ENUMERATE_ALL ? plana().GetAllDrawingIds() : selected, out);
    return !out.empty();
}

// --- Objects of a view -------------------------------------------------------------------------------------

class Listing_c {  // what there is to list, but for what plug-ins have drawn and views that stay out of lists
public:
    // Reads plug-ins, views and marks of the current drawing once, so that the filters below need
    // little more than look-ups. The drawing to be listed must therefore be current before a
    // listing is made.
    Listing_c() {
        for (const int id : plana().GetObjectIds(GR_O_PLUGIN))
            if (drPlugin_s plugin; plana().GetPluginRecord(id, plugin))
                drawnByPlugins.insert(plugin.children.begin(), plugin.children.end());
        for (const int id : plana().GetViews())
            if (const auto view = plana().GetViewObject(id, 0)) {
                // Excluded views are kept and flagged, because isExcluded looks them up here;
                // leaving them out would make them count as not excluded.
                views.push_back({id, view->GetParent(), view->IsContainer(), view->IsListingExcluded()});
                if (view->IsListingExcluded()) excludedWorlds.insert(view->GetWorld());
            }
        // The view belongs to the key, as the same model object can have a mark in several views.
        for (const int id : plana().GetObjectIds(GR_O_MARK))
            if (drMark_s mark; plana().ReadRecord(id, mark))
                for (const int object : mark.merged) merged.insert({mark.view, object});
    }

    std::vector<int> Objects(int world) const {  // 0: of the whole drawing, with its views
        std::vector<int> objects = world ? plana().GetObjectIds(0, world) : plana().GetObjectIds(0);
        std::erase_if(objects, [&](int id) {
            if (drawnByPlugins.contains(id)) return true;
            const bool isView = plana().GetObjectType(id) == GR_O_DRAWING_VIEWS;
            // Views stay only in the list of the whole drawing. For a single world they are
            // dropped here, and the callers add them by AddViews, which knows parents and
            // containers. Other objects go when their view is excluded, even if that very view was
            // asked for.
            return isView ? world || isExcluded(id) : excludedWorlds.contains(plana().GetViewOfObject(id));
        });
        return objects;
    }

    // Goes down the tree of views and adds a view before those inside it. Skipping an excluded
    // view also skips what is reached through it. The limit on depth ends the recursion if parents
    // should ever form a circle.
    void AddViews(int parent, bool isDeep, dotGrEnumeratorMap_c& out, int depth = 0) const {
        constexpr int deepest = 100;
        for (const View_s& view : views) {
            if (view.parent != parent || view.isExcluded || depth > deepest) continue;
            out.Add(view.id);
            if (isDeep && view.isContainer) AddViews(view.id, true, out, depth + 1);
        }
    }

    // Dimensions and grid lines are found in their sets and grids, and a mark in the one that stands for several.
    bool IsPartOfAnother(int id) const {
        constexpr int parts[] = {DOT_GR_STRAIGHT_DIMENSION, DOT_GR_GRID_LINE, DOT_GR_CURVED_DIMENSION_RADIAL,
                                 DOT_GR_CURVED_DIMENSION_ORTHOGONAL};
        const int type = GetDotTypeOfObject(id, plana().GetObjectType(id));
        if (std::ranges::count(parts, type)) return true;
        drMark_s mark;
        // If a mark in view 12 has merged the objects 7 and 8, the set holds {12, 7} and {12, 8}.
        // The single mark of object 8 in view 12 is then a part, while one of object 8 in view 13
        // is not. Without merged marks no record needs to be read.
        return type == DOT_GR_MARK && !merged.empty() && plana().ReadRecord(id, mark) && merged.contains({mark.view, mark.model});
    }

private:
    struct View_s {
        int id, parent;
        bool isContainer, isExcluded;
    };
    bool isExcluded(int view) const {
        const auto found = std::ranges::find(views, view, &View_s::id);
        return found != views.end() && found->isExcluded;
    }

    std::vector<View_s> views;
    std::set<int> drawnByPlugins, excludedWorlds;
    std::set<std::pair<int, int>> merged;  // view, model object
};

// World 0 brings the views along with the objects, so AddViews is needed only for the sheet alone.
// There it adds the views with parent 0 and doesn't go down into containers.
void addSheet(bool isAll, dotGrEnumeratorMap_c& out) {
    const Listing_c listing;
    for (const int id : listing.Objects(isAll ? 0 : dotGrSheetWorld))
        if (isAll || !listing.IsPartOfAnother(id)) out.Add(id);
    if (!isAll) listing.AddViews(0, false, out);
}

// Here isAll decides two things: whether parts of sets, grids and merged marks are listed, too,
// and whether views inside container views are followed down.
void addView(int view, bool isAll, dotGrEnumeratorMap_c& out) {
    const Listing_c listing;
    for (const int id : listing.Objects(plana().GetWorldOfView(view)))
        if (isAll || !listing.IsPartOfAnother(id)) out.Add(id);
    listing.AddViews(view, isAll, out);
}

void addObjectsOf(int parent, bool isAll, dotGrEnumeratorMap_c& out) {
    const auto addAll = [&](const std::vector<int>& ids) { std::ranges::for_each(ids, [&](int id) { out.Add(id); }); };
    if (parent == dotGrSheet || parent == 0) return addSheet(isAll, out);
    // A parent of any other type adds nothing, which is no failure: the caller gets an empty set.
    switch (plana().GetObjectType(parent)) {
        case GR_O_DRAWING_VIEWS: return addView(parent, isAll, out);
        case GR_O_GRID: return addAll(grdbRelation_c::GetIDsOfChildren(parent, GR_O_GRID_LINE));
        case GR_O_MARK:
        case GR_O_TEXT: return addAll(grdbRelation_c::GetIDsOfChildren(parent, GR_O_LEADERLINE));
        case GR_O_PLUGIN:
            if (drPlugin_s plugin; plana().GetPluginRecord(parent, plugin)) addAll({plugin.children.begin(), plugin.children.end()});
            return;
        case GR_O_DIM_SET: {
            std::vector<int> dimensions = plana().GetMembers(parent);
            std::ranges::reverse(dimensions);
            return addAll(dimensions);
        }
    }
}

// --- Others ------------------------------------------------------------------------------------------------

void addRelated(int parent, dotGrEnumeratorMap_c& out) {
    if (!plana().IsValidObject(parent)) return;
    std::vector<int> related;
    // The sources below overlap, so an object is taken once, in the order in which it was first
    // found. Zeros, which stand for no object, and the parent itself are dropped here, and the
    // callers needn't test for them.
    const auto add = [&](int id) {
        if (id && id != parent && !std::ranges::count(related, id)) related.push_back(id);
    };
    // A dimension refers to model objects. Each is translated into the drawing object that shows
    // it in the dimension's own view.
    const auto addModelObjects = [&](int id) {
        drDimension_s dimension;
        if (!plana().ReadRecord(id, dimension)) return;
        for (const int object : dimension.objects) add(plana().GetDrawingObjectOf(object, dimension.view));
    };
    std::ranges::for_each(grdbRelation_c::GetIDsOfChildren(parent, 0), add);
    std::ranges::for_each(grdbRelation_c::GetIDsOfFathers(parent, 0), add);
    std::ranges::for_each(plana().GetRelatedObjects(parent), add);
    add(plana().GetAssociatedObject(parent));
    if (plana().GetObjectType(parent) == GR_O_DIMENSION) addModelObjects(parent);
    if (plana().GetObjectType(parent) == GR_O_DIM_SET) std::ranges::for_each(plana().GetMembers(parent), addModelObjects);
    std::ranges::for_each(related, [&](int id) { out.Add(id); });
}

std::vector<int32_t> wantedTypes() {  // the list stays for the calls to come
    std::vector<int32_t> types;
    // Reading takes the list away from the current client, so it is pushed back at once. The
    // client's scope must be open by then, which serve sees to.
    if (dotGrPopIntList(types)) dotGrPushIntList(types);
    return types;
}

bool collectObjects(const dotGrEnumeratorRecord& record, dotGrFoundObjects_t& out) {
    // Drawing 0 means the active one. The scope has to outlive everything below, since the
    // look-ups go to whichever drawing is current.
    const dotGrExportScope_c scope(record.drawing.id ? record.drawing.id : plana().GetActiveDrawingId());
    if (!scope) return false;
    dotGrEnumeratorMap_c map(&out, wantedTypes());
    switch (record.kind) {
        case DOT_GR_ENUMERATE_SELECTED:  // in a closed drawing nothing is
            if (!dotGrIsOpenDrawing()) return false;
            for (const drSelected_s& item : grseSelectionInfo_c().Items()) map.Add(item.id);
            return !out.empty();
        // This kind succeeds with an empty set as well, whereas selected and related objects need
        // at least one row.
        case DOT_GR_ENUMERATE_ALL: addObjectsOf(record.parent.id, record.isAll == 1, map); return true;
        case DOT_GR_ENUMERATE_RELATED: addRelated(record.parent.id, map); return !out.empty();
        default: return qzAssert(false, "!\"Unknown enumerator\"");
    }
}

bool collect(const dotGrEnumeratorRecord& record, dotGrFoundObjects_t& out) {
    // This test comes first, so a request for picks must name a parent or a drawing, too, or it
    // ends in collectDrawings and fails.
    if (!record.parent.id && !record.drawing.id) return collectDrawings(record.kind, out);
    if (record.kind != DOT_GR_ENUMERATE_PICKED) return collectObjects(record, out);
    // Picks are handed out once: copied first, then removed, so asking again gives an empty set.
    // The client's wanted types are not applied to them.
    if (const dotGrFoundObjects_t* picked = dotGrGetPickedObjects(record.client)) out = *picked;
    dotGrRemovePickedObjects(record.client);
    return true;
}

int serve(dotGrEnumeratorRecord& record) {
    dotGrFoundObjects_t& found = dotGrClientData().GetEnumeratorStorage(record.client);
    if (record.start == 0) {  // what is left of an earlier enumeration is forgotten
        found.clear();
        // Makes the client's lists the current ones while collecting, for wantedTypes.
        const dotGrClientScope_c client(record.client);
        if (!collect(record, found)) {
            // After this, found refers to storage that is gone, so the function has to return at
            // once.
            dotGrClientData().RemoveEnumeratorStorage(record.client);
            return 0;
        }
    }
    // A start behind the end gives an empty page instead of reading past it. With 1200 rows, the
    // starts 0, 500 and 1000 give counts of 500, 500 and 200, and hasMore is 1, 1 and 0.
    const size_t first = std::min(size_t(std::max(record.start, 0)), found.size());
    const size_t count = std::min(found.size() - first, std::size(record.ids));
    for (size_t i = 0; i < count; ++i) {
        record.ids[i] = found[first + i].id;
        record.types[i] = found[first + i].dotType;
    }
    record.count = int32_t(count);
    record.hasMore = first + count < found.size();
    if (!record.hasMore) dotGrClientData().RemoveEnumeratorStorage(record.client);
    return 1;
}

}  // namespace

uint32_t dotGrExportEnumeratorHandler(dotGrEnumeratorRecord* record) { return uint32_t(dotServeModel(serve, record)); }
