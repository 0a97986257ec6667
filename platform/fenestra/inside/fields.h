#pragma once

#include <optional>
#include <string>
#include <variant>

#include "fenestra/inside/tree.h"

// The values of fields: what they store, what they show, and their places in the records that dialogs are bound to.

namespace fenestra {

enum class Type_e { Integer, Double, Text };
using FieldValue_t = std::variant<int32_t, double, std::string>;  // in the order of Type_e

struct Field_s : State_s {
    FieldValue_t value;
    int item = 0;       // the chosen option button of an option menu
    std::string shown;  // valid while isShown
    bool isShown = false;
    bool isChanged = false;    // by the user since it was last copied into the record
    int first = 0, last = -1;  // selected characters; none while last is below first
};

bool HoldsValue(const Object_s&);         // text, checkbutton, optionmenu, scale, textlabel
Type_e TypeOf(const Object_s& field);     // also of a column
int TextLimit(const Object_s& field);     // most bytes of a text, without the 0
int LongestTyped(const Object_s& field);  // the same, as far as its record has room for it
bool IsTooLong(const Object_s& field, std::string_view text);
int ValueSize(const Object_s& field);                   // bytes in memory
Field_s& ValueOf(Object_s& field);                      // made with its start value at the first call
bool StoreValue(Object_s& field, FieldValue_t value);   // false: no item has it
std::string ShownText(Object_s& field);                 // what a user reads
bool TypeText(Object_s& field, std::string_view text);  // as typed by a user; false: refused, nothing changed

// Memory in the form of a field's type. size: what the place holds, 0 = not told.
FieldValue_t ReadMemory(Type_e type, const void* place, int size);
void WriteMemory(const FieldValue_t& value, void* place, int size);

// Format callbacks; `described` is the field or column that names one.
std::string FormatValue(const Object_s& described, FieldValue_t& value);                    // the callback may correct the value
std::optional<FieldValue_t> ParseTyped(const Object_s& described, std::string_view typed);  // nullopt: refused

// Items of option menus and option columns
bool TakesAnyText(const Object_s& menu);  // EDITABLE, of TYPE char: a text field whose items are only suggestions
Object_s* FindItem(const Object_s& menu, const FieldValue_t& value);
Object_s* FindItemByText(const Object_s& menu, std::string_view text);  // label, label key, value or name
FieldValue_t ItemValue(const Object_s& menu, const Object_s& item);
void ItemsChanged(Object_s& menu);  // the chosen value stays when it is still there, else the first item is taken

struct Member_s {
    int offset, size;
};
// The place of a field or column in its record; nullopt when it has none, or when it does not fit (logged once).
std::optional<Member_s> FindMember(const Object_s& dialog, const Object_s& field, int recordSize);
void CopyToRecord(Object_s& dialog, bool onlyChanged);
void CopyFromRecord(Object_s& dialog);

template <class Visit>
void ForEachBelow(Object_s& object, const Visit& visit) {
    for (size_t i = 0; i < object.children.size(); ++i) {
        Object_s& child = *object.children[i];
        visit(child);
        ForEachBelow(child, visit);
    }
}

}  // namespace fenestra
