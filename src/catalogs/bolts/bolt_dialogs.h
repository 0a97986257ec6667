#pragma once

// What the dialogs of bolts and of bolt assemblies share.

#include <string>
#include <vector>

#include "indexa/bolts.h"

constexpr char scdb_screw_dialog[] = "scdb_dialog";
constexpr char scdb_ass_dialog[] = "scdb_ass_dialog";

// The list on the left. Filling it selects the wanted name, or the first when none is wanted, and answers it; without any the user is told.
std::string scdb_fill_list(const std::vector<std::string>& names, const std::string& wanted);
std::vector<std::string> scdb_selected_names();
void scdb_refuse(const char* message);  // of group "prdb": "insfail"

// After one catalog has changed, for the dialogs that show it. They do nothing while theirs is closed.
void scdb_refresh_screw_list(const std::string& selected = {});
void scdb_refresh_ass_list(const std::string& selected = {});
void scdb_refresh_ass_dialog_menus();
void scdb_refresh_bolt_properties_dialog();
void scdb_catalog_changed(catalogs::BoltTable_e);  // remembers that it is to be saved, and refreshes the other dialogs

void scdb_request_database_save();           // asks where to save what has changed; nothing has: does nothing
common::MessageFeedback_i& scdb_feedback();  // shows the catalog's messages
