/*
 * Makes drawings after a template drawing, copies drawings to new sheets and clones an existing
 * drawing again from its pattern. The cloner or CloneDrawing does the work; the code here finds
 * the template, holds the global coordinate system during the run and passes the cancel dialog as
 * feedback. A template of another model is looked up in two steps: the cloner opens its folder,
 * then "Model2" becomes the current database for the search. After the cloner's own runs,
 * grNumberAfterCloning may queue the cloning command to follow numbering. After numbering,
 * gr_automatic_clone_update gives new marks clones of their patterns and takes those marks off the
 * list.
 */
#include "drawings/production/drawing_cloning.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <set>

#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/records/crud.h"
#include "corpa/records/service_records.h"
#include "corpa/store/store.h"
#include "drawings/production/cloning_dialog.h"
#include "drawings/production/drawing_commands.h"
#include "drawings/production/drawing_list_dialog.h"
#include "fundora/cancel.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "model/numbering/numbering_check.h"
#include "os/path.h"
#include "plana/drawings.h"
#include "plana/records/list_entry.h"

namespace {

constexpr const char* logName = "drawing_cloning.log";

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// "W[P1]", "W    [P1]" and, in a wizard for single parts, "[P1]" are all the drawing "W [P1]".
std::string nameKeyOf(const std::string& typed, int kind) {
    // Text without a bracket is taken to be a full name key and is returned as typed.
    const size_t bracket = typed.find('[');
    if (bracket == typed.npos) return typed;
    // With text before the bracket its first character wins over the kind, and the rest up to the
    // bracket is dropped.
    const char letter = bracket > 0                              ? typed[0]
                        : kind == drawings::KIND_SINGLE_PART     ? 'W'
                        : kind == drawings::KIND_ASSEMBLY        ? 'A'
                        : kind == drawings::KIND_CAST_UNIT       ? 'C'
                        : kind == drawings::KIND_CAST_UNIT_ALONE ? 'C'
                                                                 : 0;
    if (!letter) return typed;
    // The key has to match the stored one to the space: "G[1]" becomes "G   [1]" with three
    // spaces, "A[1]" becomes "A [1]" with one. A key that is already in this form comes out
    // unchanged, so a second pass does no harm.
    return letter + std::string(letter == 'G' || letter == 'M' ? 3 : 1, ' ') + typed.substr(bracket);
}

}  // namespace

// --- Feedback

void DrawingCloningFeedback_c::ShowMessage(const std::string& key) { msgShowMessageDialog("drawing_cloning", key); }

void DrawingCloningFeedback_c::Begin() { cncl_display_cancel_dialog(1, "albl_Press_button_to_cancel_drawing_creation_"); }

void DrawingCloningFeedback_c::End() { cncl_delete_cancel_dialog(); }

bool DrawingCloningFeedback_c::IsCancelled() { return cncl_cancel_pressed(); }

// The answer is the state of the button after the bar has moved, so one call reports progress and
// asks whether to stop.
bool DrawingCloningFeedback_c::SetProgress(int percent) {
    cncl_set_progress_pos(1, percent);
    return IsCancelled();
}

// --- Cloning a template

bool CloneTemplateDrawing(const std::string& modelFolder, const std::string& drawing, const Ids_t* objects, int kind,
                          DrawingCloningOptions options, int& made) {
    // Set before any early return, so the caller reads 0 when the template is not found.
    made = 0;
    const geometry::SystemScope global{geoTransformation_t()};
    const std::unique_ptr<DrawingCloner_i> cloner = plana().GetCloner(logName);
    if (!qzAssert(cloner, "pCloner")) return false;
    // 1 takes the template from the open model, 2 from the model that the cloner has opened.
    options.source = modelFolder.empty() ? 1 : 2;
    int found = 0;
    if (modelFolder.empty()) {
        found = plana().FindDrawing(nameKeyOf(drawing, kind));
    } else if (cloner->OpenTemplateModel(modelFolder)) {
        // The scope ends with this block, so "Model2" is current for the search and no longer when
        // cloning starts. If the folder can't be opened, found stays 0 and the user gets the same
        // message as for an unknown name.
        const drawings::DatabaseScope templates("Model2");
        if (templates) found = plana().FindDrawing(nameKeyOf(drawing, kind));
    }
    if (!found) {
        msgClearPrompt();
        msgShowInfo("info", "Template_drawing_not_found__invalid_path_or_drawing_name");
        return false;
    }
    DrawingCloningFeedback_c feedback;
    const grDrawingListHold_c hold;
    // From here on the result is true even if no drawing was made; made tells the difference.
    made =
        objects ? cloner->CloneForObjects(options, *objects, kind, found, &feedback) : cloner->CloneForSelection(options, found, &feedback);
    grNumberAfterCloning(*cloner);
    return true;
}

// Both folder and drawing are rewritten in place, so the caller gets back the full folder and the
// name key that were used.
bool CloneFromWizardTemplate(std::string& folder, std::string& drawing, int kind, const DrawingCloningOptions& options, int& made) {
    if (!qzAssert(!folder.empty() && !drawing.empty(), "Template model and drawing")) return false;
    folder = os::NativePath(folder);
    while (folder.size() > 1 && folder.ends_with('/')) folder.pop_back();
    const std::string model = sysSystemDirectories_c::GetModelDirectory();
    // A bare name has neither a slash nor a percent sign: with the open model in /m/a, "T" becomes
    // /m/T. A relative path such as "../T" passes this line and is resolved against the model
    // folder by the next one, which also gives /m/T.
    if (folder.find_first_of("/%") == folder.npos) folder = tool_create_full_filename(tool_get_dir_from_filename(model), folder);
    if (folder.starts_with('.')) folder = std::filesystem::path(tool_create_full_filename(model, folder)).lexically_normal();
    drawing = nameKeyOf(drawing, kind);
    // When the folder turns out to be the open model itself, it is passed as empty, so the
    // template is searched there and no second model is opened.
    return CloneTemplateDrawing(tools::EqualIgnoringCase(folder, model) ? "" : folder, drawing, nullptr, kind, options, made);
}

// The queued command captures nothing, so it can run after the cloner is gone. It repeats the
// cloning through the dialog's own command and not with the arguments of this run.
void grNumberAfterCloning(DrawingCloner_i& cloner) {
    if (cloner.NeedsNumbering() && numCheckNumberingBeforeDrawing(1, 0)) plana().RunAfterNumbering([] { diaCloneSelectedDrawingsCB(); });
}

// --- Other sheets

bool CopyDrawingToNewSheet(int drawing) {
    // Numbering is considered afterwards even if the copy failed. Nothing is committed here;
    // CopySelectedDrawingsToNewSheets does that once for its whole batch.
    const geometry::SystemScope global{geoTransformation_t()};
    const std::unique_ptr<DrawingCloner_i> cloner = plana().GetCloner(logName);
    if (!qzAssert(cloner, "pCloner")) return false;
    DrawingCloningOptions options;
    DrawingCloningFeedback_c feedback;
    const bool isCopied = cloner->CopyToNewSheet(options, drawing, &feedback);
    grNumberAfterCloning(*cloner);
    return isCopied;
}

bool CopySelectedDrawingsToNewSheets() {
    std::vector<int> selected;
    gr_get_selected_drawings(selected);
    if (selected.empty()) {
        msgShowNumbered(msgSelectDrawingsFirst, msgPromptAndBell);
        return false;
    }
    const grDrawingListHold_c hold;
    // Batch mode has to be switched off again after the loop, and before the commit. A drawing
    // that can't be copied doesn't stop the others: each result adds 0 or 1 to copied.
    plana().SetBatchMode(1, 0);
    size_t copied = 0;
    for (const int drawing : selected) copied += CopyDrawingToNewSheet(drawing);
    plana().SetBatchMode(0, 0);
    models().CommitChanges();
    msgShowInfoText("drawing", "n_drawings_created", std::to_string(copied));
    return copied == selected.size();
}

// --- Once more

bool gr_get_clone_pattern(int drawing, grClonePattern_t& pattern) {
    // "__cloned from" holds an integer id when the pattern is in the same model, and a name key as
    // text when it is in another one. The type of the value decides which way is taken.
    drawings::PropertyValue_t from, folder;
    if (!plana().GetModelUserProperty(drawing, "__cloned from", from)) return false;
    const std::string* key = std::get_if<std::string>(&from);
    if (!key) {
        const int* id = std::get_if<int>(&from);
        pattern = {id ? *id : 0, plana().GetDrawingMark(plana().GetDatabaseNameOfDrawing(id ? *id : 0)), {}};
        const int object = plana().GetModelObjectOfDrawing(pattern.drawing);
        // An object of 0 doesn't count as equal, so two drawings without a model object are not
        // taken for sheets of the same one.
        pattern.isOtherSheet = object && object == plana().GetModelObjectOfDrawing(drawing);
        // A kind of 0 means that the id no longer leads to a drawing.
        return plana().GetDrawingKind(pattern.drawing) != 0;
    }
    if (plana().GetModelUserProperty(drawing, "__cloned in", folder))
        if (const std::string* name = std::get_if<std::string>(&folder)) pattern.folder = *name;
    // The cloner is declared before the scope, so it outlives it and "Model2" is left before the
    // cloner is destroyed.
    const std::unique_ptr<DrawingCloner_i> cloner = plana().GetCloner(logName);
    if (!cloner || pattern.folder.empty() || !cloner->OpenTemplateModel(pattern.folder)) return false;
    const drawings::DatabaseScope templates("Model2");
    pattern.drawing = templates ? plana().FindDrawing(*key) : 0;
    pattern.mark = plana().GetDrawingMark(*key);
    return pattern.drawing != 0;
}

// The pattern's folder selects the source just as in CloneTemplateDrawing. Neither numbering nor a
// commit follows, so both are left to the caller.
int gr_clone_again(int drawing, const grClonePattern_t& pattern) {
    const geometry::SystemScope global{geoTransformation_t()};
    DrawingCloningOptions options;
    options.source = pattern.folder.empty() ? 1 : 2;
    DrawingCloningFeedback_c feedback;
    return plana().CloneDrawing(pattern.drawing, drawing, options, &feedback);
}

// --- After numbering

namespace {

void copyRevisions(int from, int to) {
    // Revision numbers start at 1, and one that can't be read is skipped, so gaps in the source
    // don't end the copying.
    for (int number = 1; number <= models().GetLastRevision(from); ++number) {
        db_revision_c_tag revision;
        if (!models().GetRevision(from, number, revision)) continue;
        // The record still carries the identity of the source's revision, so its id is cleared and
        // its drawing replaced before it is inserted.
        revision.id = revision.state = 0;
        revision.drawing = to;
        model::store::Db(model::store::DB_MODEL).Insert(revision);
    }
}

}  // namespace

int gr_clone_drawing(int source, int target) {
    const geometry::SystemScope global{geoTransformation_t()};
    DrawingCloningFeedback_c feedback;
    return plana().CloneDrawing(source, target, {}, &feedback);
}

int gr_automatic_clone_update(std::vector<drawings::drNewMark_s>& marks) {
    const grDrawingListHold_c hold;
    const size_t before = marks.size();
    // The cloning happens inside the predicate, which runs once for each mark. Marks without a
    // pattern and those whose cloning failed stay in the list: of five marks with three clones
    // made, two are left and the answer is 3.
    std::erase_if(marks, [](const drawings::drNewMark_s& mark) {
        const int clone = mark.pattern ? gr_clone_drawing(mark.pattern, mark.object) : 0;
        if (clone && optOptions_c::Get().GetBool("QZ_COPY_REVISIONS_IN_AUTOMATIC_CLONING")) copyRevisions(mark.pattern, clone);
        return clone != 0;
    });
    const int made = static_cast<int>(before - marks.size());
    if (made) models().CommitChanges();
    return made;
}
