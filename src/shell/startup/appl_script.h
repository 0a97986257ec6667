#pragma once

// For hosts without a screen: what a user does, as lines of text. The verbs stand in shell/script/; "--help" lists them.
//
// Words are separated by blanks; "…" keeps them together. "~/" at the start of a word is the home folder. Empty lines and those that
// begin with '#' are passed over.
// A line counts as not done when the program tells an error or a warning meanwhile, unless "expect PIECE" stands before it, or asks a
// question for which no "answer PIECE NUMBER" stands before it.

#include "base/process/vg_export.h"

using vgScriptPrint_t = void (*)(const char* text);

// These four answer 0 when it could not be done, and print why.
VG_EXPORT int vgAwaitScriptWork(const char* line, vgScriptPrint_t print);  // what earlier lines began and this one has to find done
VG_EXPORT int vgRunScriptLine(const char* line, vgScriptPrint_t print);    // awaits that itself, and isn't done where it went wrong
VG_EXPORT int vgRunScriptStep(const char* name, void (*step)(), vgScriptPrint_t print);  // a deed of the host, heard like a line
VG_EXPORT int vgEndScript(vgScriptPrint_t print);                                        // after the last line: no work may be unsaved

VG_EXPORT int vgIsScriptPreparation(const char* line);  // it only says what to do when the program asks or tells something
VG_EXPORT void vgPrintScriptHelp(vgScriptPrint_t print);
VG_EXPORT int vgMainLoop();  // until the program is asked to end, then closes what is open; the exit code
