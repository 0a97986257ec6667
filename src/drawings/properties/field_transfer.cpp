/*
 * Copies values between a dialog's set, a block of memory described by a named layout, and a
 * library record that shows its values one by one to a visitor. Transfer_c finds the set's field
 * for a visited name, converts between the two types and calls Meet, where the subclass decides
 * which side is written. The functions at the end each run one such visitor through the caller's
 * record function. Values are visited by reference even when only the set is filled, so a
 * conversion must give an untouched value back exactly.
 */
#include "drawings/properties/field_transfer.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <string>

#include "drawings/properties/record_layouts.h"
#include "fundora/misc.h"
#include "plana/drawings.h"

namespace {

drawings::Drawings_i& library() { return *drawings::Drawings_i::Get(); }

// The name has to be one from grDrawingRecordLayouts(): the search result is used as found.
const gr_resource_t& layoutNamed(std::string_view name) { return *std::ranges::find(grDrawingRecordLayouts(), name, &gr_resource_t::name); }

// Meets each value of the library's record with the field of that name.
class Transfer_c : public model::store::FieldVisitor_i {
public:
    Transfer_c(std::string_view layout, void* set) : layout(layoutNamed(layout)), set(static_cast<char*>(set)) {}

protected:
    virtual void Meet(const gr_resource_field_t&, int& inSet, int32_t& inRecord) = 0;
    virtual void Meet(const gr_resource_field_t&, double& inSet, double& inRecord) = 0;
    virtual void Meet(const gr_resource_field_t&, char* inSet, std::string& inRecord) = 0;

    const gr_resource_field_t* FindInSet(std::string_view name) const {
        const auto field = std::ranges::find(layout.fields, name, &gr_resource_field_t::name);
        return field == layout.fields.end() ? nullptr : &*field;
    }
    template <class T>
    T* At(const gr_resource_field_t& field) const {
        return reinterpret_cast<T*>(set + field.offset);
    }

private:
    // Inside an entered struct only its member "value" has a field, the one named after the
    // struct: the "value" of a struct "colour" meets the field "colour".
    const gr_resource_field_t* Find(std::string_view name) const {
        return owned.empty() ? FindInSet(name) : name == "value" ? FindInSet(owned) : nullptr;
    }
    void Value(std::string_view name, int32_t& value) override {
        const gr_resource_field_t* field = Find(name);
        if (!field) return;
        const Watch_s watch(*this, value);
        if (field->type == "int") {
            Meet(*field, *At<int>(*field), value);
        } else if (field->type == "double") {
            double real = value;
            Meet(*field, *At<double>(*field), real);
            value = int32_t(std::lround(real));
        } else if (field->type == "str") {
            const std::string before = library().GetStoredText(value);
            std::string text = before;
            Meet(*field, At<char>(*field), text);
            // The record holds the number of a stored text. StoreText is called only for a text
            // that differs, so filling a set leaves the store as it was.
            if (text != before) value = library().StoreText(value, text);
        }
    }
    void Value(std::string_view name, uint32_t& value) override { AsNumber(name, value); }
    void Value(std::string_view name, bool& value) override {
        // "follow" is switched off once the struct's own value has changed, and otherwise keeps
        // its state. This needs the record to visit "value" before "follow".
        if (!owned.empty() && name == "follow")
            value &= !isOwnChanged;
        else
            AsNumber(name, value);
    }
    void Value(std::string_view name, std::string& value) override {
        const Watch_s watch(*this, value);
        if (const gr_resource_field_t* field = Find(name); field && field->type == "str") Meet(*field, At<char>(*field), value);
    }
    void Numbers(std::string_view name, double* values, size_t count) override {
        // Arrays are passed over, as only a single number can match one field.
        const gr_resource_field_t* field = count == 1 ? Find(name) : nullptr;
        if (!field) return;
        const Watch_s watch(*this, *values);
        if (field->type == "double") {
            Meet(*field, *At<double>(*field), *values);
        } else if (field->type == "int") {
            int32_t whole = int32_t(std::lround(*values));
            const int32_t before = whole;
            Meet(*field, *At<int>(*field), whole);
            // Whole numbers are compared so that rounding doesn't cost the record its fraction:
            // 2.6 meets an int field as 3, and stays 2.6 unless Meet makes it something other than
            // 3.
            if (whole != before) *values = whole;
        }
    }
    // A value that follows the setting above until it has one of its own (drOwn) counts as the value itself.
    bool BeginStruct(std::string_view name) override {
        const gr_resource_field_t* field = owned.empty() ? Find(name) : nullptr;
        if (!field || (field->type != "int" && field->type != "double" && field->type != "str")) return false;
        owned = name;
        isOwnChanged = false;
        return true;
    }
    void EndStruct() override { owned = {}; }

    // Keeps the value as it was and compares at the end of the scope, so a change by Meet is noted
    // whichever branch made it. BeginStruct resets the flag for each struct it enters.
    template <class T>
    struct Watch_s {
        Watch_s(Transfer_c& transfer, const T& value) : transfer(transfer), value(value), before(value) {}
        ~Watch_s() { transfer.isOwnChanged |= value != before; }
        Transfer_c& transfer;
        const T& value;
        const T before;
    };

    // The round trip keeps an unsigned value whole: 4294967295 goes through as -1 and comes back
    // unchanged. For bool, a number other than 0 becomes true.
    template <class T>
    void AsNumber(std::string_view name, T& value) {
        int32_t number = int32_t(value);
        Value(name, number);
        value = T(number);
    }

    const gr_resource_t& layout;
    char* const set;
    std::string_view owned;
    bool isOwnChanged = false;
};

// Cuts the text to leave one byte for the closing zero: a size of 8 holds at most 7 bytes of text.
// The size has to be at least 1.
void setText(const gr_resource_field_t& field, char* to, std::string_view text) {
    to[tools::CutUtf8(text, size_t(field.size) - 1).copy(to, size_t(field.size) - 1)] = 0;
}

class FromLibrary_c final : public Transfer_c {
    using Transfer_c::Transfer_c;
    void Meet(const gr_resource_field_t&, int& inSet, int32_t& inRecord) override { inSet = inRecord; }
    void Meet(const gr_resource_field_t&, double& inSet, double& inRecord) override { inSet = inRecord; }
    void Meet(const gr_resource_field_t& field, char* inSet, std::string& inRecord) override { setText(field, inSet, inRecord); }
};

class ToLibrary_c : public Transfer_c {
    using Transfer_c::Transfer_c;
    void Meet(const gr_resource_field_t&, int& inSet, int32_t& inRecord) override { inRecord = inSet; }
    void Meet(const gr_resource_field_t&, double& inSet, double& inRecord) override { inRecord = inSet; }
    void Meet(const gr_resource_field_t&, char* inSet, std::string& inRecord) override { inRecord = inSet; }
};

class EnabledToLibrary_c final : public Transfer_c {
public:
    EnabledToLibrary_c(std::string_view layout, void* set, double tolerance, std::initializer_list<grSharedEnable_s> shared)
        : Transfer_c(layout, set), tolerance(tolerance), shared(shared) {}
    grChanges_t changes;

private:
    void Meet(const gr_resource_field_t& field, int& inSet, int32_t& inRecord) override { Take(field, inSet, inRecord, inSet != inRecord); }
    void Meet(const gr_resource_field_t& field, double& inSet, double& inRecord) override {
        // Put this way round, a difference that is not a number counts as a change. With a
        // tolerance of 0.01, 12.005 against 12 is left alone and 12.02 is written.
        Take(field, inSet, inRecord, !(std::abs(inSet - inRecord) <= tolerance));
    }
    void Meet(const gr_resource_field_t& field, char* inSet, std::string& inRecord) override {
        Take(field, inSet, inRecord, inSet != inRecord);
    }

    template <class From, class To>
    void Take(const gr_resource_field_t& field, const From& inSet, To& inRecord, bool isDifferent) {
        if (!isDifferent || !IsEnabled(field.name)) return;
        inRecord = inSet;
        changes.insert(field.name);
    }
    bool IsEnabled(std::string_view name) const {
        // Shared boxes go first, and a value in a group never falls back to its own "_en" field;
        // an empty enable name keeps it from being written. A box named in a group has to be in
        // the layout.
        for (const grSharedEnable_s& group : shared)
            if (std::ranges::count(group.values, name)) return !group.enable.empty() && *At<int>(*FindInSet(group.enable));
        const gr_resource_field_t* enable = FindInSet(std::string(name) + "_en");
        if (!enable) enable = FindInSet(std::string(name) + "_enable");
        return enable && *At<int>(*enable);
    }

    const double tolerance;
    const std::initializer_list<grSharedEnable_s> shared;
};

}  // namespace

void grTransferFromLibrary(std::string_view layout, void* set, const grVisited_t& record) {
    FromLibrary_c transfer(layout, set);
    record(transfer);
}

void grTransferToLibrary(std::string_view layout, const void* set, const grVisited_t& record) {
    ToLibrary_c transfer(layout, const_cast<void*>(set));
    record(transfer);
}

grChanges_t grTransferEnabled(std::string_view layout, const void* set, const grVisited_t& record, double tolerance,
                              std::initializer_list<grSharedEnable_s> shared) {
    EnabledToLibrary_c transfer(layout, const_cast<void*>(set), tolerance, shared);
    record(transfer);
    // The names in the result are views of the layout's names, so they depend neither on the set
    // nor on the transfer.
    return std::move(transfer.changes);
}
