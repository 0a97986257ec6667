#pragma once

// Bodies that differ by nothing but their place have one form: a building repeats its beams. Their solid is built once and then moved.

#include <array>
#include <cstdint>
#include <unordered_map>

#include "voluma/builder.h"

namespace solids {

struct Form_s {
    using Key_t = std::array<uint64_t, 2>;
    Key_t key{};     // the same for all bodies of the form; 0: this body is compared with none
    Vector_c place;  // as far as two places lie apart, so far do their bodies

    explicit operator bool() const { return key != Key_t{}; }
};
Form_s FormOf(const Body_s&);  // of finished shapes only those that nothing has cut have one: names of cuts would differ

struct Pair_s {  // of bodies, as they lie to each other: what is found for one pair holds for all equal ones, moved
    std::array<Form_s::Key_t, 2> forms{};
    std::array<int64_t, 3> apart{};
    auto operator<=>(const Pair_s&) const = default;
};
Pair_s PairOf(const Form_s& first, const Form_s& second);

// For whoever works something out from a solid once and uses it for all of that form. User-interface thread only.
Form_s FormOfObject(int object, int accuracy = 0);  // of what sol_create would answer
bool HasError(int object);                          // its last solid was built with one
uint64_t ErrorRevision();                           // another one whenever GetErrors answers something else
uint64_t DropRevision();                            // another one after each DropSolids: profiles or settings may have changed

// In the current system; of what sol_create would answer, but a solid that lies elsewhere is not copied for it. False: there is none.
bool GetObjectExtrema(int object, geometry::Extrema_c&);

// What sol_create would answer, but perhaps where another body of its form lies. It is not copied for whoever only measures it, or cuts
// with it.
Like_s FindLike(int object, int accuracy = 0);
struct Mass_s GetMass(const Like_s&);  // of the object
Solid_t MakeForOnce(int object);       // what sol_create would answer; where another body is like it, it isn't kept

struct Moved_s {  // a solid that still lies where another body of its form does
    Solid_t like;
    Vector_c by;
    std::vector<int> cuts, newCuts;  // of that body, and of this one

    explicit operator bool() const { return like != nullptr; }
    Solid_t Make(int object) const;
};

class Forms_c {  // builds solids, and moves what it has built lately where it is asked for the same form again
public:
    Moved_s Find(const Body_s&, const Form_s& ofIt);
    Solid_t Build(const Body_s&, const Form_s& ofIt, std::string* error);  // as solids::Build does
    void Clear() { young = old = {}; }

private:
    struct Known_s {
        Solid_t solid;
        Vector_c place;
        std::vector<int> cuts;  // their sources: faces are named after them
    };
    struct Hash_s {
        size_t operator()(const Form_s::Key_t& key) const { return key[0]; }
    };
    struct Generation_s {
        std::unordered_map<Form_s::Key_t, Known_s, Hash_s> known;
        size_t vertices = 0;
    };
    const Known_s* Find(const Form_s::Key_t&);
    void Keep(const Form_s::Key_t&, Known_s);

    Generation_s young, old;  // a full one takes the place of the old one
};

}  // namespace solids
