#pragma once

// Objects of drawing plug-ins.
bool grpluUpdatePluginObjects(int id);   // runs the plug-in of this object again
bool grpluOnDeletePluginObject(int id);  // before it is deleted
void grpluNotifyType2PluginObjects();    // parts have changed
