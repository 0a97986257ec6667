#pragma once

// The bolt catalog: screws, nuts and washers (table 202) and the assemblies made of them (table 203). The "bolt standard" of a bolt group
// is the name of an assembly; its field `screw` names the standard of its screws.

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "indexa/catalogs.h"

namespace catalogs {

struct Screw_s {  // one row of table 202
    char name[44] = {};
    float diameter = 0, length = 0;
    char standard[26] = {};
    int type = 0;  // 1–100 bolts, of these 51–60 studs and 61–70 with a countersunk head; 101–200 nuts, 201–300 washers, 301–400 special
    int reserved = 0;
    float weight = 0;
    // bolt: head thickness, thread length, washer tolerance, width across flats, head diameter, additional distance
    // nut: calculation thickness, real thickness, inner diameter, width across flats, head diameter
    // washer: calculation thickness, real thickness, inner diameter, outer diameter
    float p1 = 0, p2 = 0, p3 = 0, p4 = 0, p5 = 0, p6 = 0;
};

struct Assembly_s {         // one row of table 203
    char ass_din[31] = {};  // its name
    char din[26] = {};
    char screw[26] = {}, nut1[26] = {}, nut2[26] = {}, washer1[26] = {}, washer2[26] = {}, washer3[26] = {};  // standards
    char reserved[7] = {};
    char material[26] = {}, surf_finish[26] = {}, grade[26] = {}, short_name[31] = {}, prod_grade[26] = {};
};

enum BoltTable_e { ScrewTable = 202, AssemblyTable = 203 };

struct StandardLists_s {
    std::vector<std::string> screws, nuts, washers;
};

using Compare_t = std::function<bool(const std::string&, const std::string&)>;

class BoltCatalog_i {
public:
    static BoltCatalog_i* Get();  // never null; without a catalog nothing is found
    uint64_t Revision();          // another one after each change: the key for what was worked out from the catalog

    std::vector<std::string> GetStandards(int kind, const Compare_t& = {});  // names of assemblies: 0 bolts, 1 studs, 2 both; natural order
    std::vector<double> GetSizes(const std::string& standard);               // diameters, ascending
    std::vector<double> GetLengths(const std::string& standard, double diameter);
    bool IsStudStandard(const std::string& standard);
    bool IsCountersunkStandard(const std::string& standard);
    bool GetStudStandard(std::string& standard, int kind, const Compare_t& = {});  // the first one
    bool GetStudSize(const std::string& standard, double& size);
    bool GetStudLength(const std::string& standard, double size, double& length);

    int GetAssemblyByName(Assembly_s&);                                   // completes the row that ass_din names. 0 found, 1 not
    int GetAssembly(Assembly_s&, const std::string& name, bool current);  // 1 found, 2 not, 0 refused
    bool FindScrew(Screw_s&, double size, const std::string& standard, double length);  // the shortest that is long enough; length ≤ 0: any
    bool GetScrew(const std::string& name, Screw_s&);
    bool GetScrewOfStandard(Screw_s&, int which);  // row of the standard that the record names, from 1
    // Number found, 0 none, -1 error. Filters with * and ?
    int FindScrews(std::vector<std::string>& names, const std::string& nameFilter, const std::string& standardFilter,
                   common::MessageFeedback_i&);
    int FindAssemblies(std::vector<std::string>& names, const std::string& filter, common::MessageFeedback_i&);
    StandardLists_s GetStandardLists();
    bool HasNoNutsOrWashers(const std::string& screwStandard);

    bool InsertScrew(const Screw_s&);
    bool InsertAssembly(const Assembly_s&);  // its standards must exist or be empty
    bool UpdateRecord(int table, const void* row);
    bool DeleteRecord(int table, const std::string& name);
    // Additional distance of the screws in a range of diameters: type 1 value × diameter, 2 value
    bool SetAdditionalDistance(const std::string& standard, double lower, double upper, int type, double value, int& updated, int& failed);

    // Files. Export and import throw model::catalogs::bad_file and file_format_error
    void ExportScrews(const std::vector<std::string>& names, const std::string& path);
    void ExportAssemblies(const std::vector<std::string>& names, const std::string& path, bool withScrews);
    void ImportScrews(const std::string& path);
    void ImportAssemblies(const std::string& path);
    int ListScrewsToFile(const std::string& name);  // tab-separated, in the model folder. 1 done, 2 failed
    int ImportScrewsFromList(const std::string& name, int& count, common::MessageFeedback_i&);  // 0 done, 1 failed; counts what it changed
    bool ScrewsSavable();
    bool AssembliesSavable();
    // choice 1: the folder that the option names, 2: the model folder, 0: nothing
    bool SaveDatabase(const std::string& folderOption, const std::string& fileName, int table, int choice, common::MessageFeedback_i&);
};

}  // namespace catalogs
