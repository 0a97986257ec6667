#pragma once

// Help pages are shown by a viewer that the host registers. It gets a help address, a topic or a web address; without one nothing is shown.

#include <string>
#include <string_view>

#include "base/process/vg_export.h"

using diaHelpViewer_t = void (*)(const char* address);
VG_EXPORT diaHelpViewer_t diaSetHelpViewerCB(diaHelpViewer_t);
VG_EXPORT char* diaGetHelpViewerParameters(const char* address);  // "target language installation query"
VG_EXPORT void diaFreeHelpViewerParameters(char* parameters);
bool diaHasHelpViewer();

int diaShowHelpViewerTopic(const char* address);  // 1; 0 for null
int diaShowHelpTopic(const char* function, const char* parameter, const char* topic, const char* dialog, const char* keyword,
                     const char* helpParameter);  // the dialog kit's help callback: the dialog's page, or the cover
std::string diaGetHelpUrl(const std::string& dialog, const std::string& field);  // its HELPURL, or the nearest one around it

// Of an address "…redirect=x%2Fy&b=1": the target "x/y" and the query "…redirect=TARGET&b=1". Of others: the address.
std::string diaGetRedirectTarget(std::string_view address);
std::string diaGetRedirectQuery(std::string_view address);
std::string diaPercentDecode(std::string_view text);
