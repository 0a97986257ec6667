#pragma once

// results.sqlite of an analysis model. For the library's own sources.

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace analysis {

enum Value_e {  // what a result is
    VALUE_AXIAL = 1,
    VALUE_SHEAR_Y,
    VALUE_SHEAR_Z,
    VALUE_TORSION,
    VALUE_BENDING_Y,
    VALUE_BENDING_Z,
    VALUE_MOVED_X = 11,  // of nodes; to 16: ways, then turns. Of members where they go farthest; to 13
    VALUE_UTILITY = 23,
    VALUE_REINFORCEMENT,  // mm², of parts; stands with one of their members
    VALUE_BY_STRESS,      // what the utilisation is of: stresses, or buckling about y or z of so many mm; engines of others may not tell
    VALUE_BY_BUCKLING_Y,
    VALUE_BY_BUCKLING_Z,
    VALUE_FALL,             // of the frame, as object 0: the node where it gives way sideways
    VALUE_REACTION_X = 31,  // of nodes with a support; to 36: forces, then moments
};

struct Row_s {
    int object = 0, loadCase = 0;  // load case: a load group, or a combination with its number negative
    double position = 0;           // from 0 to 1 along the object
    int valueType = 0;
    double value = 0;
};

struct Sum_s {  // of load groups, with a factor each: what a combination is where the frame is linear
    int loadCase = 0, group = 0;
    double factor = 0;
};

// Of a sum the file has only the factors, and as rows what can't be summed up, such as its utilisation. Readers get all of it.
class ResultStore_c {
public:
    explicit ResultStore_c(std::string folder) : path(std::move(folder) + "/results.sqlite") {}
    bool Exists() const;
    std::string State() const;  // to which the results belong; empty in files of before
    // All at once: whatever happens, the old or the new results are there, each with the state that was calculated.
    bool Replace(const std::vector<Row_s>&, const std::vector<Sum_s>&, const std::string& state);
    bool Add(const Row_s&);  // one of many: they are in the file after Flush, which whatever asks for results calls first
    static bool Flush();
    bool SetState(const std::string&);
    int Delete(int object);  // how many rows; object 0: all. Without rows there is no file
    // Rows of an object; load case and value type 0: all
    std::vector<Row_s> Read(int object, int loadCase = 0, int valueType = 0) const;
    void ForEach(const std::function<void(const Row_s&)>&) const;  // in no order
    // One case after the other, as LoadCases has them, and in each by object; none: all cases. Until the function answers false
    void ForEachByCase(std::optional<int> loadCase, const std::function<bool(const Row_s&)>&) const;
    std::vector<int> LoadCases() const;  // load groups in their order, then combinations

private:
    std::string path;
};

}  // namespace analysis
