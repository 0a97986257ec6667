#pragma once

// Loads and the groups and parts that they belong to.

#include <span>
#include <string>

bool diaMoveLoadToGroup(int load, int group);
int diaSelectLoadsOfGroups(std::span<const int> groups);      // in place of what was selected. 1
bool loadmPassesFilter(const std::string& filter, int part);  // a selection filter by its name; true for the empty name

// The loads that are made by programs go to this group, whatever the dialogs say. 0: none
int diaGetPresetLoadGroup();
void diaSetPresetLoadGroup(int group);
