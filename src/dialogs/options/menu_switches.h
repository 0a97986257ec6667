#pragma once

bool diaGetMenuCheckValue(const char* name, int* value);  // a switch of the menus; false for an unknown one
