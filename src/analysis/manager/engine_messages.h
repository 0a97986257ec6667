#pragma once

// What the program of an engine tells while it calculates.

#include "corpa/records/object.h"

// 101 asks whether to go on: 0 the user has cancelled. Others answer 1.
int analysisOnEngineMessage(int code, int value, const char* text);
void analysisTestSelectionMessages(const Ids_t& parts);  // lights what belongs to them, when a test option is on
