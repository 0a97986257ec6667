#pragma once

// The objects that a drawing documents, each in its place, and how its views go with them. For the sources of this folder.

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "plana/digests/digest.h"
#include "plana/making/roles.h"
#include "plana/records.h"
#include "plana/state.h"

namespace drawings {

constexpr const char* membersKey = "members";

struct NotedPlace_s {  // of an object, when its views were last tied to it
    drCoordinateSystem_s own;
    Vector_c end;
    std::vector<Vector_c> corners;  // only of plates and slabs
    std::optional<double> turn;     // of their views against their own system
};

// members.cpp
std::vector<Member_s> membersOf(int kind, int object);
std::string metaText(const DrawingDb_c& db, const std::string& key);
std::string placeKey(int object);
void noteMembers(DrawingDb_c& db, int kind, int object, const std::string& key = membersKey);
std::string markKey(int part);
std::vector<Member_s> notedMembers(const DrawingDb_c& db, const std::string& key = membersKey);
std::optional<geoTransformation_t> notedSystem(const DrawingDb_c& db, int object);

// heirs.cpp
void passRecords(DrawingDb_c& db, const std::map<int, int>& roles, int part = 0);
void passSingleParts(DrawingDb_c& db, const drDrawing_s&);
void passToReplacements(DrawingDb_c& db, const drDrawing_s&);
void passPieces(DrawingDb_c& db);

// successors.cpp
std::string textOf(const NotedPlace_s& place);
std::optional<NotedPlace_s> placeFrom(const std::string& text);
bool passToSuccessor(DrawingDb_c& db, const drDrawing_s&);

// sides.cpp
bool isReadUpright(int object, const drCoordinateSystem_s& own, const drDrawing_s&);
drCoordinateSystem_s uprighted(const drCoordinateSystem_s& wall);  // as it is where it doesn't stand
double turnAgainst(const drCoordinateSystem_s& own, const drCoordinateSystem_s& shown);
void tieToSides(const NotedPlace_s& was, const NotedPlace_s& now, const drView_s&, drCoordinateSystem_s& before,
                drCoordinateSystem_s& after);

// sections.cpp
bool isTurnedOver(const std::vector<Member_s>& were, const std::vector<Member_s>& are);
void followMembers(DrawingDb_c& db, const std::vector<int>& sections, const geoTransformation_t& system, const std::vector<Member_s>& were,
                   const std::vector<Member_s>& are);
std::vector<Member_s> seenIn(const geoTransformation_t& other, const drCoordinateSystem_s& own, std::vector<Member_s> members);

// legs.cpp
// What views show in the system `before` they show in `after` from now on.
void carryViews(DrawingDb_c& db, const std::vector<int>& ids, const drCoordinateSystem_s& before, const drCoordinateSystem_s& after);
void squareViews(DrawingDb_c& db, int object, const std::vector<int>& ids, const drViews_s& settings);
std::optional<double> turnOfLongestLeg(int object, const drCoordinateSystem_s& own);
drCoordinateSystem_s turnedFromAbove(drCoordinateSystem_s system, double angle);

}  // namespace drawings
