#pragma once

// Load groups carry a load type, a number that belongs to a design code (load modelling code): 1 Eurocode, 2 British, 4 AISC, 5 CM66,
// 6 BAEL91, 7 UBC, 8 IBC, 9 ACI. Two types belong to all codes.

#include <string>
#include <vector>

enum LoadType { LOAD_TYPE_DEAD_ALONE = 5000, LOAD_TYPE_EARTHQUAKE, LOAD_TYPE_SEISMIC_MASS, LOAD_TYPE_UNDEFINED = 20000 };

std::string loadmLoadTypeName(int type);             // in the user's language; empty for types without a name
int loadmLoadTypeFromName(const std::string& name);  // among the types of the model's code and those of all; 0 unknown
bool loadmLoadTypeNameIs(const std::string& text, const char* option);
std::vector<int> loadmTypesOfCode(int code);  // that a load group can have, in the order of their choice
bool loadmIsTypeOfCode(int type, int code);

int loadmModelCode();                      // of the model
int loadmDefaultLoadType();                // of the model's code. Where there is none the user is told: 0
int loadmDefaultLoadTypeOfCode(int code);  // the same; then 1002
int loadmAnalysisCodeOption();             // QZ_ANALYSISCODE; 1 where that names no code
bool loadmApplyAnalysisCode();             // makes it the model's code
int loadmCodeToMenuIndex(int code);        // in the menu of the options dialog, from 1
int loadmMenuIndexToCode(int index);
int loadmLockLoadTypeNameFields();  // when the options dialog is built. 1
