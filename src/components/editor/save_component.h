#pragma once

int diaDisplayCloseCustomObjectEditorDialog(
    const char* next);  // asks about saving; 1 closed. What the user wanted before: "new", "open", "ExitProgram"
