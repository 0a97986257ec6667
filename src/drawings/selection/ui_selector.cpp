/*
 * Works out which objects a click or a dragged box hits, changes the selection accordingly and
 * draws its highlight. Clicks and boxes both go through select(): pick() collects candidates, a
 * click is cut down to one of them, and selectCandidates() exchanges leader lines, grid lines and
 * dimensions for what they stand for before it changes the selection. The crossing switch, the
 * enabled flag and the callbacks are shared by all views. Highlighting and the pick with a filter
 * stand apart from this path and leave the selection as it is.
 */
#include "drawings/selection/ui_selector.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "drawings/editor/drawing_window.h"
#include "drawings/interactive/interactive_detail_mark.h"
#include "drawings/interactive/interactive_view.h"
#include "drawings/production/drawing_filters.h"
#include "drawings/selection/picker.h"
#include "fundora/cancel.h"
#include "fundora/log.h"
#include "lineara/worlds.h"
#include "plana/callbacks.h"
#include "plana/drawings.h"
#include "plana/layouts.h"
#include "view/selection/pick_state.h"
#include "view/selection/selection_table.h"
#include "view/table/application_window.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// With keep, a hit on nothing leaves the selection alone, and so does a hit on something selected
// unless add or toggle is set. Together with toggle, keep makes the candidates be added instead of
// toggled.
struct Request_s {
    bool isDoubleClick = false, add = false, toggle = false, keep = false, alt = false;
    double tolerance = 0;
    Vector_c first, second;
    int view = 0;

    // With a tolerance of 5 a drag by 3 and 4 is still a click, one by 3 and 5 is an area. The
    // comparison is strict, so a tolerance of 0 makes even a single point an area.
    bool IsClick() const { return std::abs(second.x - first.x) < tolerance && std::abs(second.y - first.y) < tolerance; }
};

bool isCrossing = false, isEnabled = true;
std::function<void(int id, int sub, int type, double x, double y)> onDoubleClick;
std::function<void(const drSelection_t&)> afterPick;

// Of a piece the whole object, of a leader line what it leads to.
int ownerOf(const drSelected_s& item) { return item.type == GR_O_LEADERLINE ? plana().GetOwner(item.id) : item.id; }

// --- Picking

bool isMissingFrom(const std::vector<int>& types, int type) { return std::ranges::find(types, type) == types.end(); }

grseCandidates_t pick(const Request_s& request) {
    const std::vector<int> types = selt_get_selectable_types();
    if (types.empty()) {
        msgShowInfo("info", "all_selection_switches_off");
        return {};
    }
    const std::string window = applGetViewIndexName(request.view, 1);
    grsePicker_c picker;
    // A drag to the right, say from x = 0 to x = 50, takes only what lies inside; a drag to the
    // left also takes what is partly in the box, and the crossing switch makes both directions do
    // so.
    const bool onlyInside = request.second.x > request.first.x && !isCrossing;
    if (request.IsClick())
        picker.RunPointPick(request.first, types, window.c_str(), request.tolerance);
    else
        picker.RunAreaPick(request.first, request.second, types, window.c_str(),
                           onlyInside ? GRSE_PICK_ONLY_INSIDE : GRSE_PICK_PARTIAL_PICK);
    grseCandidates_t candidates = picker.GetCandidates();
    // A leader line may stay only where the type of its owner is selectable too, since widen()
    // turns it into that owner.
    std::erase_if(candidates, [&](const grseCandidate_s& candidate) {
        return candidate.type == GR_O_LEADERLINE && isMissingFrom(types, plana().GetObjectType(ownerOf(candidate)));
    });
    if (const std::string& rules = gratGetSelectionFilterText(); !rules.empty()) {
        const auto refused = std::erase_if(candidates, [&](const grseCandidate_s& candidate) {
            // What has no model object, 0, passes the filter. The message below comes only when
            // the filter has refused the last candidate.
            const int object = plana().GetModelObject(ownerOf(candidate), candidate.type);
            return object && !drawings::callbacks().PassesFilter(rules, object);
        });
        if (refused && candidates.empty()) msgShowInfo("info", "drawing_selection_filter_refuses");
    }
    return candidates;
}

bool isAnySelected(const grseCandidates_t& candidates) {
    const drSelection_t selected = grseSelectionInfo_c().Items();
    return std::ranges::any_of(candidates, [&](const grseCandidate_s& candidate) {
        return std::ranges::any_of(selected, [&](const drSelected_s& item) {
            // The list of whole objects names a dimension set, not its dimensions, so a candidate
            // is compared by its set there: dimension 31 of the selected set 30 counts as
            // selected. A handle doesn't match its whole object, as sub must be equal.
            const int id = item.type == GR_O_DIM_SET ? plana().GetDimensionSetOf(candidate.id) : candidate.id;
            return item.id == id && item.sub == candidate.sub;
        });
    });
}

// --- From what was picked to what that selects

void replace(grseCandidates_t& candidates, bool (*isReplaced)(const grseCandidate_s&), Ids_t (*by)(int), int type) {
    // The loop needs a copy, because the set changes under it and what is inserted must not be
    // replaced again. Erasing comes first, as the replacements may include the candidate itself.
    for (const grseCandidate_s& candidate : grseCandidates_t(candidates)) {
        if (!isReplaced(candidate)) continue;
        candidates.erase(candidate);
        for (const int id : by(candidate.id)) candidates.insert({{id, 0, type}, candidate.distance, candidate.priority});
    }
}

Ids_t linesOfSameGrid(int line) {
    const auto picked = plana().GetGridLine(line);
    Ids_t lines;
    if (!picked || !picked->Fields().grid) return {line};
    const int cursor = plana().OpenObjectIterator(GR_O_GRID_LINE, "gr_grid_line_father_id", picked->Fields().grid);
    for (int id, type; plana().NextObject(cursor, id, type);) lines.push_back(id);
    plana().CloseObjectIterator(cursor);
    return lines;
}

Ids_t dimensionsOfSameSet(int dimension) {
    const Ids_t members = plana().GetMembers(plana().GetDimensionSetOf(dimension));
    return members.empty() ? Ids_t{dimension} : members;
}

// Grid lines and dimensions are widened only as whole objects; pieces of them stay, for
// selectOwners() to deal with. Leader lines come last.
void widen(grseCandidates_t& candidates) {
    if (plana().GetDimensionSelectionLevel() == GR_O_DIM_SET)
        replace(
            candidates, [](const grseCandidate_s& c) { return c.type == GR_O_DIMENSION && !c.sub; }, dimensionsOfSameSet, GR_O_DIMENSION);
    if (plana().GetGridSelectionLevel() == GR_O_GRID)
        replace(
            candidates, [](const grseCandidate_s& c) { return c.type == GR_O_GRID_LINE && !c.sub; }, linesOfSameGrid, GR_O_GRID_LINE);
    replace(
        candidates, [](const grseCandidate_s& c) { return c.type == GR_O_FOREIGN_OBJECT; }, [](int id) { return Ids_t{id}; },
        GR_O_GRAPHIC_OBJECT);

    for (const grseCandidate_s& line : grseCandidates_t(candidates)) {
        if (line.type != GR_O_LEADERLINE || line.sub) continue;
        candidates.erase(line);
        const int owner = ownerOf(line);
        // An owner that is a candidate as a whole is not inserted again; if only its handles were
        // hit, it is. The new entry gets the distance 0 but keeps the priority of the line.
        if (std::ranges::none_of(candidates, [&](const grseCandidate_s& c) { return c.id == owner && c.sub <= 0; }))
            candidates.insert({{owner, 0, plana().GetObjectType(owner)}, 0, line.priority});
    }
}

// --- Cancelling, where much is selected

class Cancel_c {  // the dialog appears after a while
public:
    Cancel_c() {
        const int wanted = optOptions_c::Get().GetInt("QZ_OBJECT_SELECTION_CONFIRMATION");
        cncl_display_cancel_dialog(wanted > 0 ? wanted : 2000);
    }
    ~Cancel_c() { cncl_delete_cancel_dialog(); }
    Cancel_c(const Cancel_c&) = delete;
    Cancel_c& operator=(const Cancel_c&) = delete;
};

void addCandidates(const grseCandidates_t& candidates, const Request_s& request) {
    for (const grseCandidate_s& candidate : candidates) {
        // When an area adds to the selection, pieces are passed over here, and selectOwners()
        // takes their whole objects instead. A cancel keeps what has been selected up to then.
        if (request.IsClick() || candidate.sub < 1 || !request.add) grseSelectObject(candidate);
        if (cncl_cancel_pressed()) return;
    }
}

// The caller's list is shortened along the way, so that selectOwners() doesn't select again what
// was unselected here; the loop therefore runs over a copy.
void toggleCandidates(grseCandidates_t& candidates, const Request_s& request) {
    for (const grseCandidate_s& candidate : grseCandidates_t(candidates)) {
        if (cncl_cancel_pressed()) return;
        if (!candidates.contains(candidate)) continue;  // went with its owner
        const auto isPieceOfIt = [&](const grseCandidate_s& c) { return ownerOf(c) == candidate.id && c.sub > 0; };
        if (!grseIsItemSelected(candidate)) {
            grseSelectObject(candidate);
        } else if (candidate.sub > 0) {
            grseUnselectObject(candidate);
        } else if (!request.alt || std::ranges::none_of(candidates, isPieceOfIt)) {
            // If object 7 is selected and an area hits it and its handle 3, the object goes and
            // both leave the list. With alt the object stays, and just the handle is toggled.
            grseUnselectObject(candidate);
            grseUnselectObjectWithParts(candidate);
            std::erase_if(candidates, [id = candidate.id](const grseCandidate_s& c) { return ownerOf(c) == id; });
        }
    }
}

void selectOwners(const grseCandidates_t& candidates) {
    for (const grseCandidate_s& candidate : candidates) {
        if (candidate.sub <= 0) continue;
        // At grid level a piece of one line can't stand for the grid, so it is unselected and all
        // lines of the grid are selected as whole objects.
        if (candidate.type == GR_O_GRID_LINE && plana().GetGridSelectionLevel() == GR_O_GRID) {
            grseUnselectObject(candidate);
            for (const int line : linesOfSameGrid(candidate.id)) grseSelectObject({line, 0, GR_O_GRID_LINE});
        } else {
            const int owner = ownerOf(candidate);
            grseSelectObject({owner, 0, owner == candidate.id ? candidate.type : plana().GetObjectType(owner)});
        }
    }
}

// Keeps the rule that a piece is selected only together with its whole object. It looks at all
// selected pieces, not just those of the current pick.
void dropOrphanPieces() {
    for (const drSelected_s& piece : grseSelectionInfo_c::FromSubObjects().Items())
        if (!grseIsItemSelected({ownerOf(piece), 0, plana().GetObjectType(ownerOf(piece))})) grseUnselectObject(piece);
}

void selectCandidates(grseCandidates_t candidates, const Request_s& request) {
    // The false holds back the listeners, because select() tells them after the new selection is
    // complete.
    if (!request.add && !request.toggle && (!request.keep || !candidates.empty())) grseClearSelectionEx(false);
    widen(candidates);
    const Cancel_c cancel;
    if (!request.toggle || request.keep)
        addCandidates(candidates, request);
    else
        toggleCandidates(candidates, request);
    // These two steps run after a cancel as well, so that even a partial selection has no piece
    // without its owner.
    selectOwners(candidates);
    dropOrphanPieces();
}

void runDoubleClick(const grseCandidates_t& candidates, const Vector_c& at) {
    if (!qzAssert(onDoubleClick != nullptr, "a double click in a drawing has no callback")) return;
    drSelected_s best = candidates.empty() ? drSelected_s() : drSelected_s(*candidates.begin());
    // A table of the template is looked for only where nothing else was hit. The callback is
    // called even if there is none, with a default item and the position.
    if (const int table = candidates.empty() ? drawings::FindTemplateTable(at.x, at.y) : 0) best = {table, 0, GR_O_LAYOUT_TABLE};
    if (best.type == GR_O_LEADERLINE) best = {ownerOf(best), 0, plana().GetObjectType(ownerOf(best))};
    onDoubleClick(best.id, best.sub, best.type, at.x, at.y);
}

// The nearest; of a double click what its first click has selected, not a handle that came with it.
grseCandidate_s meantBy(const grseCandidates_t& candidates, const Request_s& request) {
    const auto selected = std::ranges::find_if(candidates, [](const grseCandidate_s& candidate) { return isAnySelected({candidate}); });
    return request.isDoubleClick && selected != candidates.end() ? *selected : *candidates.begin();
}

bool select(const Request_s& request) {
    const bool wasAnything = !grseSelectionInfo_c().Items().empty();
    grseCandidates_t candidates = pick(request);
    // The callback gets all candidates, before a click is cut down to one.
    if (afterPick && !candidates.empty()) afterPick(drSelection_t(candidates.begin(), candidates.end()));
    if (request.IsClick() && !candidates.empty()) candidates = {meantBy(candidates, request)};

    const bool hitsSelected = isAnySelected(candidates);
    if (!hitsSelected || !request.keep || request.add || request.toggle) {
        const auto tell = [&] {
            // From empty to empty nobody is told; wasAnything was taken before the change, so that
            // clearing the last object still counts.
            if (wasAnything || !grseSelectionInfo_c().Items().empty()) grseNotifySelectionChange();
        };
        if (request.isDoubleClick) {
            tell();  // before a dialog opens, which shows what was hit
            // Selecting is reported as disabled while the callback runs; afterwards the former
            // state returns, which may have been disabled already.
            const bool before = std::exchange(isEnabled, false);
            runDoubleClick(candidates, request.first);
            isEnabled = before;
        } else {
            selectCandidates(std::move(candidates), request);
            tell();
        }
    }
    gr_redraw_drawing_window();
    ziv_w_flush();
    return true;
}

class Selector_c final : public grseUISelector_c {
public:
    bool SetCrossingSelection(bool on) override {
        isCrossing = on;
        return true;
    }
    bool GetCrossingSelection() override { return isCrossing; }
    bool SelectAtPoint(int view, const double (&point)[2], bool isDoubleClick, bool add, bool toggle, bool keep, double tolerance,
                       bool alt) override {
        const Vector_c at{point[0], point[1], 0};
        return select({isDoubleClick, add, toggle, keep, alt, tolerance, at, at, view});
    }
    bool SelectInArea(int view, const double (&c)[6], bool add, bool toggle, double tolerance, bool alt) override {
        // The six numbers are two corners, each as x, y and z. A box smaller than the tolerance
        // both ways is still treated as a click at its first corner.
        return select({false, add, toggle, false, alt, tolerance, {c[0], c[1], c[2]}, {c[3], c[4], c[5]}, view});
    }
    bool SetDoubleClickCallback(std::function<void(int, int, int, double, double)> function) override {
        onDoubleClick = std::move(function);
        return true;
    }
    bool SetAfterPickCallback(std::function<void(const drSelection_t&)> function) override {
        afterPick = std::move(function);
        return true;
    }
    bool EnableSelection(bool on) override { return std::exchange(isEnabled, on); }
    bool IsSelectionEnabled() override { return isEnabled; }
};

// --- Highlighting

std::unique_ptr<gruiObject_c> interactiveView(int viewId) {
    auto view = viewId ? plana().GetViewObject(viewId, 0) : nullptr;
    return view ? gruiView_ci::Create(std::move(view)) : nullptr;
}

int viewOf(int mark) {  // that a section or detail mark has made; in another drawing none
    const auto section = plana().GetSectionMark(mark);
    const auto detail = section ? nullptr : plana().GetDetailMark(mark);
    if (section) return section->Fields().drawing ? 0 : section->Fields().made_view;
    return !detail || detail->Fields().drawing ? 0 : detail->Fields().made_view;
}

// Handles belong to whole objects, so a piece skips them. A view shows its own, a section mark
// those of the view it has made, and a detail mark both its own and those of its view.
bool highlight(int id, int sub, int type, bool on) {
    if (type == GR_O_DIM_SET) {  // is seen by its dimensions
        for (const int dimension : plana().GetMembers(id)) highlight(dimension, 0, GR_O_DIMENSION, on);
        return true;
    }
    std::vector<std::unique_ptr<gruiObject_c>> owners;
    if (!sub && type == GR_O_DRAWING_VIEWS) owners.push_back(interactiveView(id));
    if (!sub && type == GR_O_DETAIL_MARK)
        if (auto mark = plana().GetDetailMark(id)) owners.push_back(gruiDetailMark_ci::Create(std::move(mark)));
    if (!sub && (type == GR_O_DETAIL_MARK || type == GR_O_SECTION_MARK)) owners.push_back(interactiveView(viewOf(id)));
    for (const auto& owner : owners)
        if (owner) on ? owner->DrawHandles() : owner->EraseHandles();
    plana().HighlightObject(id, sub, type, on);
    return true;
}

void highlightSelection(bool on) {
    for (const drSelected_s& item : grseSelectionInfo_c().Items()) highlight(item.id, item.sub, item.type, on);
    gr_redraw_drawing_window();
}

grsePickObjectFilter_t pickObjectFilter = nullptr;

}  // namespace

grseUISelector_c* grseUISelector_ci::Instance() {
    static Selector_c selector;
    return &selector;
}

void grseHighlightSelection() { highlightSelection(true); }
void grseUnhighlightSelection() { highlightSelection(false); }
bool grseHighlightItem(int id, int sub, int type) { return highlight(id, sub, type, true); }
bool grseUnhighlightItem(int id, int sub, int type) { return highlight(id, sub, type, false); }

// --- For .NET code

double grseGetPixelSize(const char* workarea) { return selt_get_workarea_pixel_size(workarea); }

bool grseSetPickObjectFilter(grsePickObjectFilter_t filter) {
    pickObjectFilter = filter;
    return true;
}

bool grsePickObjectWithFilter(const char*, const char* workarea, double x, double y, grsePickRecord_t& hit) {
    if (!pickObjectFilter) return false;
    grsePicker_c picker;
    // The tolerance is ten pixels in world units: at 0.5 units a pixel it is 5. The selection
    // switches play no part here, as the list of types is empty.
    picker.RunPointPick({x, y, 0}, {}, workarea, 10 * grseGetPixelSize(workarea));
    for (const grseCandidate_s& candidate : picker.GetCandidates()) {
        // Each candidate overwrites the record before the filter sees it, so after false it may
        // hold the last one refused. Its point is the one asked for, not one on the object.
        hit = {candidate.id, candidate.sub, candidate.type, candidate.distance, {x, y, 0}};
        if (pickObjectFilter(hit)) return true;
    }
    return false;
}

bool grseRefreshPluginChildren(int plugin) {
    for (const int id : plana().GetObjectIds(0)) {
        const int type = plana().GetObjectType(id);
        if ((type == GR_O_DIMENSION || type == GR_O_TEXT) && grclaPlugin_c::IsPluginChild(id) == plugin)
            plana().PostEvent(GR_E_REBUILD, 0, id, plana().GetViewOfObject(id), type);
    }
    return true;
}
