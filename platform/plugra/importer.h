#pragma once

// Bodies from foreign files for the shape catalog, and the base of importers that ask what to do with names that exist already.

#include <string>
#include <vector>

#include "geometry/plain.h"

namespace Plugra {

struct Body_s {
    std::string name;
    geometry::PolymeshData_s mesh;  // millimetres
    bool closed = false;
};

class ImporterComponent_c {
public:
    // Libraries in the folder that export plugraReadBodies are asked first. The folder need not exist.
    explicit ImporterComponent_c(const std::string& folder) : folder(folder) {}
    bool CanRead(const std::string& path) const;
    int ReadBodies(const std::string& path, std::vector<Body_s>&,
                   std::string& error);  // 1 done 2 unknown kind 3 unreadable 4 no closed body

private:
    std::string folder;
};

}  // namespace Plugra

// int plugraReadBodies(path, sink, add), for each body add(sink, name, points, number of points, polygons, number of their words). A
// polygon is its number of corners and their indices. 0: not read.
extern "C" {
using plugraAddBody_t = void (*)(void* sink, const char* name, const double* points, int pointCount, const int* polygons, int polygonWords);
using plugraReadBodies_t = int (*)(const char* path, void* sink, plugraAddBody_t add);
}

struct ImportSelection {
    std::string kindName, name;
    bool exists = false;
    int decision = -1;  // -1 open, 0 leave, 1 merge, 2 replace
};

class ImporterComponent_i {  // of batch importers; the order is fixed
public:
    virtual ~ImporterComponent_i() = default;
    virtual bool Import(const std::vector<ImportSelection>&) = 0;
    virtual std::vector<ImportSelection> GetSelections() = 0;
};
