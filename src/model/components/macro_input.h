#pragma once

// What a component is inserted from: up to ten inputs that the user has picked, and named values. One buffer and one list serve the running
// command; it clears them first. Answers are 1 when done, 0 when not.

#include <span>
#include <string>

#include "corpa/records/component.h"
#include "corpa/records/component_input.h"
#include "geometry/plain.h"

macroInput_t& macroInputBuffer();
macroInput_t& macroInputClear();

// Points in the current coordinate system. An input takes at most 100 values.
int macroInputAddPoint(macroInput_t&, const Vector_c&);
int macroInputAddPoints(macroInput_t&, std::span<const Vector_c>);  // two points, or a polygon
int macroInputAddPointRecord(macroInput_t&, std::span<const Vector_c>, int kind);
int macroInputAddOneItem(macroInput_t&, int first, int second);
int macroInputAddItems(macroInput_t&, std::span<const int> first, std::span<const int> second);
int macroInputRecordSet(macroInput_t&, std::span<const int> first, std::span<const int> second, int kind);  // second may be empty

int macroInputCount(const macroInput_t&);
int macroInputGet(const macroInput_t&, int i, macroInputRecord_t&);            // from 1
int macroInputToComponentPoints(const macroInput_t&, db_component_fields_s&);  // the points of the first input

macroParamList_t& macroParamListFree();  // the list, emptied

// Texts keep 255 characters, so that paths fit in, names 19; a longer name is never found again.
int macroParamListSetInt(macroParamList_t&, const std::string& name, int);
int macroParamListSetDouble(macroParamList_t&, const std::string& name, double);
int macroParamListSetString(macroParamList_t&, const std::string& name, const std::string&);
int macroParamListReplaceInt(macroParamList_t&, const std::string& name, int);  // these change only what is there
int macroParamListReplaceDouble(macroParamList_t&, const std::string& name, double);
int macroParamListReplaceString(macroParamList_t&, const std::string& name, const std::string&);

// From 0. Outside the list: null, null, -1, -2147483648.0 and the lowest integer.
const char* macroParamGetName(const macroParamList_t*, int i);
const char* macroParamGetString(const macroParamList_t*, int i);
int macroParamGetType(const macroParamList_t*, int i);
double macroParamGetDouble(const macroParamList_t*, int i);
int macroParamGetInt(const macroParamList_t*, int i);
