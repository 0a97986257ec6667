#pragma once

// "dstv_nc.log" in the model folder: one line for each part of a run, to which the writers add what they have to tell.

#include <string>

class NcLogFile_c {  // opens it for the length of a run; it grows from run to run
public:
    explicit NcLogFile_c(const std::string& folder);
    ~NcLogFile_c();
    NcLogFile_c(const NcLogFile_c&) = delete;
    NcLogFile_c& operator=(const NcLogFile_c&) = delete;
};

class NcUnlogged_c {  // meanwhile nothing is told: of files that are only compared
public:
    NcUnlogged_c();
    ~NcUnlogged_c();
    NcUnlogged_c(const NcUnlogged_c&) = delete;
    NcUnlogged_c& operator=(const NcUnlogged_c&) = delete;
};

void NcLog(const char* format, ...) __attribute__((format(printf, 1, 2)));  // nothing outside a run

// Something of the part can't be made by its file: the part's line says what, and the user hears of it after the run.
void NcLogFault(const std::string& what);
int NcTakeFaults();  // how many since the last call
