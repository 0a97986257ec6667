#pragma once

// What the checks of whole parts go by: strengths and factors of the design codes, buckling lengths, covers. For the library's own sources.

#include <array>
#include <map>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <vector>

#include "calvix/analysis.h"
#include "calvix/frame.h"
#include "calvix/plates.h"

namespace analysis {

nlohmann::json vectorOf(const Vector_c&);  // as the engine reads it; also the next
nlohmann::json metres(const Vector_c&);

enum DesignParameter_e { YIELD_STRENGTH = 1, BUCKLING_LENGTH_Y, BUCKLING_LENGTH_Z, BAR_STRENGTH = 6 };
enum DesignFactor_e { MATERIAL_FACTOR = 1, BAR_FACTOR };
enum MaterialClass_e { STEEL = 1, CONCRETE = 2, TIMBER = 5 };

class DesignValues_c {
public:
    explicit DesignValues_c(AnalysisModel_i&);

    double Factor(int cls, int id = MATERIAL_FACTOR) const;                 // 1 where the code has none
    double Of(const db_analysis_part_s&, int cls, int parameter) const;     // its own, else that of the model, else of the code; 0 none
    const Material_s* MaterialOf(const db_analysis_part_s&);                // null: unknown
    double StrengthOf(const db_analysis_part_s&, const Material_s&) const;  // characteristic, N/mm²

private:
    AnalysisModel_i& model;
    std::map<std::pair<int, int>, double> factors, parameters;  // by class and number
    std::map<std::string, Material_s> materials;
};

// Buckling lengths of parts that have none of their own: each piece of a part from where others hold it to where they hold it next, if need
// be beyond its ends, through parts that go on in its line. What sticks out counts twice. Beams are held by all that they meet first and
// last, columns only by what runs the way in which they would give; in between that goes for all. Under a rigid floor a beam doesn't give
// sideways at all.
class BucklingLengths_c {
public:
    struct Piece_s {
        std::array<size_t, 2> number{};  // about y and z: which one of the part
        std::array<double, 2> length{};  // mm
        double span = 0;                 // the length about y where no floor keeps the part from giving
        std::array<bool, 2> isHeld{};    // at its start and end, against bending about y
        std::vector<int> members;        // indexes
    };
    struct Place_s {  // where something holds a part
        double at;    // mm from its start; beyond its ends others go on in its line
        int node;
        bool isSure = true;  // else only its stiffness can tell
    };
    struct Lengths_s {                             // of one part
        std::vector<Piece_s> pieces;               // one after the other, between the places that surely hold it
        std::array<std::vector<Place_s>, 2> held;  // against buckling about y and z
    };
    explicit BucklingLengths_c(const Frame_s&);
    Lengths_s Of(const std::vector<int>& bars) const;
    bool IsHeldAlong(int member, bool isAboutZ) const;   // by a rigid floor that lies on it
    static Vector_c WayOf(const Bar_s&, bool isAboutZ);  // in which it would give
    // What holds the parts that go on in its line, from either end of the part outwards
    std::array<std::vector<Place_s>, 2> Beyond(const std::vector<int>& bars, bool isAboutZ) const;

private:
    struct Beyond_s {
        double way = 0;
        int node = 0;
        bool isFree = false, isSure = true;
    };
    struct Held_s {
        std::vector<Place_s> places;  // ascending; sure ones
        std::vector<Place_s> all;     // with others between them
        double from = 0, to = 0;      // with what goes on in its line
        size_t PieceAt(double place) const;
        double LengthOf(size_t piece) const;
        std::array<bool, 2> EndsOf(size_t piece) const { return {piece > 0, piece < places.size()}; }
    };
    bool OnlyCarriesAt(int node, const Bar_s& beam, const Vector_c& way) const;
    Held_s About(bool isZ, const std::vector<int>& bars) const;
    std::vector<int> BarsAt(int node) const;
    bool AreOneJoint(int node, int other) const;
    std::vector<const HeldNodes_s*> FloorsAt(int node, const Vector_c& way) const;  // that hold it that way
    bool IsSupported(int node) const;
    bool IsHeld(int node, const Vector_c& along, const Vector_c& way, int analysisPart) const;
    bool IsHeldBetween(int node, const Bar_s&, const Vector_c& along, const Vector_c& way) const;
    bool IsStayed(int node, const Bar_s&, const Vector_c& along, const Vector_c& way, bool alsoByBending = true) const;
    bool AreBeside(int node, int other) const;
    double HoldOf(int bar, int node, const Vector_c& way) const;
    bool HoldsEnd(int bar, int node, const Vector_c& way, int ofPost) const;
    double NeedOf(const Bar_s&, const Vector_c& way) const;
    bool IsStiff(const Bar_s&) const;
    bool IsHinged(const Bar_s&, int end, bool aboutZ) const;
    bool IsProp(const Bar_s& column, int node, const Bar_s& of, const Vector_c& way) const;
    double StiffnessOf(const Bar_s&, const Vector_c& way) const;
    bool GoesOn(int node, const Bar_s&, const Vector_c& out, const Vector_c& way) const;
    bool IsHeldOn(const Bar_s&, int node, const Vector_c& out, const Vector_c& way) const;
    Beyond_s From(int node, const Vector_c& out, const Vector_c& way, const Bar_s&, bool isNext = false) const;

    const Frame_s& frame;
    std::multimap<int, int> linked;  // nodes
    const std::vector<HeldNodes_s> floors;
    std::multimap<int, const HeldNodes_s*> floorsOf;  // nodes
    std::map<int, Vector_c> heldAlong;                // members, and the normal of the floor on them
    mutable std::map<std::string, CrossSection_s> sections;
    mutable std::map<std::array<int, 4>, std::vector<double>> staysOfBars;  // by bar and way: where on it
};

struct DesignNotes_s {
    Ids_t withoutReinforcement;  // concrete parts that are no rectangles
    bool hasSteel = false, hasConcrete = false, hasTimber = false;
};
DesignNotes_s addDesign(const Frame_s&, DesignValues_c&, nlohmann::json& input);  // "struts", "concrete"

nlohmann::json spansOf(const Frame_s&);                   // and by how much they may bend
nlohmann::json staysOf(const Frame_s&, DesignValues_c&);  // what holds each part, for the engine to doubt

}  // namespace analysis
