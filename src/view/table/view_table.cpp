/*
 * Answers questions about views and changes them, out of three stores: the rows in the model, a
 * cache of the rows that were read, and the map of display entries. Readers take a row from the
 * cache and go to the model when it isn't there; setters read the row from the model, change some
 * fields and write it back whole. Whether a view is open is told by its map entry and not by its
 * row. Code that changes rows by another way has to call applClearViewRecordCache, or readers may
 * go on with old ones.
 */
#include "view/table/view_table.h"

#include <algorithm>
#include <cstdio>
#include <map>
#include <utility>

#include "base/model_library.h"
#include "base/tools/tool_dstring.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "plana/drawings.h"
#include "view/selection/pick_state.h"
#include "view/space/view_state.h"
#include "view/table/looking.h"
#include "view/table/view_map.h"

namespace {

// The rows that were read, by view. Drawing and picking ask for the same ones again and again.
std::map<int, applView_t>& rowCache() {
    static std::map<int, applView_t> cache;
    return cache;
}

int rowOf(int view) {
    const auto entry = applViewMap().find(view);
    // An entry that knows its row saves listing the rows of the model. One with row 0 settles
    // nothing, so the search goes on.
    if (entry != applViewMap().end() && entry->second.row) return entry->second.row;
    for (const applView_t& row : models().ListModelViews())
        if (row.view_number == view) return row.id;
    return 0;
}

const applView_t* readRow(int view) {  // null when there is none; else valid until a row changes
    if (const auto known = rowCache().find(view); known != rowCache().end()) return &known->second;
    const drawings::DatabaseScope database("Model");
    applView_t row;
    // A miss is not remembered: the next question about this view asks the model again, and so
    // finds a row that was written meanwhile.
    if (!database || !models().ReadView(rowOf(view), row)) return nullptr;
    // std::map leaves its elements in place when others are added, so pointers answered earlier
    // for other views survive this.
    return &(rowCache()[view] = row);
}

// Starts from the row in the model, not from the cached one. UpdateView gets the whole row, so an
// outdated copy would put old values back into the fields that the change doesn't touch.
template <class Change>
bool changeRow(int view, Change change) {
    const drawings::DatabaseScope database("Model");
    applView_t row;
    if (!database || !models().ReadView(rowOf(view), row)) return false;
    change(row);
    return models().UpdateView(row);
}

const applViewEntry_t* openEntry(int view) {
    const auto entry = applViewMap().find(view);
    return view > 0 && entry != applViewMap().end() && entry->second.open ? &entry->second : nullptr;
}

std::vector<std::pair<const dxkgroup_s*, int>>& segmentGroups() {  // with the handle of their view in the drawing library
    static std::vector<std::pair<const dxkgroup_s*, int>> groups;
    return groups;
}

int currentView = 0;

}  // namespace

std::map<int, applViewEntry_t>& applViewMap() {
    static auto& map = *new std::map<int, applViewEntry_t>;  // holds what belongs to open views until the very end of the process
    return map;
}

// Rows

int applGetViewRowId(int view) {
    const drawings::DatabaseScope database("Model");
    return database ? rowOf(view) : 0;
}

const applView_t* applFindViewRecord(int view) { return readRow(view); }

bool applGetViewRecord(applView_t& row, int view) {
    const applView_t* found = readRow(view);
    if (found) row = *found;
    return found;
}

int applClearViewRecordCache() {
    // This destroys the cached rows; pointers from applFindViewRecord must not be used afterwards.
    rowCache() = {};
    return wrld_invalidate_view_record_cache();
}

bool applIsViewOpen(int view) { return openEntry(view); }

int applGetViewType(int view) {
    const applView_t* row = readRow(view);
    return row ? row->view_type : -1;
}

std::string applGetViewName(int view) {
    const applView_t* row = readRow(view);
    char name[63] = "";
    if (row) tool_strncpy_safe(name, row->name.c_str(), sizeof name);
    return name;
}

bool applViewNameExists(const std::string& name) {
    const drawings::DatabaseScope database("Model");
    // Goes through the rows in the model, since the cache has just the views that somebody asked
    // for.
    return database && std::ranges::any_of(models().ListModelViews(), [&](const applView_t& row) { return row.name == name; });
}

bool applGetViewFlags(int view, unsigned& flags) {
    const applView_t* row = readRow(view);
    if (!row) return false;
    // Both sets are joined, then four bits each bring another one along. With 0x4 in flags_a and
    // 0x200 in flags_b the answer is 0x108204. No added bit is tested by another of these lines,
    // so their order doesn't matter.
    flags = row->flags_a | row->flags_b;
    if (flags & 0x4) flags |= 0x8000;
    if (flags & 0x200) flags |= 0x100000;
    if (flags & 0x20000) flags |= 0x8;
    if (flags & 0x40000) flags |= 0x400;
    return true;
}

bool applGetViewTransformation(int view, geoTransformation_t& system) {
    const applView_t* row = readRow(view);
    if (row) system = row->view_system;
    return row;
}

bool applGetViewDisplayTransformation(int view, geoTransformation_t& system) {
    const applView_t* row = readRow(view);
    if (row) system = row->display_system;
    return row;
}

bool applGetViewCamera(int view, Vector_c& first, Vector_c& second) {
    const applView_t* row = readRow(view);
    if (row) {
        first = row->box_min;
        second = row->box_max;
    }
    return row;
}

bool applGetViewRange(int view, double& up, double& down) {
    const applView_t* row = readRow(view);
    if (row) {
        up = row->depth_up;
        down = row->depth_down;
    }
    return row;
}

// row.plane holds eleven numbers: two values, then x, y and z of three points, so p[5] to p[7] are
// the second point. applSetViewPlaneData writes the same order; change both together.
applViewPlane_t applCopyViewPlaneData(const applView_t& row) {
    const double* p = row.plane;
    return {row.plane_flag, {p[0], p[1]}, {{p[2], p[3], p[4]}, {p[5], p[6], p[7]}, {p[8], p[9], p[10]}}};
}

bool applGetViewPlaneData(int view, applViewPlane_t& plane) {
    const applView_t* row = readRow(view);
    if (!row) return false;
    plane = applCopyViewPlaneData(*row);
    // The row has global points. They are converted at each reading, because the current system
    // may have changed since the last one.
    std::ranges::transform(plane.points, plane.points, geometry::ToLocal);
    return true;
}

bool applGetViewWindowGeometry(int view, int (&placement)[4]) {
    const applView_t* row = readRow(view);
    // Parsed into a local array, so that placement stays as it was when the text is incomplete or
    // the size too small: "10 20 300 5" fails on its height.
    int p[4];
    if (!row || std::sscanf(row->geometry.c_str(), "%d %d %d %d", p, p + 1, p + 2, p + 3) != 4 || p[2] < 10 || p[3] < 10) return false;
    std::ranges::copy(p, placement);
    return true;
}

bool applSetViewDisplayed(int view, int displayed) {
    return changeRow(view, [&](applView_t& row) { row.visibility = displayed; });
}

bool applSetViewTransformation(int view, const geoTransformation_t& system) {
    return changeRow(view, [&](applView_t& row) { row.view_system = system; });
}

bool applSetViewDisplayTransformation(int view, const geoTransformation_t& system) {
    // Has to be declared before the change and live until it is written, since its destructor
    // commits what was written and turns logging on again.
    const applLookingScope_c looking;
    return changeRow(view, [&](applView_t& row) {
        row.display_system = system;
        // The row may have been found through the map entry, so its own number need not be this
        // view's; it is set along with the system.
        row.view_number = view;
    });
}

bool applSetViewCamera(int view, const Vector_c& first, const Vector_c& second) {
    return changeRow(view, [&](applView_t& row) {
        row.box_min = first;
        row.box_max = second;
    });
}

bool applSetViewRange(int view, double up, double down) {
    return changeRow(view, [&](applView_t& row) {
        row.depth_up = up;
        row.depth_down = down;
    });
}

bool applSetViewPlaneData(int view, const applViewPlane_t& plane, unsigned mode) {
    constexpr unsigned contextBits = 0x80 | 0x10000000;
    return changeRow(view, [&](applView_t& row) {
        row.plane_flag = plane.flag;
        // With flag 0 the row keeps zeros instead of the numbers of an earlier plane.
        std::ranges::fill(row.plane, 0.0);
        if (plane.flag) {
            double* value = std::ranges::copy(plane.values, row.plane).out;
            for (const Vector_c& point : plane.points) {
                const Vector_c global = geometry::ToGlobal(point);
                for (const double coordinate : {global.x, global.y, global.z}) *value++ = coordinate;
            }
        }
        // Replaces two bits and keeps the others of the row; other bits of mode are dropped. Flags
        // 0x81 with mode 0x10000002 become 0x10000001.
        row.flags_e = (row.flags_e & ~contextBits) | (mode & contextBits);
    });
}

// Names and numbers

std::string applGetViewWindowName(int view) {
    if (view < 1) return {};
    // Creates an entry when the view has none. It is not open, so the view still counts as free
    // and isn't listed among the open ones.
    std::string& name = applViewMap()[view].windowName;
    if (name.empty()) name = {'V', 'i', 'e', 'w', '_', static_cast<char>('0' + view / 10 % 10), static_cast<char>('0' + view % 10)};
    return name;
}

namespace {

constexpr int sheet = 10;

// A view ends at the edges of what it shows. Who aims at a corner is often a hair outside, and means the view all the same.
int drawingViewAt(const char* window, double x, double y) {
    drawings::Drawings_i& drawing = *drawings::Drawings_i::Get();
    // The pick tolerance is multiplied by the pixel size of the window, so the reach in drawing
    // units follows the zoom.
    const double reach = selt_get_pick_tolerance() * selt_get_workarea_pixel_size(window);
    int view = drawing.GetViewAtPoint(x, y);
    // Tries the four diagonal neighbours, but only as long as the answer is the sheet itself. The
    // first other answer stands, and a point that is inside a view is never moved.
    for (const auto& [dx, dy] : {std::pair(reach, reach), {-reach, reach}, {reach, -reach}, {-reach, -reach}})
        if (view == sheet) view = drawing.GetViewAtPoint(x + dx, y + dy);
    return view;
}

}  // namespace

int applGetViewNumberFromName(const char* name, double x, double y) {
    std::string_view text = name ? name : "";
    if (text.empty()) return 0;
    if (const size_t at = text.find(" - "); text.starts_with("Zoom ") && at != text.npos)
        text.remove_prefix(at + 3);  // "Zoom 1 - View_01 window_1" shows a part of that window
    // The window's full name is passed on, not the shortened text, so that a zoom window is
    // measured by its own pixel size. When no view is found at the point, the name is read below.
    if (text == drawings::Drawings_i::Get()->GetDrawingWindowName())
        if (const int view = drawingViewAt(name, x, y)) return view;
    // Answers -1 past the end and for anything but a digit, so "View_7" gives 0 while "View_07
    // window_1" gives 7.
    const auto digit = [&](size_t at) { return at < text.size() && text[at] >= '0' && text[at] <= '9' ? text[at] - '0' : -1; };
    return text.starts_with("View_") && digit(5) >= 0 && digit(6) >= 0 ? 10 * digit(5) + digit(6) : 0;
}

// Takes the lowest number whose view isn't open. A closed view that still has an entry or a row
// doesn't hold its number. An empty range gives -1.
int applFindFreeViewNumber(int lowest, int highest) {
    for (int view = lowest; view <= highest; ++view)
        if (!openEntry(view)) return view;
    return -1;
}

// Turns the -1 for "none free" into 0, the number that stands for no view.
int applGetFreeModelViewNumber() { return std::max(applFindFreeViewNumber(1, 9), 0); }

std::vector<int> applGetOpenViewIds() {
    std::vector<int> views;
    // The map is sorted by view number, which makes the answer ascending.
    for (const auto& [view, entry] : applViewMap())
        if (entry.open) views.push_back(view);
    return views;
}

int applGetCurrentView() { return currentView; }
void applSetCurrentViewNumber(int view) { currentView = view; }

// What the libraries keep

bool applGetViewDrawingData(int view, int& data) {
    const applViewEntry_t* entry = openEntry(view);
    if (entry) data = entry->drawingData;
    return entry;
}

bool applSetViewDrawingData(int view, int data) {
    // Tested first, because the subscript below would otherwise create an entry for an unknown
    // view.
    if (!openEntry(view)) return false;
    applViewMap()[view].drawingData = data;
    return true;
}

int applGetViewModelContext(int view) {
    const applViewEntry_t* entry = openEntry(view);
    return entry ? entry->modelContext : 0;
}

// Copies bare pointers out of the map entries. They don't keep a group alive, and a view opened
// later is missing until this runs again.
void applRebuildSegmentGroupCache() {
    segmentGroups().clear();
    for (const auto& [view, entry] : applViewMap())
        if (view >= 9 && entry.open) segmentGroups().emplace_back(entry.segmentGroup.Get(), entry.drawingView);
}

int applGetDrawingViewForSegmentGroup(const dxkgroup_s* group) {
    // Compares addresses, not contents: the group has to be the very one that the entry held at
    // the last rebuild.
    const auto found = std::ranges::find(segmentGroups(), group, &std::pair<const dxkgroup_s*, int>::first);
    if (found != segmentGroups().end()) return found->second;
    logText(1, "segment group not in cache\n");
    return 0;
}

// Switches

applViewSwitches_s& applViewSwitches() {
    static applViewSwitches_s switches;
    return switches;
}

// The three setters hand back the former value, so a caller can switch for a while and then
// restore what it found.
int applSetViewTriggerEnabled(int on) { return std::exchange(applViewSwitches().trigger, on); }
int applSetDeleteViewRowsOnClose(int on) { return std::exchange(applViewSwitches().deleteRows, on); }
int applSetDeleteTemporaryViewsOnClose(int on) { return std::exchange(applViewSwitches().deleteTemporary, on); }
