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
// last, columns only by what runs the way in which they would give; in between that goes for all.
class BucklingLengths_c {
public:
    struct Piece_s {
        std::array<size_t, 2> number{};  // about y and z: which one of the part
        std::array<double, 2> length{};  // mm
        std::array<bool, 2> isHeld{};    // at its start and end, against bending about y
        std::vector<int> members;        // indexes
    };
    explicit BucklingLengths_c(const Frame_s&);
    std::vector<Piece_s> Of(const std::vector<int>& bars) const;  // of one part, one after the other

private:
    struct Beyond_s {
        double way = 0;
        bool isFree = false;
    };
    struct Held_s {
        std::vector<double> places;  // along the part, from its start; ascending
        double from = 0, to = 0;     // with what goes on in its line
        size_t PieceAt(double place) const;
        double LengthOf(size_t piece) const;
        std::array<bool, 2> EndsOf(size_t piece) const { return {piece > 0, piece < places.size()}; }
    };
    Held_s About(bool isZ, const std::vector<int>& bars) const;
    std::vector<int> BarsAt(int node) const;
    std::vector<const HeldNodes_s*> FloorsAt(int node, const Vector_c& way) const;  // that hold it that way
    bool IsSupported(int node) const;
    bool IsHeld(int node, const Vector_c& along, const Vector_c& way, int analysisPart) const;
    bool IsHeldBetween(int node, const Bar_s&, const Vector_c& along, const Vector_c& way) const;
    bool IsStayed(int node, const Bar_s&, const Vector_c& along, const Vector_c& way) const;
    bool IsStiff(const Bar_s&) const;
    bool IsHinged(const Bar_s&, int end, bool aboutZ) const;
    bool IsProp(const Bar_s& column, int node, const Bar_s& of, const Vector_c& way) const;
    double StiffnessOf(const Bar_s&, const Vector_c& way) const;
    Beyond_s From(int node, const Vector_c& out, const Vector_c& way, int analysisPart) const;

    const Frame_s& frame;
    std::multimap<int, int> linked;  // nodes
    const std::vector<HeldNodes_s> floors;
    std::multimap<int, const HeldNodes_s*> floorsOf;  // nodes
    mutable std::map<std::string, CrossSection_s> sections;
};

struct DesignNotes_s {
    Ids_t withoutReinforcement;  // concrete parts that are no rectangles
    bool hasSteel = false, hasConcrete = false, hasTimber = false;
};
DesignNotes_s addDesign(const Frame_s&, DesignValues_c&, nlohmann::json& input);  // "struts", "concrete"

nlohmann::json spansOf(const Frame_s&);  // and by how much they may bend

}  // namespace analysis
