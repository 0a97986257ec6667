#pragma once

// Exchange files of the catalogs, and what goes wrong with them.

#include <map>
#include <memory>
#include <set>
#include <span>
#include <stdexcept>
#include <string>
#include <vector>

#include "indexa/profile_manager.h"
#include "indexa/reinforcement.h"

namespace catalogs {

struct ClbSymbol_s {
    std::string symbol, label;
    int quantityType = 0;
    double value = 0;  // when the text gives none
};
struct ClbPoint_s {  // coordinates as formulas of the symbols: + - * / ( ) min max sqrt sin cos, degrees
    std::string y, z;
    int chamfer = 0;
    std::string chamferX, chamferY;
};
struct ClbItem_s {  // a parametric definition: "KX200*90"
    std::string prefix, nameTemplate;
    std::vector<ClbSymbol_s> symbols;
    std::vector<std::vector<ClbPoint_s>> contours;
    bool userDefined = false;
};

// The catalog that all models share keeps what others have changed meanwhile. `isOwnFile`: this model has a catalog of its own, of which
// the shared one gets also what it lacks. False: the file can't be read, or written.
bool SaveProfilesForAllModels(const std::string& path, bool isOwnFile);
bool SaveAcceptedProfiles(const std::string& path);  // without what an open dialog may still take back

// What the catalogs in the folder of another model have of these, and the open ones lack, comes into the open ones, which are to be saved
// into the model then. The answer: what has come. None while somebody edits the catalogs.
struct EntryNames_s {
    std::set<std::string> profiles, materials, bolts;
};
EntryNames_s TakeMissingEntries(const std::string& folder, EntryNames_s used);

struct OtherSize_s {
    std::string profile, symbol;  // no symbol: another kind of section, or another contour
    double there = 0, here = 0;
};
// Where the catalog at `path` and the open one have a profile of the same name with different sizes.
std::vector<OtherSize_s> SizesThatDiffer(const std::string& path, const std::set<std::string>& profiles);
// What an open dialog, or a read-in, has given other sizes: as they were, and are now.
std::vector<OtherSize_s> SizesChangedUnsaved();
// Materials, bolts, bars and meshes that the catalogs in `folder` have with other values than the open ones.
std::vector<std::string> EntriesThatDiffer(const std::string& folder);

// Where the open model has catalogs of its own: what they have otherwise than those of all other models.
std::vector<OtherSize_s> SizesOfModelThatDiffer();
std::vector<std::string> EntriesOfModelThatDiffer();

// Names of what the catalogs of a shared model have got from those of all models when it was opened: the others may not have them.
const std::set<std::string>& LaterEntries();

// Each rule takes the place of the one that has its name, wherever that stands in the tree of profiles, or follows all others.
bool MergeRules(const pdbProfileTreeRule_t* first);

std::vector<std::string> DamagedCatalogs();  // paths of those that are open and have lost some of their entries

class ClbReader_i {
public:
    using Items_t = std::vector<ClbItem_s>;
    virtual ~ClbReader_i() = default;
    virtual Items_t Read(const std::string& path) = 0;  // throws as below
    virtual bool TakeItem(const ClbItem_s&) = 0;        // into the open catalog
};

}  // namespace catalogs

namespace model::catalogs {

using namespace ::catalogs;  // inside namespace model, "catalogs::" finds both

struct bad_file : std::runtime_error {  // what(): the file's name
    using std::runtime_error::runtime_error;
};
struct file_format_error : std::runtime_error {  // what(): path and line
    using std::runtime_error::runtime_error;
};
struct not_found : std::runtime_error {
    using std::runtime_error::runtime_error;
};

std::vector<std::string> LoadClbProfilesFromFile(const std::string& path);  // the names loaded
void WriteClbProfileToFile(const ClbProfileExportInfo_s&, const std::string& path);
void WriteClbProfilesToFile(std::span<const ClbProfileExportInfo_s>, const std::string& path);
std::unique_ptr<ClbReader_i> CreateClbReader();

// Bars and meshes. Loading merges into the open catalog: a later entry replaces
void LoadRebarDatabaseFromFile(const std::string& path);
void WriteRebarDatabaseToFile(const std::string& path);
void WriteRebarDataItemToFile(const std::string& size, const std::string& grade, int usage, const std::string& path);
void WriteRebarDataItemsToFile(std::span<const ::catalogs::Rebar_s>, const std::string& path);
void WriteRebarDefinitionToFolder(const std::string& size, const std::string& grade, const std::string& folder);
void AppendRebarDefinitionsFromFolder(const std::string& folder, bool& changed);
void LoadMeshDatabaseFromFile(const std::string& path);
void WriteMeshDatabaseToFile(const std::string& path);
void WriteMeshDataItemsToFile(std::span<const ::catalogs::Mesh_s>, const std::string& path);

// What the catalogs have under a name, for comparing. Empty: nothing
std::string ContentOfProfile(const std::string& name);
std::string ContentOfBolts(const std::string& assembly);  // with its screw, nuts and washers
std::string ContentOfRebar(const std::string& size, const std::string& grade);

// What parts get from such an entry, each value under a name of its own. Other lengths of bolts may join or leave the catalog: those that
// two catalogs have both are comparable.
std::map<std::string, double> ValuesOfBolts(const std::string& assembly, double diameter);
std::map<std::string, double> ValuesOfRebar(const std::string& size, const std::string& grade);

// The name in the catalog of what a profile text comes from: of "TAPER800*400" TAPER. Empty where it is none of the user's own.
std::string OwnProfileOf(const std::string& text);

}  // namespace model::catalogs
