#pragma once

#include <string>
#include <vector>

#include "corpa/model/conflicts.h"
#include "corpa/model/news.h"

bool shrShowConflicts(std::vector<model::Conflict_s>);  // in a list that stays in the model's folder; false: there are none
std::string shrDescribeConflicts(const std::vector<model::Conflict_s>&);  // a paragraph for each object, empty without any

// Keeps the list of what others have done, without new marks; false: there is nothing to see.
bool shrTellNews(model::News_s&, const std::string& settings);
bool shrShowNews();  // that of the last read-in; false: there is none
