#pragma once

// The panel with the user-defined attributes of drawings. Its fields are those that the files objects.inp define for this kind of drawings;
// without any the panel is left out.

struct gr_attr_dialog_t;

void grBuildUserAttributesPanel(const gr_attr_dialog_t&);                  // before its dialog is displayed
void grShowUserAttributesOfDrawing(const gr_attr_dialog_t&, int drawing);  // for Get
bool grGiveUserAttributesToDrawing(const gr_attr_dialog_t&, int drawing);  // for Modify. False: it had them already
