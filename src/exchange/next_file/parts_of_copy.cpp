/*
 * Pairs parts here with parts of another copy of the model that stand for the same member under
 * different guids, because one side sent them in a file and the other imported it. What each side
 * has sent becomes keys of profile and ends, and the marks that imported parts carry yield keys of
 * the same kind; an equal key makes a pair. This runs from here to the copy and back, first for
 * parts that still exist and then for those the receiver has deleted. The order matters, as a guid
 * already paired is not paired again.
 */
#include "exchange/api/parts_of_copy.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <optional>
#include <set>
#include <sstream>
#include <string>
#include <variant>
#include <vector>

#include "corpa/objects/place.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "corpa/store/as.h"
#include "exchange/next_file/comparer.h"
#include "exchange/next_file/sent_parts.h"
#include "exchange/next_file/shape.h"
#include "exchange/next_file/words.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"

namespace next_file {

namespace {

using model::store::Db;
using model::store::Guid_s;
using model::store::Store_c;
using Parts_t = model::SameParts_c::Parts_t;

// The set sorts the ends, so a line gives the same key in either direction.
std::string keyOfLine(std::string profile, const Line_t& line) {
    // The 0.123 added to each coordinate moves the rounding limit away from halves, where tiny
    // differences would split a key: 1000.5 and 1000.4999 both give 1001, not 1001 and 1000.
    std::set<std::string> ends;
    for (const auto& [x, y, z] : line)
        ends.insert(tools::FormatText(" %lld %lld %lld", std::llround(x + 0.123), std::llround(y + 0.123), std::llround(z + 0.123)));
    for (const std::string& end : ends) profile += end;
    return profile;
}

// Of a member: its profile, and where its steel lay; of one that isn't straight, its line.
std::string keyOf(const Words_t& words) {
    // Too few words to reach the last one read below; the empty key is skipped by senderOf.
    if (words.size() <= End) return {};
    const std::optional<Sent_s> straight = sentFrom(words);
    return straight ? keyOfLine(words[Profile], straight->ends) : words[Profile] + ' ' + words[Contour] + ' ' + endsIn(words);
}

// The ends are put back by their setbacks to where the member was before it was cut: steel from 50
// to 3950 with setbacks of 50 gives 0 to 4000. Thus a receiver whose file had the uncut line is
// matched too.
std::string keyOfUncut(const Words_t& words) {  // none: it isn't straight
    const std::optional<Sent_s> straight = sentFrom(words);
    if (!straight) return {};
    Line_t line = straight->ends;
    const Vector_c x = geometry::Normalised(line[1] - line[0]);
    line[0] -= x * straight->setbacks[0];
    line[1] += x * straight->setbacks[1];
    return keyOfLine(words[Profile], line);
}

// Who has drawn parts and sent them
struct Sender_s {
    // Several guids may share a key, as with like parts in one place; find then takes the first
    // that is still free.
    std::multimap<std::string, Guid_s> parts;  // by their keys
    std::set<Guid_s> pieces;                   // of connections
};

Sender_s senderOf(const std::map<std::string, std::vector<std::string>>& sent) {
    Sender_s sender;
    for (const auto& [guidText, states] : sent) {
        const Guid_s guid = Guid_s::Parse(guidText);
        // Every state counts, not just the last one, since the receiver may have taken an older
        // file.
        for (const std::string& state : states) {
            Words_t words = wordsIn(state);
            takeExports(words);
            // Has to be asked after takeExports, which may change how many words there are.
            const bool isPiece = words.size() == 1;
            if (isPiece) sender.pieces.insert(guid);
            for (const std::string& key : {isPiece ? words[0] : keyOf(words), keyOfUncut(words)})
                if (!key.empty()) sender.parts.emplace(key, guid);
            // Words that begin with bodySign serve as keys of their own, beside those made of
            // profile and line.
            for (const std::string& word : words)
                if (word.front() == bodySign) sender.parts.emplace(word, guid);
        }
    }
    return sender;
}

bool isLoosePlate(const model::store::Object_s& part) {
    return !part.father && model::objects::isPlate(*model::store::As<db_part_s>(part.record.get()));
}

std::vector<std::string> keysOfMark(const model::store::Object_s& part) {  // none: it came with no file
    const model::store::Value_t* const mark = part.Attribute(markName);
    const auto* const text = mark ? std::get_if<std::string>(mark) : nullptr;
    std::istringstream words(text ? *text : "");
    std::string guid, file, content;
    // The mark counts only if it holds the part's own guid. One that came along from another part
    // yields no keys.
    if (!(words >> guid >> file >> content) || guid != part.guid.Text()) return {};
    // The content comes first and so is tried first by find; the key from the remaining words is
    // the second chance.
    return {content, keyOf({std::istream_iterator<std::string>(words), {}})};
}

using Found_t = std::vector<std::pair<Guid_s, Guid_s>>;  // of the sender, and of the one who has got them
// The receiver's parts look for a sender's part by their keys, in the order that keysOf gives.
// Each sender's guid is used once, and each receiving part gets one partner at most.
template <class KeysOf>
Found_t find(const Sender_s& sender, const Store_c& receiver, const Store_c& senders, KeysOf keysOf) {
    Found_t all;
    std::set<Guid_s> found;
    for (const int id : sender.parts.empty() ? Ids_t() : receiver.Ids(DB_PART)) {
        const model::store::Object_s& part = *receiver.Find(id);
        // A part whose guid the sender has as well needs no partner, so it gets no keys.
        for (const std::string& key : senders.Find(part.guid) ? std::vector<std::string>() : keysOf(part)) {
            const auto [first, last] = sender.parts.equal_range(key);
            const auto one =
                std::find_if(first, last, [&](const auto& its) { return !found.contains(its.second) && !receiver.Find(its.second); });
            if (one == last) continue;
            found.insert(one->second);
            all.emplace_back(one->second, part.guid);
            break;
        }
    }
    return all;
}

// Those that the receiver has deleted since: he still knows what the last files had.
Found_t findGone(const Sender_s& sender, const Store_c& receiver, const Store_c& senders) {
    // The list of last files is read from the first project's attribute. Each line has a file and
    // then pairs of content and guid.
    const std::vector<int> projects = sender.parts.empty() ? std::vector<int>() : receiver.Ids(DB_PROJECT);
    const model::store::Value_t* const files = projects.empty() ? nullptr : receiver.Find(projects.front())->Attribute(markName);
    const auto* const text = files ? std::get_if<std::string>(files) : nullptr;
    std::istringstream lines(text ? *text : "");
    Found_t all;
    std::set<Guid_s> found;
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        std::string file, content, guidText;
        for (words >> file; words >> content >> guidText;) {
            const Guid_s guid = Guid_s::Parse(guidText);
            // A guid still in the receiver isn't gone, and one in the sender's store is known
            // there by itself.
            if (receiver.Find(guid) || senders.Find(guid)) continue;
            // Content with lineSign in front is taken apart and its ends are rounded like those of
            // the sender. Other content is itself the key, as keyOfLine adds nothing for an empty
            // line.
            const auto [profile, ends] = content.front() == lineSign ? lineFrom(content) : std::pair(content, Line_t());
            const auto one = sender.parts.find(keyOfLine(profile, ends));
            if (one != sender.parts.end() && found.insert(one->second).second) all.emplace_back(one->second, guid);
        }
    }
    return all;
}

}  // namespace

}  // namespace next_file

// The pairs come out with our guid first. Where the copy is the sender, find gives its guid first,
// so the names in those loops are swapped.
model::SameParts_c::Parts_t qzFindSameParts(const std::string& folder, const model::store::Store_c& copy) {
    using namespace next_file;
    Parts_t same;
    std::set<Guid_s> known;
    // Either guid being known rules the pair out, so earlier calls take precedence over later
    // ones.
    const auto add = [&](const Guid_s& here, const Guid_s& there, bool isPiece) {  // it may have gone there and back: both know it then
        if (known.contains(here) || known.contains(there)) return;
        known.insert({here, there});
        same.push_back({here, there, isPiece});
    };
    Sender_s ours = senderOf(readSent());
    // The bodies of loose plates are taken from the model as it is now, and only if something has
    // been sent at all.
    for (const int id : ours.parts.empty() ? Ids_t() : Db().Ids(DB_PART))  // what exports have told of plates leaves out their profiles
        if (isLoosePlate(*Db().Find(id))) ours.parts.emplace(bodyOf(shapeOf(id, "")), Db().Find(id)->guid);
    for (const auto& [here, there] : find(ours, copy, Db(), keysOfMark)) add(here, there, ours.pieces.contains(here));
    const auto keysOfOurs = [](const model::store::Object_s& part) {
        std::vector<std::string> keys = keysOfMark(part);
        // Only a plate that came with a file gets the further key of its body; one drawn here has
        // no keys and finds no partner.
        if (!keys.empty() && isLoosePlate(part)) keys.push_back(bodySign + bodyOf(shapeOf(part.id, ""), false));
        return keys;
    };
    const Sender_s theirs = senderOf(readSent(folder));
    for (const auto& [there, here] : find(theirs, Db(), copy, keysOfOurs)) add(here, there, false);
    // The deleted ones come last, so that a part that still stands is preferred as a partner.
    for (const auto& [here, there] : findGone(ours, copy, Db())) add(here, there, ours.pieces.contains(here));
    for (const auto& [there, here] : findGone(theirs, Db(), copy)) add(here, there, false);
    return same;
}
