/*
 * Finds cuts that are open to one side only and writes texts on them: how deep recesses in
 * concrete and pockets in steel are, and which walls of a tube a window goes through. Both kinds
 * of notes are gathered for a view and matched with the texts of former runs by the number of
 * their cut, using pairs kept in the drawing's store. Texts are then added, corrected or deleted,
 * and the pairs written anew. A new text is put into the store first, since its size is needed to
 * look for room in or beside its cut.
 */
#include "plana/making/recesses.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <iterator>
#include <map>
#include <optional>
#include <sstream>
#include <string>

#include "corpa/members/axes.h"
#include "corpa/model/model.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "plana/callbacks.h"
#include "plana/making/family.h"
#include "plana/making/making.h"
#include "plana/making/notes.h"
#include "plana/making/plan_room.h"
#include "plana/making/shapes.h"
#include "plana/making/unfolded.h"
#include "plana/mark_words.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

// In whole units along the view's z, so that 149.6 and 150.3 both count as 150 when depths are
// compared.
long Recess_s::Depth() const { return std::lround(box.max.z - box.min.z); }

std::vector<Recess_s> recessesIn(const drView_s& view) {
    constexpr int contourPlate = 2;
    const auto* const part = model().Get<db_part_s>(mainPartOf(view.part_id));
    std::vector<Recess_s> recesses;
    geometry::Extrema_c main;
    // Only the last digit of the kind decides, so that 2 and 12 are treated alike.
    const bool isFlat = part && (part->kind % 10 == contourPlate || familyOf(*part) == Family_e::Wall);
    if (!isFlat || !state().modelLibrary->IsConcrete(part->id) || !extentIn(view, part->id, main)) return recesses;
    for (const Cut_s& cut : cutsOf(part->id, view.system)) {
        // The view's z points to the viewer. In a wall from 0 to 200, a cut from 150 to 200 is
        // open in front only and is a recess; one from 0 to 200 is open on both sides and is left
        // out, as is one from 50 to 150, which is open on neither.
        const bool isOpenInFront = cut.box.max.z > main.max.z - 1, isOpenBehind = cut.box.min.z < main.min.z + 1;
        if (cut.name.starts_with('c') && isOpenInFront != isOpenBehind) recesses.push_back({std::atoi(cut.name.c_str() + 1), cut.box});
    }
    return recesses;
}

// Starts with all recesses of the front view and strikes out those that a section cuts. Without
// recesses the views aren't even listed.
std::vector<Recess_s> recessesBesideSections(const drView_s& front) {
    std::vector<Recess_s> left = recessesIn(front);
    for (const int id : left.empty() ? std::vector<int>() : all().GetViews()) {
        const drView_s& section = *state().current->ViewById(id);
        if (section.view_type != GR_V_SECTION) continue;
        const geoTransformation_t from = systemOf(front.system), to = systemOf(section.system);
        std::erase_if(left, [&](const Recess_s& recess) {
            geometry::Extrema_c box;
            for (const Vector_c& corner : {recess.box.min, recess.box.max})
                box.Add(geometry::TransformPoint(to.toLocal, geometry::TransformPoint(from.toGlobal, corner)));
            // The section's plane is the front of its box. A recess must reach more than 1 beyond
            // it on both sides: with the plane at 0, one from -30 to 40 is cut, one from 0 to 40
            // is only touched and stays in the list.
            const double plane = section.box.max.z;
            return box.min.z < plane - 1 && box.max.z > plane + 1 && box.Overlaps(section.box);
        });
    }
    return left;
}

namespace {

bool isPocket(int part, const Cut_s& cut, const geometry::Extrema_c& main) {
    constexpr double least = 0.1;
    // What remains behind the closed side: in a plate from 0 to 20, a cut from 8 to 20 leaves 8.
    const double left = cut.isOpenInFront ? cut.box.min.z - main.min.z : main.max.z - cut.box.max.z;
    return cut.name.starts_with('c') && cut.edgeOn > 0 && cut.isOpenInFront != cut.isOpenBehind && left > least &&
           !model::objects::IsTube(part);
}

// Not a notch: that shows from another side, too
bool isWindow(int part, const Cut_s& cut, const geometry::Extrema_c& main) {
    // The cut's box must keep more than 1 away from the outline of the part on all four sides. The
    // axis is a pointer to a member, so that one check serves x and y.
    const auto isWithin = [&](auto axis) { return cut.box.min.*axis > main.min.*axis + 1 && cut.box.max.*axis < main.max.*axis - 1; };
    return cut.name.starts_with('c') && cut.openings.empty() && isWithin(&Vector_c::x) && isWithin(&Vector_c::y) &&
           model::objects::IsTube(part);
}

// In a tube from -50 to 50, a window from -50 to -44 ends behind the middle at 0 and is in the far
// wall. One of several pieces is in more than one wall and so doesn't count.
bool isInFarWall(const Cut_s& window, const geometry::Extrema_c& main) {
    return window.pieces.size() == 1 && window.box.max.z < (main.min.z + main.max.z) / 2;
}

}  // namespace

bool isSeenFromBehind(int part, const Cut_s& cut, const geometry::Extrema_c& main) {
    if (state().modelLibrary->IsConcrete(part)) return false;  // a section shows it
    // The two kinds exclude each other, as a window needs a tube and a pocket must not be in one.
    return isWindow(part, cut, main) ? isInFarWall(cut, main) : isPocket(part, cut, main) && cut.isOpenBehind;
}

namespace {

// The number after the c in the name of the cut links a note with its text from run to run. The
// box is in the view's system.
struct CutNote_s {
    int cut = 0;
    geometry::Extrema_c box;
    std::string text;
};

std::string deep(double depth) {  // "150 deep"
    return lengthText(depth) + ' ' + callbacks().GetLabelString("albl_deep");
}

// Where they aren't equally deep, those through which no section goes
std::vector<CutNote_s> notesOnRecesses(const drView_s& view) {
    const std::vector<Recess_s> recesses = view.view_type == GR_V_FRONT ? recessesIn(view) : std::vector<Recess_s>();
    const auto isLikeFirst = [&recesses](const Recess_s& recess) { return recess.Depth() == recesses.front().Depth(); };
    std::vector<CutNote_s> notes;
    // Also true for an empty list, so front() is only reached when there is a recess. Depths of
    // 150, 150 and 80 go on to the notes, three times 150 don't.
    if (std::ranges::all_of(recesses, isLikeFirst)) return notes;
    for (const Recess_s& recess : recessesBesideSections(view)) notes.push_back({recess.cut, recess.box, deep(double(recess.Depth()))});
    return notes;
}

// An empty text means that the cut needs no note.
std::string noteOn(int part, const Cut_s& cut, const geometry::Extrema_c& main) {
    const auto label = [](const char* key) { return callbacks().GetLabelString(key); };
    if (isWindow(part, cut, main))
        return label(cut.pieces.size() > 1    ? "albl_on_both_sides"
                     : isInFarWall(cut, main) ? "albl_on_the_far_side"
                                              : "albl_on_this_side_only");
    if (!isPocket(part, cut, main)) return {};
    // To a tenth, finer than for concrete: 12.34 becomes 12.3.
    const std::string depth = deep(std::round((cut.box.max.z - cut.box.min.z) * 10) / 10);
    return cut.isOpenInFront ? depth : depth + ' ' + label("albl_on_the_far_side");
}

std::vector<CutNote_s> notesOnSteel(const drView_s& view) {
    const int part = mainPartOf(view.part_id);
    std::vector<CutNote_s> notes;
    geometry::Extrema_c main;
    // Concrete is left to notesOnRecesses, so a cut never gets a note from both.
    if (!model().Get<db_part_s>(part) || state().modelLibrary->IsConcrete(part) || hasFlatPattern(view) ||
        !extentIn(view.system, part, main))
        return notes;
    for (const Cut_s& cut : cutsOf(part, view.system))
        if (const std::string text = noteOn(part, cut, main); !text.empty() && isBestViewOfCut(view, part, cut.name))
            notes.push_back({std::atoi(cut.name.c_str() + 1), cut.box, text});
    return notes;
}

// The store holds pairs with the text first: "17 3 18 5 " gives text 17 for cut 3 and text 18 for
// cut 5. Without an entry the map is empty.
std::map<int, int> ownTexts(int viewId) {  // by cut; the user may have deleted them
    const model::store::Value_t stored = state().current->store.Meta(keyOf(Note_e::Depths, viewId), std::string());
    std::istringstream in(std::get_if<std::string>(&stored) ? std::get<std::string>(stored) : std::string());
    std::map<int, int> texts;
    for (int text = 0, cut = 0; in >> text >> cut;) texts[cut] = text;
    return texts;
}

Rect_s onPaper(const drView_s& view, const geometry::Extrema_c& recess) {
    const ViewMap_c map(view);
    // The corners are sorted again after mapping, as a rectangle needs its lower values first
    // whichever way the map turns them.
    const Vector_c a = map.ToPaper(recess.min), b = map.ToPaper(recess.max);
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
}

// In the recess, or right beside it, rather where no line runs through the text. None: other things stand there.
std::optional<Rect_s> roomAt(const Rect_s& recess, double width, double height, const std::vector<Rect_s>& others,
                             const PlanRoom_c& lines) {
    constexpr double margin = 1;
    const auto placeAt = [&](double x, double y) { return Rect_s{x - width / 2, y - height / 2, x + width / 2, y + height / 2}; };
    std::vector<Rect_s> places;
    // The order in the list is the order of preference: nearer places before farther ones, and for
    // each distance the middle of the recess before its ends.
    for (const double apart : {4.0, 8.0, 12.0})
        for (const double share : {0.5, 0.35, 0.65, 0.2, 0.8}) {
            const double x = std::lerp(recess.x0, recess.x1, share), y = std::lerp(recess.y0, recess.y1, share);
            // Inside, the text is centred across the recess and only moves up and down. It needs a
            // margin of 1 all round, so a text 3 high needs a recess 5 high.
            if (const Rect_s inside = placeAt((recess.x0 + recess.x1) / 2, y); recess.Holds(inside.Grown(margin))) places.push_back(inside);
            places.push_back(placeAt(recess.x1 + apart + width / 2, y));
            places.push_back(placeAt(recess.x0 - apart - width / 2, y));
            // Above and below, the text is centred on x, begins there or ends there.
            for (const double aside : {0.0, width / 2, -width / 2}) {
                places.push_back(placeAt(x + aside, recess.y1 + apart + height / 2));
                places.push_back(placeAt(x + aside, recess.y0 - apart - height / 2));
            }
        }
    // Other texts and cuts rule a place out. Lines don't: if each place that is left has a line
    // through it, the first one is taken all the same, and only an empty list gives none.
    std::erase_if(places, [&](const Rect_s& place) {
        return std::ranges::any_of(others, [&](const Rect_s& other) { return other.Touches(place.Grown(margin)); });
    });
    const auto found = std::ranges::find_if(places, [&](const Rect_s& place) { return lines.IsFree(place.Grown(margin / 2)); });
    return found != places.end() ? std::optional(*found) : places.empty() ? std::nullopt : std::optional(places.front());
}

// The others are a copy, because the centre line and the cuts added here are obstacles to this
// text alone and must not pile up for the next one.
std::optional<Rect_s> roomFor(int text, const drView_s& view, const CutNote_s& note, std::vector<Rect_s> others, const PlanRoom_c& lines) {
    // The size comes from the text as it stands in the store, so it must have been inserted
    // before.
    const std::vector<Rect_s> shapes = textsOf(text);
    if (shapes.empty()) return {};
    const int part = mainPartOf(view.part_id);
    if (geometry::Extrema_c main; model::objects::IsTube(part) && extentIn(view.system, part, main)) {
        // The box shrinks to no height at its middle: from -50 to 50 both ends become 0.
        main.min.y = main.max.y = (main.min.y + main.max.y) / 2;
        others.push_back(onPaper(view, main));  // its centre line
    }
    // The cut of this note is left out, since its text may well stand inside it.
    for (const Cut_s& other : cutsOf(part, view.system))
        if (other.name.starts_with('c') && other.name != 'c' + std::to_string(note.cut)) others.push_back(onPaper(view, other.box));
    return roomAt(onPaper(view, note.box), shapes.front().Width(), shapes.front().Height(), others, lines);
}

Vector_c nearestIn(const Rect_s& recess, const Rect_s& text) {  // where its leader line ends
    const auto within = [](double value, double low, double high) {
        // The end stays 1 inside the recess: between 10 and 40, a text centred at 55 gives 39. In
        // a recess only 1.2 wide the edge is 0.6, so that the lower limit can't pass the upper
        // one.
        const double edge = std::min(1.0, (high - low) / 2);
        return std::clamp(value, low + edge, high - edge);
    };
    return {within((text.x0 + text.x1) / 2, recess.x0, recess.x1), within((text.y0 + text.y1) / 2, recess.y0, recess.y1), 0};
}

// Inserts the text at a provisional position, then looks for room and moves it there. If there is
// none, it gets a leader line and is left to placeFreely.
int addText(const drView_s& view, const CutNote_s& note, Taken_s& taken, const PlanRoom_c& lines) {
    const Vector_c middle = (note.box.min + note.box.max) / 2;
    drText_s text;
    text.view = view.world;
    text.kind = 1;
    text.text = note.text;
    text.first = text.second = text.third = {middle.x, middle.y, 0};
    text.position = beside(view, text.first);
    if (!state().current->Insert(text)) return 0;
    const Rect_s own = onPaper(view, note.box);
    const std::optional<Rect_s> place = roomFor(text.id, view, note, taken.texts, lines);
    if (place) {
        const ViewMap_c map(view);
        // The position of a text is the corner of its rectangle with the lowest x and y.
        text.position = map.FromPaper({place->x0, place->y0, 0});
        text.first = text.second = text.third = map.FromPaper(nearestIn(own, *place));
        state().current->store.Update(text);
        // The next text of this run must keep clear of this one.
        taken.texts.push_back(*place);
    }
    // A text wholly inside its recess needs no line to show what it belongs to.
    if (!place || !own.Holds(*place)) addLeader(text.id, text.position, text.first);
    if (!place) placeFreely(text.id, taken);
    all().PostEvent(GR_E_REBUILD, 0, text.id, view.world, GR_O_TEXT);
    return text.id;
}

bool isAsMade(const std::string& text) {  // else the user has written something else
    const auto label = [](const char* key) { return callbacks().GetLabelString(key); };
    const std::string far = label("albl_on_the_far_side");
    // Only the ending is compared, so the figure may have any value, and a former depth is
    // recognised after the cut has changed.
    return text.ends_with(' ' + label("albl_deep")) || text.ends_with(far) || text == label("albl_on_both_sides") ||
           text == label("albl_on_this_side_only");
}

void correct(int id, const std::string& now) {
    drText_s text;
    // Leaves alone a text that is gone, one that is right already, and one that the user has
    // worded.
    if (!all().ReadRecord(id, text) || text.text == now || !isAsMade(text.text)) return;
    text.text = now;
    text.changed = true;
    state().current->store.Update(text);
    all().PostEvent(GR_E_REBUILD, 0, id, text.view, GR_O_TEXT);
}

}  // namespace

// With onlyNew, texts that exist are kept and at most corrected. Otherwise new ones are written
// for all notes and the former ones deleted.
void tellDepths(const drView_s& view, bool onlyNew) {
    std::map<int, int> own = ownTexts(view.id);
    std::vector<CutNote_s> notes = notesOnRecesses(view);
    std::ranges::copy(notesOnSteel(view), std::back_inserter(notes));
    // With former texts but no notes it must go on, to delete those texts and clear the entry.
    if (own.empty() && notes.empty()) return;
    Taken_s taken{takenIn(view.world), {}};
    const PlanRoom_c lines(view, std::vector<Rect_s>());
    std::string told;
    for (const CutNote_s& note : notes) {
        // Without onlyNew no text counts as known, so the former ones all stay in own and are
        // deleted at the end.
        const auto known = onlyNew ? own.find(note.cut) : own.end();
        const int text = known == own.end() ? addText(view, note, taken, lines) : known->second;
        if (known != own.end()) {
            correct(text, note.text);
            // What is left in own after the loop belongs to cuts that no longer need a note.
            own.erase(known);
        }
        // A text that the user has deleted keeps its pair, so that the next run with onlyNew
        // doesn't write it again.
        told += std::to_string(text) + ' ' + std::to_string(note.cut) + ' ';
    }
    for (const auto& [cut, text] : own)
        if (state().current->store.Find(text)) all().DeleteObjectById(text);
    // Without texts the entry is given no value, rather than an empty string.
    state().current->store.SetMeta(keyOf(Note_e::Depths, view.id),
                                   told.empty() ? std::nullopt : std::optional<model::store::Value_t>(told));
}

}  // namespace drawings
