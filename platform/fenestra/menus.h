#pragma once

#include "fenestra/binding.h"

// Menus, toolbars and popup menus.

fnk_error dam_enableaction(const char* name);  // an action or a group of actions
fnk_error dam_disableaction(const char* name);
int dam_isactionenabled(const char* name);
fnk_error dam_getcheckvalue(const char* name, int* value);  // one check mark for all menus that show the entry
fnk_error dam_setcheckvalue(const char* name, int value);
fnk_error dam_changemenu(const char* frame, const char* menu);
fnk_error dam_settoolbarvisible(const char* toolbar, int visible);
fnk_error dam_showtoolbars(const char* frame);  // show and hide all keep each toolbar's own state
fnk_error dam_hidetoolbars(const char* frame);
fnk_error dam_updatetoolbar(const char* frame, const char* toolbar);

fnk_error dam_attachpopupmenu(const char* name, const char* menu);  // name of a world, work area or control
fnk_error dam_detachpopupmenu(const char* name);
int dam_existpopupmenu(const char* name);
fnk_error dau_attachpopupmenu(const char* workarea, const char* menu);
fnk_error dau_detachpopupmenu(const char* workarea);
