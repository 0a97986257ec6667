#pragma once

// How reports and drawings write profile names; the options tell it when they change.

void tplSetProfileNameDesignationMode(int isPlain);  // 0: plates are named as flats
void tplSetProfileNameDecimals(int decimals);
void tplSetImperialProfileNameDecimals(int decimals);
