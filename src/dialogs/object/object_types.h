#pragma once

// The model library's types of objects, as dialogs of loads and reinforcement need them.

#include <initializer_list>
#include <string_view>

#include "corpa/objects/classes.h"

const model::objects::Class_s* diaGetObjectTypeHandle(const char* typeName);  // "CoRebar.Mesh": of the current kind of mesh. Null: unknown

// Whether one of these commands runs. It is interrupted when it makes objects of the type, whose values are about to change under it.
bool diaInterruptCommandOnOwnType(int objectType, std::initializer_list<std::string_view> commands);
