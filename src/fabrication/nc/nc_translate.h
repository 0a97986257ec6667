#pragma once

// The second pass: the text of a part is read back, checked against the settings, changed as they ask and written in their order.

#include <string>
#include <string_view>
#include <vector>

#include "fabrication/nc/nc_part_file.h"
#include "fabrication/nc/nc_settings.h"
#include "fundora/save_files.h"

struct ncBlockLine_t {  // which value means what hangs on the block: see the formats in nc_translate.cpp
    char face = ' ';
    double x = 0;
    char xMark = ' ';
    double y = 0;
    char yMark = ' ';  // of holes: ' ' hole, 's' countersunk, 'm' mark
    double value1 = 0, value2 = 0;
    char type = ' ';  // 'l' slot
    double value3 = 0, value4 = 0, value5 = 0;
    std::string text;
};
struct ncBlock_t {
    std::string code;  // "AK", "IK", "BO", "PU", "KO", "KA", "SI"
    std::vector<ncBlockLine_t> lines;
    bool Is(char first) const { return code.starts_with(first); }
};

struct ncPartFile_t {
    std::string fileName, order, phase, drawing, piece, material, profile, code;
    int quantity = 0;
    double length = 0, grossLength = 0, height = 0, flangeWidth = 0, flangeThickness = 0, webThickness = 0, radius = 0;
    double weight = 0, surface = 0, cuts[4] = {};
    std::string texts[4];
    std::vector<ncBlock_t> blocks;

    char Kind() const { return code.empty() ? ' ' : code[0]; }
};

struct ncHoleEntry_t {
    char face;
    double x, y, diameter, thickness;
};

bool NcParsePartFile(std::string_view text, ncPartFile_t&);
std::string NcFormatPartFile(const ncPartFile_t&);
std::string_view NcQuantityIn(std::string_view file);  // where it stands in there; empty: the header has none
bool NcClassifyPart(const ncPartFile_t&, const ncClassification_t&, bool isTube);
std::vector<ncHoleEntry_t> NcCollectPartHoles(const ncPartFile_t&);
void NcDropPlainContours(ncPartFile_t&, double webSide, double flangeSide, bool isPlate, bool isOnlySawn = true);

enum ncTranslation_e { NC_TRANSLATED, NC_NOT_PASSED, NC_FAILED };
std::string NcFolderOf(const ncRunRecord_t&);  // where its files go
// Makes the file, which the caller saves in that folder. By the entry's settings; null: as the part came, for the model folder.
ncTranslation_e NcTranslateFile(const ncPartText_t&, const ncRunRecord_t&, const ncClassification_t*, tools::NewFile_s& result);
