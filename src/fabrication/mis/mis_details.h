#pragma once

// Bolts, holes and welds of equal parts, those of one kind in one line. Lengths in millimetres.

#include <string>
#include <vector>

#include "fabrication/mis/mis_list.h"

struct MisBoltDetail {
    int count = 0;
    std::string size, grade, type;  // "20X60", "8.8", "HS" or "MB"
    double length = 0, diameter = 0;
    bool isShop = false;
    int bolt = 0;  // the first group of the line
    const char* Kind() const { return isShop ? "Shop" : "Field"; }
};

struct MisHoleEntry {
    int count = 0;
    double diameter = 0, depth = 0;
    const char* kind = "";  // "Round", "Slotted", "Countersunk"
    int face = 1;           // 1 the web or the plate, 2 a flange
};

struct MisWeldEntry {
    int count = 0;
    double size = 0, value = 0;  // value: the length of the side; for Steel2000 the size of the second side, then of the second kind
    int code1 = 0, code2 = 0;    // types of weld
    std::string text;
};

MisBoltDetail MisKissBoltData(const MisBoltEntry&);
void MisCollectBoltDetails(int part, std::vector<MisBoltDetail>&);      // of the groups that belong to the part
std::vector<MisHoleEntry> MisCollectHoles(int part, int pieces);        // the holes of its NC file, times the pieces
void MisCollectWeldsKiss(int part, std::vector<MisWeldEntry>&);         // a line for each side of the welds that the part leads
void MisCollectWeldsSteel2000(int part, std::vector<MisWeldEntry>&);    // a line for each weld
MisWeldEntry MisMergeWeldsSteel2000(const std::vector<MisWeldEntry>&);  // the sizes of the first two kinds, added up
