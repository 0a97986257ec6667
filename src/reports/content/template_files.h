#pragma once

// Where templates stand: in the user's template folders, the model, the project, the firm, then those that ship. The first one counts.

#include <string>
#include <vector>

enum tplTemplateKind_e { tplDrawingTemplate = 0, tplReportTemplate = 1 };  // ".tpl", ".rpt"; any other kind: the name has its extension

bool GetTemplateDirectory(int index, std::string& folders);  // 0 to 5; each may be a list
bool LocateTemplateFile(const std::string& name, std::string& path, int kind);
bool TemplateFileMissing(const std::string& name, int kind);
inline bool TemplateFileExists(const std::string& name, int kind) { return !TemplateFileMissing(name, kind); }
bool IsTemplateOfThisModelOnly(const std::string& name, int kind);   // it stands in for the one that other models have
std::string WhereTemplateIsFrom(const std::string& name, int kind);  // "this model", "firm"…; empty: it is delivered
bool TemplateHasVersion3(const std::string& name, int kind, std::string& path, double& version);

int ListTemplateFiles(std::vector<std::string>& names, int kind);  // appends, each once, without extension. 1; 0 for an unknown kind
std::vector<std::string> ListReportTemplates();                    // that users create reports with; sorted

// Those of marks stand in a subfolder of each template folder.
std::vector<std::string> ListMarkTemplateDirectories();
bool LocateMarkTemplateFile(const std::string& name, std::string& path);
int ListMarkTemplates(std::vector<std::string>& files, std::vector<std::string>& dates);  // with their extension; how many
bool GetTemplateFileDate(const std::string& folder, const std::string& file, std::string& date);

std::string GetTemplateSymbolPath();  // for symbols and pictures
