// The dimensions that a view of a part or an assembly gets by itself: where the lines stand that tell what there is to tell.

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <limits>
#include <map>
#include <numbers>
#include <optional>
#include <set>
#include <span>

#include "corpa/model/model.h"
#include "corpa/objects/profile_data.h"
#include "geometry/vector_math.h"
#include "plana/callbacks.h"
#include "plana/classes/dimensions.h"
#include "plana/firm_options.h"
#include "plana/making/alike.h"
#include "plana/making/along_arc.h"
#include "plana/making/chain_texts.h"
#include "plana/making/hand_places.h"
#include "plana/making/making.h"
#include "plana/making/notes.h"
#include "plana/making/plan_room.h"
#include "plana/making/recesses.h"
#include "plana/making/round_walls.h"
#include "plana/making/settings.h"
#include "plana/making/single_parts.h"
#include "plana/making/source_settings.h"
#include "plana/making/turn_count.h"
#include "plana/making/what_to_dimension.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/text_store.h"
#include "plana/view_bits.h"
#include "plana/view_map.h"

using geometry::Dot;
using geometry::Extrema_c;

namespace drawings {

namespace {

using Axis_t = double Vector_c::*;
// Pointers to members, so that one piece of code serves both directions: `f.point.*axis` is the
// place of a point along its chain.
constexpr Axis_t X = &Vector_c::x, Y = &Vector_c::y;
constexpr double same = 0.05;                                                // millimetres of the model
// Points closer together than this count as one place. With imperial units that is 25.4 / 32,
// about 0.79 mm, otherwise 0.05.
double leastTold() { return boolOption("QZ_IMPERIAL") ? 25.4 / 32 : same; }  // less would read 0"

// The file is applied to a handle that holds a copy of the fields. With an empty name, or if the
// file can't be applied, the dimension comes back as it was.
drDimension_s styled(const drDimension_s& d, const std::string& file) {  // with the dimension properties of a file
    drStraightDimension_c handle;
    handle.Fields().Assign(d);
    return !file.empty() && callbacks().ApplyDimensionAttributeFile(file, handle, nullptr) ? handle.Fields() : d;
}

constexpr int angle = 3, radius = 4, curved = 5;  // main types

// Takes the reference colours and height where they differ from those of ordinary lines. Equal
// ones are not assigned, so that these fields keep what patternOf gave them.
drDimension_s checkPatternOf(const drDrawing_s& d) {  // of whole assemblies
    drDimension_s like = patternOf(d.dimensions);
    const drDimensionSettings_s& s = d.dimensions;
    if (d.kind != KIND_ASSEMBLY) return like;
    if (s.ReferenceDimensionColor != s.dim_line_colour) like.line_colour = s.ReferenceDimensionColor;  // its own: it stays
    if (s.ReferenceTextColor != s.dim_text_colour) like.text_colour = s.ReferenceTextColor;
    if (s.ReferenceTextHeight != s.dim_text_height) like.text_height = s.ReferenceTextHeight;
    return like;
}

// The set goes in first because the dimension needs its id, then the dimension, and then the set
// is updated with its member. `d` is changed: afterwards it carries its new id, which figureSet
// uses for its attribute. 0 means that one of the two could not be inserted.
int setOfOne(int world, drDimension_s& d) {
    drDimensionSet_s set;
    set.view = d.view = world;
    if (!state().current->Insert(set)) return 0;
    d.id = d.state = 0;
    d.set = set.id;
    if (!state().current->Insert(d)) return 0;
    set.members = {d.id};
    state().current->store.Update(set);
    all().PostEvent(GR_E_REBUILD, 0, d.id, world, GR_O_DIMENSION);
    return set.id;
}

}  // namespace

// All points get the one word of the turn and the same part. TakeAsMade recognises a figure by
// just these two, objects[0] and bases[0].word, so they have to go in here.
int figureSet(int world, int part, const Turn_s& turn, drDimension_s d) {
    d.centre = d.reference = turn.centre;
    d.points = turn.points;
    for (const Vector_c& p : turn.points) {
        d.bases.push_back({p, turn.word});
        d.objects.push_back(part);
    }
    const int set = setOfOne(world, d);
    if (set && !turn.IsAngle()) state().current->store.SetAttribute(d.id, turnCountName, turn.count);
    return set;
}

// Expects the two legs first and the corner last. The corner becomes the centre and the reference,
// the first two become the measured points, and all of them go into the bases and objects.
int angleSet(int world, const std::vector<Feature_s>& points, double distance, drDimension_s d) {
    d.main_type = angle;
    d.sub_type.Take(1);
    d.distance = distance;
    d.centre = d.reference = points.back().point;
    for (const Feature_s& f : points) {
        d.bases.push_back({f.point, f.word});
        d.objects.push_back(f.object);
    }
    for (size_t i = 0; i < 2; ++i) d.points.push_back(points[i].point);
    return setOfOne(world, d);
}

namespace {

// The direction in the model in whole thousandths, turned so that its first component above half
// is positive: {-1, 0, 0} and {1, 0, 0} both give {1000, 0, 0}. A zero vector stays {0, 0, 0}, and
// under this key whatIsTold and TakeAsMade file the figures that have no straight direction.
std::array<int, 3> lineInModel(const drView_s& view, const Vector_c& along) {  // the same whichever way it is followed
    Vector_c way = geometry::TransformDirection(systemOf(view.system).toGlobal, along) * 1000;
    const double first = std::abs(way.x) > 0.5 ? way.x : std::abs(way.y) > 0.5 ? way.y : way.z;
    if (first < 0) way = way * -1;
    return {int(std::lround(way.x)), int(std::lround(way.y)), int(std::lround(way.z))};
}

// Holds what ToTell_s has found for one view, as chains, skewed groups and figures, and does one
// of three things with it: Make draws it, Measure lists it, and TakeAsMade notes it as had without
// drawing. They are tied together by the note under Key(), a string with the NameOf of each thing.
// Whoever changes what goes into a name makes the stored notes worthless, and lines that were
// deleted by hand come back.
class Dimensioner_c : ToTell_s {
public:
    Dimensioner_c(const drView_s& view, const drDrawing_s& d)
        : ToTell_s(whatToTell(view, d.dimensioning)),
          view(view),
          map(view),
          settings(d.dimensioning),
          pattern(styled(patternOf(d.dimensions), settings.aStraightDimensionsAttributeName)),
          anglePattern(styled(patternOf(d.dimensions, angle), settings.aAngleDimensionsAttributeName)),
          overallPattern(styled(patternOf(d.dimensions), settings.aCheckDimensionsAttributeName)),
          checkPattern(styled(checkPatternOf(d), settings.aCheckDimensionsAttributeName)),
          typeAlongX(typeInX(d)),
          angleType(d.dimensions.angle_dim_type),
          step(std::clamp(pattern.spacing / 2, 5.0, 20.0)),
          isLeftOut(pattern) {}

    void IgnoreMarks() { chainTexts.IgnoreMarks(); }

    // Chains that were wanted just so before are not made again with `onlyNew`: the user may have deleted them.
    void Make(bool onlyNew) {
        // Read before anything is changed, since the note under the same key is overwritten
        // further down.
        const Told_c told(Key());
        // Names stand between blanks, so that Holds doesn't find 12 within 123. A view that wants
        // nothing still notes one blank, which tells it from a view without a note: Measure treats
        // these two differently.
        std::string wanted = " ";
        const std::vector<AlikeSet_s> gone = onlyNew ? DeleteGroupsOfOthers() : std::vector<AlikeSet_s>();
        // Listed after the outdated groups are gone and before anything new is made.
        // DeleteRepeated tells old lines from new ones by this list.
        const Ids_t old = all().GetObjectIds(GR_O_DIM_SET, view.world);
        // The chain that takes the place of a deleted group is made even if its name is known. It
        // has to be of the same kind and share at least one item with that group.
        const auto replacesOne = [&](const Chain_s& chain) {
            return std::ranges::any_of(gone, [&](const AlikeSet_s& old) {
                return old.kind == chain.alike.kind && std::ranges::find_first_of(old.items, chain.alike.items) != old.items.end();
            });
        };
        const std::vector<LostPoint_s> lost = onlyNew ? lostPoints(view.id) : std::vector<LostPoint_s>();
        // A chain is also made again if one of its points lies where a line has lost its point: in
        // the same direction, with a word of the same sort, and less than 0.05 away. Overall
        // chains are left out of this.
        const auto lostItsLine = [&](const Chain_s& chain) {  // which told of something else in the same place, too
            return chain.kind != Chain_s::Overall && std::ranges::any_of(chain.points, [&](const Feature_s& f) {
                       return std::ranges::any_of(lost, [&](const LostPoint_s& p) {
                           return p.isInX == (chain.axis == X) && p.word == likeWord(f.word) && std::abs(p.at - f.point.*chain.axis) < same;
                       });
                   });
        };
        // Has a side effect: it adds the name to the new note. Therefore it stands first in each
        // condition below; behind an `||` or `&&` it might be skipped, and the thing would be
        // forgotten and made as new the next time.
        const auto isNew = [&](const auto& thing) {
            wanted += NameOf(thing) + ' ';
            return !onlyNew || !told.Holds(thing);
        };
        for (const Chain_s& chain : chains)
            if (isNew(chain) || replacesOne(chain) || lostItsLine(chain))
                std::ranges::for_each(Divided(chain), [this](const Chain_s& one) { Make(one); });
        // A skewed group with an unknown name may still be told, by a line that has moved along
        // with its parts. Its name is noted all the same.
        for (const Skewed_s& group : skewed)
            if (isNew(group) && !(onlyNew && IsTold(group))) Make(group);
        for (const Figure_s& figure : figures)
            if (isNew(figure)) Make(figure);
        // The new note replaces the old one and holds the things that were skipped, too. So a line
        // that the user has deleted stays deleted as long as its chain keeps its name.
        state().current->store.SetMeta(Key(), wanted);
        // Lost points count for one run. A full run has made its chains without asking for them,
        // so they are done with there, too.
        state().current->store.SetMeta(keyOf(Note_e::LostPoints, view.id), std::nullopt);
        // Has to come last, since it compares the old lines with those that this run has made.
        if (onlyNew) DeleteRepeated({old.begin(), old.end()});
    }

    // Adds to `found`, by object and direction, the words of the points that are shown. A view
    // without a note counts as showing everything it would tell; one with a note counts just for
    // what it has had.
    void Measure(Measured_t& found) const {
        const Told_c told(Key());
        const auto add = [&](const auto& thing, int direction, const std::vector<Feature_s>& points) {
            if (!told.IsEmpty() && !told.Holds(thing)) return;
            for (const Feature_s& f : points)
                if (f.word >= FIRST_BOLT) found[{f.object, direction}].insert(f.word);  // every part has ends
        };
        for (const Chain_s& chain : chains) add(chain, DirectionOf(chain), chain.points);
        for (const Skewed_s& group : skewed) add(group, ASKEW, group.points);
        for (const Figure_s& figure : figures) add(figure, TURNED, {{figure.part, figure.turn.word, {}}});
    }

    // Replaces the note of the view, so that the next Make with `onlyNew` leaves out what is named
    // here. What fails the tests below remains unnamed and is made then.
    void TakeAsMade(const std::set<int>& objects, const Measured_t& here, const Measured_t* byPattern, const Along_t& lost) const {
        std::string known = " ";
        const auto isOfThem = [&](int direction, const Vector_c& along, const std::vector<Feature_s>& points) {
            const std::array<int, 3> line = lineInModel(view, along);
            const auto isOfFirst = [&points](const Feature_s& f) { return f.object == points.front().object; };
            // Two or more points, all on one object. For these the entries of `lost` with a third
            // value of true count as well, which whatIsTold makes for dimensions whose first two
            // points are on the same object.
            const bool isWhole = points.size() > 1 && std::ranges::all_of(points, isOfFirst);
            return std::ranges::all_of(points, [&](const Feature_s& f) {
                if (lost.contains({f.object, line}) || (isWhole && lost.contains({f.object, line, true}))) return false;
                const auto own = here.find({f.object, direction});
                // Without a pattern, for ends, or where nothing was measured here, it is enough
                // that the object is one of `objects`. Otherwise the pattern has to have at least
                // as many words for the same object and direction: with three holes there and four
                // here the chain stays unnamed and is made.
                if (!objects.contains(f.object) || !byPattern || own == here.end() || f.word < FIRST_BOLT)
                    return objects.contains(f.object);
                const auto its = byPattern->find(own->first);
                return its != byPattern->end() && its->second.size() >= own->second.size();
            });
        };
        // Of five points two that are met give true, and all five give false. If none is met, it
        // depends on whether the chain has a corner of a cut.
        const auto isToldInPart = [this](const Chain_s& chain) {  // or it is a cut, and not told at all
            const std::vector<drDimension_s> existing = Existing(chain.axis);
            const auto isTold = [&](const Feature_s& f) {
                return std::ranges::any_of(existing, [&](const drDimension_s& d) { return Meets(d, f, chain.axis); });
            };
            const auto count = std::ranges::count_if(chain.points, isTold);
            const bool isOfCuts = std::ranges::any_of(chain.points, [](const Feature_s& f) { return f.word >= FIRST_CUT_CORNER; });
            return count ? count < std::ssize(chain.points) : isOfCuts;
        };
        // A figure is recognised by its part and the word of its turn, wherever it stands now.
        const auto isThere = [this](const Figure_s& figure) {
            return std::ranges::any_of(all().GetObjectIds(GR_O_DIMENSION, view.world), [&](int id) {
                const auto* d = state().current->store.Get<drDimension_s>(id);
                return d && !d->objects.empty() && !d->bases.empty() && d->objects[0] == figure.part &&
                       d->bases[0].word == figure.turn.word;
            });
        };
        // Without a pattern the lines in the view decide, too: a chain that is told in part is not
        // named, so that the next run completes it.
        for (const Chain_s& chain : chains) {
            Vector_c along;
            along.*chain.axis = 1;
            if (isOfThem(DirectionOf(chain), along, chain.points) && (byPattern || !isToldInPart(chain))) known += NameOf(chain) + ' ';
        }
        for (const Skewed_s& group : skewed)
            if (isOfThem(ASKEW, group.along, group.points)) known += NameOf(group) + ' ';
        // A figure that stands in the view is named without further tests. The others need a
        // pattern, and their direction is left zero to match the key that whatIsTold gives to
        // angles and radii.
        for (const Figure_s& figure : figures)
            if (isThere(figure) || (byPattern && isOfThem(TURNED, {}, {{figure.part, figure.turn.word, {}}})))
                known += NameOf(figure) + ' ';
        state().current->store.SetMeta(Key(), known);
    }

private:
    // The second half of the keys in Measured_t. The first two are directions of the view, not of
    // the model.
    enum Direction_e { ALONG_X, ALONG_Y, ASKEW, TURNED };
    static int DirectionOf(const Chain_s& chain) { return chain.axis == X ? ALONG_X : ALONG_Y; }

    // Deletes the marked sets that fit none of the present chains any more and returns their
    // marks, by which Make finds the chains that replace them. Sets without update_grouping or
    // without a mark are left alone.
    std::vector<AlikeSet_s> DeleteGroupsOfOthers() const {  // lines of things that were alike when they were made
        std::vector<AlikeSet_s> gone;
        for (const int id : all().GetObjectIds(GR_O_DIM_SET, view.world)) {
            const auto* set = state().current->store.Get<drDimensionSet_s>(id);
            const AlikeSet_s alike = set && set->update_grouping ? readAlike(id) : AlikeSet_s();
            if (!alike.kind || std::ranges::any_of(chains, [&](const Chain_s& chain) { return chain.alike.IsOfSame(alike); })) continue;
            all().DeleteObjectById(id);
            gone.push_back(alike);
        }
        return gone;
    }

    // Made of the axis and, for each point in its order, the object, the word and the place along
    // the axis in tenths. A part that moves along the axis by a millimetre gets a new name; one
    // that moves across it keeps its old one.
    static std::string NameOf(const Chain_s& chain) {
        uint64_t hash = chain.axis == X;
        for (const Feature_s& f : chain.points)
            for (const long number : {long(f.object), long(f.word), std::lround(f.point.*chain.axis * 10)})
                hash = hash * 1099511628211u + static_cast<uint64_t>(number);
        return std::to_string(hash);
    }
    // Borrows the hash of a chain along x, so of the places just x goes in. The letter in front
    // keeps the name apart from that of a chain with the same points.
    static std::string NameOf(const Skewed_s& group) {
        Chain_s like{Chain_s::OfOne, X, group.points};
        if (group.isAngle || group.isAlongArc)  // it follows its parts wherever they go
            for (Feature_s& f : like.points) f.point = {};
        return (group.isAngle ? 'a' : group.isAlongArc ? 'c' : 's') + NameOf(like);
    }
    // Part 17 with word 4 gives "f17.4". No place is in it, so a bend that moves keeps its name.
    static std::string NameOf(const Figure_s& figure) { return 'f' + std::to_string(figure.part) + '.' + std::to_string(figure.turn.word); }

    class Told_c {  // what a view has had, maybe when other objects stood in the places of those that it shows now
    public:
        // The former objects are looked up by the names, so these have to be read first. For each
        // pair the first corner of its cut is kept as well, because the words of cut corners
        // differ from cut to cut.
        explicit Told_c(const std::string& key) {
            const model::store::Value_t stored = state().current->store.Meta(key, std::string());
            if (const auto* text = std::get_if<std::string>(&stored)) names = *text;
            objects = formerObjects(names);
            for (const auto& [now, before] : objects) cuts[firstCornerOf(now)] = firstCornerOf(before);
        }
        bool IsEmpty() const { return names.empty(); }
        // Asks for the name as it is now, then for the name it would have had with the former
        // objects. Thus a part that was replaced by another in the same place doesn't get its
        // lines twice.
        template <class Thing>
        bool Holds(const Thing& thing) const {
            const auto isThere = [this](const std::string& name) { return names.find(' ' + name + ' ') != std::string::npos; };
            return isThere(NameOf(thing)) || (!objects.empty() && isThere(NameOf(AsBefore(thing))));
        }

    private:
        // Changes its own copy. Chains and skewed groups have points to translate; a figure has
        // one part and one word instead, and the `requires` tells them apart.
        template <class Thing>
        Thing AsBefore(Thing thing) const {
            if constexpr (requires { thing.points; })
                for (Feature_s& f : thing.points) AsBefore(f.object, f.word);
            else
                AsBefore(thing.part, thing.turn.word);
            return thing;
        }
        void AsBefore(int& object, int& word) const {
            if (const auto known = objects.find(object); known != objects.end()) object = known->second;
            word = wordOfOther(word, cuts);
        }

        std::string names;
        std::map<int, int> objects, cuts;  // now and before; cuts by the words of their first corners
    };
    std::string Key() const { return keyOf(Note_e::Chains, view.id); }

    // Straight dimensions with two points that measure along the axis: their direction stands at
    // right angles to what they measure, so its part along the axis is zero. The records are
    // copies and stay valid when their sets are deleted.
    std::vector<drDimension_s> Existing(Axis_t axis) const {
        std::vector<drDimension_s> found;
        for (const int id : all().GetObjectIds(GR_O_DIMENSION, view.world))
            if (drDimension_s d; all().ReadRecord(id, d) && d.main_type <= 2 && d.points.size() == 2 && std::abs(d.direction.*axis) < 1e-6)
                found.push_back(d);
        return found;
    }

    // Places are compared in twentieths, as 0.05 is the smallest step that counts. The sort is
    // stable, so of several points in one place the one that the group names first is kept.
    static std::vector<Feature_s> InOrder(const Skewed_s& group) {  // each place once
        std::vector<Feature_s> points = group.points;
        const auto place = [&](const Feature_s& f) { return std::lround(Dot(f.point, group.along) * 20); };
        std::ranges::stable_sort(points, {}, place);
        points.erase(std::ranges::unique(points, {}, place).begin(), points.end());
        return points;
    }

    // Compares the corner and the slopes of the two legs in their order, but not how long the legs
    // are. The remainder takes care of the jump at half a turn: 3.1415 and -3.1415 differ by
    // 6.283, which comes down to about 0.0002.
    bool IsAngleTold(const Skewed_s& group) const {  // of another plate, which lies before or behind this one
        const auto slopeOf = [](const Vector_c& leg, const Vector_c& corner) { return std::atan2(leg.y - corner.y, leg.x - corner.x); };
        return std::ranges::any_of(all().GetObjectIds(GR_O_DIMENSION, view.world), [&](int id) {
            const auto* d = state().current->store.Get<drDimension_s>(id);
            const Vector_c& corner = group.points.back().point;
            if (!d || d->main_type != angle || d->points.size() != 2 || geometry::Distance(d->centre, corner) > leastTold()) return false;
            return std::ranges::equal(d->points, std::span(group.points).first(2), [&](const Vector_c& p, const Feature_s& f) {
                return std::abs(std::remainder(slopeOf(p, d->centre) - slopeOf(f.point, corner), 2 * std::numbers::pi)) < 0.001;
            });
        });
    }

    // A line that has followed its parts is where it was, and measures them still.
    bool IsTold(const Skewed_s& group) const {
        if (group.isAngle) return IsAngleTold(group);
        // No search for arcs: one with an unknown name is made.
        if (group.isAlongArc) return false;
        // Gathered by set, because one line of several dimensions tells the group together. Points
        // of different sets are not added up.
        std::map<int, std::vector<Feature_s>> measured;  // by set
        for (const int id : all().GetObjectIds(GR_O_DIMENSION, view.world))
            if (const auto* d = state().current->store.Get<drDimension_s>(id);
                d && d->main_type <= 2 && std::abs(Dot(geometry::Normalised(d->direction), group.along)) < 1e-4)
                for (size_t i = 0; i < d->points.size(); ++i)
                    measured[d->set].push_back({i < d->objects.size() ? d->objects[i] : 0, 0, d->points[i]});
        return std::ranges::any_of(measured, [&](const auto& set) {
            return std::ranges::all_of(InOrder(group), [&](const Feature_s& f) {
                const auto isAt = [&](const Feature_s& other) {  // or at another corner of the same part that tells as much
                    // On the same object just the way along the group counts. A point of another
                    // object has to lie at the same spot of the view, in x and y.
                    const Vector_c way = other.point - f.point;
                    return (other.object == f.object ? std::abs(Dot(way, group.along)) : std::hypot(way.x, way.y)) < leastTold();
                };
                return std::ranges::any_of(set.second, isAt);
            });
        });
    }

    // Those that tell nothing but what the new lines tell, too. Lines made by hand stay.
    void DeleteRepeated(const std::set<int>& old) const {
        // A line is repeated if a set that is not in `old` has a dimension from the same start to
        // the same end along the axis. A set that isSetKept reports is spared.
        for (const Axis_t axis : {X, Y}) {
            const std::vector<drDimension_s> existing = Existing(axis);
            const auto tellSame = [axis](const drDimension_s& a, const drDimension_s& b) {
                const auto [from, to] = std::minmax({a.points[0].*axis, a.points[1].*axis});
                const auto [otherFrom, otherTo] = std::minmax({b.points[0].*axis, b.points[1].*axis});
                return std::abs(from - otherFrom) < leastTold() && std::abs(to - otherTo) < leastTold();
            };
            // Starts as true for a set, and one dimension without a counterpart makes it false: a
            // set goes as a whole or not at all.
            std::map<int, bool> isRepeated;  // by set
            for (const drDimension_s& d : existing)
                if (old.contains(d.set))
                    isRepeated.try_emplace(d.set, true).first->second &= std::ranges::any_of(
                        existing, [&](const drDimension_s& other) { return !old.contains(other.set) && tellSame(d, other); });
            for (const auto& [set, repeated] : isRepeated)
                if (repeated && !isSetKept(set)) all().DeleteObjectById(set);
        }
    }

    // The place along the axis has to agree, and then the sort of thing. A centre is met by
    // another centre or by a point of the same object, any other point by an object of the same
    // type in the model.
    static bool Meets(const drDimension_s& d, const Feature_s& f, Axis_t axis) {
        const auto typeOf = [](int object) { return model().Find(object) ? model().Find(object)->type : 0; };
        const auto isMiddle = [&d](size_t i) { return i < d.bases.size() && d.bases[i].word == CENTRE; };
        for (size_t i = 0; i < d.points.size() && i < d.objects.size(); ++i)
            if (std::abs(d.points[i].*axis - f.point.*axis) < leastTold() &&
                (f.word == CENTRE ? isMiddle(i) || d.objects[i] == f.object : typeOf(d.objects[i]) == typeOf(f.object)))
                return true;  // rungs lie behind each other
        return false;
    }

    // The user's own dimensions measure each two neighbours of the chain.
    bool IsMadeByHand(const Chain_s& chain, const std::vector<drDimension_s>& byHand) const {
        const std::vector<Feature_s> points =
            byHand.empty() ? std::vector<Feature_s>() : Completed(chain, chain.axis == X ? Vector_c{0, 1, 0} : Vector_c{1, 0, 0});
        // Points at 0, 100 and 250 need one dimension from 0 to 100 and one from 100 to 250. A
        // single one from 0 to 250 is not enough.
        for (size_t i = 1; i < points.size(); ++i) {
            const auto [from, to] = std::minmax({points[i - 1].point.*chain.axis, points[i].point.*chain.axis});
            const auto isThis = [&, from = from, to = to](const drDimension_s& d) {
                const auto [low, high] = std::minmax({d.points[0].*chain.axis, d.points[1].*chain.axis});
                return std::abs(low - from) < leastTold() && std::abs(high - to) < leastTold();
            };
            if (std::ranges::none_of(byHand, isThis)) return false;
        }
        // Fewer than two places make no distance, so they can't count as measured.
        return points.size() > 1;
    }

    // Takes out what dimensions of the view tell already. Those that the user has made take nothing out of a chain, only the whole one.
    void DropKnown(Chain_s& chain) const {
        std::vector<drDimension_s> existing = Existing(chain.axis);
        // What stable_partition returns is its second group, here the lines measured by hand. They
        // are copied for IsMadeByHand before they are erased, as the iterators don't outlast the
        // erasing.
        const auto ofUser = std::ranges::stable_partition(existing, [](const drDimension_s& d) { return !isMeasuredByHand(d.set); });
        if (IsMadeByHand(chain, {ofUser.begin(), ofUser.end()})) return chain.points.clear();
        existing.erase(ofUser.begin(), ofUser.end());
        const auto meets = [&](const drDimension_s& d, const Feature_s& f) { return Meets(d, f, chain.axis); };
        // Gathered chains lose the single points that are told. Others are kept or dropped whole,
        // since a chain of one thing with a point missing would measure across the gap.
        if (chain.kind == Chain_s::Gathered && !chain.alike.kind) {
            std::erase_if(chain.points,
                          [&](const Feature_s& f) { return std::ranges::any_of(existing, [&](auto& d) { return meets(d, f); }); });
            return;
        }
        // The chain is dropped if each of its points is met: for an overall one by a single
        // dimension, else by the dimensions of one set together.
        for (const drDimension_s& one : existing) {
            const auto isTold = [&](const Feature_s& f) {
                if (chain.kind == Chain_s::Overall) return meets(one, f);
                return std::ranges::any_of(existing, [&](const drDimension_s& d) { return d.set == one.set && meets(d, f); });
            };
            if (std::ranges::all_of(chain.points, isTold)) return chain.points.clear();
        }
    }

    struct Place_s {
        Vector_c up;
        double level;  // along it, on paper
    };
    std::optional<Place_s> DeleteShorterOnes(const Chain_s& chain) const {  // made for the same thing when it had fewer holes or corners
        std::optional<Place_s> place;                                       // where the last one stood
        // A set is shorter if all its bases are edges or points that the chain still has, and ours
        // if at least one base is an edge. An old line with the lower edge and holes A and B goes
        // when the chain now has A, B and C; one that names a hole which is gone stays.
        std::map<int, bool> isShorter, isOurs;                              // by set
        for (const drDimension_s& d : Existing(chain.axis))
            for (size_t i = 0; i < d.bases.size() && i < d.objects.size(); ++i) {
                const bool edge = d.bases[i].word == LOWER_EDGE || d.bases[i].word == UPPER_EDGE;
                const auto isIt = [&](const Feature_s& f) { return f.object == d.objects[i] && f.word == d.bases[i].word; };
                isOurs[d.set] |= edge;
                isShorter.try_emplace(d.set, true).first->second &= edge || std::ranges::any_of(chain.points, isIt);
            }
        for (const auto& [set, shorter] : isShorter) {
            drDimension_s d;
            if (!shorter || !isOurs[set] || isSetKept(set)) continue;
            // The place is read before the set is deleted. Make tries it first, so that a line
            // which gets one more hole stays where the reader knows it.
            if (const Ids_t members = all().GetMembers(set); !members.empty() && all().ReadRecord(members.front(), d))
                place = {d.direction, OnPaper(d.reference, d.direction) + d.distance};
            all().DeleteObjectById(set);
        }
        return place;
    }

    // In order and with the ends of the main part; of points in one line the one nearest to the dimension line.
    std::vector<Feature_s> Completed(const Chain_s& chain, const Vector_c& up) const {
        std::vector<Feature_s> points = chain.points;
        const Axis_t axis = chain.axis;
        // The point that lies farthest towards the line. An edge of an upright chain takes its x,
        // so that its extension line starts there.
        const auto nearest = std::ranges::max(points, {}, [&](const Feature_s& f) { return Dot(f.point, up); });
        if (chain.kind != Chain_s::Overall && !chain.inside) {
            const int part = parts.front();
            const auto [low, high] = std::ranges::minmax(chain.points, {}, [axis](const Feature_s& f) { return f.point.*axis; });
            // For a part from 0 to 300 with holes at 350 and 420 the lower edge is left out and
            // the upper one put in, which gives 50 and 70. If the holes all lie below the part,
            // the lower edge is the nearer one, and the upper one is left out even if the chain is
            // to be closed.
            const bool isAcross = axis == Y && chain.ofHoles;  // in a gusset: from the nearer edge, so that no figure stands on the part
            const bool isAbove = isAcross && low.point.y > main.max.y, isBelow = isAcross && high.point.y < main.min.y;
            if (!isAbove)
                points.push_back(axis == X ? cornerOf(part, main, false, up.y > 0)
                                           : Feature_s{part, LOWER_EDGE, {nearest.point.x, main.min.y, 0}});
            if (isAbove || (settings.create_close_dim && settings.close_dim && !isBelow))
                points.push_back(axis == X ? cornerOf(part, main, true, up.y > 0)
                                           : Feature_s{part, UPPER_EDGE, {nearest.point.x, main.max.y, 0}});
        }
        std::ranges::stable_sort(points, {}, [axis](const Feature_s& f) { return f.point.*axis; });
        // Of points in one place the one nearest to the line normally stays. For holes of the same
        // object the sign is turned, and the farthest one stays, so that the extension line runs
        // through all of them.
        const bool isToFarthest = chain.ofHoles && !isTurnedOn("QZ_DO_NOT_EXTEND_DIMENSION_LINES_THROUGH_ALL_HOLES");
        const auto goesThrough = [&](const Feature_s& a, const Feature_s& b) { return isToFarthest && a.object == b.object; };
        std::vector<Feature_s> kept;
        for (const Feature_s& f : points)
            if (kept.empty() || f.point.*axis - kept.back().point.*axis > leastTold())
                kept.push_back(f);
            else if (Dot(f.point - kept.back().point, up) * (goesThrough(f, kept.back()) ? -1 : 1) > same)
                kept.back() = f;
        // Turned round at the very end, since the merging above needs rising places.
        if (chain.backwards || settings.ReversedDirection) std::ranges::reverse(kept);
        return kept;
    }

    double OnPaper(const Vector_c& p, const Vector_c& up) const { return reachOnPaper(map, p, up); }
    // Over no points this gives -1e300, so it is of use for chains that have some.
    double Farthest(const std::vector<Feature_s>& points, const Vector_c& up) const {
        double farthest = -1e300;
        for (const Feature_s& f : points) farthest = std::max(farthest, OnPaper(f.point, up));
        return farthest;
    }
    double Border(const Vector_c& up) const { return reachOnPaper(map, whole, up); }

    // The line itself between its first and last point, and its arrows, as the settings protect texts from them
    bool IsLineClear(int set) const {
        for (const int member : all().GetMembers(set)) {
            drDimension_s d;
            if (!all().ReadRecord(member, d) || d.points.size() < 2) continue;
            // `on` is a point of the dimension line on paper, and `across` is the way the line
            // runs. The feet of the two points on it are the ends of the line, where the arrows
            // are.
            const Vector_c up = geometry::Normalised(map.VectorToPaper(d.direction)), across{up.y, -up.x, 0},
                           on = map.ToPaper(d.reference) + up * d.distance;
            const auto foot = [&](const Vector_c& p) { return on + across * Dot(map.ToPaper(p) - on, across); };
            const Vector_c a = foot(d.points[0]), b = foot(d.points[1]);
            // A square of one to each side of an end stands for the arrow.
            constexpr double arrow = 1;
            const auto isAtEnd = [&](const Rect_s& text) {
                return std::ranges::any_of(std::array{a, b}, [&](const Vector_c& p) {
                    return text.Touches(Rect_s{p.x, p.y, p.x, p.y}.Grown(arrow));
                });
            };
            if (std::ranges::any_of(keptFromLines, [&](const Rect_s& text) { return text.IsCrossedBy(a, b); }) ||
                std::ranges::any_of(keptFromArrows, isAtEnd))
                return false;
        }
        return true;
    }

    // True means that the search is over: the set stands, or none could be made. False means that
    // a set was made, found to be in the way, and deleted again. The check needs a real set,
    // because its texts and lines are looked up through its members.
    bool TryAt(const Chain_s& chain, const Vector_c& up, double level, const std::vector<Rect_s>& taken) const {
        const std::vector<Feature_s> points = Completed(chain, up);
        drDimension_s like = chain.isCheck ? checkPattern : chain.kind == Chain_s::Overall ? overallPattern : pattern;
        if (chain.axis == X && typeAlongX) like.sub_type.Take(typeAlongX);
        // Combining goes by the settings for holes or by those for parts. Fewer than two equal
        // distances are not combined, whatever the setting says.
        if (const int combine = chain.ofHoles ? settings.combine_bolt_dim : settings.combine_part_dimensions) {
            like.combine = combine;
            like.min_combine = std::max(2, chain.ofHoles ? settings.min_bolts_num_to_combine : settings.min_parts_num_to_combine);
        }
        if (chain.ofSteps) {
            like.combine = 2;
            like.min_combine = 2;
        }
        if (const int precision = chain.isKnockOff ? intOption("QZ_KNOCK_OFF_DIMENSION_PRECISION", 0) : 0; precision > 0)
            like.precision = precision;
        // Comes after the settings above, so that for bars the saved properties have the last
        // word.
        if (chain.bars) TakeStyleOfBars(like);
        // tiedSet takes the distance from the points, while `level` is a place on paper. With the
        // farthest point at 30 and a level of 42 it gets 12.
        const int set = tiedSet(view.world, points, up, level - Farthest(points, up), like);
        if (!set) return true;
        if (chain.isCheck) keepAsWhole(set);
        if (chain.alike.kind) markAlike(set, chain.alike, settings);
        if (chain.bars) MarkBars(set, chain.bars);
        if (chain.ofGrid) nameGridLines(set);
        // With nothing taken the line isn't checked either. Make relies on this for its last
        // tries, where the chain has to find a place.
        if (!taken.empty() && !IsLineClear(set)) {
            all().DeleteObjectById(set);
            return false;
        }
        if (!coversAny(set, taken)) return true;
        all().DeleteObjectById(set);
        return false;
    }

    std::vector<Rect_s> Lines() const {  // of upright chains
        std::vector<Rect_s> lines;
        for (const drDimension_s& d : Existing(Y)) {
            // The line as a strip of one to each side: from a reference at 100 with a distance of
            // 8 to the right, it covers 107 to 109.
            const double x = map.ToPaper(d.reference).x + d.distance * geometry::Normalised(map.VectorToPaper(d.direction)).x;
            const auto [low, high] = std::minmax({map.ToPaper(d.points[0]).y, map.ToPaper(d.points[1]).y});
            lines.push_back({x - 1, low, x + 1, high});
        }
        return lines;
    }

    std::vector<Rect_s> Breaks() const {  // where a piece of the part is left out
        std::vector<Rect_s> breaks;
        for (const drGap_s& gap : view.cuts_x) {
            const auto [from, to] = std::minmax({map.ToPaper({gap.from, 0, 0}).x, map.ToPaper({gap.to, 0, 0}).x});
            // Without a limit in height, as the gap goes through the whole part.
            breaks.push_back({from, -1e9, to, 1e9});
        }
        return breaks;
    }

    enum Place_e { PREFIX = 1, POSTFIX, BELOW = 5, UPPER_RIGHT, LOWER_RIGHT, MIDDLE_RIGHT = 9 };  // of the mark of bars
    bool IsMarkInLine() const {
        return settings.RebarDimensionTagMarkLocation == PREFIX || settings.RebarDimensionTagMarkLocation == POSTFIX;
    }

    // Which option is asked depends on whether there is a mark and whether it stands in the line
    // of the figure. If the option is empty, a label string gives the name instead.
    void TakeStyleOfBars(drDimension_s& like) const {  // options name saved dimension properties for them
        const bool hasMark = !all().GetStoredText(settings.RebarDimensionMark.content[3]).empty();
        const auto [named, otherwise] = !hasMark         ? std::pair("QZ_DIMENSION_LINE_SETTINGS", "standard")
                                        : IsMarkInLine() ? std::pair("QZ_DIMENSION_MARK_SETTINGS", "dimension_mark")
                                                         : std::pair("QZ_TAGGED_DIMENSION_MARK_SETTINGS", "tagged_dimension_mark");
        std::string name = option(named);
        if (name.empty()) name = callbacks().GetLabelString(otherwise);
        callbacks().FillStoredAttributes(like.type, like.main_type, name, like);
        // Set after the file has been applied, so that it can't undo them. With a mark a single
        // distance is enough for the combined form, otherwise three are needed.
        like.combine = 2;
        like.min_combine = hasMark ? 1 : 3;
        like.placing.mode = 0;
    }

    void MarkBars(int set, int bars) const {
        const std::string content = all().GetStoredText(settings.RebarDimensionMark.content[3]);
        const int place = settings.RebarDimensionTagMarkLocation;
        const bool isInside = IsMarkInLine() || place == BELOW;  // else at the end of the line
        const Ids_t members = all().GetMembers(set);
        const auto ends = [&](int id) {  // how many of them are at the bars
            drDimension_s d;
            return all().ReadRecord(id, d) ? std::ranges::count(d.objects, bars) : 0;
        };
        // Inside the line, the mark goes to the dimension that has most of its ends at the bars.
        // Otherwise it goes to the last member; if there are none, the subtraction takes away
        // nothing and gives the end.
        const auto found = isInside ? std::ranges::max_element(members, {}, ends) : members.end() - !members.empty();
        drDimension_s d;
        // The order counts: `found` may be read just after the test against the end. A dimension
        // that doesn't touch the bars gets no mark.
        if (content.empty() || found == members.end() || !ends(*found) || !all().ReadRecord(*found, d)) return;
        drTag_s& tag = place == PREFIX         ? d.prefix
                       : place == POSTFIX      ? d.postfix
                       : place == BELOW        ? d.tags[3]
                       : place == UPPER_RIGHT  ? d.tags[6]
                       : place == MIDDLE_RIGHT ? d.tags[5]
                                               : d.tags[4];
        constexpr int mark = 2;
        tag.kind = mark;
        tag.content = all().StoreText(tag.content, content);
        // With both ends at the bars the figure gives way to the mark. With one end there it is
        // the distance to a face, and it stays.
        if (IsMarkInLine() && ends(*found) == 2) d.text_hidden = true;  // it says what is there; the distance to a face stays
        state().current->store.Update(d);
    }

    std::vector<Rect_s> Texts() {
        std::vector<Rect_s> texts = chainTexts.Taken(DR_COVER_DIMENSION_TEXT);
        for (Rect_s& text : texts) text = text.Grown(pattern.placing.margin);
        return texts;
    }

    void MakeAlongArc(const Skewed_s& group) {
        const std::vector<Rect_s> taken = Texts();
        const std::vector<Feature_s>& points = group.points;
        // Four holes and the centre are five points, and they make three dimensions.
        const size_t last = points.size() - 2;  // before the centre
        constexpr std::array distances{8.0, 14.0, 20.0, 26.0};
        // By reference, since the address below tells whether this is the last distance. A set
        // that stands there stays even if it covers something.
        for (const double& distance : distances) {
            drDimensionSet_s set;
            set.view = view.world;
            if (!state().current->Insert(set)) return;
            for (size_t i = 0; i < last; ++i) {
                drDimension_s d = pattern;
                // Each dimension gets texts of its own, or all of them would share those of the
                // pattern.
                visitTexts(d, [](int& text) { text = all().CopyText(text); });
                d.main_type = curved;
                d.radial = points[i].object != points[i + 1].object;  // bolts of one group are set out straight
                d.view = view.world;
                d.id = d.state = 0;
                d.set = set.id;
                d.distance = distance;
                d.centre = points.back().point;
                d.reference = points[1].point;
                // The first pair goes in as points 1 and 0, the later ones as i and i + 1, with
                // the centre always third. The measured points are taken from the bases, so they
                // have the same order.
                const bool isFirst = i == 0;  // its radius is that of a hole
                for (const Feature_s& f : {points[i + isFirst], points[i + !isFirst], points.back()}) {
                    d.bases.push_back({f.point, f.word});
                    d.objects.push_back(f.object);
                }
                d.points = {d.bases[0].point, d.bases[1].point};
                if (!state().current->Insert(d)) continue;
                set.members.push_back(d.id);
                all().PostEvent(GR_E_REBUILD, 0, d.id, view.world, GR_O_DIMENSION);
            }
            state().current->store.Update(set);
            if (&distance == &distances.back() || !coversAny(set.id, taken)) return;
            all().DeleteObjectById(set.id);
        }
    }

    void MakeAngle(const Skewed_s& group) {  // farther out where it would cover another figure, as that of a parallel plate
        const std::vector<Rect_s> taken = Texts();
        constexpr double nearest = 12;
        // For a distance of 20 it tries 20 and 14, leaves out 8 as too near, and goes on with 28,
        // 36 and 44. If figures are in the way everywhere, the line after the loop puts it at 20
        // after all.
        for (const double beyond : {0, -6, -12, 8, 16, 24}) {
            if (beyond < 0 && group.distance + beyond < nearest) continue;
            const int set = angleSet(view.world, group.points, group.distance + beyond, anglePattern);
            if (!set || !coversAny(set, taken)) return;
            all().DeleteObjectById(set);
        }
        angleSet(view.world, group.points, group.distance, anglePattern);
    }

    void Make(const Skewed_s& group) {  // right beside its holes
        if (group.isAlongArc) return MakeAlongArc(group);
        if (group.isAngle) return MakeAngle(group);
        const std::vector<Rect_s> texts = Texts();
        std::vector<Rect_s> taken = texts;
        std::vector<std::pair<double, Vector_c>> places;
        // Without a side to go to, both sides are tried at each distance before the next one, so
        // that the nearest free place wins.
        if (const Vector_c up{-group.along.y, group.along.x, 0}; group.out == Vector_c{}) {
            for (const double distance : {8.0, 12.0, 16.0, 20.0, 25.0, 30.0, 35.0})
                for (const Vector_c& side : {up, -up}) places.emplace_back(distance, side);
        } else {
            constexpr double farthest = 44, farthestTurned = 18;  // beyond there others may stand
            // From a distance of 30 it tries 30, 34, 38 and 42. The first place is taken whatever
            // its distance, as `places` is still empty then. The other side comes after all of
            // these, up to 18, if the group may turn.
            for (const bool isTurned : {false, true})
                for (double distance = group.distance; places.empty() || distance < (isTurned ? farthestTurned : farthest); distance += 4)
                    if (!isTurned || group.mayTurn) places.emplace_back(distance, isTurned ? -group.out : group.out);
            std::ranges::copy(Lines(), std::back_inserter(taken));
        }
        MakeAtFreest(InOrder(group), places, taken, texts);
    }

    // Between the lines of the parts, as far as a figure has a choice
    bool IsOffParts(int set) {
        // Built when it is first needed and then kept for the view. The texts are shrunk by 0.2,
        // so that one which just touches a line is still free.
        if (!partLines) partLines.emplace(view, parts);
        return std::ranges::all_of(all().GetMembers(set), [this](int member) {
            return std::ranges::all_of(textsOf(member), [this](const Rect_s& text) { return partLines->IsFree(text.Grown(-0.2)); });
        });
    }

    // At the first of the places where it covers nothing, else where it covers the fewest other figures
    void MakeAtFreest(const std::vector<Feature_s>& points, const std::vector<std::pair<double, Vector_c>>& places,
                      const std::vector<Rect_s>& taken, const std::vector<Rect_s>& texts) {
        long fewest = std::numeric_limits<long>::max();
        std::pair<double, Vector_c> freest;
        for (const auto& place : places) {
            const int set = tiedSet(view.world, points, place.second, place.first, pattern);
            const bool isClear = set && !coversAny(set, taken);
            // No set means that there is nothing to try. A set that covers nothing and stands off
            // the parts stays as it is.
            if (!set || (isClear && IsOffParts(set))) return;
            // A place that covers no figure but lies on a line of a part counts as -1, and so
            // ranks before any place that covers a figure. Of equal ones the first stays.
            const long covered = isClear ? -1 : CountCovered(set, texts);
            all().DeleteObjectById(set);
            if (covered >= fewest) continue;
            fewest = covered;
            freest = place;
        }
        // Each trial was deleted, so the best one has to be made anew.
        if (!places.empty()) tiedSet(view.world, points, freest.second, freest.first, pattern);
    }
    static long CountCovered(int set, const std::vector<Rect_s>& taken) {
        long covered = 0;
        for (const int member : all().GetMembers(set))
            for (const Rect_s& text : textsOf(member))
                covered += std::ranges::count_if(taken, [&text](const Rect_s& other) { return other.Touches(text); });
        return covered;
    }

    // On the inner side of a bend is nothing of the part: as far in as the figure needs. 0: it is no bend.
    double InnerDistance(const Figure_s& figure, double leg) const {
        const Turn_s& turn = figure.turn;
        const auto* part = model().Get<db_part_s>(figure.part);
        if (turn.IsAngle() || !part || !state().modelLibrary->IsPolybeam(figure.part) || isAlongArc(figure.part)) return 0;
        const model::ProfileSize_s& size = model::GetProfileSize(part->profile);
        constexpr double flattest = 5;  // a sheet bends across its thickness
        // A sheet of 200 by 10 is flatter than 5 to 1 and counts with 10. A profile of 200 by 100
        // counts with 200, since it isn't known here which way it lies.
        const auto [thin, deep] = std::minmax(size.height, size.width);
        // Half the body, brought to paper by the ratio of the leg there to the leg in the model.
        const double body = (deep > flattest * thin ? thin : deep) / 2 * leg / geometry::Distance(turn.centre, turn.points[0]);
        constexpr double figureWidth = 5;  // in heights of its letters
        // Negative, which means towards the inner side. With letters of 2.5 and half a body of 1
        // it is -14.5.
        return -(figureWidth * pattern.text_height + 2 * body);
    }

    void Make(const Figure_s& figure) {
        const Turn_s& turn = figure.turn;
        std::vector<Rect_s> taken = Texts();
        if (turn.IsAngle())
            for (Rect_s& text : taken) text = text.Grown(1);  // or both would read as one figure
        // `texts` has the figures alone, while `taken` gets lines and breaks as well. The last
        // rounds below are content with the first.
        const std::vector<Rect_s> texts = taken;
        std::ranges::copy(Lines(), std::back_inserter(taken));
        std::ranges::copy(Breaks(), std::back_inserter(taken));
        const double leg = geometry::Distance(map.ToPaper(turn.centre), map.ToPaper(turn.points[0]));
        const Vector_c out = geometry::Normalised(turn.points[0] - turn.centre);
        Extrema_c own;
        const double height = extentIn(view, figure.part, own) ? own.max.y - own.min.y : 0;
        // A radius that is larger than the part is high belongs to a part that is bent as a whole.
        // Its figure has to go beyond the border of the drawing of the part, not just beyond the
        // arc.
        const bool isBent = !turn.IsAngle() && geometry::Distance(turn.centre, turn.points[0]) > height + same;
        constexpr double figureWidth = 7;  // in heights of its letters
        const double bodyBeyond =
            isBent ? std::max(Border(out) - OnPaper(turn.points[0], out), 0.0) + figureWidth * pattern.text_height - 8 : 0;
        const double inner = InnerDistance(figure, leg);
        // The distances end up in three rounds. In the first the figure keeps clear of figures,
        // lines, breaks and the lines of the parts, in the second it may stand on the parts, and
        // in the third just other figures count. For a full circle these are 10, 14, 18, 24, 32,
        // 40, then 10, 14, 18, 24, then 24, 36, 48, 24.
        std::vector<double> distances{10, 14, 18, 24};
        if (inner != 0) distances.insert(distances.begin(), inner);
        const bool isNotch = !turn.IsAngle() && !turn.isWhole && inner == 0;
        if (isNotch) distances.push_back(-figureWidth * pattern.text_height);  // out of which the part is cut
        // Marks where the strict distances end. What is added after this belongs to the lax round,
        // so the order of these lines must stay.
        const size_t clearOfAll = distances.size();
        // For a notch or a bend the lax round begins on the inner side again.
        if (!turn.IsAngle() && !turn.isWhole) distances.push_back(isNotch ? distances.back() : inner);
        distances.insert(distances.end(), {24, 36, 48});  // over lines, if need be, but over no other figure
        distances.push_back(isNotch ? 10 : 24);
        std::vector<double> offParts(distances.begin(), distances.begin() + long(clearOfAll));
        if (!turn.IsAngle()) offParts.insert(offParts.end(), {32, 40});
        distances.insert(distances.begin(), offParts.begin(), offParts.end());
        for (const double& distance : distances) {
            // The round is told by the place in the list, hence the loop by reference. The same
            // distance can occur in several rounds with different demands.
            const bool isFirstRound = &distance < &distances[offParts.size()],
                       isLax = &distance >= &distances[offParts.size() + clearOfAll];
            drDimension_s d = turn.IsAngle() ? anglePattern : pattern;
            d.main_type = turn.IsAngle() ? angle : radius;
            constexpr int slope = 3;
            const bool isSlope = turn.IsAngle() && (settings.main_part_bevel_angle == 2 || angleType == slope);
            d.sub_type.Take(isSlope ? slope : turn.isWhole ? diameterType : 1);
            // With legs of 40 on paper the arc stands at 28 for a distance of 10 and at 22 for one
            // of 18: larger distances bring it nearer to the corner. With legs of 12, 70 percent
            // would be 8.4, too near, so the distance itself is taken.
            const double arc = leg * 0.7 > 10 ? std::min(leg * 0.7, 40 - distance) : distance;
            // Outwards the bent body has to be cleared as well; a negative distance already leads
            // inwards and stays.
            d.distance = turn.IsAngle() ? arc : distance > 0 ? distance + bodyBeyond : distance;
            if (turn.IsAngle()) {  // a figure that is wider than its angle stands over the part
                const Vector_c half = (main.min + main.max) / 2 - turn.centre, a = turn.points[0] - turn.centre,
                               b = turn.points[1] - turn.centre, middle = geometry::Normalised(a) + geometry::Normalised(b);
                // The sign of the cross product tells on which side of the middle between the legs
                // the centre of the part lies.
                const bool isOverPart = middle.x * half.y - middle.y * half.x > 0;
                d.sides = isOverPart != turn.isBevel ? 1 : 2;  // a plate that is seen from its edge has no room for it
            }
            if (turn.count > 1) {
                d.prefix.kind = 1;
                d.prefix.text = countPrefix(turn.count, d.sub_type);
            }
            // Stays if the place is free by the rules of its round, or if it is the last one.
            const int set = figureSet(view.world, figure.part, turn, d);
            if (!set || &distance == &distances.back() || (!coversAny(set, isLax ? texts : taken) && (!isFirstRound || IsOffParts(set))))
                return;
            all().DeleteObjectById(set);
        }
    }

    // Notches in both sides of a slab or plate are each told on their own one: an extension line that crosses it looks like a joint.
    std::vector<Chain_s> Divided(const Chain_s& chain) const {
        constexpr double widest = 60, atEdge = 0.15;  // on paper; of the width
        const Axis_t across = chain.axis == X ? Y : X;
        const double low = main.min.*across, width = main.max.*across - low;
        const bool isOfOutline = chain.kind != Chain_s::Overall && !chain.side && !chain.inside && !chain.ofHoles && !chain.alike.kind &&
                                 !chain.bars && !chain.ofGrid && !chain.ofSize && !chain.beyond;
        const bool isConcrete = state().modelLibrary->IsConcrete(parts.front());
        // Brought to paper by the scale: 1000 wide at 1 to 20 is 50, too narrow to divide, while
        // 1200 is 60 and wide enough.
        if (!isOfOutline || width / view.scale < widest || (!isConcrete && !state().modelLibrary->IsContourPlate(parts.front())))
            return {chain};
        Chain_s first = chain, second = chain;
        // 0 at one edge and 1 at the other.
        const auto placeOf = [&](const Feature_s& f) { return (f.point.*across - low) / width; };
        // One point between 15 and 85 percent of the width belongs to neither side, and the chain
        // stays in one piece. Therefore the halving below has no doubtful cases.
        if (std::ranges::any_of(chain.points, [&](const Feature_s& f) { return placeOf(f) > atEdge && placeOf(f) < 1 - atEdge; }))
            return {chain};
        std::erase_if(first.points, [&](const Feature_s& f) { return placeOf(f) > 0.5; });
        std::erase_if(second.points, [&](const Feature_s& f) { return placeOf(f) < 0.5; });
        if (first.points.empty() || second.points.empty()) return {chain};
        // If one side of a plate has a point at each place of the other, a single line from this
        // side tells both. Concrete is divided even then.
        const auto tellsAll = [&](const Chain_s& one, const Chain_s& other) {  // no line would cross the plate
            return std::ranges::all_of(other.points, [&](const Feature_s& f) {
                return std::ranges::any_of(
                    one.points, [&](const Feature_s& its) { return std::abs(its.point.*chain.axis - f.point.*chain.axis) < leastTold(); });
            });
        };
        if (!isConcrete && (tellsAll(first, second) || tellsAll(second, first))) return {chain};
        constexpr int aboveOrLeft = 2, belowOrRight = 3;
        // Along x the first half is the lower one, along y it is the left one, so the sides are
        // swapped between the axes.
        first.side = chain.axis == X ? belowOrRight : aboveOrLeft;
        second.side = chain.axis == X ? aboveOrLeft : belowOrRight;
        return {first, second};
    }

    // Works on its own copy, since points are taken out. The place is looked for in steps: where a
    // shorter line for the same thing stood, then right beside the points for upright chains, and
    // last outside everything that is there already.
    void Make(Chain_s chain) {
        std::erase_if(chain.points, [this](const Feature_s& f) { return isLeftOut(f.object); });
        DropKnown(chain);
        if (chain.points.empty()) return;
        // IsLineClear reads these two, so they have to be filled before the first TryAt.
        keptFromLines = chainTexts.Taken(DR_COVER_DIMENSION_LINE);
        keptFromArrows = chainTexts.Taken(DR_COVER_DIMENSION_END);
        const std::optional<Place_s> before = chain.kind == Chain_s::OfOne && !chain.ofSize ? DeleteShorterOnes(chain) : std::nullopt;
        // After the shorter ones are deleted, or their figures would bar the very place they have
        // left.
        const std::vector<Rect_s> taken = Texts();
        if (before && TryAt(chain, before->up, before->level, taken)) return;
        // A given side goes before `below`: 3 is below or right, 2 is above or left.
        const bool below = chain.side == 3 || (chain.side != 2 && chain.below);
        Vector_c up{0, below ? -1.0 : 1.0, 0};
        if (chain.axis == Y) {
            const Vector_c left{-1, 0, 0}, right{1, 0, 0};
            // How far the points are from the border on that side, thus how long the extension
            // lines get. The shorter way wins, with an advantage of 1 for the left: 20 to the left
            // against 19.5 to the right still goes left.
            const auto away = [&](const Vector_c& side) { return Border(side) - Farthest(chain.points, side); };
            up = chain.kind == Chain_s::Overall || away(left) < away(right) + 1 ? left : right;
            if (chain.side > 1) up = chain.side == 2 ? left : right;
            if (settings.distribution_type && !chain.beyond && !areOffParts &&
                away(up) > std::max(settings.base_forward_offset, 1.0) /
                               view.scale) {  // right beside it, so that no extension line runs along the whole part
                std::vector<Rect_s> inside = Lines();
                for (const Rect_s& text : taken) inside.push_back(text.Grown(1.5));  // short chains side by side stay apart
                inside.insert(inside.end(), things.begin(), things.end());
                std::ranges::copy(Breaks(), std::back_inserter(inside));
                const Vector_c low = map.ToPaper(main.min), high = map.ToPaper(main.max);
                for (const double end : {low.x, high.x}) inside.push_back({end - 0.1, low.y, end + 0.1, high.y});
                std::vector<Rect_s> clear = inside;  // no edge of the part runs through a figure, if that can be
                for (const double edge : {low.y, high.y}) clear.push_back({low.x, edge - 0.1, high.x, edge + 0.1});
                // First the lines along the part's lower and upper edge are avoided as well, then
                // that demand is dropped. Each round tries five distances on both sides, so there
                // are up to 20 tries before the line goes outside.
                for (const auto* const obstacles : {&clear, &inside})
                    for (const double distance : {6.0, 4.0, 9.0, 12.0, 16.0})
                        for (const Vector_c& side : {left, right}) {
                            const double level = Farthest(chain.points, side) + std::max(distance, pattern.placing.min);
                            if (TryAt(chain, side, level, *obstacles)) return;
                        }
            }
        }
        // Starts at the border of the view's content and moves out past the lines that stand on
        // this side already.
        double level = Border(up);
        for (const drDimension_s& d : Existing(chain.axis))
            if (Dot(d.direction, up) > 0) level = std::max(level, OnPaper(d.reference, up) + d.distance);
        const double first = level > Border(up) ? step : std::max(step, pattern.placing.min);
        // Moves out by half a step each time. With a level of 30 and steps of 10 it tries 40, 45
        // and so on up to 95; the thirteenth try, at 100, has nothing to avoid and ends the
        // search.
        for (int tries = 0; !TryAt(chain, up, level + first + tries * step / 2, tries < 12 ? taken : std::vector<Rect_s>());) ++tries;
    }

    // The order of these members matters: the patterns are built from `settings`, and `step` and
    // `isLeftOut` from `pattern`.
    const drView_s view;
    const ViewMap_c map;
    const drPartDimensioning_s settings;
    const drDimension_s pattern, anglePattern, overallPattern;
    const drDimension_s checkPattern;
    const int typeAlongX, angleType;
    const double step;  // from line to line
    const LeftOut_c isLeftOut;
    ChainTexts_c chainTexts{view};
    std::optional<PlanRoom_c> partLines;
    std::vector<Rect_s> keptFromLines, keptFromArrows;
    const bool areOffParts = Protection_c().KeepsDimensionsOffParts();
};

// A mark that has been lengthened at either end is not taken as put by hand, so a later run
// adjusts it again.
bool isPutByHand(const drSectionMark_s& mark) {  // between the dimension lines, where the user wants it
    const drView_s* made = state().current->ViewById(mark.made_view);
    return mark.extension[0] == 0 && mark.extension[1] == 0 && (!made || made->placement & DR_VIEW_PLACED_BY_HAND);
}

Rect_s signAt(const drSectionMark_s& mark, size_t end, const ViewMap_c& map) {  // its arrow and letter
    // The point where the sign stands, beyond the start for end 0 and beyond the end for 1. It
    // reads the extension of the mark as it is now, which lets the caller move the sign and ask
    // again.
    const Vector_c a = map.ToPaper(mark.start), b = map.ToPaper(mark.end), way = geometry::Normalised(b - a),
                   at = end ? b + way * (mark.LengthOffset + mark.extension[1]) : a - way * (mark.LengthOffset + mark.extension[0]);
    const double size = (end ? mark.right : mark.left).value.size, high = size > 0 ? size : 5;
    // The arrow points to the left of the way from start to end, or to the right if the view is
    // mirrored on paper. The letter is on the opposite side, and the rectangle holds both.
    const Vector_c look = Vector_c{-way.y, way.x, 0} * (map.VectorToPaper({1, 0, 0}).x < 0 ? -1 : 1), tip = at + look * mark.ArrowLength,
                   letter = at - look * (1.5 * high);
    return Rect_s{std::min(tip.x, letter.x), std::min(tip.y, letter.y), std::max(tip.x, letter.x), std::max(tip.y, letter.y)}.Grown(high /
                                                                                                                                    2);
}

// The arrows and letters of section marks stand beyond the dimension lines, and apart from each other.
void lengthenSectionMarks(const drView_s& view) {
    const ViewMap_c map(view);
    // Reads how far the dimension lines reach, so these have to be made before.
    const Rect_s lines = reachOf(view, {GR_O_DIMENSION});
    std::vector<Rect_s> signs;
    for (const int id : all().GetObjectIds(GR_O_SECTION_MARK, view.world)) {
        drSectionMark_s mark;
        if (!all().ReadRecord(id, mark) || isPutByHand(mark)) continue;
        constexpr double leaning = 0.35;  // as one along the base plate of a raking post
        const double width = std::abs(mark.start.x - mark.end.x), height = std::abs(mark.start.y - mark.end.y);
        // A mark of 100 by 200 is neither upright nor level, as 100 is more than 35 percent of
        // 200, and is passed over. One of 50 by 200 counts as upright.
        const bool isUpright = width <= std::max(same, leaning * height);
        if (!isUpright && height > std::max(same, leaning * width)) continue;
        const auto axis = isUpright ? &Vector_c::y : &Vector_c::x;
        const double low = isUpright ? lines.y0 : lines.x0, high = isUpright ? lines.y1 : lines.x1;
        for (size_t end = 0; end < 2; ++end) {
            const Vector_c &own = end ? mark.end : mark.start, &other = end ? mark.start : mark.end;
            // How far the dimension lines go past this end, on the side that looks away from the
            // other end.
            const double at = map.ToPaper(own).*axis, beyond = at > map.ToPaper(other).*axis ? high - at : at - low;
            // Grows but never shrinks. If the lines go 30 beyond the end, with offsets of 5 and
            // 10, the extension is 30 + 5 + 1 - 10 = 26.
            mark.extension[end] =
                std::max<double>(mark.extension[end], beyond + (end ? mark.WidthOffset2 : mark.WidthOffset1) + 1 - mark.LengthOffset);
            const auto isTaken = [&] {
                return std::ranges::any_of(signs, [&](const Rect_s& other) { return other.Touches(signAt(mark, end, map)); });
            };
            constexpr double step = 4;
            // Moves out in steps of 4 until the sign is clear of those placed before it, at most
            // 80 farther.
            for (int tries = 0; tries < 20 && isTaken(); ++tries) mark.extension[end] += step;
            // Noted once its place is final, so that the signs that follow keep clear of it.
            signs.push_back(signAt(mark, end, map));
        }
        state().current->store.Update(mark);
        all().PostEvent(GR_E_REBUILD, 0, id, view.world, GR_O_SECTION_MARK);
    }
}

}  // namespace

namespace {

// Does the groundwork for all three uses: passes over views that are missing, spatial, oblique or
// unfolded along a curve, gathers the settings that hold for the view, and hands a ready
// Dimensioner_c to `use`.
template <class Use_t>
void withDimensioner(int viewId, const drDrawing_s& d, Use_t use) {
    const drView_s* found = state().current->ViewById(viewId);
    if (!found || found->view_type == GR_V_3D || found->placement & DR_VIEW_OBLIQUE || !found->curve.empty() || !state().modelLibrary)
        return;
    // A copy, because `use` inserts, updates and deletes records while the view is still needed.
    const drView_s view = *found;
    drDrawing_s own = d;
    const bool isAsInSource = !d.object && view.father_drawing && takeSettingsOfSource(own, view);
    const CopiedTexts_c texts(own);
    if (isAsInSource) visitTexts(own, [](int& text) { all().ReleaseText(text); });
    // From here on the later settings win over the earlier ones: those for single parts first,
    // then those of the first part in the view. The dimensioner copies what it needs when it is
    // built, so it comes after them.
    if (view.placement & DR_VIEW_SINGLE_PART) takeSinglePartSettings(own);
    if (const std::vector<int> parts = partsIn(view); !parts.empty()) takeOwnDimensioning(own, parts.front(), view);
    Dimensioner_c dimensioner(view, own);
    use(dimensioner, view, own);
}

}  // namespace

// The chains come first. The section marks come last because they are moved beyond whatever
// dimension lines stand in the view by then.
void dimensionView(int viewId, const drDrawing_s& d, Dimensioning_e how) {
    withDimensioner(viewId, d, [=](Dimensioner_c& dimensioner, const drView_s& view, const drDrawing_s& own) {
        if (how == DIMENSION_BEFORE_MARKS) dimensioner.IgnoreMarks();
        dimensioner.Make(how == DIMENSION_NEW);
        tellLevels(viewId, own.dimensioning, how != DIMENSION_ALL);
        if (own.dimensioning.main_part_shape) tellDepths(view, how != DIMENSION_ALL);
        lengthenSectionMarks(view);
    });
}

// What several views show of the same object in the same direction falls together under one key.
Measured_t whatIsMeasured(const drDrawing_s& d) {
    Measured_t found;
    for (const int view : all().GetViews())
        withDimensioner(view, d, [&](const Dimensioner_c& dimensioner, auto&&...) { dimensioner.Measure(found); });
    return found;
}

// Lists which objects are measured along which line of the model, taken from the dimensions that
// exist. Angles and radii have no such line and get a zero direction.
Along_t whatIsTold() {
    Along_t told;
    for (const int id : all().GetObjectIds(GR_O_DIMENSION)) {
        const auto* d = state().current->store.Get<drDimension_s>(id);
        const drView_s* view = d ? state().current->View(d->view) : nullptr;
        if (!view) continue;
        const Vector_c along = d->main_type > 2 ? Vector_c() : geometry::Normalised(Vector_c{d->direction.y, -d->direction.x, 0});
        const std::array<int, 3> line = lineInModel(*view, along);
        for (const int object : d->objects)
            if (object) told.insert({object, line});
        // The third value marks a dimension from one point of an object to another of the same
        // one. TakeAsMade asks for it with chains that lie on a single object.
        if (d->objects.size() > 1 && d->objects[0] && d->objects[0] == d->objects[1]) told.insert({d->objects[0], line, true});
    }
    return told;
}

// Draws nothing but writes the note of every view that can be dimensioned. `byPattern` may be
// null; then the lines that stand in the view decide as well.
void takeAsDimensioned(const drDrawing_s& d, const std::set<int>& objects, const Measured_t& here, const Measured_t* byPattern,
                       const Along_t& lost) {
    for (const int view : all().GetViews())
        withDimensioner(view, d,
                        [&](const Dimensioner_c& dimensioner, auto&&...) { dimensioner.TakeAsMade(objects, here, byPattern, lost); });
}

}  // namespace drawings
