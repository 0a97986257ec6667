/*
 * Collects the steps of users who take part, writes them to a log and prepares a mail with the
 * packed log. Startup or the participation dialog installs record as the macro callback. It
 * gathers entries in memory, and save appends them to the log when there are enough, before
 * viewing and at exit. A counter in the registry keeps the number of logged entries across
 * sessions; when it passes a threshold, the user is asked to send. A prepared mail removes the log
 * and sets the counter back.
 */
#include "misc/interaction/user_feedback.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "fundora/file.h"
#include "fundora/misc.h"
#include "fundora/process.h"
#include "fundora/text.h"
#include "os/machine.h"
#include "scriva/macro.h"

namespace {

constexpr const char *dialogName = "dia_user_experience", *sendingDialog = "UserFeedbackDataSending";

std::vector<std::string> collected;  // not yet in the log
// Lives in memory, so a new session starts again from the option, whatever was put off before.
int sendingThreshold = 0;            // 0: not set yet

optOptions_c& options() { return optOptions_c::Get(); }

int setting(const char* name) {
    int value = 0;
    return diaGetRegistryInt("Common", "UserFeedbackProgram", name, &value) ? value : 0;
}

void setSetting(const char* name, int value) { diaSetRegistryInt("Common", "UserFeedbackProgram", name, value); }
// Read from the registry at each call, so an answer given in the dialog counts at once. A missing
// value means no.
bool takesPart() { return setting("_Acceptance") != 0; }

std::string logFile() {
    const std::string folder = options().GetString("QZ_LOGPATH");
    return applJoinPath(folder.empty() ? options().GetString("QZ_RUNPATH") : folder, "UserFeedbackLog.txt");
}

int sendingInterval() { return options().GetInt("QZ_AUTOMATIC_USER_FEEDBACK_SENDING_INTERVAL"); }

std::string description() {  // of the installation and the computer
    const os::Machine_s machine = os::DescribeMachine();
    const std::string line = "--------------------\n";
    std::string text = line + "Version: " + unx_get_version_label_text() + "\nBuild number: " + unx_get_build_number_text() +
                       "\nRevision date: " + unx_get_revision_date_text() + "\nLanguage: " + kit_das_getcurrentlanguage() +
                       "\nEnvironment: " + options().GetString("QZ_ENVIRONMENT_INI") + "\n" + line + "System: " + machine.system + " " +
                       machine.release + "\nArchitecture: " + machine.architecture + "\n";
    // 8589934592 bytes are written as 8388608 kB. With 0 bytes the line is left out.
    if (machine.memoryBytes) text += "Amount of RAM: " + std::to_string(machine.memoryBytes / 1024) + " kB\n";
    if (!machine.graphics.empty()) text += "Display adapter model: " + machine.graphics + "\n";
    return text + line;
}

bool save() {
    if (!takesPart()) return false;
    ToolFilePtr file = tool_open(logFile(), "a");
    if (!file) return false;
    bool isWritten = true;
    for (const std::string& text : collected) isWritten &= tool_fwrite(text, file.get());
    // Closing is checked too, since buffered text may fail to reach the file only then. After a
    // failure the counter and collected stay unchanged, and the next save tries again.
    if (!tool_close(file) || !isWritten) return false;
    // Counts entries, not lines: a whole description adds one.
    setSetting("_DataCounter", setting("_DataCounter") + int(collected.size()));
    collected.clear();
    return true;
}

// What users type is theirs: of set("dialog", "field", "Jane Doe") only the names are kept.
std::string withoutValues(const std::string& line) {
    // The number tells how many arguments are kept, counted from the first. A verb that is not
    // listed keeps none, so its line ends as the verb with empty parentheses.
    constexpr std::pair<std::string_view, int> namesOf[] = {{"action", 2}, {"push", 2},     {"set", 2},    {"tab", 2},  {"cell", 2},
                                                            {"select", 2}, {"activate", 2}, {"option", 2}, {"menu", 2}, {"close", 1}};
    const size_t open = line.find('(');
    if (open == line.npos) return line;
    const std::string_view verb = tools::Trimmed(std::string_view(line).substr(0, open));
    const auto known = std::ranges::find(namesOf, verb, &std::pair<std::string_view, int>::first);
    size_t end = open + 1;
    bool isQuoted = false;
    // Stops at the comma or parenthesis behind the last argument to keep. In the example above,
    // left falls from 2 to 1 at the first comma and to 0 at the second, which gives set("dialog",
    // "field"). A comma inside quotes does not count.
    for (int left = known == std::end(namesOf) ? 0 : known->second; left > 0 && end < line.size(); ++end) {
        if (line[end] == '"') isQuoted = !isQuoted;
        if (!isQuoted && (line[end] == ')' || (line[end] == ',' && --left == 0))) break;
    }
    return line.substr(0, end) + ')';
}

void record(const std::string& line, const std::string& time) {
    if (!takesPart()) return;
    // A new log begins with the description. Entries in memory or a counter above 0 show that this
    // one has already begun.
    if (collected.empty() && setting("_DataCounter") == 0) collected.push_back(description());
    collected.push_back(time + "; " + withoutValues(line) + "\n");
    // With an interval of 10 the eleventh entry leads to a save. Without a successful save the
    // counter has not grown, so the question of sending does not arise.
    if (int(collected.size()) <= options().GetInt("QZ_AUTOMATIC_USER_FEEDBACK_SAVING_INTERVAL") || !save()) return;
    if (!sendingThreshold) sendingThreshold = sendingInterval();
    if (setting("_DataCounter") > sendingThreshold && !options().GetBool("QAT_TARVO_RUNNING"))
        diaShowKitDialog(sendingDialog, sendingDialog, nullptr);
}

bool prepareMail(const std::string& packed) {
    const auto text = [](const char* label) { return std::string(diaGetLabelText(label)); };
    const std::string address = text("feedback_default_address");
    if (address.find('@') == address.npos)  // nobody receives it yet: it stays here
    {
        msgShowMessage1Dialog("dialog_err", "feedback_has_no_receiver", logFile(), msgMessage);
        return false;
    }
    return tools::MailTo(text("albl_VG_Automatic_User_Feedback_Program"),
                         text("albl_VG_user_feedback_Automatic_message_Thank_you_for") + "\n\n" +
                             text("albl_VG_user_feedback_The_Attached_text_file_contains_info") + " " +
                             text("albl_VG_user_feedback_By_sending_this_message_to_Vorsk") + "\n\n" +
                             text("albl_VG_user_feedback_Please_click_send_to_deliver_this_info") + "\n\n" +
                             text("albl_VG_user_feedback_For_more_info_select_Help_menu_of_VG"),
                         packed, address);
}

bool send() {
    const std::string log = logFile(), packed = log + ".gz";
    // Packs a copy, so the log stays whole until the mail is prepared.
    if (!takesPart() || !tool_copy_file_with_compression(log, packed, true)) return false;
    const bool isSent = prepareMail(packed);
    if (isSent) {  // the mail program may read the packed file only when the user presses Send: it stays until the next time
        tool_remove_file(log);
        // The counter and the threshold start again together with the log, and the description
        // goes into the next one.
        setSetting("_DataCounter", 0);
        sendingThreshold = sendingInterval();
        collected.push_back(description());
    } else {
        // With 1200 entries and an interval of 1000 the next question comes above 1300. The log
        // and its counter stay, so the next mail carries these entries too.
        sendingThreshold = setting("_DataCounter") + sendingInterval() / 10;  // then the user is asked again
        tool_remove_file(packed);
    }
    return isSent;
}

// --- The dialog in which users take part

struct uxp_user_experience_dialog_t {
    int32_t takesPart = 0;
};
DA_RECORD(uxp_user_experience_dialog_t);
constexpr da_field_t fields[] = {DA_FIELD(uxp_user_experience_dialog_t, "participationRadiobox", takesPart), {}};
DA_DIALOG(dia_user_experience, fields);

class uxpUserExperienceDialog_ci : public diaCommonDialog_ci {
public:
    uxpUserExperienceDialog_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        // Set before Display, so that the dialog opens with the stored answer.
        values.takesPart = takesPart();
        Display(&values);
        EnableButtons();
    }
    bool OnCommand(const DString_c& command) override {
        if (command == "Participation radiobutton selected") {
            Read();
            EnableButtons();
            return true;
        }
        return diaCommonDialog_ci::OnCommand(command);
    }
    bool Ok() override {
        Read();
        // Read before the new answer is stored, to tell joining from staying. Someone who joins
        // with nothing in memory and a counter of 0 gets the description here.
        const bool tookPart = takesPart();
        setSetting("_Acceptance", values.takesPart);
        if (values.takesPart && !tookPart && collected.empty() && setting("_DataCounter") == 0) collected.push_back(description());
        // The empty function ends the recording at once for a user who no longer takes part.
        MacroSetRecordCallback(dialogName, values.takesPart ? record : std::function<void(const std::string&, const std::string&)>());
        return true;
    }

private:
    void EnableButtons() const {
        for (const char* button : {"ViewCollectedDataButton", "send"}) diaFieldSetAttribute0(button, values.takesPart == 1);
    }
    void Read() {
        if (IsDisplayed()) diaGetFieldValues();
    }
    uxp_user_experience_dialog_t values;
};

// The callback has no dialog object at hand, so it sends a command by the dialog's name. OnCommand
// then reads the choice and sets the buttons, before Ok stores anything.
int uxpParticipationRadioButtonBCB() {
    diaDialogManager_c* const manager = diaGetDialogManager();
    return manager && manager->SendCommand(dialogName, "Participation radiobutton selected");
}

int uxpViewCollectedDataSinceLastSendBCB() {
    // Brings the entries still in memory into the file, so that the user sees the latest steps
    // too.
    save();
    return tools::OpenDocument(logFile());
}

int uxpDataSendingOkBCB() {
    // Both dialogs are closed whether or not the mail was prepared; the outcome goes into the
    // return value.
    const bool isSent = send();
    if (diaIsDialogDisplayed(sendingDialog)) diaDeleteKitDialog(sendingDialog);
    if (diaIsDialogDisplayed(dialogName)) diaDeleteKitDialog(dialogName);
    return isSent;
}

int uxpDataSendingMoreInformationBCB() { return diaShowDialogByName(dialogName) != 0; }

}  // namespace

DIA_FACTORY(uxpUserExperienceDialog_ci);
DA_CALLBACK(uxpParticipationRadioButtonBCB);
DA_CALLBACK(uxpViewCollectedDataSinceLastSendBCB);
DA_CALLBACK(uxpDataSendingOkBCB);
DA_CALLBACK(uxpDataSendingMoreInformationBCB);
DA_CALLBACK_AS(diaOpenUserExperienceCB, uxpDataSendingMoreInformationBCB);

bool uxpStartupStep() {
    if (!takesPart()) return false;
    MacroSetRecordCallback(dialogName, record);
    // Added at the start of a session even if the log already has entries, so later steps stand
    // under the installation they were made with.
    collected.push_back(description());
    return true;
}

void uxpExitStep() { save(); }

int uxpShowUserExperienceDialog() {
    diaShowDialogByName(dialogName);
    return 0;
}
