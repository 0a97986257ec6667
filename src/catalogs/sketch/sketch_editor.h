#pragma once

bool edobSketchToolbarCommand(const char* command);  // "SketchClose", "SketchSave", "SketchSaveAs"; false for others
bool edobIsCrossSectionEditorActive();
bool edobIsEditorViewName(const char* name);  // the view in which it draws
