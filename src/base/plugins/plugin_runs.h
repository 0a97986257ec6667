#pragma once

// A run has a plug-in with its named values. The system calls the .NET side, which asks for the rest while the run lasts:
// openapi/plugins/plugin_exports.h.

#include <string>

#include "corpa/model/definitions.h"

int StartPluginByName(const std::string& name, const model::PluginArguments_s&);  // what the plug-in answers
int StartCurrentPlugin();                                                         // 0: there is none
int RunCurrentPlugin(int object, const std::string& name);                        // 0 when another one is current
void BeginPluginRun(const std::string& name,
                    const model::PluginArguments_s& values);  // without a call: for handlers that ask for the values
void EndPluginRun();
int DefinePluginInputCallback();  // the plug-in asks the user for its input; 0 failed
void ForgetPluginWithInput();
std::string GetCurrentPluginName();  // empty: none

struct plgRun_s {                     // for those exports
    std::string name;                 // of the plug-in
    model::PluginArguments_s values;  // of its dialog
    int object = 0;                   // that it makes
    std::string running;              // the plug-in that makes it
    int executed = 0, result = 0;     // what .NET code has answered
    std::string withInput;            // the plug-in that has asked for its input last
};
plgRun_s& plgCurrentRun();
