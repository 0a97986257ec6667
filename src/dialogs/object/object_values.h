#pragma once

// The values of the current object dialog lie in three places: as the dialog shows them, as they were applied last, and in the objects.
// Layers 1 to 3 are the dialog itself, its bolts, its welds. Answers are 0 when nothing was done.

#include <functional>
#include <string>

#include "corpa/store/record.h"

struct od_class_s;

int od_applied_attr_to_dial_attr(int layer, od_class_s**);

// The reader finds a value of the attribute's own type, and leaves it when the object has none. The writer gets the enabled ones.
int od_db_attr_to_dial_attr(int layer, const std::function<void(const std::string& name, model::store::Value_t&)>& read, od_class_s**);
int od_dial_attr_to_db_attr(int layer, const std::function<void(const std::string& name, const model::store::Value_t&)>& write,
                            od_class_s**);

// Opens the user-defined attributes of the named object dialog, none of them enabled. "" means the current one, and doesn't open it.
int od_load_dialog_values(const char* callingDialog, const char* objectDialog);
