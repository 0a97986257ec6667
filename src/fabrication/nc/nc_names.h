#pragma once

// What a part is called in its NC file, and the name of that file.

#include <map>
#include <set>
#include <string>
#include <vector>

#include "corpa/records/object.h"
#include "fabrication/nc/nc_run_record.h"

// The assembly's or the part's position, or both, as the stamp needs it. A stamp may underline the part's.
std::string NcPositionText(const ncRunRecord_t&, int part, bool underlines = false);

std::string NcNumberOf(int part);  // "A1/2", also where marks have no separator and "A/12" reads the same

// Of one run. Positions that differ only in signs that no file name takes get names of their own, and so do parts of one position whose
// stamps differ: they end in what the stamp tells, unless that is what it tells of parts in phase 1 without a lot, finish or attributes. A
// name depends on no other part of that position, as a workshop that gets one phase keeps the files of the others.
class ncFileNames_c {
public:
    explicit ncFileNames_c(const ncRunRecord_t& record) : record(record) {}
    std::string NameOf(int part);
    std::string StampOf(int part);                             // NcStampVariant of those that are stamped
    std::vector<std::string> NamesOfOtherRevisions(int part);  // without one, too: whoever has both would make the part twice

private:
    std::string StemOf(int part);  // without revision and extension
    void FindNumbers();
    std::string OwnerOf(int part, const std::string& position) const;

    const ncRunRecord_t& record;
    std::map<std::string, bool> stamped;         // by position
    std::map<std::string, std::string> numbers;  // by owner: what tells it apart from those of the same name
    std::set<std::string> positions;             // as files are called after them
    std::map<std::string, std::string> taken;    // names, with their owners and what their stamps tell
};

// One part of the model for each mark in each assembly mark, up to date where any of them is. The others have the same positions.
const Ids_t& NcDifferentParts();

// Files in the folder that are called after no mark as this run stamps them, each with the parts that another kind of stamp calls so. An
// assembly may have the mark that a part has lost, but only stamped files are called after assemblies.
std::map<std::string, Ids_t> NcFilesOfOtherMarks(const ncRunRecord_t&, const std::string& folder);

bool NcIsOwnFile(const std::string& path);  // written by this program under this name

std::string NcRevisionText(int part);  // of its drawing, or of its assembly's when it is the main part; empty: none
std::string NcSafeName(std::string);   // each sign that leads out of a folder becomes "_"
