#pragma once

// rules.zxt and defaults.zxt: a keyword a line, in blocks as the trees are nested.
//
//     RO "set"   B framing   J component   N "node"   P "file"   RU, then rules: property, type, lower, text, upper, file selection
//
// A quote inside quotes is doubled. Tabs stand between the fields of a rule, so its text may be empty or hold blanks.

#include <string>

struct autoJointRoot_t;

bool autoJointReadFile(const std::string& path, int kind, autoJointRoot_t*& list);  // false, and no list: missing, or nested too deep
bool autoJointWriteFile(const std::string& path, const autoJointRoot_t* list);      // all or nothing
