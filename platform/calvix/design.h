#pragma once

// What the checks of whole parts go by: strengths and factors of the design codes, buckling lengths, covers. For the library's own sources.

#include <array>
#include <map>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <vector>

#include "calvix/analysis.h"
#include "calvix/frame.h"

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

// Buckling lengths of parts that have none of their own: from where others hold it to where they hold it next beyond its ends, also through
// parts that go on in its line. What sticks out counts twice. Beams are held by all that they meet, columns only by what runs the way in
// which they would give.
class BucklingLengths_c {
public:
    explicit BucklingLengths_c(const Frame_s&);
    std::array<double, 2> Of(const std::vector<int>& bars) const;  // about y and z, of one part, its bars one after the other; mm

private:
    struct Beyond_s {
        double way = 0;
        bool isFree = false;
    };
    double About(bool isZ, const std::vector<int>& bars) const;
    std::vector<int> BarsAt(int node) const;
    bool IsHeld(int node, const Vector_c& along, const Vector_c& way, int analysisPart) const;
    Beyond_s From(int node, const Vector_c& out, const Vector_c& way, int analysisPart) const;

    const Frame_s& frame;
    std::multimap<int, int> linked;  // nodes
};

struct DesignNotes_s {
    Ids_t withoutReinforcement;  // concrete parts that are no rectangles
    bool hasSteel = false, hasConcrete = false, hasTimber = false;
};
DesignNotes_s addDesign(const Frame_s&, DesignValues_c&, nlohmann::json& input);  // "struts", "concrete"

}  // namespace analysis
