#pragma once

int cmdSessionFileRestoreAddItem(const char* path);  // a file that a broken session has left
