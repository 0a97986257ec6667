#pragma once

// Folders of files as one text, for the fuzzer. A SQLite file stands in it by its rows, so that what is changed is what the file holds, and
// not its pages; the sum that would tell of the change is left out, as by a user who has edited such a file on purpose.
//
//     == model.db1
//     rows 1363434033
//     CREATE TABLE meta(key TEXT PRIMARY KEY, value) WITHOUT ROWID
//     meta<tab>tbaseline<tab>i7          a cell begins with t text, i integer, r number, b bytes in hexadecimal digits, n nothing
//     == contents.txt
//     any other file as it is

#include <string>
#include <string_view>
#include <vector>

std::string fileAsText(const std::string& path, const std::string& name);  // one file; of what it is called in the folder
void filesFromText(std::string_view text, const std::string& folder);      // names with folders in them are made inside
