/*
 * Reads or writes a single field of a record that is named by a path. The path is split into
 * steps, and Access_c is sent through the record's Visit, going down only where the next step
 * matches. Exactly one of `out` and `in` is set, and that decides between reading and writing.
 * Values are converted between text, integer and number on the way.
 */
#include "corpa/objects/field_access.h"

#include <charconv>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <type_traits>

namespace model::objects {

namespace {

struct Step_s {
    std::string name;
    int index = -1;
};

// For "contour[#].x" with number 3 the steps are {contour, 2} and {x, -1}, where -1 stands for no
// index.
std::vector<Step_s> stepsOf(const std::string& path, int number) {
    std::vector<Step_s> steps;
    for (size_t from = 0; from <= path.size();) {
        const size_t end = std::min(path.find('.', from), path.size());
        std::string name = path.substr(from, end - from);
        int index = -1;
        if (const size_t bracket = name.find('['); bracket != std::string::npos) {
            // The number for # counts from 1, a written index from 0. A # with number 0 would come
            // out as -1 and pass for a step without index, so negatives become a place that no
            // list reaches.
            index = name[bracket + 1] == '#' ? number - 1 : std::atoi(name.c_str() + bracket + 1);
            if (index < 0) index = 1 << 30;  // no such element
            name.resize(bracket);
        }
        steps.push_back({std::move(name), index});
        from = end + 1;
    }
    return steps;
}

std::string shortest(double value) {
    char text[40];
    const auto [end, error] = std::to_chars(text, text + sizeof text, value);
    return {text, end};
}

// Spaces around a text are accepted, anything else beside the number is not: " 12 " gives 12,
// while "12 mm" and an empty text fail. Infinity and NaN fail too.
bool toNumber(const PropertyValue_s& value, double& number) {
    if (value.kind != 2) {
        number = value.kind == 0 ? value.integer : value.number;
        return std::isfinite(number);
    }
    const char* from = value.text.c_str() + std::min(value.text.find_first_not_of(' '), value.text.size());
    char* end = nullptr;
    number = std::strtod(from, &end);
    while (*end == ' ') ++end;
    return end != from && !*end && std::isfinite(number);
}

std::string toText(const PropertyValue_s& value) {
    return value.kind == 2 ? value.text : value.kind == 0 ? std::to_string(value.integer) : shortest(value.number);
}

// `at` is the step looked for, `levels` the structs and lists now open. Both must match the
// visitor's position at every field.
class Access_c : public store::FieldVisitor_i {
public:
    Access_c(std::vector<Step_s> steps, PropertyValue_s* out, const PropertyValue_s* in) : steps(std::move(steps)), out(out), in(in) {}
    bool found = false, fits = true;

private:
    // `ours` tells whether the level lies on the path, `next` is the place of the list's coming
    // element.
    struct Level_s {
        bool list = false, ours = false;
        int next = 0;
    };

    // Is this the field that the next step names? Elements of lists have no name, but a place.
    bool Hit(std::string_view name, bool last) {
        // A plain value can only match the last step. Elements passed over here must still be
        // counted, or later ones in the list would get the wrong place.
        if (found || at >= steps.size() || (last && at + 1 != steps.size())) {
            Count();
            return false;
        }
        if (!levels.empty() && levels.back().list) {
            const int place = levels.back().next++;
            return levels.back().ours && place == steps[at].index;
        }
        return (levels.empty() || levels.back().ours) && name == steps[at].name;
    }
    void Count() {
        if (!levels.empty() && levels.back().list) ++levels.back().next;
    }
    bool InList() const { return !levels.empty() && levels.back().list; }

    bool BeginStruct(std::string_view name) override {
        // Outside a list an index on a struct matches nothing. A match moves on to the next step,
        // which EndStruct undoes, so EndStruct may follow only where this returned true.
        if (!Hit(name, false) || (!InList() && steps[at].index >= 0)) return false;
        levels.push_back({false, true, 0});
        ++at;
        return true;
    }
    void EndStruct() override {
        levels.pop_back();
        --at;
    }
    size_t BeginList(std::string_view name, size_t size, size_t) override {
        const bool ours = !found && at < steps.size() && (levels.empty() || levels.back().ours) && !InList() && name == steps[at].name;
        // A level is pushed even for lists off the path, since EndList pops in any case. `at`
        // stays, because the step's index is still to be compared with the elements.
        levels.push_back({true, ours, 0});
        return size;
    }
    void EndList() override { levels.pop_back(); }

    template <class T>
    void Whole(std::string_view name, T& v) {
        if (!Hit(name, true)) return;
        found = true;
        if (out) return SetInteger(*out, int(v));
        double number = 0;
        fits = toNumber(*in, number);
        if constexpr (std::is_same_v<T, bool>) {
            // Rounded first, so 0.4 writes false and 0.5 true.
            if (fits) v = std::round(number) != 0;
        } else {
            // An unsigned 4294967295 is read as -1, so -1 has to be accepted when it is written
            // back and becomes 4294967295 again.
            constexpr double lowest = std::numeric_limits<std::make_signed_t<T>>::lowest();  // as ReadField answers what is unsigned
            number = std::round(number);
            // The upper bound is exclusive because the largest int64_t has no exact double: it
            // rounds up to 2^63, which the cast couldn't take.
            fits = fits && number >= lowest && number < double(std::numeric_limits<T>::max()) + 1;
            if (fits) v = T(int64_t(number));
        }
    }
    void Value(std::string_view name, bool& v) override { Whole(name, v); }
    void Value(std::string_view name, int32_t& v) override { Whole(name, v); }
    void Value(std::string_view name, uint32_t& v) override { Whole(name, v); }
    void Value(std::string_view name, int64_t& v) override { Whole(name, v); }
    void Reference(std::string_view name, int32_t& v) override { Whole(name, v); }
    void Value(std::string_view name, std::string& v) override {
        if (!Hit(name, true)) return;
        found = true;
        if (out)
            SetText(*out, v);
        else
            v = toText(*in);
    }
    // Writing replaces the held type with that of the incoming kind; reading goes by the type now
    // held.
    void Value(std::string_view name, store::Value_t& v) override {
        if (!Hit(name, true)) return;
        found = true;
        if (in) {
            if (in->kind == 2)
                v = in->text;
            else if (in->kind == 0)
                v = int32_t(in->integer);
            else
                v = in->number;
        } else if (const auto* text = std::get_if<std::string>(&v)) {
            SetText(*out, *text);
        } else if (const auto* whole = std::get_if<int32_t>(&v)) {
            SetInteger(*out, *whole);
        } else {
            SetNumber(*out, std::get<double>(v));
        }
    }
    void ValuesByName(std::string_view name, store::SharedValues_t& values) override {
        if (in)
            ChangeEach(name, values);
        else
            ReadEach(name, values);
    }
    // A text that is no number leaves the field untouched and clears `fits`.
    void Number(double& v) {
        found = true;
        if (out)
            SetNumber(*out, v);
        else if (double number = 0; (fits = toNumber(*in, number)))
            v = number;
    }
    void Numbers(std::string_view name, double* v, size_t n) override {
        if (!Hit(name, true)) return;
        // In a list the index has already picked the element, so it isn't used a second time;
        // without an index the first number is meant.
        const int index = InList() || steps[at].index < 0 ? 0 : steps[at].index;
        if (size_t(index) < n) Number(v[index]);
    }
    // The list is read and written whole. As a single number it answers with its first element, or
    // 0 when empty.
    void NumberList(std::string_view name, std::vector<double>& v) override {
        if (!Hit(name, true)) return;
        found = true;
        if (in) {
            v = in->list;
        } else {
            out->list = v;
            SetNumber(*out, v.empty() ? 0 : v.front());
        }
    }
    void References(std::string_view name, std::vector<int32_t>& ids) override {
        // Ids are reached only one by one. Past the end, reading gives 0, while writing clears
        // `fits` and doesn't lengthen the list.
        if (!Hit(name, true) || steps[at].index < 0) return;
        found = true;
        const size_t index = size_t(steps[at].index);
        if (out) return SetInteger(*out, index < ids.size() ? ids[index] : 0);
        fits = index < ids.size();
        if (fits) ids[index] = in->integer;
    }
    void Places(std::string_view name, Vector_c* p, size_t n, bool) override {
        if (!Hit(name, true)) return;
        const int index = std::max(steps[at].index, 0);
        // Kind 4 asks for the whole point. Otherwise, with a single point, the index picks a
        // coordinate: 0 is x, 1 is y, 2 is z, and no index means x.
        const bool coordinate = (out ? out->kind : in->kind) != 4;
        if (coordinate && index < 3 && n == 1) return Number(index == 0 ? p->x : index == 1 ? p->y : p->z);
        if (size_t(index) >= n) return;
        found = true;
        (out ? out->point : p[index]) = out ? p[index] : in->point;
    }
    void Frame(std::string_view, geoTransformation_t&) override {}

    const std::vector<Step_s> steps;
    PropertyValue_s* const out;
    const PropertyValue_s* const in;
    std::vector<Level_s> levels;
    size_t at = 0;
};

}  // namespace

void SetInteger(PropertyValue_s& value, int v) {
    value.integer = v;
    value.number = v;
    value.text = std::to_string(v);
}

void SetNumber(PropertyValue_s& value, double v) {
    value.number = v;
    // Values beyond the range of int, and NaN, give 0 as integer, since converting them would have
    // no defined result.
    value.integer = std::abs(v) < 2147483647.0 ? int(std::lround(v)) : 0;
    value.text = shortest(v);
}

// More lenient than toNumber: "12 mm" gives 12 and a text without leading digits 0.
void SetText(PropertyValue_s& value, const std::string& v) {
    value.text = v;
    value.number = std::atof(v.c_str());
    value.integer = std::atoi(v.c_str());
}

// The caller sets value.kind beforehand, as it decides whether a point or one coordinate is read.
bool ReadField(const store::Record_s& record, const std::string& path, int number, PropertyValue_s& value) {
    Access_c access(stepsOf(path, number), &value, nullptr);
    const_cast<store::Record_s&>(record).Visit(access);  // a reading access changes nothing
    return access.found;
}

// `fits` is also true when no field was found, so check the return value first. Where a field was
// found but `fits` is false, it keeps its old value.
bool WriteField(store::Record_s& record, const std::string& path, int number, const PropertyValue_s& value, bool& fits) {
    Access_c access(stepsOf(path, number), nullptr, &value);
    record.Visit(access);
    fits = access.fits;
    return access.found;
}

}  // namespace model::objects
