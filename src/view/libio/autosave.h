#pragma once

// Autosave: the open model is saved beside its last saved version, after so many commands and changes as the user has chosen, or when the
// model library wants it. The next start offers it when the program has not come to its end.

void io_autosave_on_command();  // counts the commands. A worker writes these autosaves, and an idle call tells how that went
int io_autosave_on_commit();    // counts the changes by dialogs and menus, and all but the first of a command; 0
void io_autosave_by_guest();    // counts those of a program that has loaded the system: no event loop runs there
void io_finish_autosave();      // waits for that worker, and tells it now: before anything else touches the model's files
int io_autosave_now();          // 1 when it was saved
int io_autosave_requested();    // by the model library; 0 also while the model can't be saved

int io_get_autosaved_flag();  // 1: the library has asked for one since the last save
int io_clear_autosaved_flag();
int io_set_autosave_counter(int commands);  // since the last autosave; 1
