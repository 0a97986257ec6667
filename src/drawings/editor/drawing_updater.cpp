/*
 * Brings drawings into line with the model or makes them anew. gr_update_drawings_ex works through
 * the selected drawings or a given one: reasonToSkip sorts out those that cannot be done,
 * gr_update_drawing handles the rest one at a time, and the outcome is gathered so that the
 * messages come after the loop. gr_update_drawing goes by the status bits and chooses between
 * making anew, a full update and a mere refresh. Its callers open the scope for notes and look
 * after autosaving. The Begin and End calls around a run and around each drawing have to stay
 * paired.
 */
#include "drawings/editor/drawing_updater.h"

#include <algorithm>
#include <set>
#include <vector>

#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "drawings/editor/drawing_session.h"
#include "drawings/production/drawing_cloning.h"
#include "drawings/production/drawing_creation.h"
#include "drawings/production/drawing_list_dialog.h"
#include "drawings/production/drawing_notes.h"
#include "drawings/production/lines_without_view.h"
#include "fundora/cancel.h"
#include "fundora/log.h"
#include "model/lifecycle/save_model.h"
#include "model/numbering/numbering_check.h"
#include "model/operations/reference_models.h"
#include "plana/drawings.h"
#include "plana/made_anew.h"
#include "plana/marks.h"
#include "plana/records/list_entry.h"
#include "plana/under_tables.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// NOT_SKIPPED has to stay first: its value 0 lets gr_update_drawings_ex test the result of
// reasonToSkip directly as a condition.
enum Skip_e { NOT_SKIPPED, GENERAL_OR_MULTI, FROZEN, NOT_NUMBERED, REFUSED, LOCKED, NOTHING_LEFT };

// True when none of these five bits is set. The batch asks this about a skipped drawing during an
// update, so that one with nothing to bring up to date raises no message.
bool isRight(int drawing) {
    return !(plana().GetDrawingStatus(drawing) &
             (drawings::STATUS_PARTS_CHANGED | drawings::STATUS_QUANTITY_CHANGED | drawings::STATUS_EMPTY |
              drawings::STATUS_LINKED_CHANGED | drawings::STATUS_MARK_CHANGED));
}

// The first reason found wins, so the order decides which message the user gets: a drawing both
// locked and frozen counts as locked. Kind and freeze matter only for making anew, where kind 0 is
// treated like the general ones.
Skip_e reasonToSkip(int drawing, bool recreate) {
    const int kind = plana().GetDrawingKind(drawing);
    if (plana().GetDrawingStatus(drawing) & drawings::STATUS_LOCKED) return LOCKED;
    if (recreate && (!kind || kind == drawings::KIND_GENERAL || kind == drawings::KIND_MULTI)) return GENERAL_OR_MULTI;
    if (recreate && plana().IsDrawingFrozen(drawing)) return FROZEN;
    if (!drawings::HasItsObject(drawing)) return NOTHING_LEFT;
    if (!plana().IsDrawingEditable(plana().GetDatabaseNameOfDrawing(drawing))) return REFUSED;
    return plana().IsNumberingUpToDate(drawing) ? NOT_SKIPPED : NOT_NUMBERED;
}

// A drawing that shows views of others comes after them.
std::vector<int> inOrder(const std::vector<int>& wanted) {
    // Sources go in before the wanted drawings, also those nobody selected, and the set keeps each
    // at its first place. With {7, 9} wanted, where 7 shows a view of 9 and 9 shows none, 9 enters
    // as a source, then 7, and the second 9 is dropped: {9, 7}. Ids of kind 0 fall out.
    std::vector<int> order;
    std::set<int> seen;
    const auto add = [&](int drawing) {
        if (plana().GetDrawingKind(drawing) && seen.insert(drawing).second) order.push_back(drawing);
    };
    for (const int drawing : wanted)
        for (const int source : plana().GetRelatedDrawings(drawing)) add(source);
    for (const int drawing : wanted) add(drawing);
    return order;
}

// Its object has another mark: the drawing takes the name that belongs to it. One that still has this name gives it up if its own mark has
// changed, too: parts may have swapped their marks.
void rename(int drawing) {
    struct Wanted_s {
        int drawing, kind;
        std::string key;
    };
    std::vector<Wanted_s> chain;  // each waits for the name of the next one
    int next = drawing;
    do {
        db_drawing_c_tag entry;
        std::string key;
        // Nothing is renamed if a drawing in the chain keeps its mark, cannot tell its new name,
        // or turns up again without being the first one. Names are handed out only once the whole
        // chain is known.
        if (!(plana().GetDrawingStatus(next) & drawings::STATUS_MARK_CHANGED) || std::ranges::count(chain, next, &Wanted_s::drawing) ||
            !plana().ReadDrawingEntry(next, entry) || !plana().GetDrawingName(entry.kind, entry.object, entry.sheet, key))
            return;
        chain.push_back({next, entry.kind, key});
        next = plana().FindDrawing(key);
    } while (next && next != drawing);
    // The chain has closed: say 7 wants the name of 9, and 9 that of 7. A passing name for 7 frees
    // its old one for 9, after which 7 can take what 9 had. A lone drawing that already bears the
    // right name needs no such step.
    if (next && chain.size() > 1) drawings::FollowMark(drawing, "? " + std::to_string(drawing), chain.front().kind);
    // Backwards, because the last drawing wants a name that is free by now, and each renaming
    // frees the one that the drawing before it waits for.
    for (auto wanted = chain.rbegin(); wanted != chain.rend(); ++wanted) drawings::FollowMark(wanted->drawing, wanted->key, wanted->kind);
}

// A drawing with a clone pattern is cloned again from it, and another one is made from its stored
// creation data. False means that nothing suitable was found or that the making failed.
bool recreateDrawing(int drawing) {
    const int kind = plana().GetDrawingKind(drawing);
    if (kind == drawings::KIND_GENERAL || kind == drawings::KIND_MULTI) return false;  // nobody knows what the user put there
    if (grClonePattern_t pattern; gr_get_clone_pattern(drawing, pattern)) return gr_clone_again(drawing, pattern) != 0;
    drCreationData_s data;
    if (!plana().GetCreationData(drawing, data)) {
        logPrintf(1, "Warning: FILE '%s' LINE %d: Drawing not found in model database\n", "drawing_updater", __LINE__);
        return false;
    }
    // Needs its name: as a local it lives until gr_make_drawing has returned, while an unnamed
    // temporary would end on this line.
    const drawings::MadeAnew_c withItsProperties(drawing);
    return gr_make_drawing(plana().GetDatabaseNameOfDrawing(drawing), data) != 0;
}

void askForNumbering(int drawing, bool recreate) {
    models().MarkForNumbering(0, drawing);
    // The values are captured by copy, since the call may come after this function has returned.
    // It passes the id of the drawing and so does not depend on what is selected by then.
    if (numCheckNumberingBeforeDrawing(1, 0))
        plana().RunAfterNumbering([drawing, recreate] {
            gr_update_drawings_ex(recreate, drawing);
            models().CommitChanges();
        });
}

}  // namespace

int gr_update_drawings(int recreate) { return gr_update_drawings_ex(recreate, 0); }

int gr_update_drawings_ex(int recreate, int drawing) {
    cmdReadReplacedReferenceFiles();
    // An id of 0 stands here only until the selection replaces it. Without a selection the list is
    // cleared, so that 0 is not taken for a drawing.
    std::vector<int> wanted{drawing};
    if (!drawing && !gr_get_selected_drawings(wanted)) wanted.clear();
    if (wanted.empty()) {
        msgShowNumbered(msgSelectDrawingsFirst, msgPromptAndBell);
        return 0;
    }
    // Making anew keeps to the drawings asked for, while an update draws in their sources as well.
    if (!recreate) wanted = inOrder(wanted);

    const grDrawingNotesScope_c notes;
    const grDrawingListHold_c hold;
    cncl_display_cancel_dialog(wanted.size() > 1 ? 1 : 1000, "albl_Press_button_to_cancel_drawing_creation_");
    plana().BeginUpdateRun();
    std::set<Skip_e> skipped;
    bool hasFailed = false, isOpenOneGone = false;
    // 0 when no drawing is open.
    const int open = plana().gr_get_drawing_visibility() ? plana().GetActiveDrawingId() : 0;
    size_t done = 0;
    for (; done < wanted.size() && !cncl_cancel_pressed(); ++done) {
        if (const Skip_e reason = reasonToSkip(wanted[done], recreate)) {
            if (recreate || !isRight(wanted[done])) skipped.insert(reason);
        } else if (!gr_update_drawing(wanted[done], recreate)) {
            // A cancel in the middle of a drawing is no failure. Since done is not advanced, the
            // message counts only the drawings gone through before it.
            if (cncl_cancel_pressed()) break;
            hasFailed = true;
            logPrintf(2, "Drawing %s could not be updated.\n", plana().GetDrawingTitle(wanted[done]).c_str());
        } else if (recreate) {
            isOpenOneGone |= wanted[done] == open;
        }
        gr_autosave_after_drawing();
        cncl_set_progress_pos(1, static_cast<int>((done + 1) * 100 / wanted.size()));
    }
    plana().EndUpdateRun();
    const bool isCancelled = cncl_cancel_pressed();
    cncl_delete_cancel_dialog();
    models().CommitChanges();
    if (isOpenOneGone) gr_open_drawing(open, true);  // else the next save would bring back what the editor still shows

    const bool isOpenOneUnsaved = std::ranges::count(wanted, open) && plana().HasUnsavedChanges();
    if (isCancelled) msgShowTextByMode("cancel", "dr_cre_canceled", std::to_string(done), msgPrompt);
    // The closing message of success needs an update without cancel, failure or skipped drawing.
    // Skipped ones that were right already do not stand in its way, as they never got into the
    // set.
    if (skipped.contains(REFUSED))
        msgShowNumbered(msgDrawingNotChanged, msgPromptAndBell);
    else if (!recreate && !isCancelled && !hasFailed && skipped.empty())
        msgShowByMode("drawing", isOpenOneUnsaved ? "update_end_unsaved" : "update_end", msgPrompt);
    if (hasFailed) msgShowMessageDialog("drawing", "cant_load_for_update");
    if (skipped.contains(NOTHING_LEFT)) msgShowByMode("drawing", "drawings_without_parts_not_updated", msgPrompt);
    if (skipped.contains(LOCKED)) msgShowByMode("drawing", "locked_drawings_not_updated", msgPrompt);
    if (skipped.contains(NOT_NUMBERED)) msgShowByMode("drawing", "drawings_without_numbers_not_updated", msgPrompt);
    if (skipped.contains(GENERAL_OR_MULTI)) msgShowByMode("drawing", "cant_recreate_ga_or_multi_drawings", msgPrompt);
    if (skipped.contains(FROZEN)) msgShowByMode("drawing", "cant_recreate_frozen_drawings", msgPrompt);
    if (!drawing && !recreate && !isCancelled) grTellLinesWithoutView();
    // Skipped drawings and a cancel do not count as failures here.
    return !hasFailed;
}

bool gr_update_single_drawing(int drawing, bool force) {
    const Skip_e reason = reasonToSkip(drawing, false);
    if (reason == LOCKED || !plana().GetDrawingKind(drawing)) return false;
    if (reason == NOT_NUMBERED && !force) askForNumbering(drawing, false);
    // Opened before the update, because gr_update_drawing makes its notes without opening a scope
    // itself. Unlike the batch, this function does not commit the changes.
    const grDrawingNotesScope_c notes;
    const bool isDone = gr_update_drawing(drawing, false);
    gr_autosave_after_drawing();
    return isDone;
}

bool gr_update_drawing(int drawing, bool recreate) {
    plana().FinishPendingEdits();
    // Read once, before the renaming, so that the choice below still goes by what was wrong at the
    // start.
    const unsigned status = plana().GetDrawingStatus(drawing);
    if (status & drawings::STATUS_LOCKED) return false;
    plana().BeginDrawingUpdate(drawing);
    if (status & drawings::STATUS_MARK_CHANGED) rename(drawing);
    bool isDone = true;
    // From the most thorough step to the least: a drawing with changed parts and a changed
    // quantity gets the full update, not just the refresh. With no bit set and no need to make it
    // anew, isDone stays true.
    if (recreate || plana().NeedsRecreation(status, drawing)) {
        isDone = recreateDrawing(drawing);
    } else if (status & (drawings::STATUS_PARTS_CHANGED | drawings::STATUS_LINKED_CHANGED | drawings::STATUS_EMPTY)) {
        int keepRequest = 0;
        isDone = plana().UpdateDrawing(drawing, plana().GetDrawingKind(drawing), keepRequest);
    } else if (status & (drawings::STATUS_QUANTITY_CHANGED | drawings::STATUS_MARK_CHANGED)) {
        isDone = plana().RefreshDrawing(drawing, false);
    }
    if (isDone && !recreate) drawings::MakeRoomForTables(drawing);
    grNotePartsCutOff(drawing);
    grNoteLostByHand(drawing);
    grNoteOtherScale(drawing);
    if (isDone) grNoteBareParts(drawing);
    // No return may slip in between BeginDrawingUpdate and this call, which is why a failure is
    // only kept in isDone.
    plana().EndDrawingUpdate(drawing);
    return isDone;
}

void gr_autosave_after_drawing() {
    optOptions_c& options = optOptions_c::Get();
    const int interval = options.GetInt("QZ_AUTOSAVE_DRAWING_INTERVAL");
    // With an interval of 5, the fourth drawing since the last autosave returns here and the fifth
    // one saves. An interval of 0 or less switches autosaving off.
    if (!options.GetBool("QZ_AUTOSAVE_DRAWING_ENABLED") || interval <= 0 || plana().GetDrawingsSinceAutosave() < interval) return;
    // Reset before saving, so that after a failed save the next attempt waits for a full interval
    // instead of coming with the next drawing.
    plana().ResetAutosaveCount();
    msgShowInPassing(msgSavingAutomatically);
    models().SetAutosave(true);
    if (cmdSaveModelDefault()) msgShowInPassing(msgSavedAutomatically);
    models().SetAutosave(false);
}
