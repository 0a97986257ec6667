#pragma once

// The files of a model may come from a stranger, so that they set only how the model looks and counts: the options whose rows in the tables
// say so. Others are left out and told: those that name a folder, a program, a library, a macro or an address, or decide what is deleted.
// What the user sets of these for a model also goes into a file of the user, and holds from there.

#include <map>
#include <string>
#include <string_view>

// Flags of rows, with those of opt_tables.h
inline constexpr int optByModel = 512,  // a model's files may set it
    optInsideModel = 1024;              // they may, to a name or to a folder inside that of the model

bool optMayModelSet(std::string_view option, std::string_view text);

// What the open model's files told to no effect, unless it counts anyway or the user has set his own. It stays in them for others who use
// the model: they may want to set it, too.
std::map<std::string, std::string> optRefusedValues();

// What the user has set of these options for the open model
bool optReadOwnModelValues(std::string_view path);
bool optWriteOwnModelValues(std::string_view path);  // no file without any

void optTakeSharedOption(const std::string& option);  // RefreshOption for a colleague's change; one that no model may make is taken back

// For the registry
void optForgetModelFiles();                                             // another model is opened
bool optIsRefused(const std::string& option, const std::string& text);  // of a model's file; remembered
void optNoteOwnValue(const std::string& option, const std::string& text);
void optForgetOwnValue(std::string_view option);
