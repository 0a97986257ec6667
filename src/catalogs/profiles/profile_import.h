#pragma once

// Profiles from other models and programs: the export text, *.lis, parametric definitions, *.clb, and sketches in packages, *.uel. Files
// are read whole first; a damaged one is reported and gives nothing. The catalog changes with Import, by what was decided for each item.
//
//     dpmProfileImport_c import(catalog);
//     import.AddFile(path);
//     auto items = import.GetSelections();  // each with a decision to be made
//     import.Import(items);

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "indexa/files.h"
#include "plugra/importer.h"

enum diaImportDecision_e { diaImportOpen = -1, diaImportLeave, diaImportMerge, diaImportReplace };

struct diaExportedProfile_t {
    struct Section_s {
        int type = 0;
        std::string subType;  // a number, or the name of a cross section
        double coordinate = 0;
        std::vector<std::pair<std::string, std::string>> values;
    };
    std::string name;
    bool hasSketches = false;  // a profile of several sketched sections
    std::vector<Section_s> sections;
    struct Parameter_s {
        enum Kind_e { Common = 1, Overriding, User } kind;
        ProfileParameter parameter;
        int section;
    };
    std::vector<Parameter_s> parameters;
    bool isPackaged = false;
};
struct diaProfileFile_t {
    std::vector<diaExportedProfile_t> profiles;
    std::vector<PropertyDefinition> definitions;
    std::vector<pdbUserCrossSection_c> crossSections;  // their ids are those of the file
    std::unique_ptr<pdbProfileTreeRule_t> rules;
};
diaProfileFile_t diaReadProfileFile(std::istream&, catalogs::ProfileManager_i&);  // throws std::runtime_error: what is wrong

class dpmProfileImport_c : public ImporterComponent_i {
public:
    explicit dpmProfileImport_c(catalogs::ProfileManager_i* catalog, std::function<void()> onImported = {}, int mode = diaImportLeave)
        : catalog(catalog), onImported(std::move(onImported)), mode(mode) {}

    bool AddFile(const std::string& path);               // false: not read, and told to the user
    bool ImportDirectory(const std::string& folder);     // adds all files of a folder; false when one can't be read
    bool ImportLisDirectory(const std::string& folder);  // and takes in their profiles at once, also into the model's catalog file
    void SetMode(int decision) { mode = decision; }      // for items without a decision

    void FollowOthers() { isFollowing = true; }  // who share the model: what they have holds, also if parts get other sizes by it

    // Property definitions come with the profiles. They replace those of the catalog, unless it is to keep its own.
    std::vector<std::string> GetDifferingDefinitions() const;
    void KeepDefinition(const std::string& name) { definitions.erase(name); }

    std::vector<ImportSelection> GetSelections() override;
    bool Import(const std::vector<ImportSelection>&) override;  // false when an item was refused
    std::vector<std::string> GetForeign();                      // profiles whose names tell other sizes than those of the catalog

private:
    std::unique_ptr<pdbProfileItem_c> ItemOf(const diaExportedProfile_t&, const std::map<std::string, int>& crossSections,
                                             std::string& error);
    bool IsSame(const diaExportedProfile_t&);  // as the catalog's; false also for sketched ones, which are not compared
    std::string ReasonToKeep(const std::string& profile, const std::vector<std::string>& dimensions) const;  // "": it may be replaced
    void AddCrossSections(diaProfileFile_t&);
    std::map<std::string, int> StoreCrossSections();  // the catalog's ids by their names
    void StoreDefinitions();

    catalogs::ProfileManager_i* catalog;
    std::function<void()> onImported;
    int mode;
    bool isFollowing = false;
    struct Package_s;  // unpacked while the importer lives
    bool AddPackage(const std::string& path);
    void ImportSketches(const std::vector<ImportSelection>&, std::vector<std::string>& refused);

    std::vector<std::shared_ptr<Package_s>> packages;
    std::map<std::string, std::pair<Package_s*, int>> sketches;  // with their identifiers in the package
    std::map<std::string, diaExportedProfile_t> profiles;
    std::map<std::string, catalogs::ClbItem_s> parametric;
    std::map<std::string, std::unique_ptr<pdbProfileTreeRule_t>> rules;
    std::map<std::string, PropertyDefinition> definitions;
    std::map<std::string, pdbUserCrossSection_c> crossSections;
};
