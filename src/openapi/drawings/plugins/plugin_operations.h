#pragma once

// Objects of drawing plug-ins, and running them.

#include <string>
#include <vector>

bool grpluRunDefinedPlugin();            // once the input is complete: makes the object and lets the plug-in draw
bool grpluUpdatePluginObjects(int id);   // runs the plug-in of this object again; false: it is missing, or has failed
bool grpluOnDeletePluginObject(int id);  // before it is deleted
void grpluNotifyType2PluginObjects();    // parts have changed; plug-ins of type 2 follow them
bool grpluIsPluginDialog(const std::string& dialog);
void grpluGetNewPlugins(std::vector<std::string>& names, std::vector<std::string>& labels);
bool grpluGetPluginObjectName(int id, std::string& name);

using grpluRunFinished_t = void (*)(bool isDone, int object, const std::string& plugin);
void grpluSetRunFinishedCallback(grpluRunFinished_t);  // one for the process; null: none
