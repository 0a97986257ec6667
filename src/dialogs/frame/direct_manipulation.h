#pragma once

bool dmStart();  // handles in views, by which objects are changed; whether they had been started before
void dmOnCommandEnd(const char* command, bool isLasting);
bool dmHandleDelete();  // the handles take the delete themselves
