#pragma once

// The form of all catalog files: one JSON document, one entry a line, so that people can read, compare and merge them.
//   {"format":"catalog/profiles","version":1,"entries":[
//   {"profile":"HEA300",…},
//   …
//   ]}
// For the catalog's own sources.

#include <functional>
#include <nlohmann/json.hpp>
#include <string>
#include <vector>

namespace catalogs {

using Json_t = nlohmann::ordered_json;

// Hands out each entry; one that can't be read, or whose `take` throws, goes to `broken` with its line number and reason, and the next line
// is read. False when it is no catalog file of this format or a newer version: then `broken` got line 1, or 0 when the file can't be
// opened.
using TakeEntry_t = std::function<void(const Json_t&)>;
using BrokenLine_t = std::function<void(int line, const std::string& reason)>;
bool ReadCatalogFile(const std::string& path, const std::string& format, const TakeEntry_t& take, const BrokenLine_t& broken);

BrokenLine_t LogBrokenLines(const std::string& path);  // "Error: <file>, line 17: …" for each

bool IsDamaged(const std::string& path);  // something was broken when it was read last

std::string CatalogText(const std::string& format, const std::vector<Json_t>& entries);

// Takes the place of the file. One in which something was broken when it was read is kept beside it, as <path>.damaged_<time>: the new one
// lacks what couldn't be read.
bool SaveCatalogFile(const std::string& path, const std::string& text);

}  // namespace catalogs
