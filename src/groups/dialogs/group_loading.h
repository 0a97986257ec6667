#pragma once

// How named files get into the dialogs of object groups; what other modules call stands in groups/object_group_dialog.h.

// The file that the selecting toolbar names goes into the selection filter's dialog; from "main_frame" it is applied, too. 0
int diaLoadSelectedSelectObjectGroupCB(const char* frame);
