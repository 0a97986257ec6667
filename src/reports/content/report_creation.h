#pragma once

#include <string>
#include <vector>

// scope: "all", "selected", "assigned_objects". quiet: no question about numbers that are not up to date.
bool qzCreateReport(const std::string& reportTemplate, const std::string& file, const std::string& scope, const std::string& title1,
                    const std::string& title2, const std::string& title3, bool quiet);
// Over the selected objects, those of the list, or else all.
bool qzRunReportTemplate(const std::string& reportTemplate, const std::string& file, bool selectedOnly, const std::vector<int>* ids);
std::vector<std::string> ListReportTemplates();  // sorted
void qzSetReportNumberingNotUpToDate();          // the report that runs has read such a number
