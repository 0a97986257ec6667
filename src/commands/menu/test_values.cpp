#include "commands/menu/test_values.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <memory>
#include <string>
#include <vector>

#include "base/kit/fenestra_interface.h"
#include "base/process/appl_path.h"
#include "commands/menu/kit_dumps.h"
#include "corpa/model/model.h"
#include "corpa/records/component.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "dialogs/object/class_dump.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/object/object_dialogs.h"
#include "dialogs/options/appl_property.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "model/operations/selected_objects.h"
#include "shell/settings/appl_macro.h"
#include "shell/startup/appl_startup.h"
#include "shell/windows/view_commands.h"
#include "testing/component_tests.h"
#include "testing/drawing_runs.h"
#include "testing/model_runs.h"
#include "testing/object_search.h"
#include "testing/test_macros.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"
#include "view/table/view_table.h"

namespace {

using Fields_t = std::vector<std::string>;

Fields_t filledFields(const char* text, char separator) { return applSplitAtSeparator(text ? text : "", separator); }

Fields_t allFields(std::string_view text, char separator) {  // empty ones keep their place
    Fields_t fields;
    for (size_t end; (end = text.find(separator)) != text.npos; text.remove_prefix(end + 1)) fields.emplace_back(text.substr(0, end));
    fields.emplace_back(text);
    return fields;
}

int number(const std::string& text) { return std::atoi(text.c_str()); }

std::string firstLine(std::string_view text) { return std::string(text.substr(0, text.find_first_of("\r\n"))); }

void selectObject(int id) { selt_select_object(SELT_ADD, id, 0, sel_get_object_select_type(id)); }

bool isGuid(std::string_view text) {
    return text.size() >= 35 && std::ranges::all_of(std::initializer_list<size_t>{8, 13, 18, 23}, [&](size_t i) { return text[i] == '-'; });
}

void selectByGuid(const std::string& guid) { qztSelectObjectByGuid(tools::AsciiUpper(guid)); }

}  // namespace

void acmd_set_selected_components_number(int wanted) {
    const std::unique_ptr<productmodel::DbStructCrud_i> crud(productmodel::CrudObject_c::CreateDbStructCrud());
    for (const int id : mopGetSelectedObjects()) {
        db_macro_c_tag component;
        component.id = id;
        if (!crud->Read(component)) continue;  // something else
        component.joint_no = wanted;
        crud->Update(component);
    }
    model::Model_i::Get()->CommitChanges();
}

int acmd_test_change_component_number_cb(const char* text) {
    const Fields_t fields = filledFields(text, ' ');
    if (fields.size() < 2) return 0;
    dia_set_object_dialog_class(fields[0].c_str(), number(fields[1]));
    acmd_set_selected_components_number(number(fields[1]));
    return 0;
}

int acmd_test_create_reports_cb(const char* text) {
    for (const std::string& item : filledFields(text, ',')) {
        const Fields_t fields = filledFields(item.c_str(), ';');
        if (fields.empty()) continue;
        const bool selectedOnly = fields.size() > 2 && number(fields[2]);
        qztCreateReportToFile(fields[0].c_str(), fields.size() > 1 ? fields[1].c_str() : nullptr, !selectedOnly);
    }
    return 0;
}

int acmd_test_display_dialog_cb(const char* text) {
    text&& kit_dad_displaydialog_direct(text, text, nullptr);
    return 0;
}

int acmd_test_display_object_dialog_cb(const char* text) {
    if (!text) return 0;
    const std::string_view all = text;
    const size_t blank = all.find(' ');
    const std::string dialog(all.substr(0, blank));
    dia_set_object_dialog_class(dialog.c_str(), blank == all.npos ? 0 : number(std::string(all.substr(blank))));
    dia_open_object_dialog_by_name(dialog.c_str());
    return 0;
}

int acmd_test_dump_class_objects_cb(const char* text) {
    const Fields_t fields = filledFields(text, ',');
    if (fields.size() > 1) acmd_test_dump_class_objects(fields[0].c_str(), fields[1].c_str());
    return 0;
}

int acmd_test_dump_object_def_cb(const char* text) {
    const Fields_t fields = filledFields(text, ',');
    if (fields.size() > 2) od_dump_object_definition(fields[0].c_str(), number(fields[1]), fields[2].c_str());
    return 0;
}

int acmd_test_dump_properties_cb(const char* text) {
    const Fields_t f = allFields(text ? text : "", ',');
    if (f.size() > 5) applDumpOptions(number(f[0]), number(f[1]), number(f[2]), number(f[3]), number(f[4]), f[5].c_str());
    return 0;
}

int acmd_test_execute_macro_code_cb(const char* text) {
    if (!text) return 0;
    std::string path = (std::filesystem::temp_directory_path() / "macroXXXXXX.cs").string();
    const int descriptor = mkstemps(path.data(), 3);
    std::FILE* file = descriptor < 0 ? nullptr : fdopen(descriptor, "w");
    if (!file) return 0;
    const bool isWritten = std::fputs(text, file) >= 0;
    const bool isClosed = std::fclose(file) == 0;
    if (isWritten && isClosed) applRunMacroByName(path.c_str(), 0);
    std::filesystem::remove(path);
    return isWritten && isClosed;
}

int acmd_test_run_macro_with_parameters_cb(const char* text) {
    if (!text) return 0;
    std::string jobs = text;
    std::erase(jobs, '\r');
    std::ranges::replace(jobs, '\n', ',');
    qztRunMacroWithParameters(jobs.c_str());
    return 0;
}

int acmd_test_minimize_model_components_cb(const char* text) {
    if (!text) return 0;
    Fields_t fields = allFields(text, ',');
    fields.resize(std::max<size_t>(fields.size(), 3));
    qztMinimizeModelComponents(number(fields[0]), fields[1].c_str(), number(fields[2]));
    return 0;
}

int acmd_test_open_model_cb(const char* text) {
    text&& qztOpenModel(text);
    return 0;
}

int acmd_test_open_model_check_cb(const char* text) {
    text&& qztOpenModelFromCommandLine(text);
    return 0;
}

int acmd_test_run_macro_cb(const char* text) {
    text&& applRunMacroByName(text, 1);
    return 0;
}

int acmd_test_select_view_by_name_cb(const char* text) {
    if (!text) return 0;
    bool isSelected = false;
    for (const int view : applGetOpenViewIds())
        if (applGetViewName(view) == text) {
            selt_select_object(SELT_ADD, view, 0, SEL_VIEW);
            isSelected = true;
        }
    logPrintf(1, isSelected ? "View %s selected\n" : "View %s NOT selected\n", text);
    return 0;
}

int acmd_test_set_active_analysis_cb(const char* text) {
    if (!text) return 0;
    const Fields_t fields = allFields(text, ';');
    qztSetActiveAnalysis(fields[0].c_str(), fields.size() > 1 ? number(fields[1]) : 1);
    return 0;
}

int acmd_test_set_active_analysis_model_cb(const char* text) {
    text&& qztSetActiveAnalysisModel(text);
    return 0;
}

int acmd_test_shell_execute_cb(const char* text) {
    text&& std::system(text);
    return 0;
}

int acmd_test_loop_macros_cb(const char* text) {
    text&& qztRunMacroInThread(text, 0);
    return 0;
}

int acmd_test_loop_macros_threaded_cb(const char* text) {
    text&& qztRunMacroInThread(text, 1);
    return 0;
}

int acmd_test_write_log_entry_cb(const char* text) {
    if (!text) return 0;
    logPrintf(1, "%s\n", text);
    applFlushLogs();
    std::fflush(stdout);
    std::fflush(stderr);
    return 0;
}

int acmd_zoom_to_object_cb(const char* text) {
    if (!text) return 0;
    const std::string line = firstLine(text);
    selt_unselect_all();
    if (isGuid(text)) {
        selectByGuid("ID" + line);
    } else if (const int id = number(line)) {
        selectObject(id);
        logPrintf(1, "Zooming to object id:%d\n", id);
    } else if (line.starts_with('@')) {
        qztFindObjectsByAssemblyPosition(line.substr(1));
    } else if (line.starts_with('#')) {
        qztFindObjectsByPartPosition(line.substr(1));
    } else if (!line.starts_with("ID")) {
        const std::vector<int> ids = qztCollectObjectIds(text);
        std::ranges::for_each(ids, selectObject);
        logPrintf(1, "Found %d objects\n", static_cast<int>(ids.size()));
    } else {
        qztSelectObjectByGuid(line);
    }
    if (applFitWorkAreaByPartsAll()) model::Model_i::Get()->CommitChanges();
    return 0;
}
