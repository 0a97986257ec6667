#pragma once

// What the log tells of a calculation: frames and loads that are hardly meant so. For the sources of this folder.

#include <map>
#include <nlohmann/json.hpp>
#include <set>
#include <string>
#include <vector>

#include "calvix/design.h"
#include "calvix/frame.h"
#include "calvix/result_store.h"
#include "calvix/spread.h"
#include "geometry/vector_math.h"

namespace analysis {

constexpr int whileOptimising = -1;  // of many runs the log tells the rules once
extern Ids_t tried;                  // parts to which the optimisation may give other profiles

// What the parts carry of each load. Those of temperature have no forces.
struct CarriedLoad_s {
    Vector_c force, turned, way;
    double size = 0;  // along the first of the forces: floors that reach out lift what is behind
    void Add(const Vector_c& at, const Vector_c& by) {
        if (!(geometry::Length(by) > 0)) return;
        if (force += by; geometry::Length(way) < 0.5) way = geometry::Normalised(by);
        size += geometry::Dot(by, way);
        turned += at * geometry::Dot(by, way);
    }
    Vector_c Middle() const { return turned / size; }
};

// Codes of the engine's messages, and questions to who listens to them
enum Message_e { CANCELLED = 101, PROGRESS = 102 };

// The greatest forces at the ends of parts, by the names of the attributes that dialogs and rules of connections read
using EndForces_t = std::map<std::string, double>;

// log.cpp
void writeLog(const std::string& text);
void warn(AnalysisModel_i& model, const std::string& text);
std::string withNodes(std::string text, const Frame_s& frame, bool withIds = false);
std::string withLoads(std::string text, AnalysisModel_i& model);
void tellOfDesign(AnalysisModel_i& model, const DesignNotes_s& notes);

// combinations.cpp
void tellOfCombinations(AnalysisModel_i& model);
Ids_t loadGroupsOf(AnalysisModel_i& model);
std::string digestOfCombinations(AnalysisModel_i& model);
Ids_t combinationsThatCount(AnalysisModel_i& model);  // as load cases; none: each load group does
Ids_t combinationsOfService(AnalysisModel_i& model);

// doubtful_loads.cpp
Vector_c resultantOf(int load);
std::string nameOf(int load);
void tellOfFarLoads(AnalysisModel_i& model, const std::vector<Load_s>& pieces);
void tellOfPassedBeams(AnalysisModel_i& model, const std::vector<Load_s>& pieces);
void tellOfOpenings(AnalysisModel_i& model, const Frame_s& frame, const std::vector<Load_s>& pieces);
void tellOfPartsBelowSlabs(AnalysisModel_i& model, const std::vector<Load_s>& pieces);
void tellOfWalls(AnalysisModel_i& model, const std::vector<Load_s>& pieces);
void tellOfLoads(AnalysisModel_i& model, int weightGroup);

// overhangs.cpp
std::map<int, CarriedLoad_s> carriedOf(const Frame_s& frame, const std::vector<Load_s>& pieces);
void tellOfOverhangs(AnalysisModel_i& model, const Frame_s& frame, const std::vector<Load_s>& pieces);

// bare_edges.cpp
void tellOfBareEdges(AnalysisModel_i& model, const Frame_s& frame, const std::vector<Load_s>& pieces);
void tellOfPartsWithoutLoad(AnalysisModel_i& model, const Frame_s& frame, const std::vector<Load_s>& pieces);

// doubtful_frames.cpp
void tellOfHeatedFloors(AnalysisModel_i& model, const Frame_s& frame, const std::vector<Load_s>& pieces);
void tellOfFarNodes(AnalysisModel_i& model, const Frame_s& frame, const ResultStore_c& results);
void tellOfRelievedParts(AnalysisModel_i& model, const Frame_s& frame, const ResultStore_c& results, const std::vector<Load_s>& pieces);
void tellOfNewParts(AnalysisModel_i& model);
void tellOfCrammedParts(AnalysisModel_i& model, const nlohmann::json& input, const std::vector<Row_s>& rows);

// end_forces.cpp
std::map<int, EndForces_t> endForcesOf(const Frame_s& frame, const ResultStore_c& results, const std::vector<int>& cases,
                                       const std::set<int>& wanted);
void tellOfOldEndForces(AnalysisModel_i& model, const Frame_s& frame, const ResultStore_c& results);

// results_file.cpp
bool readResults(const std::string& path, const Frame_s& frame, std::vector<Row_s>& rows, std::vector<Sum_s>& sums, std::string& problem);
std::string tellMessages(const std::string& file, size_t& told, AnalysisModel_i& model, const Frame_s& frame);

// ../running.cpp
std::string beyond(AnalysisModel_i& model);

}  // namespace analysis
