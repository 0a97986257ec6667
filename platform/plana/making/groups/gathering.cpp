// What one chain of a group tells: its points, and the lines in which they stand.

#include "plana/making/groups/group_chains.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <string>
#include <vector>

#include "corpa/model/model.h"
#include "plana/making/detail_chains.h"
#include "plana/making/groups/places.h"
#include "plana/making/making.h"
#include "plana/making/wall_chains.h"
#include "plana/state.h"

namespace drawings {

namespace {

// In the places; chains of earlier releases have none. Leaning columns count as stairs do.
constexpr char withOpenings = 'f', withFaces = 's', withEnds = 'e', ofStairs = 't', withLevels = 'l', ofFormwork = 'w', ofSlopes = 'r',
               withOwnLines = 'o', ofDetail = 'd', ofBentWalls = 'b', withCorners = 'c', withSteps = 'p', onlyShown = 'v', byOwnGrid = 'g',
               withHeads = 'h', withPads = 'u', withCentres = 'm', byStoreys = 'q', ofFacingLegs = 'n', ofUndersides = 'k', ofCutLegs = 'a',
               ofJoints = 'j', ofPrecastWalls = 'y', ofClimbingRows = 'i', ofWallsOnGrid = 'z',  // and the tops of walls in the open
    ofCutArcs = 'x';

template <class Things_t>
void add(const Things_t& things, std::vector<Feature_s>& to) {
    std::ranges::copy(things, std::back_inserter(to));
}

}  // namespace

// Lines of walls don't count, so a chain whose only inner lines are those of walls notes no grid
// in PlacesOf.
bool GroupChains_c::Chain_s::HasInnerLines() const {
    return std::ranges::any_of(lines, [](const ChainLine_s& line) { return line.inside && !line.isOfWall; });
}

// A view with nothing noted yet counts as a detail if the model says so. One that was noted
// without the letter stays with the chains of groups.
bool GroupChains_c::isOfDetail(const drView_s& view, const std::string& noted) {
    return isDetailOfModel(view) && (noted.empty() || noted.find(ofDetail) != std::string::npos);
}

// Has to come before the points are gathered, which start from `chain.parts`. A chain that was
// noted without the letter keeps these parts.
void GroupChains_c::LeaveOutTurnedGrids(Chain_s& chain) const {
    if (chain.Tells(byOwnGrid)) std::erase_if(chain.parts, [this](int part) { return turned.Hold(part); });
}

// Each set of points gets a line of its own, while `chain.points` collects them all for PlacesOf.
// The grid must be in the chain by now, as it matters whether there is one.
void GroupChains_c::GatherDetail(Chain_s& chain) const {
    for (const std::vector<Feature_s>& points : detailChains(view, chain.axis, chain.up, !chain.grid.empty())) {
        if (!points.empty()) chain.lines.push_back({.points = points});
        add(points, chain.points);
    }
}

void GroupChains_c::GatherGroup(Chain_s& chain) const {
    const bool hasOwnLines = chain.Tells(withOwnLines) && isFromAbove(view);
    // The points come first: the lines are made from them.
    GatherPoints(chain, hasOwnLines);
    GatherLines(chain, hasOwnLines);
}

void GroupChains_c::GatherPoints(Chain_s& chain, bool hasOwnLines) const {
    const Axis_t axis = chain.axis;
    const Vector_c& up = chain.up;
    const std::vector<int>& parts = chain.parts;
    // A new chain tells every sort. One that was there tells just the sorts whose letters it
    // noted: after "0,6000,fs" it gathers openings and faces, but no stairs or levels. So an old
    // chain doesn't grow by sorts that it never told.
    const WantedPlaces_s wanted{.partialParts = d.object_dimensioning.DimPartialParts != 0,
                                .faces = chain.Tells(withFaces),
                                .told = chain.wasThere ? chain.last : "",
                                .freeEnds = chain.Tells(withEnds),
                                .stairs = chain.Tells(ofStairs),
                                .levels = chain.Tells(withLevels),
                                .formwork = chain.Tells(ofFormwork),
                                .slopes = chain.Tells(ofSlopes),
                                .bentWalls = chain.Tells(ofBentWalls),
                                .heads = chain.Tells(withHeads),
                                .centres = chain.Tells(withCentres),
                                .undersides = chain.Tells(ofUndersides),
                                .cutLegs = chain.Tells(ofCutLegs),
                                .precastWalls = chain.Tells(ofPrecastWalls),
                                .freeTops = chain.Tells(ofWallsOnGrid),
                                .climbingRows = chain.Tells(ofClimbingRows),
                                .cutArcs = chain.Tells(ofCutArcs)};
    std::vector<Feature_s>& points = chain.points;
    points = placesOf(view, parts, axis, up, wanted);
    if (wanted.stairs) add(feetOfLeaning(view, onAnchors, parts, axis), points);
    // Comes after the leaning feet, so that it can replace points of a column from either source.
    setOnBearings(points, view, onAnchors, parts, axis);
    if (wanted.levels && axis == Y) add(feetOfColumns(view, parts, up), points);
    if (chain.Tells(withOpenings)) add(edgesOfSlabs(view, parts, axis, up, !hasOwnLines, chain.Tells(ofFacingLegs)), points);
    if (chain.Tells(withCorners)) {
        std::vector<Feature_s> all = cornersOfFormwork(view, parts, axis, up, chain.Tells(withPads));
        add(points, all);
        // The corners are tried together with the grid. If that is too crowded, `all` is dropped
        // and the points gathered so far stay as they are.
        std::vector<Feature_s> withGrid = all;
        add(chain.grid, withGrid);
        if (!isCrowded(withGrid, view, axis)) points = all;
    }
    // Stands last to reach everything gathered above. What GatherLines adds later doesn't pass
    // through here.
    if (chain.Tells(onlyShown)) leaveOutUnseen(points, view);
}

void GroupChains_c::GatherLines(Chain_s& chain, bool hasOwnLines) const {
    const Axis_t axis = chain.axis;
    const Vector_c& up = chain.up;
    const std::vector<int>& parts = chain.parts;
    const drObjectDimensioning_s& settings = d.object_dimensioning;
    // True once the row is past those allowed outside of the view: with 2 rows, row 2 is not full
    // yet and row 3 is.
    const bool isFull = row > rows;
    // Taken before the other lines are made from `chain.points`; the flights get lines of their
    // own at the end.
    const std::vector<ChainLine_s> flights = chain.Tells(withSteps) ? takeSteps(chain.points, axis) : std::vector<ChainLine_s>();
    std::vector<WallChain_s> walls = hasOwnLines ? wallChains(view, parts, axis, up) : std::vector<WallChain_s>();
    // Looks at the first point of each wall, so a wall chain must never be empty here.
    if (!chain.Tells(ofBentWalls))
        std::erase_if(walls, [](const WallChain_s& w) { return state().modelLibrary->IsPolybeam(w.points.front().object); });
    // Changes the points of the walls themselves, so it must run before they go into lines and
    // into `chain.points`.
    if (chain.Tells(ofWallsOnGrid))
        for (WallChain_s& wall : walls) setOutFromGrid(wall.points, chain.grid, axis);
    chain.lines =
        hasOwnLines ? ownLinesOf(chain.points, walls, view, settings, up, isFull) : linesOf(chain.points, view, settings, up, isFull);
    // Only rearranges the lines made so far. Those of drop panels, joints and flights are added
    // afterwards and stay as they are.
    if (view.view_type == GR_V_MODEL && isFromSide(view) && chain.Tells(byStoreys))
        chain.lines = axis == X ? withStoreysApart(chain.lines, view) : withHeightsApart(chain.lines, view);
    std::vector<Feature_s> formwork = chain.Tells(ofUndersides) ? edgesOfDropPanels(view, parts, axis, up) : std::vector<Feature_s>();
    if (chain.Tells(ofJoints)) add(placesOfJoints(view, parts, axis, up), formwork);
    // These lines are made from `formwork` alone, before it joins `chain.points`, so its points
    // don't mix with the others in one line.
    std::ranges::copy(linesOf(formwork, view, settings, up, isFull), std::back_inserter(chain.lines));
    add(formwork, chain.points);
    // The lines are settled by now. These points are added so that PlacesOf notes what the walls
    // tell, too.
    for (const WallChain_s& wall : walls) add(wall.points, chain.points);
    for (const ChainLine_s& flight : flights) {
        chain.lines.push_back(flight);
        add(flight.points, chain.points);
    }
}

// Writes what Tells reads back from `last` on a later run. Points at 0 and 5999.6, with a grid
// line at 0 and an inner line, give "0,6000,0;" and then the letters.
std::string GroupChains_c::PlacesOf(const Chain_s& chain) const {
    const auto textOf = [&chain](const Feature_s& f) { return std::to_string(std::lround(f.point.*chain.axis)); };
    std::string places;
    for (const Feature_s& f : inOrder(chain.points, chain.axis)) places += textOf(f) + ',';
    if (chain.HasInnerLines())  // their points on the grid don't follow it
        for (const Feature_s& f : chain.grid) places += textOf(f) + ';';
    // Keeps something in front of the letters where a chain has no places.
    if (places.empty()) places = "-";
    // The order is fixed, so the same chain gives the same text each time. Tells searches the
    // whole text for a letter, so a sort must not be a digit or one of the signs used above, and
    // no two may share a letter. A sort that is missing from this list would be lost for the chain
    // on the next run.
    for (const char sort :
         {withOpenings, withFaces, withEnds,  ofStairs,       withLevels,     ofFormwork,    ofSlopes,    withOwnLines, ofBentWalls,
          withCorners,  withSteps, onlyShown, byOwnGrid,      withHeads,      withPads,      withCentres, byStoreys,    ofFacingLegs,
          ofUndersides, ofCutLegs, ofJoints,  ofPrecastWalls, ofClimbingRows, ofWallsOnGrid, ofCutArcs})
        if (chain.Tells(sort)) places += sort;
    // Noted for the whole view rather than by Tells; isOfDetail looks for it.
    if (isDetail) places += ofDetail;
    return places;
}

}  // namespace drawings
