#pragma once

// What one run of the NC output does, taken from one entry of the NC file settings.

#include <cstdint>
#include <string>
#include <vector>

enum ncCorner_e { NC_CORNER_NOTCH = 0, NC_CORNER_RADIUS = 1, NC_CORNER_SHARP = 2, NC_CORNER_HOLE = 3, NC_CORNER_HOLE_INSIDE = 4 };
enum ncMisList_e { NC_FILES_ONLY = 0, NC_LIST_ONLY = 1, NC_LIST_AND_FILES = 2, NC_ALL_IN_LIST = 3 };
enum ncHardStamp_e { NC_STAMP_NONE = 0, NC_STAMP_ASSEMBLY = 1, NC_STAMP_PART = 2, NC_STAMP_BOTH = 3, NC_STAMP_OTHER = 4 };
inline bool NcStampsAssembly(int mode) { return mode == NC_STAMP_ASSEMBLY || mode == NC_STAMP_BOTH; }  // else one file for each part mark

enum ncStampElement_e {  // what a hard stamp is put together from
    NC_STAMP_TEXT = 1,
    NC_STAMP_SYMBOL = 3,     // "bramix@12": shown in settings, but no machine punches it
    NC_STAMP_ATTRIBUTE = 4,  // a value of the part by its name
    NC_STAMP_FINISH = 6,
    NC_STAMP_PROJECT = 7,
    NC_STAMP_LOT = 8,
    NC_STAMP_PHASE = 9,
    NC_STAMP_PART_POS = 11,
    NC_STAMP_ASSEMBLY_POS = 12,
    NC_STAMP_MATERIAL = 13
};
struct ncStampElement_t {
    int kind = NC_STAMP_TEXT;
    std::string text;  // itself, or the name of the attribute
};

struct ncStampSettings_t {
    std::vector<ncStampElement_t> elements;
    double height = 20;
    int along = 0;       // 0 at the start, 1 in the middle, 2 at the end
    int depth = 0;       // 0 near the upper edge, 1 in the middle, 2 near the lower edge
    int letterCase = 0;  // 1 small letters, 2 capitals

    int Mode() const;  // ncHardStamp_e
};

struct ncRunRecord_t {
    int32_t cornerKind = NC_CORNER_SHARP;  // of inner corners
    int32_t misListMode = NC_FILES_ONLY;
    std::string misListFileName = "MIS_list", misListFolder = ".";
    double cornerSize = 11, flangeClearance = 0;
    int32_t hardStampMode = NC_STAMP_NONE;
    ncStampSettings_t stamp;
    std::string fileExtension = ".nc1";
    bool includeRevision = false;
    bool popMarkHoles = false, popMarksOn = false, scribingOn = false;
    std::string classificationFile;  // the settings file; empty: every part is written as it comes
    std::string settingsName;
    std::string outputFolder;
    std::vector<std::string> profileCodes;  // that get pop marks
};
