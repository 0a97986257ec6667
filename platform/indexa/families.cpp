/*
 * Turns the short texts of an included table into records of profile families and answers look-ups
 * by type or by property name. family() splits the texts with list() and reads the name templates.
 * Both tables are built at the first call and stay unchanged until the program ends, so pointers
 * into them may be kept. ValueOfNewProfile asks the table of properties whether a value is a
 * length that needs rounding.
 */
#include "indexa/families.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <sstream>

#include "fundora/conversion.h"
#include "indexa/profile_items.h"

namespace catalogs {

namespace {

// Blanks before an item are cut, those after it stay. An empty text gives no items, but an item of
// blanks alone makes substr throw.
std::vector<std::string> list(const std::string& text) {  // "a, b"
    std::vector<std::string> items;
    std::istringstream stream(text);
    for (std::string item; std::getline(stream, item, ',');) items.push_back(item.substr(item.find_first_not_of(' ')));
    return items;
}

Family_s family(int type, int subType, const char* label, const char* properties, const char* templates, const char* prefixes,
                const char* definitions, const char* shape) {
    Family_s f;
    f.type = type;
    f.subType = subType;
    f.label = label;
    for (const std::string& item : list(properties)) {
        std::istringstream words(item);
        FamilyProperty_s property;
        std::string value;
        words >> property.name >> property.symbol >> value;
        // from_chars expects a decimal point whatever the locale, and leaves the value at 0 when
        // there is no number.
        std::from_chars(value.data(), value.data() + value.size(), property.value);
        f.properties.push_back(property);
    }
    for (const std::string& text : list(templates)) f.templates.push_back(ReadNameTemplate(text));
    f.prefixes = list(prefixes);
    f.shape = Shape_c(definitions, shape);
    return f;
}

}  // namespace

NameTemplate_s ReadNameTemplate(const std::string& text) {
    NameTemplate_s result;
    result.text = text;
    // Each round takes one [symbol] and the separator after it: "[h]-[s]*[b]" gives h, s, b with
    // "-" and "*", one separator fewer than symbols. Text before the first symbol or after the
    // last gives an empty result.
    for (size_t at = 0; at < text.size();) {
        const size_t end = text.find(']', at);
        if (text[at] != '[' || end == std::string::npos || end == at + 1) return {};
        result.symbols.push_back(text.substr(at + 1, end - at - 1));
        at = end + 1;
        const size_t next = text.find('[', at);
        if (next == std::string::npos) {
            if (at != text.size()) return {};
            break;
        }
        // Without a separator the values of two neighbours couldn't be told apart in a name.
        if (next == at) return {};
        result.separators.push_back(text.substr(at, next - at));
        at = next;
    }
    return result;
}

const FamilyProperty_s* Family_s::Find(std::string_view property) const {
    const auto found = std::ranges::find(properties, property, &FamilyProperty_s::name);
    return found == properties.end() ? nullptr : &*found;
}

const std::vector<Family_s>& Families() {
    static const std::vector<Family_s> families{
#define FAMILY(...) family(__VA_ARGS__),
#include "indexa/families.inc"
#undef FAMILY
    };
    return families;
}

const Family_s* FindFamily(int type, int subType) {
    const auto found = std::ranges::find_if(Families(), [&](const Family_s& f) { return f.type == type && f.subType == subType; });
    return found == Families().end() ? nullptr : &*found;
}

const PropertyInfo_s* FindPropertyInfo(std::string_view name) {
    static const std::vector<PropertyInfo_s> infos = [] {
        std::vector<PropertyInfo_s> all{
#define PROPERTY(name, label, kind, category) {name, label, kind, category, 0},
#include "indexa/properties.inc"
#undef PROPERTY
        };
        for (size_t i = 0; i < all.size(); ++i) all[i].order = int(i) + 1;
        return all;
    }();
    const auto found = std::ranges::find_if(infos, [&](const PropertyInfo_s& info) { return name == info.name; });
    return found == infos.end() ? nullptr : &*found;
}

double ValueOfNewProfile(const FamilyProperty_s& property) {
    constexpr int length = 10;
    constexpr double inch = 25.4;
    const PropertyInfo_s* const info = FindPropertyInfo(property.name);
    if (conversion::get_input_units() == 1 || !info || info->kind != length) return property.value;
    // The step grows with the size: whole inches from 101.6 mm, eighths from 12.7 mm, sixteenths
    // below. So 300 becomes 12 * 25.4 = 304.8, and 10 becomes 6 * 1.5875 = 9.525.
    const double step = property.value >= 4 * inch ? inch : property.value >= inch / 2 ? inch / 8 : inch / 16;
    return std::round(property.value / step) * step;
}

}  // namespace catalogs
