#pragma once

void diaApplyModelSettingsFromOptions();  // hands the model library what options say about its work; after settings were loaded or changed

// How much larger the clash check takes bolts, in millimetres. Whether it does is told by two other options.
bool diaGetBoltClashCheckExtras(double* diameter, double* length);
bool diaSetBoltClashCheckExtras(double diameter, double length);

constexpr int diaBoltSizeLength = 20;
bool diaGetDefaultBoltSize(char* size);  // into so many bytes
