#pragma once

// Paths and texts as the shell and its callers handle them. '\' and '/' both separate; results are native, with '/'.
// ("fundora/directory.h" has the rest: tools::GetFileNameExtension, tool_get_dir_from_filename …; "base/tools/dstring.h"
// StdStringReplaceAll)

#include <string>
#include <string_view>
#include <vector>

#include "base/tools/dstring.h"

std::string NormalizePathSeparators(std::string_view path);  // native separators, runs of them become one
std::string applJoinPath(std::string_view folder, std::string_view name);
std::string PathEnsureExtension(std::string_view name, std::string_view extension);  // "a", "ini" gives a.ini; the case of letters counts
std::string PathRemoveExtension(std::string_view path);
std::string PathDirectoryOf(std::string_view path);    // the path itself when it names a folder or has no separator
DString_c DStringParentFolder(const DString_c& path);  // empty without a separator; one at the end does not count
std::string StdPathFilenameOrEmpty(std::string_view path);
bool DStringAppendPathComponent(DString_c& path, const char* component, char separator);

bool applSplitQuoted(std::string_view text, std::vector<std::string>& items, char delimiter);  // adds; see StdStringSplitQuoted
std::vector<std::string> applSplitAtSeparator(std::string_view text, char separator);          // without empty pieces

DString_c applFileDateTimeText(std::string_view file);  // when it was written last, for the user; empty without the file
bool StdFsExists(std::string_view path);                // a file or a folder
bool StdFsRemove(std::string_view path);                // false also when there was none
int StdFsCreateDirectory(std::string_view path);        // 1 when this call made it
std::string applFindInFolders(const std::vector<std::string>& folders, std::string_view name);  // the first that exists, joined; else empty
