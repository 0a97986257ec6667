/*
 * Carries out changes to drawing views and to the drawing's own record. Setters touch only the
 * record in memory; Insert and Modify write it and post the events from which the rest of the
 * drawing learns of the change. Modify is the centre: it compares the stored record with the one
 * in memory, gathers what can only be known before the write, writes, and then passes the
 * consequences on to marks, neighbours and other views. Filter and classifier texts lie in the
 * text store, with only their keys in the records.
 */
#include "plana/classes/view.h"

#include <cmath>
#include <tuple>

#include "plana/classes/graphics.h"
#include "plana/commands/helpers.h"
#include "plana/making/cut_views.h"
#include "plana/making/making.h"
#include "plana/making/other_form.h"
#include "plana/making/settings.h"
#include "plana/making/sheet.h"
#include "plana/making/view_size.h"
#include "plana/state.h"
#include "plana/view_bits.h"
#include "plana/view_filters.h"
#include "plana/view_map.h"

using drawings::all;

bool grclaView_c::Insert() {
    // Worlds up to 10 are never given out here: with a highest world of 0 the view gets 11, with
    // 14 it gets 15. A world that is already set is kept.
    if (!Fields().world) Fields().world = std::max(all().GetHighestWorld(), 10) + 1;
    drawings::DrawingDb_c* db = drawings::state().current;
    if (!db || !db->Insert(Fields())) return false;
    all().PostEvent(GR_E_VIEW_INSERTED, 0, GetId(), GetWorld(), GR_O_DRAWING_VIEWS);
    return true;
}

// Counts only marks that go from off to on; turning marks off, or changing ones already on, asks
// for no more room.
static bool hasMoreMarks(const drView_s& before, const drView_s& now) {
    const auto isTurnedOn = [&](auto marks) { return !(before.*marks).value.create && (now.*marks).value.create; };
    return isTurnedOn(&drView_s::part_mark) || isTurnedOn(&drView_s::neighbour_mark) || isTurnedOn(&drView_s::bolt_mark) ||
           isTurnedOn(&drView_s::connection_mark) || isTurnedOn(&drView_s::rebar_mark) || isTurnedOn(&drView_s::neighbour_rebar_mark) ||
           isTurnedOn(&drView_s::surfacing_mark) || isTurnedOn(&drView_s::weld_marks);
}

bool grclaView_c::Modify() {
    drView_s before;
    // The stored record is the only witness of the old state, so it must be read before the write
    // below replaces it.
    if (!all().ReadRecord(GetId(), before)) return false;
    const bool mayNeedRoom = before.part_id && drawings::state().current->Properties().object && hasMoreMarks(before, Fields());
    // Taken before the write, as makeRoom further down needs the arrangement from before the new
    // marks.
    const drawings::Arrangement_s arrangement = mayNeedRoom ? drawings::arrangementOfViews() : drawings::Arrangement_s();
    // A box that changes together with its restriction does not count as sized by the user.
    const bool isSized = !(before.box == Fields().box) && before.restriction == Fields().restriction;
    if (isSized && drawings::followsArea(before))
        Fields().placement |= DR_VIEW_OWN_SIZE;  // as the user has made it, until it shall fit again
    drawings::notePulledSides(before, Fields());
    if (!(before.origin == Fields().origin)) Fields().placement |= DR_VIEW_PLACED_BY_HAND;
    const bool isMirrored = (before.flags ^ Fields().flags) & DR_VIEW_REFLECTED;
    // Stands after the test for a move by hand, so that nothing keepMiddle does to the origin can
    // set that flag. A view that was moved in the same change keeps its new origin.
    if (isMirrored && before.origin == Fields().origin) drawings::keepMiddle(Fields(), before);
    // Gathered under the old scale and handed to followScale after the write; with the scale
    // unchanged nothing is collected.
    const std::set<int> marks = before.scale == Fields().scale ? std::set<int>() : drawings::freeMarks(before);
    const bool wasShortened = !before.cuts_x.empty() || !before.cuts_y.empty();  // as it may no longer be
    const bool hasOtherNeighbours = drawings::wantsOtherNeighbours(before.neighbours, Fields().neighbours);
    const bool hasOtherForm = drawings::showsOtherForm(before, Fields());
    const bool mayGrow =
        hasOtherNeighbours || hasOtherForm || (wasShortened && (before.cut_on != Fields().cut_on || !(before.box == Fields().box)));
    // Asked before the write, while the view still has its old extent. The answer travels with the
    // GR_E_NEIGHBOURS event at the end.
    const bool hadRoom = mayGrow && drawings::viewsHaveRoom(GetId());
    // On failure no event is posted, but the adjustments made above stay in Fields().
    if (!drObject_c::Modify()) return false;
    if (before.scale != Fields().scale) drawings::followScale(before, Fields(), marks);
    if (isMirrored) drawings::keepAngles(GetWorld());
    // Decides between the two events: a new scale, box, set of flags, cuts or system is a change
    // of content, while anything else, such as a new origin alone, posts only a frame event.
    const bool content = before.scale != Fields().scale || !(before.box == Fields().box) || before.flags != Fields().flags ||
                         before.cuts_x != Fields().cuts_x || before.cuts_y != Fields().cuts_y || !(before.system == Fields().system);
    // Passes the shift, not the new place: from (10, 20) to (15, 20) gives 5 and 0.
    if (!(before.origin == Fields().origin))
        all().ViewMoved(*this, Fields().origin.x - before.origin.x, Fields().origin.y - before.origin.y);
    all().PostEvent(content ? GR_E_VIEW_CONTENT : GR_E_VIEW_FRAME, 0, GetId(), GetWorld(), GR_O_DRAWING_VIEWS);
    if (hasOtherForm) {
        drawings::takeOtherForm(GetId());
        // takeOtherForm works on the stored view by its identifier, so the copy here is read
        // afresh; otherwise the steps below would compare an outdated record and a later Modify
        // would write it back.
        Fields() = *drawings::state().current->ViewById(GetId());
    }
    drawings::passOn(before, Fields());
    drawings::markShownArea(before, Fields());
    if (mayNeedRoom) {
        drawings::makeRoom(drawings::state().current->Properties(), arrangement, false);
        // Making room may move or rescale this view too, so both values are fetched again from the
        // database.
        Fields().origin = drawings::state().current->ViewById(GetId())->origin;
        Fields().scale = drawings::state().current->ViewById(GetId())->scale;
    }
    const auto direction = [](const drView_s& v) { return std::pair(v.placement & DR_VIEW_DIRECTION_MARKS, v.direction_mark_height); };
    if (direction(before) != direction(Fields()))  // the marks are drawn with the views beside it
        for (const int id : all().GetViews()) all().PostEvent(GR_E_VIEW_FRAME, 0, id, all().GetWorldOfView(id), GR_O_DRAWING_VIEWS);
    // What decides which neighbours are found. The box counts only for a view with its own size or
    // without an area: if another view's box changes and its own-size flag stays clear, both sides
    // hold an empty box and compare equal.
    const auto extent = [](const drView_s& v) {
        const bool isWithoutArea = !v.part_id && v.restriction == drBox_s();        // as programs insert them
        const bool isOwn = (v.placement & DR_VIEW_OWN_SIZE) != 0 || isWithoutArea;  // other parts lie in another box
        return std::tuple(v.cut_on, v.cut_skew_parts, v.cut_length, v.cut_min_dist, v.np_extrema_size, isOwn, isOwn ? v.box : drBox_s(),
                          v.turn_x, v.turn_y);
    };
    if (extent(before) != extent(Fields()) || before.filter != Fields().filter || before.neighbour_filter != Fields().neighbour_filter ||
        hasOtherNeighbours || hasOtherForm)
        all().PostEvent(GR_E_NEIGHBOURS, hadRoom, GetId(), GetWorld(), GR_O_DRAWING_VIEWS);
    return true;
}

bool grclaView_c::Delete() {
    // Child views go first, while they can still be found through this view; whether each deletion
    // succeeds does not affect the answer.
    for (const int child : all().GetChildViews(GetId())) all().DeleteObjectById(child);
    return drObject_c::Delete();
}

bool grclaView_c::SetRecord(const drView_s& from) {
    drView_s changed = from;
    // State, identifier and world tell which stored object this is, so they survive the copy. Call
    // Modify afterwards to write the rest.
    changed.state = Fields().state;
    changed.id = Fields().id;
    changed.world = Fields().world;
    Fields() = changed;
    return true;
}

void grclaView_c::Turn(double aboutX, double aboutY) {
    if (Fields().view_type == GR_V_3D) drawings::turnView(Fields(), aboutX, aboutY);
}

bool grclaView_c::SetScale(double scale, int) {
    // The finite test is needed beside the comparison, because NaN <= 0 is false and would pass.
    if (!std::isfinite(scale) || scale <= 0) return false;
    Fields().scale = scale;
    return true;
}

bool grclaView_c::IsContainer() const {
    const int type = Fields().view_type;
    return type == GR_V_CONTAINER || type == GR_V_LINKED_CONTAINER || type == GR_V_COPIED_CONTAINER;
}
bool grclaView_c::IsSectionView() const { return Fields().view_type == GR_V_SECTION || Fields().view_type == GR_V_MIDDLE_SECTION; }
bool grclaView_c::ForbidsSectionViews() const {
    return IsContainer() || IsCurved() || Fields().view_type == GR_V_3D || (Fields().flags & DR_VIEW_UNFOLDED);
}

drBox_s grclaView_c::GetExtendedBox() const {
    // Grows a copy by the same amount on all six sides: with 50, an x range of 0 to 100 becomes
    // -50 to 150. The view's own box stays.
    drBox_s box = Fields().box;
    const double more = Fields().np_extrema_size;
    box.min = {box.min.x - more, box.min.y - more, box.min.z - more};
    box.max = {box.max.x + more, box.max.y + more, box.max.z + more};
    return box;
}

void grclaView_c::RequestUpdate(int code) {
    // Compares whole numbers, not bits: 4, 0x400 and also 3 all end as a content event.
    const int event = code == 1 ? GR_E_VIEW_DIMENSIONING : code == 2 ? GR_E_NEIGHBOURS : GR_E_VIEW_CONTENT;
    all().PostEvent(event, 0, GetId(), GetWorld(), GR_O_DRAWING_VIEWS);
}

// Filters -----------------------------------------------------------------------------------------------------------------------------

namespace drawings {

namespace {
// These two bits share the placement word, so no value of drViewPlacement_e may use them. A clear
// bit means that the view follows, hence a fresh placement of 0 follows both filters.
constexpr uint32_t ownFilter = 0x80000, ownNeighbourFilter = 0x100000;  // in the placement of a view, beside drViewPlacement_e
uint32_t ownBit(bool ofNeighbours) { return ofNeighbours ? ownNeighbourFilter : ownFilter; }
}  // namespace

std::string filterOf(const grclaView_c& view, bool ofNeighbours) {
    return all().GetStoredText(ofNeighbours ? view.Fields().neighbour_filter : view.Fields().filter);
}
void setFilter(grclaView_c& view, bool ofNeighbours, const std::string& rules) {
    int& filter = ofNeighbours ? view.Fields().neighbour_filter : view.Fields().filter;
    // The key must be taken back from StoreText, as the record finds its text only through it.
    filter = all().StoreText(filter, rules);
}
bool followsFilter(const drView_s& view, bool ofNeighbours) { return !(view.placement & ownBit(ofNeighbours)); }
void setFollowsFilter(grclaView_c& view, bool ofNeighbours, bool follows) {
    uint32_t& bits = view.Fields().placement;
    bits = follows ? bits & ~ownBit(ofNeighbours) : bits | ownBit(ofNeighbours);
}

}  // namespace drawings

// The drawing -------------------------------------------------------------------------------------------------------------------------

bool drDrawing_c::SetTitle(int i, const std::string& title) {
    if (i < 0 || i > 2) return false;
    Fields().titles[i] = title;
    return true;
}

std::string drDrawing_c::GetFilterText(bool neighbours) const {
    return all().GetStoredText(neighbours ? Fields().neighbour_filter : Fields().filter);
}
bool drDrawing_c::SetFilterText(bool neighbours, const std::string& ruleTable) {
    int& filter = neighbours ? Fields().neighbour_filter : Fields().filter;
    filter = all().StoreText(filter, ruleTable);
    return true;
}
std::string drDrawing_c::GetClassifierText() const { return all().GetStoredText(Fields().classifier); }
bool drDrawing_c::SetClassifierText(const std::string& text) {
    Fields().classifier = all().StoreText(Fields().classifier, text);
    return true;
}
