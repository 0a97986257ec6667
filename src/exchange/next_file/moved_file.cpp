// A whole file that has moved, as its engineer has taken another origin.

#include "exchange/next_file/comparer.h"

#include <algorithm>
#include <functional>
#include <map>
#include <optional>
#include <ranges>
#include <set>
#include <string>
#include <unordered_set>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/model_library.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "exchange/api/parts.h"
#include "exchange/next_file/lines.h"
#include "exchange/next_file/spans.h"
#include "exchange/next_file/words.h"
#include "fundora/conversion.h"
#include "geometry/current_system.h"
#include "geometry/geo_extrema.h"
#include "geometry/vector_math.h"

namespace next_file {

using model::store::Db;

// Of members that have come or gone with files, and were deleted here since
std::vector<Line_t> Comparer_c::DeletedLines() const {
    std::vector<Line_t> lines;
    // Lines in several pieces are left out: only a single piece gives one start and one end to
    // compare with.
    for (const auto& [words, pieces] : deletedLines)
        if (pieces.size() == 1) lines.push_back({pieces[0][0], pieces[0][1]});
    // A line of the last files counts as deleted when its GUID belongs to none of the parts in
    // before.
    std::unordered_set<std::string> standing;
    for (const int id : before) standing.insert(models().GetGuidText(id));
    for (const auto& [file, contents] : lastFiles)
        for (const auto& [content, guid] : contents)
            if (content.front() == lineSign && !standing.contains(guid)) lines.push_back(lineFrom(content).second);
    return lines;
}

// Equal ones in a row, of which some were deleted, may look moved by one.
bool Comparer_c::IsOnOneOf(const std::vector<Line_t>& gone, int part) {
    // With nothing gone the ends aren't worked out at all, and the search below finds nothing. The
    // uncut ends are compared, as cuts depend on the neighbours.
    const Line_t ends = gone.empty() ? Line_t() : endsOf(part).uncut;
    return std::ranges::any_of(gone, [&ends](const Line_t& line) { return areOneButForCuts(ends, line); });
}

namespace {

std::string toldOfWay(const char* name, const Vector_c& by) {
    std::string way, text = msgGetText("info", name);
    // The way (1500, 0, -300) becomes "1500, 0, -300", in whole millimetres.
    for (const double mm : {by.x, by.y, by.z}) way += (way.empty() ? "" : ", ") + conversion::Format("%.0f", mm);
    size_t position = 0;
    msgPutArgument(text, position, way);
    return text;
}

// As two members of a frame never do: one of them has gone elsewhere.
bool runThroughEachOther(const Line_t& one, const Line_t& other) {
    constexpr double near = 50, fromEnds = 300, skew = 0.02;
    if (one.size() != 2 || other.size() != 2 || areAtSamePlaces(one, other)) return false;
    const double length = geometry::Distance(one[0], one[1]), itsLength = geometry::Distance(other[0], other[1]);
    // A member shorter than 600 has no place more than 300 from both its ends. This also keeps
    // zero lengths out of the divisions below.
    if (std::min(length, itsLength) < 2 * fromEnds) return false;
    const Vector_c x = (one[1] - one[0]) * (1 / length), its = (other[1] - other[0]) * (1 / itsLength), between = other[0] - one[0];
    const double together = geometry::Dot(x, its), square = 1 - together * together;
    // The square is that of the sine between both directions. Below a sine of 0.02, about one
    // degree, they count as parallel, since the divisions by it further down would give wild
    // places.
    if (square < skew * skew) {
        const auto [from, to] = std::minmax({geometry::Dot(between, x), geometry::Dot(other[1] - one[0], x)});
        // Parallel ones must lie within 50 of each other and share more than 300: on a length of
        // 6000, one that runs from 5800 to 9000 shares 200 and passes as a neighbour in the same
        // row.
        return geometry::Length(between - x * geometry::Dot(between, x)) < near && std::min(to, length) - std::max(from, 0.0) > fromEnds;
    }
    const double along = geometry::Dot(between, x), itsAlong = geometry::Dot(between, its);
    // These are the places, measured from each start, where the two endless lines come nearest to
    // each other.
    const double at = (along - together * itsAlong) / square, itsAt = (together * along - itsAlong) / square;
    const auto isInside = [](double place, double whole) { return place > fromEnds && place < whole - fromEnds; };
    // Both places must lie well inside, so a beam that ends at a column, or two that meet at a
    // corner, don't count.
    return isInside(at, length) && isInside(itsAt, itsLength) && geometry::Distance(one[0] + x * at, other[0] + its * itsAt) < near;
}

// The values count from 1 in the order of the button labels in ask(), so both must change
// together.
enum Answer_e { IsFromOtherOrigin = 1, IsBesideIt, HasMoved };

int ask(const std::string& question) {
    return kit_dad_displayquestiondialog(diaGetLabelText("albl_Import"), "main_frame", "win_question", question.c_str(),
                                         diaGetLabelText("albl_Frame_stays"), diaGetLabelText("albl_Frame_stands_beside"),
                                         diaGetLabelText("albl_Frame_moves"), nullptr, nullptr, nullptr);
}

}  // namespace

bool Comparer_c::RunsThroughEarlierOnes(int part) const {
    geometry::Extrema_c box;
    const Line_t line = models().GetReferenceLine(part);
    for (const Vector_c& p : line) box.Add(p);
    // A line along an axis has a box without thickness, so it is widened a little before the
    // search.
    box.Grow(1);
    return line.size() == 2 && std::ranges::any_of(models().ObjectsInBox(box), [&](int id) {
               return std::ranges::binary_search(before, id) && !model::store::Db().Find(id)->father &&
                      runThroughEachOther(line, models().GetReferenceLine(id));
           });
}

// Both firms have gone on from one model: there a member has the same number, wherever it lies.
int Comparer_c::FindByNumber(int part) const {
    const int own = parted.empty() || models().IsPlate(part) ? 0 : StandingAs(qzNumberInFile(part));
    // An own of 0 stands for no number and ends here as well. The GUID is compared as text, and
    // only parts whose GUID sorts before parted are taken.
    if (!std::ranges::binary_search(before, own) || models().GetGuidText(own) >= parted) return 0;
    const Line_t line = endsOf(part).uncut, was = endsOf(own).uncut;
    // Length, direction and profile must agree, but not the place: one of 6000 that lies 20000
    // further on is still the same, one drawn the other way round is not.
    const bool isThat = line.size() == 2 && was.size() == 2 && geometry::Distance(line[1] - line[0], was[1] - was[0]) < sameLine &&
                        Db().Get<db_part_s>(part)->profile == Db().Get<db_part_s>(own)->profile;
    return isThat ? own : 0;
}

Vector_c Comparer_c::StartAsTold(int earlier) const {  // we may have moved it since
    const auto last = sent.find(earlier);
    const std::optional<Sent_s> told = last == sent.end() ? std::nullopt : sentFrom(last->second);
    if (!told) return endsOf(earlier).uncut[0];
    // The end was told as cut, so the setback is taken off against the direction: a start at 100
    // with a setback of 15, running towards higher x, gives 85.
    return told->ends[0] - geometry::Normalised(told->ends[1] - told->ends[0]) * told->setbacks[0];
}

// How far the members of the file have gone, by that. Few of them, or some that lie far from each other, would else be new ones.
std::optional<Vector_c> Comparer_c::WayByNumbers() {
    std::map<int, Vector_c> ways;
    size_t others = 0;
    for (const int part : parted.empty() ? Ids_t() : parts) {
        if (models().IsPlate(part)) continue;
        if (const int own = FindByNumber(part))
            ways.emplace(own, endsOf(part).uncut[0] - StartAsTold(own));
        else
            ++others;
    }
    const auto isFirst = [&ways](const auto& one) { return geometry::Distance(one.second, ways.begin()->second) < sameLine; };
    // One member that has gone another way, by sameLine or more, spoils it all. So do more members
    // without a partner than with one: 5 beside 5 still pass, 6 beside 5 don't.
    if (ways.empty() || others > ways.size() || !std::ranges::all_of(ways, isFirst)) return std::nullopt;
    // Only now that the way holds are the members noted that were never sent, so a refused guess
    // leaves no trace.
    for (const int own : std::views::keys(ways))
        if (!sent.contains(own)) NoteAsCopied(own);
    return ways.begin()->second;
}

std::optional<Vector_c> Comparer_c::FindWay() {
    const std::optional<Vector_c> numbered = WayByNumbers();
    const auto lineOf = std::bind_front(&Comparer_c::LineAsTold, this);
    const Spans_t was = spansOf(KnownParts(), lineOf), now = spansOf(parts, lineOf);
    const std::optional<Vector_c> by = numbered ? numbered : wayBetween(was, now);
    // Shorter ways are left to FindMoved, which pairs by nearness. A way found by numbers needs no
    // further proof, one found from the lines alone must pass IsThatFrame.
    if (!by || geometry::Length(*by) < mostMoved || !(numbered || IsThatFrame(was, now, *by))) return std::nullopt;
    return by;
}

std::string Comparer_c::FollowFrame() {
    const geometry::SystemScope global{geoTransformation_t()};
    const std::optional<Bays_c> longer = FindLongerBays();
    const std::optional<Vector_c> by = longer ? longer->WayOfAll() : FindWay();
    if (!by) return {};
    // Nobody is asked about a way shorter than mostMoved, such as when only some bays have grown:
    // then the earlier parts follow the file.
    const int answer = geometry::Length(*by) < mostMoved ? HasMoved : ask(toldOfWay("import_has_moved", *by));
    // Whatever answer is neither of these two, not just IsBesideIt, makes it another frame, and
    // FindMoved then pairs nothing by number.
    isOtherFrame = answer != HasMoved && answer != IsFromOtherOrigin;
    if (answer == HasMoved) FollowBays(longer ? *longer : BaysBy({.first = *by}));
    if (answer != IsFromOtherOrigin || !models().MoveObjects(parts, *by * -1)) return {};
    // The parts of the file have just been moved back, so the bays found before no longer fit
    // their lines and must be sought anew.
    if (const std::optional<Bays_c> rest = longer ? FindLongerBays() : std::nullopt) FollowBays(*rest);
    return toldOfWay("parts_imported_back", *by) + ' ';
}

// Wherever we have them by now. Mails cross, so he may know any of these states.
std::set<Spot_t> Comparer_c::SpotsAsTold() const {
    std::set<Spot_t> spots;
    // Unlike LineAsTold, which takes the first state it can read, this gathers the spots of each
    // state. Words that can't be read give an empty line.
    const auto add = [&](int part, const Words_t& words) {
        const auto lineOf = [&](int) {
            const std::optional<Sent_s> told = sentFrom(words);
            return !told ? Line_t() : hasAxesAlone ? told->ends : Line_t(told->points.begin(), told->points.end());
        };
        for (const Span_s& span : spansOf({part}, lineOf)) spots.insert(spotOf(span));
    };
    for (const auto& [part, mark] : marks) add(part, mark.words);
    for (const auto& [part, words] : sent) add(part, words);
    for (const auto& [part, states] : sentBefore)
        for (const Words_t& words : states | std::views::values) add(part, words);
    return spots;
}

bool Comparer_c::IsThatFrame(const Spans_t& was, const Spans_t& now, const Vector_c& by) const {
    std::map<Spot_t, int> earlier;
    // Where several earlier spans share a spot, the first one keeps it.
    for (const Span_s& span : was) earlier.emplace(spotOf(span), span.part);
    const auto foundAt = [&](const Vector_c& way) {
        Ids_t found;
        for (const Span_s& span : now)
            if (const auto one = earlier.find(spotOf(span, way)); one != earlier.end()) found.push_back(one->second);
        return found;
    };
    const Ids_t found = foundAt(by);
    if (found.size() < fewestAlike) return false;
    // At least half of the file must be found, and one of its parts must run through an earlier
    // one. It is a function so that this search in the model runs only when both shares are too
    // low.
    const auto arePartOfFrame = [&] {  // that stands in the way of them
        return 2 * found.size() >= parts.size() && std::ranges::any_of(parts, std::bind_front(&Comparer_c::RunsThroughEarlierOnes, this));
    };
    if (!FindOrigin(found).IsWhole() && ShareOfExport(found) < 0.5 && !arePartOfFrame()) return false;
    const std::vector<Line_t> gone = DeletedLines();
    const std::set<Spot_t> told = SpotsAsTold();
    const auto stoodHere = [&](const Span_s& span) {
        return !earlier.contains(spotOf(span)) && (told.contains(spotOf(span)) || IsOnOneOf(gone, span.part));
    };
    // The way must find more than standing still explains: if 12 are found by it, 5 without it,
    // and 7 lie where something stood before, 12 against 12 is not enough.
    return found.size() > foundAt({}).size() + size_t(std::ranges::count_if(now, stoodHere));
}

// In a copy of the model, or a backup, nobody knows which parts have gone with one file. Then that share counts which they have in this
// one, unless they are only a row of equal ones.
double Comparer_c::ShareOfExport(const Ids_t& found) const {
    std::map<int, size_t> sizes, shares;
    for (const auto& [id, numbers] : exports)
        for (const int number : numbers) ++sizes[number];
    for (const int id : found)
        if (const auto one = exports.find(id); one != exports.end())
            for (const int number : one->second) ++shares[number];
    std::set<std::vector<Cell_t>> kinds;
    // Only the vector from start to end is kept, not the place, so a row of equal members gives
    // one kind and can't pass as a frame.
    for (const int id : found)
        if (const Line_t line = models().GetReferenceLine(id); !line.empty()) kinds.insert(rounded({line.back() - line.front()}, 10));
    const bool isFrameOfCopy = kinds.size() > 1 && std::ranges::all_of(found, std::bind_front(&Comparer_c::IsOnlyInCopies, this));
    double largest = isFrameOfCopy ? double(found.size()) / double(parts.size()) : 0;
    // The best single export counts, not the sum: 30 found of 40 in one and 5 of 50 in another
    // give 0.75.
    for (const auto& [number, share] : shares) largest = std::max(largest, double(share) / double(sizes[number]));
    return largest;
}

}  // namespace next_file
