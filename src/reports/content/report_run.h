#pragma once

// One run of a report template into a file: a text; of a graphical template a PDF when the name ends with ".pdf", else HTML.

#include <string>
#include <vector>

// Over the given objects; without them over the selected ones or all. A file that was there stays as it is when the run fails.
bool qzRunReportTemplate(const std::string& reportTemplate, const std::string& output, bool selectedOnly,
                         const std::vector<int>* objects = nullptr);
int qzLogTemplateMessage(const char* text);            // what the template engine has to tell. 0
const std::string& qzGetReportFailure();               // why the last run failed, for the user; of a broken template with file and line
const std::vector<std::string>& qzGetMisspeltNames();  // that its template asked for in vain

std::string qzResolveReportPath(const std::string& name);  // "./" and ".\" mean the model folder
