#pragma once

// The panel with the user-defined attributes of drawings. Its fields are those that the files objects.inp define for this kind of drawings;
// without any the panel is left out.

#include <string>

struct gr_attr_dialog_t;

void grBuildUserAttributesPanel(const gr_attr_dialog_t&);                  // before its dialog is displayed
void grShowUserAttributesOfDrawing(const gr_attr_dialog_t&, int drawing);  // for Get
bool grGiveUserAttributesToDrawing(const gr_attr_dialog_t&, int drawing);  // for Modify. False: it had them already

void grApplyUserAttributes(const gr_attr_dialog_t&);   // of a dialog without panels: what its window of them says
void grForgetUserAttributes(const gr_attr_dialog_t&);  // of such a dialog: what was typed there and not applied

// In a file beside that of the dialog, "standard.ad.more". Loaded ones are shown, and applied with the dialog; those of a dialog without
// panels, which has a window of their own for them, are in force at once.
void grSaveUserAttributes(const gr_attr_dialog_t&, const std::string& setting);
void grLoadUserAttributes(const gr_attr_dialog_t&, const std::string& setting);
