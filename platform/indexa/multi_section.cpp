/*
 * Implements profiles made of several sketched cross sections, whose dimensions and placing are
 * held as named variables with equations. A section's number is its index in the sections list
 * plus one, the owner of its variables and the digit in their CS prefix, so all three must change
 * together. Values are worked out on demand: a name is looked up for a section, its equation
 * parsed, and the names inside it resolved the same way down to plain numbers. The free functions
 * at the end store and clone such items, and derive sketch values and shifted outlines from a copy
 * that carries the wanted dimensions.
 */
#include "indexa/multi_section.h"

#include <algorithm>
#include <cmath>
#include <regex>

#include "expression/expression.h"
#include "indexa/outline.h"
#include "indexa/state.h"

namespace catalogs {

namespace {

// The types are codes for valueType. A variable of textType holds its text in the equation as it
// is, while the others have theirs evaluated.
constexpr int mostSections = 10, lengthType = 1, textType = 2, angleType = 5, factorType = 18;
constexpr char location[] = ".Location";

std::string prefixOf(int section) { return "CS" + std::to_string(section); }  // of the names of its variables: CS2.h
// Goes by the end of the name, so it works whatever the section prefix is: CS2.h belongs to the
// sketch, CS2.HorPos does not.
bool isInSketch(const std::string& name) {                                    // not one of those that place the section
    return std::ranges::none_of(std::initializer_list<const char*>{location, ".HorPos", ".VerPos", ".HorOffset", ".VerOffset"},
                                [&](const char* own) { return name.ends_with(own); });
}

class MultiSectionItem_c : public pdbProfileItem_c, public pdbMultiCSProfileItem_i {
public:
    // The owner is the section number, or 0 for a variable of the profile. The number orders
    // variables of the same kind and owner.
    struct Parameter_s : Variable_s {
        enum Kind_e { Common, Overriding, User } kind = Common;  // of the owner's sketch, instead of the common one there, of the profile
    };
    std::vector<Parameter_s> parameters;

    bool IsParametricForm() const override { return true; }
    bool IsFixedForm() const override { return false; }
    void Accept(pdbProfileVisitor_i& visitor) override {
        visitor.BeginMultiCSProfileItem(*this);
        for (pdbCrossSection_c& section : sections) {
            visitor.BeginCrossSection(section);
            visitor.EndCrossSection(section);
        }
        visitor.EndMultiCSProfileItem(*this);
    }

    // The new section gets the highest number even if it lies between older ones, so numbers
    // follow the order of adding, not the place along the profile.
    bool AddCrossSection(int sketch, int version) override {
        const Definition_s* const definition = sketchOf(sketch);
        if (sections.size() >= mostSections || !definition) return false;
        pdbCrossSection_c section;
        section.type = pdbDefinedProfile;
        section.subType = sketch;
        // Must be asked before the section joins the list, or the section would count as one of
        // its own neighbours.
        section.coordinate = freePlace();
        section.values.emplace_back("SKETCH_VERSION", version);
        // Goes in before its variables, because add refuses a section number beyond the size of
        // the list.
        sections.push_back(section);

        const int number = int(sections.size());
        const auto variable = [&](const std::string& name, const std::string& label, int type, const char* category,
                                  const std::string& value, bool isShown) {
            add(Parameter_s::Common, {prefixOf(number) + name, label, 0, type, category, value, isShown, 0}, number);
        };
        for (const ClbSymbol_s& s : definition->item.symbols) {
            // Symbols of any other quantity type become angles.
            const bool isLength = s.quantityType == 10;
            variable("." + s.symbol, s.label, isLength ? lengthType : angleType, isLength ? "albl_Distance" : "albl_Angle",
                     expression::Text(s.value), true);
        }
        if (number == 1) return true;  // the others are placed by it
        // Starts with the same value as the coordinate, since from now on placeSections takes the
        // coordinate from this variable.
        variable(location, "albl_Relative_location", factorType, "albl_Parameter", expression::Text(section.coordinate), false);
        variable(".HorPos", "albl_Horizontal_position", textType, "albl_Parameter", "Middle", false);
        variable(".VerPos", "albl_Vertical_position", textType, "albl_Parameter", "Middle", false);
        variable(".HorOffset", "albl_Horizontal_offset", lengthType, "albl_Distance", "0", false);
        variable(".VerOffset", "albl_Vertical_offset", lengthType, "albl_Distance", "0", false);
        return true;
    }
    // Refuses the first section, by which the others are placed, and keeps at least two: with two
    // sections nothing can be deleted. It also refuses while a formula that would remain still
    // uses a variable of the section. The checks come before the first change, so a refusal leaves
    // the item as it was.
    bool DeleteCrossSection(int number) override {
        if (number < 2 || number > int(sections.size()) || sections.size() < 3) return false;
        // The word boundary and the dot make the match exact: CS1. is found neither in CS10.h nor
        // in ACS1.h.
        const std::regex own("\\b" + prefixOf(number) + "\\.");
        // Formulas among the section's own variables don't block the deletion, as they go with it.
        const auto isOwn = [&](const Parameter_s& p) { return p.kind != Parameter_s::User && p.owner == number; };
        if (std::ranges::any_of(parameters, [&](const Parameter_s& p) {
                return !isOwn(p) && ProfileCatalogs_i::Get()->IsFormula(p.equation) && std::regex_search(p.equation, own);
            }))
            return false;
        sections.erase(sections.begin() + number - 1);
        std::erase_if(parameters, isOwn);
        // Closes the gap in the numbering. Deleting 2 of 4 sections leaves a size of 3, so this
        // runs over 3 and 4: CS3 becomes CS2, then CS4 becomes CS3. It has to go upwards, for
        // downwards CS4 would become CS3 and then CS2 along with the real CS3.
        for (int behind = number + 1; behind <= int(sections.size()) + 1; ++behind) {
            const std::regex before("\\b" + prefixOf(behind) + "\\.");
            const std::string now = prefixOf(behind - 1) + ".";
            for (Parameter_s& p : parameters) {
                if (p.kind != Parameter_s::User && p.owner == behind) {
                    p.owner = behind - 1;
                    p.name = std::regex_replace(p.name, before, now);
                }
                // Formulas of the profile's variables are rewritten too, though their names stay.
                // Text without the equals sign is left alone, even if it happens to contain such a
                // name.
                if (p.equation.starts_with('=')) p.equation = std::regex_replace(p.equation, before, now);
            }
        }
        return true;
    }
    // The numbers have no gaps, because DeleteCrossSection moves the later ones down.
    std::vector<int> GetCrossSectionNumbers() override {
        std::vector<int> numbers(sections.size());
        for (size_t i = 0; i < numbers.size(); ++i) numbers[i] = int(i) + 1;
        return numbers;
    }
    // Also fails when no sketched definition has the section's id any more. The name is then left
    // untouched.
    bool GetCrossSectionName(int number, std::string& name) override {
        if (number < 1 || number > int(sections.size())) return false;
        const Definition_s* const found = sketchOf(sections[size_t(number) - 1].subType);
        if (found) name = found->name;
        return found != nullptr;
    }
    bool GetCrossSectionPlace(int number, double& place) override {
        if (number < 1 || number > int(sections.size())) return false;
        place = sections[size_t(number) - 1].coordinate;
        return true;
    }

    std::vector<Variable_s> GetCommonParameters(int section, bool all) override { return list(Parameter_s::Common, section, all); }
    std::vector<Variable_s> GetOverridingParameters(int section, bool all) override { return list(Parameter_s::Overriding, section, all); }
    std::vector<Variable_s> GetUserParameters() override { return list(Parameter_s::User, 0, true); }
    bool AddCommonParameter(const ProfileParameter& p, int section) override { return add(Parameter_s::Common, p, section); }
    bool AddOverridingParameter(const ProfileParameter& p, int section) override { return add(Parameter_s::Overriding, p, section); }
    bool AddUserParameter(const ProfileParameter& p) override { return add(Parameter_s::User, p, 0); }
    // Hands the variable out with its number and removes it. Given back through AddUserParameter,
    // perhaps under a new name, it returns to its old position as long as that number is still
    // free.
    bool TakeUserParameter(const std::string& name, ProfileParameter& out) override {
        const auto found = user(name);
        if (found == parameters.end()) return false;
        out = {};
        out.name = found->name;
        out.label = found->label;
        out.f3 = found->number;
        out.valueType = found->valueType;
        out.f4 = found->equation;
        out.f5 = found->category;
        out.visible = found->visible;
        // Comes last, since erasing invalidates the iterator the fields are copied from.
        parameters.erase(found);
        return true;
    }
    bool SetUserParameter(const std::string& name, int valueType, const std::string& equation, const std::string& label) override {
        const auto found = user(name);
        if (found == parameters.end()) return false;
        found->valueType = valueType;
        found->equation = equation;
        found->label = label;
        return true;
    }
    bool DeleteUserParameter(int number) override {
        return std::erase_if(parameters, [&](const Parameter_s& p) { return p.kind == Parameter_s::User && p.number == number; }) > 0;
    }
    bool IsUserParameter(const std::string& name) override { return user(name) != parameters.end(); }
    // Finds the first gap in the names, not in the numbers: with P1 and P3 present it gives P2 and
    // 2.
    void GetNextFreeParameter(std::string& name, int& number) override {
        for (number = 1; IsUserParameter("P" + std::to_string(number)); ++number) {
        }
        name = "P" + std::to_string(number);
    }

    // A dimension in given goes before the variable's own equation. The name itself starts the
    // chain of open names, so an equation that leads back to it fails instead of running on. On
    // failure the value is unchanged.
    bool GetValue(const std::string& name, int section, Value_t& value) override {
        const Parameter_s* parameter = find(name, section);
        if (!parameter) return false;
        if (parameter->valueType == textType) {
            value = parameter->equation;
            return true;
        }
        double number = 0;
        const auto dimension = std::ranges::find(given, name, &std::pair<std::string, double>::first);
        if (dimension != given.end())
            number = dimension->second;
        else if (!evaluate(parameter->equation, section, {name}, number))
            return false;
        // Type 0 cuts off the fraction, so 2.9 gives 2, and type 3 becomes a bool.
        if (parameter->valueType == 0)
            value = int(number);
        else if (parameter->valueType == 3)
            value = number != 0;
        else
            value = number;
        return true;
    }
    // A text variable takes only text. The others take a number, a bool or a formula, and text
    // counts as a formula only if it starts with an equals sign. An equation that can't be
    // evaluated to a finite number is undone.
    bool SetValue(const std::string& name, int section, const Value_t& value) override {
        // The cast is sound because find points into this object's own list and this method is not
        // const.
        auto* parameter = const_cast<Parameter_s*>(find(name, section));
        const auto* const text = std::get_if<std::string>(&value);
        if (!parameter || (parameter->valueType == textType ? !text : text && !text->starts_with('='))) return false;
        const std::string before = parameter->equation;
        parameter->equation = std::visit(
            [](const auto& v) -> std::string {
                if constexpr (std::is_same_v<std::decay_t<decltype(v)>, std::string>)
                    return v;
                else
                    return expression::Text(double(v));
            },
            value);
        double number = 0;
        // A location is a share of the profile's length from 0 to 1, so 1.2 is refused and the old
        // equation put back.
        const bool isPlace = parameter->name.ends_with(location);
        if (parameter->valueType != textType && (!evaluate(parameter->equation, section, {name}, number) || !std::isfinite(number) ||
                                                 (isPlace && !(number >= 0 && number <= 1)))) {
            parameter->equation = before;
            return false;
        }
        // Needed for any variable, not just locations, as the location of some section may be a
        // formula that uses it.
        placeSections();
        return true;
    }
    bool FindVariable(const std::string& name, int section, Variable_s& variable) override {
        const Parameter_s* parameter = find(name, section);
        if (parameter) variable = *parameter;
        return parameter != nullptr;
    }
    // Looks from section 0, which no section has, so a section's variable is found only if its
    // name contains a dot.
    bool IsVisible(const std::string& name, bool& visible) override {
        const Parameter_s* parameter = find(name, 0);
        if (parameter) visible = parameter->visible;
        return parameter != nullptr;
    }
    // Changes all variables of that name, so a common one and the one overriding it stay alike.
    bool SetVisible(const std::string& name, bool visible) override {
        bool found = false;
        for (Parameter_s& p : parameters)
            if (p.name == name) {
                p.visible = visible;
                found = true;
            }
        return found;
    }
    // Tries an equation as if it belonged to the named variable, without storing it. Mentioning
    // that name in it counts as a loop.
    bool Evaluate(const std::string& name, const std::string& equation, double& value) override {
        return evaluate(equation, 0, {name}, value);
    }

    // Set on a copy by SketchValues and PlaceOutline, so the original keeps working with its
    // equations. WriteMultiSection doesn't store it.
    std::vector<std::pair<std::string, double>> given;  // dimensions of the name, in place of the parameters' own equations

private:
    static const Definition_s* sketchOf(int sketch) {
        for (const auto& [name, definition] : TheState().content.definitions)
            if (definition->id == sketch && definition->sketched) return definition.get();
        return nullptr;
    }
    // Gives 0, 1, 0.5, 0.25 and 0.75 for the first five sections if none is moved. The tolerance
    // lets the first of equally wide gaps win in spite of rounding.
    double freePlace() const {  // start, end, then the middle of the widest gap
        if (sections.size() < 2) return double(sections.size());
        std::vector<double> places;
        for (const pdbCrossSection_c& section : sections) places.push_back(section.coordinate);
        // The list is in order of numbers, for example 0, 1, 0.5, so gaps can be measured only
        // after sorting.
        std::ranges::sort(places);
        size_t widest = 1;
        for (size_t i = 1; i < places.size(); ++i)
            if (places[i] - places[i - 1] > places[widest] - places[widest - 1] + 1e-9) widest = i;
        return (places[widest - 1] + places[widest]) / 2;
    }
    // Brings the coordinates in line with the location variables. A location that fails or falls
    // outside 0 to 1 leaves the last good coordinate standing. The first section has no location
    // and is skipped.
    void placeSections() {
        for (const Parameter_s& p : parameters)
            if (double place = 0; p.owner > 1 && p.owner <= int(sections.size()) && p.name.ends_with(location) &&
                                  evaluate(p.equation, p.owner, {p.name}, place) && place >= 0 && place <= 1)
                sections[size_t(p.owner) - 1].coordinate = place;
    }
    std::vector<Parameter_s>::iterator user(const std::string& name) {
        return std::ranges::find_if(parameters, [&](const Parameter_s& p) { return p.kind == Parameter_s::User && p.name == name; });
    }
    std::vector<Variable_s> list(Parameter_s::Kind_e kind, int section, bool all) {
        std::vector<Variable_s> found;
        for (const Parameter_s& p : parameters)
            if (p.kind == kind && (kind == Parameter_s::User || p.owner == section) && (all || p.visible)) found.push_back(p);
        return found;
    }
    // A name must be unique only within its kind and owner, which is what lets an overriding
    // variable carry the name of the common one.
    bool add(Parameter_s::Kind_e kind, const ProfileParameter& p, int section) {
        if (p.name.empty() || (kind != Parameter_s::User && (section < 1 || section > int(sections.size())))) return false;
        const auto same = [&](const Parameter_s& o) { return o.kind == kind && o.owner == section && o.name == p.name; };
        if (std::ranges::any_of(parameters, same)) return false;
        Parameter_s made;
        made.kind = kind;
        made.name = p.name;
        made.label = p.label;
        made.valueType = p.valueType;
        made.equation = p.f4;
        made.category = p.f5;
        made.visible = p.visible;
        made.owner = section;
        const auto isBesides = [&](const Parameter_s& o) { return o.kind == kind && o.owner == section; };
        const auto isTaken = [&](const Parameter_s& o) { return isBesides(o) && o.number == p.f3; };
        // A wanted number is kept if it is positive and free, otherwise the variable gets the
        // highest one plus 1. With 1, 2 and 5 in use, 3 stays 3 and goes before 5, while 2 becomes
        // 6.
        made.number = p.f3 > 0 && std::ranges::none_of(parameters, isTaken) ? p.f3 : 0;
        if (!made.number) {
            for (const Parameter_s& o : parameters)
                if (isBesides(o)) made.number = std::max(made.number, o.number);
            ++made.number;
        }
        // By their numbers: a renamed one keeps its place in the name of the profile.
        parameters.insert(std::ranges::find_if(parameters, [&](const Parameter_s& o) { return isBesides(o) && o.number > made.number; }),
                          made);
        placeSections();
        return true;
    }
    // The result points into the list and is valid until a variable is added or removed.
    const Parameter_s* find(const std::string& name,
                            int section) const {  // what holds for a cross section: its own, the common one, the profile's
        const Parameter_s* best = nullptr;
        // The higher rank wins: 3 overriding in this section, 2 common in it, 1 of the profile or
        // of another section under a name with a dot, 0 out of reach. So a formula in section 1
        // can use CS2.h. Among equals the first in the list is taken.
        const auto rank = [&](const Parameter_s& p) {
            if (p.owner != section && p.kind != Parameter_s::User) return p.name.find('.') != p.name.npos ? 1 : 0;  // tells its section
            return p.kind == Parameter_s::User ? 1 : p.kind == Parameter_s::Common ? 2 : 3;
        };
        for (const Parameter_s& p : parameters)
            if (p.name == name && rank(p) > (best ? rank(*best) : 0)) best = &p;
        return best;
    }
    // Works recursively: parsing gives an expression that asks Names_c for its names, and that
    // calls evaluate again for their equations. The open list holds the names being resolved on
    // the way down. The value is written only on success.
    bool evaluate(std::string equation, int section, std::vector<std::string> open, double& value) const {
        struct Names_c : expression::Names_i {
            const MultiSectionItem_c& item;
            int section;
            const std::vector<std::string>& open;
            // Once false it stays false. The zeros returned after that merely let the expression
            // finish, and the result is dropped.
            bool sound = true;
            Names_c(const MultiSectionItem_c& item, int section, const std::vector<std::string>& open)
                : item(item), section(section), open(open) {}
            std::optional<expression::Value_t> Get(const std::string& name) override {
                for (const auto& [known, value] : item.given)
                    if (known == name) return value;
                const Parameter_s* parameter = item.find(name, section);
                // With A as =B+1 and B as =A*2, asking for A opens A, then B, and B asks for A
                // again, which is already open.
                sound &= parameter && std::ranges::find(open, name) == open.end();  // a loop
                if (!sound) return 0.0;
                // Text goes into the expression as a string and is not parsed as an equation.
                if (parameter->valueType == 2) return parameter->equation;
                std::vector<std::string> deeper = open;
                deeper.push_back(name);
                double value = 0;
                sound &= item.evaluate(parameter->equation, section, deeper, value);
                return value;
            }
        } names(*this, section, open);
        constexpr size_t deepest = 50;
        constexpr int mostSteps = 10'000;  // parameters that ask others twice double them at each level
        // An outer call comes with exactly one open name and nested calls with more, so the budget
        // is refilled once per question and shared by everything below it.
        if (open.size() == 1) stepsLeft = mostSteps;
        // The depth limit alone would not do: in a chain where each variable uses the next one
        // twice, 13 variables take 8191 steps, but 14 would take 16383 and fail here.
        if (open.size() > deepest || --stepsLeft < 0) return false;
        // Plain numbers and formulas take the same path from here on.
        if (equation.starts_with('=')) equation.erase(0, 1);
        const auto parsed = expression::Expression_c::Parse(equation, nullptr, expression::Degrees);
        if (!parsed || !parsed->GetCalls().empty()) return false;
        const double result = expression::Number(parsed->Evaluate(&names));
        if (names.sound) value = result;
        return names.sound;
    }
    // Mutable because evaluate is const. As reading a value changes it, one item must not be
    // evaluated by two threads at once.
    mutable int stepsLeft = 0;
};

// Text counts as 0, a bool as 1 or 0.
double numberOf(const Value_t& value) {
    return std::visit(
        [](const auto& v) -> double {
            if constexpr (std::is_same_v<std::decay_t<decltype(v)>, std::string>)
                return 0;
            else
                return v;
        },
        value);
}

}  // namespace

std::unique_ptr<pdbProfileItem_c> MakeMultiSectionItem() { return std::make_unique<MultiSectionItem_c>(); }

// The derived type has to be tested first, since copying through the base class would cut off the
// variables.
std::unique_ptr<pdbProfileItem_c> CloneItem(const pdbProfileItem_c& item) {
    if (const auto* multi = dynamic_cast<const MultiSectionItem_c*>(&item)) return std::make_unique<MultiSectionItem_c>(*multi);
    return std::make_unique<pdbProfileItem_c>(item);
}

// The item must come from MakeMultiSectionItem, otherwise the cast throws. Variables are appended
// in the order of the file, with their numbers taken as they are and without the checks of add.
void ReadMultiSection(pdbProfileItem_c& item, const Json_t& json) {
    auto& multi = dynamic_cast<MultiSectionItem_c&>(item);
    for (const Json_t& v : json.at("variables")) {
        MultiSectionItem_c::Parameter_s p;
        p.name = v.at("name");
        p.label = v.value("label", "");
        p.number = v.at("number");
        p.valueType = v.at("type");
        p.equation = v.at("equation");
        p.category = v.value("category", "");
        p.visible = v.value("visible", true);
        p.owner = v.value("section", 0);
        // The kind isn't stored by itself: no section means a variable of the profile, and the
        // overriding flag matters only together with a section.
        p.kind = !p.owner ? p.User : v.value("overriding", false) ? p.Overriding : p.Common;
        multi.parameters.push_back(p);
    }
}

// Leaves out what equals the defaults in ReadMultiSection, so a default changed there must be
// changed here too.
void WriteMultiSection(const pdbProfileItem_c& item, Json_t& json) {
    json["variables"] = Json_t::array();
    for (const auto& p : dynamic_cast<const MultiSectionItem_c&>(item).parameters) {
        Json_t v{{"name", p.name}, {"number", p.number}, {"type", p.valueType}, {"equation", p.equation}};
        if (!p.label.empty()) v["label"] = p.label;
        if (!p.category.empty()) v["category"] = p.category;
        if (!p.visible) v["visible"] = false;
        if (p.owner) v["section"] = p.owner;
        if (p.kind == p.Overriding) v["overriding"] = true;
        json["variables"].push_back(std::move(v));
    }
}

// Collects the variables that hold plain numbers. Hidden ones, text and formulas stay out, and a
// name that is both common and overriding appears once, at its first position.
std::vector<std::string> NameSymbols(const pdbProfileItem_c& item) {
    std::vector<std::string> names;
    if (const auto* multi = dynamic_cast<const MultiSectionItem_c*>(&item))
        for (const auto& p : multi->parameters)
            if (p.visible && p.valueType != textType && !p.equation.starts_with('=') && std::ranges::find(names, p.name) == names.end())
                names.push_back(p.name);
    return names;
}

// Values that can't be evaluated are left out, so the result may be shorter than the list of the
// sketch's symbols.
std::vector<ProfileValue_s> SketchValues(const pdbProfileItem_c& item, int crossSection,
                                         const std::vector<std::pair<std::string, double>>& dimensions) {
    const auto* known = dynamic_cast<const MultiSectionItem_c*>(&item);
    if (!known) return {};
    MultiSectionItem_c multi = *known;
    multi.given = dimensions;
    std::vector<ProfileValue_s> values;
    for (const auto& p : known->parameters) {
        Value_t value;
        // CS2.h becomes h. A name without a dot stays whole, because npos plus 1 is 0.
        const std::string name = p.name.substr(p.name.find('.') + 1);  // as the sketch has it
        if (p.kind == p.User || p.owner != crossSection || !isInSketch(p.name) ||
            std::ranges::any_of(values, [&](const ProfileValue_s& v) { return v.name == name; }))
            continue;
        // GetValue prefers the overriding variable, so it doesn't matter whether that or the
        // common one of the same name is met first.
        if (p.valueType != textType && multi.GetValue(p.name, crossSection, value)) values.push_back({name, numberOf(value)});
    }
    return values;
}

// Shifts the outline in its plane relative to the first section's outline. Nothing happens if
// either outline is empty or the item isn't a multi-section one.
void PlaceOutline(const pdbProfileItem_c& item, int crossSection, const std::vector<std::pair<std::string, double>>& dimensions,
                  const Outlines_t& first, Outlines_t& outline) {
    const auto* known = dynamic_cast<const MultiSectionItem_c*>(&item);
    if (!known || first.empty() || outline.empty()) return;
    MultiSectionItem_c multi = *known;
    multi.given = dimensions;
    const auto valueOf = [&](const char* suffix) {
        // Stays 0 when the section has no such variable, as is the case for the first section, so
        // it adds no shift.
        Value_t value = 0.0;
        for (const auto& p : known->parameters)
            if (p.owner == crossSection && p.name.ends_with(suffix)) multi.GetValue(p.name, crossSection, value);
        return value;
    };
    const geometry::Extrema_c there = OutlineBox(first), here = OutlineBox(outline);
    // Gives the shift that makes two edges meet. If the first outline spans y from -100 to 100 and
    // this one from -50 to 50, Left gives -50 and Right gives 50. Any other word, such as Middle,
    // gives 0 and leaves the outline at its own coordinates.
    const auto edge = [&](const char* suffix, const char* low, const char* high, double Vector_c::*axis) {
        const Value_t value = valueOf(suffix);
        const auto* const word = std::get_if<std::string>(&value);
        return word && *word == low ? there.min.*axis - here.min.*axis : word && *word == high ? there.max.*axis - here.max.*axis : 0.0;
    };
    // The offset comes on top of the alignment: Left with an offset of 10 gives -40 in the example
    // above.
    const double y = edge(".HorPos", "Left", "Right", &Vector_c::y) + numberOf(valueOf(".HorOffset")),
                 z = edge(".VerPos", "Bottom", "Top", &Vector_c::z) + numberOf(valueOf(".VerOffset"));
    for (auto& loop : outline)
        for (OutlinePoint_s& p : loop) {
            p.y += y;
            p.z += z;
        }
}

}  // namespace catalogs
