#pragma once

// A run of the NC output: which parts, each position once, and what the user hears of it.

#include <optional>
#include <string>

#include "fabrication/nc/nc_settings.h"

enum ncRunResult_e {
    NC_NO_SETTINGS = 0,
    NC_NOT_NUMBERED = 1,
    NC_DONE = 2,
    NC_STOPPED = 3  // nothing selected, cancelled, or its list can't be saved: the user was told
};

struct ncWrittenPart_t {
    std::string position, number, assembly;
    bool isMain = false;
    std::string stamp;  // what it says of this part only
    auto operator<=>(const ncWrittenPart_t&) const = default;
};

bool NcMayWrite(const ncFileSettings_t&);                   // the user is asked where they came with the model and write outside it
ncRunRecord_t NcRunOf(const ncFileSettings_t&, int marks);  // model::Marks_e
const ncRunRecord_t& NcCurrentRun();                        // of the run body that is working, or the last one

// One entry of the settings. NC_NOT_NUMBERED: nothing was written, and NcReasonToNumber says why when the numbers themselves are up to
// date.
ncRunResult_e NcCreateAll(const ncRunRecord_t&);
ncRunResult_e NcCreateSelected(const ncRunRecord_t&);
// All 1, selected 0. The log of the caller's session tells why it failed, and what is missing.
bool NcCreateFilesFromApi(const std::string& settings, int all, const std::string& outputFolder);
const std::string& NcReasonToNumber();
// Around the runs of several entries: a part that one of them has written is done, and the user hears of all of them at once.
void NcResetWrittenList();
void NcTellWritten(ncRunResult_e ofTheLast);

// The files that its mark has in the model hold, as far as the tolerance of the numbering goes. None: it has none.
std::optional<bool> NcIsFileRight(int part);
bool NcPartIsWritable(int part);  // false, and why in the log
