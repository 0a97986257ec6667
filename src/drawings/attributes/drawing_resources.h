#pragma once

// The drawing side's pair of tables: the layouts of its records, and which dialog has which.

#include <string_view>

void grRegisterDrawingResources();                                                // makes them the pair that reading and writing use
std::string_view GetDrawingResourceName(std::string_view dialog);                 // whatever pair is registered; empty: no drawing dialog
void SetDrawingResourceName(std::string_view dialog, std::string_view resource);  // for dialogs described at run time; the texts must last
bool SetDrawingDialogEnables(const char* dialog, int value);                      // in its working set; false: no drawing dialog
