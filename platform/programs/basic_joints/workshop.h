#pragma once

// What the components are made of: plates welded to members, and bolts through them. All or nothing.

#include <array>
#include <cmath>
#include <optional>
#include <string>
#include <vector>

#include "component_client/commands.h"

struct Order_s {  // one run of a component
    component::qz_joint_t joint;
    component::qz_joint_parameters_t parameters;
    component::qz_screw_parameters_t screws;
    component::qz_weld_parameters_t welds;
    Vector_c point;  // of a detail
};

struct Refused_s {                    // the component can't be made
    const char* reason = "not_made";  // a message of the group "joint"
    std::string value{};              // in place of its "%s"
};

struct Section_s {
    double height = 0, width = 0;
    Vector_c up;        // towards its top
    double growth = 0;  // of the height of a tapered member, for each millimetre inwards

    // The corners of what a plane cuts, from where the axis meets it. `inwards` goes along the member, `across` is up, square to that.
    std::array<Vector_c, 4> CornersOn(const Vector_c& normal, const Vector_c& inwards, const Vector_c& across) const;
    std::array<Vector_c, 4> CornersOn(const Vector_c& normal, const Vector_c& inwards) const { return CornersOn(normal, inwards, up); }
};

struct Plate_s {
    int member = 0;
    Vector_c centre{}, normal{}, up{};  // of its back; the normal points to the member, up lies in the plate
    double thickness = 0, width = 0, height = 0;
    int before = 0;  // how many plates are to be made before it
};

struct Notch_s {  // takes a corner off a member
    int member = 0;
    Vector_c corner{}, outwards{}, aside{};  // of what remains; to the member's end, and away from it
    double length = 0, depth = 0, width = 0;
};

struct Gusset_s {
    Vector_c origin, x, y;          // of its middle plane
    std::vector<Vector_c> corners;  // in that
    double thickness = 0;
    int member = 0;  // to which the workshop welds it; 0: the main part
};

struct BoltKind_s {  // where the order tells no other
    std::string standard;
    double extraLength = 0;
    int structure = 0;
    bool isInConcrete = false;
    int leaning = 0;   // the part that isn't parallel to the others
    double grout = 0;  // between the plate and the concrete
};

struct Rows_s {    // set out from the uppermost one down
    double first;  // above the middle of the plate
    int count;     // where the order gives no number
    double pitch;
};

struct BoltSpan_s {  // between the outermost bolts, where the order gives no distances
    double height, width;
    int rows = 2, columns = 2;         // where it gives no number
    double size = 0;                   // 0: the usual one
    std::optional<Rows_s> fromTop{};   // else all rows lie evenly about the middle
    bool isOwn = false;                // besides those that the order tells of
    double ownPitch = 0;               // between two rows of these; 0: it is one bolt
    bool isOutside = false;            // beside or above and below the member, not between its flanges
    double aside = 0;                  // how far their middle lies from the plate's
    std::optional<double> overBeam{};  // one more row, so far above the middle of the plate
};

struct Mitre_s {
    Vector_c at, inwards;  // into the tube that ends there
};

struct Arc_s {  // along which a member is rolled
    Vector_c centre, axis;
    Vector_c OutAt(const Vector_c&) const;  // from the middle to that place
};

enum Usual_e {                  // values of our own that older connections don't take
    FittingWeldsAndGauges = 1,  // and rounded copes
    AsShopsSetOut = 2,          // in inches rows from the top of the beam, plates of flat bars; holes in which a column can be moved
    ByEdgesAndNuts = 3,         // bolts of seats by the flange's width, nuts by their size; plates as long as the ordered rows need
    ByTheTradesGauges = 4,      // of seats, too
    WeldsWhereOrdered = 5,      // of tubes, too: in the workshop or on site
    WithinWhatHolds = 6,        // bolts keep to the part that carries them and to their pitch; square tubes brace by lugs
    ClearOfAll = 7,             // members end before whatever they would stand in; ordered bolts have their own distances
    BracingOnSite = 8,          // of tubes that lie flat between two girders or trusses
    RoofsByTheTrade = 9,        // one row of bolts in a channel's flange, no plates on free ends; ties between rafters come loose
    LevelFeet = 10,             // base plates lie on the concrete, not square to a leaning column
    FeetOfStruts = 12,          // also under what leans by more than 45 degrees
    SawnAndDrilled = 13,        // purlins: no plates on their ends, bolts through one flange alone; beams at two levels on one web
    InReachOfWrenches = 14,     // shear tabs on a column's web end beyond its flanges
    HeadsBesideRoots = 15,      // small flanges: bolts whose heads and washers lie flat
    AsFarAsBarsReach = 16,      // gussets keep clear of a sloping rafter, not of the whole height that it rises by
    OneGauge = 17,              // of a flange, whether purlins end on it or pass
    EqualAnywhere = 18,         // plates don't depend on the noise of the coordinates where they stand
    PlatesUnderPosts = 19,      // of open sections that stand on a square tube, or carry one
    TaperedPlates = 20,         // between beams that rise over each other
    ByTheTables = 21,           // holes, edges and pitches as codes have them; base plates in whole steps; tubes end in plates
    TightCorners = 22,          // bolts in the legs of small angles and between the webs of channels; tubes that meet on a column
    OffRolledRoots = 23,        // end plates keep to the depth that is clear of the largest fillets that mills roll
    FitForTheSite = 24,         // two small bolts rather than one, around which a beam turns; gussets end before the round root of a flange
    SquareAnywhere = 25,        // posts of square tube get one plate, whichever way the beam runs; base plates lie at the foot
    LevelUnderNuts = 26,        // bevelled washers on sloping flanges; plates end where a floor lies on the beam
    WholeFlanges = 27,          // copes leave none of their thickness; rafters take ordered top bolts; climbing chords reach over end posts
    HoweverDrawn = 28,       // the same steel gets the same joint, whichever end or side was its first; posts of round tube stand on plates
    PlatesOverColumns = 29,  // also where beams get shear tabs; bolts above a beam, where the order has them
    HeadsOnTop = 30,         // of bolts between two beams, whichever hangs from the other
    WebsOnStems = 31,        // of trusses: angles are welded to tees; gussets keep their place whatever is behind the web
    OffGirdersSeams = 32,    // end plates and copes keep clear of the welds between web and flanges of the girder
    OnLeaningSteel = 33,     // bevelled washers on tapered plates, site welds of level tubes; no gusset behind a beam that the brace meets
    WholeRailings = 34,      // welded in the workshop; posts whose bolts have room beside webs and flanges
    ThroughGrout = 35,       // anchors: their length counts from the concrete
    AngleWebs = 36,          // of girders with chords of beams: welded, as tubes are
    SquareToArcs = 37,       // bolts of what lies on a curved girder
    WithinConcrete = 38,     // anchors end before the far side of a slab or wall
    TubesAtHeads = 39,  // of columns: their bolts keep their edge, and stand beside them on a web, too; beams reach over columns of tube
    OnMiddleOfFlange = 40,  // bolts of purlins, also where these stand upright on a roof that slopes a little
    WholeNodes = 41,        // chords reach over the whole width of flat diagonals at their ends
    WeldedTreads = 42,      // flat bars that lie level between two beams get end plates only if their thickness is ordered
    SmallFeet = 43,         // of slender posts: base plates and anchors of their size
    WashersAtRidges = 44,   // lift the nuts, over which the flanges lean
    RootsThatTouch = 45,    // alone cut the flanges of a beam between those of a column
    BelowTheTop = 46,       // of a wall: there the base plates of girders end
    OnChequerPlates = 47,   // posts stand, and are bolted through them to the beam; chords reach over posts and cross tubes alike
    PastTubes = 49,         // steel is welded on site, and so are angles that stand on a toe; one row of bolts in the leg of an angle
    SmallHoles = 50,        // of M8, which keep their edge in small angles; square posts have one plate under steep rafters, too
    InTheirOrder = 51,      // the bolts of several beams, whichever is deeper: so drawings know them again
    BesideHandwork = 52,    // gussets and tubes keep clear of what was joined by hand; angles of a frame are welded; short brackets
    RailsOfStairs = 53,     // and diagonals in a railing: welded to its posts, no braces
    PastOthers = 54,        // gussets keep their place whatever the brace passes farther on
    DeepPosts = 55,         // a lintel reaches over the whole plate on the head of its jamb
    CornersInTheAir = 56,   // of a beam between the flanges of a column stay whole; notches hold all of their rounding
    SkewBehindWeb = 57,     // bolts that a beam shares with one beyond the web keep off its flanges where these lie
    OpenedFloors = 58,      // around posts that are welded to the stringer below a chequer plate
    WholeRods = 59,         // as the catalog has them: anchors still end in the concrete
    OnLeaningLegs = 60,     // beams end alike at the heads of columns that lean
    RoomForRails = 61,      // in the openings of posts through which they pass; copes are rounded in the web alone
    TopsAsTold = 62,        // of end plates that grow with their rows
    WhereTheyStand = 63,    // gussets beside the axis of a column, rows of posts about the web above them, tubes behind a beam, rails askew
    OneByOne = 64,      // gussets of two braces at a post stay small when made anew; posts stand over joints of chequer plates, and at webs
    BesideTheWeb = 65,  // posts have their bolts in line with them; plates of channels end under a floor, too
    OverTheWeb = 66,    // lie plates of posts that stand a little aside; posts stand on a bearing plate, not in it
    ChevronsOfTube = 67,     // are braces with fin plates, too; beams hold the long gussets beside them; posts are welded on steep ramps
    BeamsBeforeBraces = 68,  // of tube, whichever was joined first
    BarsOnThinWalls = 69,    // of tubes have welds that fit these
    UnderTwoBeams = 70,      // that meet on a column its head is bolted to both, and keeps clear of the plate of a third
    PitchOfHoles = 71,       // small bolts stand as far apart as their holes ask for
    OffFlangeEdges = 72,     // the widest gauge only in flanges of 8 inches
    AboveCapPlates = 73,     // splices over a post end with their beams, not a little in its plate
    AsFarAsTheirMitre = 74,  // rails cut the post below them
    OnEitherLeg = 75,        // lie angles, and get the same bolts, whichever leg was drawn upright; short seats hold their bolts
    StaysOnCleats = 76,      // angles that hold the lower flange of a beam sideways
    RoomForNuts = 77,        // on and at channels, in front of skew ones, and for the washers of inches under small posts
    AtRakingBraces = 78,     // gussets reach the flange of a beam, however far they lean sideways
    UnderSkewBeams = 79,     // and over them the plates of posts lie as these do
    ClosedCorners = 80,      // of frames of angles, also where these are drawn by their middle
    ForksOfTube = 81,        // keep the head of their trunk whole for all branches; fin plates at the end of a tube lie on its wall
};

class Workshop_c {
public:
    static constexpr double inch = 25.4;
    static constexpr double nearlyUpright = 0.98;  // cosine
    static constexpr int washerUnderHead = 0b10, washerAndNut = 0b010100;

    Workshop_c(component::Commands_c& system, const Order_s& order)
        : system(system),
          order(order),
          plane(system.CurrentPlane()),
          worksInInches(system.WorksInInches()),
          plateName(system.PlateName()) {}

    void StraightenMain();     // where it is curved or has corners: as it is where the first secondary meets it
    std::optional<Arc_s> arc;  // of the main part, if it is rolled
    void ContinueMain();       // where another beam goes on as the main part, both are one
    int next = 0;              // that one

    // Sizes of our own are such as the workshop has there.
    double Usual(double millimetres, double inches) const { return worksInInches ? inches * 25.4 : millimetres; }
    std::string Told(double length) const;  // as the user reads lengths
    std::string ToldToClear(double length) const { return Told(AtLeast(length - 0.02, Usual(0.1, 1.0 / 16))); }  // who moves by it is clear
    std::string ToldToTouch(double length) const {  // who moves by it doesn't reach in
        const double step = Usual(0.1, 1.0 / 16);
        return Told(std::max(AtMost(length + 0.02, step), step));
    }
    double RoundedUp(double size) const {
        const double step = Usual(1, 1.0 / 16);
        return std::ceil((size - 0.01) / step) * step;
    }
    // Whole steps, the same wherever a size is measured
    static constexpr double mostNoise = 1e-3;
    static double Nearest(double size, double step) {
        return std::copysign(std::floor(std::abs(size) / step + 0.5 + mostNoise) * step, size);
    }
    static double AtMost(double size, double step) { return std::floor(size / step + mostNoise) * step; }
    static double AtLeast(double size, double step) { return std::ceil(size / step - mostNoise) * step; }
    double HoleFor(double bolt);                                      // one in steel
    double EdgeOf(double bolt) { return 1.2 * HoleFor(bolt); }        // how near it gets to one
    double LeastEdgeOf(double bolt) { return 0.75 * HoleFor(bolt); }  // nearer ones are refused
    double LeastPitch(double bolt);                                   // between the middles of two, in steps of the workshop
    double EdgeOfTab(double bolt);                                    // of a plate beside a web, in these steps, too
    std::optional<double> Given(const char* field) { return system.Attribute(order.joint.Get(component::qz_joint_t::id), field); }
    double Ordered(const char* field) { return Given(field).value_or(0); }
    bool HasNewValues(Usual_e = FittingWeldsAndGauges);
    bool SetsOutFromTop() { return worksInInches && HasNewValues(AsShopsSetOut); }
    void SetOutFromTop(BoltSpan_s&, double top, double depth);  // of a beam, above the middle of the plate; where the shop or the user does
    void SetOutEvenly(BoltSpan_s&, double depth);               // the same rows about the middle, of a beam that slopes
    void KeepAbove(BoltSpan_s&, double lowest);                 // closer rows, where the user has ordered where they begin
    bool HasOrderedRows();                                      // by their distances or their number
    bool HasOrderedFirst(const BoltSpan_s&);                    // row, of those beside the beam's web
    Section_s SectionOf(int member);                            // of a tapered one at its start
    Section_s SectionAt(int member, const Vector_c& end, const Vector_c& inwards);
    Section_s Towards(const Vector_c& way, int member, Section_s);           // of a tube: its height is what looks that way
    Plate_s AsOrdered(Plate_s);                                              // with the sizes that the user gave
    double FitAcross(BoltSpan_s&, double width);                             // chooses bolts for a plate; answers the width that they need
    double FlangeGauge(double width);                                        // between bolts on both sides of a web
    std::vector<double> BoltRows(const BoltSpan_s&);                         // their places along the height, ascending
    double WidthOfColumns(const BoltSpan_s&);                                // between the outermost ones
    double GaugeBeyondMiddle(double leg);                                    // of the leg of an angle, away from the other one
    double BesideRolledRoot(int member);                                     // how far it may reach beyond that of the solid
    double DiameterOf(int member);                                           // 0: it isn't round
    bool IsEnclosed(int member, const Vector_c& at, const Vector_c& aside);  // by its walls: nobody gets at a nut there
    bool IsTube(int member);
    bool IsClosed(int member, const Vector_c& side);  // its section, as wide as that vector
    // Where a line meets the walls of a member, also where bolts by which it is joined to others have taken one away just there
    std::vector<Vector_c> WallsOf(int member, const Vector_c& along, const Vector_c& at, const Vector_c& way);

    // These throw Refused_s.
    int MakePlate(const Plate_s&, const char* name);                                               // fits the member to it and welds them
    int LayPlate(const Plate_s&, const char* name);                                                // welds it to the member as that is
    bool MakeBolts(const Plate_s&, BoltSpan_s, const std::vector<int>& parts, const BoltKind_s&);  // false: the user wants none
    int MakeGusset(const Gusset_s&, const char* name);
    void WeldToMain(int part) { Weld(order.joint.Get(component::qz_joint_t::main), part, {}, false); }
    void WeldAround(int tube, bool inShop, int to = 0);  // the main part, or another one; where the order doesn't tell where
    void WeldOnSite(int tube) { Weld(order.joint.Get(component::qz_joint_t::main), tube, false, true); }
    void WeldOnSiteTo(int other, int part) { Weld(other, part, false, false); }
    double SmallestBolt() { return Usual(10, HasNewValues(RoofsByTheTrade) ? 0.5 : 0.375); }  // that shops have for steel
    bool IsSmallFlange(double width) { return !worksInInches && width < 60 && HasNewValues(HeadsBesideRoots); }  // each millimetre counts
    double SmallestInFlange() { return HasNewValues(HeadsBesideRoots) ? Usual(8, 0.5) : SmallestBolt(); }
    static double HeadOf(double bolt) { return 0.866 * bolt; }  // its radius over the corners
    static double WasherOf(double bolt) { return 0.85 * bolt + 1.7; }
    // Of a head or washer; for sections with a round root beside a web in their middle. Solids round it too coarsely for small ones.
    std::optional<bool> IsBesideRoot(int part, const Vector_c& atWeb, const Vector_c& fromWeb, double radius);
    double BoltSize(double usual) { return BoltSizes({usual}).front(); }  // as ordered, else that
    std::vector<double> BoltSizes(std::vector<double> usual);
    void EndAt(int member, const Vector_c& at, const Vector_c& inwards);  // cut square there
    void TakeBackLast();
    int LastMade() const { return made.back(); }
    int HandOverLast();                                                   // the caller deletes it, whatever else is taken back
    void CutAt(int member, const Vector_c& at, const Vector_c& inwards);  // but not extended to it
    double CopeRadius();
    void CutOut(const Notch_s&);
    void CutOut(const Notch_s&, double radius);
    // To its surface, and so far beyond its ends; where it is mitred only to there
    void CutByRound(int member, int tube, double diameter, double beyond = 0, const std::optional<Mitre_s>& = {});
    void CutRoundHole(int member, int tube, double diameter, double beyond = 0, const std::optional<Mitre_s>& = {});
    void CutOpening(int floor, int post);  // with room for its weld
    std::string UsualAnchors() const { return worksInInches ? "F1554-36" : "Anchor-8.8"; }
    BoltKind_s UsualBolts() { return {system.DefaultBoltStandard(), 0, washerAndNut}; }

    double columnLacks = 0;  // above its head, for bolts that would have missed it

    void LeavePlane() { system.GoToPlane(plane); }  // to that of the call
    Vector_c Upwards() const;                       // in that: it may be any work plane
    void TakeBack();                                // all that was made

    component::Commands_c& system;
    const Order_s& order;

private:
    std::optional<Rows_s> RowsOfTheTrade(double depth);  // the first one below the top of a beam; none: it is too low for them
    Section_s DrawnSectionOf(int member);
    Section_s AsItLies(int member, Section_s, const Vector_c& inwards = {});    // with its top above, however it was turned about its axis
    void Weld(int main, int part, std::optional<bool> inShop, bool allAround);  // else as ordered
    bool Reaches(int part, const Plate_s&, const Vector_c& at, double size);    // a bolt, from the back of the plate
    void NoteHead(int column, const Vector_c& bolt, double size);
    std::optional<double> BeforeNextWalls(const std::vector<int>& parts, const Plate_s&, const Vector_c& at, double size);
    double UsualWeld(int member, int tube = 0);
    double SizeIn(const std::string& standard, double wanted);
    double SlopeBehind(int part, const Plate_s&, const Vector_c& at, bool isUnderHead);  // of the flange on which a head or nut lies
    BoltKind_s OnSlopes(BoltKind_s, const std::vector<int>& parts, const Plate_s&, const std::array<Vector_c, 2>& outermost, double size);
    double UsualClearance(const BoltKind_s&, double size);
    component::ucmd_part_record_t PlateRecord(const Plate_s&, const char* name);
    std::array<Vector_c, 3> EnterEnd(int member, const Vector_c& at, const Vector_c& inwards);  // answers the plane that ends it
    int Made(int id);
    double OwnThickness(int plate, double usual);  // that the user has given to this one by hand
    std::vector<double> PlacesOf(int count, component::Double_t distances, double span, int usualCount, double size);
    std::string ProfileOf(const Plate_s&) const;
    void EnterPlane(const Plate_s&);  // x up, z to the member

    component::Commands_c::Plane_t plane;  // of the call
    const bool worksInInches;
    const std::string plateName;
    std::optional<double> usualValues;
    std::vector<int> made;
    int plates = 0;  // among them
    std::optional<std::string> ownThicknesses;
};

void MakeEndPlates(Workshop_c&);
void MakeEndPlateBehindTab(Workshop_c&, int member);  // of a tube; a beam beyond the web has the tab
// Where two edge beams are drawn to one corner, the one that carries the other runs on as far as the plate is wide. False: it doesn't end
// there, or something stands behind its end.
bool RunOnAtCorner(Workshop_c&);
void WeldPosts(Workshop_c&);     // of tube, in the workshop
void MakeWhatFits(Workshop_c&);  // a seat for beams that lie on the main part, bolts for rails, a gusset for braces, else end plates
void MakeSplice(Workshop_c&);
bool MakeSeats(Workshop_c&);  // where all secondaries lie on the main part or hang under it; else false
bool MakeRails(Workshop_c&);  // where they run along its flange; else false
// How far a beam that runs along its flange is away from that; less than 0: it reaches into it. None: it runs otherwise, or farther away.
std::optional<double> GapOfRail(Workshop_c&, int beam, double farthest);
void ExplainByHeight(Workshop_c&, const Refused_s&);  // why nothing could be made: refuses what nearly lies on the main part
bool WeldInHole(Workshop_c&);                         // a tube that passes through another one; else false
void MakeTubeJoints(Workshop_c&);                     // fin plates that are welded to a tube; what can't be bolted to one is welded itself
// Which leaves the workshop as a whole: of a member and the main part, two slender tubes, one is a low post.
bool IsOfRailing(Workshop_c&, int member);
double LackingOfHead(Workshop_c&);  // how much too low a column ends for what meets its head; negative: too high for what lies on it
bool RiseFromHead(Workshop_c&);     // rafters of tube that end at the head of a column of tube: no braces, however steep
// False: these are other members, or have a plate on order for which there is room.
bool WeldTreads(Workshop_c&, bool hasNoRoomForPlate = false);
bool WeldClips(Workshop_c&);                            // short flat bars on edge, where bolts find no room
bool WeldAngles(Workshop_c&);                           // of a frame round an opening; likewise
bool WeldOnStem(Workshop_c&, bool mayBeAlone = false);  // webs of a truss that lie flat on the stem of a tee; else false
bool WeldAtLegs(Workshop_c&);                           // webs of a light truss beside the legs of its chord; likewise
void ExplainByStem(Workshop_c&);                        // refuses angles that stand across it
bool IsAngle(Workshop_c&, int part);
void MakeBraceGussets(Workshop_c&);
bool MakeStays(Workshop_c&);  // on gussets that stand across the beam, whose lower flange they hold; else false
bool AreBraces(Workshop_c&, bool maybeSquareTubes = false);  // slender bars that lean against the main part
void MakeBasePlate(Workshop_c&);
