#pragma once

// What the dialogs of the NC output set and its writers read.

#include <array>
#include <string>
#include <utility>
#include <vector>

#include "corpa/model/nc_settings.h"
#include "fabrication/nc/nc_run_record.h"

// One entry of the NC file settings: a file ".ncfs" in an attribute folder. Lines of one capital letter tell which parts it is for and what
// happens to their holes; a shop may write them by hand:
//     S 12000 1000 600     length, height, and width (of a plate: thickness) up to which a part fits; three zeros: any
//     P IUL                first letters of the profile codes; none: any
//     H 2 60 45 30 60      holes: diameter up to which, and thickness up to which it can be drilled; each fits one pair
//     L C                  slots: D leave out, C one round hole, H a hole at each end, I an inner contour, else as they are
//     I 40                 larger holes become inner contours
struct ncClassification_t {
    double length = 0, height = 0, width = 0;
    std::string profiles;
    std::vector<std::pair<double, double>> holes;
    int slots = 0;  // 1 D, 2 C, 3 H, 4 I
    double largestDrilled = -1;

    std::vector<std::string> ToLines() const;
};
ncClassification_t NcParseClassification(std::string_view text);
bool NcReadClassificationFile(const std::string& path, ncClassification_t&);  // false: it can't be read

struct ncFileSettings_t {
    std::string name, path, outputFolder = "DSTV_Profiles/";
    std::string fileExtension = ".nc1", misListFileName = "MIS_list", misListFolder;
    bool includeRevision = false;
    int misListMode = NC_FILES_ONLY, cornerKind = NC_CORNER_SHARP;
    double cornerSize = 10, flangeClearance = 0;
    ncStampSettings_t stamp;
    ncClassification_t classification;

    void ToRecord(ncRunRecord_t&) const;
};
bool NcReadFileSettings(const std::string& name, ncFileSettings_t&);
bool NcWriteFileSettings(ncFileSettings_t&);  // into the model's attribute folder
bool NcDeleteFileSettings(const std::string& name);
std::vector<std::string> NcListFileSettings();

// The lines of the header, by the codes of their table, and the texts of its last four.
struct ncHeaderSettings_t {
    std::vector<int> lines;
    std::array<std::string, 4> texts;
    ncHeaderSettings_t();  // all 24 in order
};
ncHeaderSettings_t& NcHeaderSettings();  // as applied

struct ncHeaderLine_t {
    int code;
    const char *key, *label;
};
extern const std::array<ncHeaderLine_t, 24> ncHeaderLines;
