#pragma once

int InquireObject(int object, int sub);
void InquirePartWelds(int weld);
void InquireAllPartWelds(int weld);  // of all parts that it joins
void InquireSelectedWeldParts();
void MeasureSelectedParts();  // tells size and weight; listens to the selection
