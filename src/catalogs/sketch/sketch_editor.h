#pragma once

bool edobSketchToolbarCommand(const char* command);  // "SketchClose", "SketchSave", "SketchSaveAs"; false for others
