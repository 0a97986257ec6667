#pragma once

int InquireObject(int object, int sub);
void InquirePartWelds(int part);                       // lights them, with their main parts
void InquireAllPartWelds(int part);                    // with all parts that they join
void InquireSelectedWeldParts(const char* parameter);  // the main part of the one selected weld; "ALL": that part's welds
void MeasureSelectedParts();  // shows their sizes in a 3-D view, in place of the last ones; listens to the selection
void HideMeasures();
