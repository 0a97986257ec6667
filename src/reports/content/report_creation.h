#pragma once

#include <string>

// scope: "selected", else all objects. A file without a folder stands in the model's. quiet: an existing one is replaced without asking.
bool qzCreateReport(const std::string& reportTemplate, const std::string& file, const std::string& scope, const std::string& title1,
                    const std::string& title2, const std::string& title3, bool quiet);
int qzCreateAllReports(bool selected, const char* excludedPrefix);  // each as <template>.qzr. 1: there were some, and all succeeded
bool ConfirmReplaceReport(const std::string& path);                 // true also when there is no such file

std::string qzGetReportPath(const std::string& file);  // where qzCreateReport writes it
std::string qzDoubtOfNames();                          // that the last report's template asked for in vain; empty when there are none
std::string qzGetReportTitle(int number);              // 1 to 3, of the last report
void qzSetReportNumberingNotUpToDate();                // the report that runs has read such a number
bool qzTakeNumberingDoubt();                           // whether it has read one since the last call
void qzNoteUnknownTemplateWord(std::string word);      // a content, quantity or unit that doesn't exist
