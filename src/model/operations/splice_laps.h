#pragma once

// Spliced bars overlap: each gets longer by its share of the lap, or shorter again when the splice changes. The lists and the workshop need
// them with it. Splices of older models begin with the first change.
bool mopLapBars(int splice);
void mopUnlapBars(int id);  // before a splice is deleted, or one of its bars, with which it goes
