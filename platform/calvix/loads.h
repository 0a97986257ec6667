#pragma once

// Load groups, their combinations, and loads spread over bars and areas.

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "corpa/records/object.h"
#include "geometry/plain.h"

struct vamLoadGroup_c {
    int id = 0;
    std::string name;
};
struct UncombinedGroup_s : vamLoadGroup_c {
    int limitState = 0;  // COMBINATION_ULS or COMBINATION_SLS: none of its combinations counts the group. 0: none at all
};
struct LoadGroup_s {
    int type = 0;        // 1002 to 9110, by design code; 5000, 5001 all codes
    int direction = 0;   // 1 x, 2 y, 3 z, 4 -x, 5 -y, 6 -z; 0 none
    int compatible = 0;  // groups with the same number above 0 act together
    std::string name;
    int incompatible = 0;  // groups with the same number above 0 never do
};

enum vamCombinationKind_e {
    COMBINATION_LG = 1,
    COMBINATION_ULS = 2,
    COMBINATION_SLS_RC = 3,
    COMBINATION_SLS_QP = 4,
    COMBINATION_SLS = 7,
    COMBINATION_ULS_NL = 9,
    COMBINATION_ULS_EL = 10,
    COMBINATION_SLS_D = 11,
    COMBINATION_ACC = 12,
    COMBINATION_SLS_NL = 13,
    COMBINATION_ULS_UL = 14,
    COMBINATION_ACC_UL = 15,
    COMBINATION_LFPSS = 16,    // to 23
    COMBINATION_LFPS = 24,     // to 27
    COMBINATION_ACITBL1 = 28,  // to 35
    COMBINATION_EARTHQUAKE = 36,
};
std::string CombinationKindText(int kind);  // "ULS"; empty for kinds that are not used
bool IsOfServiceability(int kind);          // its deflections are compared with limits; the others tell what parts can carry

struct CombinationEntry_s {
    int group = 0;               // → load group
    double a = 0, b = 0, c = 0;  // multiplied: a further factor (reliability class), the combination factor, the partial safety factor
    double Product() const { return a * b * c; }
    static CombinationEntry_s FromOne(int group, double factor) {
        return {group, 1, factor < 0 ? -1.0 : 1.0, factor < 0 ? -factor : factor};
    }
    void Visit(model::store::FieldVisitor_i&);
    friend bool operator==(const CombinationEntry_s&, const CombinationEntry_s&) = default;
};

class LoadCombination_c {
public:
    int id = 0, kind = 0;
    std::string name;
    std::vector<CombinationEntry_s> entries;
    // Where its factors come from. One that was generated has the digest of all that were made with it, "" was stored by a program of
    // before.
    static constexpr char byHand[] = "hand", generatedBefore[] = "before";
    std::string source = byHand;

    bool IsGenerated() const { return !source.empty() && source != byHand; }
    bool IsValid() const;  // has a name and a load group that counts
    bool SetFactors(int group, double a, double b, double c);
    std::vector<std::pair<int, long>> Products() const;   // of each load group that counts, in millionths
    bool HasSameFactors(const LoadCombination_c&) const;  // those, and the kind
};

struct vamCombinationFactor_t {  // of one type of load groups
    int type = 0;
    double maxULS = 0, middleULS = 0, minULS = 0, maxSLS = 0, minSLS = 0;
    double psi[4] = {};
};
struct vamCombinationGenerationParameters_t {
    int kind = 0;            // vamCombinationKind_e
    int formula = 3;         // Eurocode: 1 formula 6.10; 2 the pair 6.10a and 6.10b; 3 the same, with permanent loads alone in 6.10a
    double reliability = 1;  // multiplies unfavourable actions
};

// Loads as they act on one object of an analysis model.
struct NodeLoad_s {
    int group = 0, object = 0, load = 0, code = 0;
    Vector_c force, moment;
};
struct BarLoad_s {  // from a to b along the bar, as fractions of its length; a == b: a point load
    int group = 0, object = 0, load = 0, code = 0;
    double a = 0, b = 1;
    Vector_c forceA, forceB, momentA, momentB;  // for each mm, of point loads the whole
};
struct AreaLoad_s {
    int group = 0, object = 0, load = 0, code = 0;
    std::vector<Vector_c> polygon;
    std::vector<Vector_c> forces;  // at its corners, for each mm²
};
struct TemperatureLoad_s {
    int group = 0, object = 0, load = 0, code = 0;
    double change = 0, differenceY = 0, differenceZ = 0, strain = 0;
};
struct SelfWeightLoad_s {
    int group = 0, object = 0, load = 0, code = 0;
    Vector_c force;  // of the whole object
};
