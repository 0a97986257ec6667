#pragma once

// What exports have told of each part: a list in the model's folder, as an export changes no model.

#include <map>
#include <set>
#include <string>
#include <vector>

#include "exchange/next_file/words.h"

namespace next_file {

constexpr char bodySign = '~';           // before the body of a plate, which may have another profile in files
constexpr char exportSign = '#';         // before the number of the export, behind the words
constexpr char senderSign = '@';         // before who has sent a file that has told the part, last of all
constexpr char copiesName[] = "copies";  // stands before the numbers of those that were copies of the model

using SentStates_t = std::map<std::string, std::vector<std::string>>;  // words by GUID, those of earlier exports first
SentStates_t readSent(const std::string& folder);
SentStates_t readSent();  // of the open model: without what has never stood in it, as it was left unsaved or comes from a backup
int numberOfExport(const std::string& words);

std::set<int> takeExports(Words_t&);  // that have told so, and stand last; earlier versions wrote the first and the last alone

enum class SentAs_e { File, Copy };
void rememberSent(const Ids_t& parts, SentAs_e);

}  // namespace next_file
