#pragma once

#include <string>
#include <vector>

#include "corpa/model/conflicts.h"
#include "corpa/model/news.h"

// In a list that stays in the model's folder, between what is told of all and the news. Without any, the former may be shown alone. Answers
// that list, empty: there is none.
std::string shrShowConflicts(std::vector<model::Conflict_s>, const std::string& ofAll, bool isShownAlone, const std::string& news = {});
// A line that begins with a message of "numbering"; empty without any.
std::string shrDescribeMarks(const char* text, const std::vector<std::string>& marks);
std::string shrDescribeMarks(const model::News_s&);                       // those that mean something else now, or another piece
std::vector<std::string> shrDescribeFields(const model::Conflict_s&);     // "Profile: IPE400 -> IPE450", as far as users can see them
std::string shrDescribeConflicts(const std::vector<model::Conflict_s>&);  // a paragraph for each object, empty without any

// What others have done, without new marks. Only that stays in the news which users can see.
std::string shrDescribeNews(model::News_s&, const std::string& settings);
std::string shrDescribeNewsBeside(const std::vector<model::Conflict_s>&, model::News_s,
                                  const std::string& settings);  // that tell of it, too
std::string shrCountsOf(const model::News_s&);
void shrKeepNews(const std::string& text);  // for the next, until something else has come
bool shrShowNews();                         // that of the last read-in; false: there is none
