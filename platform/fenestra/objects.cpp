/*
 * Lets callers work on the object tree by number: each call looks the number up with FindObject
 * and refuses or answers 0 when there is none. Attributes are set through ApplyAttribute and read
 * through ReadAttribute. Creating and deleting look the number up again at the end, because the
 * steps between may have removed the object.
 */
#include "fenestra/objects.h"

#include <algorithm>
#include <array>

#include "fenestra/inside/frame_state.h"
#include "fenestra/inside/rows.h"
#include "fenestra/inside/tree.h"
#include "fenestra/workareas.h"
#include "lineara/worlds.h"

using namespace fenestra;

namespace {

bool IsName(const char* name) { return name && *name; }

// The position argument: 0 to 4 are modes of long ago that all mean "no object".
Object_s* PositionObject(int position) { return position > 4 ? FindObject(position) : nullptr; }

// A second object of such a class with the same name is refused by dao_createobject; other classes
// may repeat names.
bool IsUnique(std::string_view cls) {
    static constexpr std::array classes{"action", "world", "workarea", "toolbar", "frame"};
    return std::ranges::count(classes, cls) != 0;
}

// The object must have a parent and stand among its children, as the walk starts one past it. An
// empty class or name fits anything.
Object_s* NextSibling(const Object_s& object, std::string_view cls, std::string_view name) {
    const auto& siblings = object.parent->children;
    for (auto i = std::ranges::find(siblings, &object) + 1; i < siblings.end(); ++i)
        if ((cls.empty() || (*i)->Is(cls)) && (name.empty() || (*i)->Name() == name)) return *i;
    return nullptr;
}

// The attribute is set first, also when no toolbar has that name; a toolbar that exists then moves
// below the frame.
void ApplyAttribute(Object_s& object, const da_attr& attribute) {
    SetAttribute(object, attribute.name, attribute.value);
    if (object.Is("frame") && std::string_view(attribute.name) == "TOOLBAR")
        if (Object_s* toolbar = SearchObject(Root(), "toolbar", ToText(attribute.value))) MoveObject(*toolbar, object);
}

// PCALLBACK of something described by names is the function of that name, and so on.
da_handler_t ReadFunction(const Object_s& object, std::string_view name, int number) {
    if (const da_value* value = object.Find(name, number)) {
        // A function stored directly is used as it is; a text counts as the name of a callback.
        if (const auto function = std::get_if<da_handler_t>(&value->content)) return *function;
        return da_findcallback(ToText(*value).c_str());
    }
    return name.starts_with('P') ? da_findcallback(object.Text(name.substr(1), number).c_str()) : nullptr;
}

// True means the attribute was there. A function is found only through a da_handler_t target and
// never converted to a text or number. A null out pointer writes nothing but still tells whether
// the attribute exists.
bool ReadAttribute(const Object_s& object, const da_read& read) {
    if (!IsName(read.name)) return false;
    if (const auto function = std::get_if<da_handler_t*>(&read.out.target)) {
        const da_handler_t found = ReadFunction(object, read.name, read.number);
        if (found && *function) **function = found;
        return found;
    }
    // A row from CurrentRow goes before the stored attribute. computed stands outside the branches
    // because value points to it until the end.
    const std::optional<int> row = CurrentRow(object, read.name);
    const da_value computed = row ? da_value(*row) : da_value();
    const da_value* value = row ? &computed : object.Find(read.name, read.number);
    if (!value || std::holds_alternative<da_handler_t>(value->content)) return false;
    if (const auto number = std::get_if<int*>(&read.out.target)) {
        if (*number) **number = ToNumber(*value);
    } else if (const auto string = std::get_if<std::string*>(&read.out.target)) {
        if (*string) **string = ToText(*value);
    } else if (const char** text = std::get<const char**>(read.out.target)) {
        // A stored text is handed out where it lies, so it lives as long as the attribute; a
        // converted one would die here and goes through KeepText.
        const auto stored = std::get_if<std::string>(&value->content);
        *text = stored ? stored->c_str() : KeepText(ToText(*value));
    }
    return true;
}

}  // namespace

int dao_findobject(int parent, const char* cls, const char* name, int position) {
    const std::string_view wantedClass = cls ? cls : "", wantedName = name ? name : "";
    const Object_s* found = nullptr;
    // Passing the last result as position walks the matching siblings; parent is not used then.
    if (position > 4) {
        const Object_s* before = FindObject(position);
        if (before && before->parent) found = NextSibling(*before, wantedClass, wantedName);
    } else if (Object_s* below = FindObject(parent ? parent : rootId)) {
        found = SearchObject(*below, wantedClass, wantedName);
    }
    return found ? found->id : 0;
}

int dao_createobject(int parent, const char* cls, const char* name, int position, std::initializer_list<da_attr> attributes) {
    Object_s* below = FindObject(parent);
    if (!below || !IsName(cls)) return 0;
    if (IsUnique(cls) && IsName(name) && SearchObject(Root(), cls, name)) return 0;
    Object_s& object = AddObject(*below, cls, name ? name : "", PositionObject(position));
    // Kept because the object may be gone after its attributes are set; the answer is 0 then.
    const int id = object.id;
    if (dao_setattributes(id, attributes) != FNK_ERROR_OK) RemoveObject(object);
    return FindObject(id) ? id : 0;
}

fnk_error dao_deleteobject(int id) {
    Object_s* object = FindObject(id);
    if (!object || id == rootId || object->Is("globals")) return FNK_ERROR_REFUSED;
    // Displayed things close first: their callbacks run, their worlds and windows go.
    const std::string name = object->Name();
    if (object->Is("frame")) {
        DeleteFrame(name);
    } else if (object->Is("workarea")) {
        daw_deleteworkarea(name.c_str());
    } else if (object->Is("dialog") && object->parent->Is("frame")) {
        DeleteFrame(object->parent->Name());
    } else if (object->Is("world")) {
        if (dxkworld_s* world = dxw_findworld(name.c_str())) dxw_deleteworld(world);
    }
    // Closing may already have removed the object, so it is found anew before it is used.
    if (Object_s* left = FindObject(id)) RemoveObject(*left);
    return FNK_ERROR_OK;
}

fnk_error dao_setattributes(int id, std::initializer_list<da_attr> attributes) {
    Object_s* object = FindObject(id);
    // The names are all tested before the first attribute is set, so a refused call changes
    // nothing.
    if (!object || !std::ranges::all_of(attributes, IsName, &da_attr::name)) return FNK_ERROR_REFUSED;
    for (const da_attr& attribute : attributes) ApplyAttribute(*object, attribute);
    return FNK_ERROR_OK;
}

fnk_error dao_addattribute(int id, const char* name, da_value value) {
    Object_s* object = FindObject(id);
    if (!object || !IsName(name)) return FNK_ERROR_REFUSED;
    AppendAttribute(*object, name, std::move(value));
    return FNK_ERROR_OK;
}

fnk_error dao_getattributes(int id, std::initializer_list<da_read> attributes) {
    const Object_s* object = FindObject(id);
    // The &= below has no short cut: later attributes are read even after one was missing.
    bool complete = object;
    if (object)
        for (const da_read& read : attributes) complete &= ReadAttribute(*object, read);
    return complete ? FNK_ERROR_OK : FNK_ERROR_REFUSED;
}

fnk_error dao_getobjectname(int id, std::string* name) {
    const Object_s* object = FindObject(id);
    if (!object || !name) return FNK_ERROR_REFUSED;
    *name = object->Name();
    return FNK_ERROR_OK;
}

fnk_error dao_getobjecttype(int id, std::string* cls) {
    const Object_s* object = FindObject(id);
    if (!object || !cls) return FNK_ERROR_REFUSED;
    *cls = *object->cls;
    return FNK_ERROR_OK;
}

int dao_getobjectparent(int id) {
    const Object_s* object = FindObject(id);
    // 0 stands for an unknown object as well as for the root.
    return object && object->parent ? object->parent->id : 0;
}

fnk_error dao_setobjectparent(int id, int parent, int position) {
    Object_s* object = FindObject(id);
    Object_s* below = FindObject(parent);
    // The root stays where it is, and an object cannot go below itself or its own descendants,
    // which would cut a ring off from the tree.
    if (!object || !below || !object->parent || below == object || IsBelow(*below, *object)) return FNK_ERROR_REFUSED;
    MoveObject(*object, *below, PositionObject(position));
    return FNK_ERROR_OK;
}
