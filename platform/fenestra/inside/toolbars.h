#pragma once

#include <string>
#include <string_view>

#include "fenestra/inside/tree.h"

// Toolbars stand in the main frame; their entries, and those of menus, are started here.

namespace fenestra {

void PlaceToolbars(Object_s& frame);    // moves described toolbars into the frame and shows those that were shown last time
void RestoreToolbars(Object_s& frame);  // as the user has changed them, with the keys of commands
void AdoptToolbars();                   // toolbars described later join the displayed main frame
void SaveToolbars(const Object_s& frame);
bool IsToolbarShown(const Object_s& toolbar);

Object_s* FindToolOption(std::string_view frame,
                         std::string_view option);  // a toggle or option menu of a toolbar or dialog bar; frame "" = any
fnk_error ReadToolOption(Object_s& option, void* value);
fnk_error WriteToolOption(Object_s& option, const void* value);

int CheckValue(const Object_s& entry);
void StoreCheckValue(const Object_s& entry, int value);

Object_s* ActionOf(const Object_s& entry);  // the action that an entry names, or null
bool IsEntryEnabled(const Object_s& entry);
std::string PopupOf(std::string_view name);  // the popup menu attached to a world, work area or control; "" = none

// What can be done with a selection depends on many things: a popup menu that isn't described is put together from those that its
// name is made of, "mdl_del_prp_popup" from mdl_del and mdl_prp. Null when there are none.
Object_s* FindPopup(std::string_view name);

}  // namespace fenestra
