#pragma once

// Short ways to the dialog kit.

const char* diaGetLabelText(const char* labelKey);  // in the user's language; the key itself when there is none
const char* diaGetProductName();
bool diaSetTextLabelBitmap(const char* dialog, const char* textLabel, const char* bitmap);

// The current dialog, whose fields the kit's field functions mean
char* diaSaveCurrentDialog();               // a heap copy of its name, or null; for diaRestoreCurrentDialog
bool diaRestoreCurrentDialog(char** name);  // frees the copy; true when that dialog is current again
bool diaGetFieldValues();                   // all fields into the dialog's record
bool diaSetFieldValues();                   // and back

// Values in the registry of the dialog kit, named by prefix and name together
bool diaGetRegistryInt(const char* section, const char* prefix, const char* name, int* value);  // false leaves the value
bool diaSetRegistryInt(const char* section, const char* prefix, const char* name, int value);
char* diaGetRegistryString(const char* section, const char* prefix, const char* name);  // a heap copy, or null
bool diaSetRegistryString(const char* section, const char* prefix, const char* name, const char* text);

bool diaSetMenuCheckValue(const char* entry, int value);  // a switch of the menus

bool diaGetMainFrameSize(int* width, int* height);
