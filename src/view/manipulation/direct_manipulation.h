#pragma once

// The gate to direct manipulation: .NET code that shows handles in the views, by which users change objects. Nothing passes it while a plan
// is open or in drawings. What .NET code hears of picks and typed values: view/manipulation/notices.h.

#include <string>

// What passes with an event, and the answers of those who listen. Exports read and write it while the event runs.
struct dmEventState_t {
    std::string endedCommand;
    bool isEndLasting = false;    // the command was no short one, such as a zoom
    bool isCommandTaken = false;  // .NET code does the command's work; its end is then no news for it
    bool isDeleteTaken = false;   // it deletes the selected objects itself
    bool areHandlesShown = true;  // the program's own, of selected objects
    std::string appliedDialog;    // whose values were applied
    int appliedNumber = 0;        // of its component
};
dmEventState_t& dmEventState();

bool dmStart();  // whether it had been started before
bool dmIsActive();
bool dmTellsOfViews();                // also in drawings
void dmSetViewNotifications(int on);  // on again, it tells once that all views have changed

void dmOnCommandEnd(const char* command, bool isLasting);
bool dmHandleDelete();                                         // true: a handler deletes the selected objects itself
void dmAfterDialogApply(const std::string& name, int number);  // the values of a dialog are new
