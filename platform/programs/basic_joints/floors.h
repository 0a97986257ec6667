#pragma once

// Floors on the beam on which a post stands. It is bolted through chequer plates and a bearing plate; gratings are opened down to the beam.

#include <vector>

#include "workshop.h"

struct Floors_s {
    std::vector<int> carrying;  // chequer plates, at a joint several, or a bearing plate
    double thickness = 0;       // of these: so high they lift the post
    std::vector<int> opened;
};
Floors_s FloorsUnder(Workshop_c&, const Plate_s&, const BoltSpan_s&);
void Open(Workshop_c&, const Plate_s&, const std::vector<int>& floors);

// Of what is welded to the beam below: all floors there
void OpenAround(Workshop_c&, const Plate_s&);
void OpenAround(Workshop_c&, int post);
