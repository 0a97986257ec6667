#pragma once

int GetDrawingPropertiesIntoDialog(const char* dialog);  // what the open drawing has, into the working set and the fields. 1 done
