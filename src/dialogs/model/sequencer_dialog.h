#pragma once

// The sequencer gives picked objects running numbers in a user attribute. Its dialog names that, and shows the highest number so far.

#include <span>
#include <string>

void diaSequencerShow();
void diaSequencerRefresh();           // the model has changed by other means
int diaSequencerFillAttributeList();  // with the attributes that hold numbers; 0
void diaSequencerSetListItems(std::span<const std::string> names);
int diaSequencerCompareNames(const char* a, const char* b);  // those that begin with a number first, by its value; then by their bytes

// What the dialog shows; when it is closed, what was confirmed last. 0 without a name, which the user is told.
int diaSequencerGetAttribute(std::string& name, int& highest);
int diaSequencerSetMaxNumber(int number);  // 0 when the dialog is closed
void diaSequencerShowOverrideConfirm();
void diaSequencerClear(const char* answer);  // "yes" takes the numbers from their objects, as one step to undo
