#pragma once

// Definitions and sketches that were made apart under one name: parts and connections know them by that alone.

#include <map>
#include <string>

namespace model {

namespace store {
class Store_c;
}
struct Transfer_s;

// Custom components that the last read-in, or import of a model, has given other names, as there were two of one name: by definition.
const std::map<int, std::string>& FormerNames();

// ---- For the library's own sources

std::map<int, std::string>& formerNames();
constexpr const char* formerGuid = "former_guid:";  // of a definition or sketch that goes under that of its namesake

// True: what has this name here stands for it. A sketch does so also when it differs, and the user is told.
bool takeNamesake(const store::Store_c& file, int id, std::map<int, int>& ids);
// After definitions, and then instances, have come from another model, whose definitions are in `library`.
void nameApart(const Transfer_s& definitions, const Transfer_s& instances);
// The one that has come first to the others holds for all. A component of other content goes by another name: its instances stay as they
// are.
void joinNamesakes(const store::Store_c& file, std::string& conflicts);

}  // namespace model
