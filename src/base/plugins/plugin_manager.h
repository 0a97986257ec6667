#pragma once

// The plug-ins that the .NET side has announced.

#include <string>

namespace model {
struct PluginArguments_s;
}

bool InitPluginManager(const char* assembly, const char* method);  // an empty table, then the method, which announces the plug-ins

struct plgPluginPage_s {
    std::string name;
    std::string definition;   // of the dialog: its name, or an input definition with pages
    bool hasNoPages = false;  // a definition, but none with pages
    bool isComponent = false;
};
void ResetPluginPages();  // to the first plug-in
bool NextPluginPage(plgPluginPage_s&);

// What a plug-in is, by its name. Of a name that is none: false, or what stands behind the operation.
bool IsPluginName(const std::string&);
int GetPluginRecordFlag(const std::string&);            // 1 component or custom part; 1
bool PluginNameIsSimple(const std::string&);            // its dialog has no pages of its own
bool GetPluginRecordKindFlag(const std::string&);       // a macro of this name is the plug-in, whatever its flags say
const char* GetPluginStartCommand(const std::string&);  // of the dialog kit; "" for a name that is none
bool GetPluginRecordName(const std::string&, std::string& dialog);
std::string PluginOfDialog(const std::string& dialog);  // which is called like the plug-in, or as it has announced; empty: of none

// Running. A run has a plug-in with its named values; the .NET side asks for them.
int StartPluginByName(const std::string& name, const model::PluginArguments_s&);  // what the plug-in answers
int StartCurrentPlugin();                                                         // 0: there is none
int RunCurrentPlugin(int object, const std::string& name);                        // 0 when another one is current
void BeginPluginRun(const std::string& name,
                    const model::PluginArguments_s& values);  // without a call: for handlers that ask for the values
void EndPluginRun();
int DefinePluginInputCallback();  // the plug-in asks the user for its input; 0 failed
void ForgetPluginWithInput();
std::string GetCurrentPluginName();  // empty: none
