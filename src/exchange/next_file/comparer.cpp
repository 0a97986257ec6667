/*
 * Leads the comparison of a file that has just been read with the model, from finding its parts to
 * the text for the user. The constructor remembers which parts stand there, so it has to run
 * before those of the file come in, and `SetSender` before `Compare`. `Compare` then runs the
 * steps in a fixed order: they share the members of the comparer, shrink `parts` to what is left
 * of the file, and collect their results in one `Comparison_s`, from which `Tell` makes sentences
 * and lists.
 */
#include "exchange/next_file/comparer.h"

#include <algorithm>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "base/messages/message.h"
#include "base/messages/short_list.h"
#include "exchange/api/import_list.h"
#include "exchange/api/parts.h"
#include "exchange/next_file/lines.h"
#include "exchange/next_file/sent_parts.h"
#include "exchange/next_file/words.h"
#include "model/components/selected_parts.h"

namespace next_file {

// Sorting comes first, as `unique` drops only equal neighbours: 7, 3, 7 becomes 3, 7.
void sortOnce(Ids_t& ids) {
    std::ranges::sort(ids);
    ids.erase(std::ranges::unique(ids).begin(), ids.end());
}

// The space at the end lets the caller string sentences together, and a count of 0 adds nothing to
// them.
std::string sentence(const char* name, size_t count, const std::string& which) {
    size_t position = 0;
    std::string text = msgGetText("info", name);
    msgPutArgument(text, position, std::to_string(count));
    if (!which.empty()) msgPutArgument(text, position, which);
    return count ? text + ' ' : "";
}

Comparer_c::Comparer_c(bool tellsProfiles) : tellsProfiles(tellsProfiles), before(partsInModel()) {}

// Text of nothing but spaces and line breaks gives an empty word, which means untold. `head` is
// set first, because `sender` falls back on it.
void Comparer_c::SetSender(const qzSender_s& who) {
    const auto wordFor = [](const std::string& text) {
        const bool isTold = std::ranges::any_of(text, [](char c) { return c != '\n' && c != ' '; });
        return isTold ? senderSign + word(text) : "";
    };
    head = wordFor(who.head);
    sender = who.model.empty() ? head : wordFor(who.model);
    origin = wordFor(who.origin);
    parted = who.parted;
    contentOfFile = who.content;
}

// Without profiles both are untold for each part; otherwise just the grade can be missing, and
// that part by part.
std::string Comparer_c::UntoldOf(int part) const {
    if (!tellsProfiles) return {noProfile, noGrade};
    return qzIsWithoutGrade(part) ? std::string(1, noGrade) : "";
}

void Comparer_c::FindNewParts() {
    parts = partsInModel();
    // The search needs `before` in ascending order.
    std::erase_if(parts, [this](int id) { return std::ranges::binary_search(before, id); });
    // Kept apart from `parts`, which can be empty later although the file had some.
    hasParts = !parts.empty();
    if (tellsProfiles) NameProfilesAsHere();
}

std::string Comparer_c::Compare() {
    FindNewParts();
    if (!hasParts) return {};
    // Made before the steps below change anything, so that `Get` can tell at the end what they
    // did.
    const model::ChangesSoFar_c changes;
    ReadMarks();
    KnowCopied();
    const std::string broughtBack = FollowFrame();
    JoinArcs();
    JoinPieces();
    PlaceAsSent();
    PlaceAsToldBefore();
    Comparison_s all;
    LeaveEqual(all);
    LeaveSentAndDeleted(all);
    FindFile(all);
    LeaveDeleted(all, FindDeleted(all.file, all.told));
    // `FindChanges` drops pairs whose earlier part isn't outdated, so this has to come before it,
    // and `TakeChanges` after both.
    FindOutdated(all);
    JoinSeries(all.file);
    FindChanges(all);
    TakeChanges(all);
    TakeNames(all);
    const std::string older = IsOlderFile() && !all.changed.empty() ? msgGetText("info", "parts_imported_older") + ' ' : "";
    NoteFile(all);
    TakeAlong(all);
    FindBroughtBack(all);
    all.inOthers = FindInOthers(all.outdated);
    return older + broughtBack + Tell(all, qzLinesOfChanges(changes.Get()));
}

std::string Comparer_c::Tell(const Comparison_s& all, const std::vector<qzListLine_s>& changes) const {
    const std::string changed = sentence("parts_imported_anew", all.changed.size(), jointNamesOf(all.changed)),
                      moved = sentence("parts_imported_moved", all.movedHere.size(), jointNamesOf(all.movedHere)),
                      deleted =
                          sentence("parts_imported_deleted", all.deleted.size() - all.furtherPieces, msgShortList(all.namesOfDeleted)),
                      outdated = sentence("parts_imported_over", all.outdated.size()),
                      called = sentence("parts_imported_names", all.calledHere.size(), jointNamesOf(all.calledHere)),
                      along = sentence("parts_imported_along", all.along.size(), jointNamesOf(all.along)),
                      apart = sentence("parts_imported_apart", all.apart.size(), jointNamesOf(all.apart)),
                      again = sentence("parts_imported_again", all.broughtBack.size(), jointNamesOf(all.broughtBack)),
                      inside = sentence("parts_imported_inside", all.inOthers.size(), jointNamesOf(all.inOthers));
    Ids_t others(all.changedHere.begin(), all.changedHere.end());
    sortOnce(others);
    const std::string changedHere = sentence("parts_imported_changed", others.size(), jointNamesOf(others));
    const std::string news = parts.empty() ? "" : msgGetText("info", "parts_imported") + ' ' + std::to_string(parts.size()) + '.';
    std::map<int, std::vector<std::string>> besideOurs;
    // If several new parts stand beside the same earlier one, `emplace` keeps the differences of
    // the first.
    for (const auto& [part, beside] : all.beside) besideOurs.emplace(beside.earlier, qzDifferencesOf(beside.earlier, part));
    qzLeaveToUser(
        {{outdated, all.outdated, {}, std::move(besideOurs)},
         {called, all.calledHere},
         {again, all.broughtBack},
         {apart, all.apart},
         {inside, all.inOthers}},
        {{changed, all.changed, changes}, {changedHere, others}, {moved, all.movedHere}, {along, all.along}, {deleted, {}}, {news, parts}});
    // `equal` also holds the parts that are told as moved or renamed, so these are subtracted: 10
    // with 2 moved and 1 renamed leaves 7. The sizes are unsigned, so whatever is in `movedHere`
    // must have its part in `equal`, else the count wraps around.
    return sentence("parts_imported_twice", all.equal.size() - all.movedHere.size() - all.renamed) + changedHere + moved + along + deleted +
           changed + outdated + called + again + apart + inside;
}

}  // namespace next_file
