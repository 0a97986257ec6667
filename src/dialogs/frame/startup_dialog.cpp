/*
 * Shows the startup dialog unless the registry says otherwise, and turns its buttons into help
 * topics, actions or a model dialog. The callbacks at the end don't act on the help themselves:
 * they send a command text to the dialog, where OnCommand compares it with the known ones. Closing
 * goes the same way, because that is where the check box is stored.
 */
#include "dialogs/frame/startup_dialog.h"

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "dialogs/frame/help.h"
#include "dialogs/frame/help_viewer.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/model/leave_model.h"
#include "fundora/process.h"

namespace {

constexpr char dialogName[] = "diaStartupDialog", section[] = "QuestionDialogs", suppression[] = "Do_not_show_startup_dialog";
// These texts are the commands themselves, compared letter by letter in OnCommand, so sender and
// receiver share the constants.
constexpr char releaseNotes[] = "Open pdf version of release notes, or the Release notes section in Help",
               help[] = "Open Help if it is installed.", firstSteps[] = "Open First steps in browser";

// Holding Shift clears the stored value as well as showing the dialog, so it also appears at the
// next start. A missing value, or one other than 1, counts as not suppressed.
bool diaStartupDialogSuppressed() {
    constexpr int shiftKey = 16;
    if (tools::getasynckeystate(shiftKey)) {
        diaSetRegistryInt(section, dialogName, suppression, 0);
        return false;
    }
    int isSuppressed = 0;
    return diaGetRegistryInt(section, dialogName, suppression, &isSuppressed) && isSuppressed == 1;
}

bool hasHelp() {
    if (diaIsHelpViewerInstalled()) return true;
    diaTellThatNoHelpIsInstalled();
    return false;
}
// Without help the user has been told so, and the command still counts as handled: the answer is
// true.
bool showTopic(const char* topic) { return !hasHelp() || diaShowHelpViewerTopic(topic); }
bool start(const char* action) { return kit_das_startaction(action) == FNK_ERROR_OK; }

class diaStartupDialog_ci : public diaCommonDialog_ci {
public:
    diaStartupDialog_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) { Display(nullptr); }

    bool OnCommand(const DString_c& command) override {
        if (command == releaseNotes) return showTopic("rel_cover");
        if (command == help) return showTopic("cover");
        if (command == firstSteps) return showTopic("first_steps");
        if (command == "Open Top new features if Help is installed") return start("TopNewFeatures");
        if (command == "Open Top new features in browser") return start("TopNewFeaturesInWeb");
        if (command == "Open New Features Tutorial if it is installed") return !hasHelp() || start("WhatsNew");
        if (command != "COMMAND_CLOSE") return false;
        // Stored before the dialog is closed, while its check box can still be read. An unticked
        // box is stored too, which undoes an earlier tick.
        diaSetRegistryInt(section, dialogName, suppression, diaIsCheckBoxOn("DontShowAgain"));
        diaCloseDialogByName(dialogName);
        return true;
    }
};

int send(const char* command) {
    diaSendCommandToDialog(dialogName, command, nullptr);
    return 0;
}

int diaStartupDialogCloseCB() { return send("COMMAND_CLOSE"); }

int diaCreateModelCB() {
    // The startup dialog goes first, storing its check box, before the model dialog opens.
    diaStartupDialogCloseCB();
    diaShowNewModelDialog();
    return 0;
}

int diaOpenModelCB() {
    diaStartupDialogCloseCB();
    diaShowOpenModelDialog();
    return 0;
}

int diaDetailsOfTheNewFeaturesCB() { return send(releaseNotes); }
int diaOpenFirstStepsCB() { return send(firstSteps); }
int diaOpenHelpCB() { return send(help); }

}  // namespace

int diaShowStartupDialog() {
    if (!diaStartupDialogSuppressed()) diaShowDialogByName(dialogName);
    return 0;
}

DIA_FACTORY(diaStartupDialog_ci);
DA_CALLBACK(diaStartupDialogCloseCB);
DA_CALLBACK(diaCreateModelCB);
DA_CALLBACK(diaOpenModelCB);
DA_CALLBACK(diaDetailsOfTheNewFeaturesCB);
DA_CALLBACK(diaOpenFirstStepsCB);
DA_CALLBACK(diaOpenHelpCB);
