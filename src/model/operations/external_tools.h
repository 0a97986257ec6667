#pragma once

int cmdEditCustomComponentDialog(int component,
                                 const char* name);  // its description, in the dialog editor; 0 and null: of the selected one
