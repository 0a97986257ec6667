/*
 * Groups model objects whose compared values read the same, and builds the text that a set of
 * dimensions shows for such a group. findAlike gets one text per object or component from whatIs
 * and keeps those that occur often enough. markAlike writes kind, count, items and compared
 * content into an attribute of the set, from which groupingMark and toldByGroupingMarks read them
 * back. A set without that note is judged by the objects of its dimensions, less what LeftOut_c
 * filters out. Writing needs a current drawing, while readAlike answers ALIKE_NONE where there is
 * none.
 */
#include "plana/making/alike.h"

#include <algorithm>
#include <sstream>

#include "corpa/model/model.h"
#include "plana/contents.h"
#include "plana/making/notes.h"
#include "plana/making/shapes.h"
#include "plana/state.h"

namespace drawings {

namespace {

struct Rule_s {
    int isOn = 0, least = 0;
    std::string content;
};
// ALIKE_NONE and unknown kinds give a rule that is off.
Rule_s ruleOf(const drPartDimensioning_s& s, int kind) {
    const auto text = [](int id) { return all().GetStoredText(id); };
    switch (kind) {
        case ALIKE_PARTS: return {s.ActivatePartGrouping, s.MinNumberForParts, text(s.aPartGroupingElements)};
        case ALIKE_BOLTS: return {s.ActivateBoltGrouping, s.MinNumberForBolts, text(s.aBoltGroupingElements)};
        case ALIKE_COMPONENTS: return {s.ActivateComponentGrouping, s.MinNumberForComponents, text(s.aComponentGroupingElements)};
        case ALIKE_CUTS: return {s.ActivateCutsShapesGrouping, s.MinNumberForCutsShapes, text(s.aCutsShapesGroupingElements)};
        default: return {};
    }
}

// The texts of all elements are strung together, and two objects are alike when the whole strings
// are equal. An empty answer means that there is nothing to compare, and add leaves such an object
// out.
std::string whatIs(int object, int kind, const std::string& content, int world) {
    const ContentSource_s source{object, world, 0, {}};
    if (!content.empty()) {
        std::string text;
        for (const auto& line : linesOf(content, source))
            for (const drMarkElement_s& e : line) text += e.text;
        return text;
    }
    drMarkElement_s usual;  // where the settings compare nothing: what they are called in the workshop
    switch (kind) {
        case ALIKE_PARTS: usual.kind = 23; break;
        case ALIKE_BOLTS: {                                     // what is drilled, as their marks would say
            const std::string holes = holeText(object, world);  // "4 Ø22"
            // The number of holes doesn't count: "4 Ø22" and "6 Ø22" both give "Ø22". Without a
            // space find gives npos, npos + 1 is 0, and the whole text stays.
            return holes.substr(holes.find(' ') + 1);
        }
        case ALIKE_COMPONENTS:
            usual.kind = 35;
            usual.name = "NAME";
            break;
        default: return {};
    }
    return valueOf(usual, source);
}

int kindOf(int object) { return model().Get<db_bolt_s>(object) ? ALIKE_BOLTS : model().Get<db_part_s>(object) ? ALIKE_PARTS : ALIKE_NONE; }

void add(std::map<int, Alike_s>& found, const drPartDimensioning_s& settings, int kind, const std::vector<int>& objects, int world) {
    const Rule_s rule = ruleOf(settings, kind);
    if (!rule.isOn) return;
    std::map<int, std::string> known;            // by item
    // Holds items, not objects, so a component counts once however many of its parts are given.
    // Two equal components with three parts each are 2 items; with a least number of 3 none of the
    // six parts is found.
    std::map<std::string, std::set<int>> items;  // by what they are
    std::vector<std::pair<int, int>> itemOfObject;
    for (const int object : objects) {
        if (found.contains(object)) continue;
        int item = object;
        if (kind == ALIKE_COMPONENTS) {
            item = state().modelLibrary->GetFather(object);
            // What no component has made stays free for the kinds that are tried later.
            if (!item || item == object) continue;
        } else if (kindOf(object) != kind) {
            continue;
        }
        const auto [text, isNew] = known.try_emplace(item);
        if (isNew) text->second = whatIs(item, kind, rule.content, world);
        if (text->second.empty()) continue;
        items[text->second].insert(item);
        itemOfObject.emplace_back(object, item);
    }
    // A second pass, since the counts are complete only after the last object. A least number of 0
    // or 1 acts as 2.
    for (const auto& [object, item] : itemOfObject)
        if (const std::string& what = known[item]; int(items[what].size()) >= std::max(rule.least, 2)) found[object] = {kind, what, item};
}

}  // namespace

std::map<int, Alike_s> findAlike(const drPartDimensioning_s& settings, const std::vector<int>& objects, int world) {
    std::map<int, Alike_s> found;
    // The order matters: what was found with its component is skipped when parts and bolts are
    // compared.
    for (const int kind : {ALIKE_COMPONENTS, ALIKE_PARTS, ALIKE_BOLTS}) add(found, settings, kind, objects, world);
    return found;
}

bool areCutsAlike(const drPartDimensioning_s& settings, int count) {
    const Rule_s rule = ruleOf(settings, ALIKE_CUTS);
    return rule.isOn && count >= std::max(rule.least, 2);
}

AlikeSet_s readAlike(int set) {  // "1 3 120 124 128 <Mark…": kind, count, items, what was compared
    AlikeSet_s alike;
    const model::store::Object_s* row = state().current ? state().current->store.Find(set) : nullptr;
    const model::store::Value_t* value = row ? row->Attribute(alikeNote) : nullptr;
    const std::string* text = value ? std::get_if<std::string>(value) : nullptr;
    if (!text) return alike;
    // Without a '<' the whole text is taken for numbers and the content stays empty. So content
    // has to begin with '<' to come back whole after writeAlike.
    const size_t content = std::min(text->find('<'), text->size());
    std::istringstream numbers(text->substr(0, content));
    numbers >> alike.kind >> alike.count;
    for (int item = 0; numbers >> item;) alike.items.push_back(item);
    alike.content = text->substr(content);
    return alike;
}

void writeAlike(int set, const AlikeSet_s& alike) {
    std::string text = std::to_string(alike.kind) + ' ' + std::to_string(alike.count) + ' ';
    for (const int item : alike.items) text += std::to_string(item) + ' ';
    state().current->store.SetAttribute(set, alikeNote, text + alike.content);
}

void markAlike(int id, AlikeSet_s alike, const drPartDimensioning_s& settings) {
    const auto* found = state().current->store.Get<drDimensionSet_s>(id);
    if (!found) return;
    drDimensionSet_s set = *found;
    set.grouping_mark = settings.DisplayTags;
    set.item_count = settings.IncludePartCountInTag;
    set.update_grouping = settings.UpdateGrouping;
    state().current->store.Update(set);
    // Kept with the set, so that groupingMark compares by what counted when the set was marked,
    // even if the settings change later.
    alike.content = ruleOf(settings, alike.kind).content;
    writeAlike(id, alike);
}

std::string groupingMark(const drDimensionSet_s& set) {
    const AlikeSet_s alike = readAlike(set.id);
    std::string what;
    int count = alike.count;
    const auto* first = set.members.empty() ? nullptr : state().current->store.Get<drDimension_s>(set.members.front());
    // The filter of the first dimension decides for the whole set.
    const LeftOut_c isLeftOut(first ? *first : drDimension_s());
    if (alike.kind) {
        // The count is the stored one, but the text is read anew from the first item and so
        // follows the model.
        if (!alike.items.empty()) what = whatIs(alike.items.front(), alike.kind, alike.content, set.view);
    } else {  // what it measures, but for the part from whose ends it does
        const drView_s* view = state().current ? state().current->View(set.view) : nullptr;
        const std::vector<int> parts = view ? partsIn(*view) : std::vector<int>();
        std::set<int> objects;
        for (const int id : set.members)
            if (const auto* d = state().current->store.Get<drDimension_s>(id)) objects.insert(d->objects.begin(), d->objects.end());
        // The first part of the view is dropped only beside others. If it is all that is measured,
        // the mark tells of it.
        if (objects.size() > 1 && !parts.empty()) objects.erase(parts.front());
        std::erase_if(objects, isLeftOut);
        for (const int object : objects) {
            const int kind = kindOf(object);
            const std::string its =
                kind ? whatIs(object, kind, ruleOf(state().current->Properties().dimensioning, kind).content, set.view) : std::string();
            // The first object with a text, in ascending order, sets what is counted. P/2, P/3,
            // P/2 give a count of 2 and, with item_count on, "2 x P/2"; P/3 goes unmentioned.
            if (what.empty()) what = its;
            count += !its.empty() && its == what;
        }
    }
    if (!set.item_count || count < 2 || what.empty()) return what;
    const std::string separator = option("QZ_DIMENSION_GROUPING_COUNT_SEPARATOR");
    return std::to_string(count) + (separator.empty() ? " x " : separator) + what;
}

LeftOut_c::LeftOut_c(const drDimension_s& d) {
    const std::string name = d.exclude_filter ? all().GetStoredText(d.exclude_filter) : std::string();
    int found = 0;
    if (!name.empty()) rules = callbacks().GetDrawingFilterText(name, ".vf", "diaDrawingViewObjectGroup", &found);
    // Without a name, a filter that is found, or rules in it, nothing is left out.
    isOn = found && !rules.empty();
}

bool LeftOut_c::operator()(int object) const {
    if (!isOn) return false;
    // Bolts without parts are kept: all_of alone would answer true for an empty list.
    if (const auto* bolts = model().Get<db_bolt_s>(object))
        return !bolts->parts.empty() && std::ranges::all_of(bolts->parts, [this](int part) { return (*this)(part); });
    return model().Get<db_part_s>(object) && callbacks().PassesFilter(rules, object);
}

std::set<int> toldByGroupingMarks() {
    std::set<int> told;
    for (const int id : all().GetObjectIds(GR_O_DIM_SET)) {
        const auto* set = state().current->store.Get<drDimensionSet_s>(id);
        const AlikeSet_s alike = set && set->grouping_mark ? readAlike(id) : AlikeSet_s();
        // The item of cuts is the part they are in, which their mark doesn't name, so it must not
        // pass for told.
        if (alike.kind && alike.kind != ALIKE_CUTS) told.insert(alike.items.begin(), alike.items.end());
    }
    return told;
}

}  // namespace drawings
