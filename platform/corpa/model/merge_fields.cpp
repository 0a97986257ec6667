/*
 * Merges two versions of a record and of its attributes, field by field. Their version is the
 * ground: fields, attributes and rules collect what has to be carried over from ours, and disputed
 * what both have changed differently. A constructor and the matching SetAttributes sort the names,
 * either against a common earlier state or by asking changedBy. SetLists, SetPiece and LetOursHold
 * may then settle disputes, and Merge comes last and writes the outcome into theirs.
 */
#include "corpa/model/merge_fields.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <sstream>
#include <utility>

#include "corpa/model/dump.h"
#include "corpa/model/shared_marks.h"
#include "corpa/objects/own_deletions.h"
#include "corpa/objects/own_values.h"
#include "corpa/objects/part_details.h"
#include "corpa/objects/taken_in.h"

namespace model {

namespace {

// Each line must contain " = ". The first one divides it, so a value may hold another: "a = b = c"
// gives "a" and "b = c".
std::pair<std::string, std::string> split(const std::string& line) {  // path and value
    const size_t equals = line.find(" = ");
    return {line.substr(0, equals), line.substr(equals + 3)};
}

using Fields_t = std::map<std::string, FieldTexts_t>;
// Groups the lines by fieldOf, so "points.0" and "points.1" both lie under "points" and are
// compared as one. If each side has changed another point, that is a dispute about the whole
// field.
Fields_t byField(const FieldMerge_c::Lines_t& lines) {
    Fields_t fields;
    for (const std::string& line : lines) {
        auto [path, value] = split(line);
        fields[fieldOf(path)][std::move(path)] = std::move(value);
    }
    return fields;
}

// Starts from their words, strikes those that we have removed and appends those that we have
// added. With "1 2 3" before, "1 3 4" here and "1 2 3 5" there, 2 goes and 4 comes: "1 3 5 4".
std::string mergedList(const std::string& before, const std::string& ours, const std::string& theirs) {
    const auto wordsOf = [](const std::string& text) {
        std::istringstream words(text);
        return std::vector<std::string>(std::istream_iterator<std::string>(words), {});
    };
    const std::vector<std::string> was = wordsOf(before), mine = wordsOf(ours);
    std::vector<std::string> all = wordsOf(theirs);
    std::erase_if(all, [&](const std::string& one) { return std::ranges::count(was, one) && !std::ranges::count(mine, one); });
    for (const std::string& one : mine)
        if (!std::ranges::count(was, one) && !std::ranges::count(all, one)) all.push_back(one);
    std::string text;
    for (const std::string& one : all) text += (text.empty() ? "" : " ") + one;
    return text;
}

// Missing attributes, a missing entry or one that is no text give no rules. If a name occurs
// twice, its last line holds.
std::map<std::string, std::string> rulesIn(const store::Attributes_t* all) {  // each a line: its name and its value
    const store::Value_t* const value = all ? all->Get(numberingRules) : nullptr;
    const auto* const text = value ? std::get_if<std::string>(value) : nullptr;
    std::istringstream lines(text ? *text : "");
    std::map<std::string, std::string> rules;
    for (std::string line; std::getline(lines, line);) rules[line.substr(0, line.find(' '))] = line;
    return rules;
}

// "a 5" gives "5". Without a space, npos + 1 wraps to 0 and the whole rule comes back; an empty
// rule stays empty.
std::string valueOf(const std::string& rule) { return rule.substr(std::min(rule.size(), rule.find(' ') + 1)); }

// Tells which attributes take part in the merge by name. The others stay as they are in their
// version.
bool isOurOwn(const std::string& attribute) {
    for (const char* note : {objects::mirroredPointAttribute, objects::takenInAttribute, objects::deletedNote})
        if (attribute == note) return true;
    return (!attribute.starts_with("__") || attribute.starts_with(objects::ownValueNote)) && attribute != "AD_clash_with";
}  // holds no identifiers

}  // namespace

// Cuts the path before the first step that is "size" or starts with a digit: "points.3.x" and
// "points.size" both give "points". A path without such a step is a field of its own.
std::string fieldOf(const std::string& path) {
    if (path.starts_with("number.")) return "number";  // a mark is one thing
    if (path.starts_with("text.")) return path;        // project properties, and texts of a component, each for itself
    for (size_t dot = path.find('.'); dot != path.npos; dot = path.find('.', dot + 1))
        if (const std::string rest = path.substr(dot + 1); rest == "size" || (rest[0] >= '0' && rest[0] <= '9')) return path.substr(0, dot);
    return path;
}

std::vector<Conflict_s::Field_s> OtherRules(const store::Attributes_t* before, const store::Attributes_t* now) {
    std::vector<Conflict_s::Field_s> others;
    // Not const, as asking for a name that was missing adds it with an empty line. A new rule is
    // therefore told with an empty old value. Rules that are gone now are not told.
    std::map<std::string, std::string> was = rulesIn(before);
    for (const auto& [name, line] : rulesIn(now))
        if (was[name] != line) others.push_back({name, valueOf(was[name]), valueOf(line)});
    return others;
}

FieldMerge_c::FieldMerge_c(const Lines_t& before, const Lines_t& ours, const Lines_t& theirs) {
    const Fields_t base = byField(before), here = byField(ours), there = byField(theirs);
    const auto in = [](const Fields_t& all, const std::string& field) {
        const auto found = all.find(field);
        // A missing field counts as one without texts, so removing it on one side is a change like
        // any other.
        return found == all.end() ? FieldTexts_t() : found->second;
    };
    std::set<std::string> names;
    for (const Fields_t* all : {&here, &there})
        for (const auto& [field, texts] : *all) names.insert(field);
    for (const std::string& field : names) {
        const FieldTexts_t was = in(base, field), mine = in(here, field), others = in(there, field);
        // Nothing is to be done when both agree or we have changed nothing, as their version holds
        // anyway. From 10 before, 12 here and 10 there make it ours; 12 here and 15 there are
        // disputed.
        if (mine == others || mine == was) continue;
        (others == was ? fields : disputed).insert(field);
    }
}

void FieldMerge_c::SetAttributes(const store::Attributes_t* before, const store::Attributes_t* ours, const store::Attributes_t* theirs) {
    const auto in = [](const store::Attributes_t* all, const std::string& name) -> std::optional<store::Value_t> {
        const store::Value_t* value = all ? all->Get(name) : nullptr;
        return value ? std::optional(*value) : std::nullopt;
    };
    std::set<std::string> names;
    // Names from before are included so that an attribute deleted here is noticed. One that only
    // they have needs no entry, as it stays in their version.
    for (const store::Attributes_t* all : {before, ours})
        for (const auto& [name, value] : all ? *all : store::Attributes_t())
            if (isOurOwn(name.Text())) names.insert(name.Text());
    for (const std::string& name : names) {
        const auto was = in(before, name), mine = in(ours, name), others = in(theirs, name);
        if (mine == others || mine == was) continue;
        (others == was ? attributes : disputed).insert(name);
    }
    const auto was = rulesIn(before), there = rulesIn(theirs);
    for (const auto& [name, line] : rulesIn(ours)) {
        const auto base = was.find(name), other = there.find(name);
        // A rule is weighed only if all three states have it. One that was added or dropped on
        // either side stays as it is there.
        if (base == was.end() || other == there.end() || line == base->second || line == other->second) continue;
        if (other->second == base->second)
            rules[name] = line;
        else
            disputedRules.push_back({name, valueOf(line), valueOf(other->second)});
    }
}

FieldMerge_c::FieldMerge_c(const Lines_t& ours, const Lines_t& theirs, const ChangedBy_t& changedBy) {
    const Fields_t here = byField(ours), there = byField(theirs);
    std::set<std::string> names;
    for (const Fields_t* all : {&here, &there})
        for (const auto& [field, texts] : *all) names.insert(field);
    for (const std::string& field : names) {
        const auto mine = here.find(field), others = there.find(field);
        if (mine != here.end() && others != there.end() && mine->second == others->second) continue;
        // Without an earlier state, changedBy decides, and it is asked only where both differ. Any
        // answer other than Ours or Theirs makes a dispute.
        const Side_e side = changedBy(field);
        if (side == Theirs)
            takesTheirs = true;
        else
            (side == Ours ? fields : disputed).insert(field);
    }
}

void FieldMerge_c::SetAttributes(const store::Attributes_t* ours, const store::Attributes_t* theirs, const ChangedBy_t& changedBy) {
    std::set<std::string> names;
    for (const store::Attributes_t* all : {ours, theirs})
        for (const auto& [name, value] : all ? *all : store::Attributes_t())
            if (isOurOwn(name.Text())) names.insert(name.Text());
    for (const std::string& name : names) {
        const store::Value_t *const mine = ours ? ours->Get(name) : nullptr, *const others = theirs ? theirs->Get(name) : nullptr;
        // With a value on one side alone the pointers differ, so the attribute goes on to
        // changedBy.
        if (mine && others ? *mine == *others : mine == others) continue;
        // The '@' marks an attribute for changedBy, as fields are asked for by their bare names.
        const Side_e side = changedBy('@' + name);
        if (side == Theirs)
            takesTheirs = true;
        else
            (side == Ours ? attributes : disputed).insert(name);
    }
}

// disputed holds names of fields and of attributes together, so all go into both sets. They also
// stay in disputed, and rules in dispute are not touched.
void FieldMerge_c::LetOursHold() {
    fields.insert(disputed.begin(), disputed.end());
    attributes.insert(disputed.begin(), disputed.end());
}

// Disputed lists leave the dispute, as Merge can join them word by word. It reads base for that,
// so before must not be null if there are such lists.
void FieldMerge_c::SetLists(std::shared_ptr<const store::Record_s> before, const std::function<bool(const std::string&)>& isList) {
    base = std::move(before);
    std::ranges::copy_if(disputed, std::inserter(lists, lists.end()), isList);
    std::erase_if(disputed, isList);
}

void FieldMerge_c::SetPiece(const store::Attributes_t* ours, const store::Attributes_t* theirs) {
    const auto isUsers = [](const store::Attributes_t* all, const std::string& field) {
        const std::set<std::string> changed = objects::OwnFields(all);
        return std::ranges::any_of(changed, [&](const std::string& one) { return fieldOf(one) == field; });
    };
    // A dispute remains only where users of both sides have set the field. If only ours has, it is
    // carried over; otherwise their version holds. The notes themselves wait for the next pass.
    std::erase_if(disputed, [&](const std::string& field) {
        const bool isOurs = isUsers(ours, field), isTheirs = isUsers(theirs, field);
        if (field.starts_with(objects::ownValueNote) || (isOurs && isTheirs)) return false;
        if (isOurs) fields.insert(field);
        return true;
    });
    // This has to follow the pass above, since a note stays in dispute only as long as its field
    // does.
    std::erase_if(disputed, [&](const std::string& name) {  // the note on a field that nobody disputes
        return name.starts_with(objects::ownValueNote) &&
               !disputed.contains(fieldOf(name.substr(std::string_view(objects::ownValueNote).size())));
    });
}

void FieldMerge_c::Merge(const store::Record_s& ours, store::Record_s& theirs) const {
    if (fields.empty() && lists.empty()) return;
    const std::function<std::string(int)> nameOf = [](int id) { return std::to_string(id); };
    const std::function<int(const std::string&)> idOf = [](const std::string& name) { return std::atoi(name.c_str()); };
    FieldTexts_t texts;
    // Each field comes whole from one side: from ours if it is in fields, else from theirs. A list
    // of three here thus never mixes with the entries of a list of five there.
    for (const auto& [record, isOurs] : {std::pair(&ours, true), {static_cast<const store::Record_s*>(&theirs), false}})
        for (const std::string& line : fieldsAsText(*record, nameOf))
            if (auto [path, value] = split(line); fields.contains(fieldOf(path)) == isOurs) texts[std::move(path)] = std::move(value);
    for (const std::string& list : lists) {
        const auto in = [&](const store::Record_s& record) {
            for (const std::string& line : fieldsAsText(record, nameOf))
                if (const auto [path, value] = split(line); path == list) return value;
            return std::string();
        };
        // Replaces the text that the loop above has taken from theirs.
        texts[list] = mergedList(in(*base), in(ours), in(theirs));
    }
    // Built on a blank record of the same kind, so that nothing of the old one lingers. If the
    // texts cannot be read back, theirs stays untouched.
    const std::shared_ptr<store::Record_s> merged = theirs.Blank().Clone();
    merged->type = theirs.type;
    merged->id = theirs.id;
    if (fieldsFromText(texts, idOf, *merged)) theirs.Assign(*merged);
}

void FieldMerge_c::Merge(const store::Attributes_t* ours, store::Attributes_t& theirs) const {
    for (const std::string& name : attributes) {
        const store::Value_t* const value = ours ? ours->Get(name) : nullptr;
        // An attribute that ours lacks is passed on as nullopt, so that our deletion is carried
        // over too.
        theirs.Set(name, value ? std::optional(*value) : std::nullopt);
    }
    if (rules.empty()) return;
    std::map<std::string, std::string> all = rules;
    // merge leaves names that are already there alone, so our lines win and their other rules are
    // added.
    all.merge(rulesIn(&theirs));
    std::string text;
    for (const auto& [name, line] : all) text += line + '\n';
    theirs.Set(numberingRules, store::Value_t(text));
}

}  // namespace model
