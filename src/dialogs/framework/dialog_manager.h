#pragma once

// The open dialog objects by name. The manager makes one when it is first to be shown, brings it the commands of its buttons and of other
// modules, and deletes it when it is closed. Showing and sending leave the kit's current dialog as it was.

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "base/tools/dstring.h"

class diaCommonDialog_ci;

using diaDialogFactory_t = std::function<diaCommonDialog_ci*(const std::string& dialog, const DString_c& definition)>;  // new, or null

class diaDialogManager_c {
public:
    void RegisterFactory(const std::string& name, diaDialogFactory_t);  // in place of an earlier one

    bool CreateDialog(const DString_c& dialog, const DString_c& definition);  // by the factory of the first name, else of the second
    bool ShowDialog(const DString_c& dialog, const DString_c& definition);    // creates it, or raises the open one
    bool ShowDialogByName(const DString_c& dialog) { return ShowDialog(dialog, dialog); }
    bool CloseDialog(const DString_c& dialog);  // also from inside one of its commands: the object lives until that returns
    void CloseAllDialogs();

    bool IsDialogOpen(const DString_c& dialog) const { return FindDialog(dialog); }
    diaCommonDialog_ci* FindDialog(const DString_c& dialog) const;
    bool IsDialogDisplayed(const DString_c& dialog);  // makes it the kit's current dialog when it is
    bool RaiseDialog(const DString_c& dialog);
    bool SetDialogTitle(const DString_c& dialog, const DString_c& title);

    // What the dialog answers; false unless it is open and displayed.
    bool SendCommand(const DString_c& dialog, const DString_c& command);
    bool SendCommandData(const DString_c& dialog, const DString_c& command, void* data);
    bool SendCommandValue(const DString_c& dialog, const DString_c& command, const DString_c& value);
    bool SendTableInput(const DString_c& dialog, const DString_c& table, const DString_c& command, const DString_c& typed);

private:
    bool Send(const DString_c& dialog, const std::function<bool(diaCommonDialog_ci&)>& deliver);
    bool Remove(const std::string& dialog);

    std::map<std::string, std::shared_ptr<diaCommonDialog_ci>> openDialogs;  // shared with the commands that run in them
    std::map<std::string, diaDialogFactory_t> factories;
};

bool diaCreateDialogManager();              // in place of an older one, whose dialogs end
bool diaDestroyDialogManager();             // false when there is none
diaDialogManager_c* diaGetDialogManager();  // null before start-up and after shutdown

bool diaShowDialogByName(const char* dialog);
bool diaCloseDialogByName(const char* dialog);                                           // whether it was open
int diaSendCommandToDialog(const char* dialog, const char* command, const char* value);  // with the value; unless that is accepted, without
