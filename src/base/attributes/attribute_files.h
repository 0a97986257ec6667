#pragma once

// Attribute files by name: a setting such as "standard" and the ending of its dialog. They are looked for in the folders of model, project,
// firm and system, in this order, and written into the model's folder "attributes". A file that is written replaces the old one only
// when it is whole. Their lists and menus: attribute_lists.h.
// A written file begins and ends with a line of its own, which all readers pass over: one that was cut off on its way is told as such.

#include <string>
#include <string_view>

class ToolFile_c;

std::string SanitizeAttributeFileName(std::string_view extension, std::string_view name);  // a typed name as that of a file, never a path
std::string FindAttributeFileInFolders(const std::string& file);                           // its full path, or ""
bool IsLastAttributeFileOfModel();                                                         // the one that was opened by name last
std::string GetLastAttributeFileName();                                                    // the one opened last, or tried

// Mode "r" or "w". Closing answers true when a written file stands in its place.
ToolFile_c* OpenAttributeFile(const std::string& file, const char* mode);
bool CloseAttributeFile(ToolFile_c*, const std::string& file, const char* mode);
void DropAttributeFile(ToolFile_c*, const std::string& file);                    // in place of it, for what was not written whole
ToolFile_c* OpenAttributeFileByName(const std::string& file, const char* mode);  // leaves the lists of files as they are
bool CloseAttributeFileByName(ToolFile_c*, const std::string& file, const char* mode);

void TellIfCutOff(const std::string& path, std::string_view text);  // which was read from there

// Settings that came with a model may name any place. Their readers note what could be one; fields cut and trim it.
void NoteTextOfModel(const std::string& text);
bool IsTextOfModel(const std::string& text);

// Whole records, by the tables that the caller has registered (attribute_resources.h)
bool ReadAttributeFileFromFolders(const std::string& file, void* record, const char* dialog);
bool ReadAttributeFileAtPath(const std::string& path, void* record, const char* dialog);
bool WriteAttributeFile(const std::string& file, const void* record, const char* dialog, const char* prefix);
