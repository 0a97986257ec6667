#pragma once

int qztRunMacroWithParameters(const char* jobs);          // name and parameters of each, with commas
int qztRunMacroInThread(const char* list, int threaded);  // again and again
