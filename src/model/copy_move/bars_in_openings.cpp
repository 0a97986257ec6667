/*
 * Warns when a change leaves reinforcing bars in the open, outside their concrete, in each other
 * or with too little cover. The classes note the state before the change in their constructors and
 * look again in Tell or its like, so the objects must be built first; the free functions judge
 * what is there, or fetch what other code has gathered. Much of it rests on stretchesOf, which
 * cuts bent bars into straight pieces, and lengthIn, which measures them in a solid. Before a
 * warning is shown, bars of the same name are put together.
 */
#include "model/copy_move/bars_in_openings.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <memory>
#include <string>
#include <variant>
#include <vector>

#include "armora/bars.h"
#include "base/messages/error_listener.h"
#include "base/messages/report_display.h"
#include "base/model_library.h"
#include "corpa/inquire/content_value.h"
#include "corpa/model/round_bodies.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/objects/common_concrete.h"
#include "corpa/objects/links_at_columns.h"
#include "corpa/objects/moved_bars.h"
#include "corpa/objects/parted_rows.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "geometry/current_system.h"
#include "geometry/segments.h"
#include "geometry/vector_math.h"
#include "model/components/cover_check.h"

namespace {

int openingOf(const drSelected_s& entry) {
    const auto isOpening = [](int id) { return models().dbGetObjectType(id) == DB_ANTIMATERIAL; };
    if (isOpening(entry.id)) return entry.id;
    // An opening can be selected by one of its points, too. Everything else gives 0.
    const int owner = entry.type == SEL_POINT ? models().GetPointOwners(entry.id).first : 0;
    return isOpening(owner) ? owner : 0;
}

int partOf(int opening) {
    db_part_s record;
    return models().ReadObjectRecord(opening, DB_ANTIMATERIAL, record) ? record.part : 0;
}

struct Stretch_s {  // of a bar
    Vector_c from, to;
};

double lengthIn(const solids::Solid_t& body, const Stretch_s& one) {
    std::vector<Vector_c> crossings;
    double inside = 0;
    // The crossings aren't needed here; what counts is the length that the call adds up on the
    // way.
    solids::IntersectLine(body, one.from, one.to, crossings, &inside);
    return inside;
}

std::vector<Stretch_s> stretchesOf(const std::vector<BarLine_s>& bars) {  // as they are bent: corners of hooks lie farther out
    std::vector<Stretch_s> all;
    for (const BarLine_s& bar : bars) {
        const std::vector<Vector_c> axis = reinforcement::CentreLine({bar.points, bar.bends, bar.diameter});
        for (size_t i = 1; i < axis.size(); ++i) all.push_back({axis[i - 1], axis[i]});
    }
    return all;
}

constexpr double touching = 10;

std::vector<Stretch_s> stretchesIn(const solids::Solid_t& body, const std::vector<Stretch_s>& bars) {
    std::vector<Stretch_s> inside;
    for (const Stretch_s& one : bars) {
        // Stretches that merely graze the body are skipped before they are cut up.
        if (lengthIn(body, one) <= touching) continue;
        std::vector<Vector_c> ends;
        solids::IntersectLine(body, one.from, one.to, ends);
        ends.insert(ends.end(), {one.from, one.to});
        // The crossings and both ends are put in order along the stretch, so that neighbours in
        // the list bound one piece. With an opening from 300 to 700, a stretch of 1000 gives 0,
        // 300, 700 and 1000, and the piece of 400 in the middle is kept.
        std::ranges::sort(ends, {}, [&](const Vector_c& p) { return geometry::Distance(one.from, p); });
        for (size_t i = 1; i < ends.size(); ++i)
            if (const Stretch_s piece{ends[i - 1], ends[i]}; lengthIn(body, piece) > touching) inside.push_back(piece);
    }
    return inside;
}

bool isPipe(int id) {  // nobody casts a round beam: drawn in concrete, too, it stands for what its opening lets through
    db_part_s part;
    const std::vector<Vector_c> axis = models().GetAxisPoints(id);
    // The axis must rise by less than 30 degrees, as the z of its unit vector stays below 0.5. A
    // round column has 1 there and counts as concrete.
    return axis.size() == 2 && models().ReadObjectRecord(id, DB_PART, part) && model::isRoundProfile(part.profile) &&
           std::abs(geometry::Normalised(axis[1] - axis[0]).z) < 0.5;
}

std::vector<solids::Solid_t> concreteAround(const std::vector<Stretch_s>& bars, int except) {
    geometry::Extrema_c box;
    for (const auto& [from, to] : bars) {
        box.Add(from);
        box.Add(to);
    }
    std::vector<solids::Solid_t> found;
    // Without stretches the box is empty, and the model isn't asked. With 0 as except no part is
    // left out.
    for (const int id : box.IsEmpty() ? Ids_t() : models().ObjectsInBox(box))
        if (id != except && models().dbGetObjectType(id) == DB_PART && models().IsConcrete(id) && !isPipe(id))
            if (const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(id)) found.push_back(solid);
    return found;
}

// Other concrete may fill an opening, as a column does in the beam that was cut by it. Without a part it is the place of a deleted one.
bool standInTheOpen(const solids::Solid_t& opening, const coRebar_c& bars, int part = 0) {
    std::vector<Stretch_s> inside = stretchesIn(opening, stretchesOf(bars.GetBarPolylines()));
    if (!inside.empty() && part && bars.GetFather() != part) {  // a cut may reach farther than through its part
        // The part is taken without its cuts, as otherwise it would hold nothing where the opening
        // is and each stretch would be dropped.
        const solids::SolidMode mode(solids::ModeUsual & ~solids::ModeCutParts);
        const solids::Solid_t whole = solids::GetQueryInterface()->sol_create(part);
        // Keeps what lies within the part as it was before it was cut. If it has no solid, nothing
        // is left and the bars don't count as standing in the opening.
        std::erase_if(inside, [&](const Stretch_s& one) { return !whole || lengthIn(whole, one) <= touching; });
    }
    const std::vector<solids::Solid_t> others = concreteAround(inside, part);
    // One stretch that nothing fills is enough. It counts as filled if a single body holds all but
    // less than 1 of it: of 400 in the opening, a column that holds 399.5 fills it, one that holds
    // 300 doesn't.
    return std::ranges::any_of(inside, [&](const Stretch_s& one) {
        return std::ranges::none_of(
            others, [&](const solids::Solid_t& other) { return lengthIn(other, one) > geometry::Distance(one.from, one.to) - 1; });
    });
}

std::set<int> barsIn(int opening) {  // also starters that stand up into it
    std::set<int> found;
    const geometry::SystemScope global({});
    const solids::Solid_t body = solids::GetQueryInterface()->sol_create(opening);
    // An opening without a solid gives no bars.
    for (const int id : body ? models().ObjectsInBox(body->box) : Ids_t()) {
        if (models().dbGetObjectType(id) != DB_REBAR) continue;
        const std::unique_ptr<coRebar_c> bars(model::GetCoCreatorInterface()->OpenRebar(id));
        // The part of the opening is passed on, so that bars of other parts count just where the
        // opening runs through this one.
        if (bars && standInTheOpen(body, *bars, partOf(opening))) found.insert(id);
    }
    return found;
}

std::string textOf(int id, const char* content, const char* field) {
    const auto value = model::GetContentValue(content, id, field);
    // A value that is missing or no text gives an empty one, which nameOf takes as no name.
    const auto* const text = value ? std::get_if<std::string>(&*value) : nullptr;
    return text ? *text : std::string();
}

std::set<int> toldOfBared;  // in this operation, which may tell of them before its parts do

std::string nameOf(int bars) {  // "R\\1 STIRRUP in BEAM"
    const int part = models().GetFatherOfType(DB_REBAR, bars);
    const std::string name = part ? textOf(part, "PART", "NAME") : std::string();
    return textOf(bars, "REBAR", "POS") + ' ' + textOf(bars, "REBAR", "NAME") + (name.empty() ? "" : " in " + name);
}

void tell(const std::map<std::string, Ids_t>& groups, const char* message) {  // equal ones together
    if (groups.empty()) return;
    constexpr size_t most = 3;
    std::string list;
    // The first line is the heading. It starts without objects and collects the bars of all groups
    // in the loop.
    std::vector<qzListLine_s> lines{{qzHeadingOfNamed(message), {}}};
    for (const auto& [name, bars] : groups) {
        // The heading counts as a line, so the size is 1, 2 and 3 for the first three groups:
        // these are named in the message. The list gets them all.
        if (lines.size() <= most) list += (list.empty() ? "" : ", ") + name;
        lines.push_back({"    " + name, bars});
        lines[0].objects.insert(lines[0].objects.end(), bars.begin(), bars.end());
    }
    if (groups.size() > most) list += " and others";
    msgShowWarning(message, list);
    qzNameObjects(lines);
}

void tell(const std::set<int>& bars, const char* message = "bars_stand_in_opening") {
    std::map<std::string, Ids_t> groups;
    // Groups of bars that read the same to the user share one entry, though each keeps its own id
    // in it.
    for (const int id : bars) groups[nameOf(id)].push_back(id);
    tell(groups, message);
}

void tellLost(const std::vector<model::objects::FewerBars_s>& groups) {
    struct Lost_s {
        size_t ofThem = 0, all = 0;
        Ids_t bars{};
    };
    std::map<std::string, Lost_s> lost;
    for (const auto& [id, before, gone] : groups) {
        Lost_s& alike = lost[nameOf(id)];
        // Sums up over groups of the same name: two of 10 and 12 bars that lose 2 and 3 are told
        // as "5 of 22 bars" and the name.
        alike.ofThem += gone;
        alike.all += before;
        alike.bars.push_back(id);
    }
    std::map<std::string, Ids_t> named;
    for (const auto& [name, of] : lost) named[std::to_string(of.ofThem) + " of " + std::to_string(of.all) + " bars " + name] = of.bars;
    tell(named, "bars_lost");
}

}  // namespace

cmdBarsInOpenings_c::cmdBarsInOpenings_c(const drSelection_t& moving) {
    std::set<int> parts;  // openings go with them
    for (const drSelected_s& entry : moving)
        if (models().dbGetObjectType(entry.id) == DB_PART) parts.insert(entry.id);
    for (const drSelected_s& entry : moving)
        if (const int opening = openingOf(entry); opening && !openings.contains(opening) && !parts.contains(partOf(opening)))
            openings.emplace(opening, barsIn(opening));
}

void cmdBarsInOpenings_c::Tell() const {
    std::set<int> added;
    // Both sets are sorted, as set_difference needs them. What remains are bars that came into the
    // opening; those that stood there before aren't told.
    for (const auto& [opening, before] : openings) std::ranges::set_difference(barsIn(opening), before, std::inserter(added, added.end()));
    tell(added);
}

void cmdBarsInOpenings_c::TellNew(const Ids_t& made) {
    std::set<int> bars;
    for (const int id : made)
        if (models().dbGetObjectType(id) == DB_ANTIMATERIAL && !std::ranges::count(made, partOf(id))) bars.merge(barsIn(id));
    tell(bars);
}

// Gives the share of its length with which the worst of three bars lies in no concrete, 0 for none
// of it and 1 for all. It is also 0 if the bars can't be opened, or if their part has no solid.
double cmdBarsOfParts_c::outsideOf(int id) {
    const std::unique_ptr<coRebar_c> rebar(model::GetCoCreatorInterface()->OpenRebar(id));
    const int part = models().GetFatherOfType(DB_REBAR, id);
    const geometry::SystemScope global({});
    const solids::Solid_t body = solids::GetQueryInterface()->sol_create(part);
    if (!rebar || !body) return 0;
    const std::vector<BarLine_s> bars = rebar->GetBarPolylines();
    if (bars.empty()) return 0;
    double most = 0;
    for (const BarLine_s* bar : {&bars.front(), &bars[bars.size() / 2], &bars.back()}) {  // the others lie between them
        double length = 0, outside = 0;
        std::vector<Stretch_s> leaving;
        for (const Stretch_s& one : stretchesOf({*bar})) {
            const double own = geometry::Distance(one.from, one.to), inside = lengthIn(body, one);
            length += own;
            outside += own - inside;
            // Just the stretches that leave their part by more than 1 are held against the
            // concrete beside it.
            if (own - inside > 1) leaving.push_back(one);
        }
        for (const solids::Solid_t& other : concreteAround(leaving, part))
            for (const Stretch_s& one : leaving) outside -= lengthIn(other, one);
        if (length > 0) most = std::max(most, outside / length);
    }
    return most;
}

cmdBarsOfParts_c::cmdBarsOfParts_c(const Ids_t& parts) {
    // Starts a new operation. What was told in an earlier one would otherwise silence the warning
    // for the same bars now.
    toldOfBared.clear();
    for (const int part : parts)
        for (const int id : models().GetRebars(part)) before.emplace(id, outsideOf(id));
}

cmdBarsOfParts_c::cmdBarsOfParts_c(const drSelection_t& moving)
    : cmdBarsOfParts_c([&] {
          // Several entries of one part give it once. Entries without sub are passed over, as are
          // parts that aren't concrete.
          std::set<int> parts;
          for (const drSelected_s& entry : moving)
              if (entry.sub && models().dbGetObjectType(entry.id) == DB_PART && models().IsConcrete(entry.id)) parts.insert(entry.id);
          return Ids_t(parts.begin(), parts.end());
      }()) {}

void cmdTellShortBars(const model::objects::ShortBars_s& bars) {
    tellLost(bars.fewer);
    tell(std::set<int>(bars.endBeforeEdge.begin(), bars.endBeforeEdge.end()), "bars_short_of_edge");
    tell(std::set<int>(bars.leaveConcrete.begin(), bars.leaveConcrete.end()), "bars_left_outside");
}

void cmdTellCrampedLinks() {
    const auto [fewer, left] = model::objects::TakeCrampedLinks();
    tell(fewer, "links_left_out");
    tell(left, "links_without_room");
}

void cmdTellPartedRows() { tell(model::objects::TakePartedRows(), "bars_parted"); }

void cmdTellBaredStarters() {
    auto [bared, left] = model::objects::TakeBared();
    // Bars that are in both sets are told as bared and not a second time.
    std::erase_if(left, [&](int id) { return bared.contains(id); });
    tell(bared, "starters_bared");
    tell(left, "starters_left_face");
    // Must follow the message, since merge moves the entries out of bared.
    toldOfBared.merge(bared);
}

void cmdBarsOfParts_c::Tell() const {
    // A share of the length, not a measure: bars with 0.05 outside before are told when more than
    // 0.15 is.
    constexpr double noticeable = 0.1;
    std::set<int> outside;
    for (const auto& [id, was] : before)
        if (outsideOf(id) > was + noticeable) outside.insert(id);
    // Must come before the next line, which drops the bars that are put into toldOfBared here.
    cmdTellBaredStarters();
    std::erase_if(outside, [](int id) { return toldOfBared.contains(id); });
    tell(outside, "bars_left_outside");
}

namespace {

constexpr double besideEdge = 150;

// Where bars end or are bent right before it, or the first or last one of a row lies along its edge, and concrete is now
bool leaveGap(const solids::Solid_t& opening, const coRebar_c& bars) {
    std::vector<Stretch_s> beyond;
    const std::vector<BarLine_s> lines = bars.GetBarPolylines();
    // Lengthens each stretch by 150 at both ends. These additions show what lies right behind an
    // end or a bend.
    for (const Stretch_s& one : stretchesOf(lines)) {
        const Vector_c way = geometry::Normalised(one.to - one.from) * besideEdge;
        beyond.insert(beyond.end(), {{one.from, one.from - way}, {one.to, one.to + way}});
    }
    // The middle of its box stands for the place of the opening when the nearest point of a leg is
    // sought.
    const Vector_c middle = (opening->box.min + opening->box.max) / 2;
    for (const BarLine_s* bar : lines.empty() ? std::vector<const BarLine_s*>() : std::vector{&lines.front(), &lines.back()})
        for (const Stretch_s& one : stretchesOf({*bar})) {
            const Vector_c leg = one.to - one.from, way = geometry::Normalised(leg);
            // The point of the leg that is nearest to the middle of the opening. The clamp keeps
            // it on the leg: for a middle at 1400 along a leg of 1000 it is the end at 1000.
            const Vector_c place = one.from + way * std::clamp(geometry::Dot(middle - one.from, way), 0.0, geometry::Length(leg));
            // Two directions square to the leg. The cross product needs an axis that isn't nearly
            // parallel to the leg, so Y takes the place of Z for legs that stand steeper than
            // about 45 degrees.
            const Vector_c aside =
                               geometry::Normalised(geometry::Cross(way, std::abs(way.z) > 0.7 ? Vector_c{0, 1, 0} : Vector_c{0, 0, 1})),
                           other = geometry::Cross(way, aside);
            for (const Vector_c& side : {aside * besideEdge, other * besideEdge}) {
                const Stretch_s before{place, place - side}, behind{place, place + side};  // in both of them: the bar goes through
                // The opening lies on one side and not on the other, so the leg runs along its
                // edge.
                if ((lengthIn(opening, before) > touching) != (lengthIn(opening, behind) > touching))
                    beyond.insert(beyond.end(), {before, behind});
            }
        }
    // Of all these pieces, those count that reach more than 10 into the former opening.
    std::erase_if(beyond, [&](const Stretch_s& one) { return lengthIn(opening, one) <= touching; });
    const std::vector<solids::Solid_t> concrete = concreteAround(beyond, 0);
    return std::ranges::any_of(beyond, [&](const Stretch_s& one) {
        // The piece must lie in one concrete part with more than 149 of its 150. This holds only
        // once the opening is gone, so it has to be asked after the deletion.
        return std::ranges::any_of(concrete, [&](const solids::Solid_t& part) { return lengthIn(part, one) > besideEdge - 1; });
    });
}

}  // namespace

cmdBarsInDeleted_c::cmdBarsInDeleted_c(const drSelection_t& deleted) {
    std::set<int> gone;
    for (const drSelected_s& entry : deleted) gone.insert(entry.id);
    const geometry::SystemScope global({});
    for (const int id : gone) {
        const int opened = models().dbGetObjectType(id) == DB_ANTIMATERIAL ? partOf(id) : 0;
        // If the part goes as well, its opening leaves no concrete behind and isn't noted. The
        // solids are kept here because they can't be made from deleted objects.
        const solids::Solid_t opening = opened && !gone.contains(opened) ? solids::GetQueryInterface()->sol_create(id) : nullptr;
        if (!opening) continue;
        geometry::Extrema_c around = opening->box;
        // Bars that end up to 150 before the opening are wanted as well as those in it.
        around.Grow(besideEdge);
        for (const int near : models().ObjectsInBox(around))
            if (models().dbGetObjectType(near) == DB_REBAR && !gone.contains(near)) besideOpenings[near].push_back(opening);
    }
    for (const int id : gone) {
        if (models().dbGetObjectType(id) != DB_PART || !models().IsConcrete(id)) continue;
        const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(id);
        for (const int near : solid ? models().ObjectsInBox(solid->box) : Ids_t()) {
            const int part = models().dbGetObjectType(near) == DB_REBAR ? models().GetFatherOfType(DB_REBAR, near) : 0;
            // These bars belong to a part that stays, but reach into concrete that goes. Bars that
            // are deleted themselves, or with their part, are left out.
            if (part && !gone.contains(part) && !gone.contains(near)) concrete[near].push_back(solid);
        }
    }
}

void cmdBarsInDeleted_c::Tell() const {
    std::set<int> inTheOpen, inOpenings;  // the latter: which the deleted part had cut into theirs
    const geometry::SystemScope global({});
    for (const auto& [id, bodies] : concrete) {
        const std::unique_ptr<coRebar_c> bars(model::GetCoCreatorInterface()->OpenRebar(id));
        // No part is passed, since the body is that of the deleted part: other concrete that is
        // still there can fill the place. Bars that can't be opened any more are skipped.
        if (bars && std::ranges::any_of(bodies, [&](const solids::Solid_t& body) { return standInTheOpen(body, *bars); }))
            (cmdStandInOpening(id) ? inOpenings : inTheOpen).insert(id);
    }
    tell(inOpenings);
    tell(inTheOpen, "bars_stood_in_deleted");
    std::set<int> ended;
    for (const auto& [id, openings] : besideOpenings) {
        const std::unique_ptr<coRebar_c> bars(model::GetCoCreatorInterface()->OpenRebar(id));
        if (bars && std::ranges::any_of(openings, [&](const solids::Solid_t& opening) { return leaveGap(opening, *bars); }))
            ended.insert(id);
    }
    tell(ended, "bars_ended_at_deleted");
}

cmdCoverOfParts_c::cmdCoverOfParts_c(const Ids_t& parts) {
    for (const int part : parts)
        if (std::array<double, 6> cover{}; models().GetRequiredCover(part, cover.data())) before.emplace(part, cover);
}

void cmdCoverOfParts_c::Tell() const {
    std::set<int> bars;
    for (const auto& [part, was] : before) {
        std::array<double, 6> is{};
        // Parts whose cover is the same to the last digit aren't checked, so a change of other
        // properties brings no warning.
        if (!models().GetRequiredCover(part, is.data()) || is == was) continue;
        // Names all bars that are too near now, also those that were so under the old cover.
        const Ids_t tooNear = coverCheckBarsTooNear(part);
        bars.insert(tooNear.begin(), tooNear.end());
    }
    tell(bars, "bars_have_less_cover");
}

// A little less than 1 leaves room for rounding. As outsideOf gives the worst of three bars, one
// that lies wholly outside is enough.
bool cmdBarsOfParts_c::AreOutside(int bars) { return outsideOf(bars) > 0.99; }

bool cmdStandInOpening(int bars) {
    const std::unique_ptr<coRebar_c> rebar(model::GetCoCreatorInterface()->OpenRebar(bars));
    const int part = models().GetFatherOfType(DB_REBAR, bars);
    const geometry::SystemScope global({});
    return rebar && std::ranges::any_of(models().GetRelated(part, DB_ANTIMATERIAL), [&](int opening) {
               // Asks about the openings that cut the part of the bars. Those in other parts are
               // left to standInOpeningBeyond.
               const solids::Solid_t body = partOf(opening) == part ? solids::GetQueryInterface()->sol_create(opening) : nullptr;
               return body && standInTheOpen(body, *rebar, part);
           });
}

bool cmdLieInOtherConcrete(int bars) { return models().GetFatherOfType(DB_REBAR, bars) && model::objects::OtherConcreteAround(bars); }

void cmdTellBarsWithoutPart(const Ids_t& made) {
    const auto isWithoutPart = [](int id) { return models().dbGetObjectType(id) == DB_REBAR && !models().GetFatherOfType(DB_REBAR, id); };
    if (std::ranges::any_of(made, isWithoutPart)) msgShowWarning("copied_bars_lie_in_no_part");
}

void cmdTellCopiesWithoutLap(const Ids_t& originals, const Ids_t& copies) {
    std::map<std::string, Ids_t> parts;
    // Copies follow the order of the originals and may go through them several times: with 2
    // originals, copy 4 is held against original 0. So originals must not be empty when there are
    // copies.
    for (size_t i = 0; i < copies.size(); ++i)
        if (models().dbGetObjectType(copies[i]) == DB_PART && model::objects::HasLostLapBelow(copies[i], originals[i % originals.size()]))
            parts[textOf(copies[i], "PART", "NAME")].push_back(copies[i]);
    std::map<std::string, Ids_t> named;
    for (const auto& [name, alike] : parts) named[std::to_string(alike.size()) + ' ' + name] = alike;
    tell(named, "copies_lap_with_nothing");
}

void cmdTellCopiedStarters(const Ids_t& made) {
    std::set<int> inOpenings;
    for (const int copy : made) {
        if (models().dbGetObjectType(copy) != DB_PART || !models().IsConcrete(copy)) continue;
        for (const int bars : model::objects::StartersIn(copy)) {
            // Relies on ids that grow: bars with a higher one than the copy came after it.
            const bool hasBrought = bars > copy && !std::ranges::count(made, bars);  // others stood there before, or were selected
            if (hasBrought && cmdStandInOpening(bars)) inOpenings.insert(bars);
        }
    }
    tell(inOpenings);
}

namespace {

enum Misplaced_e { InPlace, InOtherConcrete, OutsideConcrete, InOpening, TooNearToFace, InEachOther, TooNearBeyond, BesideNext };

bool runsInto(const BarLine_s& bar, const BarLine_s& next) {
    constexpr double touch = 0.5;  // those of a bundle lie against each other
    // Bars of 20 and 16 need 17.5 between their axes. At 18 they lie against each other, which is
    // allowed.
    const double least = (bar.diameter + next.diameter) / 2 - touch;
    for (size_t i = 1; i < bar.points.size(); ++i)
        for (size_t j = 1; j < next.points.size(); ++j)
            if (geometry::DistanceOfSegments(bar.points[i - 1], bar.points[i], next.points[j - 1], next.points[j]) < least) return true;
    return false;
}

bool standInEachOther(int group) {
    const std::unique_ptr<coRebar_c> rebar(model::GetCoCreatorInterface()->OpenRebar(group));
    const std::vector<BarLine_s> bars = rebar ? rebar->GetBarPolylines() : std::vector<BarLine_s>();
    // Compares each bar with the next one of its row. A group with one bar or none gives false.
    return std::ranges::adjacent_find(bars, runsInto) != bars.end();
}

Ids_t otherConcreteNear(int bars, double within) {
    geometry::Extrema_c box;
    if (!models().GetExtrema(bars, 0, box)) return {};
    box.Grow(within);
    Ids_t parts = models().ObjectsInBox(box);
    const int own = models().GetFatherOfType(DB_REBAR, bars);
    std::erase_if(parts, [own](int id) { return id == own || models().dbGetObjectType(id) != DB_PART || !models().IsConcrete(id); });
    return parts;
}

// As starters do in the door of the wall above
bool standInOpeningBeyond(int bars) {
    const std::unique_ptr<coRebar_c> rebar(model::GetCoCreatorInterface()->OpenRebar(bars));
    const geometry::SystemScope global({});
    // Looks at the openings of other concrete that the box of the bars meets, where
    // cmdStandInOpening stays with their own part.
    return rebar && std::ranges::any_of(otherConcreteNear(bars, 0), [&](int part) {
               return std::ranges::any_of(models().GetRelated(part, DB_ANTIMATERIAL), [&](int opening) {
                   const solids::Solid_t body = partOf(opening) == part ? solids::GetQueryInterface()->sol_create(opening) : nullptr;
                   return body && standInTheOpen(body, *rebar, part);
               });
           });
}

// Starters that were meant for the wall above, and stand in the air before its face
bool passBesideNext(int bars) {
    constexpr double near = 100, shortestLap = 10;  // the latter in diameters
    const std::unique_ptr<coRebar_c> rebar(model::GetCoCreatorInterface()->OpenRebar(bars));
    const geometry::SystemScope global({});
    std::vector<solids::Solid_t> others;
    for (const int part : otherConcreteNear(bars, near)) others.push_back(solids::GetQueryInterface()->sol_create(part));
    const solids::Solid_t own = solids::GetQueryInterface()->sol_create(models().GetFatherOfType(DB_REBAR, bars));
    // Parts without a solid are taken out first, so the lambdas below needn't test for it.
    std::erase(others, nullptr);
    if (!rebar || !own || others.empty()) return false;
    const auto passes = [&](const BarLine_s& bar) {
        const std::vector<Stretch_s> legs = stretchesOf({bar});
        // Just the first and the last leg can be the free end of a starter.
        return !legs.empty() && std::ranges::any_of(std::array{legs.front(), legs.back()}, [&](const Stretch_s& leg) {
            const double length = geometry::Distance(leg.from, leg.to), inside = lengthIn(own, leg);
            // The leg must begin in its own part and stand out of it by at least ten diameters,
            // which is 160 for a bar of 16. Shorter ends weren't going to lap with anything.
            if (inside < 1 || length - inside < shortestLap * bar.diameter) return false;
            // The end whose first millimetre lies in its own part is the foot, and the tip is the
            // other one. It is drawn back by 1, so that a piece from there to the end still lies
            // within the bar.
            const Vector_c way = (leg.to - leg.from) / length,
                           tip = lengthIn(own, {leg.from, leg.from + way}) > 0.5 ? leg.to - way : leg.from + way,
                           aside =
                               geometry::Normalised(geometry::Cross(way, std::abs(way.z) > 0.7 ? Vector_c{0, 1, 0} : Vector_c{0, 0, 1})),
                           across = geometry::Cross(way, aside);
            const auto isIn = [&](const Vector_c& to) {
                return std::ranges::any_of(others, [&](const solids::Solid_t& other) { return lengthIn(other, {tip, to}) > 0.5; });
            };
            // The tip is in other concrete already, so the bar has found its part.
            if (isIn(tip + way)) return false;
            // Feels 100 to each of the four sides. Other concrete there means that the bar passes
            // before its face.
            return std::ranges::any_of(std::array{aside, -aside, across, -across},
                                       [&](const Vector_c& to) { return isIn(tip + to * near); });
        });
    };
    const std::vector<BarLine_s> lines = rebar->GetBarPolylines();
    // More than half must pass: 3 of 5 bars are enough, 2 of 4 aren't.
    return 2 * std::ranges::count_if(lines, passes) > std::ssize(lines);  // the first of a row may well lie beside a wall that crosses it
}

class Places_c {
public:
    // Gives the first reason that holds, so bars get one message though several might fit. The
    // order therefore decides which: bars outside all concrete aren't also told of their cover.
    Misplaced_e Of(int bars) {
        if (cmdLieInOtherConcrete(bars)) return InOtherConcrete;
        if (cmdBarsOfParts_c::AreOutside(bars)) return OutsideConcrete;
        if (cmdStandInOpening(bars) || standInOpeningBeyond(bars)) return InOpening;
        if (standInEachOther(bars)) return InEachOther;
        // The check runs once for each part, and its result serves the other groups in it. An
        // object of this class must therefore not be kept across a change to the model.
        const auto [known, isNew] = tooNear.try_emplace(models().GetFatherOfType(DB_REBAR, bars));
        if (isNew) known->second = coverCheckBarsTooNear(known->first);
        if (std::ranges::count(known->second, bars)) return TooNearToFace;
        return coverCheckLacksBeyond(bars) ? TooNearBeyond : passBesideNext(bars) ? BesideNext : InPlace;
    }

private:
    std::map<int, Ids_t> tooNear;  // by part
};

int partOfBars(int id) { return models().dbGetObjectType(id) == DB_REBAR ? models().GetFatherOfType(DB_REBAR, id) : 0; }

const char* messageOf(Misplaced_e how) {
    switch (how) {
        case TooNearToFace: return "bars_have_less_cover";
        case InEachOther: return "bars_stand_in_each_other";
        case InOpening: return "bars_stand_in_opening";
        case TooNearBeyond: return "bars_have_less_cover_beyond";
        case BesideNext: return "bars_pass_beside_next";
        // Serves both InOtherConcrete and OutsideConcrete. InPlace doesn't get here, as the
        // callers drop it before.
        default: return "bars_left_concrete";
    }
}

void tellChanged(const std::map<Misplaced_e, std::set<int>>& bars) {
    for (const auto& [how, ids] : bars) tell(ids, messageOf(how));
}

}  // namespace

namespace {

bool liesAnyInside(int group) {
    const std::unique_ptr<coRebar_c> rebar(model::GetCoCreatorInterface()->OpenRebar(group));
    const geometry::SystemScope global({});
    const solids::Solid_t body = solids::GetQueryInterface()->sol_create(partOfBars(group));
    const std::vector<BarLine_s> bars = rebar ? rebar->GetBarPolylines() : std::vector<BarLine_s>();
    // One stretch of any bar with more than 1 in its part is enough. Without a solid the answer is
    // no.
    return body && std::ranges::any_of(bars, [&](const BarLine_s& bar) {
               return std::ranges::any_of(stretchesOf({bar}), [&](const Stretch_s& one) { return lengthIn(body, one) > 1; });
           });
}

}  // namespace

void cmdTellMisplacedBars(int bars) {
    switch (const Misplaced_e how = Places_c().Of(bars)) {
        case InPlace: break;
        case InOtherConcrete: msgShowWarning("bars_lie_in_other_concrete", textOf(partOfBars(bars), "PART", "NAME")); break;
        case OutsideConcrete:
            // OutsideConcrete comes from the worst of three bars, so others of the group may still
            // lie inside. The message depends on that.
            msgShowWarning(liesAnyInside(bars) ? "some_bars_lie_outside" : "bars_lie_in_no_concrete",
                           textOf(partOfBars(bars), "PART", "NAME"));
            break;
        default: tell({bars}, messageOf(how));
    }
}

namespace {

std::vector<BarLine_s> linesOf(int group) {
    // Lines from before and after a change are compared, so they must be read in one system.
    const geometry::SystemScope global({});
    const std::unique_ptr<coRebar_c> rebar(model::GetCoCreatorInterface()->OpenRebar(group));
    return rebar ? rebar->GetBarPolylines() : std::vector<BarLine_s>();
}

bool runInto(const std::vector<BarLine_s>& bars, const std::vector<BarLine_s>& others) {
    return std::ranges::any_of(bars, [&](const BarLine_s& bar) {
        return std::ranges::any_of(others, [&](const BarLine_s& other) { return runsInto(bar, other); });
    });
}

}  // namespace

namespace {

std::vector<double> coversOf(int group) {
    db_rebar_s record;
    if (!models().ReadObjectRecord(group, DB_REBAR, record)) return {};
    // tellNextLayers compares these lists as a whole, so the order must be the same at each call.
    // Bars that can't be read give an empty list.
    std::vector<double> covers = record.onPlaneOffsets;
    covers.insert(covers.end(), {record.fromPlaneOffset, record.secondFromPlaneOffset});
    return covers;
}

}  // namespace

cmdChangedBars_c::cmdChangedBars_c(Ids_t selected) {
    // The search for the part below needs the ids in order. Bars whose part is selected with them
    // aren't noted.
    std::ranges::sort(selected);
    Places_c places;
    for (const int id : selected)
        if (const int part = partOfBars(id); part && !std::ranges::binary_search(selected, part)) {
            before.emplace(id, places.Of(id));
            linesBefore.emplace(id, linesOf(id));
            coversBefore.emplace(id, coversOf(id));
        }
}

// Covers count from the face, so thicker bars reach into the layer that lay against them, and so do those that get more cover.
void cmdChangedBars_c::tellNextLayers() const {
    std::set<int> reachedByThicker, reachedByCover;
    for (const auto& [id, were] : linesBefore) {
        const std::vector<BarLine_s> are = linesOf(id);
        if (are.empty() || were.empty()) continue;
        // The first bar stands for the whole group.
        const bool areThicker = are[0].diameter > were[0].diameter;
        // Bars that are neither thicker nor have other covers are skipped, even if they moved for
        // another reason.
        if (!areThicker && coversOf(id) == coversBefore.at(id)) continue;
        std::set<int>& reached = areThicker ? reachedByThicker : reachedByCover;
        for (const int other : models().GetRelated(partOfBars(id), DB_REBAR)) {
            // Bars already named as reached don't name others in turn, so two layers that grew
            // together are told of once.
            if (other == id || reached.contains(id)) continue;
            const auto changed = linesBefore.find(other);
            const std::vector<BarLine_s> beside = linesOf(other);
            // Told if they run into each other now and didn't before. For the state before, a
            // layer that was changed as well is taken with its old lines, any other one with its
            // present ones.
            if (runInto(are, beside) && !runInto(were, changed == linesBefore.end() ? beside : changed->second)) reached.insert(other);
        }
    }
    tell(reachedByThicker, "thicker_bars_reach_next_layer");
    tell(reachedByCover, "bars_reach_next_layer");
}

cmdChangedBars_c::cmdChangedBars_c(const drSelection_t& selected)
    : cmdChangedBars_c([&] {
          Ids_t ids;
          for (const drSelected_s& entry : selected) ids.push_back(entry.id);
          return ids;
      }()) {}

void cmdChangedBars_c::Tell() const {
    Places_c places;
    std::map<Misplaced_e, std::set<int>> changed;
    for (const auto& [id, was] : before)
        if (const Misplaced_e is = partOfBars(id) ? places.Of(id) : InPlace; is != InPlace && is != was) changed[is].insert(id);
    tellChanged(changed);
    tellNextLayers();
}

void cmdChangedBars_c::TellCopies(const Ids_t& copies) const {
    // Without bars noted from before there is nothing to compare the copies with, and nothing is
    // told.
    if (before.empty()) return;
    Places_c places;
    std::map<Misplaced_e, std::set<int>> misplaced;
    for (const int id : copies)
        if (const Misplaced_e is = partOfBars(id) ? places.Of(id) : InPlace; is != InPlace) misplaced[is].insert(id);
    // Drops a whole kind if one of the originals had it: when an original stood in an opening,
    // copies in openings are no news.
    for (const auto& [id, was] : before) misplaced.erase(Misplaced_e(was));
    tellChanged(misplaced);
}
