/*
 * Writes, backs up, moves and loads the dialog definitions of custom components, which lie as
 * ".inp" files in a folder of the model, and carries their saved settings along when a component
 * is renamed or comes from another model. componentDialogFilePath gives the place to all that
 * touch such a file. Before a definition is replaced or moved aside, it and its backup are noted
 * for restoring. componentDefineDialog turns the file into an object dialog, or builds one from
 * the component's class when there is no usable file.
 */
#include "dialogs/object/component_dialog_file.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <utility>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/process/appl_path.h"
#include "base/tools/tool_dstring.h"
#include "components/inp/definition_files.h"
#include "components/inp/dialog_frame.h"
#include "corpa/records/component.h"
#include "dialogs/object/component_editor_views.h"
#include "dialogs/object/connections/component_scope.h"
#include "dialogs/object/engine/dialog_names.h"
#include "dialogs/object/engine/records.h"
#include "dialogs/object/object_values.h"
#include "dialogs/questions/questions.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "model/lifecycle/session_files.h"
#include "os/new_file.h"

namespace {

// Made current only while the record or type of a definition is read; the database that was
// current before is set again right after.
constexpr int definitionsDatabase = 2;
// The place in the table is the value type, so entries can't be sorted or merged. The second
// "integer" holds place 24; without it "hook_type" would slip from 25 to 24.
constexpr std::pair<const char*, const char*> types[] = {  // by the type in the parameter table
    {"integer", "number"},
    {"distance", "number"},
    {"string", "text"},
    {"angle", "number"},
    {"material", "text"},
    {"profile", "text"},
    {"bolt_size", "number"},
    {"bolt_standard", "text"},
    {"bolt_type", "number"},
    {"distance_list", "text"},
    {"weld_type", "number"},
    {"chamfer_type", "number"},
    {"welding_site", "number"},
    {"ComponentName", "text"},
    {"YesNo", "number"},
    {"stud_size", "number"},
    {"stud_standard", "text"},
    {"rebar_mesh", "text"},
    {"factor", "number"},
    {"rebar_grade", "text"},
    {"rebar_size", "text"},
    {"ComponentAttributeFile", "text"},
    {"rebar_radius", "text"},
    {"stud_length", "number"},
    {"integer", "number"},
    {"hook_type", "number"},
    {"CrossbarLocation", "number"}};

// Line breaks go too, as a parameter has to stay on one line. The text 3" plate becomes "3'
// plate".
std::string quoted(std::string text) {  // the format has no way to write a quote
    for (char& c : text)
        if (c == '"' || c == '\n' || c == '\r') c = '\'';
    return '"' + text + '"';
}

// An empty answer means that the parameter gets no field, and componentDialogText then gives it no
// row either. That holds for hidden ones and for value types outside the table. A visible string
// parameter P1 without a label gives, in row 4, parameter("P1", "P1", string, text, 4).
std::string parameterLine(const model::ParameterRecord_s& parameter, int row) {
    if (!parameter.visible || parameter.name == "Password") return {};
    // Records other than DB_PARAMETER have no value type to look up and are shown as distances.
    std::pair<const char*, const char*> type = types[1];
    if (parameter.type == DB_PARAMETER) {
        if (parameter.valueType < 0 || parameter.valueType >= std::ssize(types)) return {};
        type = types[parameter.valueType];
    }
    const std::string label = parameter.label.empty() ? parameter.name : parameter.label;
    return "           parameter(" + quoted(label) + ", " + quoted(parameter.name) + ", " + type.first + ", " + type.second + ", " +
           std::to_string(row) + ")\n";
}

// Leaves its brace open; componentDialogText closes it before the next page or at the end.
std::string pageStart(int page) {
    const std::string title = std::string(diaGetLabelText("albl_Parameters")) + " " + std::to_string(page);
    return "       tab_page(\"\", \" " + title + " \", " + std::to_string(page) + ")\n       {\n";
}

// The component itself goes back when the model is closed without a save, and its dialog with it.
void keepSavedState(const std::string& path) {
    // The backup is noted as well, because making a new one overwrites it. Callers do this before
    // they change either file.
    for (const std::string& file : {path, path + "_bak"}) cmdSessionFileRestoreAddItem(file.c_str());
}

// With the places that they would have here, under another name of the component.
std::vector<std::pair<std::filesystem::path, std::filesystem::path>> savedSettings(const std::string& model, const std::string& component,
                                                                                   const std::string& name) {
    namespace fs = std::filesystem;
    // The dot and p_ belong to the comparison, so settings of MyBase aren't taken for those of
    // Base. Renaming Base to Foot pairs standard.p_Base with standard.p_Foot.
    const std::string ending = ".p_" + component;
    const fs::path here = fs::path(db_get_project_directory_name()) / "attributes";
    // Collected before anything is renamed, so that callers don't change the folder while it is
    // being read. A folder that doesn't exist gives an empty list.
    std::vector<std::pair<fs::path, fs::path>> files;
    std::error_code error;
    for (const auto& entry : fs::directory_iterator(fs::path(model) / "attributes", error))
        if (const std::string file = entry.path().filename().string(); file.ends_with(ending))
            files.emplace_back(entry.path(), here / (file.substr(0, file.size() - ending.size()) + ".p_" + name));
    return files;
}

// Seams are asked for first; of the other joints, those that take no secondaries are details.
const char* classOf(const db_component_fields_s& fields, int type) {
    if (type == DB_MACRO) return "coCustomPart";
    if (models().IsSeam(fields.name)) return "coJointUserSeam";
    return models().GetMaxSecondaries(fields.name) ? "coJointUserJoint" : "coJointUserDetail";
}

}  // namespace

// Asking for the path also creates the folder and brings over files from their former place, so
// even a mere lookup can change the disk. A component A/B gets the file A_B.inp, since the slash
// would otherwise name a subfolder.
std::string componentDialogFilePath(const std::string& component) {
    namespace fs = std::filesystem;
    const std::string model = db_get_project_directory_name();
    std::string name = component;  // in a model from elsewhere it may be any text
    std::ranges::replace(name, '/', '_');
    const fs::path folder = fs::path(model) / "CustomComponentDialogFiles", path = folder / (name + ".inp");
    std::error_code error;
    fs::create_directories(folder, error);
    // Files move only while the new place has no definition, so a newer one is never overwritten.
    // Each old file is removed only after its copy succeeded.
    if (const fs::path old = fs::path(model) / (name + ".inp"); fs::exists(old, error) && !fs::exists(path, error))
        for (const char* ending : {"", "_bak"})  // older versions wrote them beside the model
            if (os::CopyFile(old.string() + ending, path.string() + ending)) fs::remove(old.string() + ending, error);
    return path.string();
}

void componentRenameSavedSettings(const std::string& before, const std::string& now) {
    const std::string model = db_get_project_directory_name();
    for (const auto& [file, renamed] : savedSettings(model, before, now)) {
        std::error_code error;
        // Settings that already exist under the new name win; the old file then keeps its name.
        if (!std::filesystem::exists(renamed, error)) std::filesystem::rename(file, renamed, error);
    }
}

void componentTakeSavedSettings(const std::string& otherModel, const std::string& there, const std::string& here) {
    for (const auto& [file, copy] : savedSettings(otherModel, there, here)) {
        if (!tool_exist_file(copy.string())) os::CopyFile(file, copy);  // what this model has of that name stays
    }
}

// Afterwards no definition stands at the path, and an earlier backup has been replaced. When there
// was no definition, the earlier backup stays.
void componentPutDialogFileAside(const std::string& component) {
    const std::string path = componentDialogFilePath(component);
    std::error_code error;  // there is none
    keepSavedState(path);
    std::filesystem::rename(path, path + "_bak", error);
}

std::string componentDialogText(const std::vector<model::ParameterRecord_s>& parameters, const std::string& component, int objectType,
                                bool isDetail) {
    constexpr int rowsOfPage = 25;
    const char* const kind = isDetail ? "detail" : objectType == DB_JOINT ? "joint" : "macro";
    std::string text = "page(\"VorskGirdex\",\"\")\n{\n   " + std::string(kind) + "(1, " + quoted(component) + ")\n   {\n" + pageStart(1);
    int page = 1, row = 1;
    for (const model::ParameterRecord_s& parameter : parameters) {
        if (parameterLine(parameter, row).empty()) continue;
        // A new page starts only when another shown parameter needs it: 25 of them fill one page,
        // and the 26th goes to row 1 of page 2. Parameters without a line don't count.
        if (row > rowsOfPage) {
            text += "       }\n" + pageStart(++page);
            row = 1;
        }
        text += parameterLine(parameter, row++);
    }
    // Closes the last tab page, the component and the outer page, in that order.
    return text + "       }\n   }\n}";
}

// Has to run before the new text is written, while the old one is still in the file. A missing or
// empty file, or one that already equals the new text, makes no backup and no message.
void editorBackupInpFile(const std::string& component, const std::string& next) {
    const std::string path = componentDialogFilePath(component), backup = path + "_bak";
    std::ostringstream old;
    old << std::ifstream(path, std::ios::binary).rdbuf();
    if (old.str().empty() || old.str() == next) return;
    keepSavedState(path);
    if (!os::CopyFile(path, backup)) return;
    std::string message = diaGetLabelText("albl_Backup_file_of_the_inp_created");
    StdStringReplaceAll(message, "[FILE]", component + ".inp_bak");
    StdStringReplaceAll(message, "[FOLDER]", std::filesystem::path(path).parent_path().string());
    diaAskQuestionRemembered("albl_Backup_file_was_created", "main_frame", "win_message", message.c_str(), {"albl__OK"},
                             diaGetLabelText("albl_do_not_show_this_message_again"));
}

bool editorWriteInpFile(const std::vector<model::ParameterRecord_s>& parameters, const std::string& component, int objectType,
                        bool isDetail) {
    const std::string path = componentDialogFilePath(component);
    std::error_code error;
    // Only an existing file is tested, and in append mode, which asks for write access without
    // emptying it.
    if (std::filesystem::exists(path, error) && !tool_file_is_available(path, "a")) return false;  // write-protected
    keepSavedState(path);
    return tools::SaveFile(path, componentDialogText(parameters, component, objectType, isDetail));
}

// A file from elsewhere wins and puts the present one aside. Without it a present file stays, and
// only when there is none is one written from the component's definition.
void componentTakeDialogFile(const std::string& component, const std::string& theirs) {
    const std::string path = componentDialogFilePath(component);
    if (tool_exist_file(theirs)) {
        componentPutDialogFileAside(component);
        os::CopyFile(theirs, path);
    } else if (const int definition = models().FindDefinition(component); definition && !tool_exist_file(path)) {
        const int before = models().SetCurrentDatabase(definitionsDatabase), type = models().dbGetObjectType(definition);
        models().SetCurrentDatabase(before);
        const std::vector<model::ParameterRecord_s> variables = models().GetParameterRecords(definition);
        const bool isDetail = type == DB_JOINT && !models().GetMaxSecondaries(component);
        // With no visible parameter nothing is written, and componentDefineDialog then builds the
        // dialog from the class.
        if (std::ranges::any_of(variables, &model::ParameterRecord_s::visible)) editorWriteInpFile(variables, component, type, isDetail);
    }
}

bool componentDefineDialog(int definition) {
    db_joint_c_tag joint;
    db_macro_c_tag macro;
    if (!models().IsDefinition(definition)) return false;
    const int before = models().SetCurrentDatabase(definitionsDatabase);
    const bool isJoint = models().ReadObjectRecord(definition, DB_JOINT, joint);
    const bool isMacro = !isJoint && models().ReadObjectRecord(definition, DB_MACRO, macro);
    // Set back before the first return that follows, so a definition that is neither joint nor
    // macro doesn't leave the other database current.
    models().SetCurrentDatabase(before);
    if (!isJoint && !isMacro) return false;

    // Refers into one of the two local records. The cast gives both branches the same base type,
    // so that neither record is copied.
    const db_component_fields_s& fields = isJoint ? static_cast<db_component_fields_s&>(joint) : macro;
    if (od_is_model_object_dialog(fields.name)) return false;  // it holds the user's own attributes of grids, phases …
    od_delete_object_dialog(fields.name);                      // before the scope remembers it
    const jointCurrentScope_c restoring;
    const std::string path = componentDialogFilePath(fields.name), className = classOf(fields, isJoint ? DB_JOINT : DB_MACRO);
    const bool allowsMultiple = fields.attributes.Get("ALLOW_MULTIPLE") == model::store::Value_t(1);
    int page = 0;
    const InpComponentFile_s file{.name = path, .path = path, .isCustom = true, .className = className, .allowsMultiple = allowsMultiple};
    // The former dialog is already deleted here, so a file that is absent or fails to load must
    // still end in a dialog: the one built from class and name.
    return (tool_exist_file(path) && applReadInputParameters(file, page)) ||
           appl_create_custom_component_dialog(className, fields.name, allowsMultiple);
}
