// What was deleted here since the last file stays deleted, though the next one has it still.

#include "exchange/next_file/comparer.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <ranges>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "base/model_library.h"
#include "corpa/store/store.h"
#include "exchange/api/import_list.h"
#include "exchange/next_file/lines.h"
#include "exchange/next_file/sent_parts.h"
#include "exchange/next_file/words.h"
#include "geometry/vector_math.h"

namespace next_file {

using model::store::Db;

// What the last file had, too, and what is gone since, was deleted here, and stays so. Whatever it meets may cut it elsewhere now.
Ids_t Comparer_c::FindDeleted(const std::string& file, const std::unordered_map<int, FromFile_s>& told) const {
    // Without a last file under this name nothing can be told as deleted.
    const auto last = lastFiles.find(file);
    if (last == lastFiles.end()) return {};
    std::unordered_set<std::string> standing;
    for (const int id : before) standing.insert(models().GetGuidText(id));
    // A part may have been cut otherwise since, so its content no longer matches; profile and line
    // still find it then.
    std::vector<std::pair<std::string, Line_t>> lines;  // of those that are gone, by their profiles
    for (const auto& [content, guid] : last->second)
        if (const auto [profile, line] = lineFrom(content.front() == lineSign && !standing.contains(guid) ? content : ""); !line.empty())
            for (const Line_t& place : WithBays(line)) lines.emplace_back(profile, place);
    Ids_t deleted;
    for (const int part : parts) {
        const FromFile_s& his = told.at(part);
        const auto one = last->second.find(his.content);
        const auto isThatLine = [now = lineFrom(his.line)](const auto& was) {
            return now.first == was.first && areOneButForCuts(now.second, was.second);
        };
        // The same content is not enough: the GUID noted for it must also be missing from what
        // stood here before.
        const bool isGone = one != last->second.end() && !standing.contains(one->second);
        if (isGone || std::ranges::any_of(lines, isThatLine)) deleted.push_back(part);
    }
    return deleted;
}

// Looks among the deleted plates by shape first, then among the other deleted parts by their ends.
// Grade and profile count only where the file tells them; the contour must agree in any case.
bool Comparer_c::WasSent(int part) const {
    const std::string untold = UntoldOf(part);
    if (!deletedPlates.empty()) {
        const Shape_s shape = shapeOf(part, untold);
        if (deletedPlates.contains(bodyOf(shape)) || deletedPlates.contains(bodySign + bodyOf(shape, false))) return true;
    }
    if (sentAndDeleted.empty()) return false;
    const Words_t his = wordsOf(part);
    // Several deleted parts may have had the same ends, so each of them is tried.
    const auto [first, last] = sentAndDeleted.equal_range(endsIn(his));
    return std::any_of(first, last, [&](const auto& one) {
        const auto isAlike = [&](Aspect_e aspect) { return areAlike(aspect, one.second, his); };
        const bool hasItsGrade = !tells(untold, noGrade) || isAlike(Grade);
        const bool hasItsProfile = !tells(untold, noProfile) || (isAlike(Profile) && isAlike(Place));
        return hasItsGrade && hasItsProfile && isAlike(Contour);  // connections may have cut it
    });
}

// Some files have bent parts in pieces, and analysis models have other lines than parts. Those of the file that make up a deleted one
std::vector<Ids_t> Comparer_c::FindOnDeletedLines() const {
    // Each group in the answer stands for one deleted part, and no part of the file is in two
    // groups.
    std::vector<Ids_t> found;
    std::map<int, Line_t> lines;
    for (const int part : deletedLines.empty() ? Ids_t() : parts) lines.emplace(part, endsOf(part).at);
    for (const auto& [words, pieces] : deletedLines) {
        const auto isAlike = [&](int part) {
            const Words_t his = wordsOf(part);
            return (!tells(UntoldOf(part), noGrade) || his[Grade] == words[Grade]) && his[Profile] == words[Profile];
        };
        Ids_t making;
        // What is still missing of the deleted length. With pieces of 3000 and 2000, parts of 3000
        // and 1950 leave 50, which passes if it is no more than twice samePiece.
        double missing = 0;
        for (const Piece_t& piece : pieces) missing += geometry::Distance(piece[0], piece[1]);
        for (const auto& [part, line] : lines) {
            // A part without a straight line is compared with all pieces at once, the others need
            // to lie on just one of them.
            if (line.empty() ? !isBentAs(part, pieces)
                             : std::ranges::none_of(pieces, [&line](const Piece_t& piece) { return liesOn(piece, line); }))
                continue;
            if (!isAlike(part)) continue;
            making.push_back(part);
            // A bent part that matches stands for the whole, so nothing is missing after it.
            missing = line.empty() ? 0 : missing - geometry::Distance(line[0], line[1]);
        }
        // The absolute value also turns down parts that are too long together, such as two on the
        // same line. A deleted part of one piece may still be found by its line, cut elsewhere;
        // then only the first such part is taken.
        if (making.empty() || std::abs(missing) > samePiece * double(pieces.size())) {
            const std::vector<Line_t> places = WithBays(pieces.size() == 1 ? Line_t{pieces[0][0], pieces[0][1]} : Line_t());
            const auto isCutElsewhere = [&](const auto& line) {
                return isAlike(line.first) &&
                       std::ranges::any_of(places, [&line](const Line_t& was) { return areOneButForCuts(line.second, was); });
            };
            const auto one = std::ranges::find_if(lines, isCutElsewhere);
            if (one == lines.end()) continue;
            making = {one->first};
        }
        // Taken out, so that the next deleted part can't claim them again.
        for (const int part : making) lines.erase(part);
        found.push_back(std::move(making));
    }
    return found;
}

// Who imports a file of which nothing else stands here wants all of it again.
void Comparer_c::LeaveSentAndDeleted(Comparison_s& all) {
    // Kept because parts is narrowed for a while below and has to be whole again before anything
    // is deleted.
    const Ids_t whole = parts;
    Ids_t gone;
    std::ranges::copy_if(whole, std::back_inserter(gone), [this](int id) { return WasSent(id); });
    std::vector<Ids_t> inPieces = FindOnDeletedLines();
    for (Ids_t pieces : std::views::values(deletedSinceCopied)) {
        // Some of these may be gone from the model by now.
        std::erase_if(pieces, [](int id) { return !Db().Find(id); });
        if (!pieces.empty()) inPieces.push_back(std::move(pieces));
    }
    for (const Ids_t& pieces : inPieces) gone.insert(gone.end(), pieces.begin(), pieces.end());
    // The binary search below needs them in order.
    sortOnce(gone);
    isOfSent = true;
    // With so few parts in their old places, one that looks deleted may be an earlier part that
    // has moved, so those paired with a marked part are spared.
    if (!gone.empty() && all.staying.size() < fewestAlike)
        for (const auto& [part, earlier] : FindMoved(all.staying))
            if (marks.contains(earlier)) std::erase(gone, part);  // that one may have moved there
    if (gone.empty()) return;
    // Only the rest of the file may show that it belongs here. If none of it stays or pairs with
    // an earlier part, nothing is deleted.
    std::erase_if(parts, [&gone](int id) { return std::ranges::binary_search(gone, id); });
    const bool isRestStanding = !all.staying.empty() || !FindMoved(all.staying).empty();
    parts = whole;
    if (!isRestStanding) return;
    LeaveDeleted(all, gone);
    // One deleted part found as three pieces adds 2, so that the count of deleted parts can be had
    // from `deleted` less these.
    for (const Ids_t& pieces : inPieces) all.furtherPieces += pieces.size() - 1;
}

// Removes the given parts of the file from the model and from the comparison, then calls itself
// for the plates at their ends. It ends when no plates are left to delete.
void Comparer_c::LeaveDeleted(Comparison_s& all, const Ids_t& deleted) {
    if (deleted.empty()) return;
    all.deleted.insert(all.deleted.end(), deleted.begin(), deleted.end());
    // For the next search parts holds the deleted ones alone, so what is found on their lines here
    // counts as staying before they are gone.
    Ids_t others = std::exchange(parts, deleted);
    std::erase_if(others, [&deleted](int id) { return std::ranges::count(deleted, id) > 0; });
    const Ids_t inTheirPlace = OnSameLines(all.staying);
    all.staying.insert(inTheirPlace.begin(), inTheirPlace.end());
    parts = std::move(others);
    std::vector<Vector_c> ends;
    for (const int id : deleted) {
        // Ends and names have to be read before the object is deleted. Plates give no ends, so a
        // round of plates alone hands on an empty list.
        if (!models().IsPlate(id)) std::ranges::copy(endsOf(id).at, std::back_inserter(ends));
        all.namesOfDeleted.push_back(qzNameAndPlace(id));
        models().DeleteObject(id);
        all.told.erase(id);
    }
    // Both were found with the deleted parts still in the file, so they are made anew from what is
    // left; the search for plates needs the new pairs.
    all.outdated = OnSameLines(all.staying);
    all.moved = FindMoved(all.staying);
    LeaveDeleted(all, FindPlatesAt(ends, all.moved));
}

}  // namespace next_file
