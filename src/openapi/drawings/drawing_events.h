#pragma once

// Tells .NET code of each change of the selection in a drawing, or no longer.

bool dotGrRegisterSelectionChangeEvent();
bool dotGrUnregisterSelectionChangeEvent();
