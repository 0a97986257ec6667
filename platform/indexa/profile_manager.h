#pragma once

// The profile catalog. A profile text is a name of the library ("HEA300"), or the prefix of a family or definition with dimensions
// ("PL20*300", "HI300-8-12*200"); without prefix it is a rectangle of concrete ("600*300") or the thickness of a slab ("250").

#include <memory>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "indexa/catalogs.h"
#include "indexa/profile_items.h"

namespace catalogs {

struct ProfileData_s {
    int type = 0;
    // v[0] 1000, [1] height, [2] width (plates: width, thickness), [3] web, [4] flange or wall thickness, [5] radius, [6] and [7] height
    // and width at the far end (0: constant), [8] second radius, [9] second flange thickness, [10] flange slope, [11] area, [12] surface in
    // m²/m, [13] mass in kg/m at a density of 7850, the rest 0
    double v[16] = {};
};

struct SubType_s {
    int id = 0;
    std::string label, name, text;  // without a label it is not shown
};

struct SectionValues_s {  // of the cross section itself; X is the horizontal axis, Y the vertical one, both through the centre of gravity
    double area = 0, perimeter = 0;                // perimeter: of the outer contour
    double centreY = 0, centreZ = 0;               // in the outline's system
    double momentX = 0, momentY = 0, product = 0;  // moments of inertia
    double torsion = 0;
    double modulusX = 0, modulusY = 0;  // elastic, for the farthest edge
    double plasticX = 0, plasticY = 0;
    double radiusX = 0, radiusY = 0;  // of gyration
};
SectionValues_s ComputeSectionValues(const Outlines_t&, double tolerance = 0.0005);

struct ProfileEntry_s {  // of a component application
    std::string name;
    int type = 0, subType = 0;
    std::vector<std::pair<std::string, Value_t>> values;
};

struct ClbProfileExportInfo_s {
    std::string prefix, name;  // an empty prefix: the name's own
};
struct ClbItem_s;

std::string ProfileTypeBitmap(int type);  // the picture of its rows in the tree

class ProfileTree_c {
public:
    explicit ProfileTree_c(std::unique_ptr<pdbProfileTreeRule_t> first, int count) : root(std::move(first)), profiles(count) {}
    bool IsValid() const { return root != nullptr; }
    const pdbProfileTreeRule_t* Root() const { return root.get(); }
    int ProfileCount() const { return profiles; }

private:
    std::unique_ptr<pdbProfileTreeRule_t> root;
    int profiles = 0;
};

class RuleTree_c {  // the rules themselves, without profiles
public:
    bool HasRules();
    const pdbProfileTreeRule_t* FirstRule();
    bool SetTree(const pdbProfileTreeRule_t* first);  // copies
};

class ProfileManager_i {
public:
    // Names and kinds
    bool IsLibraryProfile(const std::string& name);                        // the exact name
    bool IsParametricProfile(const std::string& name, int* id = nullptr);  // a definition, with or without dimensions
    bool IsSketchedProfile(const std::string& name);
    bool IsMultiCSProfile(const std::string& name);
    bool IsParametricProfileName(const std::string& text);  // prefix and as many dimensions as its template takes
    bool IsValidProfileName(const std::string& text);
    bool IsNameFree(const std::string& name);        // neither profile, definition, cross section nor prefix; case ignored
    int GetDefinitionKind(const std::string& name);  // 0 none, 1 family, 2 parametric definition
    bool GetProfileType(const std::string& text, int& type);
    bool GetProfileTypeAndSubType(const std::string& text, int crossSection, int& type, int& subType);
    // Of a profile text, or of the prefix that the tree has for a family
    bool GetItemType(const std::string& item, int& type, int& subType);
    std::string ConvertProfileName(
        const std::string& text);  // normal form; unknown texts unchanged. Two texts name one profile when it is equal
    std::string ProfileToInternal(const std::string& text);  // dimensions from the user's units to mm
    std::string ProfileToCurrent(const std::string& text);   // and back
    bool SplitProfileName(const std::string& text, std::string& prefix, std::vector<std::string>& values,
                          std::vector<std::string>& separators);
    bool ParseParametricName(const std::string& text, const std::string& pattern, std::vector<pdbProfileValue_t>&);  // or a shorter form
    bool GetNameTemplate(int type, int subType, std::string&);                                                       // "[h]-[s]-[t]*[b]"
    bool GetParametricPrefixes(std::vector<std::string>&, int type, int subType);
    std::string GetParametricProfilePrefix(const std::string& name);
    std::string GetParametricProfilePrefix(int subType);
    std::vector<std::pair<std::string, unsigned>> ListProfiles(
        int kind);  // 0 library, 1 parametric definitions, 2 multi-section; second: 1 parametric
    std::vector<std::string> GetMultiCSProfileNames();

    // Data and outlines
    bool GetProfileData(const std::string& text, ProfileData_s&);
    bool GetProfileProperty(const std::string& text, const std::string& property, double& value, int crossSection = 1);
    bool GetProfileProperty(const std::string& text, const std::string& property, int& value, int crossSection = 1);
    bool GetProfileProperty(const std::string& text, const std::string& property, bool& value, int crossSection = 1);
    bool GetProfileProperty(const std::string& text, const std::string& property, std::string& value, int crossSection = 1);
    bool GetProfileProperties(int kind, const std::string& text, int crossSection,
                              std::vector<pdbProfileParameter_t>&);  // 0 geometry, 1 analysis, 2 user
    bool GetDefaultProperties(int type, int subType, std::vector<pdbProfileParameter_t>&);
    std::vector<SubType_s> GetSubTypes(int type);
    std::string GetSubTypeBitmap(int type, int subType);
    std::string GetSubTypeDescription(int type, int subType);
    double GetCrossSectionArea(const std::string& text, int end);                  // 0 start, 1 end
    bool GetCrossSectionLocations(const std::string& text, std::vector<double>&);  // 0…1 ascending; {0} for a constant profile
    // Outlines at place × length. Accuracy 0: arcs as chamfered corners, 1: as chords within 0.01 mm, -1: for calculations
    bool GetCrossSections(const std::string& text, double place, int accuracy, double length, Outlines_t&);

    // Items
    std::unique_ptr<pdbProfileItem_c> CreateProfileItem();
    std::unique_ptr<pdbProfileItem_c> CreateMultiCSProfileItem();
    bool GetProfileItem(pdbProfileItem_c&, const std::string& name);
    std::unique_ptr<pdbProfileItem_c> GetProfileByName(const std::string& name);
    std::unique_ptr<pdbProfileItem_c> GetMultiCSProfileItem(const std::string& name);
    bool AddProfile(const pdbProfileItem_c&);     // false: an empty, taken or too long name
    bool UpdateProfile(const pdbProfileItem_c&);  // false: unknown
    bool DeleteProfile(const std::string& name);
    bool AddProfileItem(const std::string& base, int type, int subType, std::string& created);          // base, "base 2", "base 3"…
    bool AddProfileItemFrom(const std::string& source, const std::string& base, std::string& created);  // alike but for its name
    bool MakeCopyName(const std::string& source, const std::string& base, std::string& created);
    bool CopyProfileItem(const std::string& source, const std::string& name);
    bool AddCrossSection(const std::string& name, int after);  // at most 10
    bool DeleteCrossSection(const std::string& name, int number);
    bool InsertProfiles(std::span<const ProfileEntry_s>);  // all or none
    // Many at once: new ones are added, known ones replaced. The names of those that the catalog doesn't take.
    std::vector<std::string> PutProfiles(std::span<const std::unique_ptr<pdbProfileItem_c>>);

    // Property definitions
    std::vector<PropertyDefinition> GetPropertyDefinitions();
    bool FindPropertyDefinition(const std::string& name, PropertyDefinition&);
    bool AddPropertyDefinition(PropertyDefinition&);  // gives the id
    bool OverwritePropertyDefinition(const PropertyDefinition&);
    bool DeletePropertyDefinition(int id);  // its values go too

    // User-defined cross sections
    std::vector<std::shared_ptr<pdbUserCrossSection_c>> GetUserCrossSections(std::span<const int> ids = {});
    bool FindUserCrossSectionId(const std::string& name, int& id);
    int AddUserCrossSection(const std::string& name, const pdbUserCrossSection_c&);  // id, 0 refused
    std::vector<std::pair<int, std::string>> ListUserCrossSections(const std::string& filter);
    std::vector<int> GetPointNumbers(const std::string& name);
    bool GetPoint(const std::string& name, int number, CrossSectionPoint&);
    bool UpdatePoint(const CrossSectionPoint&);
    bool GetUserCrossSectionDescription(int id, int crossSection, std::string&);
    // Point by point: rows of one profile collect until its update, which closes the outline and makes a profile of the same name
    int GetLastUserProfileNumber();
    bool UserProfileExists(const std::string& name);
    bool AddUserProfilePoint(const CrossSectionPoint&);
    bool UpdateUserProfile(int number);
    bool UpdateUserProfiles();

    // Sketches as cross sections
    bool FindSketch(const std::string& name, int& sketch, int& version);
    bool AddSketchAsCrossSection(int sketch, const std::string& name);
    bool ReplaceCrossSectionWithSketch(int sketch, const std::string& name);
    bool RemoveCrossSection(const std::string& name, bool withProfiles);
    bool GetParametricCrossSectionName(int subType, std::string&);
    bool FindParametricCrossSection(const std::string& name, int& id);

    // The tree of profiles
    std::unique_ptr<ProfileTree_c> GetProfileTree(const std::string& filter, bool whole);
    std::unique_ptr<RuleTree_c> GetRuleTree();
    std::unique_ptr<pdbProfileTreeRule_t> ReadRuleItems(std::istream&);
    std::unique_ptr<pdbProfileTreeRule_t> PrepareRuleTree(std::unique_ptr<pdbProfileTreeRule_t>);

    // Editing: a stored state is what a cancel goes back to. States nest
    bool StoreCatalogState();
    bool ReleaseCatalogState();
    bool KeepCatalogChanges();  // since the last stored state, which is forgotten: a cancel goes back to the one before
    bool NotifySaved();         // a cancel goes back to what was saved
    bool HasUnsavedChanges();
    uint64_t Revision();  // raised with every change: a key for caches
    bool MayImport();     // a catalog is loaded and nobody edits it
    bool SaveToFile(const std::string& path);

    // Parametric definitions
    bool RegisterParametricProfile(const ClbItem_s&);
    bool MarkParametricProfile(const std::string& name, int flag);  // 1: user-defined
    bool GetClbProfileExportInfo(const std::string& name, ClbProfileExportInfo_s&);
};

}  // namespace catalogs
