#pragma once

// The dialogs that make an analysis model and change the active one.

bool analysisModelAttributesOpen(const char* action);  // "new", "new_import", "edit"; whether it is shown
