#pragma once

void cmdInitModelErrorLog(const char* logFolder);  // a new file there; "": no file yet
