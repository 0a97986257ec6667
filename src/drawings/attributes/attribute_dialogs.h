#pragma once

#include <initializer_list>
#include <string>

// The life of a dialog that edits attributes of drawings. It begins with what was applied last; Apply stores what it shows, Save and Load
// keep it in named files, Cancel forgets it. Which dialogs there are: attribute_dialog_table.h.

int gr_show_attr_dialog_cb(const char* dialog);           // an unknown or empty name opens nothing. 0
int gr_fill_attr_dialog(const char* dialog);              // without its menus. One that is displayed is only raised
int gr_apply_attr_cb(const char* dialog);                 // 1: its values were refused, and the user has been told why
int gr_save_attr(const char* dialog, bool isSaveAs);      // these answer 0 when it was not done
void gr_tell_unread_setting(const std::string& setting);  // none was chosen, or it is gone; "standard" needs no file
void gr_tell_unsaved_attributes();
struct gr_attr_dialog_t;
void gr_note_drawing_in_dialog(const gr_attr_dialog_t&);  // it shows one that is there: its name doesn't get into saved settings
int LoadAttributeFileIntoDialog(const char* dialog, const char* name);                           // and shows it
int LoadDialogAttributeFile(const char* dialog, const char* name, void* record);                 // into your own record
void RefreshOpenChildDialogs(const char* dialog);                                                // after its working set was replaced
void gr_offer_attribute_files(std::initializer_list<const char*> menus, const char* extension);  // and "As in the drawing", an empty name
int gr_close_attr_dialog(const char* dialog);                                                    // with those below it
void gr_close_all_attr_dialogs();

int SetDrawingIdFieldEnabled();   // in the current dialog: whether a drawing is open. 1 done
int ShowOpenDrawingProperties();  // in the dialog that fits the kind of the open drawing
