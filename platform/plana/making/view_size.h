#pragma once

// How large the view of an object is: its sides follow the parts, but for those that the user has pulled. For the library's own sources.

#include <array>
#include <functional>
#include <map>
#include <vector>

#include "plana/records.h"

namespace drawings {

class DrawingDb_c;

void notePulledSides(const drView_s& before, drView_s& now);  // it is about to be stored
bool fitsConcrete(const drView_s&);                           // a section that shows all that its plane meets
bool followsCut(const drView_s&);                             // a section through steel
drView_s openedToCut(drView_s);                               // as wide as its line, which may meet new parts; others as they are
void fitToParts(drView_s&, const drView_s& before, const std::vector<int>& objects, const std::function<bool(int)>& wasShown);

// Lines of sections that run past all of a view go on doing so when its parts grow.
class LinesAcross_c {
public:
    LinesAcross_c();               // before the views follow
    void Keep(int section) const;  // once its source has
private:
    struct Line_s {
        int source;  // view
        std::array<bool, 4> isPast;
    };
    std::map<int, Line_s> lines;  // by section
};

}  // namespace drawings
