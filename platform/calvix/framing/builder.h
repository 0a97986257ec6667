#pragma once

// The frame of an analysis model is built from its parts. `Build` has the steps in their order; each group of them has a source of its own,
// which tells what it is for.

#include <map>
#include <optional>
#include <set>
#include <unordered_map>
#include <utility>
#include <vector>

#include "calvix/bodies.h"
#include "calvix/connectivity.h"
#include "calvix/frame.h"
#include "calvix/framing/identifiers.h"
#include "calvix/framing/joints.h"
#include "geometry/geo_box_index.h"

namespace analysis::framing {

class Builder_c {
public:
    Builder_c(const db_analysis_model_s& model, std::map<int, int>& numbers);
    Frame_s Build();

private:
    // bars.cpp
    bool AddPlate(const db_analysis_part_s& part);
    void JoinPieces(size_t first);
    void AddPart(const db_analysis_part_s& part);
    const db_analysis_part_s* TwinOf(const db_analysis_part_s& part) const;
    std::vector<Vector_c> AxisBeside(const std::vector<Vector_c>& axis, const db_analysis_part_s& twin) const;
    bool AreBeside(const db_analysis_part_s& part, const db_analysis_part_s& twin) const;
    void AddWall(const db_analysis_part_s& part);
    void AddBar(const db_analysis_part_s& part, const Vector_c& a, const Vector_c& b, const Vector_c& up, int segment);

    // areas.cpp
    void AddArea(const db_analysis_part_s& part, const std::vector<Vector_c>& corners, double thickness);

    // chords.cpp
    void ExtendToChords();

    // nodes.cpp
    bool AreApart(int part, int other);
    bool Takes(int node, int part);
    void Take(int node, int part);
    int NodeAt(const Vector_c& p, int part = 0);
    int NodeOn(Bar_s& bar, double place);
    Vector_c PlaceInFrame(const Bar_s& bar, double place) const;
    void MoveNode(int node, const Vector_c& at);

    // meetings.cpp
    void Connect();
    geoBoxIndex_c BoxesWithBodies() const;
    Meetings_s FindMeetings();
    std::optional<Contact_s> ContactOf(size_t i, size_t j);
    int EndOf(const Contact_s& contact, size_t k) const;

    // sifting.cpp
    void Sift(std::vector<Contact_s>& contacts) const;
    bool IsHeldBeside(const Contact_s& contact, const std::vector<Contact_s>& contacts, const std::vector<std::vector<size_t>>& of) const;

    // meeting.cpp
    void Meet(const Contact_s& contact, Meetings_s& found);
    void TellOfCrossing(size_t i, size_t j);
    bool IsStep(const Contact_s& contact) const;
    Crossing_s CrossingOf(int i, int j, double onS, double onT, const Join_s& join) const;

    // neighbours.cpp
    void HangOnNeighbours(Meetings_s& found);
    bool HangsAt(const Crossing_s& crossing, size_t which) const;
    bool AreOfOnePart(size_t i, size_t j) const;
    bool IsNearerBeside(size_t bar, size_t piece, double distance) const;
    void AddDistantPairs(const std::set<std::pair<int, int>>& met, std::vector<Crossing_s>& crossings);

    // ends.cpp
    void StandOnHosts(const Meetings_s& found, Ends_t& ends);
    std::set<int> ChordsOf(const Meetings_s& found) const;
    Vector_c PlaceOfJoint(const End_s& kept, const std::vector<End_s>& all, const std::set<int>& chords) const;
    void JoinEnds(const std::vector<std::pair<End_s, End_s>>& joints, const std::set<int>& chords, Ends_t& ends);

    // straight_lines.cpp
    std::vector<Splice_s> FindSplices(const std::vector<int>& barOf) const;
    Vector_c MovedAt(const End_s& end) const;
    std::vector<Bend_s> FindBends(const std::vector<int>& barOf) const;
    Vector_c PlaceInFrame(const Bend_s& bend) const;
    Vector_c PlaceInFrame(const Splice_s& splice) const;
    void Straighten();

    // links.cpp
    void Link(const Crossing_s& crossing);
    static int EndOf(const Bar_s& bar, double place, double near);

    // own_nodes.cpp
    void AddOwnNodes();
    void MergeNodes(const std::map<int, int>& byRecord);

    // members.cpp
    void Split(Bar_s& bar, const db_analysis_part_s& part);
    Restraint_s ReleaseOf(const db_analysis_part_s& part, size_t end);
    void AskConnections();
    void Divide();

    // supports.cpp
    void Support();
    bool GoesOnToTheGround(const Bar_s& column, int foot) const;
    void SupportEdge(const Area_s& area, const db_analysis_offset_s& edge);

    // doubtful_supports.cpp
    void TellOfFallingParts();
    int BeamAtFootOf(const Bar_s& bar, double below) const;
    int FootOf(const Bar_s& bar) const;
    void TellOfColumns();
    void TellOfFeetWithoutSupport();
    double GroundLevel() const;
    void TellOfFeetInTheAir();
    void TellOfStiffSupports();

    // doubtful_ends.cpp
    void TellOfEndsOnWalls();
    void TellOfLooseNodes();
    void TellOfLooseEnds();
    void TellOfMovedBars();
    void TellOfShortPieces();

    // numbers.cpp
    void Number();
    void NumberNodesUpwards();

    const db_analysis_model_s& model;
    std::map<int, int>& numbers;
    Joins_c joins;
    const double least;  // distance between the nodes of a bar
    Frame_s frame;
    std::vector<Body_s> bodies;         // of its bars
    std::vector<Neighbours_s> passing;  // that are not joined
    Identifiers_c ids;
    std::map<int, int> areasOf;                // analysis part → how many
    std::set<int> lonely;                      // parts that are joined to no others
    std::vector<Ids_t> partsAt;                // by node
    std::set<std::pair<int, int>> hinges;      // a bar and its node
    std::set<std::pair<int, int>> rigidLinks;  // nodes, the lesser first
    std::set<std::pair<int, int>> laden;       // a bar and its end, on which another lies
    std::unordered_multimap<uint64_t, int> cells;
};

}  // namespace analysis::framing
