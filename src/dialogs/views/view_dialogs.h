#pragma once

// The dialog of view properties, which changes the selected views and says what new ones are like, and the way to all view dialogs.

#include <vector>

// By these names the kit knows them while they are displayed.
inline constexpr char diaViewPropertiesDialog[] = "dia_view_dialog";
inline constexpr char diaDisplaySettingsDialog[] = "Modelling view setup";
inline constexpr char diaCreateViewDialog[] = "Modelling create view";
inline constexpr char diaNamedViewsDialog[] = "Modelling named views";
inline constexpr char diaWorkFloorDialog[] = "Work floor";
inline constexpr char diaGridViewsDialog[] = "dia_grid_views_dialog";

int diaDisplayViewDialog(const char* dialog);  // one of these
int diaShowViewPropertiesDialog();
int dia_display_view_show_dialog();
int diaShowCreateViewDialog();
int diaShowNamedViewsDialog();
int diaShowWorkFloorDialog();
int diaShowGridViewsDialog();

std::vector<int> diaGetSelectedViews();  // their numbers
void diaGetViewFromSelection();          // the first one, into the dialog
void diaShowViewTypeFields();            // greys what the type of view that the dialog shows doesn't have

// Menus of the dialog; 0 when it is not displayed.
int diaFillViewFilterMenu();
int diaFillRepresentationMenu(const char* chosen);  // null: the one before

int diaGetCurrentViewDisplayTypes();                                     // applView_t::flags_c; -1 without a view
int diaApplyRepresentationToView(const char* representation, int view);  // a file without ".rep"; empty: none
