#pragma once

// The plug-ins that the .NET side has announced.

#include <string>

struct plgPlugin_s {  // as it announces itself
    std::string name;
    std::string dialog;  // its name, or an input definition with pages
    std::string file;    // for messages
    bool isComponent = false;
    int secondaries = 0;  // parts that a component takes beside its main one
    int points = 0;       // that it takes: 1 two, 2 a polygon
    bool isCustomPart = false;
    int customPartCode = 0;  // the same for a custom part
    int kind = 1;            // of what is neither
};
bool InitPluginManager(const char* assembly, const char* method);  // an empty table, then the method, which announces the plug-ins
bool pluginManagerReady();
void AddPlugin(plgPlugin_s);  // one with a known name is refused; the log tells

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

// Where components go by numbers, plug-ins have negative ones.
int PluginNumberByName(const std::string& plugin);  // 0: none
bool PluginNameByNumber(int number, std::string& plugin);
bool PluginDisplayName(const std::string& plugin, std::string& shown);

// What those that insert components take; 0 for other names.
int pluginGetInputKind(const std::string& name);      // as jointGetUserInputKind
int pluginGetComponentType(const std::string& name);  // as jointGetUserComponentType
int pluginGetRepeatCount(const std::string& name);    // secondary parts
int pluginGetPointCount(const std::string& name);
int pluginGetInputType(const std::string& name);  // 2 two points, 99 a polygon
