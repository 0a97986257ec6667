#pragma once

// Who changes the model: the user, who may take everything back, or a client beside him, who may do so with steps of its own only.

#include <string_view>

#include "corpa/store/store.h"

namespace model::store {

constexpr int User = 0;

int GetAuthor();
int SetAuthor(int author);  // of what changes from now on, in all stores; the one before

bool MayStep(const Store_c&, int direction, std::string_view besides);  // of all steps, or those that aren't called so; true without one
bool MayRollbackTo(const Store_c&, int mark);                           // true without such a save point

}  // namespace model::store
