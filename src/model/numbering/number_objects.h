#pragma once

// Numbering: equal parts, assemblies and bars get equal position numbers. The model library gives the numbers; here stands what happens
// around a run: rights, questions, the lock, saving, progress, and what the user is told. Kinds: "full" looks at all objects, any other
// text at those that have changed.

#include <memory>
#include <span>

#include "corpa/model/numbering.h"
#include "model/lifecycle/numbering_commands.h"  // numRunNumbering and numIsSavingBeforeNumbering

int numPerformNumbering(const char* kind);         // the whole model. 0
void numNumberModel(bool isFull);                  // the same, once its questions are answered
int numNumberSelected(const char* kind);           // the selected objects. 0
int numNumberObjects(Ids_t objects, bool isFull);  // how many take part in numbering; the user is told of 0
void numTellDrawings();                            // that objects have other numbers; the user, which marks have no drawing yet
int numNumberingCancelled();                       // forgets what was to be done after it; how much that was

// What a drawing command that waits for numbers has marked
bool numModelNumberingState1();  // any objects
bool numModelNumberingState2();  // assemblies among them

void numSetChangeManagementNumberingFlag(int word);  // the change manager's answer; 0 refuses the run

numbering::Settings_s numGetSettings();  // of the dialog, with the user's own attributes that are compared
