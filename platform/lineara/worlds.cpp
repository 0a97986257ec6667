/*
 * Keeps the worlds, windows, groups and map sets of the kit, and notes which parts of the windows
 * must be painted again. A change goes through NoteArea into the dirty list of each window of its
 * world, where addArea keeps the list short. Later ziv_w_flush takes these lists and hands the
 * visible part of each area to the attached presenters. The objects belong to vectors in the one
 * Kit_s, and create and destroy keep its table of handles in step with them. Calls that name no
 * world work on the current one, which is made when it is needed.
 */
#include "lineara/worlds.h"

#include <cstdlib>

#include "lineara/content.h"
#include "lineara/drawing.h"
#include "lineara/kept.h"
#include "lineara/presenter.h"
#include "lineara/segments.h"
#include "pixela/map.h"

namespace lineara {

namespace {

constexpr size_t mostAreas = 16;  // changed areas kept for a window

// Plain pointers, not owned: a presenter must be detached before it is destroyed.
std::vector<Presenter_i*> presenters;

// The first fill must stay first, since it covers the whole table; entries that no later block
// sets keep its grey.
void startColours(Kit_s::Colour_s (&table)[256]) {
    std::ranges::fill(table, Kit_s::Colour_s{0.6, 0.6, 0.6});
    const Kit_s::Colour_s orange{1, 0.6, 0}, basic[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {0, 1, 1}, {1, 1, 0}, {1, 0, 1}};
    table[0] = {0, 0, 0};
    table[1] = {1, 1, 1};
    std::ranges::copy(basic, table + 2);
    // Marks in model views. 22, 23, 28: connections by their state; 24, 31: points on and off the plane; 26 welds; 27 cuts; 30 the work
    // area
    const Kit_s::Colour_s marks[] = {{1, 1, 1},   {1, 0.2, 0.2}, {0.2, 0.9, 0.2}, {1, 1, 0.4},     {0.4, 0.6, 1},  {0.3, 0.9, 0.9},
                                     {1, 0.5, 1}, {1, 0.9, 0},   {1, 0.6, 0.2},   {0.3, 0.6, 0.4}, {0.9, 0.4, 0.5}};
    // The eleven marks land on 21 to 31, so an entry's index is its place in the list plus 21. One
    // inserted in the middle would shift all that follow.
    std::ranges::copy(marks, table + 21);
    const Kit_s::Colour_s soft[] = {{0.6, 0.6, 0.6}, {0.9, 0.4, 0.5}, {0.6, 0.9, 0.4}, {0.4, 0.8, 0.9}, {0.9, 0.6, 1},
                                    {1, 0.6, 0.2},   {0.4, 0.6, 1},   {0.9, 0.5, 0.2}, {0.9, 1, 0.2}};
    std::ranges::copy(soft, table + 58);
    table[100] = {0.5, 1, 0.5};
    table[103] = {0.8, 0.8, 0.8};
    table[110] = {0.7, 0.7, 0.7};
    table[120] = {0.5, 0.5, 0.5};
    table[121] = {0.75, 0.75, 0.75};
    table[150] = {1, 1, 1};
    std::fill(table + 151, table + 154, Kit_s::Colour_s{0, 0, 0});
    std::ranges::copy(basic, table + 154);
    std::ranges::copy(basic, table + 160);
    std::fill(table + 166, table + 182, orange);  // highlighted 150 to 165
    table[190] = {0.5, 0.5, 0.5};
    std::fill(table + 200, table + 220, orange);  // highlighted 0 to 19
    table[254] = {1, 1, 1};
}

// Adds an area; when there are too many, the two that waste least together become one.
void addArea(std::vector<Box_s>& areas, const Box_s& added) {
    // An area that is covered already adds nothing. Older areas inside the new one go next, so no
    // kept area contains the new one or lies in it.
    for (const Box_s& area : areas)
        if (area.Contains(added)) return;
    std::erase_if(areas, [&](const Box_s& area) { return added.Contains(area); });
    areas.push_back(added);
    if (areas.size() <= mostAreas) return;
    // The new area is the last of 17 and is compared with the 16 before it. Waste is the growth of
    // the older area: one of 10 by 10 that becomes 10 by 12 wastes 20, one that becomes 40 by 40
    // wastes 1500. The one that grows least takes in the new area, which then leaves the end of
    // the list.
    size_t best = 0;
    double least = Box_s::big;
    for (size_t i = 0; i + 1 < areas.size(); ++i) {
        Box_s both = areas[i];
        both.Add(added);
        if (const double waste = both.Width() * both.Height() - areas[i].Width() * areas[i].Height(); waste < least) {
            least = waste;
            best = i;
        }
    }
    areas[best].Add(added);
    areas.pop_back();
}

// Makes an object at the end of its owner's vector and enters its address among the live handles.
// The address stays good when the vector grows, because the vector moves only the unique_ptr and
// not the object.
template <class Handle, class... Arguments>
Handle* create(std::vector<std::unique_ptr<Handle>>& owner, Arguments&&... arguments) {
    owner.push_back(std::make_unique<Handle>(std::forward<Arguments>(arguments)...));
    Kit().handles.insert(owner.back().get());
    return owner.back().get();
}

// Takes the handle out of the table and then frees the object, so the pointer must not be used
// after this call.
template <class Handle>
void destroy(std::vector<std::unique_ptr<Handle>>& owner, Handle* handle) {
    Kit().handles.erase(handle);
    std::erase_if(owner, [handle](const auto& kept) { return kept.get() == handle; });
}

// Ends a segment that is still open in this group before its storage goes. Areas are noted while
// the segments exist, as their boxes are read from them, and the index is cleared before the
// segments are freed. The group itself stays.
void emptyGroup(dxkgroup_s* group, bool note) {
    if (Kit().open && Kit().open->group == group) dxs_endsegment();
    for (const auto& segment : group->segments) {
        if (note) NoteSegment(segment.get());
        Kit().handles.erase(segment.get());
    }
    group->index.Clear();
    group->segments.clear();
}

dxkgroup_s* addGroup(dxkworld_s* world, Point_s origin) {
    dxkgroup_s* group = create(world->groups);
    group->world = world;
    group->origin = origin;
    return group;
}

// Notes a single box around all segments. It asks neither for their visibility nor for that of the
// group, so it can be called before or after a flag changes. A group without segments gives an
// empty box, which NoteArea ignores.
void noteGroup(const dxkgroup_s* group) {
    Box_s box;
    for (const auto& segment : group->segments) box.Add(WorldBox(segment.get()));
    NoteArea(group->world, box);
}

// Notes the group twice: at its old place, which must be painted without it, and at its new one.
// The tests of the scale are written as !(x > 0) so that they refuse NaN as well as zero and
// negative values.
int setGroup(dxkgroup_s* group, Point_s origin, Point_s scale) {
    if (!IsLive(group) || !IsUsable(origin.x) || !IsUsable(origin.y) || !(scale.x > 0) || !(scale.y > 0)) return 1;
    noteGroup(group);
    group->origin = origin;
    group->scale = scale;
    noteGroup(group);
    return 0;
}

// Replaces the list instead of adding to it: the window's whole area makes the smaller entries
// needless.
void repaintAll(dxkworld_s* world) {
    for (dxkwindow_s* window : world->windows) window->dirty = {window->area};
}

}  // namespace

Kit_s::Kit_s() { startColours(colours); }

// Made at the first call, so it can be used while other static objects are still being set up.
Kit_s& Kit() {
    static Kit_s kit;
    return kit;
}

uint64_t NumberOf(const void* handle) { return Kit().handles.NumberOf(handle); }

// Takes world coordinates. Unless overlay is set, graphics of the overlay that overlap the area
// are dropped as well, except inverted ones; pass true to leave the overlay as it is. Each graphic
// there needs at least one look, as the first is read without a test.
void NoteArea(dxkworld_s* world, const Box_s& area, bool overlay) {
    if (area.IsEmpty()) return;
    for (dxkwindow_s* window : world->windows) addArea(window->dirty, area);
    if (!overlay) std::erase_if(world->overlay, [&](const Graphics_s& g) { return !g.looks[0].inverted && g.box.Overlaps(area); });
}

Box_s WorldBox(const dxksegment_s* segment) { return segment->group->ToWorld(segment->Box()); }

// Does nothing for what is hidden. To hide a segment, call this before its flag changes; to show
// one, call it afterwards.
void NoteSegment(const dxksegment_s* segment) {
    if (segment->visible && segment->group->visible) NoteArea(segment->group->world, WorldBox(segment));
}

void Attach(Presenter_i* presenter) { presenters.push_back(presenter); }
void Detach(Presenter_i* presenter) { std::erase(presenters, presenter); }

}  // namespace lineara

using namespace lineara;

Box_s dxkgroup_s::ToWorld(const Box_s& b) const {
    // An empty box goes back unchanged, since moving and scaling its corners could make it look
    // like a real one.
    if (b.IsEmpty()) return b;
    // Two corners are enough: setGroup accepts only positive scales, so the low corner stays the
    // low one.
    const Point_s low = ToWorld(Point_s{b.x0, b.y0}), high = ToWorld(Point_s{b.x1, b.y1});
    return {low.x, low.y, high.x, high.y};
}

Box_s dxkgroup_s::FromWorld(const Box_s& b) const {
    const Point_s low = FromWorld(Point_s{b.x0, b.y0}), high = FromWorld(Point_s{b.x1, b.y1});
    return {low.x, low.y, high.x, high.y};
}

// The mean of both directions: an area of 200 by 100 in a window of 400 by 100 pixels gives (0.5 +
// 1) / 2 = 0.75.
double dxkwindow_s::UnitsPerPixel() const { return (area.Width() / width + area.Height() / height) / 2; }
// In percent of the original width: 250 visible of 1000 gives 25, so the number falls as the view
// is enlarged.
double dxkwindow_s::VisibleRange() const { return 100 * area.Width() / original.Width(); }

// Worlds

dxkworld_s* dxw_createworld(const char* name) {
    // A null or empty name finds nothing, so each such call makes another nameless world.
    if (dxkworld_s* existing = dxw_findworld(name)) return existing;
    dxkworld_s* world = create(Kit().worlds);
    world->name = name ? name : "";
    // This first group lives as long as the world, because dxw_deletesegmentgroup only empties it.
    // So groups.front() exists and there is a group for currentGroup to fall back on.
    world->currentGroup = addGroup(world, {});
    return world;
}

int dxw_deleteworld(dxkworld_s* world) {
    if (!IsLive(world)) return 1;
    // Groups are emptied while the world still exists, as one of them may hold the open segment.
    // Their handles are erased here by hand, because the groups are freed together with the world
    // and do not pass through destroy. No areas are noted.
    for (const auto& group : world->groups) {
        emptyGroup(group.get(), false);
        Kit().handles.erase(group.get());
    }
    // The windows are owned by the kit and outlive the world; ziv_w_flush passes over those with a
    // null world.
    for (dxkwindow_s* window : world->windows) window->world = nullptr;
    if (Kit().current == world) Kit().current = nullptr;
    destroy(Kit().worlds, world);
    return 0;
}

dxkworld_s* dxw_findworld(const char* name) {
    if (!name || !*name) return nullptr;
    for (const auto& world : Kit().worlds)
        if (world->name == name) return world.get();
    return nullptr;
}

// The text belongs to the world and is gone when the world is deleted.
const char* dxw_getworldname(dxkworld_s* world) { return IsLive(world) ? world->name.c_str() : ""; }

int dxw_setworldbackground(dxkworld_s* world, int colour) {
    if (!IsLive(world)) return 1;
    world->background = colour;
    repaintAll(world);
    return 0;
}

int dxw_setcurrentworld(dxkworld_s* world) {
    if (!IsLive(world)) return 1;
    // Done even when the world is the current one already.
    if (Kit().open) dxs_endsegment();
    Kit().current = world;
    return 0;
}

dxkworld_s* dxw_getcurrentworld() {
    // Remembered between calls, so that being without a current world again leads back to the same
    // nameless one. When that has been deleted meanwhile, IsLive fails and a new one is made.
    static dxkworld_s* nameless = nullptr;
    if (!Kit().current) {
        if (!IsLive(nameless)) nameless = dxw_createworld("");
        Kit().current = nameless;
    }
    return Kit().current;
}

int ziv_w_clrworld() {
    dxkworld_s* world = dxw_getcurrentworld();
    world->overlay.clear();
    world->inverted.clear();
    repaintAll(world);
    return 0;
}

int ziv_w_dsegworld() { return dxs_deletesegment_all(1); }

int dxs_deletesegment_all(int erase) {
    // The groups stay, and so do their handles; handles of the segments are dead afterwards.
    for (const auto& group : dxw_getcurrentworld()->groups) emptyGroup(group.get(), erase);
    return 0;
}

int dxw_invalidateworld() {
    dxkworld_s* world = dxw_getcurrentworld();
    // From -big/4 to big/4 the box is big/2 wide, so its size still lies below big. NoteArea is
    // called for the overlay, which loses all that overlaps this box and is not inverted;
    // repaintAll then replaces the huge area by what each window shows.
    constexpr double all = Box_s::big / 4;
    NoteArea(world, {-all, -all, all, all});
    repaintAll(world);
    return 0;
}

int dxw_invalidateworld_area(double x0, double y0, double x1, double y1) {
    NoteArea(dxw_getcurrentworld(), {x0, y0, x1, y1});
    return 0;
}

int dxw_invalidateworld_bounding(dxksegment_s* segment) {
    if (!IsLive(segment)) return 1;
    // Unlike NoteSegment, this notes hidden segments too.
    NoteArea(segment->group->world, WorldBox(segment));
    return 0;
}

int ziv_w_flush() {
    for (size_t i = 0; i < Kit().windows.size(); ++i) {  // presenters may open and close windows
        dxkwindow_s* window = Kit().windows[i].get();
        if (!window->world) continue;
        // The world's reach counts in pixels, so it is turned into world units: 3 pixels at 0.5
        // units each widen an area by 1.5 on every side.
        const double margin = window->world->reach * window->UnitsPerPixel();
        // The list is taken out before a presenter is called. What is noted during painting goes
        // into the fresh list, and this loop does not run over a vector that changes.
        for (const Box_s& noted : std::exchange(window->dirty, {})) {
            const Box_s area = noted.Grown(margin);
            // Tested for each area, before the window is read, because a presenter may have
            // deleted the window while it painted the one before.
            if (!IsLive(window) || !area.Overlaps(window->area)) continue;
            const Area_s seen{std::max(area.x0, window->area.x0), std::max(area.y0, window->area.y0), std::min(area.x1, window->area.x1),
                              std::min(area.y1, window->area.y1)};
            // Goes through a copy, since OnDirty may attach or detach presenters and so change the
            // list itself.
            for (Presenter_i* presenter : std::vector(presenters)) presenter->OnDirty(window, seen);
        }
    }
    return 0;
}

// Windows

dxkwindow_s* dxw_createwindow(dxkworld_s* world, const char* workarea) {
    if (!IsLive(world)) return nullptr;
    dxkwindow_s* window = create(Kit().windows);
    window->world = world;
    window->workarea = workarea ? workarea : "";
    // The world only refers to the window, which belongs to the kit; dxw_deletewindow has to undo
    // both.
    world->windows.push_back(window);
    return window;
}

int dxw_deletewindow(dxkwindow_s* window) {
    if (!IsLive(window)) return 1;
    // The world is null when it was deleted before its window.
    if (window->world) std::erase(window->world->windows, window);
    destroy(Kit().windows, window);
    return 0;
}

int dxw_setwindowsize(dxkwindow_s* window, int width, int height) {
    // At least one pixel each way, because UnitsPerPixel divides by both.
    if (!IsLive(window) || width < 1 || height < 1) return 1;
    window->width = width;
    window->height = height;
    window->dirty = {window->area};
    return 0;
}

int dxw_setwindowarea(dxkwindow_s* window, double x0, double y0, double x1, double y1) {
    // The comparisons are negated so that NaN is refused along with empty and reversed areas.
    if (!IsLive(window) || !(x0 < x1) || !(y0 < y1) || !IsUsable(x0) || !IsUsable(y0) || !IsUsable(x1) || !IsUsable(y1)) return 1;
    window->area = {x0, y0, x1, y1};
    window->dirty = {window->area};
    return 0;
}

int dxw_setwindoworiginal(dxkwindow_s* window, double x0, double y0, double x1, double y1) {
    // The width must be positive, as VisibleRange divides by it. Nothing is repainted: the
    // original changes only what counts as 100 %.
    if (!IsLive(window) || !(x0 < x1) || !(y0 < y1)) return 1;
    window->original = {x0, y0, x1, y1};
    return 0;
}

int dxw_redrawwindow(dxkwindow_s* window) {
    if (!IsLive(window)) return 1;
    // What was noted so far lies within the full redraw or outside the window, so the next flush
    // need not repeat it. Unlike the flush, this also calls the presenters for a window without a
    // world.
    window->dirty.clear();
    const Box_s& a = window->area;
    for (Presenter_i* presenter : std::vector(presenters)) presenter->OnDirty(window, {a.x0, a.y0, a.x1, a.y1});
    return 0;
}

int dxw_enablebuffering() { return 0; }
int dxw_disablebuffering() { return 0; }
int dxw_getsegmentbuffersize() { return dxw_getcurrentworld()->segmentBufferSize; }

int dxw_setsegmentbuffersize(int bytes) {
    dxw_getcurrentworld()->segmentBufferSize = bytes;
    return 0;
}

int dxw_getcolor(int index, double* red, double* green, double* blue) {
    if (index < 0 || index > 255) return 1;
    const auto& c = Kit().colours[index];
    *red = c.red;
    *green = c.green;
    *blue = c.blue;
    return 0;
}

int dxw_definecolor_rgb(int index, double red, double green, double blue) {
    if (index < 0 || index > 255) return 1;
    // A value that is not above 0 becomes 0, which includes NaN; 1.7 becomes 1.
    const auto part = [](double v) { return v > 0 ? std::min(v, 1.0) : 0.0; };
    Kit().colours[index] = {part(red), part(green), part(blue)};
    // The table is shared by all worlds, so any of them may show the changed colour.
    for (const auto& world : Kit().worlds) repaintAll(world.get());
    return 0;
}

int ziv_b_bell() {
    for (Presenter_i* presenter : std::vector(presenters)) presenter->OnBell();
    return 0;
}

// Arrays handed out for this call must therefore come from malloc and not from new.
void ziv_free(void* array) { std::free(array); }

// Maps

pxlmapset_s* dxm_createmapset(const char* name, pxlmap_s* map) {
    if (!map) return nullptr;
    pxlmapset_s* set = create(Kit().mapSets, pxlmapset_s{name ? name : "", map});
    // Set and map refer to each other; dxm_deletemapset takes the set out of the map's list again.
    map->sets.push_back(set);
    return set;
}

int dxm_deletemapset(pxlmapset_s* set) {
    if (!IsLive(set)) return 1;
    // The windows let go first, while the set is still live: dxm_removewindowfrommapset refuses a
    // dead one.
    for (const auto& window : Kit().windows)
        if (window->maps == set) dxm_removewindowfrommapset(set, window.get());
    if (set->map) std::erase(set->map->sets, set);
    destroy(Kit().mapSets, set);
    return 0;
}

int dxm_addwindowtomapset(pxlmapset_s* set, dxkwindow_s* window, double scaleX, double scaleY) {
    if (!IsLive(set) || !IsLive(window) || !(scaleX > 0) || !(scaleY > 0)) return 1;
    // A window has one set at a time, so this replaces an earlier one without an error.
    window->maps = set;
    window->mapScale = {scaleX, scaleY};
    window->dirty = {window->area};
    return 0;
}

int dxm_removewindowfrommapset(pxlmapset_s* set, dxkwindow_s* window) {
    // A set that is not the window's present one is refused, so a late call cannot take away its
    // successor.
    if (!IsLive(set) || !IsLive(window) || window->maps != set) return 1;
    window->maps = nullptr;
    window->dirty = {window->area};
    return 0;
}

// Groups

dxkgroup_s* dxw_createsegmentgroup(double x, double y) {
    return IsUsable(x) && IsUsable(y) ? addGroup(dxw_getcurrentworld(), {x, y}) : nullptr;
}

dxkgroup_s* ziv_w_cregroup(dxkworld_s* world) { return IsLive(world) ? addGroup(world, {}) : nullptr; }
dxkgroup_s* dxw_getcurrentsegmentgroup() { return dxw_getcurrentworld()->currentGroup; }

int dxw_setcurrentsegmentgroup(dxkgroup_s* group) {
    if (!IsLive(group)) return 1;
    // Only a change of world ends an open segment here; within the same world it stays open in its
    // group.
    if (group->world != dxw_getcurrentworld()) dxw_setcurrentworld(group->world);
    group->world->currentGroup = group;
    return 0;
}

int ziv_w_selectgroup(dxkgroup_s* group) { return dxw_setcurrentsegmentgroup(group); }

int dxw_deletesegmentgroup(dxkgroup_s* group, int erase) {
    if (!IsLive(group)) return 1;
    emptyGroup(group, erase);
    dxkworld_s* world = group->world;
    // The first group has been emptied and is kept, which counts as success.
    if (group == world->groups.front().get()) return 0;
    // The current group must move on before this one is freed, or the world would keep a dead
    // pointer.
    if (world->currentGroup == group) world->currentGroup = world->groups.front().get();
    destroy(world->groups, group);
    return 0;
}

int dxw_getsegmentgroup_origin(dxkgroup_s* group, double* x, double* y) {
    if (!IsLive(group)) return 1;
    *x = group->origin.x;
    *y = group->origin.y;
    return 0;
}

// IsLive is asked here already, because the group's scale is read before setGroup can test the
// handle.
int dxw_setsegmentgroup_origin(dxkgroup_s* group, double x, double y) { return IsLive(group) ? setGroup(group, {x, y}, group->scale) : 1; }

int ziv_w_setgrouporigin(dxkgroup_s* group, double x, double y, double scaleX, double scaleY) {
    return setGroup(group, {x, y}, {scaleX, scaleY});
}

int dxw_setsegmentgroupvisibility(dxkgroup_s* group, int visible) {
    if (!IsLive(group)) return 1;
    // Noted for hiding and showing alike, as noteGroup does not look at the flag. Any number but 0
    // means visible, so 2 for a visible group is no change.
    if (group->visible != bool(visible)) noteGroup(group);
    group->visible = visible;
    return 0;
}

int dxw_setsegmentgroupispickable(dxkgroup_s* group, int pickable) {
    if (!IsLive(group)) return 1;
    group->pickable = pickable;
    return 0;
}

int dxw_getsegmentgroupbox(dxkgroup_s* group, double* x0, double* y0, double* x1, double* y1) {
    Box_s box;
    if (IsLive(group))
        for (const auto& segment : group->segments)
            if (segment->visible) box.Add(WorldBox(segment.get()));
    // A dead group leaves the box empty and ends here too, with the four results untouched. Hidden
    // segments do not count, but the visibility of the group itself is not asked.
    if (box.IsEmpty()) return 1;
    *x0 = box.x0;
    *y0 = box.y0;
    *x1 = box.x1;
    *y1 = box.y1;
    return 0;
}

dxkworld_s* ziv_w_inqgroupworld(dxkgroup_s* group) { return IsLive(group) ? group->world : nullptr; }

int dxw_translategrouptoworld(double x, double y, double* worldX, double* worldY) {
    const Point_s p = dxw_getcurrentsegmentgroup()->ToWorld(Point_s{x, y});
    *worldX = p.x;
    *worldY = p.y;
    return 0;
}

int dxw_translateworldtogroup(double x, double y, double* groupX, double* groupY) {
    const Point_s p = dxw_getcurrentsegmentgroup()->FromWorld(Point_s{x, y});
    *groupX = p.x;
    *groupY = p.y;
    return 0;
}
