#pragma once

// The idle table: periodic and deferred work of all modules shares the idle calls of the dialog kit.
// One idle call runs at most one entry, so none of them gets long. A period counts passes over the table, not calls.

using applIdleFunction_t = void (*)();

int applAddIdleFunction(int period, applIdleFunction_t function);  // 1, or 0 without a function; a period below 1 means every pass
void applRemoveIdleFunction(applIdleFunction_t function);          // the first entry with it; also from inside the function itself
void applIdleHandler();                                            // the dialog kit's idle function
