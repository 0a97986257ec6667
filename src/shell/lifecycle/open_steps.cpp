#include "shell/lifecycle/open_steps.h"

#include <regex>
#include <utility>
#include <vector>

#include "ambra/attributes.h"
#include "analysis/dialogs/combination_generation.h"
#include "analysis/dialogs/part_defaults.h"
#include "analysis/loads/combination_factors.h"
#include "analysis/loads/current_load_group.h"
#include "analysis/loads/load_membership.h"
#include "analysis/manager/engine_messages.h"
#include "analysis/manager/model_manager.h"
#include "analysis/manager/models_dialog.h"
#include "analysis/manager/result_view.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "base/options/opt_model_files.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "calvix/analysis.h"
#include "calvix/surroundings.h"
#include "catalogs/components/element_catalog.h"
#include "catalogs/components/user_connections.h"
#include "catalogs/profiles/edited_preview.h"
#include "components/inp/input_definitions.h"
#include "corpa/records/crud.h"
#include "dialogs/attributes/attribute_files.h"
#include "dialogs/attributes/attribute_sets.h"
#include "dialogs/model/project_properties.h"
#include "dialogs/object/assembly_dialogs.h"
#include "dialogs/object/definitions/conflicts.h"
#include "dialogs/object/object_dialogs.h"
#include "dialogs/object/rebar_warnings.h"
#include "dialogs/options/option_files.h"
#include "dialogs/questions/questions.h"
#include "drawings/attributes/attribute_sets.h"
#include "drawings/editor/command_groups.h"
#include "drawings/production/drawing_list_dialog.h"
#include "fabrication/nc/pop_marks.h"
#include "fabrication/nc/scribing.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/find_files.h"
#include "fundora/log.h"
#include "fundora/process.h"
#include "fundora/property.h"
#include "groups/applied_representation.h"
#include "groups/object_group_files.h"
#include "model/components/component_editor.h"
#include "model/lifecycle/model_state.h"
#include "model/lifecycle/numbering_commands.h"
#include "model/lifecycle/side_files.h"
#include "model/operations/check_options.h"
#include "plana/drawings.h"
#include "sharing/sharing_state.h"
#include "shell/lifecycle/new_model.h"
#include "shell/lifecycle/open_model.h"
#include "shell/views/model_views.h"
#include "view/drawers/representation_cache.h"
#include "view/table/view_table.h"
#include "view/world/view_worlds.h"

namespace {

drawings::Drawings_i& drawingLibrary() { return *drawings::Drawings_i::Get(0); }
bool isOn(const char* option) { return optOptions_c::Get().GetBool(option); }

struct Opening_s {
    const cmdOpenModelRequest_t& request;
    int reopenState;
    bool IsReopening() const { return reopenState != 0; }
    bool IsNew() const { return request.kind == 1 && request.fullOpen; }
};

void cmdShowDatabaseVersionMessage(const Opening_s& opening) {
    int before = 0, after = 0;
    if (!opening.request.checkVersion || !models().GetDatabaseVersions(db_get_full_modelname(), before, after) || before == after ||
        getenv("QZT_BATCH_JOB"))
        return;
    std::string text = diaGetLabelText("albl_Database_version_upgrade_information");
    if (shrIsSharedModelWithRuntimeIds()) text += std::string("\n\n") + diaGetLabelText("albl_Old_shared_model_open_message");
    diaShowWarningMessage("warning_message", diaGetLabelText("albl_model_created_with_previous_release"), text.c_str(), "win_message");
    if (!models().AreRebarsValid()) dia_warn_invalid_rebar_geometry();
}

void loadDialogAttributes(const Opening_s& opening) {
    if (opening.IsReopening()) return;
    diaResetDialogRecords();
    diaLoadStandardOptionsForModel(opening.request.kind == 1);
    cmdLoadStandardAttributes(opening.request.fullOpen);
    NcResetPopMarkRules();
    NcResetScribingSettings();  // there need be no standard ones
}

void cmdLoadUserDefinedWeldCrossSections(const Opening_s&) {
    model::catalogs::welds::crosssection::LoadFromFile(
        applJoinPath(sysSystemDirectories_c::GetModelDirectory(), "attributes/UserDefinedWeldCrossSections.udwcs"));
}

void cmdLoadModelViews(const Opening_s& opening) {
    if (!opening.IsReopening()) EditedPreview_c::RemoveSaved();
    jointRemoveSavedEditInstance();
    if (opening.request.fullOpen) {
        diaLoadUsedCustomColors();
        diaLoadAllAttributes("diaObjectRepresentation", "standard");
        applOpenModelViews();
    } else {
        if (isOn("QZ_ENABLE_POUR_MANAGEMENT")) ApplyCheckOption("pours_and_pour_breaks", 0, 0);
        const auto reload = [] {
            drResetRepresentationCache();
            applReloadViews();
        };
        if (opening.IsReopening() && applGetOpenViewIds().empty()) applOpenModelViews();
        if (opening.IsReopening() && !numIsSavingBeforeNumbering()) models().NeedsViewReload(reload);
    }
    if (constexpr int shift = 16; opening.IsNew() && tools::getasynckeystate(shift)) wrld_open_view_from_dialog();
}

void cmdCreateProjectRecord(const Opening_s& opening) {  // a new model has an empty one already
    db_project_c_tag project;
    if (!opening.IsNew() || !models().GetProject(project)) return;
    diaGetProjectProperties(project);
    const std::unique_ptr<productmodel::DbStructCrud_i> writer(productmodel::CrudObject_c::CreateDbStructCrud());
    if (writer->Update(project)) od_read_dialog_record(7, "project");
}

void cmdSetUpPrivileges(const Opening_s& opening) {
    const auto& request = opening.request;
    if (request.kind == 1 || request.fromTemplate) models().SetAttribute(7, "PrivInpSetBy", models().GetCurrentUser());
    if (request.fullOpen || opening.IsReopening()) models().LoadPrivileges();
}

void loadDrawingAttributes(const Opening_s& opening) {
    if (!opening.IsReopening()) {
        InitDrawingAttributeSets();
        gr_counters_reset();
    }
    gr_init_command_groups();
    drawingLibrary().LoadAttributeDefinitions();
    drawingLibrary().LoadDrawingList();
}

void loadDrawingList(const Opening_s& opening) {
    if (opening.IsReopening())
        gr_drawing_list_dialog_suspend_refresh(false);
    else
        gr_drawing_list_load_sort_settings();
}

void cmdRegisterAnalysisCallbacks(const Opening_s& opening) {
    if (opening.IsReopening()) return;
    analysis::Analysis_i& library = *analysis::Analysis_i::Get();
    library.OpenModels();
    library.BeginCallbacks();
    analysis::ModelCallbacks_s& callbacks = library.Callbacks();
    callbacks.currentModel = analysisGetCurrentModelId;
    callbacks.setCurrentModel = analysisSetCurrentModelId;
    callbacks.modelCreated = analysisOnModelCreated;
    callbacks.modelChanged = analysisOnModelChanged;
    callbacks.modelDeleted = analysisOnModelDeleted;
    callbacks.autoRefresh = analysisAutoRefreshEnabled;
    callbacks.partCount = analysisOnObjectCountChanged;
    callbacks.loadCount = analysisOnSecondListCountChanged;
    callbacks.warningCount = analysisOnWarningCountChanged;
    callbacks.displayedModels = analysisListDisplayedModels;
    callbacks.isDisplayed = analysisIsModelDisplayed;
    callbacks.setDisplayed = analysisSetModelDisplayed;
    callbacks.geometryDefaults = analysisGetGeometryDefaults;
    callbacks.passesFilter = loadmPassesFilter;
    analysis::SetFilterRevision(GetObjectGroupRevision);
    callbacks.combinationFactors = diaBuildCombinationFactorTable;
    callbacks.engineMessage = analysisOnEngineMessage;
    callbacks.resultView = analysisShowResultView;
    callbacks.closeResultView = analysisCloseResultView;
    library.EndCallbacks();
    library.SetPartDefaultsCallback(adPartApplyDefaults);
    models().SetLoadCombinationDefaults(lcGetDesignCodeDefaults);
    diaLoadMRestoreCurrentLoadGroup();
}

void cmdImportComponentFiles(const Opening_s& opening) {
    if (!opening.IsNew() && !opening.request.fromTemplate) return;
    static const std::regex componentFile(".*\\.uel");
    for (const std::string& folder : applSplitAtSeparator(optOptions_c::Get().GetString("QZ_UEL_IMPORT_FOLDER"), ';'))
        for (const std::string& file : tools::FindFilesInDirectory(folder, componentFile))
            dia_import_user_joint_file(applJoinPath(folder, file).c_str(), opening.request.fromTemplate);
}

// The names stand in the log with the time that each takes.
struct Step_s {
    const char* name;
    void (*run)(const Opening_s&);
};
const Step_s steps[] = {
    {"01 Surfacing schema", [](const Opening_s&) { drawingLibrary().LoadSurfacingSchema(); }},
    {"02 Version check", cmdShowDatabaseVersionMessage},
    {"03 Load local properties", [](const Opening_s&) { sysLoadProperties(sysModel, optMayModelSet); }},
    {"04 Load .inp files", [](const Opening_s& opening) { opening.IsReopening() ? void() : appl_read_objects_files(); }},
    {"05 Assembly dialogs", [](const Opening_s&) { od_create_assembly_dialogs(); }},
    {"06 Cache ref models", [](const Opening_s&) { models().LoadReferenceCache(); }},
    {"07 Dialog attributes", loadDialogAttributes},
    {"08 Weld catalog", cmdLoadUserDefinedWeldCrossSections},
    {"09 Views", cmdLoadModelViews},
    {"10 Create project", cmdCreateProjectRecord},
    {"11 Privileges", cmdSetUpPrivileges},
    {"12 Parametric macro", [](const Opening_s& opening) { opening.IsReopening() ? void() : appl_refresh_product_components(); }},
    {"13 Drawing attributes", loadDrawingAttributes},
    {"14 Drawing list", loadDrawingList},
    {"15 Analysis", cmdRegisterAnalysisCallbacks},
    {"16 Enable menus", [](const Opening_s&) { cmdUpdateMenuStates(1); }},
    {"17 Component files", cmdImportComponentFiles},
    {"18 Element catalog", [](const Opening_s&) { catalogRefreshComponentCatalog(); }},
    {"19 .NET callbacks", [](const Opening_s& opening) { cmdRunModelLoadedCallbacks(opening.IsReopening()); }},
};

template <class Function>
void runTimed(const std::string& name, Function function) {
    logger::StartClock(name);
    function();
    logger::StopClock();
}

struct LoadedCallback_s {
    std::string name;
    std::function<void()> function;
    bool alsoWhenReopening;
};
std::vector<LoadedCallback_s>& loadedCallbacks() {
    static std::vector<LoadedCallback_s> all;
    return all;
}

}  // namespace

void cmdInitModelEnvironment(const cmdOpenModelRequest_t& request) {
    const std::string file = cmdChooseSideFile(PathDirectoryOf(request.path), "environment.db");
    environment::Initialize([](int level, const std::string& text) { logText(level, text); }, mainReportAssert);
    {
        const msgDatabaseFatalError_c whatIsRead(file);
        environment::InitializeAttributes(PathDirectoryOf(file), tools::GetFileName(file), cmdModelHasUnsavedChanges());
    }
    diaCreateObjectDialogConflicts();
}

void cmdRunOpenSteps(const cmdOpenModelRequest_t& request, int reopenState) {
    const Opening_s opening{request, reopenState};
    for (const auto& [name, run] : steps) runTimed(std::string("Model loaded - ") + name, [&] { run(opening); });
}

void cmdRegisterModelLoadedCallback(const std::string& name, std::function<void()> function, bool alsoWhenReopening) {
    loadedCallbacks().push_back({name, std::move(function), alsoWhenReopening});
}

int cmdRunModelLoadedCallbacks(bool isReopening) {
    const std::vector<LoadedCallback_s> all = loadedCallbacks();  // one may add others
    for (const auto& [name, function, alsoWhenReopening] : all)
        if (!isReopening || alsoWhenReopening) runTimed("Registered model loaded - " + name, function);
    return 1;
}
