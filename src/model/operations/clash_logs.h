#pragma once

// What clash checks have found: a log of the latest run, and a history of all. Their files stand in the model's folder
// (QZ_CLASH_CHECK_LOG, QZ_CLASH_CHECK_HISTORY); without a name one isn't written.

#include <string>

bool BeginClashLog();  // false when neither file can be written; then this run has no lines
bool EndClashLog(bool isCancelled);

// Who opens the log of a cancelled check, of clashes or of covers, must not take it for a whole one: below its title stands this, too.
std::string GetCancelledCheckNote();
void NoteCancelledCheck(const char* logOption);

// Only during a run, else false. A positive number of a piece stands behind its object.
bool LogClash(int a, int b, int subA = 0, int subB = 0);  // these three name the smaller identifier first
bool LogClashCutThrough(int a, int b, int subA = 0, int subB = 0);
bool LogClashExactMatch(int a, int b, int subA = 0, int subB = 0);
bool LogClashInside(int inner, int outer, int subInner = 0, int subOuter = 0);
bool LogClashOutside(int bars, int part, int = 0, int = 0);  // in an opening of their part, or elsewhere
bool LogClashFailedSolid(int id, const std::string& reason);
bool LogClashNote(const std::string& text);

std::string GetLoggedClashes(size_t most);  // the first lines of the latest run that tell of one, and how many more there are

int DisplayClashHistory();
int DisplayClashLog();       // the latest run
bool IsClashLogDisplayed();  // in the list dialog, of whatever run
// In the viewer that the user has chosen, else in the list dialog, whose lines select the objects that they name. "Bramix.log" is the log
// of the session, "Analysis.log" that of the analysis, "history.log" tells who saved the model; other names without a folder are looked for
// in the model's. Nothing opens without the file.
int DisplayTextFile(const std::string& name, bool scrollToEnd);
