/*
 * Keeps a text list of what each export told of each part, one line for each state: a GUID, a
 * blank, the words, and the numbers of the exports that told them. The reader with a folder
 * returns the list as it stands, while the one without leaves out parts that this model has not
 * held. rememberSent starts from the unfiltered list, adds one state for each part and writes the
 * whole text back, so that filtered entries are not lost. The names for copies and commits stand
 * where a GUID would, and code that walks the map must expect them.
 */
#include "exchange/next_file/sent_parts.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <ranges>
#include <set>
#include <sstream>
#include <string>
#include <vector>

#include "base/model_library.h"
#include "corpa/objects/place.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "exchange/api/file_names.h"
#include "exchange/next_file/bent_parts.h"
#include "exchange/next_file/lines.h"
#include "exchange/next_file/shape.h"
#include "exchange/next_file/words.h"
#include "fundora/file.h"
#include "fundora/text.h"

namespace next_file {

using model::store::Db;

namespace {

constexpr char sentName[] = "sent_parts.txt";  // in the model's folder, as an export changes no model
constexpr char commitsName[] = "commits";      // stands before the numbers of exports with the last commit before each

// One number is added at each call, so dropping one is enough. With 1 to 20 there, adding 21 drops
// the second and leaves 1, 3 to 21.
std::string withExport(const std::string& exports, int number) {  // of them all the first, and the last ones
    constexpr size_t most = 20;
    Words_t all = wordsIn(exports);
    all.push_back(exportSign + std::to_string(number));
    if (all.size() > most) all.erase(all.begin() + 1);
    std::string text;
    for (const std::string& one : all) text += (text.empty() ? "" : " ") + one;
    return text;
}

// Mails cross: the other firm may have any of the last ones.
void addState(std::vector<std::string>& states, std::string words, int number) {
    constexpr size_t most = 5;
    std::string exports;
    // Just the latest state is compared, so a part that changes and then changes back gets a new
    // state. The words must end with a blank, as the text before the first sign does.
    if (!states.empty()) {
        const std::string& last = states.back();
        const size_t sign = std::min(last.find(exportSign), last.size());
        if (last.substr(0, sign) == words) {  // it is the same still
            exports = last.substr(sign);
            states.pop_back();
        }
    }
    states.push_back(words + withExport(exports, number));
    if (states.size() > most) states.erase(states.begin());
}

}  // namespace

SentStates_t readSent(const std::string& folder) {
    SentStates_t sent;
    // A missing file reads as an empty list, and a line without a blank is passed over.
    std::istringstream lines(tools::LoadFile(folder.empty() ? sentName : folder + '/' + sentName).value_or(""));
    for (std::string line; std::getline(lines, line);)
        if (const size_t blank = line.find(' '); blank != line.npos) sent[line.substr(0, blank)].push_back(line.substr(blank + 1));
    return sent;
}

SentStates_t readSent() {
    SentStates_t sent = readSent("");
    std::set<int> unsaved;  // exports of states that this model hasn't
    // An export counts as unsaved when this model doesn't know the commit noted for it. One
    // without such a note counts as saved. The lookup may create an empty entry, which the erase
    // below removes again.
    for (const std::string& line : sent[commitsName])
        if (const Words_t words = wordsIn(line); words.size() == 2 && models().GetStampTimeId(words[1]) < 0)
            unsaved.insert(numberOfExport(words[0]));
    sent.erase(commitsName);
    if (unsaved.empty()) return sent;
    std::set<std::string> deleted;
    for (const model::StampEntry_s& one : models().ListDeletedSince(0)) deleted.insert(one.guid);
    const auto isUnsaved = [&unsaved](const std::string& state) {
        Words_t words = wordsIn(state);
        // A state without any export number is not taken for unsaved, so its part stays in the
        // list.
        const std::set<int> exports = takeExports(words);
        return !exports.empty() && std::ranges::all_of(exports, [&unsaved](int number) { return unsaved.contains(number); });
    };
    // What stands here was sent, though nobody has saved the model since. What never came into it wasn't deleted here.
    std::erase_if(sent, [&](const auto& one) {
        const auto& [guid, states] = one;
        return guid != copiesName && !Db().Find(model::store::Guid_s::Parse(guid)) && !deleted.contains(guid) &&
               std::ranges::all_of(states, isUnsaved);
    });
    return sent;
}

int numberOfExport(const std::string& words) {
    // The last sign counts: words that end in "#3 #7" give 7. Without a sign it is 0, so the first
    // export gets 1.
    const size_t sign = words.rfind(exportSign);
    return sign == words.npos ? 0 : std::atoi(words.c_str() + sign + 1);
}

std::set<int> takeExports(Words_t& words) {
    std::set<int> exports;
    // The numbers are taken off the caller's words, which then hold the state alone.
    for (; !words.empty() && words.back().front() == exportSign; words.pop_back()) exports.insert(numberOfExport(words.back()));
    return exports;
}

void rememberSent(const Ids_t& parts, SentAs_e as) {
    SentStates_t sent = readSent("");
    const auto textOf = [](const Vector_c& v) { return tools::FormatText("%.4f %.4f %.4f ", v.x, v.y, v.z); };
    int number = 1;  // of this export
    // The newest export of an entry stands at the end of its last state, so the other states
    // needn't be read. If the last ones end in 4 and 7, this export is 8.
    for (const auto& [guid, states] : sent) number = std::max(number, numberOfExport(states.back()) + 1);
    for (const int id : parts) {
        const model::store::Object_s* const row = Db().Find(id);
        if (!row || !Db().Get<db_part_s>(id)) continue;
        std::vector<std::string>& states = sent[models().GetGuidText(id)];
        if (row->father) {  // its connection shapes it
            addState(states, bodyOf(shapeOf(id, "")) + ' ', number);
            continue;
        }
        std::string words;
        for (const std::string& word : wordsWithAxisOf(id)) words += word + ' ';
        if (const std::vector<Ends_s> pieces = straightPiecesOf(*Db().Get<db_part_s>(id)); !pieces.empty()) {
            // The sign must come right behind the setbacks, where sentFrom looks for it before it
            // reads an axis.
            words += bentSign + (' ' + textOf(startOf(id)));
            for (const Ends_s& piece : pieces) words += textOf(piece.at[0]) + textOf(piece.at[1]);
        }
        const db_part_s& part = *Db().Get<db_part_s>(id);
        if (model::objects::isPlate(part)) words += bodySign + bodyOf(shapeOf(id, ""), false) + ' ';
        addState(states, words + qzCalledWord({part.name, part.group}) + ' ', number);
    }
    // A commit that the model doesn't know is not noted, or readSent would take this export for
    // unsaved at once.
    if (const std::string commit = models().GetModificationStampGuid(); models().GetStampTimeId(commit) >= 0)
        sent[commitsName].push_back(exportSign + std::to_string(number) + ' ' + commit);
    if (as == SentAs_e::Copy) sent[copiesName].push_back(exportSign + std::to_string(number));
    std::string text;
    for (const auto& [guid, states] : sent)
        for (const std::string& words : states) text += guid + ' ' + words + '\n';
    // States of one GUID are written in their order, which the next reading relies on to find the
    // latest.
    if (!text.empty()) tools::SaveFile(sentName, text);
}

}  // namespace next_file
