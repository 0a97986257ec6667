/*
 * Reads a STAAD input text and creates parts from its members. The text is split into words, and a
 * parser walks over them once, collecting joints and members with lengths already in millimetres
 * and the vertical axis turned to z. Only when the whole file is read does the builder look up the
 * joints of each member and enter it in an analysis model, from which the parts are made. Lists
 * name only members that are known when they are read, so incidences must stand before groups,
 * properties, offsets, releases and angles.
 */
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <limits>
#include <map>
#include <set>
#include <utility>

#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/messages/short_list.h"
#include "corpa/objects/profile_data.h"
#include "exchange/api/outcome.h"
#include "exchange/api/parameters.h"
#include "exchange/api/points.h"
#include "exchange/api/sections.h"
#include "exchange/exchange_formats.h"
#include "exchange/fem/fem_geometry.h"
#include "exchange/fem/fem_parts.h"
#include "exchange/staad/staad_file.h"
#include "fundora/text.h"
#include "misc/name_conversion.h"

using tools::FormatText;

namespace {

// --- Words

struct Word_s {
    // A view into the file's text, which must live as long as the words do.
    std::string_view text;
    int line = 0, input = 0;  // lines that hyphens join are one input
    bool isLast = false;      // before a semicolon or the end of the line
};

std::vector<Word_s> wordsOf(std::string_view text) {  // a hyphen at its end joins a line to the next one
    std::vector<Word_s> words;
    int number = 0, input = 0;
    bool goesOn = false;
    while (!text.empty()) {
        const size_t end = std::min(text.find('\n'), text.size());
        std::string_view line = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
        ++number;
        // The carriage return counts as blank here, so files with either kind of line end give the
        // same words.
        const size_t first = line.find_first_not_of(" \t\r");
        // Blank lines and comments count for the line numbers of messages but don't touch goesOn,
        // so a comment may stand between a line with a hyphen and the one that continues it.
        if (first == line.npos || line[first] == '*') continue;
        line = line.substr(0, line.find_last_not_of(" \t\r") + 1);
        // A new input starts only when the line before had no hyphen at its end.
        input += !goesOn;
        goesOn = line.back() == '-';
        if (goesOn) line.remove_suffix(1);
        for (size_t at = 0; (at = line.find_first_not_of(" \t;", at)) != line.npos;) {
            const size_t stop = std::min(line.find_first_of(" \t;", at), line.size()), next = line.find_first_not_of(" \t", stop);
            // In "1 0 0 0; 2 5 0 0" both the fourth and the eighth word are last. At the end of a
            // line with a hyphen the word isn't, because its record goes on below.
            words.push_back({line.substr(at, stop - at), number, input, next == line.npos ? !goesOn : line[next] == ';'});
            at = stop;
        }
    }
    return words;
}

// --- What a file holds

struct Property_s {
    std::string profile, bySizes{};  // the second one, unless the file of names knows the first
    enum { Single, BackToBack, Stacked } twin = Single;
    bool hasTopPlate = false, hasBottomPlate = false;
    // Lengths in millimetres; the turn is in degrees and is added to the member's beta.
    double spacing = 0, plateWidth = 0, plateThickness = 0, turn = 0;
};
// The joints are kept as numbers and may still be missing in the file; the builder finds out.
struct Member_s {
    int start = 0, end = 0;
    double beta = 0;                                         // degrees
    enum { Principal, Upright, Mirrored } legs = Principal;  // of single angles
    Property_s property{};
    // In millimetres, along the axes of the model, or along those of the member when
    // hasLocalOffsets is set.
    std::array<Vector_c, 2> offsets{};
    bool hasLocalOffsets = false;
    std::array<bool, 2> isHinged{};
};
struct Staad_s {
    std::map<int, Vector_c> joints;
    std::map<int, Member_s> members;
    std::set<int> unknown;  // members that have a profile, but no joints
    bool hasUnit = false;   // of lengths
    bool hasEnd = false;
};

std::string size(double value) {  // "10", "7.1"
    // Rounds to a tenth and drops a zero behind the point: 10.04 becomes "10".
    const std::string text = FormatText("%.1f", value);
    return text.ends_with(".0") ? text.substr(0, text.size() - 2) : text;
}

std::string parametric(const char* kind, std::initializer_list<double> sizes) {
    std::string name = kind;
    // The star stands only between sizes, since the name is longer than its kind only after the
    // first one: "PD" with 168.3 and 5 gives "PD168.3*5".
    for (const double value : sizes) name += (name.size() > std::string_view(kind).size() ? "*" : "") + size(value);
    return name;
}

// All methods share one position in the words. A command reads as far as its words fit and leaves
// the next one to Parse. An error only clears isSound; the loops test it and end, and Parse makes
// the message.
class Parser_c {
public:
    Parser_c(std::string_view text, Staad_s& out) : words(wordsOf(text)), out(out) {}

    bool Parse(std::string& why) {
        if (!Skip({"STAAD"})) {
            why = "it does not begin with \"STAAD\"";
            return false;
        }
        while (at < words.size() && !IsLast()) Next();  // the title
        // Each branch takes at least one word, so the loop ends. Commands that aren't read here
        // are passed over word by word.
        while (at < words.size() && isSound) {
            if (Skip({"UNIT", "UNITS"}))
                Units();
            else if (Skip({"JOINT"}))
                Skip({"COORDINATES", "COORDINATE"}) ? Joints() : Next();
            else if (Skip({"MEMBER", "MEMB"}))
                MemberCommand();
            else if (Skip({"START"}))
                Start();
            else if (Skip({"BETA"}))
                Beta();
            else if (Skip({"SET"}))
                isZUp = (Skip({"Z"}) && Skip({"UP"})) || isZUp;
            else if (Skip({"FINISH"}))
                out.hasEnd = true;
            else
                Next();
        }
        if (isSound) return true;
        // A spent budget also clears isSound, but no single word is to blame, so it is told apart
        // first.
        if (numbersLeft < 0) {
            why = "its lists name its members too often";
            return false;
        }
        // The position may be behind the last word when the file ends too early; then that last
        // word is shown. There is one, since "STAAD" was read.
        const Word_s last = words[std::min(at, words.size() - 1)];
        why = FormatText("line %d: \"%s\" has no place there", last.line, std::string(last.text.substr(0, 40)).c_str());
        return false;
    }

private:
    void Next() { at += at < words.size(); }
    bool Is(std::initializer_list<std::string_view> texts) const {  // in capital or small letters
        return at < words.size() && std::ranges::any_of(texts, [&](auto text) { return tools::EqualIgnoringCase(text, words[at].text); });
    }
    bool Skip(std::initializer_list<std::string_view> texts) {
        if (!Is(texts)) return false;
        ++at;
        return true;
    }
    // Asks about the word read last, not the one at the position: true when its record ends with
    // it. Optional values are read only while this is false, or they would be taken from the next
    // record.
    bool IsLast() const { return at == 0 || at > words.size() || words[at - 1].isLast; }

    // The position moves only on success, so callers can try a number and then something else.
    // Real does the same.
    bool Integer(int& value) {
        const std::optional<int> read = at < words.size() ? tools::ReadInteger(words[at].text) : std::nullopt;
        if (!read) return false;
        value = *read;
        ++at;
        return true;
    }
    bool Real(double& value) {
        constexpr double most = 1e9;
        const std::optional<double> read = at < words.size() ? tools::ReadNumber(words[at].text) : std::nullopt;
        // Written with "not less" so that a value that isn't a number is refused as well as one
        // that is too large.
        if (!(read && std::abs(*read) < most)) return false;
        value = *read;
        ++at;
        return true;
    }
    // Once false, isSound stays false, so a later success can't hide an earlier error.
    void Expect(bool isThere) { isSound = isSound && isThere; }
    void Spend(size_t numbers) {  // a short line may name all members, and a file has many lines
        numbersLeft -= int64_t(numbers);
        Expect(numbersLeft >= 0);
    }

    // The job information is free text, in which a word such as "JOINT" would otherwise start a
    // command. After other words behind START, Parse simply goes on.
    void Start() {
        if (Skip({"GROUP"}) && Skip({"DEFINITION"})) return Groups();
        if (Skip({"JOB"}))  // names of people and firms, until "END JOB INFORMATION"
            while (at < words.size() && !(Skip({"END"}) && Skip({"JOB"}))) Next();
    }

    void Units() {  // lengths and forces come in either order
        struct Unit_s {
            std::string_view name;
            double factor;
        };
        static constexpr Unit_s units[] = {{"MMS", 1},      {"MM", 1},        {"CM", 10},     {"DME", 100},    {"METER", 1000},
                                           {"KM", 1000000}, {"INCHES", 25.4}, {"INCH", 25.4}, {"FEET", 304.8}, {"FT", 304.8}};
        // Words that are no unit of length are passed over. Each length is converted when it is
        // read, so a new unit holds only for what follows, and a file may change it in between.
        for (bool goesOn = !IsLast(); goesOn && at < words.size(); goesOn = !IsLast()) {
            const auto unit = std::ranges::find(units, tools::AsciiUpper(words[at++].text), &Unit_s::name);
            if (unit == std::end(units)) continue;
            factor = unit->factor;
            out.hasUnit = true;
        }
    }

    struct Inputs_s {                // numbers of joints or members that a command may repeat
        std::vector<int> last, all;  // of the last line, and of all behind the last "REPEAT ALL"
        int input = 0;

        void Begin(int next) {
            // Records that share an input, by semicolons or hyphens, gather in one list; the first
            // record of another input starts it afresh.
            if (next != input) last.clear();
            input = next;
        }
        void Add(int number) {
            last.push_back(number);
            all.push_back(number);
        }
    };
    struct Repeat_s {
        std::vector<int> numbers;
        int times = 0;
        bool isOfAll = false;
    };
    Repeat_s Repeat(Inputs_s& inputs) {  // "REPEAT 4", "REPEAT ALL 4"; what they add each time stands behind it
        Repeat_s repeat;
        repeat.isOfAll = Skip({"ALL"});
        Expect(Integer(repeat.times) && repeat.times >= 0);
        // REPEAT ALL takes the collected numbers and empties the list, so the next one begins
        // behind it. A plain REPEAT leaves the last line's numbers in place.
        repeat.numbers = repeat.isOfAll ? std::exchange(inputs.all, {}) : inputs.last;
        Spend(repeat.numbers.size());
        // With a count above 0 there must be something to copy and a step behind the count. The
        // callers rely on both.
        Expect(repeat.times == 0 || (!IsLast() && !repeat.numbers.empty()));
        return repeat;
    }
    // Copies the numbers once for each time, always from the copy before, so that the changes add
    // up. Numbers 1 and 2 with step 2 and two times give 3 and 4 from 1 and 2, then 5 and 6 from 3
    // and 4.
    template <class Item, class Change>
    void Make(const Repeat_s& repeat, int step, std::map<int, Item>& items, Inputs_s& inputs, Change change) {
        constexpr size_t most = 1'000'000;
        for (int time = 0; isSound && time < repeat.times; ++time)
            for (const int original : repeat.numbers) {
                // Counted in 64 bits, so a number that is too large for an int fails the test
                // below and doesn't wrap round.
                const int64_t from = original + int64_t(step) * time, number = from + step;
                // A copy must not meet a number that is already there, which also rules out a step
                // of 0.
                Expect(number > 0 && number <= std::numeric_limits<int>::max() && items.size() < most && !items.contains(int(number)));
                if (!isSound) return;
                items[int(number)] = change(items[int(from)], time);
                // Copies of a plain REPEAT can be copied again by a later REPEAT ALL; those of
                // REPEAT ALL itself stay out of the list.
                if (!repeat.isOfAll) inputs.all.push_back(int(number));
            }
    }

    void Joints() {
        std::puts("Reading joint data...");
        Inputs_s inputs;
        // The step goes back to 1 for each record. Any word that is neither a number nor REPEAT
        // ends the command.
        for (int number = 0, last = 0, step = 1; isSound; step = 1) {
            if (Skip({"REPEAT"})) {
                RepeatJoints(inputs);
                continue;
            }
            if (!Integer(number)) return;
            inputs.Begin(words[at - 1].input);
            inputs.Add(number);
            const Vector_c from = Joint(number);
            if (IsLast()) continue;
            Expect(Integer(last));  // "1 0 0 0 5 20 0 0": with those between
            const Vector_c to = Joint(last);
            Expect((IsLast() || Integer(step)) && IsRange(number, last, step));
            // The ends are stored by Joint already; this fills in those between. In the example
            // above, joint 2 gets a quarter of the way, x = 5, and joints 3 and 4 get 10 and 15.
            // The index has 64 bits so that the last step can't overflow.
            for (int64_t i = int64_t(number) + step; isSound && i < last; i += step) {
                out.joints[int(i)] = from + (to - from) * (double(i - number) / (int64_t(last) - number));
                inputs.Add(int(i));
            }
            inputs.Add(last);
        }
    }
    void RepeatJoints(Inputs_s& inputs) {  // numbered on from the last of them; "REPEAT 3 5 0 0 6 0 0": 5, then 6 and 6 further
        const Repeat_s repeat = Repeat(inputs);
        std::vector<Vector_c> moves;
        while (isSound && !IsLast()) {
            double x = 0, y = 0, z = 0;
            Expect(Real(x) && Real(y) && Real(z));
            moves.push_back(Upright(x, y, z));
        }
        if (!isSound || repeat.times == 0) return;
        // The copies are numbered by the span of the originals: 1 to 5 give a step of 5 and new
        // joints 6 to 10. When there are fewer moves than times, the last move serves for the
        // rest; there is at least one, since Repeat demands words behind a count above 0.
        const auto [first, last] = std::ranges::minmax(repeat.numbers);
        Make(repeat, last - first + 1, out.joints, inputs,
             [&](const Vector_c& joint, int time) { return joint + moves[std::min(size_t(time), moves.size() - 1)]; });
    }
    Vector_c Joint(int number) {
        double x = 0, y = 0, z = 0;
        Expect(Real(x) && Real(y) && (IsLast() || Real(z)));  // a flat frame has no z
        // A number that comes again replaces the earlier joint.
        return out.joints[number] = Upright(x, y, z);
    }
    // Converts to millimetres too, so its result must not be multiplied again. With y upright, (1,
    // 2, 3) becomes (1, -3, 2), the reverse of what the export does.
    Vector_c Upright(double x, double y, double z) const { return (isZUp ? Vector_c{x, y, z} : Vector_c{x, -z, y}) * factor; }
    bool IsRange(int64_t first, int64_t last, int64_t step) const {  // generated by a record that ends here
        constexpr int64_t most = 10000;
        // The last number must be hit exactly: 1 to 5 by 2 is a range, 1 to 6 by 2 is an error.
        // The limit keeps one short record from making a huge number of items.
        return IsLast() && step > 0 && last > first && (last - first) % step == 0 && (last - first) / step <= most;
    }

    void MemberCommand() {
        if (Skip({"INCIDENCES", "INCIDENCE"}))
            Incidences();
        else if (Skip({"PROPERTY", "PROPERTIES", "PROP"}))
            Properties();
        else if (Skip({"OFFSETS", "OFFSET"}))
            Offsets();
        else if (Skip({"RELEASES", "RELEASE", "REL"}))
            Releases();
        else
            Next();
    }

    void Releases() {  // "5 TO 8 START FX MY MZ", also both ends in one line
        for (std::vector<int> list = List(); isSound && !list.empty(); list = List()) {
            std::array<bool, 2> isHinged{};
            std::array<bool, 2> isMeant{};
            // START, END and BOTH tell which ends the words behind them mean, until the next of
            // these. In "START FX MY MZ END MX" the start becomes a hinge and the end doesn't, as
            // only MY and MZ count.
            for (bool goesOn = true; goesOn && at < words.size(); goesOn = !IsLast()) {
                const std::string word = tools::AsciiUpper(words[at++].text);
                if (word == "START" || word == "END" || word == "BOTH") isMeant = {word != "END", word != "START"};
                for (const size_t end : {0, 1}) isHinged[end] |= isMeant[end] && (word == "MY" || word == "MZ");
            }
            for (const int id : list)
                for (const size_t end : {0, 1})
                    if (const auto member = out.members.find(id); member != out.members.end())
                        member->second.isHinged[end] |= isHinged[end];
        }
    }

    void Offsets() {
        for (std::vector<int> list = List(); isSound && !list.empty(); list = List()) {
            const bool isEnd = Skip({"END"});
            double x = 0, y = 0, z = 0;
            Expect(isEnd || Skip({"START"}));
            const bool isLocal = Skip({"LOCAL"});
            Expect(Real(x) && Real(y) && Real(z));
            for (const int id : list) {
                Member_s& member = out.members[id];
                // Local offsets follow the member's own axes, so they are only scaled and not
                // turned upright.
                member.offsets[isEnd] = isLocal ? Vector_c{x, y, z} * factor : Upright(x, y, z);
                member.hasLocalOffsets = isLocal;
            }
        }
    }

    void Incidences() {
        std::puts("Reading member data...");
        Inputs_s inputs;
        for (int number = 0; isSound;) {
            if (Skip({"REPEAT"})) {
                RepeatMembers(inputs);
                continue;
            }
            if (!Integer(number)) return;
            inputs.Begin(words[at - 1].input);
            inputs.Add(number);
            Member_s member;
            Expect(Integer(member.start) && Integer(member.end));
            // Replaces a member of the same number together with its properties and angle.
            out.members[number] = member;
            if (IsLast()) continue;
            int last = 0, step = 1, joints = 1;  // "1 1 2 5": up to member 5, each between the next joints
            Expect(Integer(last) && (IsLast() || Integer(step)) && (IsLast() || Integer(joints)) && IsRange(number, last, step));
            // Unlike the loop for joints, this one also makes the last member. In "1 1 2 5" it
            // gives member 2 between joints 2 and 3, and at k = 4 member 5 between joints 5 and 6.
            for (int64_t k = 1; isSound && number + k * step <= last; ++k) {
                Member_s& next = out.members[int(number + k * step)] = member;
                next.start = int(member.start + k * joints);
                next.end = int(member.end + k * joints);
                inputs.Add(int(number + k * step));
            }
        }
    }
    void RepeatMembers(Inputs_s& inputs) {  // "REPEAT 2 3 4": numbers 3 higher, between joints 4 higher
        const Repeat_s repeat = Repeat(inputs);
        int step = 0, joints = 0;
        // A count of 0 may stand without steps.
        if (repeat.times == 0 && IsLast()) return;
        Expect(Integer(step) && Integer(joints) && IsLast());
        // Each copy is made from the one before, so the joints move on each time: member 1 between
        // 1 and 2 gives 4 between 5 and 6, then 7 between 9 and 10.
        Make(repeat, step, out.members, inputs, [joints](Member_s member, int) {
            member.start += joints;
            member.end += joints;
            return member;
        });
    }

    // Reads up to the first word that is no number; the caller goes on from there. Members named
    // twice are listed twice.
    std::vector<int> List(std::set<int>* unknown = nullptr) {  // "1 TO 4 7": those that there are
        std::vector<int> list;
        for (int number = 0; isSound && Integer(number);) {
            int last = number;
            const size_t listed = list.size();
            if (Skip({"TO"}))
                Expect(Integer(last));
            else if (unknown && !out.members.contains(number))
                unknown->insert(number);
            // Walks over the members that exist and not over the numbers, so "1 TO 1000000000"
            // costs no more than the members there are.
            for (auto member = out.members.lower_bound(number); member != out.members.end() && member->first <= last; ++member)
                list.push_back(member->first);
            Spend(list.size() - listed);
        }
        return list;
    }

    void Beta() {  // "BETA 90 MEMB 1 TO 4"; "ANGLE" and "RANGLE" in place of the number turn the legs of an angle upright
        std::puts("Reading beta angles...");
        double beta = 0;
        // Principal is zero, so in the tests below legs is false for it and a number must follow.
        const auto legs = Skip({"ANGLE"}) ? Member_s::Upright : Skip({"RANGLE"}) ? Member_s::Mirrored : Member_s::Principal;
        Expect(legs || Real(beta));
        const bool isForAll = Skip({"ALL"});
        Expect(isForAll || Skip({"MEMB", "MEMBER"}));
        if (!isSound) return;
        const auto turn = [&](Member_s& member) {
            // Added and not set, because a property may bring a turn of its own. Thus the two
            // commands can come in either order.
            member.beta += beta;
            if (legs) member.legs = legs;
        };
        if (isForAll)
            for (auto& [number, member] : out.members) turn(member);
        else
            for (const int member : List()) turn(out.members[member]);
    }

    void Groups() {
        std::puts("Reading group definitions...");
        while (isSound && at < words.size() && !Skip({"END"})) {
            // The same name again extends its group. Names are compared as written, so capital and
            // small letters differ, unlike in commands.
            std::vector<int>& group = groups[std::string(words[at++].text)];
            for (bool goesOn = true; isSound && goesOn;) {
                // A group's list may be broken up by hyphens. It goes on as long as a number or a
                // hyphen was taken; the word that stops it is "END" or the next group's name.
                const size_t before = at;
                std::ranges::copy(List(), std::back_inserter(group));
                Skip({"-"});
                goesOn = at > before;
            }
        }
    }

    void Properties() {
        std::puts("Reading member properties...");
        // What follows on the same line is either the name of a table or the first member. A
        // member's number has been read by the test itself, so the position goes back for the loop
        // below to read it again.
        if (int unused = 0; !Integer(unused) && !IsLast()) {
            if (Skip({"LIST"})) return;
            Next();  // the name of a steel table
        } else if (unused) {
            --at;
        }
        // These words end the command; any other that isn't a number is taken as the name of a
        // group. Running out of words before one of them is an error.
        while (isSound && !Is({"UNIT", "UNITS", "JOINT", "MEMBER", "MEMB", "CONSTANT", "CONSTANTS", "FINISH", "SUPPORT", "SUPPORTS"})) {
            Expect(at < words.size());
            if (!isSound) return;
            const bool isList = tools::ReadInteger(words[at].text).has_value();
            // A name without a group gives an empty list. Its property is read all the same, or
            // its words would be taken for the next assignment.
            const std::vector<int> members = isList ? List(&out.unknown) : groups[std::string(words[at++].text)];
            if (!isList) Spend(members.size());
            const Property_s property = Property();
            for (const int member : members) {
                out.members[member].property = property;
                out.members[member].beta += property.turn;
            }
        }
    }

    // A keyword that is missing, or that stands only in the next record, gives 0. One without a
    // number behind it is an error.
    double Size(std::string_view keyword) {
        double value = 0;
        if (!IsLast() && Skip({keyword})) Expect(Real(value));
        return value * factor;
    }

    Property_s Property() {
        Property_s property;
        if (IsLast() || at >= words.size()) {
            Expect(false);
            return property;
        }
        const bool isOfTable = Skip({"TABLE", "TA"});
        if (at >= words.size()) {
            Expect(false);
            return property;
        }
        const std::string type = tools::AsciiUpper(words[at].text);
        if (!isOfTable || !Is({"ST", "RA", "D", "LD", "SD", "TC", "BC", "TB"})) {  // by its sizes, or a name for the file of names
            // The whole record becomes one name, as in "PRI_YD_200_ZD_20", so that the file of
            // names can map it. The name made from the sizes is only the second choice.
            const size_t first = at;
            property.profile = words[at++].text;
            while (at < words.size() && !IsLast()) property.profile += "_" + std::string(words[at++].text);
            if (!isOfTable && type.starts_with("PRI")) property.bySizes = Prismatic(first + 1);
            if (!isOfTable && type.starts_with("TAP")) property.bySizes = Tapered(first + 1);
            return property;
        }
        Expect(++at < words.size());
        if (!isSound) return property;
        property.profile = words[at++].text;
        if (type == "RA") property.turn = 90;
        if (type == "ST" || type == "RA") {
            if (const std::string shape = tools::AsciiUpper(property.profile); shape == "PIPE") {
                const double outer = Size("OD"), inner = Size("ID");
                // The wall is half the difference: 168.3 outside and 158.3 inside give
                // "PD168.3*5".
                property.profile = parametric("PD", {outer, (outer - inner) / 2});
            } else if (shape == "TUBE") {
                double depth = 0, width = 0, wall = 0;
                // The three sizes may come in any order. Size gives 0 for those that aren't next,
                // so adding keeps what was read: "DT 200 TH 8 WT 100" takes two passes and gives
                // "P200*100*8". Each pass takes at least one keyword.
                while (Is({"DT", "WT", "TH"}) && !IsLast()) {
                    depth += Size("DT");
                    width += Size("WT");
                    wall += Size("TH");
                }
                property.profile = parametric("P", {depth, width, wall});
            }
        } else if (type.ends_with('D')) {
            property.twin = type == "SD" ? Property_s::Stacked : Property_s::BackToBack;
            property.spacing = Size("SP");
        } else {
            // By the letters, TC has a plate at the top, BC one at the bottom and TB both.
            property.hasTopPlate = type.starts_with('T');
            property.hasBottomPlate = type.ends_with('B') || type.starts_with('B');
            property.plateWidth = Size("WP");
            property.plateThickness = Size("TH");
        }
        while (!IsLast() && at < words.size()) Next();
        return property;
    }

    std::string Prismatic(size_t first) const {  // only bars have a name
        double depth = 0, width = 0;
        // The position must stand behind the record already, since it bounds the pairs of side and
        // number. Any other word there gives no name.
        for (size_t i = first; i + 1 < at; i += 2) {
            const std::optional<double> value = tools::ReadNumber(words[i + 1].text);
            const std::string side = tools::AsciiUpper(words[i].text);
            if (!value || (side != "YD" && side != "ZD")) return {};
            (side == "YD" ? depth : width) = *value * factor;
        }
        // A depth alone is a round bar: "YD 20" gives "D20". With a width too it is named as a
        // plate.
        return depth <= 0 ? "" : width > 0 ? qz_name_plate_profile(depth, width) : parametric("D", {depth});
    }

    std::string Tapered(size_t first) const {  // heights at start and end around the web, then the width and thickness of each flange
        std::vector<double> sizes;
        for (size_t i = first; i < at; ++i) {
            const std::optional<double> value = tools::ReadNumber(words[i].text);
            if (!value || *value <= 0) return {};
            sizes.push_back(*value * factor);
        }
        if (sizes.size() != 5 && sizes.size() != 7) return {};
        // Rounded to a thousandth and compared as text, so that small errors from converting units
        // don't make equal heights or flanges look different.
        const auto text = [&sizes](size_t i) { return tools::ShortestNumber(std::round(sizes[i] * 1000) / 1000); };
        std::string name = "HI" + text(0);
        if (text(2) != text(0)) name += '-' + text(2);
        // Sizes 500 10 500 200 15 give "HI500-10-15*200". The second height, and the second flange
        // of seven sizes, appear only when they differ.
        name += '-' + text(1) + '-' + text(4) + '*' + text(3);
        if (sizes.size() == 7 && (text(5) != text(3) || text(6) != text(4))) name += '-' + text(6) + '*' + text(5);
        return name;
    }

    const std::vector<Word_s> words;
    Staad_s& out;
    size_t at = 0;
    int64_t numbersLeft = 20'000'000;
    bool isSound = true;
    bool isZUp = false;  // else y is the vertical axis
    double factor = 1;
    std::map<std::string, std::vector<int>> groups;
};

// --- Members of the analysis model

class Builder_c {
public:
    Builder_c(int macro, const Staad_s& file, fem_database_c& fem) : file(file), fem(fem) {
        qz_read_conversion_file(macro, staadFormat, profiles, "profile");
        const std::string name = qzTextParameter("material", macro);
        // Without the parameter the number stays 0 and the members are entered with that.
        if (!name.empty()) material = fem.MaterialOf(name);
    }

    std::vector<int> Build() {  // the numbers of those without both joints
        std::vector<int> left;
        // A property may stand before the incidences, so a number counts as unknown only if no
        // member has it at the end of the file.
        for (const int number : file.unknown)
            if (!file.members.contains(number)) left.push_back(number);
        for (const auto& [number, member] : file.members) {
            const auto start = file.joints.find(member.start), end = file.joints.find(member.end);
            if (start == file.joints.end() || end == file.joints.end())
                left.push_back(number);
            else
                Add(member, start->second, end->second);
        }
        return left;
    }

private:
    std::string Own(std::string name, const std::string& otherwise) {
        // The conditional spans the whole "or": the name is kept when the file of names has it or
        // when there is nothing else to use.
        return qz_convert_name_back(name, profiles) || otherwise.empty() ? name : otherwise;
    }

    fem_member_t& Insert(const std::string& profile, const Vector_c& start, const Vector_c& end, const Vector_c& height) {
        fem_member_t member;
        member.section = fem.SectionOf(profile);
        member.material = material;
        member.nodes = {fem.NodeAt(start), fem.NodeAt(end)};
        member.length = geometry::Distance(start, end);
        // The height direction is stored as a node of its own, 1000 mm from the start along it.
        member.orientationNode = fem.nodes.Insert({fem.NextFreeId(), start + height * 1000}).id;
        member.name = "noname";
        member.partSeries = "P\\1";
        member.assemblySeries = "A\\1";
        member.id = member.number = fem.NextFreeId();
        // Callers keep this reference while they insert further members, so the collection must
        // not move its items.
        return fem.members.Insert(std::move(member));
    }

    void Add(const Member_s& member, const Vector_c& start, const Vector_c& end) {
        const Property_s& property = member.property;
        const std::string profile = Own(property.profile, property.bySizes);
        const model::ProfileSize_s& size = model::GetProfileSize(profile);
        const double beta = member.beta * std::numbers::pi / 180;
        // Indexed by the kind of twin, so the order must follow that enum. A single angle is
        // turned by 135 degrees, the reverse of what the export takes off, or by 180 when its legs
        // are to stand upright.
        const double turns[] = {member.legs ? std::numbers::pi : staadAngleTurn, std::numbers::pi, std::numbers::pi / 2};  // of angles
        const Vector_c height = fem_height_direction(start, end, beta + (size.type == staadAngle ? turns[property.twin] : 0));
        const auto move = [](fem_member_t& moved, const Vector_c& offset) {
            moved.offsetKind = FEM_LOCAL_OFFSETS;
            moved.offsets.fill(offset);
        };

        // The member's axes by its beta alone, without the extra turn of angles, because offsets
        // refer to these.
        const Vector_c x = geometry::Normalised(end - start), y = fem_height_direction(start, end, beta), z = geometry::Cross(x, y);
        const auto moved = [&](const Vector_c& joint, const Vector_c& offset) {  // for members of several parts, which lie beside this line
            return joint + (member.hasLocalOffsets ? x * offset.x + y * offset.y + z * offset.z : offset);
        };
        const Vector_c from = moved(start, member.offsets[0]), to = moved(end, member.offsets[1]);

        if (!property.twin && !property.hasTopPlate && !property.hasBottomPlate) {
            // Running from end to start with the same height mirrors the section. The offsets are
            // already in the moved ends.
            if (member.legs == Member_s::Mirrored && size.type == staadAngle) return void(Insert(profile, to, from, height));
            // Uses the joints themselves and not the moved ends, or the offsets given below would
            // count twice.
            fem_member_t& only = Insert(profile, start, end, height);
            only.offsetKind = member.hasLocalOffsets ? FEM_LOCAL_OFFSETS : FEM_GLOBAL_OFFSETS;
            only.offsets = member.offsets;
            only.isHinged = member.isHinged;
            return;
        }
        fem_member_t& first = Insert(profile, from, to, height);
        if (property.twin) {  // the other one looks the other way
            const bool isStacked = property.twin == Property_s::Stacked;
            // The second part runs from end to start, so the same shift in its own axes takes it
            // the other way. A spacing of 10 moves each by 5: sideways for parts back to back,
            // along their heights for stacked ones, where the second height is reversed.
            for (fem_member_t* one : {&first, &Insert(profile, to, from, isStacked ? -height : height)}) {
                const double half = property.spacing / 2;
                move(*one, isStacked ? Vector_c{0, half, 0} : Vector_c{0, 0, -half});
                (isStacked ? one->plane : one->depth) = isStacked ? FEM_LEFT : FEM_BEHIND;  // their backs face each other
            }
        }

        // From the middle of the section to the middle of a plate: a height of 300 and a plate of
        // 10 give 155, which is half of each.
        const double width = property.plateWidth, thickness = property.plateThickness, away = (thickness + size.height) / 2;
        // The plates stand turned by 90 degrees against the section, so a shift along their own z
        // runs along its height; hence the opposite signs for top and bottom.
        for (const auto& [isThere, side] : {std::pair(property.hasTopPlate, -away), {property.hasBottomPlate, away}})
            if (isThere)
                move(Insert(Own(parametric("PL", {width, thickness}), qz_name_plate_profile(width, thickness)), from, to,
                            fem_height_direction(start, end, beta + std::numbers::pi / 2)),
                     {0, 0, side});
    }

    const Staad_s& file;
    fem_database_c& fem;
    qz_conversion_table_t profiles;
    int material = 0;
};

}  // namespace

int staad_import(int macro) {
    const std::string name = qzTextParameter("filename", macro);
    if (name.empty()) return qzFail(qzNoFileName);
    std::string path, why = "the file cannot be read";
    const std::optional<std::string> text = qz_open_model_file(name, path);
    Staad_s file;
    // The tests run in this order: text there, text understood, members found. The text must
    // outlive the parser, whose words point into it.
    if (!text || !Parser_c(*text, file).Parse(why) || file.members.empty()) {
        // If the text was parsed, why still holds its first value, and that is the only one that
        // begins with "the". Messages of the parser must therefore not begin so.
        if (text && why.starts_with("the")) why = "it has no members";
        return qzFailToRead(path, why);
    }

    // Set before the parts are made and kept until the function ends, so that the file's
    // coordinates count from the chosen origin.
    const geometry::SystemScope plane(qz_plane_at(qzOriginParameter(macro)));
    fem_database_c fem;
    int failed = 0;
    const std::vector<int> withoutJoints = Builder_c(macro, file, fem).Build();
    const int made = fem_create_parts(macro, fem, failed);
    // Members without joints never reach the model, so they are added to those that failed there.
    std::printf("number of created parts = %d number of failed parts =%d\n", made, failed + int(withoutJoints.size()));
    if (!made) return qzFailToRead(path, "none of its members has a section and both joints");
    // The lengths were then taken as millimetres, since the parser's factor starts at 1.
    if (!file.hasUnit) msgShowMessageDialog("dialog_err", "file_without_unit");
    if (!file.hasEnd) qzWarnWithoutEnd();
    if (withoutJoints.empty()) return qzFinishImport(!failed);
    qzWarnOf("members left out for want of a joint", withoutJoints);
    std::vector<std::string> numbers;
    for (const int number : withoutJoints) numbers.push_back(std::to_string(number));
    msgShowTextByMode("info", "members_without_joints", msgShortList(numbers), msgPromptAndBell);
    return 0;
}
