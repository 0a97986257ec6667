#pragma once

// What exports have told of each part: a list in the model's folder, as an export changes no model.

#include <map>
#include <string>
#include <vector>

#include "exchange/next_file/words.h"

namespace next_file {

constexpr char bodySign = '~';           // before the body of a plate, which may have another profile in files
constexpr char exportSign = '#';         // before the number of the export, behind the words
constexpr char senderSign = '@';         // before who has sent a file that has told the part, last of all
constexpr char copiesName[] = "copies";  // stands before the numbers of those that were copies of the model

// Words by GUID, those of earlier exports first. Without a folder those of the open model.
std::map<std::string, std::vector<std::string>> readSent(const std::string& folder = "");
int numberOfExport(const std::string& words);

struct Exports_s {
    int first = 0, last = 0;  // that have told so; earlier versions wrote the last alone
};
Exports_s takeExports(Words_t&);  // which stand last

enum class SentAs_e { File, Copy };
void rememberSent(const Ids_t& parts, SentAs_e);

}  // namespace next_file
