#include "dialogs/model/plan_dialogs.h"

#include <algorithm>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "base/process/appl_path.h"
#include "base/tools/tool_scan.h"
#include "corpa/model/import_plans.h"
#include "corpa/records/service_records.h"
#include "corpa/store/store.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/file_selection.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/model/plan_mode.h"
#include "dialogs/object/attribute_values.h"
#include "dialogs/object/class_dump.h"
#include "dialogs/object/connections/component_scope.h"
#include "dialogs/object/definitions/other_options.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/object/object_dialog_scope.h"
#include "dialogs/object/object_dialogs.h"
#include "dialogs/object/object_values.h"
#include "fundora/directory.h"
#include "fundora/misc.h"
#include "model/operations/interaction.h"
#include "view/manipulation/direct_manipulation.h"
#include "view/selection/selection_table.h"

struct dia_plan_new_t {
    int32_t plan_type = 1000012;
    char plan_name[256] = "import_model";
};
struct dia_plan_remove_t {
    char plan_name[256];
};

namespace {

constexpr char openDialog[] = "plan_open_plan_dialog", newDialog[] = "plan_new_plan_dialog", removeDialog[] = "plan_remove_confirm";
constexpr char list[] = "model_list", extension[] = ".db3";
constexpr da_field_t newFields[] = {DA_FIELD(dia_plan_new_t, "plan_type", plan_type), DA_FIELD(dia_plan_new_t, "plan_name", plan_name), {}};
constexpr da_field_t removeFields[] = {DA_FIELD(dia_plan_remove_t, "plan_name", plan_name), {}};
dia_plan_new_t newPlan;
dia_plan_remove_t toRemove;

model::PlanService_c& plans() { return models().Plans(); }
std::string modelFolder() { return sysSystemDirectories_c::GetModelDirectory(); }

// The name becomes that of a file which is written and deleted, also when it comes from somebody else's model.
bool isPlanName(const std::string& name) {
    return !name.empty() && name.find("..") == name.npos && tool_is_valid_filename(name + extension);
}

int findPlan(const std::string& name) { return isPlanName(name) ? plans().Find(name) : 0; }

void setName(char (&field)[256], const std::string& name) { field[name.copy(field, tools::CutUtf8(name, 255).size())] = 0; }

void setNameField(const std::string& name) {
    if (const diaCurrentDialogScope_c scope{openDialog}) diaFieldSetString("plan_name", name);
    diaPlanRefreshButtons();
}

int typeField() {
    int type = 0;
    return diaFieldGetValue("plan_type", &type) ? type : 0;
}

void fillTypeMenu(bool withAll) {
    std::vector<od_class_info_t> types = od_list_plan_types();
    if (withAll) types.emplace_back().name = msgGetText("j_d", "j_All");
    std::vector<const char*> labels;
    std::vector<int> numbers;
    for (const od_class_info_t& type : types) {
        labels.push_back(type.name.c_str());
        numbers.push_back(type.number);
    }
    diaSetOptionMenuInts("plan_type", labels.data(), numbers.data(), static_cast<int>(types.size()));
}

bool selectTypeOf(int plan) {
    const auto* record = model::store::Db().Get<db_plan_s>(plan);
    const std::vector<od_class_info_t> types = od_list_plan_types();
    if (!record || types.empty()) return false;
    const bool isKnown = std::ranges::count(types, record->kind, &od_class_info_t::number);  // another environment may have other types
    return od_select_current_class(isKnown ? record->kind : types[0].number, od_current_object_dialog());
}

std::string sourceOf(int plan) {
    static std::string file;
    if (models().GetAttribute(plan, "file", file) && !file.empty()) return file;
    file.clear();
    diaFileSelection box;
    box.SetTitleKey("albl_Import_model");
    box.folder = modelFolder();
    box.filter = diaGetLabelText("albl_Models") + std::string(" (*.db1)|*.db1||");
    box.Show([](const char* path) {
        file = path ? path : "";
        return 0;
    });
    return file;
}

}  // namespace

void diaPlanShowOpenDialog(int type) {
    if (!diaShowKitDialog(openDialog, openDialog, nullptr) || !diaSetCurrentDialog(openDialog)) return;
    fillTypeMenu(true);
    diaFieldSetInt("plan_type", type);
    if (!diaPlanFillModelList() && type) {
        diaDeleteKitDialog(openDialog);
        return diaPlanShowNewDialog(type);
    }
    diaSetFieldAttributeFlag("export_pb", diaFieldSensitive, false);
    diaPlanRefreshButtons();
}

void diaPlanShowNewDialog(int type) {
    const std::string name = diaPlanGetNameField();
    if (!diaShowKitDialog(newDialog, newDialog, &newPlan) || !diaSetCurrentDialog(newDialog)) return;
    fillTypeMenu(false);
    setName(newPlan.plan_name, name.empty() || plans().Find(name) ? "import model" : name);
    diaSetFieldValues();
    if (type) diaFieldSetInt("plan_type", type);
}

int diaPlanFillModelList() {
    const diaCurrentDialogScope_c scope(openDialog);
    if (!scope) return 0;
    std::vector<std::string> files = tool_get_dir_files(modelFolder(), std::string("*") + extension);
    std::ranges::sort(files, [](const auto& a, const auto& b) { return tool_strcmp_natural(a.c_str(), b.c_str()) < 0; });
    kit_dad_listclearitems(list);
    int count = 0;
    for (const std::string& file : files) {
        const std::string name = PathRemoveExtension(file);
        const char* const text = name.c_str();
        if (const int plan = plans().Find(name, typeField())) {
            kit_dad_listinsertitems(list, &text, &plan, 1, 0);
            ++count;
        }
    }
    return count;
}

void diaPlanRefreshButtons() {
    if (const diaCurrentDialogScope_c scope{openDialog})
        for (const char* button : {"open_pb", "import_pb", "remove_pb", "properties_pb"})
            diaSetFieldAttributeFlag(button, diaFieldSensitive, diaPlanGetSelectedPlan());
}

std::string diaPlanGetNameField() {
    std::string name;
    if (const diaCurrentDialogScope_c scope{openDialog}) diaFieldGetString("plan_name", name);
    return name;
}

void diaPlanClearNameField() { setNameField(""); }
int diaPlanGetSelectedPlan() { return findPlan(diaPlanGetNameField()); }

int diaPlanCreateImportModel(const std::string& name, int type) {
    const int plan = plans().Create(name, type);
    const auto keep = [&](const std::string& property, const model::store::Value_t& value) {
        models().SetAttribute(plan, property, value);
    };
    if (plan) od_applied_attr_to_db_attr(1, keep, od_current_object_dialog());
    return plan;
}

bool diaPlanShowProperties(int plan) {
    const diaObjectDialogScope_c macros("macro");
    if (!macros || !selectTypeOf(plan) || !od_open_object_dialog(1)) return false;
    const model::store::Attributes_t* const stored = model::store::Db().Find(plan)->attributes.get();
    const auto read = [&](const std::string& name, od_kind_e kind, od_value_s& value, const std::string&) {
        const model::store::Value_t* property = stored ? stored->Get(name) : nullptr;
        property ? value.Set(kind, *property) : value.Unset();
    };
    jointShowValues(plan, 1, read);
    return true;
}

bool diaPlanModifyProperties(int plan) {
    const auto* record = model::store::Db().Get<db_plan_s>(plan);
    if (!record || record->kind != od_get_current_class_number(od_current_object_dialog())) return false;
    const auto write = [=](const std::string& name, const model::store::Value_t& value) {
        model::store::Db().SetAttribute(plan, name, od_is_unset(value) ? std::nullopt : std::optional(value));
    };
    od_find_class_and_apply(1, od_current_object_dialog());
    od_dial_attr_to_db_attr(1, write, od_current_object_dialog());
    models().CommitChanges();
    return true;
}

bool diaPlanImport(int plan) {
    const std::string source = sourceOf(plan);
    if (source.empty()) return false;
    const auto speakAsHere = [&](model::store::Store_c& other) {
        std::vector<diaObjectOfOthers_s> objects;
        for (const int id : other.Ids()) objects.push_back({&other, id});
        diaTakeOptionsOfModel(tool_get_dir_from_filename(source), objects);
    };
    if (!plans().Select(plan) || !model::ImportPlan(source, speakAsHere)) {
        msgShowMessage1Dialog("dialog_err", "plan_not_imported", source, msgError);
        return false;
    }
    models().CommitChanges();  // decisions that were about an older state are gone
    return true;
}

// ---- Fields and buttons

namespace {

int dia_open_plan_list_cb() {
    std::vector<int> keys;
    std::vector<std::string> names;
    dad_listgetselecteditems(list, &keys);
    if (keys.size() == 1 && kit_dad_listitemstostrings(list, keys.data(), 1, &names) == FNK_ERROR_OK) setNameField(names[0]);
    return 0;
}

int dia_open_plan_update_list_cb() {
    diaPlanFillModelList();
    return 0;
}

int dia_plan_selection_cb() {
    diaPlanRefreshButtons();
    return 0;
}

int dia_open_plan_new_cb() {
    diaPlanShowNewDialog(typeField());
    return 0;
}

int dia_new_plan_ok_cb() {
    diaGetFieldValues();
    const diaObjectDialogScope_c macros("macro");
    od_select_current_class(newPlan.plan_type, od_current_object_dialog());
    const std::string name = newPlan.plan_name;
    if (!isPlanName(name) || plans().Find(name)) {
        diaDisplayKitDialog("plan_name_invalid", "plan_name_invalid", nullptr);
        return 0;
    }
    const int plan = diaPlanCreateImportModel(name, newPlan.plan_type);
    if (!plan) return 0;
    plans().Select(plan);
    models().CommitChanges();
    selt_unselect_all();
    if (!plans().Close(true)) msgShowMessageDialog("dialog_err", "plan_not_saved");
    diaPlanLeavePlanMode();
    diaDeleteKitDialog(newDialog);
    diaPlanShowOpenDialog(newPlan.plan_type);
    setNameField(name);
    return 0;
}

int takeUpSelectedPlan() {
    const int plan = diaPlanGetSelectedPlan();
    if (!plan) return 0;
    plans().Select(plan);
    ResetInteractiveState();
    das_sendmessage("INTERRUPT");
    dmSetViewNotifications(0);
    return plan;
}

int dia_open_plan_open_cb() {
    const int plan = takeUpSelectedPlan();
    if (!plan) return 0;
    selt_unselect_all();
    if (!plans().Open(plan)) {
        dmSetViewNotifications(1);
        msgShowMessage1Dialog("dialog_err", "plan_not_read", diaPlanGetNameField() + extension, msgError);
        return 0;
    }
    diaPlanEnterPlanMode();
    diaDeleteKitDialog(openDialog);
    return 0;
}

int dia_open_plan_import_cb() {
    const int plan = takeUpSelectedPlan();
    if (!plan) return 0;
    if (diaPlanImport(plan)) diaDeleteKitDialog(openDialog);
    dmSetViewNotifications(1);
    return 0;  // no plan is open, whose closing would do it
}

int dia_open_plan_export_cb() {
    if (const int plan = diaPlanGetSelectedPlan()) {
        plans().Select(plan);
        diaDeleteKitDialog(openDialog);
    }
    return 0;
}

int dia_open_plan_remove_cb() {
    setName(toRemove.plan_name, diaPlanGetNameField());
    if (diaShowKitDialog(removeDialog, removeDialog, &toRemove)) diaSetFieldAttributeFlag("plan_name", diaFieldSensitive, false);
    return 0;
}

int dia_plan_confirmed_remove_cb() {
    const std::string name = toRemove.plan_name;
    if (const int plan = findPlan(name); plan && models().DeleteObject(plan)) {
        StdFsRemove(applJoinPath(modelFolder(), name + extension));
        diaDeleteKitDialog(removeDialog);
        models().CommitChanges();
    }
    diaPlanFillModelList();
    diaPlanClearNameField();
    return 0;
}

void hideButtonsOfProperties(std::initializer_list<std::string_view> buttons) {  // the dialog serves new plans and existing ones
    if (const diaCurrentDialogScope_c scope{od_current_kit_dialog().c_str()})
        for (const char* button : {"OK_button", "apply_button", "modify_and_close_button", "modify_button", "on_off_button", "get_button"})
            diaSetFieldAttributeFlag(button, diaFieldVisible, !std::ranges::count(buttons, button));
}

int dia_plan_properties_cb(const char*, const char*, const char* tag) {
    if (tag && tag == std::string_view("new")) {
        diaGetFieldValues();
        if (dia_set_object_dialog_class("macro", newPlan.plan_type) && od_open_object_dialog(1))
            hideButtonsOfProperties({"modify_and_close_button", "modify_button", "on_off_button", "get_button"});
    } else if (const int plan = diaPlanGetSelectedPlan(); diaPlanShowProperties(plan)) {
        const diaObjectDialogScope_c macros("macro");
        selectTypeOf(plan);
        hideButtonsOfProperties({"OK_button", "apply_button"});
    }
    return 0;
}

}  // namespace

DA_RECORD(dia_plan_new_t);
DA_RECORD(dia_plan_remove_t);
DA_DIALOG(plan_new_plan_dialog, newFields);
DA_DIALOG(plan_remove_confirm, removeFields);
DA_CALLBACK_AS(dia_open_plan_open_activ_cb, dia_open_plan_open_cb);
DA_CALLBACK(dia_open_plan_list_cb);
DA_CALLBACK(dia_open_plan_update_list_cb);
DA_CALLBACK(dia_plan_selection_cb);
DA_CALLBACK(dia_open_plan_new_cb);
DA_CALLBACK(dia_new_plan_ok_cb);
DA_CALLBACK(dia_open_plan_open_cb);
DA_CALLBACK(dia_open_plan_import_cb);
DA_CALLBACK(dia_open_plan_export_cb);
DA_CALLBACK(dia_open_plan_remove_cb);
DA_CALLBACK(dia_plan_confirmed_remove_cb);
DA_CALLBACK(dia_plan_properties_cb);
