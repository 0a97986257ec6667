#pragma once

// How a drawing is made: views of an object, what they show, dimensions, marks, places on the sheet. For the library's own sources.

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "plana/making/features.h"
#include "plana/making/room.h"
#include "plana/records.h"
#include "plana/resources.h"

struct applView_t;

namespace drawings {

class DrawingDb_c;
class PlanRoom_c;
class ViewMap_c;
struct Taken_s {  // what marks keep clear of while they look for their places
    std::vector<Rect_s> texts;
    std::shared_ptr<PlanRoom_c> plan;  // made when the first one looks
    struct Drawn_s {
        std::shared_ptr<const model::store::Record_s> record;
        std::vector<Segment_s> lines;
    };
    std::map<int, Drawn_s> drawn = {};  // dimensions, marks and the like, by id: to draw them for each mark again takes long
};

// ---- create.cpp
int addModelView(const applView_t&, drView_s pattern);  // its area, unless the pattern has one
void finishView(int viewId, const drDrawing_s&);        // grids, dimensions, marks
void forgetContent(int viewId);                         // its dimensions and marks

// ---- views.cpp and views/
// Objects that a drawing of this kind shows: the part, or the members of the assembly with their bolts, welds and bars. The main one first.
std::vector<int> objectsOf(int kind, int object);
drCoordinateSystem_s mainSystem(int object, const drViews_s&);  // as its main part lies
drCoordinateSystem_s squareToJoints(int object, const drCoordinateSystem_s&,
                                    const drViews_s&);           // of a round member: turned as little as that takes
drCoordinateSystem_s frontSystem(int object, const drViews_s&);  // of the front view that it has, else the one in which most of it is seen
drCoordinateSystem_s systemOfView(const drCoordinateSystem_s& front, int viewType);  // GrViewType_e
bool isSeenFromAbove(int object, const drCoordinateSystem_s&);                       // a slab: views from its sides have the top up
drPart_s partIn(const drView_s&, int object, bool neighbour = false);                // with the settings of its view
void takeSettings(drView_s&, const drDrawing_s&);                                    // where the view has none of its own
void takeScope(drView_s&, const drViews_s&);  // scale, shortening, levels and so on, which each view has for itself
void takeSettings(drPart_s&, const drView_s&);
// Into the current drawing. Answer the new views.
std::vector<int> makeObjectViews(const drDrawing_s&, int object, const std::vector<int>& objects);
void nameEndViews(const drDrawing_s&);                 // of its object, where both ends differ: the reader has to tell them apart
std::vector<int> addMissingViews(const drDrawing_s&);  // for holes, cuts and plates that the drawing cannot show yet
std::string neededViews(int object);                   // where a drawing notes for what it has had views of the object
int makeObjectView(const drDrawing_s&, int object, const std::vector<int>& objects, int viewType, const grclaDrawingViewCreationRow_ci&,
                   const std::function<void(drView_s&)>& change = {});
bool cutsOut(const drView_s&);      // shows what lies in its box, whatever else its object has
bool endsInParts(const drView_s&);  // which go on beyond its border: they are drawn open there
bool isEndView(const drView_s&);
std::vector<int> shownIn(const drView_s&, int drawingKind);  // what it shows after a change of the model
std::vector<int> objectsInArea(const drCoordinateSystem_s&, const drBox_s&, const std::string& filter);
std::vector<int> objectsNear(const drCoordinateSystem_s&, const drBox_s&, const std::string& filter);  // quicker, and maybe some more
std::vector<int> neighboursOf(const drView_s&, const std::vector<int>& objects);                       // as its settings want them
// With its parts and neighbours; answers its identifier.
int addView(drView_s&, const std::vector<int>& objects);
std::vector<int> withNeighbours(const drView_s&, std::vector<int> objects);
void shorten(drView_s&, const std::vector<int>& objects);  // leaves out lengths in which nothing happens
void fitBox(drView_s&, const std::vector<int>& objects);
void limitBox(drView_s&, const std::vector<int>& objects);  // to what is there
// A plan or section of the model is as large as what lies in its `restriction`, until the user gives it a size.
bool followsArea(const drView_s&);

// ---- own_settings.cpp
enum OwnSettings_e {
    OWN_PART = 3,
    OWN_NEIGHBOUR = 4,
    OWN_REBAR = 5,
    OWN_PART_MARK = 6,
    OWN_NEIGHBOUR_MARK = 7,
    OWN_REBAR_MARK = 8,
    OWN_JOINT_MARK = 9,
    OWN_BOLT_MARK = 10,
    OWN_DIMENSIONING = 11,
    OWN_BOLT = 12,
    OWN_WELD_MARK = 13,
    OWN_NEIGHBOUR_REBAR = 14,
    OWN_NEIGHBOUR_REBAR_MARK = 15,
    OWN_WELD = 16,
    OWN_SURFACING_MARK = 17,
    OWN_SURFACING = 18,
};
// The view as it would be if everything of this type looked as the rows of the drawing and of the view say for the model object; later rows
// win. The view itself when they say nothing, else `own`.
const drView_s& viewFor(OwnSettings_e, int object, const drView_s&, drView_s& own);
void takeOwnDimensioning(drDrawing_s&, int object, const drView_s&);

// ---- cuts.cpp
// Views out of others: a section along a mark's line, an area of a detail mark. The mark must stand in its view; not yet inserted.
bool makeSection(drView_s&, drSectionMark_s&);
// From where to where, in the depth of the view where it is marked, a section shows what lies between these distances from its line.
std::array<double, 2> heightOfSection(const drView_s&, const drSectionMark_s&, double from, double to);
bool makeDetail(drView_s&, drDetailMark_s&);

// ---- update.cpp
void followModel();               // the current drawing: what it shows, its dimensions and marks
void followSettings(int viewId);  // the same for one view, whose filters or neighbours are others now
class KeptSigns_c {               // dimensions get no clouds where the model hasn't changed, only what the user wants to see of it
public:
    explicit KeptSigns_c(int world);
    ~KeptSigns_c();
    KeptSigns_c(const KeptSigns_c&) = delete;
    KeptSigns_c& operator=(const KeptSigns_c&) = delete;

private:
    const int world;
    const std::vector<Vector_c> known;
};
bool wantsOtherNeighbours(const drParts_s& before, const drParts_s& now);
// A chain that has lost points, or whose points have passed each other, goes on with those that are left. Lost: object and word. False: it
// isn't a straight one, and stays as it is.
bool mendChain(int set, const std::set<std::pair<int, int>>& lost);
// Signs of changes stand at the points whose moves have changed the figure, and go along with them. Those of earlier updates that lie
// beside all points leave.
void signMoves(drDimension_s&, const drDimension_s& before);

// ---- modify.cpp
// A view has been stored with other settings: its objects and marks take them, where they have none of their own. Marks that it wants now
// are made, and those that it wants no more go.
void passOn(const drView_s& before, const drView_s& now);
void takeLookAgain(const drView_s&);  // its objects and marks: the settings for single objects are others now

// ---- arrange.cpp
// All that may move, or one; `resize`: the size of the sheet and the scale, too.
void arrangeViews(const drDrawing_s&, bool resize, int only = 0);
// The same, and `views` hold no work by hand yet: what was placed at one scale is placed anew at another.
void arrangeNewViews(const drDrawing_s&, const std::vector<int>& views);
bool viewsHaveRoom(int only = 0);                                // all, or this one, stand on the sheet and on no other one
Rect_s reachOf(const drView_s&, const std::vector<int>& types);  // around the view and its objects of these types
Rect_s annotatedBox(const drView_s&);                            // around the view and all its dimensions and marks
// A view has been stored with another scale: dimension lines, texts and marks keep their size and their distance on paper. `marks`: those
// that look for new places.
void followScale(const drView_s& before, const drView_s& now, const std::set<int>& marks);

// ---- part_dimensions.cpp
enum Dimensioning_e {
    DIMENSION_ALL,
    DIMENSION_NEW,           // of what has changed since the last time
    DIMENSION_BEFORE_MARKS,  // all, as if the view had no marks yet: these look for their places afterwards
};
void dimensionView(int viewId, const drDrawing_s&, Dimensioning_e = DIMENSION_ALL);
// Holes and corners of cuts that the views measure, by object and direction
using Measured_t = std::map<std::pair<int, int>, std::set<int>>;
Measured_t whatIsMeasured(const drDrawing_s&);  // by chains that were wanted when the current drawing was last dimensioned
struct Along_s {
    int object = 0;
    std::array<int, 3> line{};  // in the model: its axes in thousandths; 0 0 0 for angles and radii
    bool isWhole = false;       // from end to end
    auto operator<=>(const Along_s&) const = default;
};
using Along_t = std::set<Along_s>;  // what the dimensions of the current drawing measure
Along_t whatIsTold();
// What the views of a clone don't tell of these objects is left out on purpose: `onlyNew` won't add it. But where the clone has more to
// measure than its pattern, that wasn't left out, nor was what it has `lost`. `byPattern` null: the pattern lies in another model.
void takeAsDimensioned(const drDrawing_s&, const std::set<int>& objects, const Measured_t& here, const Measured_t* byPattern,
                       const Along_t& lost);

// ---- levels.cpp
// How high the ends of the main part lie, where the settings want it and all pieces lie at the same height.
void tellLevels(int viewId, const drPartDimensioning_s&, bool onlyNew);  // as dimensionView
void followLevels(const drView_s&);                                      // and of level marks that the user has made

// ---- plan_dimensions.cpp, groups/ and bases/
// Plans: the parts of each group that the settings name, in chains between the view and the dimensions of its grid.
void dimensionGroups(int viewId, const drDrawing_s&);
int groupChains(const drDrawing_s&);                                         // on one side of the view
bool hasGroupChains(const drDrawing_s&, bool atLevelLines, bool atFarEnds);  // of the grid: on the right or above
// Plans of anchor bolts: only columns and what holds them down; for each sort of base a view that is large enough to set it out by.
std::vector<int> ofAnchorPlan(const std::vector<int>& objects);
std::vector<int> concreteUnderBases(const std::vector<int>& anchors);  // into which they reach
int lowestPlateOn(const std::vector<int>& anchors, int column);        // 0: they don't hold this column
std::map<int, Feature_s> columnsOnAnchors(const drView_s&);            // with the place where their axis meets the anchors
std::vector<int> addBaseViews(int planId, const drDrawing_s&);         // or mends those that it has; answers the new and changed ones
bool isFromAbove(const drView_s&);                                     // views/kinds.cpp
void dimensionBase(int viewId, const drDrawing_s&);

// ---- dimensions.cpp
constexpr int GRID_SHOWN = 64;  // in the places of grids and of their lines
void addGrids(int viewId, const drDrawing_s&);
void passOnToGrids(const drView_s& before, const drView_s& now);
void followGrids(int viewId, const drDrawing_s&);  // with their dimensions
struct GridMoves_s {
    std::set<int> sets;                   // that tell other things, too: they are left to mendChain
    std::map<int, drDimension_s> before;  // all whose points have moved, as they were: they have no signs of it yet
};
GridMoves_s moveGrids(int viewId, const drDrawing_s&);
std::string gridLinesText(const drCoordinateSystem_s&, const drBox_s&);  // differs when the lines in that area do
void giveSetPoints(int set, const std::vector<Feature_s>&);              // in order; what ends at a point that stays keeps its texts
void orderSet(int set);                                                  // when its dimensions count from one point now, or no longer
void nameGridLines(int set);                                             // under the dimensions between them
void tie(drDimension_s&);                                          // its points to what lies under them; last the centre, if it has one
bool isBetweenGridLines(const drDimension_s&);                     // an angle that tells how two of them cross
bool isCentreTied(const drDimension_s&);                           // that of an angle, a radius or an arc
bool isLegAimed(const drDimension_s&, size_t point);               // of an angle: it is no corner, but runs to the one that it is tied to
void tieMoved(drDimension_s&);                                     // the same; edges and grid lines that it measures are no such places
void placeLine(const drDimensionSet_s&);                           // after its points have moved
bool placeLinesFreely(const std::vector<int>& sets);               // those that may move, as the properties of each want it
void keepLinesClear(const drView_s& before, const drView_s& now);  // of the parts, when the scale has changed
int straightSet(int view, std::vector<Vector_c> points, const Vector_c& direction, double distance, const drDimension_s& pattern);
int keepSet(int set);  // made by hand: it stays when the program dimensions the view anew. Answers the set
bool isSetKept(int set);
void keepAsWhole(int set);  // it tells the size of the whole assembly, and looks as the drawing has it for these
// How far out a point, or the farthest corner of a box, lies on paper
double reachOnPaper(const ViewMap_c&, const Vector_c& p, const Vector_c& up);
double reachOnPaper(const ViewMap_c&, const geometry::Extrema_c&, const Vector_c& up);
bool coversAny(int set, const std::vector<Rect_s>& taken);  // by its texts
int tiedSet(int view, const std::vector<Feature_s>&, const Vector_c& direction, double distance, const drDimension_s& pattern);
drDimension_s patternOf(const drDimensionSettings_s&, int mainType = 1);
// Where it has none of its own; what has not changed since `was` stays as the user has it.
void takeLook(drDimension_s&, const drDrawing_s&, const drDimensionSettings_s& was);
int typeInX(const drDrawing_s&);  // of straight dimensions from left to right; 0: as all

// ---- marks.cpp and marks/
void passOnToMarks(const drView_s& before, const drView_s& now);
void takeAsMarked(int viewId, const std::set<int>& objects);
void markView(int viewId, bool onlyNew = false, bool isAsked = false);  // `isAsked`: its parts even where the settings make no marks
// Tied to a part of the drawing, at the nearest free place. 0: it has nothing to say.
int addMark(const drView_s&, int partId, const drMarkSet_s&, int kind, Taken_s&,
            int bolts = 0);                                        // `bolts`: the mark of their holes in it
std::optional<Vector_c> markedPoint(int object, const drView_s&);  // where its leader line ends
int markKindOf(int modelKind);                                     // drMark_s::kind; -1: it gets no marks
Vector_c beside(const drView_s&, const Vector_c&);                 // where a mark begins to look for its place
void addLeader(int owner, const Vector_c& from, const Vector_c& to);
std::string markText(const drMark_s&);
drMarkSet_s markSetFor(const drView_s&, const drPart_s&);
class Protection_c {  // what the current drawing's settings keep free
public:
    Protection_c();
    bool Holds(drProtected_e what, drCover_e from) const { return all || switches[static_cast<size_t>(what * 4 + from)] != 0; }
    bool HoldsTexts(int objectType, drCover_e from) const;  // of marks, dimensions …
    bool KeepsDimensionsOffParts() const;                   // only when asked for

private:
    std::array<int32_t, 44> switches{};
    bool all = true;
};
// By the texts of marks, dimensions and so on, on paper of the view
std::vector<Rect_s> takenIn(int view, int except = 0, drCover_e from = DR_COVER_TEXT, bool withMarks = true, bool withDimensions = true);
std::vector<Rect_s> textsOf(int id);  // texts and symbols of one object
bool placeFreely(int id, Taken_s&);   // moves a mark or text to the nearest free place; false: it stays
void placeMarksAnew(const drView_s&, const drView_s& before, const std::set<int>& own);  // at its new scale; others keep their distance
// Marks in the view of an object that stand where they were put by themselves; the others are the user's work.
std::set<int> ownPlaces(int viewId);
std::set<int> marksIn(int viewId);         // all
std::set<int> freeMarks(const drView_s&);  // that nobody has moved
void noteOwnPlaces(int viewId, const std::set<int>& marks);

// ---- welds.cpp
void takeLook(drWeldMark_s&, const drWeldMarks_s&);
std::vector<Vector_c> weldPath(int weld, const drCoordinateSystem_s&);  // of the model; empty: it has none
void takeWeld(drWeldMark_s&);                                           // what the weld of the model says; of one drawn by hand nothing
int addWeldMark(const drView_s&, int weld, Taken_s&, const std::vector<int>& others = {});  // `others`: for which it stands, too
void markWelds(int viewId, bool onlyNew);                                                   // those that the settings of the view want

// ---- creation.cpp, above this folder
void countForAutosave();  // another drawing was made or brought up to date

// ---- trees/texts.cpp
Rect_s shapeOf(const drWeldMark_s&);  // what it covers around its position, without the leader line

}  // namespace drawings
