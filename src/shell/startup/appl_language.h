#pragma once

// The language of the user interface. The host sets it before application_init, by an upper-case English name such as "ENGLISH"; a change
// takes effect at the next start. A language is installed when lang_<code>.ini lies beside the host program.

#include <string>

#include "base/process/vg_export.h"
#include "base/tools/tool_strlist.h"

using applLanguageCallback_t = void (*)(const char* name);

VG_EXPORT int applSetApplicationLanguage(const char* name);  // 0 for null and ""
VG_EXPORT void applUseChosenLanguage();  // that the user has chosen for the next start, if it is installed; else English
VG_EXPORT applLanguageCallback_t applSetLanguageChangedCallback(applLanguageCallback_t);  // hears the new name while the old one holds
VG_EXPORT int applGetAvailableLanguages(tool_strlist_t* list);                            // how many; freed with vgFreeStringTable

const std::string& applGetLanguage();            // counted assertion when nobody has set one
const char* applLanguageCode(const char* name);  // three letters; "enu" for unknown names and null

// Steps of application_init
int applSetDialogKitLanguage();
void applSetThreadLanguage();
int applInitSingleByteFlag();
