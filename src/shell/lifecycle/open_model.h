#pragma once

// Opening a model. A model is a folder; its database lies in it and has the folder's name: Bridge/Bridge.db1.
// The road: cmdOpenSelectedDatabase, perhaps the question for an autosaved version (open_questions.h), cmdOpenModelMain, cmdOpenModelFile,
// which closes the open model, then cmdOpenModelRequest with the checks (model/lifecycle/open_checks.h), the database and the open steps
// (open_steps.h). Whatever fails after the open model was closed leaves the program without a model, never with half of one.

#include <string>
#include <string_view>

struct cmdOpenModelRequest_t {
    std::string path{};         // the database
    int kind = 1;               // 0 open, 1 create
    bool fromTemplate = false;  // a copy just made of another model or a template: gets what a new model gets
    bool fullOpen = true;       // with views, project and conversions; not when a model is only opened again
    bool checkVersion = true;   // tell the user when an older program made it
    bool noticeUnclosed = true;
    bool libraryFlag = false;
    bool runOpenSteps = true;
};

enum cmdOpening_e {
    CMD_OPEN_CHOSEN,   // by the user or another program: an older one may have made it, which the user is told
    CMD_OPEN_NEW,      // just copied from a template
    CMD_OPEN_REOPENED  // after this program has saved it
};

// The user is asked when another program has the model open, for that one could no longer save. In a program without a window nobody answers,
// and the model stays with those who have it; who wants it all the same gives the answer before, as scripts do: answer "Model in use" 1
bool cmdMayTakeOver(const std::string& folder);

class cmdOpenModel_ci {  // the open command, for dialogs and other programs. All paths may contain '\'
public:
    // A model's name and its parent folder, or its path as the name. True: it is open, or will be after an answer of the user.
    static bool cmdOpenSelectedDatabase(std::string_view name, std::string_view folder, cmdOpening_e = CMD_OPEN_CHOSEN);
    static bool cmdOpenModelMain(const std::string& folder, const std::string& database, cmdOpening_e = CMD_OPEN_CHOSEN);
    static bool cmdOpenModelFile(const std::string& database, cmdOpening_e = CMD_OPEN_CHOSEN);

    // Before the dialogs "open" and "new": true when the dialog may come, else the user is asked about the open model, and it comes later.
    static bool cmdConfirmCloseBeforeOpen(std::string_view operation);
    static bool cmdOpenModelCloseConfirm(const char* dialog, std::string_view answer);  // "save", "forget"; true when it went on
    static bool cmdAutosaveDialog(const char* dialog, std::string_view answer);         // "load_autosave_yes", "load_autosave_no"

    static bool cmdAskServerConnection(const std::string& model, const std::string& database, const std::string& server);
};

bool cmdOpenModelFromCommandLine(const char* path);  // a model folder or its .db1 file
void cmdOpenModelRequest(const cmdOpenModelRequest_t&);

bool cmdSetOpenModelFlag(int asSingleUser);  // the next shared model is opened without its server; true
int cmdGetOpenModelFlag();
bool cmdModelHasUnsavedChanges();

void cmdForgetLastModel();          // what views and filters keep, before the next one
bool cmdRegisterRebarShapeRules();  // of the open model, in place of the last one's; true when there were some
