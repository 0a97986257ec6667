#pragma once

#include <string>

#include "fenestra/inside/tree.h"

// Running the callbacks that attributes name.

namespace fenestra {

// The function behind an attribute: P<name> holds one, <name> a function or the name of one. Null when there is none; a name that no
// table has is logged once.
da_handler_t FindHandler(const Object_s& object, std::string_view attribute);

// The parameter text that belongs to a callback: CALLBACK's is CALLBACKPARAMETER. "\2" stands for `own`.
std::string ParameterOf(const Object_s& object, std::string_view attribute, std::string_view own = {});

inline intptr_t Place(const std::string& text) { return reinterpret_cast<intptr_t>(text.c_str()); }
inline intptr_t Place(const void* pointer) { return reinterpret_cast<intptr_t>(pointer); }

// A hook of the globals object, such as SELECTORFILTER; `standard` when it is not set.
intptr_t CallHook(std::string_view hook, da_kind_e kind, std::initializer_list<intptr_t> values, intptr_t standard = 0);

struct TableRow_s;
const da_field_t* FindDialogFields(std::string_view definition);  // the system's list for a dialog; null when it has none
int FindRecordSize(std::string_view record);                      // 0 when unknown

}  // namespace fenestra
