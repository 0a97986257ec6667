#pragma once

// The numbers of the selected objects. The caller completes the change.

int e3PrelimMarkSelected(const char* parameter);  // parts keep their present number as a preliminary mark; how many. 0: number first
int e3UnnumberSelectedParts(const char* kinds);   // a text that holds "part", "ass" or "rebar"; none: all of them. 1 cleared
