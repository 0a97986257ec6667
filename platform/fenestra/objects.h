#pragma once

#include "fenestra/binding.h"

// Everything the kit knows is an object in one tree: {id, class, name, parent, attributes, children}. 0 = none, 1 = the root.
// A change to a definition also reaches the dialogs displayed from it; a change to a displayed dialog stays with it.

// A value of an attribute. Numbers and texts convert into each other; switches are "TRUE" and "FALSE".
class da_value {
public:
    da_value(std::nullptr_t = nullptr) {}  // takes the attribute away
    da_value(int number) : content(number) {}
    da_value(const char* text) {
        if (text) content = std::string(text);
    }
    da_value(std::string text) : content(std::move(text)) {}
    da_value(da_handler_t function) {
        if (function) content = function;
    }

    std::variant<std::monostate, int, std::string, da_handler_t> content;
};

// Where the value of an attribute goes. A const char* stays valid until the attribute changes.
class da_out {
public:
    da_out(int* number) : target(number) {}
    da_out(const char** text) : target(text) {}
    da_out(std::string* text) : target(text) {}
    da_out(da_handler_t* function) : target(function) {}

    std::variant<int*, const char**, std::string*, da_handler_t*> target;
};

struct da_attr {
    const char* name;
    da_value value;
};
struct da_read {
    const char* name;
    da_out out;
    int number = 0;  // the n-th value of a list, from 0
};

// With a name: the first match below the parent at any depth, nearest first; below the root, what is displayed comes before definitions.
// Without a name: the first direct child of the class, else the first at any depth. Class and name may each be null.
// position 0 to 4: first match; an object found before: the next sibling after it that fits.
int dao_findobject(int parent, const char* cls, const char* name, int position);

// 0 for an unknown parent, or an action, world, workarea, toolbar or frame whose name exists. position 0 to 4: at the end; an object:
// before it.
int dao_createobject(int parent, const char* cls, const char* name, int position, std::initializer_list<da_attr> attributes);
fnk_error dao_deleteobject(int object);                                              // with its children; displayed things close first
fnk_error dao_setattributes(int object, std::initializer_list<da_attr> attributes);  // all or nothing
fnk_error dao_addattribute(int object, const char* name, da_value value);            // appends to a list
fnk_error dao_getattributes(int object,
                            std::initializer_list<da_read> attributes);  // 0 when every attribute was there; others stay untouched
fnk_error dao_getobjectname(int object, std::string* name);
fnk_error dao_getobjecttype(int object, std::string* cls);
int dao_getobjectparent(int object);
fnk_error dao_setobjectparent(int object, int parent, int position);
