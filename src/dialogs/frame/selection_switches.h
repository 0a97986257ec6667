#pragma once

// The toggles of the selecting toolbar, which say what the user can pick, and the rules by which one of them changes the others.
// A keyword names a switch as the toolbar does: "PARTS", "GRID_LINE", "SELECT_ASSEMBLIES".

#include <string_view>

struct sel_select_filter_t;

bool diaReadSelectSwitches(sel_select_filter_t&);  // false: the toolbar lacks a toggle
bool diaWriteSelectSwitches(const sel_select_filter_t&);
int diaRefreshSelectSwitches();    // toolbar and picker follow the switches. 1
int diaRefreshSelectFilterList();  // 1
int diaSelectAssemblies();         // 1
void diaApplyDirectModificationOnSelection(bool toggle);

// Packed, for scripts and the user's setup
int diaGetSelectionSwitchMask();
bool diaSetSelectionSwitchMask(int mask);
int diaGetAnalysisSwitchMask();  // and those of grids
bool diaSetAnalysisSwitchMask(int mask);

// Type switches say which kinds of objects; the others choose between objects, components, assemblies and tasks.
void diaClearTypeSwitches(sel_select_filter_t&);
bool diaNoTypeSwitchOn(const sel_select_filter_t&);
void diaSwitchOnByKeyword(std::string_view keyword, sel_select_filter_t&);
bool diaSelectInterruptOption();  // a switch ends the running command
void diaShowSelectLevelHint(std::string_view keyword);
