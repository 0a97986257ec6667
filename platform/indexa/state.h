#pragma once

// What the catalogs hold while they are open. For the catalog's own sources.

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "fundora/text_order.h"
#include "indexa/families.h"
#include "indexa/files.h"
#include "indexa/profile_items.h"
#include "indexa/profile_manager.h"

namespace catalogs {

struct Definition_s {  // a parametric profile: from a file, or a sketch of the model (without contours)
    std::string name;  // also its prefix
    int id = 0;        // sub-type of type 999
    NameTemplate_s nameTemplate;
    ClbItem_s item;
    bool sketched = false;
};

// The profile catalog. Everything in it is constant once it stands here, so that a saved state is a copy of the pointers.
struct ProfileContent_s {
    template <class T>
    using ByName_t = std::map<std::string, std::shared_ptr<const T>, tools::NaturalOrder_s>;
    ByName_t<pdbProfileItem_c> profiles;
    ByName_t<Definition_s> definitions;
    std::map<int, std::shared_ptr<const pdbUserCrossSection_c>> crossSections;
    std::vector<PropertyDefinition> properties;
    std::shared_ptr<const pdbProfileTreeRule_t> rules;
};

struct State_s {
    bool loaded = false, changed = false;
    ProfileContent_s content;
    ProfileContent_s before;  // as it was read, or last saved for all models
    std::vector<ProfileContent_s> saved;
    std::optional<ProfileContent_s> ofOtherUnits;  // read at the first name that `content` lacks
    uint64_t revision = 1;
    std::string modelFolder;
    std::set<std::string> laterEntries;
    SketchSource_i* sketches = nullptr;
    ProfileCatalogsCB_i* callbacks = nullptr;
    common::Option_i* options = nullptr;

    void Touch() {
        changed = true;
        ++revision;
    }
};
State_s& TheState();

std::string OptionText(const char* name, const char* otherwise = "");
int OptionNumber(const char* name, int otherwise);
std::string LabelText(const std::string& key);  // the key itself without callbacks

bool ReadProfiles(const std::string& path, ProfileContent_s&);  // what can't be read goes to the log
std::string ProfilesText(const ProfileContent_s&);

std::unique_ptr<pdbProfileTreeRule_t> CopyRules(const pdbProfileTreeRule_t* first);

// A profile text, understood. Kept until the catalog changes.
struct Resolved_s {
    enum Kind_e { Library, MultiSection, Definition, Sketch, FamilyText } kind = Library;
    std::string normal;  // its normal form
    int type = 0, subType = 0;
    std::shared_ptr<const pdbProfileItem_c> item;  // library and multi-section profiles
    std::shared_ptr<const Definition_s> definition;
    const Family_s* family = nullptr;
    std::vector<std::pair<std::string, double>> symbols;  // of a parametric text, as its template names them
    std::string prefix;
};
std::shared_ptr<const Resolved_s> Resolve(const std::string& text);  // null: no profile
bool HasRoomForWalls(const Resolved_s&);                             // false: its walls stand in each other

// Prefix and dimensions of a parametric text. `values` are numbers in mm as typed.
struct NameParts_s {
    std::string prefix;  // as typed; empty for a rectangle
    std::vector<std::string> values, separators;
};
bool SplitName(const std::string& text, NameParts_s&);
// Shortest form, with the decimals of the option unless that is another size: 211.38 is 211.4, but a sheet of 1.25 not one of 1.3.
std::string NumberText(double);
bool IsFreeForProfile(ProfileManager_i&, const std::string& name);  // also when its cross section has it

}  // namespace catalogs
