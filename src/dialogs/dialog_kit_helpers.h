#pragma once

// Short ways to the dialog kit's current dialog.

char* diaSaveCurrentDialog();               // a heap copy of its name, or null; for diaRestoreCurrentDialog
bool diaRestoreCurrentDialog(char** name);  // frees the copy; true when that dialog is current again
bool diaGetFieldValues();                   // all fields into the dialog's record
bool diaSetFieldValues();                   // and back
