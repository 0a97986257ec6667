#pragma once

// Views of the model that lie in a plane of the grid, as those do that were made for its lines.

#include <set>
#include <string>
#include <utility>
#include <vector>

#include "corpa/records/grid.h"

namespace model::objects {

void NoteLineOfView(const std::string& view, int plane);  // for which it was made: another grid may have a line in the same place
int LineOfView(int view);                                 // its plane; 0: none
int LineOfView(const std::string& name);

// "PLAN +3500" and "PLAN +3500-1", the second view of that name, become "PLAN +4200" and "PLAN +4200-1". Others stay as they are.
std::string WithNewLabel(const std::string& view, const std::string& before, const std::string& now);

class ViewsOnGrid_c {
public:
    ViewsOnGrid_c();      // made before the grid changes
    void Follow() const;  // they go with their planes, tell their labels, and hold all of the grid where they did so

private:
    std::vector<db_plane_s> planes;
    std::vector<std::pair<int, geometry::Extrema_c>> ends;  // of each grid
};

// The work of others comes in, and with it their grids: the views that were here before go along once, at the end.
class ViewsWhileOthersCome_c {
public:
    ViewsWhileOthersCome_c();
    ~ViewsWhileOthersCome_c();
    ViewsWhileOthersCome_c(const ViewsWhileOthersCome_c&) = delete;
    ViewsWhileOthersCome_c& operator=(const ViewsWhileOthersCome_c&) = delete;
    void Leave(const std::set<int>& come);  // they have gone along already, where they come from
    void Follow();

private:
    const ViewsOnGrid_c before;
};

}  // namespace model::objects
