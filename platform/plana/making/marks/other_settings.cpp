// Marks follow when their view gets other settings.

#include <algorithm>
#include <iterator>
#include <optional>
#include <set>
#include <tuple>

#include "corpa/records/connectors.h"
#include "plana/making/equal_marks.h"
#include "plana/making/making.h"
#include "plana/making/marks/wanted.h"
#include "plana/making/notes.h"
#include "plana/making/settings.h"
#include "plana/state.h"

namespace drawings {

// Compares the settings of each mark before and now, and changes only what differs. Marks that
// need another place are gathered and placed together at the end, when texts and merging are
// settled.
void passOnToMarks(const drView_s& before, const drView_s& now) {
    Store_c& store = state().current->store;
    EqualMarks_c equal;
    std::set<int> toPlace;
    drSelection_t single;
    // Has to be read before anything moves: in the view of an object a mark is free only while it
    // stands where it was noted.
    std::set<int> free = freeMarks(now);
    for (const int id : all().GetObjectIds(GR_O_MARK, now.world)) {
        drMark_s mark;
        const auto* part = all().ReadRecord(id, mark) ? store.Get<drPart_s>(mark.part) : nullptr;
        if (!part) continue;
        drPart_s marked = *part;
        // Such a mark hangs on a part but is about bolts. It takes the settings for bolts, while
        // its content is still made with the part itself.
        const bool ofHoles = mark.kind == 1 && part->kind != GR_K_BOLT;
        if (ofHoles) {
            marked.kind = GR_K_BOLT;
            marked.model = mark.model;
        }
        const drMarkSet_s was = markSetFor(before, marked), set = markSetFor(now, marked);
        if (was == set) continue;
        // A mark that the old settings did not want either is not deleted here; it goes on and
        // takes the new look.
        if (wantsMark(was, marked, now) && !wantsMark(set, marked, now)) {
            all().DeleteObjectById(id);
            continue;
        }
        mark.set.Take(set);
        if ((was.content != set.content || !(fontOf(was) == fontOf(set))) && !isWritten(mark, was, now)) {
            mark.content = contentFor(set, *part, mark.kind, now, ofHoles);
            mark.shown = markText(mark);
        }
        store.Update(mark);
        const bool isElsewhere = was.place.desired_location != set.place.desired_location;
        if (was.use_part_end != set.use_part_end || isElsewhere) tieMark(id);
        // Another desired location moves the mark in any case, another placing only if it is free.
        if (isElsewhere || (was.placing != set.placing && free.contains(id))) toPlace.insert(id);
        all().PostEvent(GR_E_REBUILD, 0, id, now.world, GR_O_MARK);
        const bool isMerged = EqualMarks_c::AreMerged(set, mark.kind);
        // Gathered first and merged after the loop, when all marks have their new settings. A new
        // direction means merging again.
        if (isMerged && (!EqualMarks_c::AreMerged(was, mark.kind) || was.merge_dir != set.merge_dir)) equal.Add(id, set);
        // Marks that were merged and no longer should be are split after the loop, so that the
        // list of marks does not change while it is being read.
        if (!isMerged && EqualMarks_c::AreMerged(was, mark.kind) && !mark.merged.empty()) single.push_back({.id = id, .type = GR_O_MARK});
    }
    toPlace.merge(equal.Merge());
    if (!single.empty()) all().SplitMarks(single);
    const drWeldMarks_s& welds = now.weld_marks.value;
    for (const int id : all().GetObjectIds(GR_O_WELD, now.world)) {
        const auto* weld = model().Get<db_weld_s>(all().GetModelObject(id));
        drWeldMark_s mark;
        if (!weld || !all().ReadRecord(id, mark) || before.weld_marks == now.weld_marks) continue;
        // The larger of both seams decides: with a min_filter of 5, seams of 3 and 6 keep their
        // mark, seams of 3 and 4 lose it.
        if (!welds.create || std::max(weld->seams[0].size, weld->seams[1].size) < welds.min_filter) {
            all().DeleteObjectById(id);
            continue;
        }
        takeLook(mark, welds);
        store.Update(mark);
        if (before.weld_marks.value.placing != welds.placing && free.contains(id)) toPlace.insert(id);
        all().PostEvent(GR_E_REBUILD, 0, id, now.world, GR_O_WELD);
    }
    placeMerged(toPlace);
    // What was placed just now counts as free from here on, so its new position is noted below.
    free.merge(toPlace);

    // What gets marks by these settings is as if it were seen for the first time.
    constexpr auto which = [](const drWeldMarks_s& s) { return std::tie(s.create, s.min_filter, s.Subassembly, s.in_all_views); };
    if (which(before.weld_marks.value) != which(welds)) store.SetMeta(knownWelds(now.id), std::nullopt);
    std::set<int> wanted;
    for (const int object : numbersIn(store.Meta(knownMarks(now.id)))) {
        // An object without a record in this view is described from the model, so that the
        // settings can still be compared for it.
        drPart_s part;
        if (!all().ReadPartRecord(object, now.world, part)) {
            part.model = object;
            part.kind = all().GetModelObjectKind(object);
        }
        const drMarkSet_s was = markSetFor(before, part), set = markSetFor(now, part);
        // Objects that were wanted before stay known, unless in_all_views has just been turned on.
        // Only those that are new by the settings are forgotten and may get marks again.
        const bool isNew = wantsMark(set, part, now) && (!wantsMark(was, part, now) || (set.in_all_views && !was.in_all_views));
        if (isNew) wanted.insert(object);
    }
    forget(Note_e::Marks, wanted);
    // The marks from before are kept to find what markView adds; those are free, too. Noting comes
    // last, because it stores the positions as they are at that moment.
    const std::set<int> known = marksIn(now.id);
    markView(now.id, true);
    std::ranges::set_difference(marksIn(now.id), known, std::inserter(free, free.end()));
    noteOwnPlaces(now.id, free);
}

}  // namespace drawings
