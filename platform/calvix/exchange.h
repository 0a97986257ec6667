#pragma once

// An analysis model as other programs get it and give it. For the library's own sources. Millimetres, springs in N/mm and Nmm/rad.

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "calvix/objects.h"
#include "calvix/sections.h"

namespace step {
class File_c;
}

namespace analysis {

enum Format_e { CIS2 = 2, IFC = 3 };
struct ExchangeNode_s {
    Vector_c at;
    bool supported = false;
    Restraint_s support{};
    Vector_c x{}, y{};  // of the support; nothing: the global directions
    int number = 0;     // as views and results have it
};
constexpr char rigidLink[] = "RIGID LINK";  // profile of the members that stand for rigid links
struct ExchangeMember_s {
    std::string key;  // 22 letters, by which it is found again
    std::string name, profile, material;
    int node[2] = {};  // indexes
    Vector_c up{};
    Restraint_s release[2] = {};
    int onlyCarries = 0;  // 1 tension, -1 compression
    int section = -1;     // index; -1: unknown
    std::string part{};   // name and mark of what it is a piece of
    int steel = 0;        // that part; 0: none, or the member came from a file
    int ofFile = 0;       // then its analysis part
    struct Slab_s {       // that works along
        std::string material;
        double thickness = 0, left = 0, right = 0;
    };
    std::optional<Slab_s> slab{};
    std::string partName{};  // alone
};
struct ExchangeSection_s {
    CrossSection_s values;
    std::vector<std::vector<std::array<double, 2>>>
        outlines;  // y and z from its centre, counter-clockwise; then holes. None: of several pieces
};
struct ExchangeLoad_s {          // metres and newtons, in global directions
    int node = -1, member = -1;  // indexes
    double from = 0, to = 0;     // along the member; equal: a single force
    Vector_c force{}, forceTo{}, moment{};
    bool isTemperature = false;
    double change = 0, acrossY = 0, acrossZ = 0;
};
struct ExchangeCase_s {
    std::string name;
    int type = 0;  // of its load group; 0: unknown
    std::vector<ExchangeLoad_s> loads;
};
struct ExchangeCombination_s {
    std::string name;
    std::vector<std::pair<int, double>> factors;  // of cases, by their indexes
};
struct Exchange_s {
    std::string name;
    std::vector<ExchangeCase_s> cases;
    std::vector<ExchangeCombination_s> combinations;
    std::vector<ExchangeNode_s> nodes;
    std::vector<ExchangeMember_s> members;
    std::vector<ExchangeSection_s> sections;
    std::map<std::string, Material_s> materials;
    bool tellsSprings = true, hasLoads = false;  // of a file that was read: whether it may have the former, and has loads
    int NodeAt(const Vector_c&);                 // one in the same tenth of a millimetre, or a new one

private:
    std::map<std::array<int64_t, 3>, int> places;
};

class AnalysisModel_i;
struct Frame_s;
Exchange_s ExchangeOf(AnalysisModel_i&, const Frame_s&);
void RememberSent(AnalysisModel_i&, const Exchange_s&);  // for the file that comes back
std::string KeyOf(int part, int piece);                  // of its member, or of one of several from 1
bool WriteIfc(const Exchange_s&, const std::string& path);
bool WriteCis2(const Exchange_s&, const std::string& path);
Exchange_s ReadIfc(const step::File_c&);
Exchange_s ReadCis2(const step::File_c&);

}  // namespace analysis
