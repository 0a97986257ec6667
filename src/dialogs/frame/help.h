#pragma once

int diaInitHyperTooltips(int on);  // 0 when their file can't be loaded
int diaShowHelpTopic(const char* function, const char* parameter, const char* topic, const char* dialog, const char* keyword,
                     const char* helpParameter);  // the dialog kit's help callback
int diaShowHelpViewerTopic(const char* address);  // in the viewer that the host has registered; 1
bool diaOpenThirdPartyLicences();                 // the folder with their texts
