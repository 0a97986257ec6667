#pragma once

// The system's own login dialog, for hosts that don't ask for environment and role themselves. In the running program the same dialog
// chooses them for the next start.

#include "base/process/vg_export.h"
#include "base/tools/dstring.h"
#include "base/tools/tool_strlist.h"

class LoginDialog_i {
public:
    // With the lists of vgGetAvailableEnvironments. Logs in at once when there is nothing to choose. True when the dialog is open, or the
    // login was done.
    virtual bool Show(const tool_strlist_t* environmentNames, const tool_strlist_t* environmentPaths,
                      const DString_c& preselectedEnvironment) = 0;
    virtual ~LoginDialog_i() = default;
};

class LegacyLoginDialog_c : public LoginDialog_i {
public:
    bool Show(const tool_strlist_t* environmentNames, const tool_strlist_t* environmentPaths,
              const DString_c& preselectedEnvironment) override;
};

VG_EXPORT int vgLoginAsLastTime();  // as chosen last, or in the usual environment; the answer of vgDoLogin
void applShowNextLogin();           // the dialog, for the menu

int applFillEnvironmentMenu(const tool_strlist_t* names, const tool_strlist_t* paths);  // how many
int applFillRoleMenu();                                                                 // of the chosen environment

// Callbacks of the dialog; 0
int grEnvironmentSelectCB();
int grRoleSelectCB();
int grLoginOKPCB(const char* dialog);
int grLoginCancelPCB(const char* dialog);
