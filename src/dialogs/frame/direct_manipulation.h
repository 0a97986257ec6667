#pragma once

bool dmStart();  // handles in views, by which objects are changed; whether they had been started before
void dmOnCommandEnd(const char* command, bool isLasting);
void dmSetViewNotifications(int on);  // on again, they tell once that all views have changed
bool dmHandleDelete();                // the handles take the delete themselves
