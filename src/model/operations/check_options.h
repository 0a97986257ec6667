#pragma once

int ApplyCheckOption(const char* item, int showStatus, int byUser);  // makes the value of a menu switch work
int ApplyViewCheckItem(const char* item);
