#pragma once

// Which parts meet, and how they are connected. What one member is to another stands in "corpa/members/".

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "corpa/records/object.h"

struct db_joint_c_tag;
struct macroParamList_t;

namespace model::objects {

enum Framing_e {
    UNFRAMED = 0,
    BEAM_TO_BEAM_WEB = 1,
    BEAM_TO_BEAM_FLANGE,
    BEAM_TO_COLUMN_WEB,
    BEAM_TO_COLUMN_FLANGE,
    BEAM_SPLICE,
    COLUMN_SPLICE
};

struct Meeting_s {
    int main = 0;
    Ids_t secondaries;
    int framing = 0;
    Vector_c at;            // global
    bool isBraced = false;  // the secondary parts lean against the main one
    bool yields = false;    // the secondary part stands on the main one, or lies on it between its ends: what ends there counts instead
    Ids_t leftOut{};        // of a splice, where others are spliced already
};

// Of the ends of parts that no component joins yet, braces last. What carries them is another one of the parts. A part that is alone looks
// for it among all that may support it.
std::vector<Meeting_s> FindMeetings(const Ids_t& parts, const std::function<bool(int)>& maySupport = {});
std::optional<Meeting_s> FindMeeting(int main, const Ids_t& secondaries);  // of parts that may be joined already; nothing: they don't meet
Ids_t OutdatedBetween(const Meeting_s&);                                   // connections that can't be made any more as they were

// The connection that holds another beam on the far side of the same web, where bolts go through both plates, or the next purlin on the
// same beam, which at an angle is sawn off for this one. 0: none
int ConnectionOpposite(const Meeting_s&, int number);
int TakeOpposite(int connection);                   // that one holds its beam, too, in its place. 0: both stay as they are
bool TakesToo(int connection, const Ids_t& parts);  // as secondary ones; false: it is as it was

struct AutoConnected_s {
    Ids_t made;      // components
    Ids_t kept;      // those that can't be made any more as their parts are now, nor another one in their place
    Ids_t unruled;   // parts that meet others, but the rules name no component for them
    Ids_t unframed;  // that stand on others or carry them in a way that the rules don't know
    Ids_t crossed;   // that go on where others are spliced
    Ids_t unheld;    // that touch others, but nothing was found to hold them there
    Ids_t tooLarge;  // of railings, each for itself, for any lorry
    Ids_t hinged;    // cantilevers on fin plates, about which they would turn
};
AutoConnected_s ConnectAutomatically(const Ids_t& parts, const std::function<bool(int)>& maySupport = {});

std::string ReasonOfStatus(int component);  // why it failed or warns, where that is known
void RunHeldBy(int part);                   // connections that failed, or did not run, as it was locked
void ReportWorsened(int component);         // it warns since its parts have changed
void ForgetFailure(int component);          // reported in the last operation: it has run since
Ids_t TakeWorsened();                       // of the last operation; empties the list
// A fault that its bolts have got since it was built, as a warning of the group "joint"; null: none. `isKnown`: the user has read it
void WarnOfBolts(int component, const char* fault, bool isKnown = false);
void ForgetEndedCrowding(const Ids_t& parts);  // warnings of neighbours that have given way
void ForgetEndedCrowding();                    // of all parts

// The values of parameter files over those of a component that is about to be made. Answers the files that are missing, other than
// "standard".
std::vector<std::string> ApplyFiles(const std::vector<std::string>& files, db_joint_c_tag&, macroParamList_t& others);

// What the definition of a custom connection, detail or seam says of its place: "vertical_position", "exact_positions" and so on.
int DefinedPlace(const std::string& component, const char* name);

// A custom part that is edited: whether the middle of its box comes to the picked place, else the point for which it was modelled.
bool IsPlacedByBox(int part);
bool PlaceByBox(int part, bool isByBox);

}  // namespace model::objects
