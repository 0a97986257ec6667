#pragma once

// Drawing plug-ins: .NET code that adds commands to the drawing editor. Each has an object dialog. What it has drawn belongs to a plug-in
// object, which keeps the values of the dialog and the input, and is made again when these or the drawing change.

#include <map>
#include <set>
#include <string>
#include <vector>

#include "corpa/model/definitions.h"
#include "plana/classes/graphics.h"

class grpluManager_c {
public:
    // --- The plug-ins

    void AddPlugin(const std::string& name, const std::string& dialog, int type, bool isNew);  // isNew: no toolbar had a button for it
    bool GetPluginDialog(const std::string& name, std::string& dialog) const;                  // false: there is no such plug-in
    bool IsPluginRegistered(const std::string& name) const { return plugins.contains(name); }
    bool FindPluginByDialog(const std::string& dialog, std::string& name) const;
    std::set<std::string> GetPluginsOfType(int type) const;
    std::string GetPluginLabel(const std::string& name);  // as menus show it
    void GetNewPlugins(std::vector<std::string>& names, std::vector<std::string>& labels);
    bool IsPluginObjectOfDialog(const std::string& dialog, int id) const;
    void CheckLoadedDrawingPlugins() const;  // tells of objects in the drawing whose plug-in is missing

    // --- The one that asks for its input, or runs

    bool GetPluginDefineInputRunning() const { return isDefiningInput; }
    void SetPluginDefineInputRunning(bool on) { isDefiningInput = on; }
    int GetActivePlugin() const { return active; }  // its object; 0: none yet
    const std::string& GetPluginName() const { return name; }
    int GetInputView() const { return inputView; }  // world of its first input; 0: none yet
    void SetInputView(int world) { inputView = world; }
    bool HasPendingInputs() const { return !pendingInputs.empty(); }
    void AddPendingInput(grclaPluginInput_c input) { pendingInputs.push_back(std::move(input)); }
    void DropPendingInputs() {
        pendingInputs.clear();
        inputView = 0;
    }

    void StartDefineInput(const std::string& name);
    void ResetDefineInput();
    bool ActivatePluginObject(int id);  // to run it again
    bool InsertPluginObject();          // with the pending inputs; it becomes the active one
    bool CallDefineInput();             // these three call .NET code
    bool StartPlugin();
    bool RunPlugin();

    // --- Values, between the object dialog, plug-in objects and .NET code. False: there is no such dialog

    bool PutAttributesToODTree(const std::string& dialog, int id);                // from the object into the dialog
    bool SetAttributesFromODTreeDialogValues(const std::string& dialog, int id);  // and back; 0: the active one
    bool SetAttributesFromODTreeAppliedValuesToDialogValues(const std::string& dialog);
    bool SetAttributesToODTreeDialogValues(const std::string& dialog, const model::PluginArguments_s&);  // false: one doesn't fit, too
    bool GetAttributesFromODTreeDialogValues(const std::string& dialog, model::PluginArguments_s&);

private:
    struct Plugin_s {
        std::string dialog;
        int type = 0;
        bool isNew = false;
        std::string label;  // empty until someone asks
    };
    std::map<std::string, Plugin_s> plugins;
    std::string name;
    int active = 0, inputView = 0;
    std::vector<grclaPluginInput_c> pendingInputs;
    bool isDefiningInput = false;
};
grpluManager_c& grpluGetManager();

bool grpluDeletePluginObject(int id);
