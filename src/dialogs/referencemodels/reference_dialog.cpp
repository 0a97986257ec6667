/*
 * Runs the dialog of reference models: shows its window, fills it from a selected model and writes
 * what was typed to the selected ones. Values travel between model and window through one shared
 * record, which readModel fills and take() reads back from the fields. The callbacks for get,
 * apply and modify first open a scope on this dialog and give up if that fails. Beside it stand a
 * dialog that chooses the layers to show, the checks and forms of file names, and the splitting of
 * a model into pieces with a progress window.
 */
#include "dialogs/referencemodels/reference_dialog.h"

#include <set>

#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/tool_fields.h"
#include "base/kit/touched_fields.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/tool_dstring.h"
#include "base/tools/tool_scan.h"
#include "corpa/model/reference_files.h"
#include "corpa/model/reference_shapes.h"
#include "corpa/objects/co_reference.h"
#include "corpa/records/types.h"
#include "dialogs/attributes/attribute_files.h"
#include "dialogs/attributes/attribute_sets.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/file_selection.h"
#include "dialogs/controls/list_controls.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/object/engine/dialog_names.h"
#include "dialogs/object/engine/layers.h"
#include "dialogs/object/modify_objects.h"
#include "dialogs/object/object_dialog_scope.h"
#include "dialogs/object/object_values.h"
#include "dialogs/object/reference_objects.h"
#include "dialogs/object/user_attributes.h"
#include "dialogs/questions/question.h"
#include "dialogs/referencemodels/insertion.h"
#include "dialogs/referencemodels/reference_attributes.h"
#include "dialogs/referencemodels/subdivide_progress.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "intakor/reference_file.h"
#include "model/operations/reference_models.h"
#include "os/path.h"
#include "view/selection/selection_table.h"

namespace {

constexpr const char *dialogName = "reference_object_dialog", *objectDialog = "reference";
// These are names of fields in the table below as well, so the two have to agree.
constexpr const char* toggles[]{"filename_enable", "filename_old_enable", "changes_enable", "scale_enable", "user_attr_enable"};

using Record_t = dia_reference_attr_t;
DA_RECORD(dia_reference_attr_t);
// A field and its member may have different names: "get_menu" is kept in in_file and "saveas_file"
// in out_file. The empty entry ends the table.
constexpr da_field_t fields[] = {DA_FIELD(Record_t, "scale", scale),
                                 DA_FIELD(Record_t, "filename", filename),
                                 DA_FIELD(Record_t, "filename_enable", filename_enable),
                                 DA_FIELD(Record_t, "filename_old", filename_old),
                                 DA_FIELD(Record_t, "filename_old_enable", filename_old_enable),
                                 DA_FIELD(Record_t, "changes", changes),
                                 DA_FIELD(Record_t, "changes_enable", changes_enable),
                                 DA_FIELD(Record_t, "scale_enable", scale_enable),
                                 DA_FIELD(Record_t, "user_attr_enable", user_attr_enable),
                                 DA_FIELD(Record_t, "get_menu", in_file),
                                 DA_FIELD(Record_t, "saveas_file", out_file),
                                 {}};
DA_DIALOG(reference_object_dialog, fields);

void setToggles(int state) {
    for (const char* toggle : toggles) diaFieldSetInt(toggle, state);
}

// For a piece it goes over to the owning model, so scale and file are those of the whole. Ids up
// to 10 are refused without a lookup. The record is written only after the selects have succeeded,
// so an answer of 0 means that it still holds its earlier values.
int readModel(int id) {  // of which it may be a piece; answers it, 0: none
    rmReferenceObjectAggregate_c object;
    if (id <= 10 || !object.Select(id)) return 0;
    const int owner = object.GetReferenceModel();
    if (owner && !object.Select(owner)) return 0;
    Record_t& record = *diaGetReferenceRecord();
    record.scale = object.GetScale();
    tools::CopyUtf8(record.filename, object.GetFileName());
    const std::string previous = model::GetComparedFile(owner ? owner : id);
    record.changes = !previous.empty();
    // Without a comparison only the tick is cleared; the earlier name stays in the record.
    if (record.changes) tools::CopyUtf8(record.filename_old, previous);
    return owner ? owner : id;
}

void showModel(int model, int ticks) {  // that was read
    diaSetFieldValues();
    // Comes after the values, because the record has *_enable members for these same fields and
    // would otherwise decide the ticks.
    setToggles(ticks);
    diaNoteShownObject(model, [model] {
        // The noted function borrows the shared record to read the model again and then puts the
        // earlier values back, so refreshing the window leaves no trace in it. When the model
        // can't be read any more, the fields stay as they are.
        const Record_t ofTool = *diaGetReferenceRecord();
        if (readModel(model)) diaSetFieldValues();
        *diaGetReferenceRecord() = ofTool;
    });
}

int show() {
    Record_t& record = *diaGetReferenceRecord();
    record.filename_enable = record.scale_enable = record.user_attr_enable = diaGetDialogEnableState();
    record.filename_old_enable = record.changes_enable = diaGetDialogEnableState();
    if (!diaShowKitDialog(dialogName, dialogName, &record)) return 0;
    const diaCurrentDialogScope_c scope{dialogName};
    setToggles(diaGetDialogEnableState());
    diaNoteShownObject(diaNextObject);
    if (const diaObjectDialogScope_c object{objectDialog}) od_applied_attr_to_dial_attr(1, od_current_object_dialog());
    FillAttributeFileOptionMenu("get_menu", ".rop");
    return 1;
}

// A set, because several selected pieces may belong to one model that is to be handled once: two
// pieces of model 40 give just 40. It is sorted, so callers that take its first element get the
// lowest id. Selected objects of other types are passed over.
std::set<int> selectedModels() {  // also of which only a piece is selected
    std::set<int> ids;
    const int cursor = selt_open_select_cursor();
    for (int id, sub, type; selt_fetch_row(cursor, &id, &sub, &type);) {
        rmReferenceObjectAggregate_c object;
        if (type != SEL_REFERENCE || !object.Select(id)) continue;
        ids.insert(object.GetReferenceModel() ? object.GetReferenceModel() : id);
    }
    sel_close_cursor(cursor);
    return ids;
}

void warn(const char* message) {
    diaQuestion_c question;
    question.SetTitle("albl_Warning");
    question.SetMessage(message);
    question.SetThirdText("warning");
    question.SetButton1("albl__OK", 1);
    question.Ask();
}

// --- Buttons

int dia_reference_attr_get_cb() {
    const diaCurrentDialogScope_c scope{dialogName};
    if (!scope) return 0;
    // The fields hold one set of values, so the first model that can be read fills them and the
    // rest are left out.
    for (const int id : selectedModels()) {
        if (!readModel(id)) continue;
        showModel(id, 1);
        break;
    }
    od_update_user_attribute_dialog(objectDialog);
    return 0;
}

// The file is checked before diaGetFieldValues, so a refused name leaves the shared record as it
// was. The user has been told by the check, so callers just stop.
bool take() {  // what is typed, unless its file can't be used
    std::string file;
    return diaFieldGetString("filename", file) && dia_check_reference_file(file.c_str()) && diaGetFieldValues();
}

bool apply() {
    const diaCurrentDialogScope_c scope{dialogName};
    if (!scope || !take()) return false;
    uda_apply(objectDialog);
    return true;
}

int dia_reference_attr_apply_cb() {
    apply();
    return 0;
}

int dia_reference_attr_cancel_cb() {
    dia_close_object_dialog(objectDialog);
    return 0;
}

// Closes only after apply() has succeeded, so a refused file leaves the window open for another
// try.
int dia_reference_attr_ok_cb() { return apply() ? dia_reference_attr_cancel_cb() : 0; }

// Colours what differs from the previous file, or ends that.
void showChanges(const std::set<int>& chosen, const Record_t& record) {
    // Goes on if the tick for changes is to be applied, or if a previous file is to be applied
    // while changes are on. With changes_enable 0, filename_old_enable 1 and changes 0 there is
    // nothing to do.
    if (!record.changes_enable && !(record.filename_old_enable && record.changes)) return;
    if (record.changes && !*record.filename_old) return warn("albl_Choose_the_previous_file");
    if (record.changes && !dia_check_reference_file(record.filename_old)) return;
    // With changes off the name stays empty, and SetComparison gets it together with the 0 that
    // ends the comparison.
    const std::string previous =
        record.changes ? models().CreateReferenceService()->NormaliseFile(diaExpandReferenceFile(record.filename_old)) : "";
    const char* told = nullptr;
    for (const int id : chosen) {
        // The earlier state has to be asked for before SetComparison changes it. It keeps the
        // message about hidden changes from appearing for models that showed none.
        const bool wereShown = !model::GetComparedFile(id).empty(), isDone = models().SetComparison(id, record.changes, previous);
        if (!isDone && record.changes) warn("albl_Reference_model_file_could_not_be_read");
        if (isDone && (record.changes || wereShown)) told = record.changes ? "reference_changes_shown" : "reference_changes_hidden";
    }
    models().RefreshReferenceViews();
    // Told once after the loop, however many models were handled.
    if (told) msgShowInfo("info", told);
}

int dia_reference_attr_modify_cb() {
    const diaCurrentDialogScope_c scope{dialogName};
    const std::set<int> chosen = selectedModels();
    // Built from the ids before take() reads the fields, and kept to the end, where it decides
    // whether the user is told of untouched fields.
    const diaWithoutUntouched_c othersKeepTheirs(Ids_t(chosen.begin(), chosen.end()));
    if (!scope || !take()) return 0;
    // A copy, so that the rest works with one set of values even if the shared record is written
    // again meanwhile, as the function noted in showModel does for a moment.
    const Record_t record = *diaGetReferenceRecord();
    const std::string file = models().CreateReferenceService()->NormaliseFile(diaExpandReferenceFile(record.filename));
    for (const int id : chosen) {
        rmReferenceObjectAggregate_c object;
        if (!object.Select(id)) continue;
        const std::string before = object.GetFileName();
        // Only values whose switch is on are written, so several models can get a common scale
        // while each keeps its own file.
        if (record.filename_enable) object.SetFileName(file);
        if (record.scale_enable) object.SetScale(record.scale);
        if (!object.Modify()) continue;
        std::string fault;
        // A load is tried only when the name has really changed. By then Modify has stored the new
        // name, so a failure needs a second Modify to bring the old one back.
        if (record.filename_enable && file != before && !diaLoadReferenceModel(id, &fault)) {  // it goes on showing the old one
            object.SetFileName(before);
            object.Modify();
            // A failure without a text ends the loop quietly, and the models after this one keep
            // their file and scale. With a text it is logged and shown, and the next model
            // follows. The steps below run in both cases.
            if (fault.empty()) break;
            logText(2, "Warning: " + file + ": " + fault + "\n");
            warn("albl_Reference_model_file_could_not_be_read");
        }
    }
    if (record.user_attr_enable && !chosen.empty()) uda_modify_objects_with_dialog(objectDialog, Ids_t(chosen.begin(), chosen.end()));
    showChanges(chosen, record);
    // Drawn once, after file, scale, attributes and comparison have been dealt with.
    for (const int id : chosen) diaRedrawReferenceModel(id);
    models().CommitChanges();
    diaNoteTakenFields(dialogName);
    if (othersKeepTheirs) diaTellOfUntouched();
    return 0;
}

int dia_reference_on_off_values_cb() {
    const diaCurrentDialogScope_c scope{dialogName};
    // The tick of the file name sets the direction for all five: if it is on, all go off,
    // otherwise all go on, even when they were mixed.
    if (scope) setToggles(!diaIsCheckBoxOn("filename_enable"));
    return 0;
}

// --- Layers: those that the file has; what isn't ticked is not shown

class diaReferenceLayers_ci : public diaCommonDialog_ci {
public:
    // Entries are numbered from 1 in the order of names, so entry 3 is names[2]; Apply relies on
    // this to find the layers again. The layers listed are those of the chosen model with the
    // lowest id, and without its content the list stays empty.
    diaReferenceLayers_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        DisplayDirect();
        const auto file = chosen.empty() ? nullptr : models().GetContent(*chosen.begin());
        std::vector<int> shown;
        if (file)
            for (const Intakor::Layer_s& layer : file->GetLayers()) {
                names.push_back(layer.name);
                const int id = static_cast<int>(names.size());
                list.AddEntry(DString_c(layer.name + " (" + std::to_string(layer.count) + ")"), id);
                if (layer.shown) shown.push_back(id);
            }
        list.UpdateList();
        list.SelectItems(shown.data(), static_cast<int>(shown.size()));
    }
    // Stores what is not ticked, joined by semicolons: of A, B and C with only B ticked it keeps
    // "A;C", and with all ticked an empty text. The same text goes to each chosen model, though
    // the list came from one of them.
    bool Apply() override {
        std::vector<int> shown;
        list.GetSelected(shown);
        std::string leftOut;
        for (size_t i = 0; i < names.size(); ++i)
            if (std::ranges::find(shown, static_cast<int>(i) + 1) == shown.end()) leftOut += (leftOut.empty() ? "" : ";") + names[i];
        for (const int id : chosen) {
            rmReferenceObjectAggregate_c object;
            // A model that has this text already is skipped, which spares it a new load and
            // drawing.
            if (!object.Select(id) || object.Record().layer == leftOut) continue;
            object.Record().layer = leftOut;
            if (object.Modify()) {
                // Loaded before it is redrawn, so that the drawing follows the new choice of
                // layers.
                diaLoadReferenceModel(id);
                diaRedrawReferenceModel(id);
            }
        }
        models().CommitChanges();
        return true;
    }
    bool Ok() override { return Apply(); }

private:
    const std::set<int> chosen = selectedModels();  // whatever is selected later
    diaCommonListControl_ci list{"layer_list"};
    std::vector<std::string> names;
};

int diaReferenceDialogOpenSelectLayersDialogCB() {
    const std::set<int> ids = selectedModels();
    const auto file = ids.empty() ? nullptr : models().GetContent(*ids.begin());
    if (!file || file->GetLayers().empty()) {
        warn("albl_No_layers_in_the_selected_reference_model");
        return 0;
    }
    diaCloseDialogByName("reference_select_layers_dialog");  // which may show those of another model
    diaShowDialogByName("reference_select_layers_dialog");
    return 0;
}

int diaReferenceObjectUserAttributesCB() {
    uda_open_object_dialog(objectDialog);
    return 0;
}

// The file box hands its choice to a plain function, so the path is kept here for
// dia_browse_reference_file. That clears it before the box opens, and an empty text then means
// that nothing was chosen.
std::string chosen;
int takeFile(const char* path) {
    chosen = path ? path : "";
    return 0;
}

}  // namespace

std::string dia_reference_relative_path(const std::string& path, const std::string& modelFolder) {
    std::string folder = os::NativePath(modelFolder), native = os::NativePath(path);
    while (folder.ends_with('/')) folder.pop_back();
    // The slash behind the folder has to be there, or "/jobs/a" would seem to hold
    // "/jobs/ab/x.ifc". With that folder "/jobs/a/refs/x.ifc" becomes ".\refs/x.ifc". Case is
    // ignored for ASCII letters, and a path outside comes back just as it was given.
    const bool isInside = !folder.empty() && native.size() > folder.size() && native[folder.size()] == '/' &&
                          tools::AsciiLower(native.substr(0, folder.size())) == tools::AsciiLower(folder);
    return isInside ? ".\\" + native.substr(folder.size() + 1) : path;
}

std::string diaExpandReferenceFile(const std::string& file) {
    char* expanded = tool_expand_percent_variables(file.c_str(), optGetStringCopy, tool_free_string);
    // Copied before the buffer is freed. When the expansion gives null, the name is used as it
    // stands.
    const std::string text = expanded ? expanded : file;
    tool_free_string(&expanded);
    return text;
}

int dia_check_reference_file(const char* file) {
    const std::string given = diaExpandReferenceFile(file ? file : ""), name = os::NativePath(given);
    const std::string copy = model::CopyOfReferenceFile(given);  // came with the model when the file itself stayed with its sender
    const auto exists = [](const std::string& path) {
        return tool_exist_file(tool_create_full_filename(sysSystemDirectories_c::GetModelDirectory(), path));
    };
    const char* fault = nullptr;
    // Counts the characters behind the last slash. Without a slash, rfind gives npos and adding 1
    // wraps to 0, so the whole name counts. "a.ifc" has 5 and passes; ".ifc" has 4 and is refused.
    if (name.size() - (name.rfind('/') + 1) < 5)
        fault = "albl_Filename_too_short";
    else if (!exists(name) && (copy.empty() || !exists(copy)))
        fault = "albl_File_does_not_exist_Default_values_used";
    if (!fault) return 1;
    logPrintf(1, "Illegal reference type\n");
    msgBell();
    warn(fault);
    return 0;
}

int dia_show_reference_object_dialog_for(int id) {
    // The window has to be there before its fields can be filled, so show() comes first. If the
    // model then can't be read the answer is 0, although the window is open.
    const int model = show() ? readModel(id) : 0;
    if (!model) return 0;
    const diaCurrentDialogScope_c scope{dialogName};
    showModel(model, diaGetDialogEnableState());
    od_update_user_attribute_dialog(objectDialog);
    return 1;
}

int dia_browse_reference_file(int which) {
    diaFileSelection box;
    box.SetTitleKey("albl_Import");
    const char* const field = which ? "filename_old" : "filename";
    // The box starts in the folder of the model's file, also when the previous file is wanted, or
    // in the model folder if that name has no slash.
    const std::string file = os::NativePath(diaGetReferenceRecord()->filename);
    const size_t end = file.rfind('/');
    box.SetFolder(DString_c(end == std::string::npos ? sysSystemDirectories_c::GetModelDirectory() : file.substr(0, end)));
    box.filter = diaReferenceFileFilter();
    chosen.clear();
    if (const int refused = box.Show(takeFile); refused || chosen.empty()) return refused;
    const diaCurrentDialogScope_c scope{dialogName};
    if (!scope) return 0;
    // Only the model's own file is made relative to the model folder; the previous one keeps the
    // path that was chosen.
    const std::string taken = which ? chosen : dia_reference_relative_path(chosen, sysSystemDirectories_c::GetModelDirectory());
    diaFieldSetString(field, taken.c_str());
    // Ticks the field as well, "filename_enable" for "filename", since modify writes only what is
    // ticked.
    diaFieldSetInt((std::string(field) + "_enable").c_str(), 1);
    return 0;
}

// An id below 1 stands for the selected model with the lowest id. A model without pieces is turned
// away before the progress window is made.
int dia_subdivide_reference_model(int id) {
    const std::set<int> chosen = selectedModels();
    if (id < 1 && chosen.empty()) return 0;
    const int model = id < 1 ? *chosen.begin() : id;
    const int pieces = model::GetReferencePieceCount(model);
    if (!pieces) return 0;
    diaReferenceModelSubdivideProgressDialog_ci progress;
    progress.Start();
    progress.SetCount(progress.Models, 1);
    // The count comes only with the callback, so it is set again before each step.
    model::SubdivideReference(model, [&](int count) {
        progress.SetCount(progress.ObjectsOfFirstPass, count);
        progress.Step(progress.FirstPassObject);
    });
    progress.Step(progress.AllSubdivided);
    // Committed before the step that reports it, so the window doesn't run ahead of the model.
    models().CommitChanges();
    progress.Step(progress.ModelCommitted);
    progress.Step(progress.Finished);
    return 1;
}

int dia_set_dialog_from_reference_object(int, int) {  // the attributes that the user gives to a piece of a reference model
    uda_open_object_dialog("reference_part");
    od_update_user_attribute_dialog("reference_part");
    return 1;
}

int diaShowReferenceObjectOld() { return show(); }

static int diaDisplayReferenceObjectDialog() {
    // The 1 that show() gives for success is dropped, as the other callbacks of this dialog answer
    // 0 too.
    show();
    return 0;
}

DA_CALLBACK(diaDisplayReferenceObjectDialog);
DA_CALLBACK(dia_reference_attr_get_cb);
DA_CALLBACK(dia_reference_attr_apply_cb);
DA_CALLBACK(dia_reference_attr_ok_cb);
DA_CALLBACK(dia_reference_attr_cancel_cb);
DA_CALLBACK(dia_reference_attr_modify_cb);
DA_CALLBACK(dia_reference_on_off_values_cb);
DA_CALLBACK(diaReferenceObjectUserAttributesCB);
DA_CALLBACK(diaReferenceDialogOpenSelectLayersDialogCB);
DIA_FACTORY(diaReferenceLayers_ci);
