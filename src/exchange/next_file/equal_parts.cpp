// Which part that stands here is the same as one of the file. That one goes again.

#include "exchange/next_file/comparer.h"

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

#include "base/model_library.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "exchange/next_file/lines.h"
#include "exchange/next_file/words.h"
#include "geometry/geo_extrema.h"
#include "geometry/vector_math.h"

namespace next_file {

using model::store::Db;

namespace {

// What two members have beside their axes, however long they are.
bool haveSameSection(const std::vector<Vector_c>& body, const std::vector<Vector_c>& other, const std::vector<Vector_c>& ends) {
    // Takes from each corner its share along the axis, so that bodies of unequal length fall on
    // one plane: with an axis along x from 0, the corners (3000, 50, 100) and (5000, 50, 100) both
    // become (0, 50, 100). Both bodies are measured from the same `ends`, or a shift between them
    // would go unseen.
    const Vector_c x = geometry::Normalised(ends[1] - ends[0]);
    const auto across = [&](std::vector<Vector_c> points) {
        for (Vector_c& p : points) p = p - ends[0] - x * geometry::Dot(p - ends[0], x);
        return points;
    };
    return areAtSamePlaces(across(body), across(other));
}

}  // namespace

// Compares from cheap to dear: first the records, then the corners, then the cuts. The grade
// counts only if the file tells it.
bool Comparer_c::IsEqual(int earlier, const Shape_s& shape) const {
    const auto* record = Db().Get<db_part_s>(earlier);
    if (record->profile != shape.profile || (tells(shape.untold, noGrade) && record->material != shape.material)) return false;
    // Made with what the file leaves untold, so that both shapes are compared on the same terms.
    const Shape_s there = shapeOf(earlier, shape.untold);
    const bool endAlike = shape.EndsAs(there);
    // Another length is let through only if the ends are alike too; the section beside the axis
    // must then be the same.
    if (!areAtSamePlaces(there.body, shape.body) && !(endAlike && haveSameSection(there.body, shape.body, shape.ends))) return false;
    // A cut of a single point needs no partner of its own once the ends agree, and isn't counted
    // below.
    const auto isTold = [endAlike](const auto& cut) { return endAlike && cut.size() == 1; };  // by the ends
    const auto hasCut = [&](const std::vector<Vector_c>& cut) {
        return isTold(cut) || std::ranges::any_of(there.cuts, [&cut](const auto& own) { return areAtSamePlaces(own, cut); });
    };
    const bool hasCuts = std::ranges::all_of(shape.cuts, hasCut);
    // With a mark, both must have as many cuts besides those of the ends: two notches in the file
    // against three here aren't equal, though both of the two are found.
    if (marks.contains(earlier))
        return hasCuts && std::ranges::count_if(there.cuts, std::not_fn(isTold)) == std::ranges::count_if(shape.cuts, std::not_fn(isTold));
    return hasCuts || !models().GetBolts(earlier).empty();  // the user's own, back from a file: it has the holes of bolts, but no notches
}

// Asks the quick tables first and measures bodies only if they have nothing. 0 means that no part
// is equal.
int Comparer_c::FindEqual(const Shape_s& shape) const {
    if (shape.body.empty()) return 0;  // none could be made of it
    if (const auto known = partsByContent.find(shape.Content()); known != partsByContent.end()) return known->second;
    if (const auto plate = platesByBody.find(bodyOf(shape)); plate != platesByBody.end()) return plate->second;
    // An equal body has its middle at the same place, so only what reaches into a small box there
    // needs the dear comparison.
    geometry::Extrema_c box, middle;
    for (const Vector_c& p : shape.body) box.Add(p);
    middle.Add((box.min + box.max) / 2);
    middle.Grow(1);
    // `before` must be sorted for this search. It also keeps the parts of the new file from being
    // found as equal to themselves.
    for (const int id : models().ObjectsInBox(middle))
        if (std::ranges::binary_search(before, id) && IsEqual(id, shape)) return id;
    return 0;
}

// True if both lines are one member but for cuts, and yet an end lies `samePiece` or more from its
// counterpart.
bool Comparer_c::IsCutElsewhere(int part, int earlier) const {  // by what has another size here
    const Line_t his = EndsInFile(part), ours = endsOf(earlier).at;
    const auto isNear = [](const Vector_c& p, const Vector_c& q) { return geometry::Distance(p, q) < samePiece; };
    return areOneButForCuts(his, ours) && !std::ranges::equal(his, ours, isNear);
}

// Another format may tell what stands there by another line. Nobody has moved it then.
Words_t Comparer_c::WordsOfMark(int part, int standing, const Shape_s& shape) const {
    // The first `End` words come from the old mark if the content is still the same; those behind
    // them stay as this file tells them.
    const auto mark = marks.find(standing);
    Words_t words = WordsInFile(part, mark == marks.end() ? standing : part);
    if (mark != marks.end() && mark->second.content == shape.Content() && mark->second.words.size() >= End)
        std::copy_n(mark->second.words.begin(), size_t(End), words.begin());
    return words;
}

// Notes for each part of the file what it tells, under the id of the equal one or else under its
// own, and deletes the equal ones at the end. Until then their ends and records are still read.
void Comparer_c::LeaveEqual(Comparison_s& all) {
    for (const int part : parts) {
        const Shape_s shape = shapeOf(part, UntoldOf(part));
        if (const auto known = leftToConnections.find(shape.Content(tells(shape.untold, noProfile))); known != leftToConnections.end()) {
            all.guids.insert(*known);
            all.equal.push_back(part);
            continue;
        }
        // If the equal one has made room for this part, the new one stays and is noted under its
        // own id.
        const int equal = FindEqual(shape), earlier = equal && HasMadeRoom(equal, part) ? 0 : equal, standing = earlier ? earlier : part;
        FromFile_s& one = all.told[standing];
        // Assigned, not added to: if two parts of the file equal the same one, the second starts
        // its mark afresh.
        one.mark = earlier && !marks.contains(earlier) ? contentBehind(earlier, shape) : shape.Content();
        for (const std::string& word : WordsOfMark(part, standing, shape)) one.mark += ' ' + word;
        one.content = shape.Content(tells(shape.untold, noProfile));
        const db_part_s& his = *Db().Get<db_part_s>(part);
        one.called = {tellsNames ? his.name : "", tellsClasses ? his.group : ""};
        one.line = lineWord(part, shape.untold);
        all.Note(one, standing);
        if (!earlier) continue;
        all.equal.push_back(part);
        all.staying.insert(earlier);
        // A mark with another content means that the part was changed here and the file now
        // agrees. With the same content but other words of place, it was moved here and the file
        // still has the old place, so the checks below are skipped.
        if (const auto mark = marks.find(earlier); mark != marks.end()) {
            if (mark->second.content != shape.Content()) {
                all.agreed.insert(earlier);
            } else if (isElsewhere(wordsOf(earlier), mark->second.words)) {
                all.movedHere.push_back(earlier);
                all.leftAsHere.emplace_back(EndsInFile(part), earlier);
                continue;
            }
        }
        // A part may have been found by the content of its mark, which is what was last told and
        // not what stands here now. So profile and grade are compared once more.
        const auto* record = Db().Get<db_part_s>(earlier);
        const bool isOther = tells(shape.untold, noProfile) && record->profile != shape.profile;
        if (isOther || IsCutElsewhere(part, earlier)) all.leftAsHere.emplace_back(EndsInFile(part), earlier);
        if (isOther || (tells(shape.untold, noGrade) && record->material != shape.material)) all.changedHere.insert(earlier);
    }
    // The search needs `equal` in ascending order, and it has that of `parts`.
    std::erase_if(parts, [&](int id) { return std::ranges::binary_search(all.equal, id); });
    for (const int id : all.equal) models().DeleteObject(id);
}

// Makes the shape anew and compares it with the content in the mark. A part without a mark counts
// as not imported.
bool Comparer_c::IsAsImported(int earlier, int part) const {
    const auto mark = marks.find(earlier);
    if (mark == marks.end()) return false;
    const std::string& content = mark->second.content;
    // What was untold stands behind the hash in the content. A content no longer than the hash
    // gives an empty text here, where a bare substr could throw.
    Shape_s there = shapeOf(earlier, content.substr(std::min(content.size(), Shape_s::hashLength)));
    if (!tells(there.untold, noProfile)) there.profile = Db().Get<db_part_s>(part)->profile;  // that of all lines, whatever became of it
    return there.Content() == content;
}

}  // namespace next_file
