#pragma once

// The help menu, and help in files. The kit shows neither .HLP files nor the pages of .chm files: where one would appear, the user is told
// that no help is installed.

#include <string>

#include "base/process/vg_export.h"

int acmd_help(const char* entry);  // "contents", "faq" …; any other shows the about dialog. 0
bool diaIsHelpViewerInstalled();
void diaTellThatNoHelpIsInstalled();
bool diaIsSupportToolInstalled();
bool diaOpenSupportTool();
bool diaOpenThirdPartyLicences();  // the folder with their texts
int diaShowCalculator();           // the kit's status

std::string diaFindHelpFile(
    const std::string& name);              // NAME_deu.HLP in the user's language, else NAME_enu.HLP, else NAME.HLP, there or not
std::string diaFindApplicationHelpFile();  // the same for the component of the current object dialog; empty: it has none
int diaWinHelpJump(const char* kind, const char* key1, const char* key2);  // kind "bramix", or else a component's. 1

// A page for the menu entry under the mouse, and large tool tips.
int diaInitHyperTooltips(int on);  // 0 when their file can't be loaded
int diaShowTooltipDialog(int on);  // 1
VG_EXPORT int MenuEntryCB(const char* menu, const char* entry);
std::string diaMakeTipName(const char* menu, const char* entry);
