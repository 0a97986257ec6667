#pragma once

// Objects that the active view doesn't show until it is drawn anew. Answers: 1 when something was hidden.

#include <functional>
#include <set>

#include "corpa/records/object.h"

int HideObjectList(const Ids_t&);  // with what hangs on them, unless Shift is held
int HideSelectedObjects();
int HideUnselectedObjects();  // in a 3-D view they stay as shadows; with Shift or Ctrl they are hidden, with Ctrl also what hangs on them

// Hears of reference models that the last of these has dimmed (2) or brought back (0). It takes the place of the one before; null: none.
using ReferenceModelDisplayListener_t = std::function<void(const std::set<int>& ids, int state)>;
void SetReferenceModelDisplayListener(ReferenceModelDisplayListener_t);
