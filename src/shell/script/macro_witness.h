#pragma once

// Hears what the program tells while a macro does a step: one after which a user would read that it was refused answers false.

#include "scriva/macro.h"

MacroVerdict_t applWitnessMacroStep();
