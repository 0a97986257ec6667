#pragma once

// What belongs to the file "standard" of a drawing or view dialog, but stands in files of its own.

struct gr_attr_dialog_t;

bool LoadStandardObjectLevelSettings(const gr_attr_dialog_t& row);
bool LoadStandardDrawingObjectGroups(const gr_attr_dialog_t& row);
