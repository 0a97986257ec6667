#pragma once

// The custom component editor. It works on an instance of the component that is made for it; while it is open, new objects go into that
// instance. Saving stores the definition and brings all other instances up to date.

int cmdOpenCustomComponentEditor(const char* name);    // one with a password asks for it first. 1 opened, or the password is asked for
int jointOpenCustomComponentEditor(const char* name);  // without asking
int jointEditLibraryConnection(int component);         // the definition of this one
int jointEditSelectedLibraryConnection();
int jointCloseCustomComponentEditor();
void jointRemoveSavedEditInstance();  // when a model is opened that was saved during the edit

// Mode 0: nothing is saved when the dialog definition can't be written; 1: the rest is saved all the same. Other modes keep a copy of the
// old dialog definition, and 1 too.
int jointSaveCustomComponent(const char* name, int mode);
int jointSaveAndCloseCustomComponentEditor(const char* name, int mode);
int jointSetCustomComponentModified();  // its parameters have changed. 1

// Nothing is open: 0.
int jointIsCustomComponentEditorOpen();
int jointIsComponentBeingEdited(const char* name);
int jointGetEditedCustomComponentId();  // the instance that is edited
int jointGetEditedCustomComponentDefinition();
int jointGetKeptOldVersionInstance();  // an instance that stays as an older version made it
int cmdOpenCustomComponentEditor(const char* name);
int jointEditLibraryConnection(int component);  // one that came with the program, as a component of the user. 0 refused
int jointEditSelectedLibraryConnection();
