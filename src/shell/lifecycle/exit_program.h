#pragma once

// Leaving the program: editors with work of their own are closed, the user is asked about saving, everything is shut down in order, and
// the host ends the process.

#include <functional>

int cmdExitProgram(const char* unused);  // 0: the user wants to stay, or is still asked
int cmdSaveAndExit();                    // 0: it could not be saved, and the program stays
void cmdExitSequence();

int cmdRegisterExitFunction(void (*function)());  // runs before the program ends; 1, 0 without one
void cmdSetExitCallback(std::function<void()>);   // one, after all libraries were closed
