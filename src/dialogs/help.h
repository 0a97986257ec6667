#pragma once

int diaInitHyperTooltips(int on);  // 0 when their file can't be loaded
int diaShowHelpTopic(const char* function, const char* parameter, const char* topic, const char* dialog, const char* keyword,
                     const char* helpParameter);  // the dialog kit's help callback
bool diaOpenThirdPartyLicences();                 // the folder with their texts
