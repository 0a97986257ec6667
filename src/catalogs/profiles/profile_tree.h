#pragma once

// The tree of profiles in the profile dialogs: rules are its folders, below them stand the profiles that they select. What the catalog
// gives is kept for the process, so that the next dialog opens at once; changes of a rule are made there too, and stored by the dialog.

#include <memory>
#include <string>
#include <vector>

#include "dialogs/controls/tree_control.h"
#include "indexa/profile_items.h"

struct diaProfileRuleTree_t {
    std::unique_ptr<pdbProfileTreeRule_t> root;
    int nextRow = 1;
    std::string material = "All", appliedMaterial;  // "Steel", "Concrete" or "All": what the part to choose for is made of
};
diaProfileRuleTree_t& diaProfileRuleTreeCache();

enum diaRuleMaterial_e { diaRuleSteel = 1, diaRuleConcrete = 2 };

class diaProfileTreeControl_ci : public diaCommonTreeControl_ci {
public:
    using Rule_t = pdbProfileTreeRule_t;
    using Path_t = std::vector<std::string>;  // labels from the top down to a row

    diaProfileTreeControl_ci(const DString_c& name, int parentObject) : diaCommonTreeControl_ci(name, parentObject) { Clear(); }

    bool Load(const Rule_t* catalog);  // null: what is kept. False when there is nothing to show
    bool InsertRows(const Rule_t* first);
    bool ExpandRule(int row);
    bool SetShowAllProfiles(bool);                                 // also rules for other materials
    void SetHideEmptyRules(bool hide) { hidesEmptyRules = hide; }  // from the next Load on
    bool ChoosePopupMenu();                                        // the one that fits the selected row

    bool IsProfileItemSelected() const;
    bool IsTopLevelRuleSelected() const;
    const Rule_t* SelectedRule() const;               // null for a profile
    bool GetSelectedProfileName(std::string&) const;  // false and empty for a rule
    bool GetSelectedPath(Path_t&) const;
    std::vector<Path_t> GetOpenedPaths() const;  // the deepest ones
    int GetSelectedRuleType() const;             // the first definite profile type on the way to the selected rule, else 0

    bool SelectPath(const Path_t&);
    bool SelectProfileItem(const std::string& name);
    bool ExpandPath(const Path_t&);
    bool ExpandPaths(const std::vector<Path_t>&);

    // Rules of the kept tree. Kit rows follow with the next Load.
    bool NewRule(const std::string& where, std::string& values);  // "This": behind the selected rule, "Next": its first child
    bool DeleteSelectedRule();                                    // asks when it has rules below
    bool MoveSelectedRule(int step);                              // -1 up, 1 down; true also at the end of its level
    bool GetSelectedRuleValues(std::string&) const;
    bool SetRuleValues(const std::string&);
    bool SetRuleMaterial(int row, int materials, bool set);  // of a rule of the top level and all below it
    bool UpdateRuleMaterialChecks() const;                   // in the popup menu

private:
    int SelectedRow() const;  // 0: none
    bool SelectRows(const std::vector<const Rule_t*>& rules, int row);

    bool showsAll = false, hidesEmptyRules = false;
};

std::string diaProfileTypeBitmap(const pdbProfileTreeRule_t&);

// The values of one rule on their way between the tree and the rule dialog: KEY="value"; and so on.
struct diaProfileRuleValues_t {
    std::string name, types, filter = "*";  // types: numbers between blanks, -1 for all
    int id = 0, materials = 0;
    std::string attributeName, attributeValue;
    int attributeType = 0, attributeCondition = 0;
    std::string dialog;  // who is to hear of the changed ones

    std::string Text() const;
    bool Read(const std::string&);  // false, and unchanged, without name, types or id
};
