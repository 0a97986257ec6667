/*
 * Creates drawings for the selected objects, or brings the existing ones up to date, and builds
 * multidrawings from them. A command gathers the objects, puts itself off until numbering is done
 * if that is out of date, runs the batch, commits and tells the result. The batch handles equal
 * objects once by their name key and passes each remaining one to CreateDrawingForObject, which
 * decides between leaving, updating and making it; gr_make_drawing then creates and stores the
 * content. Drawings that were updated and not made are collected in a list shared by the file,
 * which the batch clears at its start and the command reads at its end.
 */
#include "drawings/production/drawing_creation.h"

#include <algorithm>
#include <iterator>
#include <set>
#include <string_view>

#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/messages/short_list.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/objects/on_concrete.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "dialogs/object/user_attributes.h"
#include "drawings/editor/drawing_session.h"
#include "drawings/editor/drawing_updater.h"
#include "drawings/output/former_prints.h"
#include "drawings/production/classifier_use.h"
#include "drawings/production/drawing_commands.h"
#include "drawings/production/drawing_list_dialog.h"
#include "drawings/production/drawing_notes.h"
#include "drawings/properties/drawing_attributes.h"
#include "fundora/cancel.h"
#include "fundora/log.h"
#include "model/numbering/numbering_check.h"
#include "model/operations/selected_objects.h"
#include "os/input.h"
#include "plana/drawings.h"
#include "plana/marks.h"
#include "plana/records.h"
#include "plana/scopes.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// --- What is selected

bool isAssembly(int object) { return models().dbGetObjectType(object) == DB_ASSEMBLY; }

// True tells the caller to stop at once, whether or not the command was queued: if the numbering
// check says no, nothing runs later. The command may run after the caller has returned, so its
// lambda must hold copies and not references.
bool waitForNumbering(const Ids_t& objects, std::function<void()> command) {
    if (plana().IsNumberingUpToDate(objects)) return false;
    models().MarkForNumbering(objects);
    if (numCheckNumberingBeforeDrawing(1, 0)) plana().RunAfterNumbering(std::move(command));
    return true;
}

std::string nameOf(int object) {  // of a part, or of the main part of an assembly
    const int part = isAssembly(object) ? models().GetMainPart(object) : object;
    db_part_s record;
    return models().ReadObjectRecord(part, DB_PART, record) ? record.name : std::string();
}

// Cast units are drawn by their marks, or each for itself.
int kindMade(int kind) {
    // The stored texts are looked up under the kind that was asked for, so this has to be applied
    // to the original kind.
    return kind == drawings::KIND_CAST_UNIT_ALONE && !gr_stored_drawing_texts(kind).isForOne ? int(drawings::KIND_CAST_UNIT) : kind;
}

// This repeats how CreateDrawingsForObjects builds the name, with the sheet of the kind as asked
// and the name of the kind as made. If the two differed, the wrong drawing or none would be found.
int drawingMadeOf(int object, int kind) {
    std::string key;
    const bool hasName = plana().GetDrawingName(kindMade(kind), object, gr_stored_drawing_texts(kind).sheet, key);
    return hasName ? plana().FindDrawing(key) : 0;
}

int createAndStore(const std::string& nameKey, const drCreationData_s& data) {
    // Asked before anything is stored, because afterwards the key is found in either case. It
    // keeps the attributes of an existing drawing from being overwritten further down.
    const bool isNew = !plana().FindDrawing(nameKey);
    std::string texts[4];
    // At most four texts are taken; with fewer, the remaining ones stay empty.
    std::copy_n(data.texts.begin(), std::min<size_t>(data.texts.size(), 4), texts);
    const drawings::EventScope batch;
    plana().SetEventMode(GR_O_DRAWING, GR_E_CREATION_SETTINGS, 8);
    // The settings have to be applied before CreateDrawing, which builds the content with them.
    gratApplyToNewDrawing(data.kind, gr_stored_drawing_texts(data.kind).hasObjectSettings);
    const bool isMade = plana().CreateDrawing(nameKey, data.object, data.kind, "", texts);
    if (isMade) {
        grNoteMissingLayout();
        // Post creation comes first, then the content is finished and placed, and the drawing is
        // stored last, so that it is stored with its final content.
        if (plana().NeedsPostCreation(data.kind, nullptr, data.object)) plana().PostCreation(true);
        plana().FinishContent();
        plana().PlaceContent();
        logPrintf(1, "**** Saving drawing ************************\n");
    }
    // A failed creation skips storing and gives 0, the same as a failed store.
    const int drawing = isMade ? plana().StoreDrawing(nameKey, data.object, data.kind, 0, texts, data.sheet) : 0;
    if (!drawing) logPrintf(2, "Failed to store drawing to model.\n");
    if (drawing) grNoteViewsBeyondSheet(drawing);
    if (drawing && isNew) uda_apply_to_new_drawing(drawing);
    return drawing;
}

// CreateDrawingForObject adds to it but doesn't clear it; only CreateDrawingsForObjects starts it
// afresh.
Ids_t updated;  // by the last run, which has met them

void tellNumber(int made) { msgShowInfoText("drawing", "n_drawings_created", std::to_string(made)); }
void tellWhyNone(int kind, bool isAnySelected) {
    const char* const wanted = kind == drawings::KIND_SINGLE_PART ? "select_parts_to_draw"
                               : kind == drawings::KIND_ASSEMBLY  ? "select_assemblies_to_draw"
                                                                  : "select_cast_units_to_draw";
    msgShowInfo("drawing", isAnySelected ? "all_selected_have_drawings" : wanted);
}

// An entry that can't be read is missing from the names in the message, but its drawing is still
// passed to the warning about revisions.
void tellUpdated(int made) {
    std::vector<std::string> names;
    for (const int drawing : updated)
        if (db_drawing_c_tag entry; plana().ReadDrawingEntry(drawing, entry)) names.push_back(entry.key);
    const std::string text = msgGetText("drawing", "drawings_updated") + msgShortList(names);
    made ? msgShowInfoText("drawing", "n_drawings_created", std::to_string(made) + ". " + text) : msgShowInfoRaw(text);
    plotWarnOfSameRevision(updated);
}

}  // namespace

bool gr_is_drawing_wanted(int object, int kind) {  // of one part its own drawing tells all
    if (kind != drawings::KIND_ASSEMBLY || !optOptions_c::Get().GetBool("QZ_DO_NOT_CREATE_ASSEMBLY_DRAWINGS_FOR_LOOSE_PARTS")) return true;
    const auto isPart = [](int id) { return models().dbGetObjectType(id) == DB_PART; };
    // Only parts are counted, so an assembly of one part and two objects of other types counts 1
    // and is not wanted.
    return std::ranges::count_if(models().GetAssemblyService()->GetAssemblyObjectsAll(object), isPart) > 1;
}

Ids_t gr_selected_for_drawings(int kind) {
    Ids_t objects;
    std::set<int> seen;
    // The checks also drop 0, as for an object without an assembly. The set removes repeats while
    // the vector keeps the order of selection: three selected parts of one assembly give that
    // assembly once, at the place of the first.
    const auto add = [&](int object) {
        if (object && plana().CanHaveDrawing(kind, object) && gr_is_drawing_wanted(object, kind) && seen.insert(object).second)
            objects.push_back(object);
    };
    if (kind == drawings::KIND_SINGLE_PART) {
        std::ranges::for_each(mopGetSelectedContent(), add);
        return objects;
    }
    for (const int id : mopGetSelectedForAssemblies()) add(models().GetAssemblyOf(id));
    return objects;
}

// --- One drawing

int gr_make_drawing(const std::string& nameKey, const drCreationData_s& data) {
    // The order matters: the name is set before creation begins, and the tables' scope opens after
    // that and is still open when EndCreation runs. The scopes then close in reverse order on
    // return.
    const grDrawingNotesScope_c notes;
    const drawings::CreationScope scope;
    plana().SetDrawingDatabaseName(nameKey);
    plana().BeginCreation();
    const drawings::TableScope tables;
    const int drawing = createAndStore(nameKey, data);
    plana().EndCreation();
    logPrintf(1, "**** Removing drawing tables ************************\n");
    return drawing;
}

// A result of 0 means that nothing was made and nothing failed: the kind isn't possible here, the
// drawing is locked, or the existing one is up to date or was updated. The kind is used as given,
// so kindMade is the caller's task.
int CreateDrawingForObject(int object, int kind, int sheet, int& drawing) {
    drawing = 0;
    if (!plana().CanCreate(kind) || !plana().CanHaveDrawing(kind, object)) return 0;
    std::string key;
    if (!plana().GetDrawingName(kind, object, sheet, key)) {
        logPrintf(2, "Drawing was NOT created. Name was too long.\n");
        msgShowMessageDialog("drawing", "cant_create_drawing_name_is_too_long");
        return GR_CREATION_FAILED;
    }
    const int known = plana().FindDrawing(key);
    // The key can still be held by a drawing whose object has since got another mark. It must not
    // be overwritten with this object.
    const bool isOfAnother = known && plana().GetDrawingStatus(known) & drawings::STATUS_MARK_CHANGED;  // which has another mark now
    // Without a usable drawing under the key, one may exist that is about to get it, and that one
    // is continued instead of making a second.
    int existing = known && !isOfAnother ? known : drawings::DrawingOnItsWayTo(key, object);
    if (!existing && isOfAnother) {
        // Updating the holder may move it to its own new key and so free this one. The key is then
        // looked up again, because it may lead to a drawing even now.
        gr_update_drawing(known, false);
        existing = plana().FindDrawing(key);
    }
    const unsigned status = existing ? plana().GetDrawingStatus(existing) : 0;
    if (status & drawings::STATUS_EXISTS) {  // "empty" too is one whose own part is gone, though equal ones are left
        // Tested before the update and the creation below, so neither touches a locked drawing.
        if (status & drawings::STATUS_LOCKED) return 0;
        // The update is tried when no recreation is needed. If it fails, or recreation is needed,
        // the drawing is made anew under the same key, unless it was edited or frozen.
        if (!plana().NeedsRecreation(status, existing) && gr_update_drawing(existing, false)) {
            // A drawing that was current already isn't listed, so the message names just those
            // that were out of date.
            if (status & drawings::STATUS_NEEDS_UPDATE) updated.push_back(existing);
            return 0;
        }
        if (status & (drawings::STATUS_EDITED | drawings::STATUS_FROZEN)) {  // somebody's work: better out of date than gone
            logPrintf(2, "Drawing %s could not be updated, and stays as it is.\n", key.c_str());
            return GR_CREATION_FAILED;
        }
    }
    grStoredDrawingTexts_t stored = gr_stored_drawing_texts(kind);
    // stored is a copy, so filling the first text with the object's name doesn't change the
    // settings for the next object.
    if (stored.texts[0].empty()) stored.texts[0] = nameOf(object);
    drawing = gr_make_drawing(key, {kind, object, sheet, {}, {std::begin(stored.texts), std::end(stored.texts)}});
    return drawing ? GR_CREATION_DONE : GR_CREATION_FAILED;
}

// --- Many

int CreateDrawingsForObjects(const Ids_t& objects, int kind, bool& isCancelled) {
    isCancelled = false;
    updated.clear();
    const grDrawingNotesScope_c notes;
    // Read before kindMade changes the kind, because the sheet belongs to the kind that was asked
    // for.
    const grStoredDrawingTexts_t stored = gr_stored_drawing_texts(kind);
    kind = kindMade(kind);
    const grDrawingListHold_c hold;
    cncl_display_cancel_dialog(objects.size() > 1 ? 1 : 1000, "albl_Press_button_to_cancel_drawing_creation_");
    std::set<std::string> positions;  // equal objects share a drawing
    const Ids_t anchored =
        kind == drawings::KIND_CAST_UNIT || kind == drawings::KIND_CAST_UNIT_ALONE ? model::objects::AnchoredFromAside() : Ids_t();
    int made = 0, problems = 0;
    for (size_t done = 0; done < objects.size() && !isCancelled; ++done) {
        const int object = objects[done];
        std::string key;
        const bool hasName = plana().GetDrawingName(kind, object, stored.sheet, key);
        // Noted before repeats are skipped, so the note is made for each object that shares a
        // drawing and not just for the first.
        if (std::ranges::count(anchored, models().GetMainPart(object)))
            grNoteAnchorsLeftOut('[' + plana().GetDrawingMark(key) + "] " + nameOf(object));
        // An object without a name isn't skipped: CreateDrawingForObject reports it and returns a
        // failure.
        if (hasName && !positions.insert(key).second) continue;
        // PrepareObject answers with the same bits. A failure here becomes a problem for the
        // closing message, while a failure of CreateDrawingForObject is not added to the problems.
        int status = plana().PrepareObject(object, kind, nullptr), drawing = 0;
        if (!(status & GR_CREATION_FAILED)) {
            status |= CreateDrawingForObject(object, kind, stored.sheet, drawing);
        } else {
            logPrintf(2, "No drawing was made of %s: it has no valid shape.\n", models().GetIdentificationText(object).c_str());
            status |= GR_CREATION_PROBLEMS;
        }
        made += (status & GR_CREATION_DONE) != 0;
        problems |= status & GR_CREATION_PROBLEMS;
        // The size is that of the keys met so far, so the clean-up comes round at 100, 200 and so
        // on and keeps a long run from piling up.
        if (positions.size() % 100 == 0) plana().CleanUpAfterDrawing();
        gr_autosave_after_drawing();
        // Counts the object just finished: the first of three gives 33, the last gives 100.
        // Skipped repeats don't move the bar.
        cncl_set_progress_pos(1, static_cast<int>((done + 1) * 100 / objects.size()));
        // The button is asked after an object is complete, so a cancelled run leaves no half-made
        // drawing and made counts what remains.
        isCancelled = cncl_cancel_pressed();
    }
    cncl_delete_cancel_dialog();
    plana().CleanUpAfterDrawing();
    if (problems)
        msgShowMessageDialogWithArgument("info", "info", "There_were_problems_with_some_created_drawings",
                                         "\n\n" + msgGetText("info", "Some_parts_could_not_be_unfolded_warning") + "\n\n" +
                                             msgGetText("info", "See_session_history_log_for_details"),
                                         msgWarning);
    if (isCancelled) msgShowMessage1Dialog("cancel", "dr_cre_canceled", std::to_string(made), msgMessage);
    return made;
}

int CreateDrawingsForSelection(int kind) {
    msgClearInfo();
    const Ids_t objects = gr_selected_for_drawings(kind);
    // After numbering the command starts from the beginning and gathers the selection again,
    // because marks and so the name keys may have changed. This first call returns 0.
    if (waitForNumbering(objects, [kind] {
            CreateDrawingsForSelection(kind);
            plana().Update();
        }))
        return 0;
    bool isCancelled = false;
    const int made = CreateDrawingsForObjects(objects, kind, isCancelled);
    // Committed before the new drawing may be opened and before the user is told.
    models().CommitChanges();
    // With both keys held, and exactly one object for which one drawing was made, that drawing is
    // opened at once.
    constexpr int shift = 16, control = 17;
    if (objects.size() == 1 && made == 1 && os::GetKeyState(shift) && os::GetKeyState(control))
        gr_open_drawing_by_id(drawingMadeOf(objects.front(), kind));
    // Updated drawings come first, since made can be 0 although the run did something. A cancelled
    // run tells its number even if that is 0; otherwise the user learns why nothing was made.
    if (!updated.empty())
        tellUpdated(made);
    else
        made || isCancelled ? tellNumber(made) : tellWhyNone(kind, !objects.empty());
    return made;
}

int gr_make_multi_drawing(const std::string& mode, bool& isCancelled) {
    // Parts win if the mode names both. Searching within the text lets "by_assemblies_use_layout"
    // match too.
    const bool isByParts = mode.find("by_parts") != mode.npos, isByAssemblies = !isByParts && mode.find("by_assemblies") != mode.npos;
    const int kind = isByParts ? drawings::KIND_SINGLE_PART : drawings::KIND_ASSEMBLY;
    const Ids_t objects = isByParts || isByAssemblies ? gr_selected_for_drawings(kind) : Ids_t();
    const drawings::CreationScope scope;
    // isCancelled is set only when there are objects, so the caller has to pass it as false.
    int made = objects.empty() ? 0 : CreateDrawingsForObjects(objects, kind, isCancelled);
    // By parts or by assemblies nothing is made if no suitable object is selected. By drawings
    // there are never objects here, and the multidrawing is made from the list.
    if (!isCancelled && (!objects.empty() || !(isByParts || isByAssemblies)))
        if (const auto multi = plana().CreateMultiDrawing(nullptr)) {
            const auto drawings = [] { return productmodel::Structural().ObjectIds(DB_DRAWING); };
            // Fill tells a number but not which drawings are new, so the ids are compared: with 4
            // and 7 before and 4, 7 and 9 after, just 9 gets the attributes.
            const Ids_t before = drawings();
            made += multi->Fill(mode.empty() ? "by_drawings" : mode.c_str());
            const std::set<int> known(before.begin(), before.end());
            for (const int drawing : drawings())
                if (!known.contains(drawing)) uda_apply_to_new_drawing(drawing);
        }
    return made;
}

int CreateMultiDrawing(const char* modeText) {
    const std::string mode = modeText ? modeText : "";
    const bool isByParts = mode.find("by_parts") != mode.npos, isByAssemblies = mode.find("by_assemblies") != mode.npos;
    // An unknown mode is reported but not refused; it goes on as a run without objects.
    if (!isByParts && !isByAssemblies) qzAssert(mode.empty() || mode.find("by_drawings") != mode.npos, "Invalid parameter");
    // These objects serve the numbering check alone; gr_make_multi_drawing gathers them again for
    // its own work.
    const Ids_t objects = !isByParts && !isByAssemblies
                              ? Ids_t()
                              : gr_selected_for_drawings(isByParts ? drawings::KIND_SINGLE_PART : drawings::KIND_ASSEMBLY);
    // The mode is captured as a string of its own, because the caller's text may be gone when
    // numbering has finished.
    if (waitForNumbering(objects, [mode] {
            CreateMultiDrawing(mode.c_str());
            plana().Update();
        }))
        return 0;
    bool isCancelled = false;
    const int made = gr_make_multi_drawing(mode, isCancelled);
    models().CommitChanges();
    made || isCancelled ? tellNumber(made) : msgShowInfo("drawing", "select_for_multidrawing");
    return made;
}
