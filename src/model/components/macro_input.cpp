/*
 * Keeps the picked inputs and the named values in two static objects, which are emptied in place.
 * Each input ends up in macroInputRecordSet; points are stored in the model first, so that records
 * hold only ids, and macroInputToComponentPoints reads them back. Values are written through
 * setValue and read by index through entry. As all callers share both objects, clearing one also
 * empties it for whoever still holds a reference.
 */
#include "model/components/macro_input.h"

#include <algorithm>
#include <limits>

#include "corpa/model/model.h"
#include "corpa/records/crud.h"

namespace {

constexpr size_t maxRecords = 10, maxValues = 100;

// The search takes the whole name, and only adding cuts it to 19 characters. A name of 25
// characters set twice therefore leaves two entries, both under its first 19.
int setValue(macroParamList_t& list, const macroParam_t& wanted, bool mayAdd) {
    const auto found = std::ranges::find(list.entries, wanted.name, &macroParam_t::name);
    if (found != list.entries.end()) {
        *found = wanted;
        return 1;
    }
    if (!mayAdd) return 0;
    list.entries.push_back(wanted);
    list.entries.back().name.resize(std::min<size_t>(wanted.name.size(), 19));
    return 1;
}

// Type 0 is an integer, 1 a double and 2 a text. Integers can share the double field, since it
// holds each 32-bit value exactly.
macroParam_t number(const std::string& name, int type, double value) { return {.name = name, .type = type, .text = {}, .number = value}; }
macroParam_t text(const std::string& name, const std::string& value) { return {.name = name, .type = 2, .text = value.substr(0, 255)}; }

const macroParam_t* entry(const macroParamList_t* list, int i) {
    return list && i >= 0 && i < static_cast<int>(list->entries.size()) ? &list->entries[i] : nullptr;
}

}  // namespace

macroInput_t& macroInputBuffer() {
    static macroInput_t buffer;
    return buffer;
}

macroInput_t& macroInputClear() { return macroInputBuffer() = {}; }

int macroInputAddPoint(macroInput_t& input, const Vector_c& point) { return macroInputAddPointRecord(input, {&point, 1}, 1); }

int macroInputAddPoints(macroInput_t& input, std::span<const Vector_c> points) {
    // Exactly two points make kind 2; any other count makes kind 3, also a single point or none.
    return macroInputAddPointRecord(input, points, points.size() == 2 ? 2 : 3);
}

int macroInputAddPointRecord(macroInput_t& input, std::span<const Vector_c> points, int kind) {
    // macroInputRecordSet would refuse an eleventh input as well, but by then the points would
    // already be stored in the model with no record to hold their ids.
    if (input.records.size() >= maxRecords) return 0;
    std::vector<int> ids;
    // Points after the hundredth are dropped without a sign: 130 points give a record of 100, and
    // the answer is still 1.
    for (const Vector_c& point : points.first(std::min(points.size(), maxValues))) ids.push_back(model::Model_i::Get()->StorePoint(point));
    return macroInputRecordSet(input, ids, {}, kind);
}

int macroInputAddOneItem(macroInput_t& input, int first, int second) { return macroInputRecordSet(input, {&first, 1}, {&second, 1}, 4); }

int macroInputAddItems(macroInput_t& input, std::span<const int> first, std::span<const int> second) {
    return macroInputRecordSet(input, first, second, 4);
}

int macroInputRecordSet(macroInput_t& input, std::span<const int> first, std::span<const int> second, int kind) {
    if (input.records.size() >= maxRecords) return 0;
    macroInputRecord_t& record = input.records.emplace_back();
    record.kind = kind;
    const size_t count = std::min(first.size(), maxValues);
    record.first.assign(first.begin(), first.begin() + count);
    // The second list always gets the length of the first, so that one index serves both. Three
    // first ids with one second id give {id, 0, 0}; surplus second ids are dropped.
    record.second.assign(second.begin(), second.begin() + std::min(second.size(), count));
    record.second.resize(count);
    return 1;
}

int macroInputCount(const macroInput_t& input) { return static_cast<int>(input.records.size()); }

int macroInputGet(const macroInput_t& input, int i, macroInputRecord_t& record) {
    if (i < 1 || i > macroInputCount(input)) return 0;
    record = input.records[i - 1];
    return 1;
}

int macroInputToComponentPoints(const macroInput_t& input, db_component_fields_s& component) {
    constexpr int pointKinds[] = {1, 2, 3, 6, 12};
    // Only the first record counts. Items, which are kind 4, give 0 and leave the component's
    // points as they were.
    if (input.records.empty() || std::ranges::find(pointKinds, input.records[0].kind) == std::end(pointKinds)) return 0;
    const std::unique_ptr<productmodel::DbStructCrud_i> crud(productmodel::CrudObject_c::CreateDbStructCrud());
    const std::vector<int>& ids = input.records[0].first;
    component.points.resize(ids.size());
    // One unreadable point makes the answer 0, but the others are still filled in, each at the
    // index of its id.
    int result = 1;
    for (size_t k = 0; k < ids.size(); ++k) {
        db_point_s point;
        point.id = ids[k];
        if (crud->Read(point))
            component.points[k] = point.p;
        else
            result = 0;
    }
    return result;
}

// Pointers got from macroParamGetName and macroParamGetString lead into a list's entries, so don't
// use those of this list after calling this.
macroParamList_t& macroParamListFree() {
    static macroParamList_t list;
    return list = {};
}

int macroParamListSetInt(macroParamList_t& list, const std::string& name, int value) {
    return setValue(list, number(name, 0, value), true);
}

int macroParamListSetDouble(macroParamList_t& list, const std::string& name, double value) {
    return setValue(list, number(name, 1, value), true);
}

int macroParamListSetString(macroParamList_t& list, const std::string& name, const std::string& value) {
    return setValue(list, text(name, value), true);
}

int macroParamListReplaceInt(macroParamList_t& list, const std::string& name, int value) {
    return setValue(list, number(name, 0, value), false);
}

int macroParamListReplaceDouble(macroParamList_t& list, const std::string& name, double value) {
    return setValue(list, number(name, 1, value), false);
}

int macroParamListReplaceString(macroParamList_t& list, const std::string& name, const std::string& value) {
    return setValue(list, text(name, value), false);
}

const char* macroParamGetName(const macroParamList_t* list, int i) { return entry(list, i) ? entry(list, i)->name.c_str() : nullptr; }
const char* macroParamGetString(const macroParamList_t* list, int i) { return entry(list, i) ? entry(list, i)->text.c_str() : nullptr; }
int macroParamGetType(const macroParamList_t* list, int i) { return entry(list, i) ? entry(list, i)->type : -1; }
double macroParamGetDouble(const macroParamList_t* list, int i) { return entry(list, i) ? entry(list, i)->number : -2147483648.0; }

int macroParamGetInt(const macroParamList_t* list, int i) {
    const double value = macroParamGetDouble(list, i);
    // The cast cuts towards zero: 3.9 gives 3 and -3.9 gives -3. Values too large for it, NaN, and
    // the -2147483648.0 of a missing entry fail the test and give the lowest integer.
    return std::abs(value) < 2147483648.0 ? static_cast<int>(value) : std::numeric_limits<int>::min();
}
