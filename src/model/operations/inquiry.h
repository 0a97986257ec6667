#pragma once

int InquireObject(int object, int sub);
void InquirePartWelds(int part);                       // lights them, with their main parts
void InquireAllPartWelds(int part);                    // with all parts that they join
void InquireSelectedWeldParts(const char* parameter);  // the main part of the one selected weld; "ALL": that part's welds
bool ToggleMeasures();                                 // as long as they are on, the active 3-D view shows the sizes of the selected parts
