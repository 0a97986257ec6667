/*
 * Fills, reads and lists the values of a profile item's cross sections, which callers number from
 * 1 while the vector behind them starts at 0. The setters refuse a number outside that range, so
 * SetType has to come first on an empty item, as it creates the first section. The typed setters
 * all end in SetProperty, which stores the value under its name in the section. Reading goes the
 * other way through GetProperty, which falls back to the family's value when the section has none
 * of its own, and the kind and parameter queries build on it.
 */
#include "indexa/profile_items.h"

#include <algorithm>
#include <cmath>

#include "indexa/multi_section.h"
#include "indexa/state.h"

using catalogs::Value_t;

// Compares point by point in stored order, so the same outline begun at another corner is
// different. Coordinates of 10.000 and 10.004 match, 10.000 and 10.006 don't. Chamfer sizes must
// be exactly equal, and the profile name inside each point is ignored.
bool pdbUserCrossSection_c::operator==(const pdbUserCrossSection_c& other) const {
    const auto near = [](double a, double b) { return std::fabs(a - b) <= 0.005; };
    return std::ranges::equal(points, other.points, [&](const CrossSectionPoint& a, const CrossSectionPoint& b) {
        return near(a.x, b.x) && near(a.y, b.y) && a.number == b.number && a.chamfer == b.chamfer && a.chamferX == b.chamferX &&
               a.chamferY == b.chamferY;
    });
}

const Value_t* pdbCrossSection_c::Find(const std::string& property) const {
    for (const auto& [name, value] : values)
        if (name == property) return &value;
    return nullptr;
}

// The pair is checked before anything is written, so a refused call leaves the item as it was.
// Which check applies depends on the type: a stored user cross section, the item's own form, or a
// family. Values and coordinates already in the sections stay.
bool pdbProfileItem_c::SetType(int type, int subType) {
    const bool known = type == pdbUserCrossSection ? catalogs::TheState().content.crossSections.contains(subType)
                       : type == pdbDefinedProfile ? IsParametricForm()
                                                   : catalogs::FindFamily(type, subType) != nullptr;
    if (!known) return false;
    if (sections.empty()) sections.emplace_back();
    for (pdbCrossSection_c& section : sections) {
        section.type = type;
        section.subType = subType;
    }
    return true;
}

// On false both outputs keep what the caller had in them.
bool pdbProfileItem_c::GetType(int crossSection, int& type, int& subType) const {
    if (crossSection < 1 || crossSection > GetCrossSectionCount()) return false;
    type = sections[size_t(crossSection) - 1].type;
    subType = sections[size_t(crossSection) - 1].subType;
    return true;
}

bool pdbProfileItem_c::SetCoordinate(double place, int crossSection) {
    // Written as a negated range so that NaN, which fails every comparison, is refused too.
    if (crossSection < 1 || crossSection > GetCrossSectionCount() || !(place >= 0 && place <= 1)) return false;
    sections[size_t(crossSection) - 1].coordinate = place;
    return true;
}

// The 0 for a number out of range looks the same as a section at the start.
double pdbProfileItem_c::GetCoordinate(int crossSection) const {
    return crossSection < 1 || crossSection > GetCrossSectionCount() ? 0 : sections[size_t(crossSection) - 1].coordinate;
}

bool pdbProfileItem_c::SetProperty(const std::string& property, int crossSection, const Value_t& value) {
    if (property.empty() || crossSection < 1 || crossSection > GetCrossSectionCount()) return false;
    auto& values = sections[size_t(crossSection) - 1].values;
    // One entry per name: a second value replaces the first in its place, even with another type,
    // and the order of first setting remains.
    const auto found = std::ranges::find(values, property, &std::pair<std::string, Value_t>::first);
    if (found == values.end())
        values.emplace_back(property, value);
    else
        found->second = value;
    return true;
}

namespace {

bool isPossible(const std::string& property, double value) {  // nothing is -200 mm high
    constexpr std::string_view sizes[] = {"HEIGHT", "WIDTH", "DIAMETER", "THICKNESS", "RADIUS"};
    // Looks for the word anywhere in the name, so a longer name containing HEIGHT is also held to
    // zero or more. Other names may be negative, but infinity and NaN are refused for all.
    const auto isNamed = [&property](std::string_view size) { return property.find(size) != property.npos; };
    return std::isfinite(value) && (value >= 0 || std::ranges::none_of(sizes, isNamed));
}

}  // namespace

bool pdbProfileItem_c::SetText(const std::string& property, int crossSection, const std::string& value) {
    return SetProperty(property, crossSection, value);
}

bool pdbProfileItem_c::SetNumber(const std::string& property, int crossSection, double value) {
    return isPossible(property, value) && SetProperty(property, crossSection, value);
}

bool pdbProfileItem_c::SetInteger(const std::string& property, int crossSection, int value) {
    return SetProperty(property, crossSection, value);
}

bool pdbProfileItem_c::SetFlag(const std::string& property, int crossSection, bool value) {
    return SetProperty(property, crossSection, value);
}

bool pdbProfileItem_c::HasRoomForWalls() const {
    catalogs::Resolved_s profile;
    // The shared pointer has an empty owner and so never deletes this item; a copy of it kept
    // beyond the call would dangle.
    profile.item = {std::shared_ptr<void>(), this};  // for the time of this call
    return catalogs::HasRoomForWalls(profile);
}

// An empty text stands for a bad section number, an unknown name and a stored empty text alike.
Value_t pdbProfileItem_c::GetProperty(const std::string& property, int crossSection) const {
    if (crossSection < 1 || crossSection > GetCrossSectionCount()) return std::string();
    const pdbCrossSection_c& section = sections[size_t(crossSection) - 1];
    if (const Value_t* value = section.Find(property)) return *value;
    const catalogs::Family_s* family = catalogs::FindFamily(section.type, section.subType);
    const catalogs::FamilyProperty_s* known = family ? family->Find(property) : nullptr;
    return known ? Value_t(known->value) : Value_t(std::string());
}

// Three sources in turn: the known properties, the user's definitions, then the type of the value
// itself. A definition answers true even if the item has no value, while a known property sets the
// kind and then returns false for an empty one.
bool pdbProfileItem_c::GetPropertyKind(const std::string& property, int crossSection, int& kind) const {
    const Value_t value = GetProperty(property, crossSection);
    if (const catalogs::PropertyInfo_s* info = catalogs::FindPropertyInfo(property)) {
        kind = info->kind;
        return value != Value_t(std::string());
    }
    for (const PropertyDefinition& d : catalogs::TheState().content.properties)
        if (d.name == property) {
            kind = d.quantityType;
            return true;
        }
    // Indexed by the alternative held in Value_t, so the order must follow that type: a stored int
    // 5 gives pdbInteger, a double 5.0 gives 1.
    const int kinds[] = {pdbInteger, 1, pdbText, pdbFlag};
    if (value == Value_t(std::string())) return false;
    kind = kinds[value.index()];
    return true;
}

// Kind 0 walks the family's properties in their own order, with defaults filled in; an unknown
// family gives an empty list and still true. Kinds 1 and 2 list only values stored in the section.
bool pdbProfileItem_c::GetParameters(int kind, int crossSection, std::vector<pdbProfileParameter_t>& list) const {
    if (crossSection < 1 || crossSection > GetCrossSectionCount() || kind < 0 || kind > 2) return false;
    const pdbCrossSection_c& section = sections[size_t(crossSection) - 1];
    std::vector<std::pair<int, pdbProfileParameter_t>> found;
    const auto add = [&](int order, const std::string& name, const std::string& label, const std::string& symbol, int quantity,
                         const Value_t& value) {
        pdbProfileParameter_t p{name, label, symbol, quantity, 0, {}};
        // A text leaves the number at 0; int, double and bool all go into the number, true as 1,
        // which AsFlag reads back.
        if (const std::string* text = std::get_if<std::string>(&value))
            p.text = *text;
        else
            p.value = value.index() == 0 ? std::get<int>(value) : value.index() == 1 ? std::get<double>(value) : std::get<bool>(value);
        found.emplace_back(order, p);
    };
    if (kind == 0) {
        if (const catalogs::Family_s* family = catalogs::FindFamily(section.type, section.subType))
            for (const catalogs::FamilyProperty_s& known : family->properties) {
                const catalogs::PropertyInfo_s* info = catalogs::FindPropertyInfo(known.name);
                add(int(found.size()), known.name, info ? info->label : known.name, known.symbol, info ? info->kind : 10,
                    GetProperty(known.name, crossSection));
            }
    } else {
        for (const auto& [name, value] : section.values) {
            const catalogs::PropertyInfo_s* info = catalogs::FindPropertyInfo(name);
            if (kind == 1 && info && info->category == 1) add(info->order, name, info->label, "", info->kind, value);
            // A name among the known properties never counts as a user attribute, and one without
            // a definition is left out.
            if (kind == 1 || info) continue;
            for (const PropertyDefinition& d : catalogs::TheState().content.properties)
                if (d.name == name) add(d.orderNumber, name, d.label, d.symbol, d.quantityType, value);
        }
        // Equal order numbers are settled by name, so the list doesn't depend on the order in
        // which values were set.
        std::ranges::stable_sort(found, [](const auto& a, const auto& b) {
            return a.first != b.first ? a.first < b.first : tools::NaturalLess(a.second.name, b.second.name);
        });
    }
    // Cleared only here, so a refused call leaves the caller's list alone.
    list.clear();
    for (auto& [order, parameter] : found) list.push_back(std::move(parameter));
    return true;
}

// Sections are handed over by reference and can be edited in place, but a visitor must not add or
// remove any, as that would invalidate the running loop.
void pdbProfileItem_c::Accept(pdbProfileVisitor_i& visitor) {
    visitor.BeginProfileItem(*this);
    for (pdbCrossSection_c& section : sections) {
        visitor.BeginCrossSection(section);
        visitor.EndCrossSection(section);
    }
    visitor.EndProfileItem(*this);
}
