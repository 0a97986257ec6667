#pragma once

// What belongs to the dialogs of drawing and view properties, but stands in files of its own: filters and object-level settings. These
// follow the life of such a dialog, and do nothing for others.

#include <string>

struct gr_attr_dialog_t;

void grShowSettingsBeside(const gr_attr_dialog_t&);  // it opened, with what was applied last
void grApplySettingsBeside(const gr_attr_dialog_t&);
void grMoveSettingsBeside(const gr_attr_dialog_t&);                           // out of the set, before that is saved
void grSaveSettingsBeside(const gr_attr_dialog_t&, const std::string& file);  // "standard.gd"
void grLoadSettingsBeside(const gr_attr_dialog_t&, const std::string& file);

bool LoadStandardObjectLevelSettings(const gr_attr_dialog_t& row);
bool LoadStandardDrawingObjectGroups(const gr_attr_dialog_t& row);
