/*
 * Lets a design program choose a catalog profile and read its dimensions. Each object holds one
 * profile item: GetNextSection loads a section into it, and the other methods read from what is
 * loaded, so a client calls that one first. Widths, heights, radii and thicknesses go through rule
 * tables that tell, by profile type, which catalog property to read. A common wrapper gives each
 * method its error code, both as the last value and as the answer of the call.
 */
#include "model/com_server/cross_section.h"

#include <algorithm>
#include <map>
#include <memory>
#include <optional>

#include "base/catalog_library.h"
#include "base/options/opt_options.h"
#include "calvix/analysis.h"
#include "fundora/log.h"
#include "indexa/profile_manager.h"

namespace {

using Item_t = pdbProfileItem_c;
using Values_t = std::span<cmrValue_t>;

enum Type_e { Integer = 0, Number = 2, Text = 3 };

// Translates the catalog's profile types into the numbers that clients know, such as 3 into 7. A
// profile without a type, or with one not listed, gives 0. The way back isn't unique: 4 and 9 both
// become 8.
int typeForClients(const Item_t& item) {
    static const std::map<int, int> types{{1, 4}, {2, 6}, {3, 7}, {4, 8}, {5, 1}, {6, 10}, {7, 11}, {8, 9}, {9, 8}, {10, 2}, {21, 11}};
    int type = 0, subType = 0;
    const auto found = item.GetType(1, type, subType) ? types.find(type) : types.end();
    return found == types.end() ? 0 : found->second;
}

// Whole numbers are widened to double. A property that holds something else, such as text, counts
// as missing.
std::optional<double> propertyOf(const Item_t& item, const std::string& name) {
    const catalogs::Value_t value = item.GetProperty(name, 1);
    if (const auto* number = std::get_if<double>(&value)) return *number;
    if (const auto* number = std::get_if<int>(&value)) return *number;
    return {};
}

// ---- Dimensions: the first row that fits tells the property, or two whose average counts.

struct Rule_s {
    // Types and sub-types can share one list because their numbers don't overlap: 7 is a type,
    // 7003 a sub-type.
    std::vector<int> kinds;  // types and sub-types; none: all others
    const char *property, *other = nullptr;
};
using Rules_t = std::vector<Rule_s>;

// In each table the rule without kinds must be there and stand last: it fits everything, so rules
// behind it would not be reached, and measure() counts on finding one.
const Rules_t widths{{{1003, 1005}, "FLANGE_WIDTH_1", "FLANGE_WIDTH_2"},
                     {{6001, 7001, 21001}, "DIAMETER"},
                     {{6002, 7002, 21002}, "MINOR_AXIS_LENGTH_1", "MINOR_AXIS_LENGTH_2"},
                     {{7003, 21003}, "DIAMETER_1", "DIAMETER_2"},
                     {{8001}, "HEIGHT"},
                     {{8003}, "WIDTH_1", "WIDTH_2"},
                     {{}, "WIDTH"}};
const Rules_t heights{{{1004, 1005, 8003}, "HEIGHT_1", "HEIGHT_2"},
                      {{6001, 7001, 21001}, "DIAMETER"},
                      {{6002, 7002, 21002}, "MAJOR_AXIS_LENGTH_1", "MAJOR_AXIS_LENGTH_2"},
                      {{7003, 21003}, "DIAMETER_1", "DIAMETER_2"},
                      {{}, "HEIGHT"}};
const Rules_t radii{{{1001, 2001, 4001, 9001, 10001}, "ROUNDING_RADIUS_1"}, {{}, "ROUNDING_RADIUS"}};
const Rules_t flanges{{{7, 8, 2002, 3001, 4002, 9002}, "PLATE_THICKNESS"}, {{2001}, "FLANGE_THICKNESS_1"}, {{}, "FLANGE_THICKNESS"}};
const Rules_t webs{{{7, 8, 2002, 3001, 4002, 9002}, "PLATE_THICKNESS"}, {{2001}, "FLANGE_THICKNESS_1"}, {{}, "WEB_THICKNESS"}};

// A profile of sub-type 1004 with HEIGHT_1 of 300 and HEIGHT_2 of 200 has the height 250. If one
// of the two is missing there is no answer, rather than half of one.
std::optional<double> measure(const Item_t& item, const Rules_t& rules) {
    int type = 0, subType = 0;
    if (!item.GetType(1, type, subType)) return {};
    // Dereferenced without a test, which holds because of the closing rule in each table.
    const Rule_s& rule = *std::ranges::find_if(rules, [&](const Rule_s& one) {
        return one.kinds.empty() || std::ranges::count(one.kinds, type) || std::ranges::count(one.kinds, subType);
    });
    // With a single property the same number stands in for the second, so the average leaves it
    // unchanged.
    const auto first = propertyOf(item, rule.property), second = rule.other ? propertyOf(item, rule.other) : first;
    if (!first || !second) return {};
    return (*first + *second) / 2;
}

// ---- Methods. The last value of each is its error code.

int loadNextSection(Item_t& item, const std::string& name, double utility) {
    // Read and logged once, at the first call; a later change of the option has no effect in this
    // run.
    static const bool isDisabled =
        optOptions_c::Get().GetBool("QZ_AD_OPTIMISATION_DISABLED") && (logPrintf(1, "A&D optimisation is disabled\n"), true);
    if (isDisabled || !profiles()) return 1;
    // The hint is passed on as a yes or no: 0.8 gives true, 1.0 and above give false.
    const std::string next = analysis::Analysis_i::Get()->GetNextSection(name, utility < 1);
    // When there is no next section the named one is loaded, so that its dimensions can still be
    // read, and the answer 1 tells that nothing followed it.
    profiles()->GetProfileItem(item, next.empty() ? name : next);
    return next.empty();
}

template <class Work_t>
cmrMethod_s method(const char* name, std::vector<cmrParameter_s> parameters, Work_t work) {
    // Put behind the method's own parameters, so the work function counts its values from 0 and
    // must leave the last one to the wrapper.
    parameters.push_back({"ErrorCode", Integer, true, 0});
    // The object is cast without a test; it has to come from the creating function of this class.
    return {name, std::move(parameters), [work](void* object, Values_t values) {
                const int error = work(*static_cast<Item_t*>(object), values);
                values.back() = int32_t{error};
                return error;
            }};
}

// A missing dimension leaves the value as it came in. GetB reports that with 1, while the others
// answer 0. The rules are held by reference, so they must outlive the class, as the tables at file
// level do.
cmrMethod_s dimension(const char* name, const char* parameter, const Rules_t& rules, int codeWithoutIt) {
    return method(name, {{parameter, Number, true, 0}}, [&rules, codeWithoutIt](const Item_t& item, Values_t values) {
        const auto found = measure(item, rules);
        if (found) values[0] = *found;
        return found ? 0 : codeWithoutIt;
    });
}

}  // namespace

cmrClass_s comMakeCrossSectionClass() {
    std::vector<cmrMethod_s> methods{method("GetNextSection", {{"BeamName", Text, false, 0}, {"Hint", Number, false, 0}},
                                            [](Item_t& item, Values_t values) {
                                                return loadNextSection(item, std::get<std::string>(values[0]), std::get<double>(values[1]));
                                            }),
                                     method("GetName", {{"Name", Text, true, 0}},
                                            [](const Item_t& item, Values_t values) {
                                                values[0] = item.GetName();
                                                return 0;
                                            }),
                                     method("GetType", {{"Type", Integer, true, 0}},
                                            [](const Item_t& item, Values_t values) {
                                                values[0] = int32_t{typeForClients(item)};
                                                return 0;
                                            }),
                                     dimension("GetB", "B", widths, 1),
                                     dimension("GetH", "H", heights, 0),
                                     dimension("GetR1", "R1", radii, 0),
                                     dimension("GetTW", "TW", webs, 0),
                                     dimension("GetTF", "TF", flanges, 0),
                                     method("GetCrossSectionProperty", {{"Property", Text, false, 0}, {"Value", Number, true, 0}},
                                            [](const Item_t& item, Values_t values) {
                                                const auto found = propertyOf(item, std::get<std::string>(values[0]));
                                                if (found) values[1] = *found;
                                                return found ? 0 : 1;
                                            })};
    // Ownership goes from the profile manager's pointer to the client's object and ends in the
    // delete below. Without a profile manager there is no object, and creation gives null.
    return {"XCrossSectionVG210",
            {{"IXCrossSectionVG210", std::move(methods)}},
            []() -> void* { return profiles() ? profiles()->CreateProfileItem().release() : nullptr; },
            [](void* object) { delete static_cast<Item_t*>(object); }};
}
