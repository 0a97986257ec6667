/*
 * Leads segments through their life: begin makes one and puts it into the open slot of Kit(),
 * drawing fills its graphics, and end trims them, enters the segment into the index of its group
 * and notes its area. While open, a segment is absent from the index, since its box still changes.
 * A closed segment whose box is to change has to leave the index under its old box first, which
 * reindex and dxs_extendsegment see to.
 */
#include "lineara/segments.h"

#include "lineara/content.h"
#include "lineara/drawing.h"
#include "lineara/worlds.h"

using namespace lineara;

namespace {

// Changes that move or resize a segment take it out of the index and put it back.
template <class Change>
void reindex(dxksegment_s* segment, Change&& change) {
    // The index finds an entry by its box, so removal must come before the change and insertion
    // after it, each with the box of that moment.
    segment->group->index.Remove(segment->Box(), segment);
    change();
    segment->group->index.Insert(segment->Box(), segment);
}

void setHighlight(dxksegment_s* segment, int mode, int width) {
    // Setting the same highlight again ends here and notes no area.
    if (segment->highlight == mode && segment->highlightWidth == width) return;
    segment->highlight = mode;
    segment->highlightWidth = width;
    // Half the width lies on either side of the line, and 1 is spare: width 3 needs a reach of
    // 2.5. The world's reach is raised here but not lowered when the highlight ends.
    segment->group->world->reach = std::max(segment->group->world->reach, width / 2.0 + 1);
    NoteSegment(segment);
}

// A segment grows in memory that goes from one to the next, and then keeps a copy of just its size: allocating as it grows would cost more
// than all the rest.
Graphics_s& room() {
    static Graphics_s graphics;
    return graphics;
}
void makeRoom(Graphics_s& graphics) {
    // The move takes over the buffers of the room, and clear() empties them but keeps their
    // capacity. Box and reach are reset too, or those of the segment before would come along.
    graphics = std::move(room());
    graphics.looks.clear();
    graphics.records.clear();
    graphics.points.clear();
    graphics.texts.clear();
    graphics.box = {};
    graphics.reach = 0;
}
void fit(Graphics_s& graphics) {
    // The grown buffers go back to the room for the next segment, while the copy allocates anew.
    // The room keeps its contents until makeRoom clears them.
    room() = std::move(graphics);
    graphics = Graphics_s(room());
}

template <class Use>
void eachSystemText(dxksegment_s* segment, Use&& use) {
    for (Record_s& record : segment->graphics.records)
        if (record.kind == Kind_e::SystemText) use(record);
}

}  // namespace

dxksegment_s* dxs_beginsegment(int layer, int segmentClass, int pickId) {
    if (Kit().open) return nullptr;
    dxkgroup_s* group = dxw_getcurrentsegmentgroup();
    auto segment = std::make_unique<dxksegment_s>();
    segment->group = group;
    segment->layer = layer;
    segment->segmentClass = segmentClass;
    segment->pickId = pickId;
    segment->order = Kit().created++;
    // The index in the group's list, by which dxs_deletesegment finds the segment without a
    // search.
    segment->place = group->segments.size();
    makeRoom(segment->graphics);
    group->segments.push_back(std::move(segment));
    Kit().open = group->segments.back().get();
    Kit().handles.insert(Kit().open);
    Pen().look.pickId = pickId;
    return Kit().open;
}

dxksegment_s* ziv_s_begsegm(int layer, int segmentClass) { return dxs_beginsegment(layer, segmentClass, 0); }

int dxs_endsegment() {
    // Reading and emptying the slot in one step makes a second call answer 1.
    dxksegment_s* segment = std::exchange(Kit().open, nullptr);
    if (!segment) return 1;
    fit(segment->graphics);
    segment->group->index.Insert(segment->Box(), segment);
    segment->group->world->reach = std::max(segment->group->world->reach, segment->graphics.reach);
    NoteSegment(segment);
    return 0;
}

int ziv_s_endsegm() { return dxs_endsegment(); }

int dxs_extendsegment(dxksegment_s* segment) {
    if (!IsLive(segment) || Kit().open) return 1;
    // Taken out with the box it has now, before new primitives enlarge it; dxs_endsegment inserts
    // it again. The graphics grow in their own memory here, as makeRoom would empty them.
    segment->group->index.Remove(segment->Box(), segment);
    Kit().open = segment;
    Pen().look.pickId = segment->pickId;
    return 0;
}

dxksegment_s* dxw_getcurrentsegment() { return Kit().open; }

int dxs_deletesegment(dxksegment_s* segment, int erase) {
    if (!IsLive(segment)) return 1;
    // Ending first empties the open slot, which would otherwise point to a destroyed segment, and
    // enters the segment into the index, so the removal below works the same for both cases.
    if (Kit().open == segment) dxs_endsegment();
    // Has to come before pop_back, which destroys the segment.
    if (erase) NoteSegment(segment);
    dxkgroup_s* group = segment->group;
    group->index.Remove(segment->Box(), segment);
    Kit().handles.erase(segment);
    const size_t place = segment->place;
    // The last segment takes the freed place, so nothing else shifts: of five, deleting place 1
    // moves the one from place 4 there. The list therefore does not keep the order of creation;
    // that is in `order`.
    std::swap(group->segments[place], group->segments.back());
    group->segments[place]->place = place;
    group->segments.pop_back();
    return 0;
}

int dxs_setsegmentvisibility(dxksegment_s* segment, int visible, int) {
    if (!IsLive(segment)) return 1;
    if (segment->visible == bool(visible)) return 0;
    // Set for the length of the note in both directions, so that NoteSegment meets a visible
    // segment when it is being hidden, too.
    segment->visible = true;
    NoteSegment(segment);
    segment->visible = visible;
    return 0;
}

int ziv_s_setvis(dxksegment_s* segment, int visible) { return dxs_setsegmentvisibility(segment, visible, 0); }

int dxs_setsegmentdetectability(dxksegment_s* segment, int detectable) {
    if (!IsLive(segment)) return 1;
    segment->detectable = detectable;
    return 0;
}

int dxs_setcurrentsegmentpickid(int pickId) {
    if (!Kit().open) return 1;
    Pen().look.pickId = pickId;
    return 0;
}

int dxs_getsegmentpickid(dxksegment_s* segment) { return IsLive(segment) ? segment->pickId : 0; }
int dxs_getsegmentclass(dxksegment_s* segment) { return IsLive(segment) ? segment->segmentClass : 0; }
int dxs_getsegmentlayer(dxksegment_s* segment) { return IsLive(segment) ? segment->layer : 0; }

int dxs_movesegment(dxksegment_s* segment, double dx, double dy) {
    if (!IsLive(segment) || !IsUsable(dx) || !IsUsable(dy)) return 1;
    // The offset is kept in units of the group: a move by 10 at scale 2 adds 5.
    const Point_s scale = segment->group->scale;
    const auto move = [&] { segment->offset = segment->offset + Point_s{dx / scale.x, dy / scale.y}; };
    // An open segment is not in the index; reindex would enter it with a box that the next
    // primitive makes stale.
    if (Kit().open == segment)
        move();
    else
        reindex(segment, move);
    NoteSegment(segment);
    return 0;
}

int ziv_s_inqsegmexteme(dxksegment_s* segment, double* x0, double* y0, double* x1, double* y1) {
    // A segment that is not live gets the empty box and so answers 1 as well.
    const Box_s box = IsLive(segment) ? WorldBox(segment) : Box_s{};
    if (box.IsEmpty()) return 1;
    *x0 = box.x0;
    *y0 = box.y0;
    *x1 = box.x1;
    *y1 = box.y1;
    return 0;
}

int dxs_getsegmentboundingbox(dxksegment_s* segment, double* x0, double* y0, double* x1, double* y1) {
    return ziv_s_inqsegmexteme(segment, x0, y0, x1, y1);
}

int dxs_getsegmentgeometry(dxksegment_s* segment, int, double* x0, double* y0, double* x1, double* y1) {
    return ziv_s_inqsegmexteme(segment, x0, y0, x1, y1);
}

int dxs_setsegmenthilite(dxksegment_s* segment, int on) { return ziv_s_sethpar(segment, on ? 0 : 1, -1, -1, -1, -1, -1, -1, -1); }

int ziv_s_sethpar(dxksegment_s* segment, int mode, int width, int, int, int, int, int, int) {
    if (!IsLive(segment)) return 1;
    setHighlight(segment, mode, width > 0 ? width : 3);
    return 0;
}

int dxs_getrtextcolor(dxksegment_s* segment) {
    int colour = -1;
    if (IsLive(segment))
        eachSystemText(segment, [&](const Record_s& text) {
            // The first text with a colour of 0 or more decides; later ones are passed over.
            if (colour < 0) colour = segment->graphics.looks[text.look].colour;
        });
    return colour;
}

int dxs_setrtextcolor(dxksegment_s* segment, int colour) {
    if (!IsLive(segment)) return 1;
    std::vector<Look_s>& looks = segment->graphics.looks;
    eachSystemText(segment, [&](Record_s& text) {  // its look may be shared with lines
        // Works on a copy, and uses an equal look again if there is one. If not, the search gives
        // the size of the list, say 3 for three looks, which is the index push_back then fills.
        Look_s look = looks[text.look];
        look.colour = colour;
        text.look = uint32_t(std::ranges::find(looks, look) - looks.begin());
        if (text.look == looks.size()) looks.push_back(look);
    });
    NoteSegment(segment);
    return 0;
}
