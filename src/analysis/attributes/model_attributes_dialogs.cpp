/*
 * Makes analysis models out of the values of a dialog and writes changes of the active model back
 * to it. Both dialogs go through one record: the constructor fills it and displays it, and Apply
 * fetches the fields and hands them to a model before that is committed. Importing adds a second
 * path, in which the file selection reports to onImportFile, which keeps the path for the new
 * dialog's Apply and sends a name and an engine to the open dialog. The two paths meet in the
 * variables below, which analysisModelAttributesOpen has to set before it shows a dialog, since
 * the constructor already reads isImporting.
 */
#include "analysis/attributes/model_attributes_dialogs.h"

#include <algorithm>
#include <array>
#include <ctime>
#include <string_view>
#include <tuple>
#include <utility>

#include "analysis/attributes/model_attributes_dialog.h"
#include "analysis/manager/analysis_commands.h"
#include "analysis/manager/analysis_questions.h"
#include "analysis/manager/model_manager.h"
#include "analysis/manager/models_dialog.h"
#include "analysis/manager/models_table.h"
#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/tool_fields.h"
#include "base/kit/touched_fields.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "calvix/analysis.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/model/project_properties.h"
#include "fundora/directory.h"
#include "fundora/text.h"
#include "model/operations/whole_change.h"

namespace {

using Base_t = diaAnalysisModelAttributesBase_ci;

constexpr char definition_[] = "diaAnalysisModelAttributes";

constexpr int project_ = 7;  // its identifier

// Decides whether Apply insists on a file and which engines the file filter lists.
bool isImporting = false;
std::string browsing;  // the dialog from which a file or folder is looked for
// The full path. Apply empties it as it takes it, so one choice of a file serves one import.
std::string imported;  // the file that a new model is read from

analysis::Analysis_i& library() { return *analysis::Analysis_i::Get(); }

std::string today() {
    const std::time_t now = std::time(nullptr);
    char text[32] = "";
    std::strftime(text, sizeof text, optOptions_c::Get().IsImperialDate() ? "%m/%d/%Y" : "%d.%m.%Y", std::localtime(&now));
    return text;
}

// Takes the lowest number that is free: with 1 and 3 in use it returns the name with 2. Without a
// model set there is nothing to compare with, and number 1 is returned.
std::string freeName() {
    analysis::ModelSet_i* const all = library().GetModelSet();
    for (int number = 1;; ++number)
        if (const std::string name = diaGetLabelText("albl_Model") + (' ' + std::to_string(number)); !all || !all->FindByName(name))
            return name;
}

// The default engine counts only if the library lists it; otherwise the first listed one is used,
// and an empty name when there is none.
std::string initialEngine() {
    const std::string wanted = analysisModelAttributesGetDefaultEngine();
    const std::vector<Engine_s> engines = library().GetEngines();
    if (std::ranges::count(engines, wanted, &Engine_s::name)) return wanted;
    return engines.empty() ? std::string() : engines.front().name;
}

class diaAnalysisModelAttributesNew_ci : public Base_t {
public:
    diaAnalysisModelAttributesNew_ci(const DString_c& name, const DString_c& definition);
    // The filter field depends on the creation method, so it is brought up to date as soon as the
    // method changes; other commands go to the base class.
    bool OnCommand(const DString_c& command) override {
        if (command == "CMD_CREATION_METHOD_CHANGED") {
            UpdateCreationMethod();
            return true;
        }
        return Base_t::OnCommand(command);
    }
    bool Apply() override;

private:
    void ResetRecord();
    void UpdateCreationMethod();
};

class diaAnalysisModelAttributesEdit_ci : public Base_t {
public:
    diaAnalysisModelAttributesEdit_ci(const DString_c& name, const DString_c& definition);
    bool Apply() override;
    bool GetFromObject(const int* id) override;
};

}  // namespace

DIA_FACTORY(diaAnalysisModelAttributesNew_ci);
DIA_FACTORY(diaAnalysisModelAttributesEdit_ci);

namespace {

// The reference to an array of 81 keeps a buffer of another size from compiling. The menu is
// filled first and then read, so that set holds what the menu really shows.
void showCommon(char (&set)[81]) {
    FillAttributeFileOptionMenu("get_menu", ".admodel");
    diaGetFieldValue("get_menu", set);
    diaSetFieldAttributeFlag("pushbutton_browse_file", diaFieldVisible, analysisEnginesSupportImport());
}

// --- New

diaAnalysisModelAttributesNew_ci::diaAnalysisModelAttributesNew_ci(const DString_c& name, const DString_c& definition)
    : Base_t(name, definition) {
    // Serves to look up and show initial values and is gone when the constructor returns; Apply
    // makes the model that is kept.
    const std::unique_ptr<analysis::AnalysisModel_i> model = library().NewModel();
    // Overwrites the whole record, so it has to come before the project's texts are copied in.
    ResetRecord();
    db_project_c_tag project;
    if (!models().GetProject(project)) diaGetProjectProperties(project);
    tools::CopyUtf8(record.EngineerDate, today());
    // Positions in project.text: the number is at 0, the name at 1 and the designer at 5.
    enum Text_e { NUMBER, NAME, DESIGNER = 5 };
    tools::CopyUtf8(record.JobName, tools::Trimmed(project.text[NAME]));
    tools::CopyUtf8(record.JobNumber, tools::Trimmed(project.text[NUMBER]));
    tools::CopyUtf8(record.EngineerName, tools::Trimmed(project.text[DESIGNER]));
    // The second attribute is asked for only while the first has left the comment empty.
    std::string comment;  // of the project
    for (const char* attribute : {"PROJECT_COMMENT", "comment"})
        if (comment.empty()) models().GetAttribute(project_, attribute, comment);
    tools::CopyUtf8(record.JobComment, comment);
    // Replaces the engine remembered from the model made before, which may no longer be listed.
    tools::CopyUtf8(record.AnalysisEngine, initialEngine());
    if (!Display(&record)) return;
    showCommon(record.aInFile);
    // The engine has to be set before the design codes are read, as the codes shown are to be
    // those of the model with this engine.
    model->SetEngine(record.AnalysisEngine);
    library().EngineChanged(*model);
    for (const int material : {1, 2, 5}) DesignCode(material) = model->GetDesignCode(material);
    ShowModel(*model, isImporting);
    diaSetFieldAttributeFlag("reapply_secondary_filter", diaFieldVisible, false);
    UpdateCreationMethod();
}

void diaAnalysisModelAttributesNew_ci::ResetRecord() {
    record = analysisModelAttributesDefaults;
    // A creation method of 0 marks defaults that no applied dialog has filled yet.
    if (!record.CreationMethod) {  // the first one: what the library begins with
        const std::unique_ptr<analysis::AnalysisModel_i> model = library().NewModel();
        ReadFromModel(*model);
        // Method 4 is not one of the two that use a filter, so the filter field starts out
        // insensitive.
        record.CreationMethod = 4;
        *record.AnalysisEngine = 0;
    }
    damping = analysisModelAttributesDampingDefaults;
    // The defaults carry the name of the last model applied, so a fresh one is needed each time.
    tools::CopyUtf8(record.ModelName, freeName());
    analysisSetManagerUsed();
}

void diaAnalysisModelAttributesNew_ci::UpdateCreationMethod() {  // only a model that looks for its parts has a filter
    // If the field can't be read, 1 stays and the filter remains usable.
    int32_t method = 1;
    diaGetFieldValue("optMnuCreationMethod", &method);
    const bool looks = method == 1 || method == 2;
    diaSetFieldAttributeFlag("ModelFilter", diaFieldSensitive, looks);
    // Text typed under another method would otherwise still be fetched by Apply.
    if (!looks) diaSetFieldValue("ModelFilter", "");
}

bool diaAnalysisModelAttributesNew_ci::Apply() {
    // Checked before a model is made, so the dialog stays as it is and the user can still choose a
    // file.
    if (isImporting && imported.empty()) {
        analysisWarn("albl_No_file_was_chosen");
        return false;
    }
    std::unique_ptr<analysis::AnalysisModel_i> model = library().NewModel();
    diaFieldGetValues();
    if (!ApplyToModel(*model)) return false;
    // Copied before the insertion, so that the defaults are what the user applied, whatever the
    // change does to the record.
    const dia_analysis_model_attributes_t applied = record;
    int id = 0;
    // The lambda gives the model away, so afterwards only id refers to it; 0 means that nothing
    // was inserted.
    const bool isKept = mopChangeWhole("albl_AnalysisProgressModel", [&] {
        if (analysis::ModelSet_i* const all = library().GetModelSet()) id = all->Insert(std::move(model));
        models().CommitChanges();
    });
    analysisModelAttributesDefaults = applied;
    analysisModelAttributesDampingDefaults = damping;
    // The model got an identifier but the change was not kept, so a row made for it must not
    // remain in the table.
    if (id && !isKept) analysisModelsTableDeleteRow(id);
    if (!id || !isKept) return false;
    // The import is given a file but no model, so the new model has to be active by then.
    analysisActivateModel(id);
    analysisShowModelsDialog(nullptr);
    if (!isImporting || analysisImportFile(std::exchange(imported, ""))) return true;
    // Deactivated before it is deleted, so that the active model is not one that has gone.
    analysisDeactivateModel();  // the user has been told why
    library().GetModelSet()->Delete(id);
    models().CommitChanges();
    return false;
}

// --- Edit

diaAnalysisModelAttributesEdit_ci::diaAnalysisModelAttributesEdit_ci(const DString_c& name, const DString_c& definition)
    : Base_t(name, definition) {
    // Without an active model the dialog is still displayed, but nothing is read into it and Apply
    // returns false.
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (model) ReadFromModel(*model);
    if (!Display(&record)) return;
    showCommon(record.aInFile);
    if (model) GetAndNote(model->GetId());
}

bool diaAnalysisModelAttributesEdit_ci::GetFromObject(const int* id) {  // also after each change, such as an undo
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    // A change of another model must not overwrite what this dialog shows.
    if (!model || model->GetId() != *id) return false;
    // Put aside before the model is read: damping and spectrum that the user has typed but not
    // applied outlast the reading, while the other values become the model's.
    const auto typed = std::pair(damping, spectrum);
    ReadFromModel(*model);
    if (isDampingTyped) std::tie(damping, spectrum) = typed;
    ShowModel(*model, false);
    return true;
}

bool diaAnalysisModelAttributesEdit_ci::Apply() {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (!model) return false;
    diaFieldGetValues();
    // Lives until the method returns, so the commit and the updates after it still fall within its
    // scope.
    const diaModifyRuns_c runs{m_Name.String()};
    if (!ApplyToModel(*model)) return false;
    // Cleared once the model has the values and before the commit, so that a GetFromObject that
    // follows takes the damping from the model again.
    isDampingTyped = false;
    model->Commit();
    if (record.ReapplySecondaryFilter) model->ReapplySecondaryFilter();
    model->Refresh();
    models().CommitChanges();
    analysisOnModelChanged(model->GetId());
    analysisModelsTableFollowModel();
    diaNoteTakenFields(m_Name.String());
    return true;
}

// --- Looking for a file that names and fills the model

std::string fileFilter(const std::string& preferred) {
    // Builds pairs of description and pattern, each part closed by a bar, with one more bar at the
    // end. A preferred engine A with .x gives "A (*.x)|*.x|(*.*)|*.*||". When the preferred engine
    // has no entry, the pattern for all files comes first instead.
    std::string filter;
    bool isFound = false;
    for (const Engine_s& engine : library().GetEngines()) {
        std::string extension, import;
        if (!library().GetEngineProperty(engine.name, "FileExtension", extension) || extension.empty()) continue;
        // For an import an engine has to state "1" for its Import property; otherwise a file
        // extension is enough.
        if (isImporting && (!library().GetEngineProperty(engine.name, "Import", import) || import != "1")) continue;
        const std::string entry = engine.displayName + " (*" + extension + ")|*" + extension + '|';
        const bool isPreferred = engine.name == preferred;
        filter = isPreferred ? entry + filter : filter + entry;
        isFound |= isPreferred;
    }
    return isFound ? filter + "(*.*)|*.*||" : "(*.*)|*.*|" + filter + '|';
}

void setName(const std::string& name) {
    if (diaGetDialogManager()) diaGetDialogManager()->SendCommandData(browsing, "CMD_SET_MODEL_NAME", const_cast<char*>(name.c_str()));
}

// From "jobs/v1.2/frame.b.std" it keeps the whole path, sends ".std" to choose the engine and
// "frame.b" as the name. A null file empties the path and the name.
int onImportFile(const char* file) {
    std::string name = file ? file : "";
    imported = name;
    if (const size_t slash = name.find_last_of("/\\"); slash != name.npos) name.erase(0, slash + 1);
    // Searched after the folders are cut off, so that a dot in a folder's name is not taken for an
    // extension.
    if (const size_t dot = name.rfind('.'); dot != name.npos) {
        const std::string extension = name.substr(dot);
        diaGetDialogManager()->SendCommandData(browsing,
                                               isImporting ? "CMD_SET_IMPORT_ENGINE_BY_FILE_EXTENSION" : "CMD_SET_ENGINE_BY_FILE_EXTENSION",
                                               const_cast<char*>(extension.c_str()));
        name.erase(dot);
    }
    setName(name);
    return 0;
}

int diaBrowseAnalysisModelFileBCB(const char* dialog, const char* field) {
    const std::string start = db_get_project_directory_name();
    const diaCurrentDialogScope_c scope{dialog};
    if (!scope) return FNK_ERROR_REFUSED;
    // Must be set before a selection is opened, because the callback receives only the file.
    browsing = dialog;
    if (field && std::string_view(field) == "export_folder") {
        char folder[1024] = "";
        if (kit_dad_directorybrowser("albl_browse_ad_export_folder_title", start.c_str(), folder, sizeof folder) == 1) {
            const std::string chosen = folder;
            // Without a slash the search yields npos, and adding 1 wraps to 0, so the whole text
            // becomes the name.
            setName(chosen.substr(chosen.find_last_of("/\\") + 1));
        }
        return 0;
    }
    char engine[256] = "";
    diaGetFieldValue("optMenuADEngine", engine);
    const std::string filter = fileFilter(*engine ? engine : analysisModelAttributesGetDefaultEngine());
    kit_dad_setfileselectionparameters(start.c_str(), filter.c_str(), "");
    return kit_dad_displayfileselectionbox("albl_browse_ad_import_file_title", onImportFile);
}

}  // namespace

DA_CALLBACK(diaBrowseAnalysisModelFileBCB);

bool analysisModelAttributesOpen(const char* action) {
    const std::string_view wanted = action ? action : "";
    isImporting = wanted == "new_import";
    // Drops the file of an earlier import that was never applied.
    imported.clear();
    diaDialogManager_c* const manager = diaGetDialogManager();
    if (!manager || (wanted != "new" && wanted != "new_import" && wanted != "edit")) return false;
    const char* const dialog = wanted == "edit" ? analysisEditDialog : analysisNewDialog;
    if (!manager->ShowDialog(dialog, definition_)) return false;
    // Comes after the dialog is shown, because the callback sends its commands there. Its result
    // doesn't matter: without a file the dialog stays open and Apply refuses.
    if (isImporting) diaBrowseAnalysisModelFileBCB(dialog, "import_file");
    return true;
}
