#pragma once

// The dialog of an object group, of whichever kind. Buttons, toolbars and other dialogs drive it by commands of the dialog manager.
// Those with an address: "GetSerializedRuleTable" of a std::string, "SetDateValue" of a text, "SetApplyCB" and "SetModifyCB" of a variable
// that holds the function, "SetModifyButtonSensitivity" of an int, "SetModelEditMode" of a bool.

#include "base/kit/dialog_kit_helpers.h"
#include "dialogs/framework/common_dialog.h"
#include "groups/dialogs/rule_table.h"

struct dia_object_group_t {
    char get_menu[128] = "standard", saveas_file[128] = "standard";
};

using diaObjectGroupApplyCB_t = bool (*)(const char* name);  // of the file; empty: the rules have changed since
using diaObjectGroupModifyCB_t = void (*)();

class diaObjectGroup_ci : public diaCommonDialog_ci {
public:
    // An embedded one is a panel of another dialog, which must be displayed: `name` is that dialog, `definition` the group's own. The names
    // of its columns and buttons begin as that of its table does, and its files are left to the panel.
    diaObjectGroup_ci(const DString_c& name, const DString_c& definition, const DString_c& table = "RuleTable", bool isEmbedded = false);
    ~diaObjectGroup_ci() override;

    bool OnCommand(const DString_c& command) override;
    bool OnCommandValue(const DString_c& command, const DString_c& value) override;
    bool OnCommandData(const DString_c& command, void* data) override;

    diaRuleTableControl_ci& Table() { return table; }

protected:
    virtual diaProperties_t GetCategories() const { return ListCategories(); }
    virtual bool OnApply() { return true; }
    virtual bool OnModify() { return true; }
    std::string SavedName();  // of the file that holds just these rules, else empty

    diaObjectGroupApplyCB_t applyCallback = nullptr;

private:
    int Show();  // answers its frame
    bool OnRowCommand(const DString_c& command);
    bool ApplyRules();
    bool ModifyByRules();
    bool ReadFile(const std::string& path);
    bool WriteFile(const std::string& path);
    bool ShowRules(std::span<const ObjectGroupRule_s>);
    bool SetValue(const std::string&);
    bool RefreshValues();
    bool CheckIfRulesChanged();

    dia_object_group_t record;
    diaRuleTableControl_ci table;
    diaObjectGroupModifyCB_t modifyCallback = nullptr;
    bool areSavingOptionsShown = false;
};

class diaDrawingObjectGroup_ci : public diaObjectGroup_ci {
public:
    diaDrawingObjectGroup_ci(const DString_c& name, const DString_c& definition, const DString_c& table = "RuleTable",
                             bool isEmbedded = false);

protected:
    diaProperties_t GetCategories() const override;
};

diaObjectGroup_ci* diaFindObjectGroupDialog(const char* name);  // null unless it is open; also one that is a panel

// Does something with that dialog while it is the kit's current one. False without it.
template <class Work>
bool diaWithObjectGroup(const char* name, const Work& work) {
    diaObjectGroup_ci* group = diaFindObjectGroupDialog(name);
    const DString_c dialog = group ? group->GetName() : DString_c();
    const diaCurrentDialogScope_c scope{dialog};
    return group && scope && work(*group);
}
