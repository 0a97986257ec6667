// Views and tables on the sheet.

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <numbers>
#include <optional>
#include <span>
#include <tuple>

#include "geometry/vector_math.h"
#include "lineara/lineara.h"
#include "plana/commands/helpers.h"
#include "plana/drawer.h"
#include "plana/list.h"
#include "plana/making/chain_distance.h"
#include "plana/making/equal_gaps.h"
#include "plana/making/features.h"
#include "plana/making/grid_labels.h"
#include "plana/making/making.h"
#include "plana/making/notes_on_sheet.h"
#include "plana/making/plan_detail.h"
#include "plana/making/plan_levels.h"
#include "plana/making/plan_room.h"
#include "plana/making/shapes.h"
#include "plana/making/sheet.h"
#include "plana/making/single_parts.h"
#include "plana/making/view_size.h"
#include "plana/other_scale.h"
#include "plana/presentation_factory.h"
#include "plana/state.h"
#include "plana/view_bits.h"
#include "plana/view_map.h"

namespace drawings {

// Layouts
// -----------------------------------------------------------------------------------------------------------------------------------------

namespace {

// Lays out the tables and views of a drawing on its sheet and searches for a sheet size and a
// scale at which they fit. Tables are placed first, from the layout's own rules; views then take
// the room that frames, margins, tables and notes leave. Rectangles are measured from graphical
// presentations, relative to a view's origin, and shifted by it. A trial writes the tried sheet
// size and scales into the current drawing's store, so several callers hold a save point and keep
// it on success. Arrangements taken before a change let later calls preserve what the user has
// set.
class Layout_c {  // by name, open for the length of a scope
public:
    // A layout that is current already is borrowed: `own` stays false and the destructor leaves it
    // open. Nested scopes with the same name therefore cost nothing and don't close it under the
    // outer one. An empty name or a single space means no layout at all, and `layout` is null
    // then.
    explicit Layout_c(const std::string& name) {
        drLayout_c* current = all().GetCurrentLayout();
        if (current && all().GetLayoutName(current) == name) {
            layout = current;
            return;
        }
        before = current;
        layout = name.empty() || name == " " ? nullptr : all().OpenLayout(name.c_str());
        if (!layout && !name.empty() && name != " ") layout = all().OpenLayout("standard");  // a sheet without a title block helps nobody
        // Null becomes false here, so a layout that could not be opened, not even the standard
        // one, is not closed either.
        own = layout;
    }
    ~Layout_c() {
        if (!own) return;
        // The close call acts on whatever layout is current, so ours has to be made current first.
        // Only then is the one from before put back.
        all().SetCurrentLayout(layout);
        all().CloseCurrentLayout();
        all().SetCurrentLayout(before);
    }
    Layout_c(const Layout_c&) = delete;
    Layout_c& operator=(const Layout_c&) = delete;
    drLayout_c* layout = nullptr;

private:
    drLayout_c* before = nullptr;
    bool own = false;
};

// Numbers out of range are clamped to the nearest corner, so 0 acts as 1. For a rectangle from 0,
// 0 to 200, 100 the number 6 gives i = 5, column 2 and row 1, which is the point 200, 50 in the
// middle of the right edge.
Vector_c anchor(const Rect_s& r, int number) {  // 1 to 9, rows from the lower left to the upper right
    const int i = std::clamp(number, 1, 9) - 1;
    return {r.x0 + r.Width() * (i % 3) / 2, r.y0 + r.Height() * (i / 3) / 2, 0};
}

// The size that a sheet has, among those of its layout. Of equal ones it is the one that the drawing asks for.
std::optional<gr_layout_size_t> sizeOn(drLayout_c* layout, const drSheet_s& sheet) {
    // A size matches within half a unit in both directions. When no fixed size matches, the
    // calculated one is returned without comparing it, and nothing when the layout has none.
    const std::vector<gr_layout_size_t> fixed = all().ListFixedSizes(layout);
    const auto isThis = [&sheet](const gr_layout_size_t& size) {
        return std::abs(size.width - sheet.width) < 0.5 && std::abs(size.height - sheet.height) < 0.5;
    };
    const drLayoutSet_s wanted = state().current ? state().current->Properties().layout : drLayoutSet_s();
    // The sheet number counts only when the drawing asks for a definite size. Otherwise index 0 is
    // tried, which changes nothing, as the search below would find the first match too. The
    // comparison with the list's length covers a number left over from another layout.
    const size_t chosen = wanted.size_searching_mode == 1 && wanted.sheet > 0 ? size_t(wanted.sheet) : 0;
    if (chosen < fixed.size() && isThis(fixed[chosen])) return fixed[chosen];
    if (const auto fitting = std::ranges::find_if(fixed, isThis); fitting != fixed.end()) return *fitting;
    gr_layout_size_t calculated;
    return all().GetCalculatedSize(layout, calculated) ? std::optional(calculated) : std::nullopt;
}

}  // namespace

// The margins come from the sheet entry to which the size refers first. When there is no size, or
// its entry isn't listed, the first entry serves instead; a layout without entries gives the
// defaults of the margins.
Margins_s marginsOf(const drSheet_s& sheet) {
    const Layout_c layout(sheet.layout);
    const std::vector<gr_layout_sheet_t> sheets = all().ListSheets(layout.layout);
    if (sheets.empty()) return {};
    const auto size = sizeOn(layout.layout, sheet);
    const auto own = std::ranges::find(sheets, size ? size->sheets[0] : 0, &gr_layout_sheet_t::identifier);
    const gr_layout_sheet_t& s = own == sheets.end() ? sheets.front() : *own;
    return {s.margin_x, s.margin_y, s.space_x, s.space_y};
}

namespace {

// A calculated size grows by steps to its limits, in about the proportions of ISO paper.
std::vector<std::pair<double, double>> stepsOf(const gr_layout_size_t& size) {
    std::vector<std::pair<double, double>> sizes;
    // Steps below 1, and those that are no number, give no sizes. Without this test a step of zero
    // would divide by zero below and keep the loop from ending.
    if (!(size.step_x >= 1 && size.step_y >= 1)) return sizes;
    const double widest = std::floor(size.max_x / size.step_x) * size.step_x, highest = std::floor(size.max_y / size.step_y) * size.step_y;
    for (double height = size.step_y; height <= highest; height += size.step_y) {
        // The width is the height times the root of 2, rounded up to a whole step and held at the
        // widest. With steps of 10 and a limit of 420 by 297, a height of 200 needs 282.8 and gets
        // 290; the last height, 290, needs 410.1 and gets 420.
        const double width = std::min(std::ceil(height * std::numbers::sqrt2 / size.step_x) * size.step_x, widest);
        if (width > 0) sizes.emplace_back(width, height);
    }
    return sizes;
}

}  // namespace

// `take` is 0 for calculated sizes, 1 for fixed ones, and any other value for both. A wish for
// calculated sizes falls back on fixed ones when there are none, and a layout without any size
// gets the ISO list, so the result is never empty.
std::vector<std::pair<double, double>> sizesOf(const std::string& name, int take) {
    constexpr int onlyCalculated = 0, onlyFixed = 1;
    const Layout_c layout(name);
    std::vector<std::pair<double, double>> sizes;
    gr_layout_size_t calculated;
    if (take != onlyFixed && all().GetCalculatedSize(layout.layout, calculated)) sizes = stepsOf(calculated);
    if (take != onlyCalculated || sizes.empty())
        for (const gr_layout_size_t& size : all().ListFixedSizes(layout.layout))
            if (size.width > 0 && size.height > 0) sizes.emplace_back(size.width, size.height);
    if (sizes.empty()) sizes = {{287, 200}, {410, 287}, {584, 410}, {831, 584}, {1179, 831}};  // ISO A4 to A0 within their borders
    // Ascending by area. The searches take the first size that fits, and get the smallest sheet by
    // this order alone.
    std::ranges::sort(sizes, {}, [](const auto& size) { return size.first * size.second; });
    return sizes;
}

int toldDrawing() { return state().current && state().current->drawing ? state().current->drawing : -1; }

namespace {

// Key plans take the size of the drawing they show, times their scale, and foreign objects report
// their own. Any other table has to be built for the current drawing, because its height depends
// on its content; that output is deleted again even when its size could not be read.
bool measure(const gr_layout_table_t& table, std::pair<double, double>& size) {  // whatever the sheet
    if (table.flags & GR_TABLE_KEY_PLAN) {
        db_drawing_c_tag drawing;
        if (!all().ReadDrawingEntry(table.file, drawing)) return false;
        size = {drawing.width * table.scale, drawing.height * table.scale};
        return true;
    }
    if (table.flags & GR_TABLE_FOREIGN) {
        const drSize_s own = all().GetEmbeddedObjectSize(table.file, table.scale, table.scale);
        size = {own.width, own.height};
        return true;
    }
    if (!callbacks().CreateTemplateOutput(table.file, toldDrawing())) return false;
    const bool isMeasured = callbacks().GetTemplateRowSize(table.file, size.first, size.second, table.scale, 0);
    callbacks().DeleteTemplateOutput(table.file);
    return isMeasured;
}

// The sets of tables that belong to this size; each table behind the one against which it is placed.
std::vector<gr_layout_table_t> tablesOf(drLayout_c* layout, const drSheet_s& sheet) {
    const auto size = sizeOn(layout, sheet);
    const bool hasSheets = size && std::ranges::any_of(size->sheets, [](int id) { return id != 0; });

    std::vector<gr_layout_table_t> waiting = all().ListTables(layout), tables;
    // A size whose sheet entries are all 0 names no set, and then all tables of the layout take
    // part.
    if (hasSheets) std::erase_if(waiting, [&](const gr_layout_table_t& table) { return !std::ranges::count(size->sheets, table.sheet); });
    while (!waiting.empty()) {
        auto next = std::ranges::find_if(waiting, [&](const gr_layout_table_t& table) {
            return !table.reference || !std::ranges::count(waiting, table.reference, &gr_layout_table_t::identifier);
        });
        if (next == waiting.end()) next = waiting.begin();  // they refer to each other
        tables.push_back(*next);
        waiting.erase(next);
    }
    return tables;
}

// Puts the table's own anchor on the anchor of its reference, shifted by the offset. On a frame of
// 420 by 297, reference anchor 3 with offset -10, 10 is the point 410, 10. A table of 180 by 50
// with own anchor 3 then covers 230 to 410 and 10 to 60. There must be an entry in `sizes` for
// each table, else at() throws.
std::vector<PlacedTable_s> placeTables(const std::vector<gr_layout_table_t>& tables, const TableSizes_t& sizes, const Rect_s& frame) {
    std::vector<PlacedTable_s> placed;
    std::map<int, Rect_s> byId;
    for (const gr_layout_table_t& table : tables) {
        const auto [width, height] = sizes.at(table.identifier);
        // The frame stands in for a missing reference, and also for one not placed yet, as happens
        // to the first table of a circle.
        const Rect_s other = byId.contains(table.reference) ? byId[table.reference] : frame;
        const Vector_c on = anchor(other, table.reference_anchor) + Vector_c{table.offset_x, table.offset_y, 0};
        const Vector_c own = anchor({0, 0, width, height}, table.anchor);
        const Rect_s place{on.x - own.x, on.y - own.y, on.x - own.x + width, on.y - own.y + height};
        byId[table.identifier] = place;  // also of one that is empty: the next one takes its place
        if (width > 0 && height > 0) placed.push_back({table.identifier, table.file, place, table.scale, table.flags});
    }
    return placed;
}

// Intersects all line frames. The first pair of a frame's values is measured from the lower left
// corner, the second pair inward from the right and upper edges.
Rect_s insideOfFrames(const drSheet_s& sheet) {
    Rect_s inside{0, 0, sheet.width, sheet.height};
    for (const SheetFrame_s& f : framesOn(sheet))
        if (f.IsLine())
            inside = {std::max(inside.x0, f.x1), std::max(inside.y0, f.y1), std::min(inside.x1, sheet.width - f.x2),
                      std::min(inside.y1, sheet.height - f.y2)};
    return inside;
}

}  // namespace

// `known` keeps measured sizes from one trial of a sheet to the next, since building a table is
// far dearer than placing it. It is keyed by table identifier alone, without the layout. A table
// that can't be measured gets a zero size: it is left out of the result but still serves as a
// reference for others.
std::vector<PlacedTable_s> tablesOn(const drSheet_s& sheet, TableSizes_t* known) {
    TableSizes_t sizes;
    if (!known) known = &sizes;
    const Layout_c layout(sheet.layout);
    const std::vector<gr_layout_table_t> tables = tablesOf(layout.layout, sheet);
    for (const gr_layout_table_t& table : tables)
        if (const auto [size, isNew] = known->try_emplace(table.identifier); isNew && !measure(table, size->second)) size->second = {};
    const std::vector<PlacedTable_s> placed = placeTables(tables, *known, {0, 0, sheet.width, sheet.height});
    const Rect_s inside = insideOfFrames(sheet);
    // One table that crosses a frame is enough to place all of them anew against the inside of the
    // frames. They keep their places relative to each other that way.
    const bool isClear = std::ranges::all_of(placed, [&inside](const PlacedTable_s& table) { return inside.Holds(table.place); });
    return isClear ? placed : placeTables(tables, *known, inside);  // no frame runs through them
}

// Views
// -------------------------------------------------------------------------------------------------------------------------------------------

namespace {

void takeSignsOfChangesOff(model::store::Record_s& record) {  // they go again, and claim no room
    if (auto* mark = dynamic_cast<drMark_s*>(&record)) mark->changed = false;
    if (auto* text = dynamic_cast<drText_s*>(&record)) text->changed = false;
    if (auto* dimension = dynamic_cast<drDimension_s*>(&record)) dimension->clouds.clear();
}

}  // namespace

namespace {

// Widens the rectangle by what each object really draws, found by building its presentation. The
// type of drawing views stands for this one view and not for all views in it. Objects that can't
// be fetched or that draw nothing leave the rectangle as it is, so it can only grow.
Rect_s withObjects(Rect_s r, const drView_s& view, const std::vector<int>& types) {
    for (const int type : types)
        for (const int id : type == GR_O_DRAWING_VIEWS ? Ids_t{view.id} : all().GetObjectIds(type, view.world)) {
            const auto object = all().GetObjectById(id);
            if (auto* apart = dynamic_cast<grclaView_c*>(object.get())) apart->Fields().origin.x = 1e9;  // no border holds its title back
            if (object) takeSignsOfChangesOff(object->Record());
            const auto tree = object ? grprGraphicalPresentationFactory_ci::CreatePresentation(*object) : nullptr;
            const geometry::Extrema_c own = tree ? grprGetExtrema(*tree) : geometry::Extrema_c();
            if (!own.IsEmpty()) r = r.With({own.min.x, own.min.y, own.max.x, own.max.y});
        }
    return r;
}

const std::vector<int> annotations{GR_O_DIMENSION, GR_O_MARK, GR_O_TEXT, GR_O_WELD, GR_O_GRID_LINE, GR_O_SECTION_MARK, GR_O_DETAIL_MARK};

}  // namespace

Rect_s reachOf(const drView_s& view, const std::vector<int>& types) {
    const drBox_s box = ViewMap_c(view).PaperBox();
    return withObjects({box.min.x, box.min.y, box.max.x, box.max.y}, view, types);
}

Rect_s annotatedBox(const drView_s& view) { return reachOf(view, annotations); }

namespace {

Rect_s contentOf(const drView_s& view) { return annotatedBox(view).With(reachOf(view, {GR_O_DRAWING_VIEWS})); }  // with its label

// A working copy for the search. `content` is relative to the view's origin, so moving a view
// means changing `record.origin` alone. `stays` is decided by the caller and makes the view an
// obstacle; `placed` is reset by each run of the arrangement.
struct View_s {
    int id;
    drView_s record;
    Rect_s content;
    bool stays = false, placed = false;
    Rect_s At(const Vector_c& origin) const {
        return {content.x0 + origin.x, content.y0 + origin.y, content.x1 + origin.x, content.y1 + origin.y};
    }
    Rect_s Place() const { return At(record.origin); }
};

// Views that have a parent are left out along with invisible ones, so they take no part in the
// search for room.
bool standsOnSheet(const drView_s& view) { return !view.parent && !(view.placement & DR_VIEW_INVISIBLE); }
bool isFixed(const drView_s& view) { return view.fixed || (view.placement & DR_VIEW_KEEPS_PLACE); }

Rect_s paperOf(const drSheet_s& sheet) { return {0, 0, sheet.width, sheet.height}; }

}  // namespace

// On each side the stricter of two limits holds: the margin, or the frame plus 5. With a frame at
// 10 and a margin of 20 on a sheet 420 wide, the room runs from 20 to 400, as the frame would have
// allowed 15 to 405.
Rect_s roomOn(const drSheet_s& sheet, const Margins_s& m) {
    constexpr double air = 5;  // to a frame
    const Rect_s inside = insideOfFrames(sheet).Grown(-air);
    return {std::max(m.x, inside.x0), std::max(m.y, inside.y0), std::min(sheet.width - m.x, inside.x1),
            std::min(sheet.height - m.y, inside.y1)};
}

namespace {

// Views of one object lie around the front one, each in line with it, so that they can be read together. `inGroups`: so do those of each
// drawing that they were taken from. `inLine`: also those beside the front one. `air`: around views that stay.
bool arrange(std::vector<View_s>& views, const drSheet_s& sheet, const std::vector<Rect_s>& tables, const Margins_s& margins,
             const drLayoutSet_s& settings, bool inGroups, bool inLine, double air) {
    // False means that a view or group found no room. The origins of those placed before it have
    // changed by then, but only in the working copies; the caller has to discard them or try
    // again.
    const bool thirdAngle = settings.projection_type == 1;
    const Rect_s room = roomOn(sheet, margins);
    std::vector<Rect_s> taken = tables;
    for (View_s& view : views) {
        // Each run starts afresh from what stays, so a failed one can be repeated with other
        // settings or another sheet.
        view.placed = view.stays;
        if (view.stays) taken.push_back(view.Place().Grown(air));
    }
    const auto byType = [&](int type, const View_s* beside = nullptr) {
        const auto found = std::ranges::find_if(views, [&](const View_s& v) {
            // Without a view to stand beside, or when that one comes from no other drawing, the
            // group doesn't matter. Otherwise the view must come from the same drawing as the
            // front one.
            const bool isOfGroup = !beside || !beside->record.father_drawing || v.record.father_drawing == beside->record.father_drawing;
            return !v.placed && v.record.view_type == type && isOfGroup;
        });
        return found == views.end() ? nullptr : &*found;
    };
    // Around the front view. Ends that are named may stand elsewhere, where the row would be too long.
    const auto placeGroup = [&](View_s* front, bool withNamedEnds) {
        // The group is built in coordinates in which the front view's origin is zero. The four
        // edges move outward with each view added, so that two views on the same side stand one
        // behind the other.
        std::vector<std::pair<View_s*, Vector_c>> group{{front, {}}};
        double top = front->content.y1, bottom = front->content.y0, left = front->content.x0, right = front->content.x1;
        const auto add = [&](View_s* view, int side, Vector_c at = {}) {  // 0 above, 1 below, 2 left, 3 right
            // A view of another part would suggest a projection that doesn't exist, so it is left
            // to the search for the remaining views.
            if (!view || view->record.part_id != front->record.part_id) return;
            const Rect_s& c = view->content;
            if (side == 0) {
                // The content rarely starts at the origin, hence the correction by its lower edge.
                // With the front reaching up to 100, a space of 10 and a content from -20 to 30,
                // the origin comes to 130: the view covers 110 to 160, and 160 is the new top. The
                // other sides work alike.
                at.y = top + margins.spaceY - c.y0;
                top = at.y + c.y1;
            }
            if (side == 1) {
                at.y = bottom - margins.spaceY - c.y1;
                bottom = at.y + c.y0;
            }
            if (side == 2) {
                at.x = left - margins.spaceX - c.x1;
                left = at.x + c.x0;
            }
            if (side == 3) {
                at.x = right + margins.spaceX - c.x0;
                right = at.x + c.x1;
            }
            group.emplace_back(view, at);
        };
        const auto put = [&](int type, int side) {
            View_s* view = byType(type, front);
            // An end view that carries direction marks can be recognised away from the front view.
            // It may therefore leave the row on the second attempt, while unnamed ends must stay
            // in it.
            const bool isNamedEnd = view && isEndView(view->record) && view->record.placement & DR_VIEW_DIRECTION_MARKS;
            if (withNamedEnds || !isNamedEnd) add(view, side);
        };
        // The projection type decides the side on which the views from above, below, left and
        // right appear. The back view goes below in both cases, after whatever has been put there,
        // since `bottom` has moved on.
        put(GR_V_UP, thirdAngle ? 0 : 1);
        put(GR_V_DOWN, thirdAngle ? 1 : 0);
        put(GR_V_BACK, 1);
        if (inLine) {
            put(GR_V_LEFT, thirdAngle ? 2 : 3);
            put(GR_V_RIGHT, thirdAngle ? 3 : 2);
        }
        if (inLine && settings.CutViewsInLineWithMain)
            for (View_s& view : views)
                if (!view.placed && view.record.view_type == GR_V_SECTION && view.record.father_drawing == front->record.father_drawing) {
                    // Sections to the right are shifted so that their origin lies at its true
                    // height beside the front view. An origin 1500 above that of the front view,
                    // at scale 50, gives an offset of 30 on paper.
                    const geoTransformation_t system = systemOf(front->record.system);
                    add(&view, 3, {0, geometry::TransformPoint(system.toLocal, view.record.system.origin).y / front->record.scale, 0});
                }
        Rect_s whole = front->content;
        for (const auto& [view, at] : group) {
            const Rect_s own = view->At(at);
            whole = {std::min(whole.x0, own.x0), std::min(whole.y0, own.y0), std::max(whole.x1, own.x1), std::max(whole.y1, own.y1)};
        }
        // The group searches for room as one rectangle, from the upper left. On failure none of
        // its views is marked as placed, so the attempt without named ends finds them all again.
        const auto place = findRoom(whole.Width(), whole.Height(), {room.x0, room.y1 - whole.Height(), 0}, room, taken, 1e5);
        if (!place) return false;
        for (const auto& [view, at] : group) {
            // All members get the same shift, from the lower left corner of the group to the place
            // found. This keeps them in line with the front view.
            view->record.origin = *place + Vector_c{at.x - whole.x0, at.y - whole.y0, 0};
            view->placed = true;
        }
        taken.push_back(Rect_s{place->x, place->y, place->x + whole.Width(), place->y + whole.Height()}.Grown(margins.spaceX / 2));
        return true;
    };
    while (View_s* front = byType(GR_V_FRONT)) {
        // A row with its named ends is preferred to a shorter one. Each round places its front
        // view, so the loop ends. Without groups one round is enough, and further front views are
        // treated like the rest.
        if (!placeGroup(front, true) && !placeGroup(front, false)) return false;
        if (!inGroups || !front->record.father_drawing) break;
    }
    // The others where there is room, the tall ones first, from the upper left
    std::vector<View_s*> rest;
    for (View_s& view : views)
        if (!view.placed) rest.push_back(&view);
    double ofEnds = 0;  // which stay in their order
    for (const View_s* view : rest)
        if (isEndView(view->record)) ofEnds = std::max(ofEnds, view->content.Height());
    // End views all count as tall as the tallest of them, so the stable sort can't swap them. With
    // ends of 40 and 60 and another view of 50, the keys are 60, 60 and 50.
    std::ranges::stable_sort(rest, std::greater(),
                             [ofEnds](const View_s* v) { return isEndView(v->record) ? ofEnds : v->content.Height(); });
    for (View_s* view : rest) {
        const Rect_s& c = view->content;
        const auto place = findRoom(c.Width(), c.Height(), {room.x0, room.y1 - c.Height(), 0}, room, taken, 1e5);
        if (!place) return false;
        view->record.origin = *place - Vector_c{c.x0, c.y0, 0};
        view->placed = true;
        taken.push_back(view->At(view->record.origin).Grown(margins.spaceX / 2));
    }
    return true;
}

}  // namespace

// Reads all positive numbers and skips a character wherever none begins, so any separator will do:
// "10; 20,50" gives 10, 20 and 50. Only denominators belong in the list, as 1:50 would read as 1
// and 50. Order and duplicates are kept, and callers sort where they need to.
std::vector<double> scalesIn(const std::string& list) {
    std::vector<double> all;
    const char* at = list.c_str();
    for (char* end = nullptr;; at = end) {
        const double number = std::strtod(at, &end);
        if (end == at) {
            if (!*at) return all;
            end = const_cast<char*>(at) + 1;
            continue;
        }
        if (number > 0) all.push_back(number);
    }
}

namespace {
// A plan has the scale that the user asks for, and the sheet that it needs. Else it keeps to handy sheets.
bool isScaleChosen(const drDrawing_s& d) { return d.kind == KIND_GENERAL && d.views.main_scale_chosen; }
}  // namespace

// A larger number is a smaller drawing, so the least number in the list is the largest scale
// allowed. With a list of 10, 20, 50 a wish for 5 becomes 10, while 15 passes although it isn't in
// the list.
double allowedScale(const drDrawing_s& d, double wanted) {
    if (isScaleChosen(d)) return wanted;
    const std::vector<double> scales = d.layout.autoscale ? scalesIn(d.layout.view_scales) : std::vector<double>();
    return scales.empty() ? wanted : std::max(wanted, std::ranges::min(scales));
}

namespace {

// The bars in a section lie close together: it is as large as the scales allow, while it stays small on paper.
// What the user asks for sections goes before, while it has room.
bool showsBars(const drView_s& view, const drDrawing_s& d) {
    return (d.kind == KIND_CAST_UNIT || d.kind == KIND_CAST_UNIT_ALONE) && isSection(view);
}
double scaleOfBars(const drView_s& view, double scale, const drDrawing_s& d, bool asAsked) {
    constexpr double largest = 100, largestAsked = 200;
    const Vector_c size = view.box.max - view.box.min;
    const double length = std::max(size.x, size.y), asked = d.cut.cut_scale;
    const std::vector<double> ofSections = asAsked ? scalesIn(d.layout.cut_scales) : std::vector<double>();
    // A scale asked for sections counts as the user's own wish only when it differs from the main
    // scale and no list for sections exists. It may then fill up to 200 on paper instead of 100.
    const bool hasOwn = asAsked && ofSections.empty() && asked > 0 && asked != d.views.main_scale;
    if (hasOwn && length / asked <= largestAsked) return asked;
    double best = ofSections.empty() ? scale : std::ranges::max(ofSections);
    for (const double own : ofSections.empty() ? scalesIn(d.layout.view_scales) : ofSections)
        if (own >= asked && length / own <= largest) best = std::min(best, own);
    return best;
}

std::vector<double> smallerScales() {  // for what fits on no sheet at those of the settings: very long trusses
    if (boolOption("QZ_IMPERIAL")) return {64, 96, 128, 192, 384};
    return {75, 100, 150, 200, 250, 500};
}

// The views of a drawing get smaller together. What the user has made larger stays so while there is room: details, sections.
class Scales_c {
public:
    // Keeps the scales that the views have at this moment. Later trials reckon from these and not
    // from the last scale tried, so going back to a larger scale restores them. The drawing's
    // settings are held by reference and must outlive this object.
    Scales_c(const std::vector<View_s>& views, const drDrawing_s& d) : d(d), ofSections(scalesIn(d.layout.cut_scales)) {
        std::ranges::sort(ofSections);
        const auto isMain = [](const View_s& view) { return !cutsOut(view.record) && view.record.view_type != GR_V_3D; };
        // The main view is the first that is neither cut out nor in 3D, else simply the first.
        // With no views at all the main scale remains 0.
        auto found = std::ranges::find_if(views, isMain);
        if (found == views.end()) found = views.begin();
        if (found != views.end()) {
            main = found->record.scale;
            part = found->record.part_id;
        }
        for (const View_s& view : views) own[view.id] = view.record.scale;
    }
    double Main() const { return main; }
    // Tells whether a search that gives up the larger scales of details and sections could gain
    // anything over the one before.
    bool HasLarge() const {
        return !ofSections.empty() || std::ranges::any_of(own, [this](const auto& view) { return view.second < main; });
    }
    double At(const drView_s& view, double scale, size_t step, bool keepsLarge) const {  // `step`: how often the scale has changed
        if (showsBars(view, d)) return scaleOfBars(view, scale, d, keepsLarge);
        const auto known = own.find(view.id);
        const double before = known == own.end() ? scale : known->second;
        if (keepsLarge && isSection(view) && !ofSections.empty()) {
            // Sections go down their own list while the others go down the main one. From 10 in
            // the list 10, 20, 50, step 1 gives 20, step 2 gives 50, and further steps stay at 50.
            // At step 0, or with nothing smaller in the list, the scale remains as it was.
            const auto smaller = std::ranges::upper_bound(ofSections, before);
            const auto left = size_t(ofSections.end() - smaller);
            return !step || !left ? before : smaller[std::ptrdiff_t(std::min(step, left) - 1)];
        }
        // Only a cut-out view, or one of the main view's part, can keep a scale larger than the
        // main one. The rest take the smaller of their former scale and the tried one, so a trial
        // enlarges none of them.
        const bool isLarge = before < main && (cutsOut(view) || view.part_id == part);
        return keepsLarge && isLarge ? before : std::max(before, scale);
    }

private:
    const drDrawing_s& d;
    std::vector<double> ofSections;
    std::map<int, double> own;
    double main = 0;
    int part = 0;
};

}  // namespace

namespace {

void showWhatWasSpeck(const drView_s& view) {
    drView_s area = view;
    if (followsArea(view)) area.box = view.restriction;
    std::vector<int> objects = shownIn(openedToCut(area), state().current->Properties().kind);
    // Objects that have a representation in this view already must not be inserted a second time.
    std::erase_if(objects, [&view](int object) { return all().GetDrawingObjectOf(object, view.world) != 0; });
    leaveOutSpecks(view, objects);
    for (const int object : objects) {
        drPart_s part = partIn(view, object);
        state().current->Insert(part);
    }
}

}  // namespace

void followScale(const drView_s& before, const drView_s& now, const std::set<int>& free) {
    // Expects the view to be stored with its new scale before the call. Lines, chains and grid
    // labels settle first and the marks come after them, because marks placed earlier would meet
    // chains that still move.
    const KeptSigns_c signs(now.world);
    std::set<int> marks = free;
    if (now.scale > before.scale) leaveOutMarks(now, marks);
    for (const int id : now.part_id ? Ids_t() : all().GetObjectIds(GR_O_MARK, now.world)) {
        drMark_s mark;
        if (!all().ReadRecord(id, mark) || mark.shown.empty() || sizeOfPadFooting(mark.model, mark.view).empty()) continue;
        const std::string text = markText(mark);
        // Some mark texts depend on the scale because they include a size. The stored text is
        // renewed only when the two differ in nothing but that size.
        if (withoutSize(mark.model, mark.view, text) != withoutSize(mark.model, mark.view, mark.shown))
            continue;  // the next update tells that the model has changed
        mark.shown = text;
        state().current->store.Update(mark);
    }
    keepLinesClear(before, now);
    closeUpChains(now.id);
    placeGridLabels(now, state().current->Properties());
    if (!now.part_id) combineNarrowGaps(before, now, state().current->Properties());
    keepChainsApart(now.id);
    placeMarksAnew(now, before, marks);
    noteOwnPlaces(now.id, marks);
    // What follows is for a model view that has become larger. Its dimension groups are formed
    // anew, and the chains have to be kept apart a second time because there may be other chains
    // now.
    if (now.view_type != GR_V_MODEL || now.scale >= before.scale) return;
    if (isOverview(before)) showWhatWasSpeck(now);
    dimensionGroups(now.id, state().current->Properties());  // there may be room now
    keepChainsApart(now.id);
    if (isOverview(before)) markView(now.id, true);
    markWhatWasLeftOut(now);
}

namespace {

// Gives the rectangles on the sheet, with annotations and labels. It builds the presentation of
// each of these objects, so keep the result where it is needed more than once.
Places_t placesOfViews() {
    Places_t places;
    for (const int id : all().GetViews())
        if (const drView_s view = *state().current->ViewById(id); standsOnSheet(view))
            places[id] = View_s{id, view, contentOf(view)}.Place();
    return places;
}

// `only` limits the test to one view and the pairs it belongs to; 0 tests all. Each pair is looked
// at once, since the inner loop stops at the outer view.
bool haveRoom(const Places_t& places, int only, double fromEdge = 0) {
    const Rect_s paper = paperOf(sheetOf(*state().current)).Grown(-fromEdge);
    for (auto view = places.begin(); view != places.end(); ++view) {
        if ((!only || view->first == only) && !paper.Holds(view->second)) return false;
        for (auto other = places.begin(); other != view; ++other)
            if ((!only || view->first == only || other->first == only) && other->second.Touches(view->second)) return false;
    }
    return true;
}

bool areClearOfTables(const Places_t& places) {
    const std::vector<PlacedTable_s> tables = tablesOn(sheetOf(*state().current));
    return std::ranges::none_of(places, [&](const auto& view) {
        return std::ranges::any_of(
            tables, [&](const PlacedTable_s& table) { return !(table.flags & GR_TABLE_TRANSPARENT) && table.place.Touches(view.second); });
    });
}

}  // namespace

std::vector<std::string> DrawingDatabase_i::GetViewsBeyondSheet() {
    constexpr double seen = 1;
    std::vector<std::string> names;
    if (!state().current) return names;
    const Rect_s paper = paperOf(sheetOf(*state().current)).Grown(seen);
    // Works in two stages. A view whose whole rectangle lies on the sheet, give or take 1, is
    // passed over quickly. For the others the extent is measured again from visible parts and
    // annotations, without frame and title.
    for (const auto& [id, place] : placesOfViews()) {
        const drView_s view = *state().current->ViewById(id);
        if (view.placement & DR_VIEW_MOVED_AWAY || paper.Holds(place)) continue;
        const ViewMap_c map(view);  // its frame alone may stand out
        geometry::Extrema_c drawn;
        for (const int object : all().GetObjectIds(GR_O_DRAWING_PART, view.world)) {
            const auto* part = state().current->store.Get<drPart_s>(object);
            geometry::Extrema_c own;
            if (!part || part->hidden || !extentIn(view, part->model, own)) continue;
            // Parts may reach far beyond the view's box, where they aren't drawn. Their corners
            // are therefore clamped to the box before they are turned into paper coordinates.
            for (const Vector_c& corner : {own.min, own.max})
                drawn.Add(map.ToPaper(
                    {std::clamp(corner.x, view.box.min.x, view.box.max.x), std::clamp(corner.y, view.box.min.y, view.box.max.y), 0}));
        }
        // A view in which no part is visible isn't reported, even when its annotations stand out.
        if (drawn.IsEmpty()) continue;
        const Rect_s whole = withObjects({drawn.min.x, drawn.min.y, drawn.max.x, drawn.max.y}, view, annotations);
        if (!paper.Holds(View_s{id, view, whole}.Place())) names.push_back(view.name);
    }
    return names;
}

namespace {

// Separate rectangles and not their hull: a table in an empty corner of a view then counts as
// covering nothing.
std::vector<Rect_s> partsAndTextsOf(const drView_s& view) {  // on its paper
    const ViewMap_c map(view);
    std::vector<Rect_s> things;
    for (const int object : all().GetObjectIds(GR_O_DRAWING_PART, view.world)) {
        const auto* part = state().current->store.Get<drPart_s>(object);
        geometry::Extrema_c own;
        if (!part || part->hidden || !extentIn(view, part->model, own)) continue;
        const auto shown = [&](const Vector_c& p) {
            return map.ToPaper({std::clamp(p.x, view.box.min.x, view.box.max.x), std::clamp(p.y, view.box.min.y, view.box.max.y), 0});
        };
        const Vector_c low = shown(own.min), high = shown(own.max);
        things.push_back({low.x, low.y, high.x, high.y});
    }
    for (const int type : annotations)
        for (const int id : all().GetObjectIds(type, view.world)) std::ranges::copy(textsOf(id), std::back_inserter(things));
    return things;
}

}  // namespace

std::vector<int> viewsUnderTables() {
    constexpr double seen = 1;
    std::vector<int> views;
    std::vector<PlacedTable_s> tables = tablesOn(sheetOf(*state().current));
    std::erase_if(tables, [](const PlacedTable_s& table) { return table.flags & GR_TABLE_TRANSPARENT; });
    for (const auto& [id, place] : placesOfViews()) {
        const drView_s view = *state().current->ViewById(id);
        // The table is made smaller by 1 on each side, so that things that merely adjoin it don't
        // count. The whole view is tested first, as it is cheaper to rule out than to collect its
        // parts and texts.
        const auto isOn = [](const PlacedTable_s& table, const Rect_s& thing) { return table.place.Grown(-seen).Touches(thing); };
        const auto meetsView = [&](const PlacedTable_s& table) { return isOn(table, place); };
        if (view.placement & DR_VIEW_MOVED_AWAY || std::ranges::none_of(tables, meetsView)) continue;
        const auto isCovered = [&](const Rect_s& thing) {
            const Rect_s onSheet = View_s{id, view, thing}.Place();
            return std::ranges::any_of(tables, [&](const PlacedTable_s& table) { return isOn(table, onSheet); });
        };
        if (std::ranges::any_of(partsAndTextsOf(view), isCovered)) views.push_back(id);
    }
    return views;
}

bool viewsHaveRoom(int only) { return haveRoom(placesOfViews(), only); }
bool areViewsClearOfTables() { return areClearOfTables(placesOfViews()); }

// Has to be taken before the change whose effect is to be judged, since later calls compare the
// views with these places and this sheet.
Arrangement_s arrangementOfViews() {
    const Places_t places = placesOfViews();
    return {places, sheetOf(*state().current), areClearOfTables(places)};
}

namespace {

// They stood partly on each other, and now one covers far more of the other.
bool coverMore(const Rect_s& a, const Rect_s& b, const Rect_s& aBefore, const Rect_s& bBefore) {
    const auto shared = [](const Rect_s& one, const Rect_s& other) {
        return std::max(std::min(one.x1, other.x1) - std::max(one.x0, other.x0), 0.0) *
               std::max(std::min(one.y1, other.y1) - std::max(one.y0, other.y0), 0.0);
    };
    // The allowance is a quarter of the smaller view. With views of 100 by 100 and 40 by 50 it is
    // 500: an overlap that was 300 may grow to 800, but not beyond.
    const double smaller = std::min(a.Width() * a.Height(), b.Width() * b.Height());
    return shared(a, b) > shared(aBefore, bBefore) + smaller / 4;
}

bool standsOutALittle(const Rect_s& view, const drSheet_s& sheet) {  // by a dimension by hand, say
    constexpr double little = 10;
    return !paperOf(sheet).Holds(view) && paperOf(sheet).Grown(little).Holds(view);
}

// Each view, or this one, is as clear of the border and of others as it was; a new one stands on the sheet and on no other one.
bool areAsFree(const Places_t& now, const drSheet_s& sheet, const Arrangement_s& before, const Margins_s& margins, int only = 0) {
    const auto isFree = [&](const Rect_s& own, const Rect_s* was) {
        // A view that stood within the margins must stay within them. One that stood outside them
        // but on the paper, or that is new, has to be on the paper only, as the last line of this
        // function demands.
        if (was && roomOn(before.sheet, margins).Holds(*was)) return roomOn(sheet, margins).Grown(0.01).Holds(own);
        if (was && standsOutALittle(*was, before.sheet)) {  // then it gets no farther out
            const Rect_s paper = paperOf(before.sheet), reached = paper.With(*was).Grown(0.01);
            // The right and upper limits move with the edges of the sheet. A view that reached to
            // 425 on a sheet 420 wide may reach to 599 on one of 594.
            return Rect_s{reached.x0, reached.y0, reached.x1 + sheet.width - paper.x1, reached.y1 + sheet.height - paper.y1}.Holds(own);
        }
        // One that lay wholly beside the old sheet is accepted wherever it is now. One that lay
        // partly on it must still touch the paper.
        if (was && !paperOf(before.sheet).Holds(*was))  // it may stand out or wait beside the sheet, but doesn't get lost there
            return !paperOf(before.sheet).Touches(*was) || paperOf(sheet).Touches(own);
        return paperOf(sheet).Holds(own);
    };
    const auto placeBefore = [&](int view) {
        const auto found = before.places.find(view);
        return found == before.places.end() ? nullptr : &found->second;
    };
    for (auto view = now.begin(); view != now.end(); ++view) {
        const Rect_s* was = placeBefore(view->first);
        if ((!only || view->first == only) && !isFree(view->second, was)) return false;
        for (auto other = now.begin(); other != view; ++other) {
            const bool isAsked = !only || view->first == only || other->first == only;
            const Rect_s* otherWas = placeBefore(other->first);
            if (!isAsked || !other->second.Touches(view->second)) continue;
            // Views that touch are tolerated if both existed and touched before and the overlap
            // hasn't grown much. A new view has no place from before and may therefore touch none.
            if (!was || !otherWas || !otherWas->Touches(*was) || coverMore(view->second, other->second, *was, *otherWas)) return false;
        }
    }
    return true;
}

// One has grown so near to another that their figures read as one chain.
bool haveComeClose(const Arrangement_s& before) {
    const Margins_s margins = marginsOf(sheetOf(*state().current));
    const double air = std::min({4.0, margins.spaceX, margins.spaceY});
    const Places_t now = placesOfViews();
    for (auto view = now.begin(); view != now.end(); ++view)
        for (auto other = now.begin(); other != view; ++other) {
            const auto was = before.places.find(view->first), otherWas = before.places.find(other->first);
            const bool wereThere = was != before.places.end() && otherWas != before.places.end();
            // Reports pairs that have come within `air` of each other and were farther apart
            // before. Pairs that were close already, and new views, don't count.
            if (wereThere && view->second.Grown(air).Touches(other->second) && !was->second.Grown(air).Touches(otherWas->second))
                return true;
        }
    return false;
}
}  // namespace

bool haveRoomAsBefore(const Arrangement_s& before, int only) {
    const drSheet_s sheet = sheetOf(*state().current);
    return areAsFree(placesOfViews(), sheet, before, marginsOf(sheet), only);
}

namespace {

// What stood to the right of a view or below it goes on doing so when that one grows, and views in line stay in line.
void makeRoomBetween(std::vector<View_s>& views, const Arrangement_s& was, const Margins_s& margins) {
    constexpr double same = 0.01;
    const Places_t& before = was.places;
    // Two passes, to the right and then down. The downward one uses negated heights, so that a
    // greater number means farther along in both and the same comparisons serve.
    for (const bool isDown : {false, true}) {
        const auto axis = isDown ? &Vector_c::y : &Vector_c::x;
        const auto along = [isDown](const Rect_s& r) { return isDown ? std::pair(-r.y1, -r.y0) : std::pair(r.x0, r.x1); };
        const auto across = [isDown](const Rect_s& r) { return isDown ? std::pair(r.x0, r.x1) : std::pair(r.y0, r.y1); };
        const double border = along(roomOn(was.sheet, margins)).first, air = isDown ? margins.spaceY : margins.spaceX;
        const auto missing = [&](const View_s& view) {  // how far it has to go
            const double was = along(before.at(view.id)).first, now = along(view.Place()).first;
            // The near edge may move back as far as the border of the room but not beyond it,
            // unless it stood beyond it before.
            double least = std::min(was, border);
            for (const View_s& other : views) {
                if (&other == &view || !other.stays || !before.contains(other.id)) continue;
                const double gap = was - along(before.at(other.id)).second;
                const auto [from, to] = across(view.Place());
                const auto [otherFrom, otherTo] = across(other.Place());
                // Applies to neighbours that lay before this view and now overlap it crosswise. It
                // keeps the old gap, at most the usual space. When a neighbour grows from 100 to
                // 130 and the gap was 15 with a space of 10, the view has to begin at 140.
                if (gap > -same && from < otherTo && otherFrom < to)
                    least = std::max(least, along(other.Place()).second + std::min(gap, air));
            }
            return least - now;
        };
        bool hasMoved = true;
        // One view that moves may push the next, hence the repetition. The limit on rounds ends it
        // where fixed views or views in line keep demanding more.
        for (size_t round = 0; hasMoved && round < 2 * views.size(); ++round) {
            hasMoved = false;
            for (const View_s& view : views) {
                const double by = view.stays && !isFixed(view.record) && before.contains(view.id) ? missing(view) : 0;
                if (by < same) continue;
                // Taken before the loop, as the view itself is among those moved there. Views of
                // the same part with this coordinate go along, which keeps projections in line.
                const double line = view.record.origin.*axis;
                for (View_s& other : views)
                    if (other.stays && !isFixed(other.record) && other.record.part_id == view.record.part_id &&
                        std::abs(other.record.origin.*axis - line) < same)
                        other.record.origin.*axis += isDown ? -by : by;
                hasMoved = true;
            }
        }
    }
}

// A long list of bars must not run into the title block. Without such a size all stay.
void withRoomForTables(std::vector<std::pair<double, double>>& sizes, drSheet_s sheet, TableSizes_t& known) {
    // Crowded means that a table leaves the paper or touches another. Tables are shrunk by half a
    // unit first, so that those placed edge to edge pass.
    const auto isCrowded = [&](const std::pair<double, double>& size) {
        std::tie(sheet.width, sheet.height) = size;
        std::vector<Rect_s> places;
        for (const PlacedTable_s& table : tablesOn(sheet, &known)) {
            if (table.flags & GR_TABLE_TRANSPARENT) continue;
            const Rect_s place = table.place.Grown(-0.5);
            if (!paperOf(sheet).Holds(place) || std::ranges::any_of(places, [&](const Rect_s& other) { return other.Touches(place); }))
                return true;
            places.push_back(place);
        }
        return false;
    };
    if (sizes.size() > 1 && !std::ranges::all_of(sizes, isCrowded)) std::erase_if(sizes, isCrowded);
}

// The first sheet beyond the handy ones. None: it would be much larger.
std::optional<std::pair<double, double>> nextSheet(const drDrawing_s& d) {
    constexpr double most = 2.5;
    const double handy = d.layout.als_width * d.layout.als_height;
    // Must be larger than the handy limit in both directions and below 2.5 times its area. From
    // 410 by 287 the size 584 by 410 has 2.03 times the area and is taken; 831 by 584, with 4.1
    // times, would not be.
    for (const auto& size : sizesOf(d.layout.layout, d.layout.take))
        if (size.first > d.layout.als_width + 0.5 && size.second > d.layout.als_height + 0.5 && size.first * size.second < most * handy)
            return size;
    return {};
}

// `before`: all views keep their arrangement, and only new ones look for places. False: there is no room for that, or on the sheet as it
// is.
bool arrangeOnSheet(const drDrawing_s& d, bool resize, int only, const Arrangement_s* before) {
    // Works on copies of the views, while the tried sheet size and scales go into the store at
    // once. The origins are written at the end. After a failure the store holds the last trial,
    // which the caller has to undo if it wants the old state.
    DrawingDb_c& db = *state().current;
    drSheet_s sheet = sheetOf(db);
    sheet.layout = d.layout.layout == " " ? "" : d.layout.layout;
    Margins_s margins = marginsOf(sheet);
    std::vector<View_s> views;
    double height = 0;  // of the sheet for which they stand so
    // Reads the views again from the store. This is needed after each change of scale, because
    // their content has another size then and the copies carry origins from the last trial.
    // `height` goes back to the old sheet along with them.
    const auto collect = [&] {
        views.clear();
        height = before ? before->sheet.height : 0;
        for (const int id : all().GetViews()) {
            const drView_s* view = db.ViewById(id);
            if (!view || !standsOnSheet(*view)) continue;
            // There are three modes: with an arrangement from before, its views stay; with `only`,
            // all others stay; otherwise those that the user has fixed.
            const bool stays = before ? before->places.contains(id) : only ? id != only : isFixed(*view);
            views.push_back({id, *view, contentOf(*view), stays});
        }
        if (before) makeRoomBetween(views, *before, margins);
    };
    collect();

    std::vector<std::pair<double, double>> sizes{{sheet.width, sheet.height}};
    if (resize)
        sizes = d.layout.size_searching_mode == 1 ? std::vector{std::pair(d.layout.width, d.layout.height)}
                                                  : sizesOf(sheet.layout, d.layout.take);
    if (before && resize && d.layout.size_searching_mode != 1) {  // it only gets larger
        std::erase_if(sizes, [&sheet](const auto& size) { return size.first < sheet.width - 0.5 || size.second < sheet.height - 0.5; });
    }
    const auto isOnLargest = [&](const View_s& view) {
        return std::ranges::any_of(sizes, [&](const auto& size) { return Rect_s{0, 0, size.first, size.second}.Holds(view.Place()); });
    };

    // New views keep off the texts that the user has set beside the others. A frame around these is no text.
    std::vector<Rect_s> notes = before || only ? placesOfNotes() : std::vector<Rect_s>();
    std::erase_if(notes, [&](const Rect_s& note) {
        return std::ranges::any_of(views, [&note](const View_s& view) { return view.stays && view.Place().Touches(note); });
    });
    // The notes were measured on a sheet of this height. Trials on higher sheets raise them by the
    // difference.
    const double heightWithNotes = sheet.height;

    bool inGroups = true, inLine = true;
    TableSizes_t tableSizes;
    if (resize) withRoomForTables(sizes, sheet, tableSizes);
    // Trials come back to the same sizes at each scale, so margins and table sizes are each found
    // once.
    std::map<std::pair<double, double>, Margins_s> known;
    const auto fits = [&] {
        // The size is stored before the trial, so after a success the sheet has its final size
        // without a further step.
        db.store.Update(sheet);
        const auto [own, isNew] = known.try_emplace({sheet.width, sheet.height});
        if (isNew) own->second = marginsOf(sheet);
        margins = own->second;
        if (before && std::ranges::none_of(views, [](const View_s& view) { return isFixed(view.record); })) {
            // Origins count from the lower edge, so on a sheet that grows from 287 to 410 the
            // views go up by 123. The exchange remembers the height of this trial, and the next
            // one adds only the difference to it.
            const double by = sheet.height - std::exchange(height, sheet.height);  // they keep their distance from the upper edge
            for (View_s& view : views)
                if (view.stays) view.record.origin.y += by;
        }
        std::vector<Rect_s> tables, around;
        for (const PlacedTable_s& table : tablesOn(sheet, &tableSizes))
            if (!(table.flags & GR_TABLE_TRANSPARENT)) {
                tables.push_back(table.place);
                around.push_back(table.place.Grown(margins.spaceX / 2));
            }
        const double higher = sheet.height - heightWithNotes;
        for (const Rect_s& note : notes)
            around.push_back(Rect_s{note.x0, note.y0 + higher, note.x1, note.y1 + higher}.Grown(margins.spaceX / 2));
        // A view that stays but lies off this sheet rules the size out, provided that one of the
        // offered sizes would hold it. If none would, it can't decide between them and is ignored.
        const auto isLeftOut = [&](const View_s& view) { return view.stays && !paperOf(sheet).Holds(view.Place()) && isOnLargest(view); };
        Places_t kept;
        for (const View_s& view : views)
            if (before && view.stays) kept[view.id] = view.Place();
        const auto isCovered = [&tables](const auto& view) {
            return std::ranges::any_of(tables, [&view](const Rect_s& table) { return table.Touches(view.second); });
        };
        // Checked before new views look for places, since views that stay are not moved any more.
        // Tables matter here only if the views were clear of them before.
        if (before && (!areAsFree(kept, sheet, *before, margins) || (before->areClear && std::ranges::any_of(kept, isCovered))))
            return false;
        if (!before && std::ranges::any_of(views, isLeftOut)) return false;
        const auto arrangeWith = [&](double air) { return arrange(views, sheet, around, margins, d.layout, inGroups, inLine, air); };
        // The space around views that stay is given up before the size is. Without such views a
        // second run would give the same result and is skipped.
        return arrangeWith(margins.spaceX / 2) || (std::ranges::any_of(views, &View_s::stays) && arrangeWith(0));
    };

    std::vector<double> scales = resize && d.layout.autoscale ? scalesIn(d.layout.view_scales) : std::vector<double>();
    std::ranges::sort(scales);
    const Scales_c own(views, d);
    const double first = own.Main();
    // The present scale leads and smaller ones follow in order. With 20 now and a list of 10, 20,
    // 50, 100 the trials are 20, 50 and 100, so this search doesn't enlarge the views.
    std::erase_if(scales, [first](double scale) { return scale <= first; });
    scales.insert(scales.begin(), first);
    bool keepsLarge = true;
    double current = first;
    const auto scaledTo = [&](drView_s record, double scale) {
        const auto step = size_t(std::ranges::find(scales, scale) - scales.begin());
        const bool isThereToBeLarge = record.view_type == GR_V_BOLT || keepsItsScale(record);
        if (!isThereToBeLarge) record.scale = own.At(record, scale, step, keepsLarge);
        return record;
    };
    const auto scaleTo = [&](double scale) {
        current = scale;
        for (const View_s& view : views) {
            const drView_s was = *db.ViewById(view.id), record = scaledTo(was, scale);
            if (record.scale == was.scale) continue;
            const std::set<int> marks = freeMarks(record);
            // Each view is stored with its new scale before its annotations follow. Then all
            // copies are collected anew, as their contents have changed.
            db.store.Update(record);
            followScale(was, record, marks);
        }
        collect();
    };
    // A smaller scale comes before a sheet beyond the limit, and that before the smallest scale.
    const auto isHandy = [&](const std::pair<double, double>& size) {
        return size.first <= d.layout.als_width + 0.5 && size.second <= d.layout.als_height + 0.5;
    };
    // Without its marks, which only take more room: in the plan of a plant thousands of them would be placed for nothing.
    const auto isBeyond = [&](double scale, const std::vector<std::pair<double, double>>& sizes) {
        return std::ranges::any_of(views, [&](const View_s& view) {
            if (view.stays) return false;
            const drBox_s box = ViewMap_c(scaledTo(*db.ViewById(view.id), scale)).PaperBox();
            return std::ranges::none_of(sizes, [&](const std::pair<double, double>& size) {
                return box.max.x - box.min.x <= size.first && box.max.y - box.min.y <= size.second;
            });
        });
    };
    const auto isCrowdedAt = [&](double scale) {  // by its marks
        return std::ranges::any_of(
            views, [&](const View_s& view) { return isCrowded(scaledTo(*db.ViewById(view.id), scale), marksIn(view.id).size()); });
    };
    if (d.kind == KIND_GENERAL && !before && !isScaleChosen(d)) {  // the plan of a plant takes a larger sheet, where it can be read
        const auto isReadable = [&](double scale) { return !isCrowdedAt(scale) && !isBeyond(scale, sizes); };
        // Crowded scales are dropped only when some scale is both uncrowded and within the sizes.
        // So the list can't become empty here.
        if (std::ranges::any_of(scales, isReadable)) std::erase_if(scales, isCrowdedAt);
    }
    std::vector<double> ofOverviews;  // the last resort
    // Scales from 1000 up are taken out of the first search and come back further down if nothing
    // else has worked.
    std::ranges::copy_if(scales, std::back_inserter(ofOverviews), [first](double scale) { return scale >= 1000 && scale > first; });
    std::erase_if(scales, [&](double scale) { return std::ranges::count(ofOverviews, scale) != 0; });
    const auto fitsOn = [&](const std::pair<double, double>& size) {
        std::tie(sheet.width, sheet.height) = size;
        return fits();
    };
    const auto fitsAt = [&](std::span<const double> these, const std::vector<std::pair<double, double>>& sizes) {
        for (const double scale : these) {
            // The present scale needs no new marks, so it is tried at once. The last one is tried
            // in spite of the quick test. All sizes are tried at one scale before the next, so a
            // larger scale counts for more than a smaller sheet.
            if (scale != current && scale != scales.back() && isBeyond(scale, sizes)) continue;
            if (scale != current) scaleTo(scale);
            if (std::ranges::any_of(sizes, fitsOn)) return true;
        }
        return false;
    };
    std::vector<std::pair<double, double>> next;
    if (const auto size = nextSheet(d); size && d.kind == KIND_GENERAL && !before && std::ranges::count(sizes, *size)) next = {*size};
    const auto isBeyondAll = [&](double scale) { return isBeyond(scale, sizes); };
    const auto search = [&](std::vector<std::pair<double, double>> sizes) {
        // Saves all trials when even the bare boxes are too large at each scale. With a single
        // scale the trial runs all the same.
        if (scales.size() > 1 && std::ranges::all_of(scales, isBeyondAll)) return false;
        if (isScaleChosen(d)) return fitsAt(scales, sizes);
        std::vector<std::pair<double, double>> handy;
        std::ranges::copy_if(sizes, std::back_inserter(handy), isHandy);
        for (const bool onlyHandy : {true, false}) {
            // With one scale there is nothing to trade against the size, so the pass for handy
            // sheets is skipped.
            if (onlyHandy && (scales.size() == 1 || std::ranges::none_of(sizes, isHandy))) continue;
            if (!onlyHandy && scales.size() > 1) {  // no larger sheet than it takes: a slab at 1:30 on A2 rather than at 1:15 on A0
                if (scales.back() != current) scaleTo(scales.back());
                // Finds the smallest sheet that takes the smallest scale and keeps to it. The
                // scales are then tried from the largest down on that sheet alone. If no sheet
                // takes it, all sizes remain.
                const auto least = std::ranges::find_if(sizes, fitsOn);
                if (least != sizes.end()) sizes = std::vector{*least};
            }
            if (!onlyHandy) return fitsAt(scales, sizes);
            constexpr double usual = 100;  // for building by a plan: the next size of sheet comes before a smaller scale
            auto smaller = std::ranges::upper_bound(scales, usual);
            const auto fitsAtOneOf = [&](std::span<const double> these) {
                return fitsAt(these, handy) || (!next.empty() && fitsAt(these, next));
            };
            // With scales of 20, 50, 100 and 200, the first three are tried on handy sheets and
            // then on the next size. After that 200 is tried on handy sheets and again on the next
            // size. Without a next size this is simply the order of the scales.
            if (fitsAtOneOf({scales.begin(), smaller})) return true;
            for (; smaller != scales.end(); ++smaller)
                if (fitsAtOneOf({smaller, 1})) return true;
        }
        return false;
    };
    bool done = search(sizes);
    // Where marks lie over lines and figures, a plan gets a larger scale if the next size of sheet holds it and they find more room there.
    const auto coveringMarks = [&] {
        size_t count = 0;
        for (const View_s& view : views) count += marksThatCover(*db.ViewById(view.id));
        return count;
    };
    const auto giveMarksRoom = [&] {
        constexpr size_t few = 2;
        constexpr double nextSize = 2.2;
        const double scale = current;
        const std::pair<double, double> chosen{sheet.width, sheet.height};
        const auto isNear = [&](const auto& size) { return size.first * size.second < nextSize * chosen.first * chosen.second; };
        // Zero when the drawing has its largest scale already, as there is nothing to try then.
        const size_t covering = scale > scales.front() ? coveringMarks() : 0;
        if (covering <= few) return;
        std::pair<std::pair<double, double>, double> largest;  // scale that fits on this size
        for (const double larger : scales) {
            if (larger >= scale) break;
            std::vector<std::pair<double, double>> near;
            std::ranges::copy_if(sizes, std::back_inserter(near), isNear);
            if (isBeyond(larger, near)) continue;
            scaleTo(larger);
            if (std::ranges::none_of(near, fitsOn)) continue;
            const std::pair<double, double> own{sheet.width, sheet.height};
            // Remembers the largest scale that fitted on this size of sheet. Scales ascend here,
            // so the first one found for a size is the largest for it.
            if (own != largest.first) largest = {own, larger};
            // Worth it only if at least a third of the covering marks come free: of 9, at most 6
            // may remain. If a larger scale had fitted on the same sheet, the drawing goes back to
            // that one.
            if (3 * coveringMarks() > 2 * covering) continue;
            if (largest.second == larger) return;
            scaleTo(largest.second);  // the sheet has room for it, and its figures can be read
            fitsOn(own);
            return;
        }
        // If no trial changed the scale, the store is still as it was. Otherwise the old scale and
        // the old sheet both have to be restored, as each trial has overwritten them.
        if (current == scale) return;
        scaleTo(scale);
        fitsOn(chosen);
    };
    if (done && resize && !before && d.kind == KIND_GENERAL && !isScaleChosen(d) && d.layout.autoscale) giveMarksRoom();
    if (!done && scales.size() > 1 && own.HasLarge()) {
        keepsLarge = false;
        // No view has scale 0, so this forces the next search to apply even its first scale. The
        // scales of the views depend on `keepsLarge`, which has just changed.
        current = 0;
        done = search(sizes);
    }
    if (!done && !ofOverviews.empty()) {
        std::ranges::copy(ofOverviews, std::back_inserter(scales));
        current = 0;
        done = search(sizes);
    }
    if (!done && std::ranges::any_of(views, [](const View_s& view) { return view.record.father_drawing != 0; })) {
        // The views of each source drawing no longer need to stay together; the first front view
        // still gathers its own around it.
        inGroups = false;
        done = search(sizes);
    }
    if (!done && !before && !only && resize) {  // each is far longer than high, and the row too long for any sheet
        inLine = false;
        current = 0;
        done = search(sizes);
    }
    if (!done && !before && !only && resize && d.layout.autoscale && !isScaleChosen(d)) {  // smaller than wanted, but on the sheet
        std::vector<double> smaller = smallerScales();
        // Only scales beyond those tried are added, which keeps the list ascending. Each attempt,
        // with the side views in the row and then without, runs through these alone.
        std::erase_if(smaller, [&scales](double scale) { return scale <= scales.back(); });
        std::ranges::copy(smaller, std::back_inserter(scales));
        current = 0;
        for (const bool isRow : {true, false})
            if (inLine = isRow; !done) done = fitsAt(smaller, sizes);
    }
    // Returns before any origin is written. The sheet size and scales of the trials are in the
    // store, and the caller's save point takes them back.
    if (!done && before) return false;
    if (!done && !only) {  // one beside the other, beyond the border
        double x = margins.x;
        if (!resize) {  // all keep their places, and those that have none yet wait beside the sheet
            // The failed trials have moved the copies, so the stored origins are fetched again. An
            // origin of exactly zero marks a view that has no place yet; those line up to the
            // right of the sheet and of everything that stands beyond it.
            collect();
            x = sheet.width;
            for (View_s& view : views)
                if (!(view.record.origin == Vector_c())) {
                    view.stays = true;
                    x = std::max(x, view.Place().x1);
                }
            x += margins.spaceX;
        }
        for (View_s& view : views) {
            if (view.stays) continue;
            view.record.origin = {x - view.content.x0, margins.y - view.content.y0, 0};
            x += view.content.Width() + margins.spaceX;
        }
    }
    for (const View_s& view : views) {
        const drView_s* stored = db.ViewById(view.id);
        if (!stored || stored->origin == view.record.origin) continue;
        // The mark for a place set by hand survives when an arrangement is kept, since the user's
        // order still holds. After a free arrangement it is cleared.
        const uint32_t byHand = before ? stored->placement & DR_VIEW_PLACED_BY_HAND : 0;
        grclaView_c handle;
        handle.Fields().Assign(view.record);
        handle.Modify();
        drView_s placed = *db.ViewById(view.id);
        placed.placement = (placed.placement & ~DR_VIEW_PLACED_BY_HAND) | byHand;
        db.store.Update(placed);
    }
    postChange(sheet.id);  // its frame and tables
    return done;
}

}  // namespace

std::optional<double> LargerScaleWithSheet(double wanted) {
    const drDrawing_s d = state().current->Properties();
    std::vector<View_s> views;
    for (const int id : all().GetViews())
        if (const drView_s view = *state().current->ViewById(id); standsOnSheet(view)) views.push_back({id, view, contentOf(view)});
    if (views.empty()) return {};
    const double current = views.front().record.scale;
    std::vector<double> scales = smallerScales();
    std::ranges::copy(scalesIn(d.layout.view_scales), std::back_inserter(scales));
    scales.push_back(wanted);
    // Leaves scales from the wanted one up to just below that of the first view. They are tried in
    // ascending order, so the answer is the one nearest to the wish. Nothing is written to the
    // store.
    std::erase_if(scales, [&](double scale) { return scale < wanted || scale >= current; });
    std::ranges::sort(scales);
    TableSizes_t tableSizes;
    const auto isRoomy = [&](const std::pair<double, double>& size, double scale) {
        drSheet_s sheet = sheetOf(*state().current);
        std::tie(sheet.width, sheet.height) = size;
        const Margins_s margins = marginsOf(sheet);
        std::vector<Rect_s> tables;
        for (const PlacedTable_s& table : tablesOn(sheet, &tableSizes))
            if (!(table.flags & GR_TABLE_TRANSPARENT)) tables.push_back(table.place.Grown(margins.spaceX / 2));
        std::vector<View_s> larger = views;
        for (View_s& view : larger) {  // what stands around the parts stays as large as it is
            const drBox_s box = ViewMap_c(view.record).PaperBox();
            // Only the box of the parts grows, and what stands out around it keeps its width. From
            // scale 50 to 25 the factor is 1: a box to 100 with content to 120 becomes a content
            // to 220, which is 200 plus the same 20.
            const double more = view.record.scale / scale - 1;
            view.content = {view.content.x0 + box.min.x * more, view.content.y0 + box.min.y * more, view.content.x1 + box.max.x * more,
                            view.content.y1 + box.max.y * more};
        }
        return arrange(larger, sheet, tables, margins, d.layout, true, true, margins.spaceX / 2);
    };
    const std::vector<std::pair<double, double>> sizes = sizesOf(d.layout.layout, d.layout.take);
    for (const double scale : scales)
        if (std::ranges::any_of(sizes, [&](const auto& size) { return isRoomy(size, scale); })) return scale;
    return {};
}

void arrangeViews(const drDrawing_s& d, bool resize, int only) { arrangeOnSheet(d, resize, only, nullptr); }
bool rearrangeViews(const drDrawing_s& d, int only) {
    // Looks for another sheet at the present scales and takes everything back if there is none. A
    // drawing of a definite size keeps its sheet.
    const auto arrangeOnOtherSheet = [&] {
        if (d.layout.size_searching_mode == 1) return false;
        drDrawing_s asScaled = d;  // the user may just have chosen the scale
        asScaled.layout.autoscale = 0;
        model::store::SavePoint_c start(state().current->store.Journal());
        const bool hasRoom = arrangeOnSheet(asScaled, true, only, nullptr);
        if (hasRoom) start.Keep();
        return hasRoom;
    };
    // For the whole drawing another sheet is tried first. For a single view the present sheet
    // comes first, so that the others are not disturbed without need.
    return (!only && arrangeOnOtherSheet()) || arrangeOnSheet(d, false, only, nullptr) || (only && arrangeOnOtherSheet());
}

void keepInsideFrames() {
    const drSheet_s sheet = sheetOf(*state().current);
    const Rect_s room = roomOn(sheet, marginsOf(sheet)), inside = insideOfFrames(sheet);
    Places_t places = placesOfViews();
    std::erase_if(places, [&sheet](const auto& view) { return !paperOf(sheet).Holds(view.second); });  // they wait beside it
    const auto isOutside = [&inside](const auto& view) { return !inside.Holds(view.second); };
    // This also returns when no view is left, so the first element may be read below.
    if (std::ranges::none_of(places, isOutside)) return;
    const NotesOnSheet_c notes;
    Rect_s whole = places.begin()->second;
    for (const auto& [id, place] : places) whole = whole.With(place);
    // One shift for all, by the amount that stands out on each side. Beginning at 5 where the room
    // begins at 20 gives +15. If the views also stand out by 10 on the right, 5 remains; the test
    // below then finds that it doesn't help, and they are rearranged.
    const Vector_c by{std::max(room.x0 - whole.x0, 0.0) - std::max(whole.x1 - room.x1, 0.0),
                      std::max(room.y0 - whole.y0, 0.0) - std::max(whole.y1 - room.y1, 0.0), 0};
    Places_t moved = places;
    for (auto& [id, place] : moved) place = {place.x0 + by.x, place.y0 + by.y, place.x1 + by.x, place.y1 + by.y};
    const bool canStayTogether = std::ranges::none_of(moved, isOutside) && areClearOfTables(moved);
    for (const auto& [id, place] : canStayTogether ? places : Places_t()) {
        drView_s view = *state().current->ViewById(id);
        view.origin += by;
        state().current->store.Update(view);
    }
    if (!canStayTogether) rearrangeViews(state().current->Properties());
    // The notes are recorded before the views move and follow them after either way of moving.
    notes.Follow();
}

bool isArrangedByHand() {
    return std::ranges::any_of(all().GetViews(), [](int id) { return state().current->ViewById(id)->placement & DR_VIEW_PLACED_BY_HAND; });
}

bool keepArrangement(const drDrawing_s& d, bool resize, const Arrangement_s& before) {
    model::store::SavePoint_c start(state().current->store.Journal());
    // A failed trial may have changed the sheet and the scales, so all of it is undone unless it
    // is kept.
    const bool isKept = arrangeOnSheet(d, resize, 0, &before);
    if (isKept) start.Keep();
    return isKept;
}

namespace {

std::vector<double> scalesOf(const std::vector<int>& views) {
    std::vector<double> found;
    for (const int id : views) found.push_back(state().current->ViewById(id)->scale);
    return found;
}

void finishAnew(const drDrawing_s& d, const std::vector<int>& views) {
    for (const int id : views) forgetContent(id);
    for (const int id : views) finishView(id, d);
}

// True: in the end it has taken a larger sheet than when its scale was chosen, on which a larger one may fit.
bool arrangeByScale(const drDrawing_s& d, const std::vector<int>& views) {
    const auto area = [] { return sheetOf(*state().current).width * sheetOf(*state().current).height; };
    double chosen = 0;
    // A smaller scale changes what the views contain, and with it the room they need. So they are
    // finished anew and arranged again until the scales no longer change. If they held from the
    // start, `chosen` is 0 and the answer is false.
    for (std::vector<double> told = scalesOf(views), now;; told = now) {  // it only ever gets smaller
        arrangeViews(d, true);
        now = scalesOf(views);
        if (now == told) return chosen > 0 && area() > 1.1 * chosen;
        chosen = area();
        finishAnew(d, views);
    }
}

// What is drawn far smaller than wanted, so that lines run through its figures or nobody sees its holes, gets the next size of sheet.
std::optional<drDrawing_s> withNextSheet(const drDrawing_s& d, const std::vector<int>& views, const std::vector<double>& wanted) {
    const std::vector<double> found = scalesOf(views);
    const auto next = nextSheet(d);
    const double smaller = d.kind == KIND_ASSEMBLY ? 1.9 : 2.1;  // those of single parts begin larger
    // The first view stands for all. An assembly wanted at 10 counts as far smaller from just
    // above 19, other drawings from just above 21.
    const bool isFarSmaller = !views.empty() && found.front() > smaller * wanted.front();
    if (!isFarSmaller || !next || d.kind == KIND_GENERAL || d.layout.size_searching_mode == 1) return {};
    constexpr size_t few = 2;
    const bool isTiny = d.kind == KIND_ASSEMBLY && found.front() > 2.5 * wanted.front();  // its holes are dots
    size_t covered = 0;
    for (const int id : views) covered += coveredFigures(*state().current->ViewById(id));
    // A larger sheet has to be earned: by at least three covered figures, or in an assembly by a
    // scale of more than 2.5 times the wanted number.
    if (covered <= few && !isTiny) return {};
    drDrawing_s roomier = d;
    std::tie(roomier.layout.als_width, roomier.layout.als_height) = *next;
    return roomier;
}

}  // namespace

void arrangeNewViews(const drDrawing_s& d, const std::vector<int>& views) {
    const std::vector<double> wanted = scalesOf(views);
    bool hasGrown = arrangeByScale(d, views);
    std::optional<drDrawing_s> roomier = withNextSheet(d, views, wanted);
    const auto arrangeAgain = [&] {
        // The search can only make views smaller, so the wanted scales are restored before each
        // new attempt. Their content is then finished for these scales before it is measured.
        for (size_t i = 0; i < views.size(); ++i) {
            drView_s view = *state().current->ViewById(views[i]);
            view.scale = wanted[i];
            state().current->store.Update(view);
        }
        finishAnew(d, views);
        hasGrown = arrangeByScale(*roomier, views);
    };
    if (roomier) arrangeAgain();
    if (!hasGrown || views.empty()) return;
    const drSheet_s sheet = sheetOf(*state().current);
    roomier = d;
    // The sheet was enlarged after the scale had been settled. Taking its size as the new handy
    // limit lets a larger scale be found on the sheet that is used anyway.
    roomier->layout.als_width = sheet.width;
    roomier->layout.als_height = sheet.height;
    arrangeAgain();
}

void makeRoom(const drDrawing_s& d, const Arrangement_s& before, bool hasNewViews) {
    constexpr double fromEdge = 2;  // else the frame runs through their figures
    const bool mayStay = !haveComeClose(before) && (haveRoom(placesOfViews(), 0, fromEdge) || haveRoomAsBefore(before));
    if (!hasNewViews && mayStay && (!before.areClear || areViewsClearOfTables())) return;
    const bool isEdited = all().GetDrawingStatus(state().current->drawing) & STATUS_EDITED;  // earlier releases don't tell which views
    // Where the user has arranged something, the order is kept on the present sheet, else on a
    // larger one. Only if both fail is everything arranged anew.
    if ((isEdited || isArrangedByHand()) && (keepArrangement(d, false, before) || keepArrangement(d, true, before))) return;
    const std::vector<int> views = all().GetViews();
    const std::vector<double> scales = scalesOf(views);
    std::vector<double> wanted = scales;  // the last sheet may have had no room for these
    // All views that share the scale of the first one go back to the main scale if that is larger.
    // With scales of 50, 50 and 20 and a main scale of 25 this gives 25, 25 and 20.
    if (!views.empty()) std::ranges::replace(wanted, scales.front(), std::min(scales.front(), allowedScale(d, d.views.main_scale)));
    std::optional<drDrawing_s> roomier;
    {
        // The block ends the save point before anything else is written. If a roomier sheet is
        // worth a try, this arrangement is undone first, and the views are brought to the wanted
        // scales from their former state.
        model::store::SavePoint_c start(state().current->store.Journal());
        arrangeViews(d, true);
        if (scalesOf(views) != scales) roomier = withNextSheet(d, views, wanted);
        if (!roomier) start.Keep();
    }
    if (!roomier) return;
    for (size_t i = 0; i < views.size(); ++i) {
        if (wanted[i] == scales[i]) continue;
        const drView_s was = *state().current->ViewById(views[i]);
        drView_s view = was;
        view.scale = wanted[i];
        // The free marks are determined while the view is still stored with its old scale; after
        // the update `followScale` gets them along with both states of the view.
        const std::set<int> marks = freeMarks(was);
        state().current->store.Update(view);
        followScale(was, view, marks);
    }
    arrangeViews(*roomier, true);
}

}  // namespace drawings
