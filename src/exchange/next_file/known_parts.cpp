// What earlier files and exports have told of the parts that stand here: read from the marks of these, from the list of sent parts and from
// the analysis models. And the marks that this file leaves in turn.

#include "exchange/next_file/comparer.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <iterator>
#include <map>
#include <optional>
#include <ranges>
#include <set>
#include <sstream>
#include <string>
#include <unordered_set>
#include <utility>
#include <vector>

#include "base/model_library.h"
#include "calvix/analysis.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "exchange/api/file_names.h"
#include "exchange/next_file/sent_parts.h"
#include "exchange/next_file/words.h"

namespace next_file {

using model::store::Db;

namespace {

constexpr int project = 7;  // its attribute has what the last files had

std::vector<analysis::SentMember_s> membersOfAnalysisModels() {
    std::vector<analysis::SentMember_s> members;
    analysis::ModelSet_i* const models = analysis::Analysis_i::Get()->GetModelSet();
    for (const int id : models->GetIds()) std::ranges::copy(models->Get(id)->GetSentMembers(), std::back_inserter(members));
    return members;
}

constexpr char originsName[] = "origins";  // stands there before the senders, each with that of his model
constexpr char readName[] = "read";        // and this before the contents of the last files, each with its sender

constexpr char between = '|';  // the words of a state that stands behind its sender

// Makes one word of a whole state, as marks are split at spaces. ReadMark puts the spaces back.
std::string joined(std::string words) {
    std::ranges::replace(words, ' ', between);
    return words;
}

// Compares what stands before the first bar and behind the last: `a|1|2|n` and `a|5|2|n` are the
// same state, `a|1|2|m` is another. A state without bars is compared whole.
bool isSameState(const std::string& one, const std::string& other) {  // by its content, and what the file calls it
    const auto isCalled = [](const std::string& state) { return state.substr(state.rfind(between) + 1); };
    return one.substr(0, one.find(between)) == other.substr(0, other.find(between)) && isCalled(one) == isCalled(other);
}

}  // namespace

// A file without a sender goes by the bare sign, so that it too has a word in the marks.
std::string Comparer_c::Who() const { return sender.empty() ? std::string(1, senderSign) : sender; }

// A mark has the guid of its part, the file, the content, the words of the state and last the
// senders. The words are taken apart from the back, and what is left goes to `marks`.
void Comparer_c::ReadMark(int part) {
    std::string text;
    if (!models().GetAttribute(part, markName, text)) return;
    Mark_s mark;
    std::istringstream words(text);
    // A copy of a part has the mark of that one, and came with no file.
    if (!(words >> mark.guid >> mark.file >> mark.content) || mark.guid != models().GetGuidText(part)) return;
    mark.words.assign(std::istream_iterator<std::string>(words), {});
    // Senders stand behind all other words, so the first word without the sign ends them. Words
    // read from a stream are never empty, which front() needs.
    for (; !mark.words.empty() && mark.words.back().front() == senderSign; mark.words.pop_back()) {
        const std::string& word = mark.words.back();
        // `S|c|w` gives the sender `S` and his own state `c|w`; a word without a bar gives the
        // sender alone, who had the state at the head of the mark.
        const size_t end = std::min(word.find(between), word.size());
        std::string who = word.substr(0, end);
        if (who == head) who = sender;  // earlier versions told no more
        toldBy[part].insert(who);
        if (end < word.size()) toldOtherwise[part].emplace(who, word.substr(end + 1));
        if (who == sender) filesOfSender.insert(mark.file);
    }
    // Kept before the words are changed or taken out below: NoteSenders compares it with the whole
    // new state.
    std::string& last = lastTold[part] = mark.content;
    for (const std::string& word : mark.words) last += between + word;
    const std::map<std::string, std::string>& others = toldOtherwise[part];
    std::string his = others.contains(Who()) ? others.at(Who()) : "";
    std::ranges::replace(his, between, ' ');
    // If this sender last told something else than the head of the mark, his own state takes its
    // place. His new file is then measured from what he had, not from what another has told since.
    if (const Words_t state = wordsIn(his); !state.empty()) {
        mark.content = state.front();
        mark.words.assign(state.begin() + 1, state.end());
    }
    // The called names and the export numbers are taken out, so that the words left are those of
    // the state alone.
    qzTakeCalledWord(mark.words, called[part]);
    const std::set<int> numbers = takeExports(mark.words);
    const auto known = toldBy.find(part);
    // Without any sender in the mark the answer counts as his.
    const bool isHis = known == toldBy.end() || known->second.contains(Who());  // else others have answered
    if (isHis && !numbers.empty()) answered[part] = *numbers.rbegin();
    // Of several parts with one content the first stays known. The content must be used before the
    // mark is moved away.
    partsByContent.emplace(mark.content, part);
    marks.emplace(part, std::move(mark));
}

// Goes through the states from the last back to the first, until one that his file has already
// answered. It needs `answered`, so ReadMark must have read the part before.
void Comparer_c::ReadSent(int part, const std::vector<std::string>& states) {
    const auto his = answered.find(part);
    bool isAnswered = false;  // his file has told what became of it
    for (const std::string& state : states | std::views::reverse) {
        Words_t words = wordsIn(state);
        const bool isLast = &state == &states.back();
        const std::set<int> numbers = takeExports(words);
        const int first = numbers.empty() ? 0 : *numbers.begin();
        // Export numbers are gathered from the older states too, even behind the answered one.
        if (words.size() > 1 && !numbers.empty()) exports[part].insert(numbers.begin(), numbers.end());
        if (!numbers.empty()) lastExport = std::max(lastExport, *numbers.rbegin());
        if (isAnswered) continue;
        // Overwritten at each step back, so it ends with the first export of the oldest state that
        // still matters.
        firstExports[part] = first;
        // With states first sent in exports 2, 5 and 8 and an answer to 6, the state of 8 goes to
        // `sent`, that of 5 ends the search and is not kept, and `firstExports` has 5. The last
        // state is kept even if it is answered.
        isAnswered = !isLast && his != answered.end() && first <= his->second;
        if (isAnswered) continue;
        qzTakeCalledWord(words, called[part]);
        // A state of one word is the body of a plate; it has no ends to compare.
        if (words.size() == 1) platesByBody.emplace(words[0], part);
        if (words.size() <= End) continue;
        if (isLast)
            sent.emplace(part, std::move(words));
        else
            sentBefore[part].emplace(first, std::move(words));
    }
}

// Takes each standing part out of the sent list once it is read. What remains was sent and stands
// here no more, which the later steps rely on.
void Comparer_c::ReadMarks() {
    SentStates_t allSent = readSent();
    // The copies are listed among the guids under a name of their own. That entry must go, or it
    // would be taken for a deleted part.
    for (const std::string& copy : allSent[copiesName]) copies.insert(numberOfExport(copy));
    allSent.erase(copiesName);
    for (const int id : before) {
        ReadMark(id);
        const auto states = allSent.empty() ? allSent.end() : allSent.find(models().GetGuidText(id));
        if (states == allSent.end()) continue;
        ReadSent(id, states->second);
        allSent.erase(states);
    }
    // Members of the analysis models without a part give the lines of deleted ones, in their
    // pieces or else as one. Those whose part still stands are kept only if they were sent in
    // pieces.
    for (const auto& [part, guid, member, line, pieces] : hasPlates ? std::vector<analysis::SentMember_s>() : membersOfAnalysisModels())
        if (const auto gone = allSent.find(guid); !part && gone != allSent.end())
            deletedLines.push_back({wordsIn(gone->second.back()), pieces.empty() ? std::vector{member} : pieces});
        else if (part && !pieces.empty())
            bentMembers.emplace(part, SentBent_s{line[0], pieces});
    for (const auto& [guid, states] : allSent) {
        sentAndGone.insert(guid);
        for (const std::string& state : states) ReadDeleted(wordsIn(state));
    }
    ReadLastFiles();
}

// Sorts the last traces of a deleted part by what its words can tell: a line, the body of a plate,
// a bent member or a straight one. Export numbers go first, as the number of words decides.
void Comparer_c::ReadDeleted(Words_t words) {
    takeExports(words);
    if (words.size() > End) sentAndDeleted.emplace(endsIn(words), words);
    if (words.size() == 1) deletedPlates.insert(words[0]);
    for (const std::string& word : words)
        if (word.front() == bodySign) deletedPlates.insert(word);
    if (const std::optional<SentBent_s> bent = sentBentFrom(words)) deletedLines.push_back({words, bent->pieces});
    const std::optional<Sent_s> straight = sentFrom(words);
    // Known as one piece from end to end, and for a file without plates also by all its points.
    if (straight) deletedLines.push_back({words, {{straight->ends[0], straight->ends[1]}}});
    if (straight && !hasPlates) deletedLines.push_back({words, {straight->points}});
}

// Each line begins with a file or one of the two special names, followed by pairs. For a file
// these are content and guid, for `origins` sender and model, for `read` content and sender. Half
// a pair at the end of a line is dropped.
void Comparer_c::ReadLastFiles() {
    std::string text;
    models().GetAttribute(project, markName, text);
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        std::string file, content, guid;
        for (words >> file; words >> content >> guid;) {
            if (file == originsName) {
                origins.emplace(content, guid);
                continue;
            }
            if (file == readName) {
                filesRead.emplace_back(content, guid);
                continue;
            }
            lastFiles[file][content] = guid;
            // If the guid now belongs to a joint, a connection has taken the place of the part.
            // LeaveEqual then drops the part when it comes again.
            const model::store::Object_s* const row = Db().Find(model::store::Guid_s::Parse(guid));
            if (row && row->type == DB_JOINT) leftToConnections.emplace(content, guid);
        }
    }
}

// Reads the marks into a comparer of its own and gives the lines of what was sent, marked or
// deleted. A part that was both sent and marked comes twice, once with each line.
std::vector<qzKnownLine_s> Comparer_c::KnownLines() {
    Comparer_c all(true);
    all.ReadMarks();
    std::vector<qzKnownLine_s> lines;
    const auto add = [&lines](int part, const Words_t& words) {
        // Shorter states have no ends to read, and parts with a contour are left out. Part 0 is a
        // deleted one and has no record to ask.
        if (words.size() < End || (part && !Db().Get<db_part_s>(part)->contour.empty())) return;
        std::array<Vector_c, 2> ends;
        for (const size_t end : {0, 1}) {
            // Six numbers stand from `Ends` on, three for each end: z of the second end is at
            // `Ends` + 5.
            const auto mm = [&](size_t axis) { return std::strtod(words[Ends + 3 * end + axis].c_str(), nullptr); };
            ends[end] = {mm(0), mm(1), mm(2)};
        }
        lines.push_back({part, ends, ends});
    };
    for (const auto& [part, words] : all.sent) add(part, words);
    for (const auto& [part, mark] : all.marks) add(part, mark.words);
    for (const auto& [ends, words] : all.sentAndDeleted)
        if (sentFrom(words)) add(0, words);
    // Deleted ones have part 0 and so come first.
    std::ranges::sort(lines, {}, &qzKnownLine_s::part);
    return lines;
}

// After A and then B from one sender, A is older when it comes again, and B is not. `last` may be
// read only if the file is known, since only then is there an entry of this sender.
bool Comparer_c::IsOlderFile() const {
    const auto isOfSender = [who = Who()](const auto& one) { return one.second == who; };
    const auto last = std::ranges::find_if(filesRead | std::views::reverse, isOfSender);
    const bool isKnown = std::ranges::count(filesRead, std::pair(contentOfFile, Who())) > 0;
    return isKnown && last->first != contentOfFile;
}

// Writes the whole attribute anew, in the form that ReadLastFiles reads.
void Comparer_c::WriteLastFile(const std::string& file, GuidsByContent_t guids) {
    // Lists of files that no mark names any more are dropped, apart from that of this file.
    std::set<std::string> standing{file};
    for (const auto& [id, mark] : marks) standing.insert(mark.file);
    lastFiles[file] = std::move(guids);
    std::string text;
    if (!origin.empty()) origins[Who()] = origin;
    if (!origins.empty()) text = originsName;
    for (const auto& [who, model] : origins) text += ' ' + who + ' ' + model;
    if (!origins.empty()) text += '\n';
    constexpr size_t mostRead = 50;
    // A content read again keeps its old place in the row, on which IsOlderFile relies. At most
    // one is added at a time, so taking off the oldest one keeps the limit.
    if (const std::pair one(contentOfFile, Who()); !contentOfFile.empty() && !std::ranges::count(filesRead, one)) filesRead.push_back(one);
    if (filesRead.size() > mostRead) filesRead.erase(filesRead.begin());
    if (!filesRead.empty()) text += readName;
    for (const auto& [content, who] : filesRead) text += ' ' + content + ' ' + who;
    if (!filesRead.empty()) text += '\n';
    for (const auto& [name, list] : lastFiles) {
        if (!standing.contains(name)) continue;
        text += name;
        for (const auto& [content, guid] : list) text += ' ' + content + ' ' + guid;
        text += '\n';
    }
    models().SetAttribute(project, markName, text);
}

// Asks and enters at once: a second call for the same part gives false.
bool Comparer_c::IsNewToSender(int part) {
    std::set<std::string>& senders = toldBy[part];
    if (senders.empty() && sender.empty()) return false;
    // The part has a mark but no senders, so it came from a file without one. That gets its sign
    // before the new sender is added.
    if (senders.empty() && lastTold.contains(part)) senders.insert(std::string(1, senderSign));
    return senders.insert(Who()).second;
}

// What others have told stays known: their next files are measured from that.
std::string Comparer_c::NoteSenders(int part, const std::string& told) {
    // His own state is at the head of the new mark, so it needs no second place behind his name.
    std::map<std::string, std::string>& others = toldOtherwise[part];
    others.erase(Who());
    const auto last = lastTold.find(part);
    const bool isOther = last != lastTold.end() && !isSameState(last->second, joined(told));
    std::string text;
    for (const std::string& one : toldBy[part]) {
        // Whoever agreed with the old head now differs from the new one and gets the old state
        // behind his name. emplace leaves alone those who already had a state of their own.
        if (isOther && one != Who()) others.emplace(one, last->second);
        const auto state = others.find(one);
        text += ' ' + one + (state == others.end() ? "" : between + state->second);
    }
    return text;
}

// Writes the marks of all parts that the file has told, unless the old mark still holds, and then
// the lists of the files.
void Comparer_c::NoteFile(Comparison_s& all) {
    // Without a name the file goes by the guid of the first part told, so there must be one.
    if (all.file.empty()) all.file = models().GetGuidText(all.told.begin()->first);
    const auto isMarked = [&](int id) {  // earlier versions wrote no words
        const auto mark = marks.find(id);
        return mark != marks.end() && !all.agreed.contains(id) && (mark->second.file != all.file || !mark->second.words.empty());
    };
    // For these the file doesn't show that he had the last export, so they keep the number he had
    // answered before.
    std::unordered_set<int> ours = all.changedHere;  // he may not have had the last export yet
    for (const Ids_t& some : {all.unchanged, all.movedHere}) ours.insert(some.begin(), some.end());
    if (hasAxesAlone) ours.insert(all.staying.begin(), all.staying.end());  // placed as ours, they are equal whatever he has had
    for (const auto& [id, one] : all.told) {
        // A name or group that the file leaves empty agrees with whatever is known.
        const auto isNoted = [&one](const qzCalled_s& known) {
            return (one.called.name.empty() || qzIsCalled(one.called.name, known.name)) &&
                   (one.called.group.empty() || qzIsCalled(one.called.group, known.group));
        };
        // IsNewToSender enters the sender, so it isn't called for a part whose mark is from
        // another file.
        const bool isOfOther = marks.contains(id) && marks.at(id).file != all.file, isNewToSender = !isOfOther && IsNewToSender(id);
        if (isMarked(id) && !isNewToSender && std::ranges::any_of(called[id], isNoted)) continue;
        // 0 means that no export is known, and then the mark gets no number.
        const int number = ours.contains(id) ? answered[id] : all.lastHad;
        const std::string told = one.mark + ' ' + (number ? exportSign + std::to_string(number) + ' ' : "") + qzCalledWord(one.called);
        models().SetAttribute(id, markName, models().GetGuidText(id) + ' ' + all.file + ' ' + told + NoteSenders(id, told));
    }
    // A file with only some of the parts, or one of several senders, must not wipe out what the
    // list had. merge keeps the new guid where both have the content, and works on a copy because
    // it empties its source.
    const bool isOfSeveral = std::ranges::any_of(toldBy, [](const auto& one) { return one.second.size() > 1; });
    if (all.hasSome || isOfSeveral) all.guids.merge(GuidsByContent_t(lastFiles[all.file]));
    WriteLastFile(all.file, std::move(all.guids));
}

}  // namespace next_file
