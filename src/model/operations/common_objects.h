#pragma once

bool commonObjectSelect(const char* command);  // whose input is read next; null ends it
