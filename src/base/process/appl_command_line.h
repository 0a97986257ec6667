#pragma once

// The command line: settings files, a macro and a model folder.
//   -I FILE  settings, read at once      -i FILE  settings that login reads      -m NAME  a macro to run after login
//   NO_JOINTS  no component applications      regserver, unregserver  see model/com_server      anything else: the model folder
// Unknown switches and arguments with "/app:" are passed over.

#include <string>
#include <vector>

void applLogCommandLine(int argc, const char* const* argv);
int applParseCommandLine(int argc, const char* const* argv);  // 1

const std::string& applGetCommandLineModel();    // a folder or a model file; empty when none
void applSetCommandLineModel(const char* path);  // null for none
const std::vector<std::string>& applGetExtraSettingsFiles();
const std::string& applGetCommandLineMacro();
bool applIsWithoutApplications();    // NO_JOINTS
bool applIsStartedByOtherProgram();  // -Embedding: nobody is there to log in
