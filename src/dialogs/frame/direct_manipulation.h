#pragma once

#include <string>

bool dmStart();  // handles in views, by which objects are changed; whether they had been started before
void dmOnCommandEnd(const char* command, bool isLasting);
void dmSetViewNotifications(int on);                           // on again, they tell once that all views have changed
bool dmHandleDelete();                                         // the handles take the delete themselves
void dmAfterDialogApply(const std::string& name, int number);  // a change that waits in the handles takes the new values
