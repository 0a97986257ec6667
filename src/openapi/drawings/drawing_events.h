#pragma once

// Tells .NET code of what happens to drawings: methods of its drawing assembly, which asks for the rest. The answer is whether it was told.

void dotGrRegisterDrawingEvents();  // once: the editor opens, closes, loads; the selection in a drawing

bool dotGrRaiseDrawingChange(bool isThere, bool wasThere);  // in the list
bool dotGrRaiseListSelectionChanged();

// Each change of the selection in a drawing, or no longer.
bool dotGrRegisterSelectionChangeEvent();
bool dotGrUnregisterSelectionChangeEvent();
