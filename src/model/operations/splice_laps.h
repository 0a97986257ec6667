#pragma once

// Spliced bars overlap: each gets longer by its share of the lap, or shorter again when the splice changes. The lists and the workshop need
// them with it. Splices of older models begin with the first change.
bool mopLapBars(int splice);
bool mopUnlapBars(int splice);  // before it is deleted
