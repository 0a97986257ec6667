#pragma once

// What writing and reading SDNF files have in common. A member's line runs through one point of its section, its cardinal point:
//
//     7  8  9    y, the height, along the record's orientation
//     4  5  6    z, the width, to the right as the member runs away
//     1  2  3
//
// 10 is the centre of gravity; 11, 12, 13 and 14 lie below, left, right and above of it on the section's edges.

constexpr int sdnfFormat = 11;  // of conversion files
