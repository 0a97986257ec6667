/*
 * Keeps the notes of a drawing as text in its store, each view's under a key made of a kind and
 * the view number, and rewrites the object numbers in them when things get other numbers.
 * copyNotes takes the notes of one view to its copy and translates drawing objects. passNotes
 * translates model objects in place, in attributes of welds and dimension sets and in meta values
 * of views. Lost points gather in such a note one by one and are read back as a list.
 */
#include "plana/making/notes.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <sstream>

#include "plana/making/features.h"
#include "plana/object_fields.h"

namespace drawings {

namespace {

struct Kind_s {
    const char* name;
    size_t step;  // each so many words the first one names drawing objects, or several: "120,124"; 0: none does
    bool isInLines = false;
};
// The order is that of Note_e, because keyOf uses the enum value as index. The names are part of
// the keys in the store, so under a changed name older notes are no longer found.
constexpr std::array<Kind_s, 19> kinds{{{"chains of view ", 0},
                                        {"marks of view ", 0},
                                        {"welds of view ", 0},
                                        {"places of marks in view ", 3},
                                        {"grids of view ", 0},
                                        {"grid lines of view ", 0},
                                        {"levels of view ", 2},
                                        {"groups of view ", 2},
                                        {"bases of view ", 2, true},
                                        {"pulled sides of view ", 0},
                                        {"lost points of view ", 0},
                                        {"own chains of view ", 0},
                                        {"cut parts of view ", 0},
                                        {"round walls of view ", 0},
                                        {"round steel of view ", 0},
                                        {"anchors of view ", 0},
                                        {"depths of view ", 2},
                                        {"askew walls of view ", 3},
                                        {"radial bases of view ", 2}}};

// An object that wasn't copied is named by a number that nothing has, as if the user had deleted it there.
std::string copied(const std::string& objects, const Other_t& copyOf) {
    std::istringstream in(objects);
    std::string copies;
    for (std::string object; std::getline(in, object, ',');) {
        // A 0 stays 0 and is not looked up. If 120 is copied as 501 and 124 is not copied,
        // "120,124" becomes "501,-1", so the list keeps its length.
        const int id = std::atoi(object.c_str()), copy = id ? copyOf(id) : 0;
        copies += (copies.empty() ? "" : ",") + std::to_string(copy || !id ? copy : -1);
    }
    return copies;
}

// Counts words, or lines for a kind kept in lines, and translates those whose index is a multiple
// of step. With step 2 and 120 copied as 501, "120 3.5" becomes "501 3.5 ".
std::string copied(const std::string& text, const Kind_s& kind, const Other_t& copyOf) {
    if (!kind.step) return text;
    std::istringstream in(text);
    std::string copy;
    size_t i = 0;
    if (kind.isInLines)
        for (std::string line; std::getline(in, line); ++i) {
            // Objects stand before the first space. For the lines between, first is 0 and the line
            // goes over whole; without a space, min turns npos into the length.
            const size_t first = i % kind.step ? 0 : std::min(line.find(' '), line.size());
            copy += copied(line.substr(0, first), copyOf) + line.substr(first) + '\n';
        }
    else
        for (std::string word; in >> word; ++i) copy += (i % kind.step ? word : copied(word, copyOf)) + ' ';
    return copy;
}

// Unlike copied, this drops an object for which other gives 0: "120 124 128" becomes "120 128 " if
// only 124 has gone.
std::string passed(const std::string& objects, const Other_t& other) {
    std::istringstream in(objects);
    std::string now;
    for (int object = 0; in >> object;)
        if (const int its = other(object)) now += std::to_string(its) + ' ';
    return now;
}

// Plain names stay, and the pairs are renewed so that an object leads back to the one before the
// whole chain of replacements. "340=120" with a role from 340 to 1200 gives "1200=120"; without
// the old pair it gives "1200=340".
std::string passedChains(const std::string& chains, const std::map<int, int>& roles) {
    std::map<int, int> former = formerObjects(chains), now;
    for (const auto& [before, object] : roles)
        if (const auto known = former.find(before); before != object) {
            now[object] = known == former.end() ? before : known->second;
            if (known != former.end()) former.erase(known);
        }
    // insert leaves existing keys alone, so a pair made from the roles wins over an older one for
    // the same object.
    now.insert(former.begin(), former.end());
    std::istringstream in(chains);
    std::string text = " ";
    for (std::string name; in >> name;)
        if (name.find('=') == std::string::npos) text += name + ' ';
    for (const auto& [object, before] : now) text += std::to_string(object) + '=' + std::to_string(before) + ' ';
    return text;
}

}  // namespace

std::string keyOf(Note_e note, int viewId) { return kinds[size_t(note)].name + std::to_string(viewId); }

// Words without a sign are names and are passed over. Of two pairs with the same left number the
// last counts.
std::map<int, int> formerObjects(const std::string& chains) {  // "1200=340": 1200 has taken the place of 340
    std::map<int, int> former;
    std::istringstream in(chains);
    for (std::string name; in >> name;)
        if (const size_t sign = name.find('='); sign != std::string::npos)
            former[std::atoi(name.c_str())] = std::atoi(name.c_str() + sign + 1);
    return former;
}

// Folds the corners of later cuts onto those of the first: FIRST_CUT_CORNER + cornersOfACut + 1
// gives FIRST_CUT_CORNER + 1.
int likeWord(int word) { return word < FIRST_CUT_CORNER ? word : FIRST_CUT_CORNER + (word - FIRST_CUT_CORNER) % cornersOfACut; }

void noteLostPoint(int viewId, const drDimension_s& d, size_t point) {
    // A direction without an x part makes the x of the point count, one without a y part the y. A
    // slanting dimension leaves no note.
    const bool isInX = std::abs(d.direction.x) < 1e-6;
    if (d.main_type > 2 || (!isInX && std::abs(d.direction.y) > 1e-6)) return;
    const std::string key = keyOf(Note_e::LostPoints, viewId);
    const model::store::Value_t before = state().current->store.Meta(key, std::string());
    std::ostringstream text;
    // Appended as three words that lostPoints reads in the same order: "1 1250 7 " is x 1250 with
    // word 7.
    text << (std::holds_alternative<std::string>(before) ? std::get<std::string>(before) : "") << isInX << ' '
         << (isInX ? d.points[point].x : d.points[point].y) << ' ' << likeWord(d.bases[point].word) << ' ';
    state().current->store.SetMeta(key, text.str());
}

std::vector<LostPoint_s> lostPoints(int viewId) {
    const model::store::Value_t note = state().current->store.Meta(keyOf(Note_e::LostPoints, viewId), std::string());
    std::istringstream in(std::holds_alternative<std::string>(note) ? std::get<std::string>(note) : "");
    std::vector<LostPoint_s> points;
    for (LostPoint_s p; in >> p.isInX >> p.at >> p.word;) points.push_back(p);
    return points;
}

void copyNotes(const DrawingDb_c& from, int view, DrawingDb_c& to, int copy, const Other_t& copyOf) {
    for (const Kind_s& kind : kinds) {
        const model::store::Value_t note = from.store.Meta(kind.name + std::to_string(view));
        if (const auto* text = std::get_if<std::string>(&note))
            to.store.SetMeta(kind.name + std::to_string(copy), copied(*text, kind, copyOf));
    }
}

// The object has to be in the store, as the result of Find is used at once. textOf returns a copy,
// which doesn't depend on the attribute being overwritten.
void passNotes(Store_c& store, int object, const Other_t& other) {
    const auto textOf = [&](const char* name) {
        const model::store::Value_t* note = store.Find(object)->Attribute(name);
        const auto* text = note ? std::get_if<std::string>(note) : nullptr;
        return text ? *text : std::string();
    };
    if (const std::string welds = textOf(equalWeldsNote); !welds.empty()) store.SetAttribute(object, equalWeldsNote, passed(welds, other));
    if (const std::string alike = textOf(alikeNote); !alike.empty()) {  // kind, count, objects, what was compared
        // Without a space find gives npos, and npos + 1 is 0, which the test below catches. In "7
        // 2 120 124 <a>" count is 2, objects 4 and content 12, so only "120 124 " is translated.
        const size_t content = std::min(alike.find('<'), alike.size()), count = alike.find(' ') + 1, objects = alike.find(' ', count) + 1;
        if (count && objects && objects <= content)
            store.SetAttribute(object, alikeNote,
                               alike.substr(0, objects) + passed(alike.substr(objects, content - objects), other) + alike.substr(content));
    }
}

// An object that isn't in roles stands for itself and stays in the lists. A part other than 0
// limits the change to views of that part and to what stands in them.
void passNotes(DrawingDb_c& db, const std::map<int, int>& roles, int part) {
    const auto other = [&roles](int object) {
        const auto role = roles.find(object);
        return role == roles.end() ? object : role->second;
    };
    for (const int type : {GR_O_DIM_SET, GR_O_WELD})
        for (const int id : db.store.Ids(type))
            if (const drView_s* view = db.View(viewOf(*db.store.Find(id)->record)); !part || (view && view->part_id == part))
                passNotes(db.store, id, other);
    const auto pass = [&](const std::string& key, const auto& passedOn) {
        const model::store::Value_t note = db.store.Meta(key);
        if (const auto* text = std::get_if<std::string>(&note); text && !text->empty()) db.store.SetMeta(key, passedOn(*text));
    };
    for (const int view : db.store.Ids(GR_O_DRAWING_VIEWS)) {
        if (part && db.ViewById(view)->part_id != part) continue;
        for (const Note_e note : {Note_e::Marks, Note_e::Welds})
            pass(keyOf(note, view), [&](const std::string& text) { return passed(text, other); });
        // Chains need the roles themselves, since their pairs hold both the old and the new
        // number.
        pass(keyOf(Note_e::Chains, view), [&](const std::string& text) { return passedChains(text, roles); });
    }
}

}  // namespace drawings
