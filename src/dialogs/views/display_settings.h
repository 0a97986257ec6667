#pragma once

// The dialog that says which kinds of objects a view shows, and how. OK hands that to the view properties; Modify applies it at once.

void diaDisplayDisplaySettings();
void diaRefreshDisplaySettings();  // its record has changed; nothing when it is not displayed

struct applView_t;
struct dia_view1_dialog_t;
void diaCopyDisplaySettings(const dia_view1_dialog_t& from, dia_view1_dialog_t& to);

// Modify gives views only what the user has changed in the dialog, but all when that is nothing, or when the values came from a file.
void diaNoteShownDisplaySettings(const dia_view1_dialog_t*);       // the fields are filled with these; null: from a file
bool diaHasUngivenDisplaySettings(const dia_view1_dialog_t& now);  // the user is changing them
// Puts those that the view is to keep in place of the dialog's. True: they differ.
bool diaKeepUnchangedDisplaySettings(const applView_t&, dia_view1_dialog_t& given);
