#pragma once

// Which parts meet, how, and what the rules say about it.

#include <array>
#include <cmath>
#include <functional>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "corpa/records/object.h"

struct db_joint_c_tag;
struct macroParamList_t;

namespace model::objects {

struct PartAxes_s;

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
    Vector_c at;             // global
    bool isBraced = false;   // the secondary parts lean against the main one
    bool yields = false;     // the secondary part stands on the main one, or lies on it between its ends: what ends there counts instead
    bool isCrossed = false;  // a splice, where others are spliced already
};
// Of the ends of parts that no component joins yet, braces last. What carries them is another one of the parts. A part that is alone looks
// for it among all that may support it.
std::vector<Meeting_s> FindMeetings(const Ids_t& parts, const std::function<bool(int)>& maySupport = {});
bool IsBarEnding(int part, bool atEnd, PartAxes_s&);  // as it is there; false: it is a plate, or of a connection
double DistanceToBar(const Vector_c&, int bar);       // to its body; less than 0: it lies in that
Ids_t HeldWith(int part);                             // by its bolts and welds
bool IsOfBracing(int part);                           // angles, flats, rods and round tubes
bool IsTube(int part);                                // where nobody gets at nuts
bool LeansAgainst(int part, int support);             // as a brace does
bool BracesAtBothEnds(int part);                      // angles, flats, rods and round tubes that lean against what holds them
bool HasFailed(int component);                        // and has made nothing
Ids_t OutdatedBetween(const Meeting_s&);              // connections that can't be made any more as they were
bool TakesToo(int connection, const Ids_t& parts);    // as secondary ones; false: it is as it was
std::string ReasonOfStatus(int component);            // why it failed or warns, where that is known
void RunHeldBy(int part);                             // connections that failed, or did not run, as it was locked
void ReportWorsened(int component);                   // it warns since its parts have changed
void ForgetFailure(int component);                    // reported in the last operation: it has run since
Ids_t TakeWorsened();                                 // of the last operation; empties the list
void ForgetEndedCrowding(const Ids_t& parts);         // warnings of neighbours that have given way
std::optional<Meeting_s> FindMeeting(int main, const Ids_t& secondaries);  // of parts that may be joined already; nothing: they don't meet

// The connection that holds another beam on the far side of the same web, where bolts go through both plates, or the next purlin on the
// same beam, which at an angle is sawn off for this one. 0: none
int ConnectionOpposite(const Meeting_s&, int number);
int TakeOpposite(int connection);  // that one holds its beam, too, in its place. 0: both stay as they are

// Where the axis of a bar passes that of another one at such an angle or more, farther than that from its own ends.
std::optional<Vector_c> CrossingOf(const PartAxes_s& passing, const PartAxes_s& other, double fromEnds, double leastAngle = M_PI / 4);

struct EndValues_s {                          // how the first secondary part meets the main one
    int end = 1;                              // 1 its start, 2 its end
    double skew = 0, slope = 0, cant = 0;     // degrees
    double offset = 0;                        // between the tops
    double shear = 0, axial = 0, moment = 0;  // that the end has to take
};
EndValues_s EndValues(const Meeting_s&);

struct Choice_s {
    int component = 0;               // 0: none
    std::vector<std::string> files;  // parameter files; empty: the component's own values
    std::string set, node;           // what decided
};
Choice_s Choose(const Meeting_s&);  // by the current settings and rules

struct AutoConnected_s {
    Ids_t made;      // components
    Ids_t kept;      // those that can't be made any more as their parts are now, nor another one in their place
    Ids_t unruled;   // parts that meet others, but the rules name no component for them
    Ids_t unframed;  // that stand on others or carry them in a way that the rules don't know
    Ids_t crossed;   // that go on where others are spliced
    Ids_t unheld;    // that touch others, but nothing was found to hold them there
};
AutoConnected_s ConnectAutomatically(const Ids_t& parts, const std::function<bool(int)>& maySupport = {});

// Files with the automatic defaults for a component, by the current group of rules or another one; empty: no match. The second is for parts
// that may be joined already.
std::vector<std::string> DefaultFiles(const Meeting_s&, int component, const std::string& rules = {});
std::vector<std::string> DefaultFiles(int main, const Ids_t& secondaries, int component, const std::string& rules);

// Their values over those of a component that is about to be made. Answers the files that are missing, other than "standard".
std::vector<std::string> ApplyFiles(const std::vector<std::string>& files, db_joint_c_tag&, macroParamList_t& others);

// A tube between two chords, one above the other: the workshop welds the whole truss. Ties that lie between two trusses are no such.
bool IsOfTruss(int chord, int member);

// Tubes that touch each other, with all that these touch, and that a lorry can carry as one piece: the workshop welds them.
// What is narrow may be longer, as a ladder with its rungs is; but not where `areEndToEnd`: there the site joins its pieces.
// Where the whole is too large, it parts where that takes the fewest joints.
bool AreOfPortableFrame(int main, const Ids_t& secondaries, bool areEndToEnd = false);

// While many tubes are joined, their frames stay parted as they were for the first of them.
class PartedFrames_c {
public:
    PartedFrames_c();
    ~PartedFrames_c();
    PartedFrames_c(const PartedFrames_c&) = delete;
    PartedFrames_c& operator=(const PartedFrames_c&) = delete;

private:
    std::array<std::unordered_map<int, int>, 2> pieces, *outer;
};

// Two tubes that meet end to end in a railing, or at a corner of what a lorry can carry, and not at a ridge, where the site joins two
// frames.
enum EndToEnd_e { NOT_WELDED = 0, WELDED_IN_SHOP, WELDED_ON_SITE };
EndToEnd_e AreWeldedEndToEnd(int one, int other);

// A tube that ends over the middle of a post: is that its last one, or does another tube go on there?
enum OverPost_e { NOT_OVER_POST = 0, OVER_LAST_POST, GOES_ON_OVER_POST };
OverPost_e EndsOverPost(int rail, int post);

// What the definition of a custom connection, detail or seam says of its place: "vertical_position", "exact_positions" and so on.
int DefinedPlace(const std::string& component, const char* name);

// A custom part that is edited: whether the middle of its box comes to the picked place, else the point for which it was modelled.
bool IsPlacedByBox(int part);
bool PlaceByBox(int part, bool isByBox);

}  // namespace model::objects
