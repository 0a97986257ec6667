#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "fenestra/objects.h"

// The object tree behind objects.h. Callbacks may delete anything: keep identifiers across them, never pointers.

namespace fenestra {

struct Object_s;

struct Name_s {  // of objects, kept once
    std::string text;
    std::vector<Object_s*> objects;
};

struct State_s {  // what a displayed thing holds besides its attributes
    virtual ~State_s() = default;
};

struct Attribute_s {
    std::string name;
    da_value value;
};

struct Object_s {
    int id;
    const std::string* cls;
    Name_s* name;
    Object_s* parent;
    std::vector<Object_s*> children;
    std::vector<Attribute_s> attributes;  // a list repeats its name
    Object_s* definition = nullptr;       // what a displayed object was made from
    std::vector<Object_s*> copies;        // the displayed objects made from this one
    std::unique_ptr<State_s> state;

    bool Is(std::string_view wanted) const { return *cls == wanted; }
    const std::string& Name() const { return name->text; }
    const da_value* Find(std::string_view attribute, int number = 0) const;
    std::string Text(std::string_view attribute, int number = 0) const;  // "" when missing
    int Number(std::string_view attribute, int standard = 0) const;
    bool Switch(std::string_view attribute, bool standard) const;  // "TRUE" and numbers other than 0
};

constexpr int rootId = 1;

Object_s& Root();
Object_s* FindObject(int id);  // null when it is gone

// The plain operations: they keep displayed copies in step and tell the observers, but close nothing and refuse nothing.
Object_s& AddObject(Object_s& parent, std::string_view cls, std::string_view name, Object_s* before = nullptr);
void RemoveObject(Object_s&);
void MoveObject(Object_s&, Object_s& parent, Object_s* before = nullptr);
void SetAttribute(Object_s&, std::string_view name, da_value value);
void SetSwitch(Object_s&, std::string_view name, bool on);
void AppendAttribute(Object_s&, std::string_view name, da_value value);
Object_s& CopyObject(const Object_s& definition, Object_s& parent,
                     Object_s* before = nullptr);  // with children; linked to what it was made from

// As dao_findobject. cls and name empty = any.
Object_s* SearchObject(Object_s& parent, std::string_view cls, std::string_view name);
Object_s* SearchRoot(std::string_view cls, std::string_view name);  // a direct child of the root: definitions, frames, actions …
std::vector<Object_s*> ObjectsNamed(std::string_view name);         // wherever they stand
bool IsBelow(const Object_s& object, const Object_s& parent);       // at any depth; not the parent itself
bool IsDisplayed(const Object_s&);                                  // stands in a frame

int ToNumber(const da_value&, int standard = 0);
std::string ToText(const da_value&);
const char* KeepText(std::string_view text);  // the same text, valid for the process: for the few that callers may keep

}  // namespace fenestra
