#pragma once

// Two have moved one column, and the place of the other one holds. What connections have made here for ours is nobody's work any more: it
// goes back to what all had agreed on, before the others' state of it comes. Only for the sources of this folder.

#include <functional>
#include <set>
#include <string>
#include <vector>

#include "corpa/store/store.h"

namespace model {

// Objects that both have changed, and of which nothing will be left as it is here. A component that somebody has changed here himself, or
// of whose parts something else is ours, stays as it is: it runs again afterwards.
void TakeBackRuns(const std::set<int>& yielding);

// Others have built these anew, and so have we. What was made here goes back, too, but for the components themselves: they are whole as the
// others have them when they are built for the work of both, which may fail. Answers those that are to be: not where a user has changed
// what a component had made.
std::set<int> TakeBackToBuildAgain(const std::set<int>& components);

// What a user has set on a component: neither where it stands, nor which parts it has left as they were moved away, nor what a run has
// noted.
std::vector<std::string> ValuesOfComponent(const store::Object_s&, const std::function<std::string(int id)>& nameOf);

}  // namespace model
