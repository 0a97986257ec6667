// What the engineer has changed of a part changes here, too, unless the user has changed just that.

#include "exchange/next_file/comparer.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <functional>
#include <iterator>
#include <memory>
#include <optional>
#include <ranges>
#include <string>
#include <unordered_set>
#include <utility>
#include <vector>

#include "base/model_library.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/co_part.h"
#include "corpa/objects/contacts.h"
#include "corpa/objects/end_cuts.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/lying_there.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "exchange/next_file/contours.h"
#include "exchange/next_file/lines.h"
#include "exchange/next_file/words.h"
#include "geometry/current_system.h"
#include "geometry/geo_distance.h"
#include "geometry/vector_math.h"
#include "model/components/steel_beside.h"

namespace next_file {

using model::store::Db;

namespace {

// Setbacks of the same end may differ by up to 1: 10 and 10.8 are alike, 10 and 11.5 are not. A
// part for which `endsOf` finds no ends is like no other, so `becomes` then keeps the planes of
// the file.
bool areCutAlike(int part, int other) {
    constexpr double tolerance = 1;
    const Ends_s a = endsOf(part), b = endsOf(other);
    const auto isSame = [&](size_t end) { return std::abs(a.setbacks[end] - b.setbacks[end]) <= tolerance; };
    return !a.at.empty() && !b.at.empty() && isSame(0) && isSame(1);
}

// A file may tell as cuts of the part what its connections had cut. They cut it elsewhere when it has got longer since.
bool isCutAsSent(int part, const Words_t& sent) {
    constexpr double tolerance = 1;
    const Ends_s ends = endsOf(part);
    // Words can be shorter than that, so their size is checked before the two setbacks are read
    // from them.
    if (sent.size() < setbacks + 2 || ends.at.empty()) return false;
    for (const size_t end : {0, 1})
        if (std::abs(ends.setbacks[end] - std::strtod(sent[setbacks + end].c_str(), nullptr)) > tolerance) return false;
    // One cut by a body is enough for false, as planes alone can stand for what connections have
    // cut. Without any own cuts the setbacks decide, and the answer is true.
    return std::ranges::all_of(ownCuts(part), [](int cut) { return Db().Get<db_cut_s>(cut) != nullptr; });
}

// The other firm's connections have cut it, where ours cut it, too.
bool isCutByConnections(int part, int earlier) {
    // Planes that refer to the earlier part but have another father than it: these count as cuts
    // of our connections.
    std::vector<Vector_c> ours;
    for (const int type : {DB_FITTING, DB_CUT})
        for (const int id : Db().Referrers(earlier, type))
            if (Db().Find(id)->father != Db().Find(earlier)->father) ours.push_back(model::objects::OutOf(*Db().Get<db_cut_s>(id)));
    const Ids_t cuts = ownCuts(part);
    return !cuts.empty() && std::ranges::all_of(cuts, [&ours](int id) {
        const auto* const plane = Db().Get<db_cut_s>(id);
        constexpr double sameEnd = 0.5;
        // Directions are compared, not positions: each plane of the file needs one of ours that
        // points out of the same end. For unit vectors 0.5 means less than 60° between them, so a
        // mitre of 45° still matches a square cut, while a plane at the opposite end gives a
        // negative product.
        return plane && std::ranges::any_of(
                            ours, [out = model::objects::OutOf(*plane)](const Vector_c& own) { return geometry::Dot(out, own) > sameEnd; });
    });
}

// Both may have changed a part, but not the same of it in different ways: else the user has to choose. `before`: what the engineer knows of
// it, from his last file and from that which he has got; `sent`: and from others that he may have had instead.
std::optional<Taken_t> changesBeside(const Words_t& mine, const std::vector<Words_t>& before, const std::vector<Words_t>& sent,
                                     const Words_t& next, const std::string& untold) {
    // Without a known state it can't be told which of the two has changed something.
    if (before.empty()) return std::nullopt;
    const auto isAmong = [](const std::vector<Words_t>& some, size_t aspect, const Words_t& words) {
        return std::ranges::any_of(some, [&](const Words_t& known) { return areAlike(aspect, words, known); });
    };
    const auto isKnown = [&](size_t aspect, const Words_t& words) { return isAmong(before, aspect, words); };
    Taken_t taken{};
    for (size_t i = 0; i < End; ++i) {
        // What the file doesn't tell stays untaken. Place depends on the profile here, too:
        // without that, the file's place says nothing about the part that stands here.
        if ((i == Grade && !tells(untold, noGrade)) || ((i == Profile || i == Place) && !tells(untold, noProfile))) continue;
        // Taken is what is new in the file and different here. With a known grade A: A here and B
        // in the file takes B; B in both takes nothing; C here and B in the file is a conflict,
        // which leaves the whole part without an answer, not just its grade.
        taken[i] = !isKnown(i, next) && !isAmong(sent, i, next) && !areAlike(i, next, mine);
        if (taken[i] && !isKnown(i, mine)) return std::nullopt;
    }
    if (taken[Place] && !isKnown(Profile, mine)) return std::nullopt;  // that place is the other profile's
    const bool isElsewhere = std::any_of(taken.begin() + Contour, taken.end(), std::identity());
    const bool hasOwnCuts = mine[Cuts] != word("") && !isKnown(Cuts, mine);
    if (isElsewhere && hasOwnCuts) return std::nullopt;  // they would stay behind
    return taken;
}

// The same place can be told in several ways, and files tell it in that of their program. With another profile they would look different.
void tellPlaceAs(int earlier, int part) {
    // The new part tries on `up` and `place` of the earlier one but keeps its own end offsets. If
    // its middle or its corners have moved by that, it gets its own back. If not, both tell the
    // same Place from now on, and `changesBeside` takes no change from a mere way of telling.
    const Words_t mine = wordsOf(earlier), his = wordsOf(part);
    const std::unique_ptr<coPart_c> to = mine[Place] == his[Place] && mine[Contour] == his[Contour] ? nullptr : openPart(part);
    if (!to || to->Record().radius != 0) return;
    const db_part_s &own = *Db().Get<db_part_s>(earlier), before = to->Record();
    // Parts with a contour are checked by their corners and others by their middle, so both must
    // be of one sort.
    if (own.contour.empty() != before.contour.empty()) return;
    const std::vector<Vector_c> corners = before.contour.empty() ? std::vector<Vector_c>() : cornersOf(part);
    const auto place = [&](const db_part_s& as) {
        to->Record().up = as.up;
        to->Record().place = as.place;
        for (const auto ends : {&db_place_s::d1, &db_place_s::d2})
            std::ranges::copy(before.place.*ends, std::begin(to->Record().place.*ends));
        to->Modify();
    };
    if (own.radius == 0) to->Record().curvePlane = own.curvePlane;  // that of a straight one says nothing
    place(own);
    if (corners.empty() ? wordsOf(part)[middle] != his[middle] : !areAtSamePlaces(cornersOf(part), corners)) place(before);
}

// Beside what both have changed in different ways. Either part gets it, so that it doesn't matter which of them the user deletes.
Comparison_s::Beside_s changedByOne(int earlier, const Words_t& mine, const std::vector<Words_t>& before, const Words_t& next) {
    // The flags of `own` and `his` exclude each other: they stand for what is new on one side
    // alone, and what is new on both is in neither. Cuts are left out, because `takeFrom` carries
    // none. `before` must not be empty, as its first state gives the old line.
    Comparison_s::Beside_s beside{earlier, {}, {}};
    const auto isNew = [&before](size_t aspect, const Words_t& words) {
        return std::ranges::none_of(before, [&](const Words_t& known) { return areAlike(aspect, words, known); });
    };
    bool areBothElsewhere = false;
    for (size_t i = Grade; i < End; ++i) {
        const bool isMine = i != Cuts && isNew(i, mine), isHis = i != Cuts && isNew(i, next);
        beside.own[i] = isMine && !isHis;
        beside.his[i] = isHis && !isMine;
        areBothElsewhere |= i >= Place && isMine && isHis && !areAlike(i, mine, next);
    }
    const Line_t was = endsFrom(before.front()), now = endsFrom(next);
    // Measured along the old axis, so that a mere shift to the side doesn't count as longer.
    const auto isLonger = [&, x = geometry::Normalised(was[1] - was[0])](size_t end) {
        return std::abs(geometry::Dot(now[end] - was[end], x)) > 1;
    };
    const bool isByOffset = beside.own[Place] && (isLonger(0) || isLonger(1));  // it may be the same length, told in another way
    // The aspects from Place on depend on each other. One such case drops them for both sides, as
    // one's place with the other's ends could put the part where neither has it. What comes before
    // Place can still be exchanged.
    if (areBothElsewhere || isByOffset || beside.his[Place])
        for (Taken_t* const some : {&beside.own, &beside.his}) std::fill(some->begin() + Place, some->end(), false);
    return beside;
}

// What was cut from a part goes along with it, and planes at its ends with these.
void moveCuts(const Ids_t& cuts, const Line_t& was, const Line_t& now) {
    if (was.empty() || now.empty()) return;
    // A plane goes with the old end that is nearer to its first point, a cut by a body with the
    // end that has moved less. If the start stays and the end goes 300 further, a plane at the end
    // moves by 300 and a hole stays. `was` has to be read before the part changes, else both ways
    // are zero.
    const std::array by{now.front() - was.front(), now.back() - was.back()};
    const bool isFirstLess = geometry::Length(by[0]) < geometry::Length(by[1]);
    for (const int cut : cuts) {
        const auto* const plane = Db().Get<db_cut_s>(cut);
        const bool isAtStart =
            plane ? geometry::Distance(plane->p[0], was.front()) < geometry::Distance(plane->p[0], was.back()) : isFirstLess;
        constexpr double least = 0.05;
        if (const Vector_c& way = by[isAtStart ? 0 : 1]; geometry::Length(way) > least) models().MoveObjects({cut}, way);
    }
}

bool takeEnds(coPart_c& to, const coPart_c& from, const Taken_t& taken) {
    Vector_c own[2], ends[2];
    if (!to.GetPoints(own[0], own[1]) || !from.GetPoints(ends[0], ends[1])) return false;
    // Each end has three flags in a row, for x, y and z, so those of the second begin at `Ends +
    // 3`. They are meant for global coordinates, which is why the local points are converted
    // before the choice and back after it.
    for (const size_t end : {0, 1}) {
        const bool* const isTaken = &taken[Ends + 3 * end];
        const bool hasMoved = isTaken[0] || isTaken[1] || isTaken[2];
        const auto chosen = [hasMoved](bool isHis, double his, double mine) {
            constexpr double least = 0.01, rounding = 1;  // a sloping member that gets longer rises a little, too
            const double by = std::abs(his - mine);
            // If x is flagged and goes from 6000 to 6500, while z is 3000.4 instead of 3000
            // without a flag, z is taken, too, and the slope remains that of the file. An
            // unflagged difference of 1 or more stays as it is here, and so does an end without
            // any flag.
            return isHis || (hasMoved && by > least && by < rounding) ? his : mine;
        };
        const Vector_c mine = geometry::ToGlobal(own[end]), his = geometry::ToGlobal(ends[end]);
        ends[end] =
            geometry::ToLocal({chosen(isTaken[0], his.x, mine.x), chosen(isTaken[1], his.y, mine.y), chosen(isTaken[2], his.z, mine.z)});
    }
    return to.SetPoints(ends[0], ends[1]);
}

// `taken` can be true throughout, as `FindChanges` fills it for a part that is as imported. So
// what the file doesn't tell is held back here once more, else the earlier part would lose its own
// grade or profile.
void takeValues(db_part_s& part, const db_part_s& file, const std::string& untold, const Taken_t& taken) {
    if (taken[Grade] && tells(untold, noGrade)) part.material = file.material;
    if (taken[Profile] && tells(untold, noProfile)) part.profile = file.profile;
    if (taken[Place] && tells(untold, noProfile)) {
        part.up = file.up;
        part.place = file.place;
    }
    if (taken[Contour]) {
        part.contour = file.contour;
        part.radius = file.radius;
        part.curvePlane = file.curvePlane;
    }
}

// Parts with a contour are refused. Without a flag it returns before `Modify`, so that the caller
// doesn't count the part as changed.
bool takeFrom(int other, int part, const Taken_t& some) {  // false: nothing
    const std::unique_ptr<coPart_c> to = openPart(part), from = openPart(other);
    const bool areStraight = to && from && to->Record().contour.empty() && from->Record().contour.empty();
    if (!areStraight || std::ranges::none_of(some, std::identity()) || !takeEnds(*to, *from, some)) return false;
    takeValues(to->Record(), from->Record(), "", some);
    return to->Modify() != 0;
}

// Cuts by bodies and cuts by planes have different records. False means that the id isn't of this
// sort, and `becomes` then tries the other one.
template <class Cut>
bool giveTo(int part, int id) {
    const Cut* const known = Db().Get<Cut>(id);
    if (!known) return false;
    Cut cut = *known;
    cut.part = part;
    Db().Update(cut);
    return true;
}

// The earlier part gets size, place and cuts of the new one, which goes. Whatever else the user has made of it stays.
bool becomes(int earlier, int next, const std::string& untold, const Taken_t& taken) {
    const std::unique_ptr<coPart_c> to = openPart(earlier), from = openPart(next);
    // Refused before anything is touched, so that both parts stay. The last digits of their kinds
    // must agree: 12 and 2 pass, 12 and 13 don't.
    if (!to || !from || to->Record().kind % 10 != from->Record().kind % 10 || model::objects::IsLocked(earlier)) return false;
    // Asked before `Modify`, while the earlier part still has its old ends. If it has no own cuts
    // but the same setbacks, something else cuts it already, and the planes of the file would only
    // do so again.
    const bool areOfConnections = ownCuts(earlier).empty() && areCutAlike(earlier, next);  // the ends, back from a file of the user's
    if (from->Record().contour.empty() && !takeEnds(*to, *from, taken)) return false;
    takeValues(to->Record(), from->Record(), untold, taken);
    Ids_t cuts = ownCuts(earlier), cutsOfFile = ownCuts(next);
    const auto isPlane = [](int id) { return Db().Get<db_cut_s>(id) != nullptr; };
    if (areOfConnections) std::erase_if(cutsOfFile, isPlane);
    const Line_t was = models().GetReferenceLine(earlier);
    if (!to->Modify()) return false;
    // A file that has no cut by a body in a member may just not tell of holes. Those here then
    // stay even if Cuts is taken, and only planes are replaced. For a plate, or with at least one
    // such cut in the file, all own cuts are.
    const bool tellsHoles = models().IsPlate(earlier) || !std::ranges::all_of(cutsOfFile, isPlane);
    // Those that stay come first, so the rest can be deleted and erased as one range, and
    // `moveCuts` gets none that is gone.
    const auto replaced = std::ranges::partition(cuts, [&](int cut) { return !taken[Cuts] || (!tellsHoles && !isPlane(cut)); });
    for (const int cut : replaced) models().DeleteObject(cut);
    cuts.erase(replaced.begin(), replaced.end());
    moveCuts(cuts, was, models().GetReferenceLine(earlier));
    // These still name the new part as theirs, so they are handed over before it is deleted.
    // Planes that were erased above stay with it.
    if (taken[Cuts])
        for (const int cut : cutsOfFile)
            if (!giveTo<db_part_s>(earlier, cut)) giveTo<db_cut_s>(earlier, cut);
    return models().DeleteObject(next);
}

// Here by an offset of its end, and in the file by its line
bool areBothLonger(int part, int earlier, const std::vector<Words_t>& known) {
    const Words_t mine = wordsOf(earlier);
    const auto isKnown = [&mine](const Words_t& words) { return areAlike(Place, mine, words); };
    const Line_t was = known.empty() ? Line_t() : endsFrom(known.front()), now = models().GetReferenceLine(part);
    if (was.size() != 2 || now.size() != 2 || std::ranges::any_of(known, isKnown)) return false;
    const Vector_c x = geometry::Normalised(was[1] - was[0]);
    const db_place_s& place = Db().Get<db_part_s>(earlier)->place;
    const auto isLonger = [&](size_t end) { return std::abs(geometry::Dot(now[end] - was[end], x)) > 1; };
    // It counts only at the same end: an offset of 200 here and a line that is 200 longer in the
    // file would add up to 400. With the offset at one end and the longer line at the other, both
    // can be kept.
    return (isLonger(0) && place.d1[0] != 0) || (isLonger(1) && place.d2[0] != 0);
}

// Exports part members where others meet them: then several of the new lines lie on the whole one.
bool isPiece(const Line_t& own, const Line_t& whole, const std::vector<Line_t>& all) {
    constexpr double same = 1;
    const auto liesOnIt = [&whole](const Line_t& line) {
        return line.size() == 2 && geo_point_near_segment(whole[0], whole[1], line[0], same) &&
               geo_point_near_segment(whole[0], whole[1], line[1], same);
    };
    // `all` contains `own`, so it takes a second line on the whole one. A member of 6000 that is
    // parted at 2000 gives two pieces; a line of 2000 with no other beside it is the member made
    // shorter, and that is a change.
    return whole.size() == 2 && liesOnIt(own) && geometry::Distance(own[0], own[1]) < geometry::Distance(whole[0], whole[1]) - same &&
           std::ranges::count_if(all, liesOnIt) > 1;
}

}  // namespace

// Where the lambda returns true, the pair is dropped, and both parts stay. Those that remain have
// their flags in `all.taken`; with none set, `TakeEach` keeps the earlier part as it is and
// deletes the new one. `all.outdated` must be sorted for the search.
void Comparer_c::FindChanges(Comparison_s& all) const {
    std::vector<Line_t> lines;
    for (const int part : parts) lines.push_back(wholeLineOf(part));
    std::erase_if(all.moved, [&](const auto& pair) {
        const auto& [part, earlier] = pair;
        if (!std::ranges::binary_search(all.outdated, earlier) || isPiece(wholeLineOf(part), wholeLineOf(earlier), lines)) return true;
        if ((all.isVague || (all.isFew && IsCalledOtherwise(part, earlier))) && !IsSurelyThat(part, earlier)) return true;
        std::vector<Words_t> known, others;
        // Comes before the words of the part are read, as it can change them.
        tellPlaceAs(earlier, part);
        if (const auto one = sent.find(earlier); one != sent.end()) known.push_back(one->second);
        if (const auto states = sentBefore.find(earlier); states != sentBefore.end())
            std::ranges::copy(states->second | std::views::values, std::back_inserter(others));
        const auto mark = marks.find(earlier);
        // Aspects are read by their index below `End`, so a mark with fewer words can't serve as a
        // state.
        const bool isMarked = mark != marks.end() && mark->second.words.size() >= End;
        std::vector<Words_t> states = known;
        states.insert(states.end(), others.begin(), others.end());
        if (isMarked) states.push_back(mark->second.words);
        const std::optional<Words_t> joined = joinContours(part, earlier, states);
        Words_t his = wordsOf(part);
        // In these cases the file's cuts are no news, so `his` gets those of a known state, and
        // `changesBeside` finds nothing new in them. Where several fit, the later one wins:
        // earlier exports, then the last one, then the mark.
        const auto isCutSo = [&](const Words_t& words) { return hasAxesAlone || madeWhole.contains(part) || isCutAsSent(part, words); };
        for (const auto* const some : {&others, &known})
            if (const auto state = std::ranges::find_if(*some, isCutSo); state != some->end()) his[Cuts] = (*state)[Cuts];
        if (isMarked && mark->second.words.size() > axis && isCutSo(mark->second.words)) his[Cuts] = mark->second.words[Cuts];
        const Words_t mine = wordsOf(earlier);
        if (isCutByConnections(part, earlier)) his[Cuts] = mine[Cuts];
        // Who hasn't had the last export answers an earlier one. Then those are what he knows, and
        // the last one is just what he may have had. The mark is added after the swap, as it
        // counts either way.
        if (!all.hasHadLast && !others.empty()) std::swap(known, others);
        if (isMarked) known.push_back(mark->second.words);
        if (joined) known.push_back(*joined);
        std::optional<Taken_t> changes = changesBeside(mine, known, others, his, UntoldOf(part));
        if (!changes && !known.empty()) all.beside.emplace(part, changedByOne(earlier, mine, known, his));
        // After `beside` has been filled, so that this pair gets no entry there: an exchange would
        // add up the lengths just the same.
        if (changes && areBothLonger(part, earlier, known)) changes.reset();
        if (changes) all.taken[part] = *changes;
        // Without an answer the pair is dropped, unless the earlier part is still as imported.
        // Then nothing of the user's can be lost, and everything is taken from the file.
        if (changes || !IsAsImported(earlier, part)) return !changes;
        all.taken[part].fill(true);
        return false;
    });
}

void Comparer_c::TakeChanges(Comparison_s& all) {
    Ids_t changing;
    for (const auto& [part, earlier] : all.moved)
        if (std::ranges::any_of(all.taken[part], std::identity())) changing.push_back(earlier);
    // Made while the parts have their old shape, and asked to tell at the end, when they have the
    // new one.
    const cmdSteelBeside_c beside(changing, cmdSteelBeside_c::RESHAPED);
    // Contacts are noted while both parts of each pair are there, as `TakeEach` deletes the new
    // ones.
    if (!all.moved.empty()) {
        Ids_t moving = parts;
        for (const auto& [part, earlier] : all.moved) moving.push_back(earlier);
        model::objects::NoteContactsOfFile(moving);
    }
    TakeEach(all);
    // An earlier part that was changed or left as it is now stands for that of the file, so it
    // isn't outdated any more. A pair that failed keeps its place in `outdated` and in `parts`.
    std::unordered_set<int> kept(all.changed.begin(), all.changed.end());
    kept.insert(all.unchanged.begin(), all.unchanged.end());
    std::erase_if(all.outdated, [&kept](int id) { return kept.contains(id); });
    std::erase_if(parts, [](int id) { return !Db().Find(id); });
    LeavePlatesAsHere(all, all.leftAsHere);
    for (const auto& [part, both] : all.beside) {
        model::objects::NoteAlternatives(part, both.earlier);
        // The ends are read before the part takes over what was changed here. As the flags exclude
        // each other, this doesn't spoil what the earlier part takes in return. If that one is
        // locked, only the new part changes.
        const Line_t ends = EndsInFile(part);
        takeFrom(both.earlier, part, both.own);
        if (model::objects::IsLocked(both.earlier) || !takeFrom(part, both.earlier, both.his)) continue;
        all.changed.push_back(both.earlier);
        all.reshaped.emplace_back(ends, both.earlier);
    }
    if (!all.changed.empty()) {
        // Has to live until `Settle` is through, which is why both share a block.
        const model::objects::PiecesOfFile_c asConnectionsMakeThem(parts);
        model::objects::Settle();
    }
    LeaveToConnections(all);
    LeavePlatesAsHere(all, all.reshaped);
    beside.Tell();
}

void Comparer_c::TakeEach(Comparison_s& all) {
    // Lasts for the whole loop and ends with this function, before `TakeChanges` goes on.
    const model::objects::Postponed_c untilAllAreThere;
    for (const auto& [part, earlier] : all.moved) {
        if (std::ranges::any_of(all.taken[part], std::identity())) {
            const Line_t ends = EndsInFile(part);
            if (!becomes(earlier, part, UntoldOf(part), all.taken[part])) continue;
            all.changed.push_back(earlier);
            all.reshaped.emplace_back(ends, earlier);
        } else if (!LeaveAsHere(part, earlier, all)) {
            continue;
        }
        // What was told of the new part goes over to the number of the earlier one. `told` must
        // have an entry for the part, as `extract` gives an empty node otherwise. The old mark is
        // dropped, since it describes the state before this file.
        const FromFile_s& one = all.told[earlier] = all.told.extract(part).mapped();
        all.Note(one, earlier);
        marks.erase(earlier);
    }
}

bool Comparer_c::LeaveAsHere(int part, int earlier, Comparison_s& all) const {  // only the user has changed it
    const Words_t mine = wordsOf(earlier);
    Words_t his = wordsOf(part);
    if (isCutByConnections(part, earlier)) his[Cuts] = mine[Cuts];
    const std::string untold = UntoldOf(part);
    const bool isOther =
        (tells(untold, noProfile) && mine[Profile] != his[Profile]) || (tells(untold, noGrade) && mine[Grade] != his[Grade]);
    bool isSame = true;  // but for what files don't tell: a twist, say
    for (size_t i = 0; i < End; ++i) isSame &= areAlike(i, mine, his);
    // This and the next line need the part, so they come before it is deleted.
    const Line_t ends = EndsInFile(part);
    const bool isCutElsewhere = IsCutElsewhere(part, earlier);
    // The lists change only after this has worked. Otherwise the earlier part would count as
    // unchanged while its double still stands there.
    if (!models().DeleteObject(part)) return false;
    if (isOther || !isSame || isCutElsewhere) all.leftAsHere.emplace_back(ends, earlier);
    all.equal.push_back(part);
    all.unchanged.push_back(earlier);
    // Another profile or grade outweighs a move: a part with both is told as changed, not as
    // moved.
    if (isOther)
        all.changedHere.insert(earlier);
    else if (!isSame)
        all.movedHere.push_back(earlier);
    return true;
}

}  // namespace next_file
