#pragma once

int storeRegisterCallback(void (*function)());  // runs after each save by the user; 1, 0 without one
