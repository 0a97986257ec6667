/*
 * Runs what the dialogs for a new and for an existing analysis model share. Callbacks of the
 * fields turn into commands, which the dialog manager brings to OnCommand, or to OnCommandData
 * when they carry a value. There the fields are read into the record, changed and written back, so
 * a handler that skips the reading would overwrite what was typed. The damping dialog is a second
 * window: it gets copies of the damping values on opening and sends changes back as commands. A
 * map of open dialogs lets other code reach their records.
 */
#include "analysis/attributes/model_attributes_dialog.h"

#include <algorithm>
#include <map>
#include <string_view>
#include <utility>

#include "analysis/attributes/model_attributes_dialogs.h"
#include "analysis/dialogs/model_rules.h"
#include "analysis/manager/analysis_questions.h"
#include "analysis/manager/model_manager.h"
#include "analysis/manager/models_table.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "calvix/analysis.h"
#include "dialogs/attributes/attribute_sets.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_manager.h"
#include "fundora/text.h"
#include "groups/object_group_files.h"

namespace {

using Record_t = dia_analysis_model_attributes_t;
struct dia_analysis_modal_mass_t {
    char name[128];
    double factor;
    int direction;
};
struct dia_analysis_seismic_mass_t {
    char name[128];
    double factor;
};

DA_RECORD(dia_analysis_model_attributes_t);
DA_RECORD(dia_analysis_modal_mass_t);
DA_RECORD(dia_analysis_seismic_mass_t);
DA_RECORD(dia_designcode_table_t);
// The main fields come from the same list as the record, the columns of the tables follow by hand.
// The three factor columns share one member, as the steel, concrete and timber tables use the same
// row type. The empty entry closes the list.
constexpr da_field_t fields[] = {
#define TEXT(member, size, field) DA_FIELD(Record_t, field, member),
#define INTEGER(member, field) DA_FIELD(Record_t, field, member),
#define REAL(member, field) DA_FIELD(Record_t, field, member),
#include "analysis/attributes/model_attributes.inc"
#undef TEXT
#undef INTEGER
#undef REAL
    DA_FIELD(dia_analysis_modal_mass_t, "colModalGroup", name),
    DA_FIELD(dia_analysis_modal_mass_t, "colModalFactor", factor),
    DA_FIELD(dia_analysis_modal_mass_t, "colModalDirection", direction),
    DA_FIELD(dia_analysis_seismic_mass_t, "colSeismicGroup", name),
    DA_FIELD(dia_analysis_seismic_mass_t, "colSeismicFactor", factor),
    DA_FIELD(dia_designcode_table_t, "colDesignName", name),
    DA_FIELD(dia_designcode_table_t, "SteelFactorValueColumn", value),
    DA_FIELD(dia_designcode_table_t, "ConcreteFactorValueColumn", value),
    DA_FIELD(dia_designcode_table_t, "TimberFactorValueColumn", value),
    DA_FIELD(dia_designcode_table_t, "colDesignUnit", unit),
    DA_FIELD(dia_spectrum_table_t, "columnPeriod", first),
    DA_FIELD(dia_spectrum_table_t, "columnAcceleration", second),
    {}};
DA_DIALOG(diaAnalysisModelAttributes, fields);

// The second text is a menu value that lands in the record where the name of a secondary filter
// would be. Code that reads that member has to test for it before taking it for a file.
constexpr char damping_[] = "diaAnalysisModelDampingDialog", autodetect[] = "___AUTODETECT";

analysis::Analysis_i& library() { return *analysis::Analysis_i::Get(); }

// A property that the library can't give comes back empty, so comparisons with "1" or "2" simply
// fail for such an engine.
std::string propertyOf(const std::string& engine, const char* property) {
    std::string value;
    return library().GetEngineProperty(engine, property, value) ? value : std::string();
}

// The button's label names what the next press does: while the settings are visible it offers
// fewer. A field that belongs to this group must be in the list together with its label or enable
// switch, or it stays behind when the rest is hidden.
void showMoreSettings(bool on) {
    diaFieldSetLabelText("pushbutton_more", diaGetLabelText(on ? "albl_less_settings" : "albl_more_settings"));
    for (const char* field : {"sec_keepaxis_enable", "rules_enable", "curved_mode_enable", "twinprofiles_enable", "txtLblAxisLocation",
                              "txtLblEndReleaseMethod", "automatic_update_enable", "model_merge_enable", "rigidlinks_enable",
                              "sec_keepaxis", "pushbutton_rules", "curved_mode", "twinprofiles", "optMnuAxisLocation",
                              "chkButEndReleaseByJoint", "automatic_update", "ADModelMerge", "rigidlinks", "more_group"})
        diaSetFieldAttributeFlag(field, diaFieldVisible, on);
}

// --- Callbacks: a command for the dialog that they come from. What the user has chosen stands, whatever the dialog makes of it.

int send(const char* dialog, const char* command, void* data = nullptr) {
    // The data pointer decides which handler gets the command: OnCommand without it, OnCommandData
    // with it. Without a manager or a dialog name nothing is sent, and the result is 0 all the
    // same.
    if (diaDialogManager_c* const manager = diaGetDialogManager(); manager && dialog)
        data ? manager->SendCommandData(dialog, command, data) : manager->SendCommand(dialog, command);
    return 0;
}

// Reads the field in the dialog that the callback came from, which the scope makes current. The
// receiver gets the address of a local variable, so it must use the number at once and not keep
// the pointer.
int sendValue(const char* dialog, const char* field, const char* command) {
    int32_t value = 0;
    const diaCurrentDialogScope_c scope{dialog};
    return scope && diaGetFieldValue(field, &value) ? send(dialog, command, &value) : 0;
}

int diaAnalysisEngineCB(const char* dialog) { return send(dialog, "CMD_ANALYSIS_ENGINE_CHANGED"); }
int diaAnalysisCreationMethodCB(const char* dialog) { return send(dialog, "CMD_CREATION_METHOD_CHANGED"); }
int diaADModelMergeVCB() { return 0; }
int diaCombinationMethodCB(const char* dialog) { return sendValue(dialog, "CombinationMethod", "CMD_CHECK_COMBINATION_METHOD"); }
int diaSpectrumTypeCB(const char* dialog) { return sendValue(dialog, "SpectrumType", "CMD_CHECK_SPECTRUM_TYPE"); }

int diaSeismicTypeCB(const char* dialog) {
    // The number itself is not used. A pointer is needed because the command is handled in
    // OnCommandData, and null would send it to OnCommand.
    int none = 0;
    return send(dialog, "CMD_SEISMIC_TYPE_CHANGED", &none);
}

int diaDisplayDampingDialogBCB(const char* dialog) { return send(dialog, "CMD_DISPLAY_DAMPING_DIALOG"); }

// No flag remembers the state. The visibility of one field out of the group stands for all of
// them, so that field has to stay in the list of showMoreSettings.
int diaAnalysisModelMoreBCB(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    int32_t isVisible = 0;
    if (scope && diaGetFieldAttribute("optMnuAxisLocation", diaFieldVisible, &isVisible)) showMoreSettings(!isVisible);
    return 0;
}

// Buttons that add or remove are known by the end of their names, and the caller says which table
// is meant. For the copy buttons the name alone decides: "copymodalanalysis" fills the seismic
// table and "copyseismic" the modal one. The result is the same on each path, so it doesn't tell
// whether rows have changed.
int onMassButton(const char* dialog, const char* button, bool modal) {
    const diaCurrentDialogScope_c scope{dialog};
    const std::string_view name = button ? button : "";
    if (!scope) return FNK_ERROR_REFUSED;
    if (name.ends_with("add")) analysisAddSelectedMasses(modal);
    if (name.ends_with("remove")) analysisRemoveSelectedMasses(modal);
    if (name == "copymodalanalysis") analysisCopyMasses(false);
    if (name == "copyseismic") analysisCopyMasses(true);
    return FNK_ERROR_REFUSED;
}

int onSeismicMass(const char* dialog, const char* button) { return onMassButton(dialog, button, false); }
int onModalMass(const char* dialog, const char* button) { return onMassButton(dialog, button, true); }

// The name of the menu picks the command, and through it the material: the concrete menu with code
// 3 ends in ChangeDesignCodeFactors(2, 3). Other menus send nothing.
int diaSteelDesignCodeOptionCB(const char* dialog, const char* field) {
    const std::string_view menu = field ? field : "";
    const char* const command = menu == "Optionmenu_SteelDesingCode"      ? "ChangeDesignCodeFactorsForSteel"
                                : menu == "Optionmenu_ConcreteDesignCode" ? "ChangeDesignCodeFactorsForConcrete"
                                : menu == "Optionmenu_TimberDesignCode"   ? "ChangeDesignCodeFactorsForTimber"
                                                                          : nullptr;
    return command ? sendValue(dialog, field, command) : 0;
}

// Saved sets hold the tables as well.
void onLoadAll(const char* dialog, const char* set, int result) {
    // The hook is registered without naming a dialog, hence the test of the name. A result of 0 is
    // ignored too. The cast only fits the set's name through the void pointer; the handler reads
    // it as constant text.
    const std::string_view name = dialog ? dialog : "";
    if (result && (name == analysisNewDialog || name == analysisEditDialog)) send(dialog, "CMD_LOAD_FROM_FILE", const_cast<char*>(set));
}

void onSaveAll(const char* dialog, const char* set, int result, int) {
    const std::string_view name = dialog ? dialog : "";
    if (result && (name == analysisNewDialog || name == analysisEditDialog)) send(dialog, "CMD_SAVE_TO_FILE", const_cast<char*>(set));
}

// The records belong to the dialog objects, which enter themselves on construction and leave on
// destruction. The transparent comparison allows a search by string_view without making a string.
std::map<std::string, Record_t*, std::less<>> openRecords;  // by the names of their dialogs

}  // namespace

DA_CALLBACK(diaAnalysisEngineCB);
DA_CALLBACK(diaAnalysisCreationMethodCB);
DA_CALLBACK(diaADModelMergeVCB);
DA_CALLBACK(diaCombinationMethodCB);
DA_CALLBACK(diaSpectrumTypeCB);
DA_CALLBACK(diaSeismicTypeCB);
DA_CALLBACK(diaDisplayDampingDialogBCB);
DA_CALLBACK(diaAnalysisModelMoreBCB);
// Two registered names lead to one handler, for the seismic masses here and for the modal ones
// below.
DA_CALLBACK_AS(diaSeismicMassCB, onSeismicMass);
DA_CALLBACK_AS(diaSeismicMassTableCB, onSeismicMass);
DA_CALLBACK_AS(diaModalAnalysisMassCB, onModalMass);
DA_CALLBACK_AS(diaModalAnalysisMassTableCB, onModalMass);
DA_CALLBACK(diaSteelDesignCodeOptionCB);

// The result points into the dialog object, so it must not be kept beyond the life of that dialog.
dia_analysis_model_attributes_t* analysisModelAttributesOf(std::string_view dialog) {
    const auto open = openRecords.find(dialog);
    return open == openRecords.end() ? &analysisModelAttributesDefaults : open->second;
}

diaAnalysisModelAttributesBase_ci::diaAnalysisModelAttributesBase_ci(const DString_c& name, const DString_c& definition)
    : diaCommonDialog_ci(name, definition) {
    adSetRulesStored(false);
    // This must be asked before the own record is entered, as the map is never empty afterwards.
    // With the new dialog open first, it registers the hooks, and the edit dialog then finds one
    // entry and returns early.
    const bool areHooked = !openRecords.empty();  // once, however many are open
    openRecords[name.String()] = &record;
    if (areHooked) return;
    diaRegisterLoadAllCallback(onLoadAll);
    diaRegisterSaveAllCallback(onSaveAll);
}

diaAnalysisModelAttributesBase_ci::~diaAnalysisModelAttributesBase_ci() {
    // Goes by the address and not by the name: if a later dialog of the same name has taken over
    // the entry, that entry stays. The hooks go with the last record.
    std::erase_if(openRecords, [this](const auto& open) { return open.second == &record; });
    if (!openRecords.empty()) return;
    diaUnregisterLoadAllCallback(onLoadAll);
    diaUnregisterSaveAllCallback(onSaveAll);
}

bool diaAnalysisModelAttributesBase_ci::Ok() {
    // When applying is refused, the damping dialog stays open along with this one.
    if (!Apply() || !diaGetDialogManager()) return false;
    diaGetDialogManager()->CloseDialog(damping_);
    return true;
}

bool diaAnalysisModelAttributesBase_ci::OnCommand(const DString_c& command) {
    if (command == "COMMAND_CANCEL") {
        if (!diaGetDialogManager()) return false;
        diaGetDialogManager()->CloseDialog(damping_);
        return true;
    }
    if (command == "CMD_DISPLAY_DAMPING_DIALOG") return ShowDampingDialog();
    if (command == "LOAD_MODAL_DAMPING_TABLE_VALUES")
        return diaGetDialogManager()->SendCommandData(damping_, "SET_MODAL_DAMPING_TABLE", &spectrum.modalRatios);
    if (command == "CMD_ANALYSIS_ENGINE_CHANGED") {
        OnAnalysisEngineChanged();
        return true;
    }
    if (command == "REFRESH_TABLE_DATA") return true;  // the kit paints tables by itself
    return diaCommonDialog_ci::OnCommand(command);
}

bool diaAnalysisModelAttributesBase_ci::OnCommandData(const DString_c& command, void* data) {
    // Commands without data are refused here and don't reach the base class.
    if (!data) return false;
    // Copies the sender's value into a member and marks it as not applied yet. The type is that of
    // the target and can't be checked through the void pointer: the sender of the composite points
    // must pass a std::vector<int>, that of the ratios a std::vector<double>. The assignment is
    // also the result, true. The two helpers below trust the sender in the same way, so each
    // branch may call only the one that fits its command.
    const auto take = [&]<class T>(T& target) {
        target = *static_cast<T*>(data);
        return isDampingTyped = true;
    };
    const auto text = [data] { return static_cast<const char*>(data); };
    const auto number = [data] { return *static_cast<int*>(data); };
    if (command == "SET_DAMPING_DATA") return take(damping);
    if (command == "SET_MODAL_DAMPING_TABLE_RATIO") return take(spectrum.modalRatios);
    if (command == "SET_COMPOSITE_DAMPING_TABLE_POINT") return take(spectrum.points);
    if (command == "SET_COMPOSITE_DAMPING_TABLE_RATIO_X") return take(spectrum.ratiosX);
    if (command == "SET_COMPOSITE_DAMPING_TABLE_RATIO_Y") return take(spectrum.ratiosY);
    if (command == "SET_COMPOSITE_DAMPING_TABLE_RATIO_Z") return take(spectrum.ratiosZ);
    if (command == "CMD_CHECK_COMBINATION_METHOD") {
        constexpr int asce = 4;
        // Both factors can be edited with method 4 only; with 3, for instance, they are greyed.
        for (const char* field : {"TextASCEf1", "TextASCEf2"}) diaSetFieldAttributeFlag(field, diaFieldSensitive, number() == asce);
        return true;
    }
    if (command == "CMD_CHECK_SPECTRUM_TYPE") {
        ShowSpectrumColumnLabel(number());
        return true;
    }
    if (command == "ChangeDesignCodeFactorsForSteel") return ChangeDesignCodeFactors(1, number());
    if (command == "ChangeDesignCodeFactorsForConcrete") return ChangeDesignCodeFactors(2, number());
    if (command == "ChangeDesignCodeFactorsForTimber") return ChangeDesignCodeFactors(5, number());
    if (command == "CMD_SEISMIC_TYPE_CHANGED") {
        // Brings the newly chosen type into the record before the dependent fields are updated.
        diaFieldGetValues();
        UpdateSeismicFields();
        return true;
    }
    if (command == "CMD_SAVE_TO_FILE") return SaveTablesToFile(text());
    if (command == "CMD_LOAD_FROM_FILE") return LoadTablesFromFile(text());
    if (command == "CMD_SET_MODEL_NAME") {  // what the user has typed elsewhere stays
        if (const diaCurrentDialogScope_c scope{m_Name}; scope && diaFieldGetValues()) {
            tools::CopyUtf8(record.ModelName, text());
            diaFieldSetValues();
        }
        return false;
    }
    if (command == "CMD_SET_ENGINE_BY_FILE_EXTENSION") {
        SetEngineByFileExtension(text(), false);
        return false;
    }
    if (command == "CMD_SET_IMPORT_ENGINE_BY_FILE_EXTENSION") {
        SetEngineByFileExtension(text(), true);
        return false;
    }
    return diaCommonDialog_ci::OnCommandData(command, data);
}

// The order matters: the menus get their entries before the last call writes the record into the
// fields, and filling the filter menus also changes the record. Were the fields set earlier, they
// would show values from before that.
void diaAnalysisModelAttributesBase_ci::ShowModel(analysis::AnalysisModel_i& model, bool onlyImport) {
    FillEngineMenu(onlyImport);
    RefreshDesignCodes(model);
    FillFilterMenus(model);
    // Hides the additional settings on the first showing only. Later calls leave them as the user
    // has them.
    if (!std::exchange(isShown, true)) showMoreSettings(false);
    FillMassTables(model);
    diaFieldSetValues();
}

// True means that the name is free now, which may have cost another model: it's deleted here,
// before the caller goes on. The model's own id is left out of the search, so it can keep its
// name.
bool diaAnalysisModelAttributesBase_ci::ConfirmModelName(int own, const std::string& wanted) {
    if (wanted.empty()) {
        kit_dad_displayquestiondialog("albl_Error", "main_frame", "warning", "albl_Er_EmptyStringInModelNameNotAllowed", "albl__OK",
                                      nullptr, nullptr, nullptr, nullptr, nullptr);
        if (diaIsDialogDisplayed(std::string(analysisNewDialog)))
            diaSelectDialogField("diaAnalysisModelAttributesNew:txtFldAnalysisModelName");
        return false;
    }
    analysis::ModelSet_i* const all = library().GetModelSet();
    // Without a model set the list is empty, so the search ends at once and the null pointer is
    // never used.
    const Ids_t ids = all ? all->GetIds() : Ids_t();
    // Case doesn't count: "Frame" clashes with "FRAME".
    const auto other =
        std::ranges::find_if(ids, [&](int id) { return id != own && tools::EqualIgnoringCase(all->Get(id)->GetName(), wanted); });
    if (other == ids.end()) return true;
    // Only the first button, Yes, gives 1. Any other answer stops before the deletion, and a
    // failed deletion refuses the name as well.
    return kit_dad_displayquestiondialog("albl_Replace_model", "main_frame", "win_question", "albl_Er_ModelAlreadyExists", "albl__Yes",
                                         "albl__No", nullptr, nullptr, nullptr, nullptr) == 1 &&
           all->Delete(*other);
}

// --- Engines

void diaAnalysisModelAttributesBase_ci::FillEngineMenu(bool onlyImport) {
    constexpr char second[] = "2";  // the category of those that stand below the line
    std::vector<Engine_s> engines = library().GetEngines();
    // Moves the second category to the end and yields that part. The others are then sorted by
    // name, while this part keeps the library's order. From C, X and A, with X in the second
    // category, come A, C, the line and X.
    const auto behind = std::ranges::stable_partition(engines, [&](const Engine_s& e) { return propertyOf(e.name, "Category") != second; });
    std::ranges::sort(engines.begin(), behind.begin(), {}, &Engine_s::name);
    // The insertion can move the vector's storage, so the range must not be used after it. The
    // line has an empty name and thus the same value as the blank first entry.
    if (!behind.empty()) engines.insert(behind.begin(), {"", "---------"});
    // These arrays only point into the strings of the engines, which therefore must not change
    // until the menu has been filled.
    std::vector<const char*> labels{""}, values{""};
    for (const Engine_s& engine : engines)
        if (!onlyImport || propertyOf(engine.name, "Import") == "1") {
            values.push_back(engine.name.c_str());
            labels.push_back(engine.displayName.c_str());
        }
    diaSetOptionMenuStrings("optMenuADEngine", labels.data(), values.data(), static_cast<int>(labels.size()));
}

void diaAnalysisModelAttributesBase_ci::OnAnalysisEngineChanged() {
    // A temporary model takes the new engine, so that the library can work out the matching design
    // codes without touching a real model. Only those codes are carried over into the dialog.
    const std::unique_ptr<analysis::AnalysisModel_i> model = library().NewModel();
    // Fetches the engine just chosen; the record still holds the previous one until then.
    diaFieldGetValues();
    model->SetEngine(record.AnalysisEngine);
    library().EngineChanged(*model);
    for (const int material : {1, 2, 5}) DesignCode(material) = model->GetDesignCode(material);
    RefreshDesignCodes(*model);
    diaFieldSetValues();
}

// Of the engines that know such files the default one, else the last.
bool diaAnalysisModelAttributesBase_ci::SetEngineByFileExtension(const std::string& extension, bool onlyImport) {
    const diaCurrentDialogScope_c scope{m_Name};
    if (!scope || !diaFieldGetValues()) return false;
    const std::string standard = analysisModelAttributesGetDefaultEngine();
    std::string chosen;
    for (const Engine_s& engine : library().GetEngines()) {
        if (!tools::EqualIgnoringCase(propertyOf(engine.name, "FileExtension"), extension) ||
            (onlyImport && propertyOf(engine.name, "Import") != "1"))
            continue;
        // If the engine already set knows the extension, it stays, even when the default engine
        // would fit too. False means that nothing was changed, not that something failed.
        if (engine.name == record.AnalysisEngine) return false;
        // Later engines replace earlier ones until the default is found. If A, B and C all fit and
        // B is the default, the result is B; if the default doesn't fit, it's C. The test for
        // empty lets the first match in when no default is set, since both texts would be equal
        // then.
        if (chosen != standard || chosen.empty()) chosen = engine.name;
    }
    if (chosen.empty()) return false;
    tools::CopyUtf8(record.AnalysisEngine, chosen);
    return diaFieldSetValues();
}

// --- Filters

void diaAnalysisModelAttributesBase_ci::FillFilterMenus(analysis::AnalysisModel_i& model) {
    // One list serves both menus, and the texts passed along separate the kinds of files in it. It
    // has to outlive the calls of fill, which store pointers into it.
    std::vector<std::string> files;
    diaListAttributeFiles(".SObjGrp", true, nullptr, files);
    diaListAttributeFiles(".ObjGroup", true, "----------------", files);
    diaListAttributeFiles(".msf", false, "-----------------", files);
    const auto fill = [&](const char* menu, bool withAutodetect, std::string wanted, std::span<char> chosen) {
        std::vector<const char*> values{""}, labels{diaGetLabelText("albl_None")};
        const std::string detect = diaGetLabelText("albl_autodetect_secondary_members");
        if (withAutodetect) {
            values.push_back(autodetect);
            labels.push_back(detect.c_str());
        }
        for (const std::string& file : files) {
            values.push_back(file.c_str());
            labels.push_back(file.c_str());
        }
        // A filter that is no longer among the entries is cleared, in the record as well, so the
        // menu falls back to its first entry. The comparison is by text, as one side is a
        // std::string, and it minds case.
        if (std::ranges::none_of(values, [&](const char* value) { return wanted == value; })) wanted.clear();
        tools::CopyUtf8(chosen, wanted);
        diaSetOptionMenuStrings(menu, labels.data(), values.data(), static_cast<int>(values.size()));
    };
    const std::string secondary = model.GetSecondaryFilter();
    fill("ModelFilter", false, model.GetModelFilter(), record.ModelFilter);
    // A named secondary filter wins over autodetection, which counts only when the name is empty.
    fill("secondary_filter", true, secondary.empty() && model.GetSecondaryAutodetect() ? autodetect : secondary, record.SecondaryFilter);
}

// --- Damping

bool diaAnalysisModelAttributesBase_ci::ShowDampingDialog() {
    // The points decide how many rows there are, and ratios missing from a shorter array become 0.
    // Points 3 and 7 with the single X ratio 0.5 give the rows 3, 0.5, 0, 0 and 7, 0, 0, 0.
    const auto at = [](const std::vector<double>& ratios, size_t i) { return i < ratios.size() ? ratios[i] : 0.0; };
    std::vector<dia_composite_ratio_table_t> rows;
    for (size_t i = 0; i < spectrum.points.size(); ++i)
        rows.push_back({spectrum.points[i], at(spectrum.ratiosX, i), at(spectrum.ratiosY, i), at(spectrum.ratiosZ, i)});
    // Needed for the mode count sent below, which should be the one typed now.
    diaFieldGetValues();
    diaDialogManager_c* const manager = diaGetDialogManager();
    // The dialog has to be shown before it can take commands, and the first failure skips the
    // rest. The tables go before the command on editability. The rows are local, so the receiver
    // has to copy them during the call.
    return manager && manager->ShowDialogByName(damping_) && manager->SendCommandValue(damping_, "SET_PARENT_DIALOG_NAME", m_Name) &&
           manager->SendCommandData(damping_, "SET_DAMPING_MODE_COUNT", &record.ModeCount) &&
           manager->SendCommandData(damping_, "SET_DAMPING_DIALOG_DATA", &damping) &&
           manager->SendCommandData(damping_, "SET_MODAL_DAMPING_TABLE", &spectrum.modalRatios) &&
           manager->SendCommandData(damping_, "SET_COMPOSITE_DAMPING_TABLE", &rows) &&
           manager->SendCommand(damping_, "SET_MODAL_TABLE_EDITABILITY");
}
