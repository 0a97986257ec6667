/*
 * Saves the component being edited, under its own name or another, and asks before the editor
 * closes. The paths to a save meet in save(), which checks the dialog file first, keeps the
 * password text out of the saved definition and commits last. Saving under another name takes two
 * steps: the dialog is shown at once, and its button callback later fetches the name, saves,
 * closes the dialog and runs the pending command. That command lives in pendingCommand, so it has
 * to be set before the dialog is shown.
 */
#include "components/editor/save_component.h"

#include <algorithm>
#include <memory>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/tools/dstring.h"
#include "components/editor/component_dialog_files.h"
#include "components/editor/component_names.h"
#include "components/editor/component_versions.h"
#include "corpa/records/component.h"
#include "dialogs/controls/custom_object_list.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/component_dialog_file.h"
#include "dialogs/questions/question.h"
#include "fundora/file.h"
#include "model/components/component_editor.h"
#include "shell/lifecycle/open_questions.h"

struct dia_save_connection_t {
    int32_t unused = 0;
    char name[82]{};
};

namespace {

// The same name is registered with DA_DIALOG below; the two must change together.
constexpr const char* saveAsDialog = "SaveCustomObjectAsDialog";
// The values are handed to the question's buttons and compared with what Ask returns. Yes is 0, so
// an answer must be compared by name and not tested as true or false.
enum Answer_e { Yes, No, Cancel };

// Outlives the call that set it, because the dialog for another name answers later through its
// callback.
std::string pendingCommand;

std::string textOf(const char* key) { return diaGetLabelText(key); }

// Gives an empty string if no object is found for the edited id.
std::string editedName() {
    std::string name;
    const std::unique_ptr<coCommonObject_c> object(models().GetObject(jointGetEditedCustomComponentId()));
    if (object) object->GetProperty("proNAME", name);
    return name;
}

// Looks for instances with this name and the object type of the edited component, so a part and a
// joint that share a name are told apart.
bool isNameUsed(const std::string& name) {
    const int edited = jointGetEditedCustomComponentId();
    return !models().GetInstances(name, models().dbGetObjectType(edited), edited).empty();
}

int ask(const std::string& message, const std::string& title, bool canCancel) {
    diaQuestion_c question;
    question.SetThirdText("warning");
    question.SetTitle(title.c_str());
    question.SetMessage(message.c_str());
    question.SetButton1("albl__Yes", Yes);
    question.SetButton2("albl__No", No);
    if (canCancel) question.SetButton3("albl__Cancel", Cancel);
    return question.Ask();
}

// Replaces the placeholder in the translated message with the path or file name it concerns. An
// answer other than 1 counts as cancelling.
bool askToContinue(const char* messageKey, const char* place, const std::string& is, const std::string& name) {
    std::string message = textOf(messageKey);
    StdStringReplaceAll(message, place, is);
    diaQuestion_c question;
    question.SetThirdText("warning");
    question.SetTitle((textOf("albl_Save_confirmation") + " - " + name).c_str());
    question.SetMessage(message.c_str());
    question.SetButton1("albl_Continue", 1);
    question.SetButton2("albl_Cancel", 0);
    return question.Ask() == 1;
}

std::string inFourLines(const std::string& path) {
    // Rounded up so that at most four lines come out: 255 characters give a length of 64 and lines
    // of 64, 64, 64 and 63. An empty path gives length 0, but then the loop below never runs and
    // never stands still.
    const size_t length = (path.size() + 3) / 4;
    std::string lines;
    for (size_t i = 0; i < path.size(); i += length) lines += (i ? "\n" : "") + path.substr(i, length);
    return lines;
}

// save() stops at NotSaved; with the other two the component itself is saved.
enum DialogFile_e { Written, LeftOut, NotSaved };

// Whether the file of the component's dialog can be written; if not, the user may save the component without it.
DialogFile_e checkDialogFile(const std::string& name) {
    constexpr size_t longestPath = 255;
    const std::string path = componentDialogFilePath(name);
    // The length is tested first, so a path of 255 characters or more is never tried on disk; 254
    // still passes.
    if (path.size() < longestPath && tool_file_is_available(path, "a")) return Written;
    if (!diaAreDialogsEnabled()) return LeftOut;  // nobody is there to be asked, and nothing may be lost
    const bool isTooLong = path.size() >= longestPath;
    // A path that is too long is shown whole, broken into lines; for a file that can't be opened
    // the name is enough.
    const bool goesOn =
        isTooLong ? askToContinue("albl_Dialog_file_name_of_custom_component_is_too_long", "[INP_FILE_PATH]", inFourLines(path), name)
                  : askToContinue("albl_Dialog_file_of_custom_component_is_set_to_read_only", "[INP_FILE_NAME]", name + ".inp", name);
    return goesOn ? LeftOut : NotSaved;
}

// The variable "Password" only hands one over: the definition keeps its hash, and the text goes.
struct Password_s {
    // 0 means that there is no password to hand over, and save() then skips its password steps.
    int parameter = 0;
    std::string text;
};

// Takes the first parameter named "Password" that holds a text which is not empty. An emptied one
// is passed over, so saving again after a successful save does not set an empty password. The text
// is returned as a copy, because save() clears the parameter before it needs the text.
Password_s findPassword() {
    for (const model::ParameterRecord_s& record : models().GetParameterRecords(jointGetEditedCustomComponentId(), DB_PARAMETER))
        if (const auto* text = std::get_if<std::string>(&record.value); record.name == "Password" && text && !text->empty())
            return {record.id, *text};
    return {};
}

// Reads the record afresh and changes its value alone; if it can't be read, nothing is written.
void writePassword(int id, const std::string& text) {
    db_parameter_s parameter;
    if (!models().ReadObjectRecord(id, DB_PARAMETER, parameter)) return;
    parameter.value = text;
    models().db_update_Interface(parameter);
}

bool save(const std::string& name) {
    // Comes before the first change to the model, so a user who cancels here leaves the component
    // as it was.
    if (checkDialogFile(name) == NotSaved) return false;
    const Password_s password = findPassword();
    // Has to come before the component is saved, or the readable text would go into the saved
    // definition.
    if (password.parameter) writePassword(password.parameter, {});
    if (!jointSaveCustomComponent(name.c_str(), 1)) {
        if (password.parameter) writePassword(password.parameter, password.text);  // for the next save
        msgShowInfoLabel("albl_The_component_could_not_be_saved");
        return false;
    }
    // Set after the save has succeeded, and under the name just saved, which may differ from the
    // one the component had.
    if (password.parameter) models().SetPassword(name, password.text);
    diaReloadCustomComponentDialog(name);
    models().CommitChanges();
    return true;
}

// Asks for another name. The dialog does not save by itself: it keeps the save button in step with
// the name and hands the name to diaSaveConnectionBCB on request.
class diaSaveCustomObjectAsDialog_ci : public diaCommonDialog_ci {
public:
    diaSaveCustomObjectAsDialog_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        const std::string edited = editedName();
        // copy() returns the number of characters copied, which is where the terminator goes: a
        // name of 90 characters is cut to 81 and the 0 lands in name[81], the last place.
        record.name[edited.copy(record.name, sizeof record.name - 1)] = 0;
        Display(&record);
        CheckName(edited);
        names.Fill();
    }

    bool OnCommandValue(const DString_c& command, const DString_c& value) override {
        // The result tells whether the button could be set, not whether the name is valid. Other
        // commands are accepted without doing anything.
        return command != "COMMAND_CHECKNAME" || CheckName(value.String());
    }
    bool OnCommand(const DString_c& command) override {
        std::vector<std::string> chosen;
        // Without a selection the name field keeps what it has, and the caller gets false.
        if (command != "COMMAND_GET_SELECTED_CUSTOM_OBJECT_NAME" || !names.GetSelectedStrings(chosen) || chosen.empty()) return false;
        return diaFieldSetString("Name", chosen[0]) && CheckName(chosen[0]);
    }
    // data must point to a std::string of the caller. The name is cut to 81 characters, the most
    // that the record can hold.
    bool OnCommandData(const DString_c& command, void* data) override {
        std::string name;
        if (!data || command != "COMMAND_GET_CUSTOM_OBJECT_NAME" || !diaFieldGetString("Name", name)) return false;
        *static_cast<std::string*>(data) = name.substr(0, sizeof record.name - 1);
        return true;
    }

private:
    // Its own name is no other component's.
    bool CheckName(const std::string& name) {
        // The test for an empty name matters when the edited name is empty too: without it the two
        // would match and allow saving.
        return diaFieldSetAttribute0("exit_save", diaIsValidCustomComponentName(name) || (!name.empty() && name == editedName()));
    }

    dia_save_connection_t record;
    diaCustomObjectListControl_ci names{"diaCustomObjectList"};
};

int diaCustomObjectListCB(const char* dialog) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    return manager && manager->SendCommand(dialog, "COMMAND_GET_SELECTED_CUSTOM_OBJECT_NAME") ? 0 : 8;
}

// Returns 0 when the dialog was closed and 8 otherwise. If fetching the name or saving fails, it
// returns early: the dialog stays open and the pending command is kept for the next try. "forget"
// closes without saving.
int diaSaveConnectionBCB(const char* dialog, const char*, const char* button) {
    const std::string answer = button ? button : "";
    diaDialogManager_c* const manager = diaGetDialogManager();
    std::string name;
    // Evaluated from left to right: the name is filled in by the dialog before save() reads it.
    if (answer == "save" && (!manager || !manager->SendCommandData(dialog, "COMMAND_GET_CUSTOM_OBJECT_NAME", &name) || !save(name)))
        return 8;
    const bool isClosed = (answer == "save" || answer == "forget") && diaCloseDialogByName(dialog);
    diaRunPendingModelCommand();
    return isClosed ? 0 : 8;
}

}  // namespace

DA_RECORD(dia_save_connection_t);
constexpr da_field_t saveFields[] = {DA_FIELD(dia_save_connection_t, "Name", name), {}};
DA_DIALOG(SaveCustomObjectAsDialog, saveFields);
DIA_FACTORY(diaSaveCustomObjectAsDialog_ci);
DA_CALLBACK(diaCustomObjectListCB);
DA_CALLBACK(diaSaveConnectionBCB);
DA_CALLBACK(diaDisplaySaveCustomObjectDialog);
DA_CALLBACK(diaDisplaySaveCustomObjectAsDialog);
DA_CALLBACK(diaDisplayCloseCustomObjectEditorDialog);

void diaSetPendingModelCommand(const char* command) {
    // Null keeps an earlier command, while an unlisted one clears it: after "open", "ExitProgram"
    // leaves nothing pending.
    if (!command) return;
    constexpr std::string_view commands[] = {"save", "save as", "new", "open", "delete"};
    pendingCommand = std::ranges::count(commands, std::string_view(command)) ? command : "";
}

bool diaRunPendingModelCommand() {
    if (pendingCommand != "new" && pendingCommand != "open") return false;
    // Emptied before the call, so that whatever the next question sets off can't run the same
    // command a second time.
    const std::string next = std::exchange(pendingCommand, {});
    return cmdShowCloseConfirmDialog(next);
}

int diaDisplaySaveCustomObjectDialog(const char* next) {
    if (!jointIsCustomComponentEditorOpen()) return 0;
    diaSetPendingModelCommand(next);
    const std::string name = editedName();
    if (isNameUsed(name)) {
        const std::string message = textOf("albl_You_have_custom_elements_with_this_name_in_model_") + "\n" +
                                    textOf("albl_Replace_all_occurences_of_custom_element_in_model_");
        // No means that the existing instances keep their definition, so another name is asked
        // for. The save then happens in the dialog's callback, and the result here tells only
        // whether the dialog was shown.
        if (ask(message, textOf("albl_Save_confirmation") + " - " + name, false) == No) return diaShowDialogByName(saveAsDialog);
    }
    return save(name);
}

int diaDisplaySaveCustomObjectAsDialog(const char* next) {
    if (!jointIsCustomComponentEditorOpen()) return 0;
    diaSetPendingModelCommand(next);
    return diaShowDialogByName(saveAsDialog);
}

int diaDisplayCloseCustomObjectEditorDialog(const char*) {
    if (!jointIsCustomComponentEditorOpen()) return 0;
    const std::string name = editedName();
    const std::string message = isNameUsed(name) ? textOf("albl_You_have_custom_elements_with_this_name_in_model_") + "\n" +
                                                       textOf("albl_Replace_and_save_custom_element_")
                                                 : textOf("albl_Save_custom_element_");
    const int answer = ask(message, textOf("albl_Close_custom_element_editor") + " - " + name, true);
    // Cancelling or a failed save keeps the editor open, so no work is lost. No skips the save and
    // closes.
    if (answer == Cancel || (answer == Yes && !save(name))) return 0;
    jointCloseCustomComponentEditor();
    return 1;
}

bool customComponentAskVersionUpdate(const std::string& component) {
    const int edited = jointGetEditedCustomComponentId();
    if (!edited) return false;
    const std::string question = textOf("albl_Update_Component_version_question");
    const std::string message = textOf("albl_Custom_component_version_is_older_than_current") + "\n" +
                                textOf("albl_Distances_may_not_work_like_in_older_version") + "\n\n" + question;
    // No and Cancel have the same effect: the version mark stays as it is.
    if (ask(message, question + " - " + component, true) != Yes) return false;
    models().MarkVersion(edited);
    return true;
}
