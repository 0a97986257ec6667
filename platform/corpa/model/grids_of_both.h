#pragma once

// One user has changed a grid, and another one that grid, too, or what stands in it. What the lines have taken along here goes back to
// where all had it, before the others' state comes; then the grid is changed again, and takes along all that there is now. So both get what
// one user gets who does one after the other. Only for the sources of this folder.

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "corpa/model/agreed.h"
#include "corpa/model/conflicts.h"
#include "corpa/objects/grid_then.h"

namespace model {

struct GridsHere_s {
    std::vector<objects::GridThen_s> ours, before;  // each grid, as this user had it, and as all had it
    std::map<int, Agreed_s> taken;                  // what has gone back, as it was here
    std::map<int, store::Guid_s> newPlanes;         // of lines that only this user has: taken away
    bool haveDragged = false;                       // steel
    bool isOfCopy = false;                          // that is imported: what is said here of this user holds for its user
    std::set<int> later{};                          // grids of which a later change there holds where both have changed the same
    Ids_t grown{};                                  // walls that have the height of their storey there already
    std::set<int> moved{};                          // by this user, though something else on it has come
    std::set<int> lockedLater{};                    // steel that went along here before this user locked it
    std::map<int, std::shared_ptr<const store::Record_s>> then{};  // what others have changed, as it was in `ours`. Null: it is new
};

class WithoutLocks_c {  // while it lives, these go along with lines, as they did before they were locked
public:
    explicit WithoutLocks_c(const std::set<int>& parts);
    ~WithoutLocks_c();
    WithoutLocks_c(const WithoutLocks_c&) = delete;
    WithoutLocks_c& operator=(const WithoutLocks_c&) = delete;

private:
    Ids_t locked;
};

GridsHere_s TakeGridsBack();  // before a packet is read in, as a part of that
// Others have changed a grid, and it has taken along what this user has moved himself meanwhile. In their packet that goes back to where it
// was: his place holds, and goes along with the grid here. Answers what it is here, each as it has come.
std::map<int, std::shared_ptr<const store::Record_s>> LeaveToGrid(store::Store_c& packet, const Ids_t& dragged);
bool HaveGridsToFollow(const GridsHere_s&);   // afterwards
using IsOwn_t = std::function<bool(int id)>;  // a point, part, load or component that this user has made or moved
std::vector<Conflict_s> ChangeGridsAgain(const GridsHere_s&, const IsOwn_t& = {});

}  // namespace model
