#pragma once

// What the dialog that selects a profile and the one that changes the catalog have in common: one description (diaProfileManager), the
// tree, the data of one profile and its tables. A profile is of category 0 (it stands in the catalog) or 1 (parametric: a prefix with
// dimensions).

#include <memory>
#include <optional>
#include <string>

#include "catalogs/profiles/profile_tree.h"
#include "catalogs/profiles/property_table.h"
#include "catalogs/profiles/standard_values.h"
#include "dialogs/controls/list_controls.h"
#include "dialogs/framework/common_dialog.h"

namespace catalogs {
class ProfileManager_i;
}

enum diaProfileCategory_e { diaCatalogProfile, diaParametricProfile };
constexpr int diaNoProfileType = 0;  // else that of the catalog

struct dia_profile_manager_t {
    int category = diaCatalogProfile, type = 0, subType = 0, equivalentType = 0;
    char name[1024] = {};
    int crossSection = 1;
    double coordinate = 0;
};

class diaProfileCommon_ci : public diaCommonDialog_ci {
public:
    diaProfileCommon_ci(const DString_c& name, const DString_c& definition);
    ~diaProfileCommon_ci() override;

    bool OnCommandData(const DString_c& command, void* data) override;
    bool OnCommandValue(const DString_c& command, const DString_c& value) override;
    bool OnCommand(const DString_c& command) override;

protected:
    static catalogs::ProfileManager_i* Catalog();  // null while none is loaded

    bool FillSubTypes(int type);
    bool SetSubType(int subType);
    bool ShowProfileType(int type);  // with its sub-types
    bool SetProfileType(int type);   // begins anew: no name, empty tables
    void SetName(const std::string&);

    bool LoadProfileTree(bool reload);
    bool ReloadTree();  // with the rows opened that are open now
    void ResetNameFilter();
    bool LoadProfile(const std::string& name, int crossSection = 1);  // false: the catalog has none
    bool FillTables(const std::string& name, int crossSection);
    std::string NameTemplate() const;  // [h]*[b]: the sizes that the name of a parametric profile tells. It has no others
    bool UpdateParametricName();       // true also for a catalog profile, which keeps its name
    void UpdateCrossSectionAreas();
    bool UseIndustryStandards();
    void SetEditable(bool);
    static void Hide(std::initializer_list<const char*> fields);
    static void SetVisible(std::initializer_list<const char*> fields, bool visible);

    std::unique_ptr<diaProfileTreeControl_ci> tree;
    std::unique_ptr<diaProfileTableControl_ci> geometry, analysis, attributes;
    std::unique_ptr<diaStandardProfileTableControl_ci> standard;
    dia_profile_manager_t record;
    std::string prefix;   // of a parametric profile, and the family whose standard sizes it has
    std::string ownForm;  // of the names of a profile from the profile editor; empty: its type tells
    bool valuesChanged = false;
    bool listsCrossSections = false;  // all that a profile may get, not only its own one
    diaCommonIntegerOptionMenuControl_ci crossSectionMenu{"optMnuCrossSectionNumber"};

private:
    bool FilterProfileItems();
    bool SetShowAllProfiles(bool);
    bool ProfileTypeChanged();
    void TakePrefixOfSubType();
    bool ProfileSubTypeChanged();
    bool RefreshTables();
    bool FormatCell(diaProfileCellRequest_t&, bool isUnit);
    void ReconcileTables(diaProfileTableControl_ci& from, diaProfileTableControl_ci& to);

    diaCommonIntegerOptionMenuControl_ci typeMenu{"optMnuProfileType"}, subTypeMenu{"optMnuProfileSubType"};
    std::string nameFilter = "*";
};
