#pragma once

// What makes a dialog of the fields that a definition has described: its tabs, their pictures, and the rows of buttons.

#include <string>
#include <vector>

#include "fenestra/binding.h"

enum InpDialogKind_e { INP_PLAIN_DIALOG, INP_JOINT_DIALOG, INP_POSITIONED_DIALOG, INP_ASSEMBLY_DIALOG };
enum InpPlacing_e { INP_AT_END_PLANE = 3, INP_NO_DIRECTION = 0 };  // an origin type, a type of automatic direction
enum InpComponentKind_e { INP_NO_KIND, INP_CONNECTION, INP_SEAM, INP_DETAIL, INP_SEAM_DETAIL = 5 };

struct InpPicture_s {
    std::string name;
    int x = 0, y = 0, width = 0, height = 0;
};

struct InpTab_s {
    std::string name{}, label{};
    int number = 0;
    std::vector<InpPicture_s> pictures{};
};

struct InpDialogState_s {
    InpDialogKind_e kind = INP_PLAIN_DIALOG;
    bool hasFileRow = false;   // save, load, save as
    bool hasModeMenu = false;  // whether Modify may change the type of a component
    bool hasCreate = false;    // in the place of OK, for a component without picks
    bool hasHelp = false;

    int level = 0;  // of objects.inp, 1 to 5; 0 for a component
    bool isOfObject = false;
    bool allowsMultiple = false;  // a custom component of which several may join the same parts
    InpComponentKind_e componentKind = INP_NO_KIND;
    int assemblyType = 0;  // 1 steel, 2 precast, 3 cast in place

    std::vector<InpTab_s> tabs{};
    int weldCount = 0;
    std::string weldPicture{};
};

void inp_set_usual_class_settings(InpComponentKind_e = INP_NO_KIND);  // of the current dialog object
void build_generated_tabs(const InpDialogState_s&);
void inp_build_class_dialog(const InpDialogState_s&);  // that, and the frames of its weld and bolt dialogs

// Dialogs without a definition file. Both leave the current dialog object as it is.
bool appl_create_custom_component_dialog(const std::string& className, const std::string& dialog, bool allowsMultiple);
bool appl_build_object_dialog(const std::string& dialog, const std::string& description, int assemblyType);  // false without its object 1

InpComponentKind_e inp_custom_component_kind(const std::string& className);
bool inp_set_custom_dialog_kind(const std::string& className, InpDialogState_s&);  // false leaves the kind
