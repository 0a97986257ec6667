#pragma once

// The files of a packet: how they are written, and what they tell beside the objects that they bring. Only for the sources of this folder.

#include <map>
#include <string>

#include "corpa/model/transfer.h"
#include "corpa/records/object.h"
#include "corpa/store/store.h"

namespace model {

struct Packet_s {
    const char* item;
    const char* file;
    store::DbNumber_e database;
};
constexpr Packet_s packets[] = {{"Model", "model.db", store::DB_MODEL}, {"Library", "library.db", store::DB_LIBRARY}};

bool writePacket(const Packet_s& packet, const std::string& folder, const std::string& text, const std::string& next);
// Both must be readable, belong together and build on what this model knows, before anything changes. 0, or the error of a read-in.
int loadPacket(const std::string& folder, store::Store_c (&files)[2]);

std::string textIn(const store::Store_c& file, const std::string& key);
std::map<int, store::Guid_s> elsewhereIn(const store::Store_c& file);  // what a packet names without bringing it
constexpr const char* draggedByGrid = "dragged";                       // what has only followed a grid
Ids_t draggedIn(const store::Store_c& file);

// What a model knows beside its objects: which attributes are running numbers, and patterns of surfaces. Also of a copy that is imported.
void readLists(const store::Store_c& file, const Transfer_s& t);

}  // namespace model
