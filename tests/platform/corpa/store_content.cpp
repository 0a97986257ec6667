/*
 * Turns a store into comparable text and fills records with test values. contentOf writes one line
 * for each object, so two stores, or one store at two moments, can be compared as strings.
 * fillFields passes a Filler_c to the record's Visit, and the overload that fits a field
 * overwrites it. Most overloads draw on one counter, so values depend on the order of the visit.
 */
#include "platform/corpa/store_content.h"

#include "corpa/store/body.h"

using namespace model::store;

std::string contentOf(const Store_c& store) {
    std::string text;
    for (const int id : store.Ids()) {
        const Object_s& object = *store.Find(id);
        text += std::to_string(id) + " type " + std::to_string(object.type) + " guid " + object.guid.Text() + " father " +
                std::to_string(object.father) + " flags " + std::to_string(object.flags) + " modification " +
                std::to_string(object.modification) + " times " + std::to_string(object.created) + " " + std::to_string(object.modified) +
                " owner " + object.owner.Text() + " ";
        WriteBody(*object.record, text);
        if (object.attributes)
            for (const auto& [name, value] : *object.attributes) {
                text += " " + name.Text() + "=";
                std::visit(
                    [&](const auto& held) {
                        // Strings get quotes and numbers do not, so the text "3" and the number 3
                        // stay apart.
                        if constexpr (std::is_same_v<std::remove_cvref_t<decltype(held)>, std::string>)
                            text += "'" + held + "'";
                        else
                            text += std::to_string(held);
                    },
                    value);
            }
        text += '\n';
    }
    return text;
}

namespace {

class Filler_c : public FieldVisitor_i {
protected:
    void Value(std::string_view, bool& value) override { value = !value; }
    void Value(std::string_view, int32_t& value) override { value = -++last; }
    void Value(std::string_view, uint32_t& value) override { value = 0x80000000u + static_cast<uint32_t>(++last); }
    void Value(std::string_view, int64_t& value) override { value = (int64_t(1) << 40) + ++last; }
    void Value(std::string_view, std::string& value) override { value = "\"Stütze\" \\ \n\x01 " + std::to_string(++last); }
    void Value(std::string_view, Value_t& value) override { value = double(++last); }  // a whole double stays a double
    void Numbers(std::string_view, double* values, size_t count) override {
        for (size_t i = 0; i < count; ++i) values[i] = 1.0 / ++last;
    }
    void NumberList(std::string_view, std::vector<double>& values) override { values = {0, -0.0, 1e300, 0.1}; }
    void Reference(std::string_view, int32_t& id) override { id = 100 + ++last; }
    void References(std::string_view, std::vector<int32_t>& ids) override { ids = {100 + ++last, 100 + ++last}; }
    // Writes the points as one run of doubles from the first x, so Vector_c must be exactly three
    // doubles: two points take six values.
    void Places(std::string_view, Vector_c* p, size_t count, bool) override { Numbers({}, &p->x, 3 * count); }
    void PlaceList(std::string_view, std::vector<Vector_c>& p) override { p = {{0, 0, 0}, {double(++last), 0.1, -1e-9}}; }
    void Frame(std::string_view, geoTransformation_t& system) override { Numbers({}, &system.toGlobal.r[0][0], 24); }
    // An empty list is made two long, as the fields of its elements would otherwise get no values.
    size_t BeginList(std::string_view, size_t size, size_t) override { return size ? size : 2; }

private:
    int last = 0;
};

}  // namespace

void fillFields(Record_s& record) {
    // The counter starts anew for each record: a first int32 field gets -1, a reference after it
    // 102.
    Filler_c filler;
    record.Visit(filler);
}
