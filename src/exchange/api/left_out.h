#pragma once

#include <string>

enum qzLacks_e : unsigned {  // what a format has no place for, where only some parts have it
    qzLacksPlates = 1,
    qzLacksArcs = 2,
    qzLacksBends = 4,
    qzLacksNotches = 8,  // what other parts cut from beams and columns
    qzLacksBolts = 16,
    qzLacksWelds = 32,
    qzLacksBars = 64,
    qzLacksItems = 128,
    qzLacksHoles = 256,  // of bolts, in beams and columns
    qzLacksTapers = 512,
    qzLacksDeforming = 1024,    // twists, cambers, shortenings
    qzLacksHolesInFlats = 2048  // as end plates are, which others would drill
};
// A sentence for qzFinishExport about the selected parts. `format`: the text left_out_<format> names what the format never has.
std::string qzLeftOut(const std::string& format, unsigned lacks);
