#pragma once

// A run of the NC output: which parts, each position once, and what the user hears of it.

#include <string>

#include "fabrication/nc/nc_run_record.h"

enum ncRunResult_e { NC_NO_SETTINGS = 0, NC_NOT_NUMBERED = 1, NC_DONE = 2 };

struct ncWrittenPart_t {
    std::string position, assembly;
    bool isMain = false;
    auto operator<=>(const ncWrittenPart_t&) const = default;
};

const ncRunRecord_t& NcCurrentRun();  // of the run body that is working, or the last one

// NC_NOT_NUMBERED: nothing was written.
ncRunResult_e NcCreateAll(const ncRunRecord_t&);
ncRunResult_e NcCreateSelected(const ncRunRecord_t&);
ncRunResult_e NcCreateFilesFromApi(const std::string& settings, int all, const std::string& outputFolder);  // all 1, selected 0
void NcResetWrittenList();  // around the runs of several entries: a part that one of them has written is done

int NcPieceIdentification(int part, const ncWrittenPart_t&, const ncRunRecord_t&);  // the one of its like that the drawing shows
bool NcPartIsWritable(int part);                                                    // false, and why in the log
