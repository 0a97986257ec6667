#pragma once

// What a material list is made of: parts by their marks, and their bolts. The writers of the formats (mis_writers.h) work on it.

#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

#include "corpa/records/object.h"

enum misListType_e { MIS_DSTV = 0, MIS_KISS = 1, MIS_EJE = 2, MIS_EPC = 3, MIS_STEEL2000 = 4 };

struct nc_mis_list_settings_t {
    char list_file[256] = "MIS_list";  // without a folder: in that of the NC run's lists
    int32_t MIS_type = MIS_KISS;
    int32_t kiss_type = 0;  // KISS: with holes, welds, camber and preliminary marks
    char customer[40] = "";
    int32_t exclude_site_bolts = 0;  // Steel2000
};

struct MisPartRecord {
    int part = 0, main = 0;          // main: the main part of its assembly
    std::string assembly, position;  // marks as drawings and NC files show them
    std::string number;              // see NcNumberOf
    std::string sequence;            // of QZ_MIS_SEQUENCE
    bool IsMain() const { return part == main; }
    const std::string& Mark() const { return IsMain() ? assembly : position; }  // equal main parts may lead different assemblies
};

struct MisBoltEntry {
    int bolt = 0, part = 0;  // the part that it belongs to
    bool isShop = false;
    int count = 0;
};

struct MisGroup_t {  // parts that a list counts together: they share both marks and the number, and main parts stand apart from others
    size_t first = 0, count = 0;
};

class MisList_c {
public:
    // All parts of the assemblies that these parts belong to, each once. Lists of steel leave out what belongs to cast units.
    MisList_c(const nc_mis_list_settings_t&, const Ids_t& parts, bool onlySteel);

    const nc_mis_list_settings_t& Settings() const { return settings; }
    int Assemblies() const { return assemblies; }
    const std::vector<MisPartRecord>& Records() const { return records; }  // by assembly, then by position; main parts before their like
    const std::vector<MisGroup_t>& Groups() const { return groups; }       // in the same order
    const MisPartRecord& Lead(const MisGroup_t& group) const { return records[group.first]; }
    int FindGroup(int part) const;  // -1: not in the list

    // Which part of the work the user should look at: a mark, once.
    void LeaveOut(const MisPartRecord&, const char* why);
    int LeftOut() const { return leftOut; }

    bool hasLooseBolts = false;  // set by a format that can't tell how many go to which assembly, and has their whole number

private:
    nc_mis_list_settings_t settings;
    std::vector<MisPartRecord> records;
    std::vector<MisGroup_t> groups;
    std::unordered_map<int, int> groupOfPart;
    int assemblies = 0, leftOut = 0;
};

// Of the groups that belong to the part, also those that are only holes. In a list of steel what bolts it to concrete or timber is its own.
std::vector<MisBoltEntry> MisCollectPartBolts(int part, bool onlySteel = false);
int MisCountPartBolts(int part);  // of all groups that go through it
bool MisIsHolesOnly(int bolt);

std::string MisGetSequenceValue(int part);
bool MisIsSectionProfile(int part);         // neither plate nor anything unusual
std::string MisGetProjectText(int number);  // 1 to 11, as the project's dialog has them
std::string MisTextAttribute(int object, const std::string& name);
std::string MisCamberText(int part);  // as typed for the workshop, else what the part is modelled with; empty without camber

// One field of a line: separators and line ends inside a text would push all that follow into the wrong columns.
std::string MisField(std::string text, char separator);
