#pragma once

// What is computed from the parts of an analysis model: bars, their members between nodes, areas, links. For the library's own sources.

#include <array>
#include <map>
#include <string>
#include <vector>

#include "calvix/objects.h"
#include "calvix/records.h"

class geoBoxIndex_c;

namespace analysis {

// `memberAxisLocation` of an analysis model. Until it had an effect all models held 0, whatever their dialog said.
enum AxisLocation_e { AXIS_OF_EACH_PART = 0, REFERENCE_AXIS = 1, ECCENTRIC_AXIS = 3, NEUTRAL_AXIS = 4 };

constexpr int asTheModel = 2;  // of `keepAxis`

enum Method_e { FIRST_ORDER = 1, P_DELTA = 2 };  // `analysisMethod` of an analysis model

std::string lengthText(double mm);       // "500 mm", or in feet and inches
std::string nameAndMarkOf(int part);     // as lists and views have them
std::string textOfPart(int part);        // "GIRDER B\\12 id: 126": who clicks such a line selects the part
std::string listOf(const Ids_t& parts);  // the first ones of many, after a blank

struct Node_s {
    int id = 0, number = 0;
    Vector_c at;     // global
    int record = 0;  // of a node that was inserted by hand
    bool supported = false;
    Restraint_s support;
    Vector_c x, y;                 // of the support; nothing: the global directions
    std::vector<int> bars, areas;  // indexes
};

struct Bar_s {
    int id = 0, number = 0;
    int analysisPart = 0, part = 0;
    int twin = 0, gap = 0;                      // the part that is one member with it, and how far beside it that lies
    int segment = 0;                            // of a bent part
    double before = 0, whole = 0;               // of such a part: its length up to here, and in all
    Vector_c a, b;                              // of its own axis
    Vector_c toMiddle;                          // from there to the middle of the part, which may lie beside it
    Vector_c up;                                // z of its section
    int priority = -1;                          // the greater one stays where two ends meet
    bool keepsAxis = false;                     // its members don't move to the nodes
    bool mayStay = false;                       // nor do they have to, where it is fixed to the side of a column
    bool isExact = false;                       // only axes that meet it are joined to it
    double merge = 0;                           // distance between its nodes
    double reach = 0;                           // half of its profile: how near others must come
    std::array<bool, 2> runsOn{};               // at its end the part only bends: there is no end of it
    std::vector<std::pair<double, int>> nodes;  // place from 0 to 1, node; ascending
    std::vector<int> members;
    double Length() const;
    Vector_c At(double place) const;
    bool IsBent() const { return runsOn[0] || runsOn[1]; }
    bool IsFirst() const { return before == 0; }  // of its part
    bool IsLast() const { return before + Length() > whole - 0.1; }
};

struct Member_s {
    int id = 0, number = 0;
    int bar = 0;
    int node[2] = {};         // indexes
    double from = 0, to = 0;  // on the bar
    Restraint_s release[2];
};

struct Opening_s {  // cut from an area
    std::vector<Vector_c> corners;
    double depth = 0;
};

struct Area_s {
    int id = 0, number = 0;
    int analysisPart = 0, part = 0;
    std::vector<Vector_c> corners;  // of its middle plane
    std::vector<int> nodes;
    double thickness = 0;
    std::vector<Opening_s> openings;
};

struct Link_s {  // rigid, between axes that pass each other
    int id = 0;
    int node[2] = {};
    int record = 0;               // of one that was inserted by hand
    Restraint_s release[2] = {};  // of its ends, about its own axes
    Vector_c localY = {};
    bool IsHinged() const { return release[0] != Restraint_s() || release[1] != Restraint_s(); }
};

struct Frame_s {
    std::vector<Node_s> nodes;
    std::vector<Bar_s> bars;
    std::vector<Member_s> members;
    std::vector<Area_s> areas;
    std::vector<Link_s> links;
    std::vector<std::string> warnings;
    std::map<int, std::array<Restraint_s, 2>> jointReleases;  // part → what its connections release at its ends, where they are asked
    std::map<int, int> index;                                 // identifier → place in its list

    int Node(int id) const { return Find(id, nodes); }  // -1 none; also the following
    int Bar(int id) const { return Find(id, bars); }
    int Member(int id) const { return Find(id, members); }
    int Area(int id) const { return Find(id, areas); }

private:
    template <class T>
    int Find(int id, const std::vector<T>& list) const {
        const auto found = index.find(id);
        return found != index.end() && found->second < static_cast<int>(list.size()) && list[static_cast<size_t>(found->second)].id == id
                   ? found->second
                   : -1;
    }
};

// Numbers given before stay with their objects.
Frame_s buildFrame(const db_analysis_model_s&, std::map<int, int>& numbers);

geometry::Extrema_c boxOf(const Bar_s&);  // with its profile
geoBoxIndex_c boxesOf(const std::vector<Bar_s>&);
double nearestPlaces(const Bar_s&, const Bar_s&, double& onS, double& onT);  // from 0 to 1, and their distance
std::vector<Vector_c> lineOf(int part, bool isNeutral);                      // of a member, with points along its bends
std::vector<Vector_c> axisOf(const db_analysis_part_s&);  // of its physical part, or the corners of a plate; before its offsets
std::vector<Vector_c> axisOf(const db_analysis_model_s&, const db_analysis_part_s&);  // the model as it is being changed
Vector_c upOf(const Link_s&, const Frame_s&);                                         // z of its own axes
Vector_c ownOffset(int type, const Vector_c& offset);                                 // the directions that the type counts: x 1, y 2, z 4
void placePoint(const db_analysis_part_s&, Vector_c&);
void placeAxis(const db_analysis_part_s&, std::vector<Vector_c>& axis);  // by its offsets and fixed coordinates
bool keepsAxis(const db_analysis_model_s&, const db_analysis_part_s&);
std::string profileOf(const db_analysis_part_s&);  // its own, else the physical part's
std::string materialOf(const db_analysis_part_s&);
std::string sectionOf(const Bar_s&);                                        // its profile; of twins as programs write it: "L50*5[TWIN13-8]"
std::string oneOfTwins(const std::string& section);                         // its profile alone
bool changesAlong(const std::string& profile);                              // it is tapered, or has several sections
double placeOnPart(const Bar_s&, double place);                             // from that on the bar; both from 0 to 1
double sectionPlaceOf(const Bar_s&, const Member_s&);                       // along the part, from 0 to 1: the member's middle
bool sectionAt(const std::string& profile, double place, CrossSection_s&);  // false: it is unknown
struct SkewSection_s {                                                      // that bends about neither y nor z alone, as an angle
    double product = 0;                                                     // of inertia; 0: it isn't one
    std::vector<std::array<double, 2>> corners;                             // y and z of its outline, from its centre
};
SkewSection_s skewSectionAt(const std::string& section, double place);
double bendingStress(const CrossSection_s&, const SkewSection_s&, double aboutY, double aboutZ);  // the greatest, of Nmm
struct Web_s {
    double area = 0;          // that carries shear along the height, by EN 1993-1-1, 6.2.6; 0: it is unknown
    double bending = 1;       // of the greatest stress by bending about y, how much there is in it
    double bendingAside = 0;  // and about z: nothing in the middle of an I profile
    double across = 0;        // that carries shear along the width; 0: half the section
};
Web_s webAt(const std::string& section, const CrossSection_s&);  // at the place of these values
double areaOf(const std::string& section);                       // that its weight stands for, as the catalog has it
std::array<double, 2> sizeOf(const std::string& section);        // height and width, for how near others must come

}  // namespace analysis
