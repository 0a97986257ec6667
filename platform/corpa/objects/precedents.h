#pragma once

// Thousands of connections of a plant are alike: the same component with the same values joins the same parts, and the same lies around
// them. While many run after each other, the first one of a kind is the precedent: how its program has built it, and whether it fits,
// holds for the others, too, so far away from it.

#include <memory>
#include <optional>

#include "corpa/records/object.h"
#include "geometry/plain.h"

namespace model::objects {

struct Fit_s {  // warnings as misfits.h tells them
    const char *own = nullptr, *withNeighbours = nullptr;
};

struct Precedent_s {
    struct Building_i {  // how it was built, as whoever runs programs has noted it
        virtual ~Building_i() = default;
    };
    Vector_c place;
    Ids_t objects;  // around it, itself first, then its parts
    std::shared_ptr<const Building_i> building{};
    std::optional<Fit_s> fit{};
};

struct RunInSeries_s {
    std::shared_ptr<Precedent_s> precedent;
    Vector_c place;
    Ids_t objects;      // each in the place of that one of the precedent to which it corresponds
    size_t joined = 0;  // how many of them are the component and its parts
    bool mayRepeat = true;
};

// To be called when all that an earlier run has made is out of the way.
void LookForPrecedent(int component, bool mayRepeat);
std::shared_ptr<Precedent_s> PrecedentAsItStands(int component);  // with all that it has made; null: it is one of few
RunInSeries_s* RunInSeries();  // of the component that is running; null: it is one of few, or like no other
void LeaveSeries();            // its run has ended, or something about it is special
size_t CountKindsInSeries();   // so many have a precedent
void EndSeries();              // of runs: what comes next may find other settings

bool SwitchPrecedents(bool isOn);  // for tests, which compare; answers the previous value

}  // namespace model::objects
