#pragma once

// Checks of objects against each other and before commands.

#include <set>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "corpa/records/object.h"

namespace model {

struct ContentMatch_s {
    std::vector<std::pair<int, int>> pairs;  // source, target
    Ids_t unmatched;                         // of the source
};

struct BoltExtras_s {  // bolts are tested this much larger, in mm
    double diameter = 0, length = 0;
};

enum Collision_e { APART = 0, UNKNOWN_SOLID = 1, TOUCHING = 2, COLLIDE = 3, A_IN_B = 4, B_IN_A = 5 };

class ModelChecks_i {
public:
    int TestCollision(int a, int b, bool exact, int solidOptions);        // Collision_e
    bool IsClashExempt(int a, int b);                                     // objects that belong together
    bool TestDistance(int rebar, int other, int code, double tolerance);  // nearer than the tolerance
    void SetBoltExtras(bool diameter, double, bool length, double);       // enlargement, for pair tests only
    BoltExtras_s GetBoltExtras();
    void FinishClashCheck();
    bool GetRequiredCover(int part, double cover[6]);  // right left bottom top end start
    bool FindDuplicates(std::span<const int>, int mode, Ids_t& remove, Ids_t& keep);
    bool WriteDistantObjects(const std::string& file);  // more than 10 km from the centre of the others; false: none
    bool MatchContent(std::span<const int> source, std::span<const int> target, ContentMatch_s&);
    bool AreRebarsValid();
    bool IsRebarValid(int id);
};

}  // namespace model

class funCommandValidator_c {  // may this command be done to these objects?
public:
    static funCommandValidator_c* CreateInstance();
    static void DeleteInstance(funCommandValidator_c*);

    enum Operation_e { MODIFY = 1, COPY_MOVE = 3, DELETE_OBJECTS = 4, SPLIT = 5, COMBINE = 6 };
    // Codes 0 allowed, 1 refused, 2 pour objects, 3 a tapered bar group would be invalid, 4 unsupported bar geometry, 5 bar of a component.
    // Reasons 0 do not split, 1 bar, 2 part, 3 plate, 4 grids, 5 reference models with attributes, 6 reference models, 7 pour objects.
    void Validate(std::span<const int>, int operation, int& code, std::set<int>& reasons);
};
