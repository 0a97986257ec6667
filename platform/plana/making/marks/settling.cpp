// When all marks have their places, those that lie on each other look for better ones.

#include "plana/making/marks/places.h"

#include <algorithm>
#include <array>
#include <functional>
#include <iterator>
#include <map>
#include <set>
#include <utility>
#include <vector>

#include "corpa/model/model.h"
#include "geometry/vector_math.h"
#include "plana/commands/helpers.h"
#include "plana/making/making.h"
#include "plana/making/marks/wanted.h"
#include "plana/making/settings.h"
#include "plana/making/untangle.h"
#include "plana/making_progress.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

// The marks choose in the order given. Their own old texts are left out of what is taken, or they
// would stand in the way of their new places; those of other marks and welds in the view count.
void placeInTurn(const std::vector<int>& marks, int view) {
    Taken_s taken{takenIn(view, 0, DR_COVER_TEXT, false), {}};
    for (const int type : {GR_O_MARK, GR_O_WELD})
        for (const int id : all().GetObjectIds(type, view))
            if (std::ranges::find(marks, id) == marks.end()) std::ranges::copy(textsOf(id), std::back_inserter(taken.texts));
    for (const int id : marks) placeFreely(id, taken);
}

// Each text is made smaller by half the overlap on each side, so two that overlap by less don't
// count as touching. Ids without a mark record get no entry, which lets callers read the record of
// each key without asking. With more than 300 marks the map is empty and the steps that rest on it
// find nothing to do.
std::map<int, std::vector<Rect_s>> textsOfMarks(const std::vector<int>& marks, double overlap) {
    constexpr size_t most = 300;  // in a plant each stands on something
    std::map<int, std::vector<Rect_s>> texts;
    for (const int id : marks.size() <= most ? marks : std::vector<int>())
        if (state().current->store.Get<drMark_s>(id))
            for (const Rect_s& text : textsOf(id)) texts[id].push_back(text.Grown(-overlap / 2));
    return texts;
}

// A small floor has to bear its mark, while those of the beams around it may stand outside.
void letFloorsChooseFirst(const std::vector<int>& marks, const drView_s& view) {
    // Read once: each floor is judged by where the texts stood before the first of them chose
    // anew.
    const std::map<int, std::vector<Rect_s>> texts = isFromAbove(view) ? textsOfMarks(marks, 0.2) : std::map<int, std::vector<Rect_s>>();
    for (const auto& [id, own] : texts) {
        if (!state().modelLibrary->IsContourPlate(state().current->store.Get<drMark_s>(id)->model)) continue;
        // The floor is first in the list and so chooses before the marks that lie on its text.
        std::vector<int> inTurn{id};
        for (const auto& [other, its] : texts) {
            const auto isOnIt = [&own](const Rect_s& text) {
                return std::ranges::any_of(own, [&text](const Rect_s& one) { return one.Touches(text); });
            };
            if (other != id && std::ranges::any_of(its, isOnIt)) inTurn.push_back(other);
        }
        if (inTurn.size() > 1) placeInTurn(inTurn, view.world);
    }
}

// What was led away from its part before the others had their place may lie on one of them now, or its leader line.
std::set<int> ledOntoOthers(const std::vector<int>& marks) {
    const std::map<int, std::vector<Rect_s>> texts = textsOfMarks(marks, 1.4);
    std::set<int> found;
    for (const auto& [id, own] : texts) {
        const auto* mark = state().current->store.Get<drMark_s>(id);
        // A mark that stands at its place beside the part wasn't led away and is left alone.
        if (mark->position == mark->beside) continue;
        std::vector<Segment_s> lines;
        eachPiece(id, [&lines](const grprPrimitive_c& piece) {
            if (const auto* line = dynamic_cast<const grprLineSegmentPrimitive_ci*>(&piece)) lines.push_back({line->m_Start, line->m_End});
        });
        const auto isUnder = [&](const Rect_s& its) {
            return std::ranges::any_of(own, [&its](const Rect_s& text) { return its.Touches(text); }) ||
                   std::ranges::any_of(lines, [&its](const Segment_s& line) { return its.IsCrossedBy(line.a, line.b); });
        };
        // Of two that lie on each other one is enough to move. If 12 and 15 do, 12 is found, and
        // 15 is then found only if it lies on a third.
        const auto isOnOne = [&](const auto& other) {
            return other.first != id && !found.contains(other.first) && std::ranges::any_of(other.second, isUnder);
        };
        if (std::ranges::any_of(texts, isOnOne)) found.insert(id);
    }
    return found;
}

// What has moved goes back.
void putBack(std::vector<drMark_s>& marks) {
    // The attribute has to follow the angle: isTurnedWithPart compares both, and a mark with its
    // old angle and the attribute of a trial would pass for one the user has turned.
    for (drMark_s& was : marks) {
        if (state().current->store.Find(was.id)->Attribute(turnedWithPart))
            state().current->store.SetAttribute(was.id, turnedWithPart, was.angle);
        tieMark(was, was.base.point);
    }
}

// Copies, as placing changes what the store holds. Each id must have a mark record.
std::vector<drMark_s> recordsOf(const std::vector<int>& marks) {
    std::vector<drMark_s> records;
    for (const int id : marks) records.push_back(*state().current->store.Get<drMark_s>(id));
    return records;
}

// Marks that lie on each other, or on what the other one points to: both faults count
std::vector<std::pair<int, int>> coveringPairs(const std::map<int, std::vector<Rect_s>>& texts, const ViewMap_c& map) {
    std::vector<std::pair<int, int>> pairs;
    for (const auto& [id, own] : texts) {
        // Texts are measured on paper, so the tip has to be brought there too.
        const Vector_c tip = map.ToPaper(state().current->store.Get<drMark_s>(id)->base.point);
        const Rect_s point{tip.x, tip.y, tip.x, tip.y};
        for (const auto& [other, its] : texts) {
            const auto isOnText = [&own](const Rect_s& text) {
                return std::ranges::any_of(own, [&text](const Rect_s& one) { return one.Touches(text); });
            };
            // A covered tip counts for each direction, overlapping texts once per pair. If the
            // texts of 3 and 8 overlap and that of 8 also lies on the tip of 3, the pair is listed
            // twice.
            if (other != id && std::ranges::any_of(its, [&point](const Rect_s& text) { return text.Touches(point); }))
                pairs.emplace_back(id, other);
            if (other > id && std::ranges::any_of(its, isOnText)) pairs.emplace_back(id, other);
        }
    }
    return pairs;
}

// Posts that stand closer together than their marks are long: the first ones to choose leave no way out for those between them. The best of
// several orders holds.
void letCrowdsChooseAnew(const std::vector<int>& marks, const drView_s& view) {
    constexpr double overlap = 0.2, around = 20;  // on paper
    constexpr size_t most = 60;
    const std::map<int, std::vector<Rect_s>> texts = isPlan(view) ? textsOfMarks(marks, overlap) : std::map<int, std::vector<Rect_s>>();
    const ViewMap_c map(view);
    const std::vector<std::pair<int, int>> covering = coveringPairs(texts, map);
    std::vector<int> crowd;
    // The crowd takes in neighbours within 20 of a mark at fault, not just the two at fault, since
    // these may have to make way.
    for (const auto& [id, own] : texts) {
        const auto isNear = [&](int other) {
            return std::ranges::any_of(texts.at(other), [&](const Rect_s& text) {
                return std::ranges::any_of(own, [&](const Rect_s& one) { return one.Grown(around).Touches(text); });
            });
        };
        if (std::ranges::any_of(covering, [&](const auto& pair) { return isNear(pair.first) || isNear(pair.second); })) crowd.push_back(id);
    }
    // Larger crowds stay as they are: several orders are tried, and each places the whole crowd
    // and compares all texts again.
    if (crowd.empty() || crowd.size() > most) return;
    const auto tipOf = [&map](int id) { return map.ToPaper(state().current->store.Get<drMark_s>(id)->base.point); };
    // Each other tip adds more the closer it is. Of three posts 10 apart on paper the middle one
    // gets 1.18, the outer ones 1.14.
    const auto crampedness = [&](int id) {  // those in the middle have most others beside them
        double sum = 0;
        for (const int other : crowd) sum += 1 / (1 + geometry::Distance(tipOf(id), tipOf(other)));
        return sum;
    };
    // Sorting goes upwards, so the first order starts with the rightmost tip and the second with
    // the leftmost.
    const std::array<std::function<double(int)>, 3> orders{[&](int id) { return -tipOf(id).x; }, [&](int id) { return tipOf(id).x; },
                                                           [&](int id) { return -crampedness(id); }};
    const auto leaders = [&] {
        double sum = 0;
        for (const int id : crowd) sum += geometry::Distance(map.ToPaper(state().current->store.Get<drMark_s>(id)->position), tipOf(id));
        return sum;
    };
    std::vector<drMark_s> before = recordsOf(crowd), best = before;
    // Pairs compare by faults first, then by the sum of leader lengths. With 4 faults now, a trial
    // with 4 and 310 loses to 4 and 0, one with 2 and 350 wins, and one with 2 and 290 beats that.
    std::pair<size_t, double> least{covering.size(), 0};  // what stands there moves only for fewer
    for (const auto& order : orders) {
        std::ranges::stable_sort(crowd, {}, order);
        placeInTurn(crowd, view.world);
        // Counts the faults among all the marks, as a crowd that moves may come to lie on one
        // outside it.
        const std::pair found{coveringPairs(textsOfMarks(marks, overlap), map).size(), leaders()};
        if (found < least) {
            least = found;
            best = recordsOf(crowd);
        }
        // Each order has to start from the same state, and after the last one the marks stand as
        // they did before the trials.
        putBack(before);
    }
    if (least.first < covering.size()) putBack(best);
}

}  // namespace

// Sorts the ids by view, since what is taken is gathered for one view at a time. Ids that are
// neither mark nor weld are passed over.
void placeMerged(const std::set<int>& merged) {
    std::map<int, std::vector<int>> byView;
    for (const int id : merged) {
        const auto* mark = state().current->store.Get<drMark_s>(id);
        const auto* weld = state().current->store.Get<drWeldMark_s>(id);
        if (mark || weld) byView[mark ? mark->view : weld->view].push_back(id);
    }
    for (const auto& [view, marks] : byView) placeInTurn(marks, view);
}

// The steps build on each other: floors choose first, then marks led onto others are found at the
// places this left, then crowds are tried, and untangling works on the outcome.
void settle(const std::vector<int>& marks, const drView_s& view) {
    letFloorsChooseFirst(marks, view);
    const std::set<int> covering = ledOntoOthers(marks);
    // The old records are copied before placing, so that a mark can be led back to where it stood.
    std::vector<drMark_s> before(covering.size());
    std::ranges::transform(covering, before.begin(), [](int id) { return *state().current->store.Get<drMark_s>(id); });
    placeMerged(covering);
    for (drMark_s& was : before) {
        const auto* now = state().current->store.Get<drMark_s>(was.id);
        // A mark that came back beside its part found no room elsewhere, so its earlier place away
        // from it holds.
        if (now->position == now->beside) tieMark(was, was.base.point);  // there is no better place to lead it to
    }
    letCrowdsChooseAnew(marks, view);
    untangle(marks, view);
}

// For a view that has changed since before: marks not in own keep their distance to their tips on
// paper, then those in own look for places around them. Both states of the view are needed, one to
// read the old places and one to write the new.
void placeMarksAnew(const drView_s& view, const drView_s& before, const std::set<int>& own) {
    Taken_s taken{takenIn(view.world, 0, DR_COVER_TEXT, false), {}};
    const ViewMap_c was(before), is(view);
    for (const int id : marksIn(view.id)) {
        if (own.contains(id)) continue;
        const auto* mark = state().current->store.Get<drMark_s>(id);
        const Vector_c tip = mark ? mark->base.point : state().current->store.Get<drWeldMark_s>(id)->base.point;
        // If a tip went from (40, 30) to (20, 15) on paper, a text at (50, 45) goes to (30, 30)
        // and is still 10 to the right and 15 above.
        const Vector_c by = is.ToPaper(tip) - was.ToPaper(tip);
        moveObject(id, {[&](const Vector_c& p) { return is.FromPaper(was.ToPaper(p) + by); }});
        // Texts are gathered after the move, so that the marks placed below avoid the new places
        // and not the old ones.
        std::ranges::copy(textsOf(id), std::back_inserter(taken.texts));
    }
    size_t placed = 0;
    for (const int type : {GR_O_MARK, GR_O_WELD})
        for (const int id : all().GetObjectIds(type, view.world)) {
            if (!own.contains(id)) continue;
            // Leaves the remaining marks where they are, and skips settling and leaving out.
            if (isMakingCancelled()) return;
            placeFreely(id, taken);
            tellMaking(Making_e::Room, double(++placed) / double(own.size()));
        }
    const std::vector<int> placedAnew(own.begin(), own.end());
    settle(placedAnew, view);
    // Asked after settling, so that a mark which found room there isn't deleted for where it stood
    // before.
    leaveOut(deleteMarks(coveringOthers(placedAnew, view)), view);
}

}  // namespace drawings
