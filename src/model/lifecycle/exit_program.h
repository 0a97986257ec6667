#pragma once

int cmdExitProgram(const char* unused);           // 0: the user wants to stay, or is still asked about saving
int cmdRegisterExitFunction(void (*function)());  // runs before the program ends; 1, 0 without one
