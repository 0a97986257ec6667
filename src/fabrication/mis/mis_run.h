#pragma once

// Writes a material list: of the whole model, or of the assemblies that selected parts belong to.

#include <string>

#include "fabrication/mis/mis_list.h"

enum misRunResult_e { MIS_NOT_WRITTEN = 0, MIS_NOT_NUMBERED = 1, MIS_DONE = 2 };

// The user hears how it went. Only a list with something in it replaces an earlier file.
misRunResult_e MisRunList(const nc_mis_list_settings_t&, bool onlySelected);
inline misRunResult_e MisRunListAll(const nc_mis_list_settings_t& settings) { return MisRunList(settings, false); }
inline misRunResult_e MisRunListSelected(const nc_mis_list_settings_t& settings) { return MisRunList(settings, true); }
int MisRunListFromApi(int type, const std::string& file, int all);  // all 1, selected 0

// The text of a list of these parts, for the NC run; how many assemblies are in it.
int MisWriteList(const nc_mis_list_settings_t&, const Ids_t& parts, std::string& text);

std::string MisListPath(const std::string& name);                    // a name without a folder belongs into that of the NC run's lists
bool MisSaveList(const std::string& path, const std::string& text);  // false: the user was told why
