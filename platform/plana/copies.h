#pragma once

// Copying drawing objects. For the library's own sources.

#include <functional>
#include <map>
#include <vector>

#include "plana/state.h"

namespace drawings {

bool hangsOn(int type);  // has no meaning without the object that it refers to

class Copies_c {  // within a drawing, or into another open one
public:
    Copies_c(DrawingDb_c& from, DrawingDb_c& to) : from(from), to(to) {}
    void Add(int id);  // with what hangs on it; a view with all that it shows, a dimension as the whole set
    bool Insert(const std::function<void(model::store::Record_s&)>& change = {});
    int Of(int id) const { return ids.contains(id) ? ids.at(id) : 0; }  // its copy
    const std::map<int, int>& All() const { return ids; }               // by the original

private:
    DrawingDb_c &from, &to;
    std::vector<int> wanted;
    std::map<int, int> ids;
};

}  // namespace drawings
