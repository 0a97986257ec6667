#pragma once

#include <string>
#include <vector>

#include "corpa/model/conflicts.h"
#include "corpa/model/news.h"

// In a list that stays in the model's folder, below what is told of all; false: there are none. Without any, the latter may be shown alone.
bool shrShowConflicts(std::vector<model::Conflict_s>, const std::string& ofAll, bool isShownAlone);
// A line that begins with a message of "numbering"; empty without any.
std::string shrDescribeMarks(const char* text, const std::vector<std::string>& marks);
std::string shrDescribeMarks(const model::News_s&);                       // those that mean something else now, or another piece
std::string shrDescribeConflicts(const std::vector<model::Conflict_s>&);  // a paragraph for each object, empty without any

// Keeps the list of what others have done, without new marks; false: there is nothing to see.
bool shrTellNews(model::News_s&, const std::string& settings);
bool shrShowNews();  // that of the last read-in; false: there is none
