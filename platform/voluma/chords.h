#pragma once

// How coarse curves may be in solids of the usual accuracy; fine ones have their own measure. In millimetres off the curve.

namespace solids {

struct Chords_s {
    double tube = 1, smallTube = 1, smallTubeSize = 100;  // round hollow sections, and those up to that diameter
    double polybeam = 1, polybeamAngle = 45;              // roundings of bent beams; degrees from section to section
    double curvedBeam = 1;
    friend bool operator==(const Chords_s&, const Chords_s&) = default;
};
const Chords_s& GetChords();
void SetChords(const Chords_s&);  // solids that are there stay as they are

}  // namespace solids
