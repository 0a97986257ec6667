/*
 * Keeps the rule by which objects of the model are coloured, and works out an object's colour
 * number from it. The setters choose a mode and store its parameters in one shared record; the
 * computation then switches on that mode and asks the model or the analysis results about the
 * object. Parameters of a mode stay stored when another one is chosen.
 */
#include "view/drawers/colour_by.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <ctime>
#include <utility>

#include "analysis/manager/analysis_results.h"
#include "base/model_library.h"
#include "base/tools/tool_dstring.h"
#include "view/dgl/view_colors.h"

namespace {

enum Mode_e { BY_OBJECT, BY_PHASE, BY_CLASS, BY_LOT, BY_DATE, BY_ATTRIBUTE, BY_OWNER, BY_ANALYSIS_TYPE, BY_UTILITY };

struct Settings_s {
    Mode_e mode = BY_CLASS;
    double thresholds[4] = {0.5, 0.9, 1.0, 1.2};
    std::string attribute, value;
    struct {
        int amount = 0, unit = 0, user = 0, flags = 0;
        std::string text;
    } date;
    struct {
        int user = 0, flags = 0;
    } owner;
} settings;

// Keeps a stored user id valid when the model is compacted and ids change. The callback holds a
// reference to the id and the bare pointer to the name, so both must live as long as it is
// registered; here they are a static record and string literals.
void followCompacting(const char* name, int& user) {
    // Setters may be called repeatedly, so the earlier registration goes first.
    models().RemoveCompactionCallback(1, name);
    models().AddCompactionCallback(name, [name, &user](const IdMap_t& map) {
        int now = 0;
        // Without a map, a user or a new id, the stored one is left as it is.
        if (!map || user < 1 || !map(user, now, name)) return false;
        user = now;
        return true;
    });
}

// Numbers above 7 move up by 50, so the eighth colour is 58 and the fourteenth 64.
int kitColour(int64_t number) { return static_cast<int>(number > 7 ? number + 50 : number); }
// Takes a number counted from 0. With 14 colours, 13 gives 14 and thus 64, while 14 starts again
// at 1.
int cycled(int64_t number) { return kitColour(std::abs(number) % dglGetColorCount() + 1); }

int lotColour(int id) {  // the first colour is kept for what is in no lot
    const int64_t lot = models().GetLotNumberOfObject(id);
    // Lots share the colours from 2 on. With 7 colours, lot 1 gets 2, lot 6 gets 7 and lot 7 gets
    // 2 again.
    return lot ? kitColour((std::abs(lot) - 1) % (dglGetColorCount() - 1) + 2) : 1;
}

int utilityColour(int id) {
    constexpr int colours[] = {5, 3, 4, 7, 2};
    double ratio = 0;
    if (!anaGetObjectUtilityRatio(id, ratio)) return 1;
    // The first limit above the ratio selects the colour, so the limits have to ascend. By the
    // initial ones 0.95 stops at the third and gives 4; a ratio of 1.2 or more passes them all and
    // gives the fifth colour, 2.
    return colours[std::ranges::find_if(settings.thresholds, [=](double limit) { return ratio < limit; }) - settings.thresholds];
}

int attributeColour(int id) {
    const bool isCompared = !settings.value.empty();
    const auto matching = [](bool matches) { return matches ? 3 : 1; };
    // Colour 1 is left for objects without the attribute, so values are spread from 2 on.
    const auto spread = [](int64_t key) { return static_cast<int>(key % (dglGetColorCount() - 1) + 2); };

    // The store does not tell a whole number from a fraction that happens to be whole.
    const bool wantsFraction = settings.value.find('.') != std::string::npos;
    // The attribute's type is not known beforehand, so it is tried as a whole number, a fraction
    // and a text in turn. A wanted value with a point skips the first try, which would compare
    // only whole numbers.
    if (int whole = 0; !wantsFraction && models().GetAttribute(id, settings.attribute, whole))
        return isCompared ? matching(whole == tool_atoi(settings.value.c_str())) : spread(whole);
    if (double number = 0; models().GetAttribute(id, settings.attribute, number)) {
        if (isCompared) return matching(std::abs(number - tool_atof(settings.value.c_str())) < 0.001);
        // The bound comes before the conversion, since a number too large for 64 bits must not be
        // converted.
        return std::abs(number) < 1e18 ? spread(static_cast<int64_t>(std::abs(number))) : 1;
    }
    std::string text;
    if (!models().GetAttribute(id, settings.attribute, text)) return 1;
    // Just the first 255 bytes count, in the comparison as well as in the sum.
    if (text.size() > 255) text.resize(255);
    if (isCompared) return matching(text == settings.value);
    int sum = 0;
    // The cast gives the same sum whether or not plain char is signed. "AB" makes 65 + 66 = 131,
    // which with 14 colours leaves 1 of 13 and becomes colour 3.
    for (const char c : text) sum += static_cast<signed char>(c);
    return spread(sum);
}

}  // namespace

int drGetColorByMode() { return settings.mode; }
// Returns the mode before, with which a caller can restore it. The number is stored unchecked; one
// outside the list computes as colour 1.
int drSetColorByMode(int mode) { return std::exchange(settings.mode, static_cast<Mode_e>(mode)); }
void drSetColorModeCBOB() { settings.mode = BY_OBJECT; }
void drSetColorModeCBPH() { settings.mode = BY_PHASE; }
void drSetColorByClass() { settings.mode = BY_CLASS; }
void drSetColorModeCBLT() { settings.mode = BY_LOT; }
void drSetColorModeCBAT() { settings.mode = BY_ANALYSIS_TYPE; }

void drSetColorByDate(int amount, int unit, const char* text, int user, int flags) {
    settings.mode = BY_DATE;
    settings.date = {amount, unit, user, flags, text ? text : ""};
    followCompacting("UpdateColorByDateUserIdAfterCompactingCB", settings.date.user);
}

void drSetColorByUserAttribute(const char* name, const char* value) {
    // A null name switches back to colouring by class and drops the value as well.
    settings.mode = name ? BY_ATTRIBUTE : BY_CLASS;
    settings.attribute = name ? name : "";
    settings.value = name && value ? value : "";
}

void drSetColorByOwner(int user, int flags) {
    settings.mode = BY_OWNER;
    settings.owner = {user, flags};
    followCompacting("UpdateColorByOwnerUserIdAfterCompactingCB", settings.owner.user);
}

void drSetColorByUtility(const double (&thresholds)[4]) {
    settings.mode = BY_UTILITY;
    std::ranges::copy(thresholds, settings.thresholds);
}

// This and the following getters fill their outputs in any mode; the result tells whether theirs
// is the one in force.
bool drGetColorByDate(int& amount, int& unit, std::string& text, int& user, int& flags) {
    const auto& date = settings.date;
    amount = date.amount;
    unit = date.unit;
    text = date.text;
    user = date.user;
    flags = date.flags;
    return settings.mode == BY_DATE;
}

bool drGetColorByUserAttribute(std::string& name, std::string& value) {
    name = settings.attribute;
    value = settings.value;
    return settings.mode == BY_ATTRIBUTE;
}

bool drGetColorByOwner(int& user, int& flags) {
    user = settings.owner.user;
    flags = settings.owner.flags;
    return settings.mode == BY_OWNER;
}

bool drGetColorByUtility(double (&thresholds)[4]) {
    std::ranges::copy(settings.thresholds, thresholds);
    return settings.mode == BY_UTILITY;
}

int drColorByDateTest(int id) {
    const auto& date = settings.date;
    // Units 1, 2 and 3 are minutes, hours and days, others count as 0 seconds. An amount of 2 in
    // unit 2 makes 7200.
    const int64_t seconds = date.unit == 1 ? 60 : date.unit == 2 ? 3600 : date.unit == 3 ? 86400 : 0;
    return models().PassesDateTest(id, std::time(nullptr), date.amount * seconds, date.user, date.flags, date.text) ? 3 : 1;
}

bool drColorByUserAttributeValue(int id, int& colour) {
    // In other modes the caller's colour stays untouched.
    if (settings.mode != BY_ATTRIBUTE) return false;
    colour = attributeColour(id);
    return true;
}

int drComputeModeColour(int id, int objectClass) {
    switch (settings.mode) {
        // Phases and classes count from 1, hence the subtraction, which is widened first so that
        // the lowest int cannot overflow.
        case BY_PHASE: return cycled(int64_t{models().GetPhaseOfObject(id)} - 1);
        case BY_CLASS: return cycled(int64_t{objectClass} - 1);
        case BY_LOT: return lotColour(id);
        case BY_DATE: return drColorByDateTest(id);
        // The attribute's colour is already a number from 1, so one is taken off before cycling;
        // this adds the shift above 7, and 14 becomes 64.
        case BY_ATTRIBUTE: return cycled(attributeColour(id) - 1);
        case BY_ANALYSIS_TYPE: return cycled(anaGetObjectAnalysisValue(id));
        case BY_UTILITY: return utilityColour(id);
        // Colouring by object or by owner ends here too, with colour 1.
        default: return 1;
    }
}
