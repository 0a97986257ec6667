#pragma once

// Components for, and of, what the user has selected.

#include "corpa/records/object.h"

int jointAutoConnectSelection();                // by the rules of the automatic connection; how many were made
Ids_t jointConnectableParts(const Ids_t& ids);  // those that it may connect, as the options say

int jointExplodeComponents(Ids_t components);                      // 1 when one of them was exploded
int jointChangeTypeOf(const Ids_t& components, const char* type);  // number or name; null: the one chosen in the dialog
int jointChangeTypeOfSelected();                                   // of the first one; 1 when there is none
