#pragma once

// The properties of single-part, assembly and cast-unit drawings and of views show everything below them in one window: a tree, and beside
// it the panel of the selected row. The check box of a row tells whether Modify takes its panel; to edit a field ticks it.
//
// A panel shows fields of its owner's set or, as the dialog below the owner with the given description does, a set inside that; then it
// shares the files and the hooks of that dialog. What more a panel does, its own source adds:
//     GR_PANEL_STEPS({.initialise = fillMenus, .show = greyFields}, "PanelGrid");

#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <vector>

struct gr_attr_dialog_t;

struct grPanelNode_s {  // a row of a tree
    int id, parent;     // parent -1: the root
    const char* label;
    const char* content;          // the container of its panel; a row with others below it shows the panel of the first
    const char* definition = "";  // of the dialog whose set and files are the panel's
    const char* loadMenu = "";    // the field that offers its files
    const char* enable = "";      // in the owner's set: whether Modify takes it
    bool hasHooks = false;        // those of that dialog find their fields in the panel
};

struct grPanel_s {
    const char* owner;  // the displayed dialog
    grPanelNode_s node;
    bool isInitialised = false;

    gr_attr_dialog_t* OwnerRow() const;
    const gr_attr_dialog_t* OwnRow() const;  // of the dialog with its definition, or null
    void* Set() const;                       // its part of the owner's working set, or null
};

struct grPanelSteps_s {
    void (*open)(grPanel_s&) = nullptr;        // with its dialog: menus that are still empty would give empty values
    void (*initialise)(grPanel_s&) = nullptr;  // before it is shown or used for the first time
    void (*refresh)(grPanel_s&) = nullptr;     // its set has got other values
    void (*show)(grPanel_s&) = nullptr;
    void (*leave)(grPanel_s&) = nullptr;                          // for another panel, or because the dialog closes
    void (*close)(grPanel_s&) = nullptr;                          // with its dialog
    void (*load)(grPanel_s&, const std::string& file) = nullptr;  // where the panel has no set: the file that was chosen,
    void (*save)(grPanel_s&, const std::string& file) = nullptr;  // and the typed name
    void (*store)(grPanel_s&) = nullptr;  // what is no field goes into the set: before it is saved, applied or given to drawings
    void (*apply)(grPanel_s&) = nullptr;  // after that, unless it was only saved: what stands beside the set
    void (*modified)(grPanel_s&) = nullptr;
    void (*enable)(grPanel_s&, bool isOn) = nullptr;  // in place of the switch that the node names
};
bool grAddPanelSteps(const grPanelSteps_s&, std::initializer_list<const char*> contents);

void SetupDialogsWithPanels();  // at each model opening, by the settings in force
bool IsDialogWithPanels(const char* dialog);
grPanel_s* FindDialogPanel(const char* dialog, const char* content);

void SelectDialogPanel(const char* dialog, const char* field);                        // ticks the row of the panel that the field is in
int gratSwitchEnableOnCB(const char* dialog, const char* field, const char* enable);  // that, and the check box of the field. 0

// A dialog below one with panels shows a part of the same set: what stands in the fields above is taken before it opens, and what it
// applies is shown there and ticked.
void TakeFieldsAbove(const gr_attr_dialog_t& below);
void ShowAppliedAbove(const gr_attr_dialog_t& below);
void grTickButtonAbove(const char* dialog, std::string_view parameter);  // the check box of the button that is called with it

// Steps in the life of these dialogs; other dialogs are left alone.
void CloseDialogWithPanels(const char* dialog);
void ApplyDialogPanels(const char* dialog);
bool UncheckGivenPanels(const char* dialog);  // before Modify, once others are touched: what was given then. True: there are such
void PrepareDialogPanelsForModify(const char* dialog);
void ModifyCheckedDialogPanels(const char* dialog);
const char* CheckDialogPanels(const char* dialog, bool onlyEnabled);  // the message of the first set that is refused, or null
