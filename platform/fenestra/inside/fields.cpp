/*
 * Holds the values of fields and moves them between three forms: the typed value in Field_s, the
 * text that a user reads or types, and the bytes of the records that a dialog is bound to. Typed
 * text passes ParseTyped and then StoreValue; shown text comes from FormatValue and is cached
 * until the value changes. CopyToRecord and CopyFromRecord reach memory through BoundMemory, which
 * takes offset and size from FindMember. Format callbacks may remove the very field they run for,
 * so ShownText, TypeText and ParseTyped look it up again by id.
 */
#include "fenestra/inside/fields.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <span>
#include <unordered_map>
#include <unordered_set>

#include "fenestra/inside/callbacks.h"
#include "fenestra/inside/current.h"
#include "fenestra/inside/frame_state.h"
#include "fenestra/inside/notices.h"
#include "fenestra/services.h"
#include "fundora/log.h"
#include "fundora/misc.h"

namespace fenestra {
namespace {

constexpr int singleLine = 255, severalLines = 51199;

std::string PlainText(const FieldValue_t& value) {
    if (const auto number = std::get_if<int32_t>(&value)) return std::to_string(*number);
    if (const auto text = std::get_if<std::string>(&value)) return *text;
    char buffer[64];
    const double number = std::get<double>(value);
    // Adding 0.0 turns a negative zero into a plain one, so that "-0" is not shown.
    const auto [end, error] = std::to_chars(buffer, buffer + sizeof buffer, number + 0.0);  // the shortest that reads back the same
    return error == std::errc() ? std::string(buffer, end) : std::string();
}

std::optional<FieldValue_t> PlainValue(Type_e type, std::string_view typed) {
    if (type == Type_e::Text) return std::string(typed);
    std::string text(typed);
    // Spaces go wherever they stand, and a comma counts as a decimal point: "+1 234,5" becomes
    // "1234.5". As an Integer that text is refused, because reading stops at the point and not at
    // the end.
    std::erase(text, ' ');
    if (text.starts_with('+')) text.erase(0, 1);
    std::ranges::replace(text, ',', '.');
    const char* const end = text.c_str() + text.size();
    const auto read = [&](auto number) -> std::optional<FieldValue_t> {
        // An empty number field counts as 0. StartValue relies on this when DEFAULT cannot be
        // converted.
        if (text.empty()) return number;
        const auto [stop, error] = std::from_chars(text.c_str(), end, number);
        if (stop != end || error != std::errc()) return {};  // also one that is too large
        return number;
    };
    if (type != Type_e::Double) return read(int32_t{0});
    const auto number = read(0.0);
    return number && std::isfinite(std::get<double>(*number)) ? number : std::nullopt;
}

// Runs a format callback with its dialog as the current one. value is a text, or a pointer to a number.
intptr_t CallFormat(const Object_s& described, int type, intptr_t value) {
    // type is 1 to turn a value into text, 3 to check or replace typed text, and 2 to turn text
    // into a value. The meaning of the answer depends on it, as FormatValue and ParseTyped show.
    const da_handler_t handler = FindHandler(described, "FORMATCALLBACK");
    const Object_s* frame = FrameOf(described);
    const Object_s* dialog = DialogOf(described);
    std::string parameter = described.Text("FORMATCALLBACKPARAMETER");
    // Without a parameter of its own, a column passes its parent's name and a field the STRUCT of
    // its dialog.
    if (parameter.empty()) parameter = described.Is("column") ? described.parent->Name() : dialog ? dialog->Text("STRUCT") : "";
    const std::string dialogName = frame ? frame->Name() : "", field = described.Name();
    const DialogScope scope(dialog ? frame : nullptr);
    return da_call(handler, DA_FORMAT, {Place(dialogName), Place(field), type, value, Place(parameter)});
}

bool HasFormat(const Object_s& described) {
    return (described.Find("FORMATCALLBACK") || described.Find("PFORMATCALLBACK")) && FindHandler(described, "FORMATCALLBACK");
}

void StartValue(Object_s& field, Field_s& state) {
    if (field.Is("optionmenu")) {
        const std::string standard = field.Text("DEFAULT");
        const Object_s* item = standard.empty() ? nullptr : FindItemByText(field, standard);
        // Without a usable DEFAULT the first option button is chosen; a menu that has none starts
        // with an empty text or 0.
        if (!item) item = SearchObject(field, "optionbutton", {});
        state.item = item ? item->id : 0;
        state.value = item ? ItemValue(field, *item) : TypeOf(field) == Type_e::Text ? FieldValue_t(std::string()) : FieldValue_t(0);
        return;
    }
    const std::string standard = field.Text(field.Is("textlabel") ? "LABEL" : "DEFAULT");
    const Type_e type = TypeOf(field);
    // In a field that isn't text, TRUE and FALSE mean 1 and 0; a text field keeps the word itself.
    if (type != Type_e::Text && (standard == "TRUE" || standard == "FALSE"))
        state.value = standard == "TRUE" ? 1 : 0;
    else
        state.value = PlainValue(type, standard).value_or(PlainValue(type, "").value());
}

void Changed(Object_s& field, Field_s& state) {
    state.isShown = false;
    NotifyValue(field.id);
}

bool IsMultiline(const Object_s& field) { return field.Switch("MULTILINE", false); }

const da_field_t* FindMemberRow(std::string_view definition, const Object_s& field) {
    // Each definition is indexed at its first use and kept, also when it has no list. The inner
    // map holds only views of the row names, so the rows must stay where they are. Of two rows
    // with one name the first counts, since emplace does not overwrite.
    static std::unordered_map<std::string, std::unordered_map<std::string_view, const da_field_t*>> lists;
    auto [list, isNew] = lists.try_emplace(std::string(definition));
    if (isNew)
        for (const da_field_t* row = FindDialogFields(definition); row && row->name; ++row) list->second.emplace(row->name, row);
    // A row with the field's own name wins over one that MEMBER names.
    for (const std::string& name : {field.Name(), field.Text("MEMBER")})
        if (const auto found = list->second.find(name); found != list->second.end()) return found->second;
    return nullptr;
}

// The place in memory that a field of a displayed dialog is bound to.
std::optional<std::span<char>> BoundMemory(const Object_s& dialog, const Object_s& field) {
    if (!HoldsValue(field)) return {};
    int record = 0;  // RECORD counts from 1
    // The nearest RECORD other than 0 on the way up counts; the dialog's own is not asked. RECORD
    // 2 gives index 1, and without any the index is 0, the first record.
    for (const Object_s* above = &field; above != &dialog && !record; above = above->parent) record = above->Number("RECORD");
    record = std::max(record - 1, 0);
    const auto& records = FrameState(dialog.parent)->records;
    if (record >= static_cast<int>(records.size()) || !records[record]) return {};
    const auto member = FindMember(dialog, field, FindRecordSize(dialog.Text("STRUCT", record)));
    if (!member) return {};
    return std::span(records[record] + member->offset, member->size);
}

}  // namespace

// --- Types and memory --------------------------------------------------------------------------------------------------------------------

bool HoldsValue(const Object_s& object) {
    return object.Is("text") || object.Is("checkbutton") || object.Is("optionmenu") || object.Is("scale") || object.Is("textlabel");
}

Type_e TypeOf(const Object_s& field) {
    const std::string type = field.Text("TYPE");
    if (type == "int") return Type_e::Integer;
    if (type == "double") return Type_e::Double;
    if (type == "char") return Type_e::Text;
    if (field.Is("checkbutton") || field.Is("scale") || field.Is("checkoption")) return Type_e::Integer;
    if (!field.Is("optionmenu")) return Type_e::Text;
    // A menu without a TYPE follows its first child alone: a VALUESTRING there makes the whole
    // menu text, anything else makes it a number.
    return !field.children.empty() && field.children.front()->Find("VALUESTRING") ? Type_e::Text : Type_e::Integer;
}

int TextLimit(const Object_s& field) {
    const int length = field.Number("LENGTH");
    return length > 0 ? length : IsMultiline(field) ? severalLines : singleLine;
}

int LongestTyped(const Object_s& field) {
    const Object_s* dialog = DialogOf(field);
    const auto memory = dialog ? BoundMemory(*dialog, field) : std::nullopt;
    // The member must also hold the closing 0: with LENGTH 40 and a member of 21 bytes, 20 bytes
    // can be typed.
    return memory ? std::min(TextLimit(field), static_cast<int>(memory->size()) - 1) : TextLimit(field);
}

bool IsTooLong(const Object_s& field, std::string_view text) {
    return TypeOf(field) == Type_e::Text && text.size() > static_cast<size_t>(LongestTyped(field));
}

int ValueSize(const Object_s& field) {
    switch (TypeOf(field)) {
        case Type_e::Integer: return sizeof(int32_t);
        case Type_e::Double: return sizeof(double);
        case Type_e::Text: break;
    }
    return TextLimit(field) + 1;
}

FieldValue_t ReadMemory(Type_e type, const void* place, int size) {
    if (type == Type_e::Text) {
        const auto text = static_cast<const char*>(place);
        // Without a size the text must end with a 0. With one, reading stops at the end of the
        // place even if no 0 is there.
        return std::string(text, size > 0 ? strnlen(text, size) : strlen(text));
    }
    if (type == Type_e::Double) {
        double number;
        std::memcpy(&number, place, sizeof number);
        return number;
    }
    int32_t number;
    std::memcpy(&number, place, sizeof number);
    return number;
}

void WriteMemory(const FieldValue_t& value, void* place, int size) {
    if (const auto text = std::get_if<std::string>(&value)) {
        // One byte is kept for the 0, so size must be at least 1. Numbers below ignore size and
        // write all their bytes, which is why FindMember refuses a member too small for them.
        const std::string fitting = tools::CutUtf8(*text, size - 1);
        std::memcpy(place, fitting.data(), fitting.size());
        static_cast<char*>(place)[fitting.size()] = 0;
    } else if (const auto number = std::get_if<int32_t>(&value)) {
        std::memcpy(place, number, sizeof *number);
    } else {
        std::memcpy(place, &std::get<double>(value), sizeof(double));
    }
}

// --- Values --------------------------------------------------------------------------------------

Field_s& ValueOf(Object_s& field) {
    if (!field.state) {
        auto state = std::make_unique<Field_s>();
        StartValue(field, *state);
        field.state = std::move(state);
    }
    return static_cast<Field_s&>(*field.state);
}

bool StoreValue(Object_s& field, FieldValue_t value) {
    Field_s& state = ValueOf(field);
    if (field.Is("optionmenu")) {
        const Object_s* item = FindItem(field, value);
        // A value that no item has is refused and the old one stays, unless the menu takes any
        // text; then item is 0 and the value stands alone.
        if (!item && !TakesAnyText(field)) return false;
        state.item = item ? item->id : 0;
    }
    if (field.Is("textlabel")) SetAttribute(field, "LABEL", std::get<std::string>(value));
    if (auto text = std::get_if<std::string>(&value)) *text = tools::CutUtf8(*text, TextLimit(field));
    // With a format callback even an equal value goes on to Changed, since the callback may now
    // give another text for it.
    if (state.value == value && !HasFormat(field)) return true;
    state.value = std::move(value);
    Changed(field, state);
    return true;
}

std::string ShownText(Object_s& field) {
    Field_s& state = ValueOf(field);
    if (field.Is("optionmenu")) {
        const Object_s* item = FindObject(state.item);
        return item ? ShownLabel(item->Text("LABEL")) : TakesAnyText(field) ? PlainText(state.value) : "";
    }
    if (field.Is("textlabel")) return ShownLabel(field.Text("LABEL"));
    if (state.isShown) return state.shown;
    // The callback gets a copy, because the field and its state may be gone before it returns.
    FieldValue_t value = state.value;
    const int id = field.id;
    std::string shown = FormatValue(field, value);
    // Only a field that still has the same state takes the corrected value and the cached text.
    // This bypasses Changed, so merely showing a value sends no notice.
    if (const Object_s* left = FindObject(id); !left || left->state.get() != &state) return shown;
    state.value = std::move(value);
    state.shown = shown;
    state.isShown = true;
    return shown;
}

bool TypeText(Object_s& field, std::string_view text) {
    const int id = field.id;
    std::optional<FieldValue_t> value = ParseTyped(field, text);
    if (!value || !FindObject(id)) return false;
    // StoreValue would cut the text at TextLimit without a word, and does not look at the room in
    // the record; typed text is refused instead.
    if (const auto* typed = std::get_if<std::string>(&*value); typed && IsTooLong(field, *typed))
        return false;  // a sheet would lose its end
    return StoreValue(field, std::move(*value));
}

std::string FormatValue(const Object_s& described, FieldValue_t& value) {
    if (!HasFormat(described)) return PlainText(value);
    // The callback gets the address of what value holds, so it can correct a number in place. When
    // it answers 0, the plain text of the value as it then stands is used.
    intptr_t answer;
    if (const auto text = std::get_if<std::string>(&value))
        answer = CallFormat(described, 1, Place(*text));
    else if (const auto number = std::get_if<int32_t>(&value))
        answer = CallFormat(described, 1, Place(number));
    else
        answer = CallFormat(described, 1, Place(&std::get<double>(value)));
    return answer ? std::string(reinterpret_cast<const char*>(answer)) : PlainText(value);
}

std::optional<FieldValue_t> ParseTyped(const Object_s& described, std::string_view typed) {
    const Type_e type = TypeOf(described);
    if (!HasFormat(described)) return PlainValue(type, typed);
    const int id = described.id;
    std::string text(typed);
    // The first call may refuse the text with 0 or answer with another one to go on with; the
    // second converts what was accepted.
    const auto accepted = reinterpret_cast<const char*>(CallFormat(described, 3, Place(text)));
    if (!accepted || !FindObject(id)) return {};
    // Copied before the second call, as the answer may point into text itself or into a buffer
    // that the callback uses again.
    text = std::string(accepted);
    const intptr_t parsed = CallFormat(described, 2, Place(text));
    if (parsed) return ReadMemory(type, reinterpret_cast<const void*>(parsed), 0);
    // From here on the conversion has answered 0. An accepted "12" in an Integer field is then
    // still read as 12, while a Double is refused.
    if (type == Type_e::Text && typed.empty() && text.empty()) return PlainValue(type, text);  // emptied: nothing to convert
    // Callbacks for whole numbers often only check them.
    return type == Type_e::Integer && !text.empty() ? PlainValue(type, text) : std::nullopt;
}

// --- Items ---------------------------------------------------------------------------------------

FieldValue_t ItemValue(const Object_s& menu, const Object_s& item) {
    const da_value* number = item.Find("VALUEINT");
    const da_value* text = item.Find("VALUESTRING");
    // A text menu prefers VALUESTRING, then VALUEINT as text, then LABEL; a number menu prefers
    // VALUEINT.
    if (TypeOf(menu) == Type_e::Text) return text ? ToText(*text) : number ? ToText(*number) : item.Text("LABEL");
    if (number || text) return ToNumber(number ? *number : *text);
    // An item without a value counts by its place among all children, from 0: the third child has
    // 2. Inserting a child before it changes its value.
    return static_cast<int32_t>(std::ranges::find(menu.children, &item) - menu.children.begin());
}

bool TakesAnyText(const Object_s& menu) { return menu.Is("optionmenu") && menu.Switch("EDITABLE", false) && TypeOf(menu) == Type_e::Text; }

Object_s* FindItem(const Object_s& menu, const FieldValue_t& value) {
    for (Object_s* item : menu.children)
        if (item->Is("optionbutton") && ItemValue(menu, *item) == value) return item;
    return nullptr;
}

Object_s* FindItemByText(const Object_s& menu, std::string_view text) {
    // All labels are tried before any name or value, so a later item with a matching label wins
    // over an earlier one with a matching value.
    for (Object_s* item : menu.children)
        if (item->Is("optionbutton") && (item->Text("LABEL") == text || ShownLabel(item->Text("LABEL")) == text)) return item;
    for (Object_s* item : menu.children)
        if (item->Is("optionbutton") && (item->Name() == text || PlainText(ItemValue(menu, *item)) == text)) return item;
    return nullptr;
}

void ItemsChanged(Object_s& menu) {
    Field_s& state = ValueOf(menu);
    const Object_s* item = FindItem(menu, state.value);
    // A menu that takes any text keeps a value that is no longer offered. One without option
    // buttons keeps it too, with item 0.
    if (!item && !TakesAnyText(menu)) item = SearchObject(menu, "optionbutton", {});
    state.item = item ? item->id : 0;
    if (item) state.value = ItemValue(menu, *item);
    Changed(menu, state);
}

// --- Records -------------------------------------------------------------------------------------

std::optional<Member_s> FindMember(const Object_s& dialog, const Object_s& field, int recordSize) {
    const da_field_t* row = FindMemberRow(dialog.Name(), field);
    if (!row) return {};
    const bool isText = TypeOf(field) == Type_e::Text;
    const int needed = ValueSize(field);
    // A row size of 0 leaves the size to the field. A text with LENGTH 40 needs 41 bytes but makes
    // do with a row of 20, which gives size 20; a number with a row smaller than itself is refused
    // below.
    const int size = !row->size ? needed : isText ? std::min(row->size, needed) : row->size;  // a shorter member cuts the text
    // A recordSize of 0 means unknown, and the end is then not compared. Otherwise offset 60 with
    // size 8 fits a record of 68 bytes but not one of 64.
    if (size > 0 && (isText || size >= needed) && row->offset >= 0 && (!recordSize || row->offset + size <= recordSize))
        return Member_s{row->offset, size};
    static std::unordered_set<std::string> reported;
    if (reported.insert(dialog.Name() + '/' + field.Name()).second)
        logPrintf(2, "Error: field %s of dialog %s does not fit into its record and stays unbound\n", field.Name().c_str(),
                  dialog.Name().c_str());
    return {};
}

void CopyToRecord(Object_s& dialog, bool onlyChanged) {
    ForEachBelow(dialog, [&](Object_s& field) {
        // Text labels are read from records but not written back. A field without state cannot
        // have been changed, and testing state first keeps ValueOf from making one just to look.
        if (!HoldsValue(field) || field.Is("textlabel") || (onlyChanged && !(field.state && ValueOf(field).isChanged))) return;
        if (!IsManaged(field, dialog)) return;  // the one that takes its place may have the same member
        ValueOf(field).isChanged = false;
        if (const auto memory = BoundMemory(dialog, field)) WriteMemory(ValueOf(field).value, memory->data(), memory->size());
    });
}

// A value that the menu doesn't offer looks as in a dialog that has just opened, and not as that of the record before.
void ShowFirstItem(Object_s& menu) {
    // The start value is worked out in a state of its own, so a menu without option buttons keeps
    // what it has.
    Field_s start;
    StartValue(menu, start);
    if (start.item) StoreValue(menu, std::move(start.value));
}

void CopyFromRecord(Object_s& dialog) {
    // Unlike CopyToRecord this does not ask IsManaged, so fields that are left out are filled as
    // well.
    ForEachBelow(dialog, [&](Object_s& field) {
        if (const auto memory = BoundMemory(dialog, field)) {
            if (!StoreValue(field, ReadMemory(TypeOf(field), memory->data(), memory->size()))) ShowFirstItem(field);
            // The field counts as unchanged even after ShowFirstItem, so copying only changed
            // fields leaves the record's own value in place.
            ValueOf(field).isChanged = false;
        }
    });
}

}  // namespace fenestra
