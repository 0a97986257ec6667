#pragma once

// Object groups as files in the attribute folders: looked for in model, project, firm and system, saved into the model's.
// A group with fewer rows passes more objects, so a file is read whole or not at all. Reading that fails leaves the rows as they are.

#include "view/selection/filters/filter_rule.h"

class Archive_c;

bool ReadObjectGroupArchive(Archive_c&, ObjectGroupRules_t&);
bool WriteObjectGroupArchive(Archive_c&, std::span<const ObjectGroupRule_s>);

// These tell the user of a file that is damaged, or can't be written.
bool LoadObjectGroupFile(const std::string& path, ObjectGroupRules_t&);
bool LoadObjectGroupByName(ObjectGroupRules_t&, const std::string& name, const char* extension);
bool LoadSelectionObjectGroupByName(ObjectGroupRules_t&, const std::string& name);
bool WriteObjectGroupFile(const std::string& path, std::span<const ObjectGroupRule_s>);
uint64_t GetObjectGroupRevision();  // raised when one is written
void ReportMissingObjectGroup(const std::string& name);

bool IsObjectGroupFile(const std::string& path);  // by its beginning; drawing filters of the older kind have the same extensions

// Paths; empty when there is none. Whatever the name holds, they stay in those folders.
std::string FindObjectGroupFile(const std::string& name, const char* extension);  // or else an old ".ObjGroup"
std::string GetObjectGroupSavePath(const std::string& name, const char* extension);

// The rows of a drawing filter as text, also from a file of the older kind. Without an extension: that of the dialog.
std::string ObjectGroupFileToSerializedText(const std::string& dialog, const std::string& name, const std::string& extension, bool& found);

// Appends the names of the files, sorted, behind a separator if there are any. How many entries that were.
int diaListAttributeFiles(const std::string& extension, bool allowDuplicates, const char* separator, std::vector<std::string>& list);
std::vector<std::string> ListObjectGroupFiles(std::span<const char* const> extensions);  // for a menu: "standard" first
std::string GetNewObjectGroupName(const char* extension);
