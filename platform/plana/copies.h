#pragma once

// Copying drawing objects. For the library's own sources.

#include <functional>
#include <map>
#include <unordered_set>
#include <vector>

#include "plana/state.h"

namespace drawings {

bool hangsOn(int type);  // has no meaning without the object that it refers to

class Copies_c {  // within a drawing, or into another open one
public:
    using Takes_t = std::function<bool(const model::store::Record_s&)>;
    Copies_c(DrawingDb_c& from, DrawingDb_c& to, Takes_t takes = {}) : from(from), to(to), takes(std::move(takes)) {}
    void Add(int id);  // with what hangs on it; a view with all that it shows, a dimension as the whole set
    bool Insert(const std::function<void(model::store::Record_s&)>& change = {});
    bool InsertAsTheyAre();                                             // under their own identifiers, which no drawing has now
    int Of(int id) const { return ids.contains(id) ? ids.at(id) : 0; }  // its copy
    const std::map<int, int>& All() const { return ids; }               // by the original

private:
    bool Insert(bool keepsIds, const std::function<void(model::store::Record_s&)>& change);

    DrawingDb_c &from, &to;
    Takes_t takes;  // empty: all
    std::vector<int> wanted;
    std::unordered_set<int> known;  // the same
    std::map<int, int> ids;
};

// A view with all that stands in it, into another drawing. Answers the copy; 0: it can't be copied.
int takeView(DrawingDb_c& from, int view, DrawingDb_c& to, uint32_t placement);
void nameAfterSource(DrawingDb_c&, int view);  // by the mark of the piece that it shows, to be told from the views of other drawings
void followSourceNames(DrawingDb_c&);          // pieces may have other marks now. Names that the user has given stay

// Before a drawing is saved for good: the others get the views that moved to them, and lose those whose move was undone after an earlier
// save. False: some could not go there and stand in `from` again, which has to be stored anew.
bool handOverMovedViews(DrawingDb_c& from);

std::map<int, MovedLabel_s> movedLabels(const DrawingDb_c&);  // by the marks of all views that have moved away

enum Link_e { LINK_MOVED = 1, LINK_COPIED = 2 };
void linkViews(int source, int target, int view, int how);  // in the drawing list; once
void unlinkView(int source, int target, int view);

}  // namespace drawings
