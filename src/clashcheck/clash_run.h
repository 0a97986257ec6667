#pragma once

// Clash checks from their start to their log. Pours and reference models are tested by the clash engine while the user works on; parts,
// bolts and bars by the program itself, when the engine has finished. One run at a time.

#include "corpa/model/callbacks.h"

int OpenClashCheckManager(
    const char* parameters);  // the tool for clash checks; without it, a check whose log opens at its end. 1, 0 refused
int StartClashCheck();        // of the selection, by the options; 0

int expClashCheckRun(bool betweenParts, bool betweenReferences, bool insideReferences);  // 0
int expClashCheckPartsInProcess(int mode);  // the selected parts, bolts and bars at once; 1: also parts with parts. How many clashes

bool expClashCheckIsRunning();  // by itself: false for those who hear of a clash while clashes are told
int expClashCheckStop();        // 1 when one was running
int clashStopWorker();          // the same, for whoever closes the model

// For the programming interface
int expClashCheckSetEventCallbacks(void (*clashDetected)(), void (*checkDone)());  // 0 unless both are given
int expClashCheckResetClashCount();                                                // 0 without these callbacks
int expClashCheckGetNumberOfClashes();
int expClashCheckGetDetectedClash(model::ClashRecord_s*);  // the latest; 0 none
