/*
 * Holds the tree of all objects, with an index by id that owns them and an index by name that
 * speeds up searching. Parents, children, copies and definitions are linked by plain pointers, so
 * objects must be made and removed through the functions here, which keep these links and both
 * indexes in step. A copy remembers its definition, and additions, attribute changes and removals
 * made on a definition are repeated on its copies. Changes are told to the observers through
 * NotifyObject. The store and its root come into being at the first access.
 */
#include "fenestra/inside/tree.h"

#include <algorithm>
#include <charconv>
#include <unordered_map>
#include <unordered_set>

#include "fenestra/inside/notices.h"

namespace fenestra {
namespace {

// Being transparent, it lets the containers be searched with a string_view without building a
// string first.
struct TextHash {
    using is_transparent = void;
    size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};
using TextPool_t = std::unordered_set<std::string, TextHash, std::equal_to<>>;

struct Tree_s {
    // The only owner of the objects. Being held by pointer, they keep their address when the map
    // grows.
    std::unordered_map<int, std::unique_ptr<Object_s>> objects;
    // Entries stay when the last object of a name is gone, because objects point to them.
    std::unordered_map<std::string, std::unique_ptr<Name_s>, TextHash, std::equal_to<>> names;
    Object_s* root = nullptr;
    int next = 100;
};

// The elements of an unordered_set don't move when it grows, so the pointer stays good, and equal
// texts in one pool share one pointer.
const std::string* PoolText(TextPool_t& pool, std::string_view text) {
    const auto found = pool.find(text);
    return &*(found != pool.end() ? found : pool.emplace(text).first);
}

const std::string* ClassName(std::string_view text) {
    static TextPool_t classes;
    return PoolText(classes, text);
}

Name_s* ObjectName(Tree_s& tree, std::string_view text) {
    if (const auto found = tree.names.find(text); found != tree.names.end()) return found->second.get();
    auto name = std::make_unique<Name_s>(Name_s{std::string(text), {}});
    return tree.names.emplace(name->text, std::move(name)).first->second.get();
}

Object_s& NewObject(Tree_s& tree, int id, std::string_view cls, std::string_view name) {
    auto made = std::make_unique<Object_s>(Object_s{id, ClassName(cls), ObjectName(tree, name), nullptr, {}, {}, nullptr, {}, nullptr});
    Object_s& object = *made;
    // Unnamed objects are kept out of the index; a search with an empty name walks the tree
    // instead.
    if (!name.empty()) object.name->objects.push_back(&object);
    tree.objects.emplace(id, std::move(made));
    return object;
}

Tree_s& Tree() {
    static Tree_s tree;
    if (!tree.root) {
        // The root must be set before AddObject, which calls Tree again: with the pointer still
        // null, that call would make another root, and so on without end.
        tree.root = &NewObject(tree, rootId, "root", "root");
        AddObject(*tree.root, "globals", "globals");
    }
    return tree;
}

// An item that isn't in the list is passed over, and the others keep their order. The base of a
// reverse iterator lies one behind its element, hence the std::next.
template <class T>
void Erase(std::vector<T*>& list, const T* item) {
    // What goes is mostly near the end.
    if (const auto found = std::find(list.rbegin(), list.rend(), item); found != list.rend()) list.erase(std::next(found).base());
}

// Appends when there is no `before`, or when it stands below another parent.
void Insert(Object_s& object, Object_s& parent, Object_s* before) {
    auto place = parent.children.end();
    if (before && before->parent == &parent) place = std::ranges::find(parent.children, before);
    parent.children.insert(place, &object);
    object.parent = &parent;
}

int Depth(const Object_s* object) {
    int depth = 0;
    while ((object = object->parent)) ++depth;
    return depth;
}

// Which of two objects comes first in the tree; neither is below the other.
bool StandsBefore(const Object_s* a, const Object_s* b) {
    // Climbs both branches in step until they meet below one parent. With different depths the two
    // would miss each other and run past the root.
    while (a->parent != b->parent) {  // both have the same depth
        a = a->parent;
        b = b->parent;
    }
    for (const Object_s* child : a->parent->children)
        if (child == a || child == b) return child == a;
    return false;
}

// Cuts the copies loose, also those of everything below, so that removing the definition doesn't
// take them along.
void Unlink(Object_s& definition) {
    for (Object_s* copy : definition.copies) copy->definition = nullptr;
    definition.copies.clear();
    for (Object_s* child : definition.children) Unlink(*child);
}

// Goes level by level, so an object near the parent wins over a deeper one that comes earlier in
// the tree. An empty class fits any object.
Object_s* FirstOfClass(Object_s& parent, std::string_view cls) {
    std::vector<Object_s*> level{&parent}, below;
    while (!level.empty()) {
        for (const Object_s* object : level)
            for (Object_s* child : object->children) {
                if (cls.empty() || child->Is(cls)) return child;
                if (!child->children.empty()) below.push_back(child);
            }
        level.swap(below);
        below.clear();
    }
    return nullptr;
}

}  // namespace

// --- Values ---------------------------------------------------------------------------------------------------------------------------

int ToNumber(const da_value& value, int standard) {
    if (const auto number = std::get_if<int>(&value.content)) return *number;
    const auto text = std::get_if<std::string>(&value.content);
    if (!text) return standard;
    if (*text == "TRUE") return 1;
    if (*text == "FALSE") return 0;
    // std::from_chars takes no plus sign, so it is skipped: "+12" gives 12. "12px" gives 12 too,
    // while "abc" or a number out of range leaves the standard.
    const char* begin = text->c_str() + (text->starts_with('+') ? 1 : 0);
    int number = standard;
    std::from_chars(begin, text->c_str() + text->size(), number);
    return number;
}

std::string ToText(const da_value& value) {
    if (const auto text = std::get_if<std::string>(&value.content)) return *text;
    if (const auto number = std::get_if<int>(&value.content)) return std::to_string(*number);
    return {};
}

// The pool is not emptied while the program runs, so the pointer may be handed out and kept by
// callers.
const char* KeepText(std::string_view text) {
    static TextPool_t kept;
    return PoolText(kept, text)->c_str();
}

// An attribute may occur several times, and the number picks one, counted from 0: among A, B, A,
// number 1 of "A" is the third entry. Only entries of that name count down.
const da_value* Object_s::Find(std::string_view attribute, int number) const {
    for (const auto& [name, value] : attributes)
        if (name == attribute && number-- == 0) return &value;
    return nullptr;
}

std::string Object_s::Text(std::string_view attribute, int number) const {
    const da_value* value = Find(attribute, number);
    return value ? ToText(*value) : std::string();
}

int Object_s::Number(std::string_view attribute, int standard) const {
    const da_value* value = Find(attribute);
    return value ? ToNumber(*value, standard) : standard;
}

bool Object_s::Switch(std::string_view attribute, bool standard) const { return Number(attribute, standard) != 0; }

// --- The tree ---------------------------------------------------------------------------------------------------------------------------

Object_s& Root() { return *Tree().root; }

Object_s* FindObject(int id) {
    const auto found = Tree().objects.find(id);
    return found != Tree().objects.end() ? found->second.get() : nullptr;
}

Object_s& AddObject(Object_s& parent, std::string_view cls, std::string_view name, Object_s* before) {
    Tree_s& tree = Tree();
    Object_s& object = NewObject(tree, tree.next++, cls, name);
    Insert(object, parent, before);
    // What is added to a definition also appears in each of its copies. There it goes before the
    // copy of `before` that stands in the same parent, or to the end when there is none.
    for (size_t i = 0; i < parent.copies.size(); ++i) {
        Object_s* place = nullptr;
        if (before)
            for (Object_s* copy : before->copies)
                if (copy->parent == parent.copies[i]) place = copy;
        CopyObject(object, *parent.copies[i], place);
    }
    NotifyObject(Change_e::Created, object.id, nullptr);
    return object;
}

// Takes copies and children along. Each nested call removes its object from the list that the loop
// looks at, which is what ends the loops; going from the back suits Erase, which searches from
// there.
void RemoveObject(Object_s& object) {
    if (object.Is("dialog")) Unlink(object);  // a displayed dialog outlives its definition
    while (!object.copies.empty()) RemoveObject(*object.copies.back());
    while (!object.children.empty()) RemoveObject(*object.children.back());
    // Told while the object can still be found by its id, but after its children have gone.
    NotifyObject(Change_e::Deleted, object.id, nullptr);
    if (object.parent) Erase(object.parent->children, &object);
    if (object.definition) Erase(object.definition->copies, &object);
    Erase(object.name->objects, &object);
    // This destroys the object, so it has to come last, and no reference to it may be used
    // afterwards.
    Tree().objects.erase(object.id);
}

void MoveObject(Object_s& object, Object_s& parent, Object_s* before) {
    // Without this the object would be taken out first, not be found as its own neighbour, and
    // land at the end.
    if (before == &object) return;
    Erase(object.parent->children, &object);
    Insert(object, parent, before);
    // Only this object moves; its copies stay where they are. The null attribute says that no
    // single attribute has changed.
    NotifyObject(Change_e::Changed, object.id, nullptr);
}

// An empty value removes the attribute. Otherwise the first entry of that name takes the value and
// further ones go: A=1, B=2, A=3 becomes A=5, B=2 when A is set to 5. Copies are set first, so a
// value of their own is overwritten.
void SetAttribute(Object_s& object, std::string_view name, da_value value) {
    for (Object_s* copy : object.copies) SetAttribute(*copy, name, value);
    const auto found = std::ranges::find(object.attributes, name, &Attribute_s::name);
    const bool isEmpty = std::holds_alternative<std::monostate>(value.content);
    if (found == object.attributes.end()) {
        if (!isEmpty) object.attributes.push_back({std::string(name), std::move(value)});
    } else {
        // The clean-up starts at the first entry itself when it is to go, and behind it when it
        // has just been given the value.
        const auto next = found + (isEmpty ? 0 : 1);
        if (!isEmpty) found->value = std::move(value);
        object.attributes.erase(std::remove_if(next, object.attributes.end(), [&](const Attribute_s& a) { return a.name == name; }),
                                object.attributes.end());
    }
    // Told even when the new value equals the old one.
    NotifyObject(Change_e::Changed, object.id, std::string(name).c_str());
}

void SetSwitch(Object_s& object, std::string_view name, bool on) { SetAttribute(object, name, on ? "TRUE" : "FALSE"); }

// Adds one more entry even if the name is there already; Find reaches it by its number.
void AppendAttribute(Object_s& object, std::string_view name, da_value value) {
    for (Object_s* copy : object.copies) AppendAttribute(*copy, name, value);
    object.attributes.push_back({std::string(name), std::move(value)});
    NotifyObject(Change_e::Changed, object.id, std::string(name).c_str());
}

Object_s& CopyObject(const Object_s& definition, Object_s& parent, Object_s* before) {
    Object_s& copy = AddObject(parent, *definition.cls, definition.Name(), before);
    // The attributes go in after AddObject has told of the creation, and without notices of their
    // own.
    copy.attributes = definition.attributes;
    copy.definition = const_cast<Object_s*>(&definition);
    // From here on, changes to the definition reach this copy too.
    copy.definition->copies.push_back(&copy);
    for (size_t i = 0; i < definition.children.size(); ++i) CopyObject(*definition.children[i], copy);
    return copy;
}

// --- Searching -----------------------------------------------------------------------------------

bool IsBelow(const Object_s& object, const Object_s& parent) {
    for (const Object_s* above = object.parent; above; above = above->parent)
        if (above == &parent) return true;
    return false;
}

// Displayed means standing in a frame or being one; it says nothing about whether the frame is
// hidden.
bool IsDisplayed(const Object_s& object) {
    for (const Object_s* above = &object; above; above = above->parent)
        if (above->Is("frame")) return true;
    return false;
}

Object_s* SearchObject(Object_s& parent, std::string_view cls, std::string_view name) {
    // Without a name the nearest object of the class is taken, direct children first.
    if (name.empty()) {
        for (Object_s* child : parent.children)
            if (cls.empty() || child->Is(cls)) return child;
        return FirstOfClass(parent, cls);
    }
    Tree_s& tree = Tree();
    const auto found = tree.names.find(name);
    if (found == tree.names.end()) return nullptr;
    // This comes before the general search, so a dialog standing in a frame of that name wins over
    // one that bears the name itself.
    if (cls == "dialog")  // also by the name of its frame
        for (Object_s* frame : found->second->objects)
            if (frame->Is("frame") && (frame == &parent || IsBelow(*frame, parent)))
                for (Object_s* child : frame->children)
                    if (child->Is("dialog")) return child;

    Object_s* best = nullptr;
    int bestRank = 0;
    for (Object_s* object : found->second->objects) {
        if (cls.empty() ? object->Is("string") : !object->Is(cls)) continue;  // texts are only found as such
        if (!IsBelow(*object, parent)) continue;
        // The lowest rank wins. From the root, objects outside frames get 1000 more, so a
        // displayed one at depth 5 beats a described one at depth 1, which ranks 1001. Below other
        // parents only the depth counts.
        const int rank = Depth(object) + (parent.id == rootId && !IsDisplayed(*object) ? 1000 : 0);
        // Equal ranks mean equal depths for any tree less than 1000 levels deep, which is what
        // StandsBefore needs.
        if (!best || rank < bestRank || (rank == bestRank && StandsBefore(object, best))) {
            best = object;
            bestRank = rank;
        }
    }
    return best;
}

// Answers a copy of the list, so a caller may add or remove objects while walking through it;
// pointers to removed ones are dead all the same.
std::vector<Object_s*> ObjectsNamed(std::string_view name) {
    const auto found = Tree().names.find(name);
    return found != Tree().names.end() && !name.empty() ? found->second->objects : std::vector<Object_s*>();
}

// Looks only at direct children of the root, so an object inside a frame or dialog is not found.
// Among several of one class and name, the one entered first in the index is taken.
Object_s* SearchRoot(std::string_view cls, std::string_view name) {
    Tree_s& tree = Tree();
    const auto found = tree.names.find(name);
    if (found == tree.names.end() || name.empty()) return nullptr;
    for (Object_s* object : found->second->objects)
        if (object->parent == tree.root && object->Is(cls)) return object;
    return nullptr;
}

}  // namespace fenestra
