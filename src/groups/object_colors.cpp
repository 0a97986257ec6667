/*
 * Turns facts about an object, such as its class, lot, phase, attribute or utilization, into an
 * index of a small fixed palette. The row's colour code selects the fact, a helper reduces it to a
 * number, and the number is wrapped into the available colours. One flag, set by the listener,
 * halves that range for later computations. Different values can therefore share a colour.
 */
#include "groups/object_colors.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <optional>

#include "analysis/manager/analysis_results.h"
#include "base/model_library.h"
#include "groups/representation/representation_rows.h"

namespace {

bool usesEightColors = false;

int colorCount() { return usesEightColors ? 7 : 14; }
int paletteIndex(int64_t number) { return static_cast<int>(number > 7 ? number + 50 : number); }
// Gives 1 to 7 or, with all colours, also 58 to 64: 0 gives 1, 13 gives 14 and so 64, and 14
// starts again at 1.
int cycled(int64_t number) { return paletteIndex(std::abs(number) % colorCount() + 1); }

// The fraction and the sign are dropped, so -2.7 gives 2. The limit is tested before the
// conversion, which is undefined for numbers beyond int64_t; NaN fails the test too.
std::optional<int64_t> keyOf(double number) { return std::abs(number) < 1e18 ? std::optional(int64_t(std::abs(number))) : std::nullopt; }
std::optional<int64_t> keyOf(int number) { return number; }

std::optional<int64_t> keyOf(const std::string& text) {
    // The sum of the characters ignores their order: "ab" and "ba" both give 195.
    return text.empty() ? std::nullopt : std::optional(std::accumulate(text.begin(), text.end(), int64_t()));
}

// A user attribute, else a property such as "proPROFILE", as a number that equal values share.
std::optional<int64_t> attributeKey(int id, const std::string& name) {
    if (int whole = 0; models().GetAttribute(id, name, whole)) return keyOf(whole);
    if (double number = 0; models().GetAttribute(id, name, number)) return keyOf(number);
    if (std::string text; models().GetAttribute(id, name, text)) return keyOf(text);
    return std::visit([](const auto& value) { return keyOf(value); }, model::EvaluatedObject_c(id).Property("co_part", name));
}

int lotColor(int id) {  // the first colour is kept for what is in no lot
    const int64_t lot = models().GetLotNumberOfObject(id);
    // Lots wrap over one colour fewer: with 14 colours lot 1 gets 2, lot 13 gets 64 and lot 14
    // gets 2 again.
    return lot ? paletteIndex((std::abs(lot) - 1) % (colorCount() - 1) + 2) : 1;
}

int utilizationColor(int id, const double (&limits)[4]) {
    constexpr int colours[] = {5, 3, 4, 7, 2};
    double ratio = 0;
    if (!anaGetObjectUtilityRatio(id, ratio)) return 1;
    // The first limit above the ratio picks the colour. With limits 0.25, 0.5, 0.75 and 1, a ratio
    // of 0.6 gives 4, and 1 or more runs past the end to the fifth colour, 2.
    return colours[std::ranges::find_if(limits, [=](double limit) { return ratio < limit; }) - limits];
}

}  // namespace

std::function<void(bool)> diaReprMakeEightColorsListener() {
    return [](bool on) { usesEightColors = on; };
}

bool diaGetPaletteColor(int index, int& red, int& green, int& blue) {
    struct Colour_s {
        int index, red, green, blue;
    };
    static constexpr Colour_s palette[] = {{0, 0, 0, 0},        {1, 255, 255, 255},  {2, 255, 0, 0},     {3, 0, 255, 0},
                                           {4, 0, 0, 255},      {5, 0, 255, 255},    {6, 255, 255, 0},   {7, 255, 0, 255},
                                           {58, 125, 125, 125}, {59, 207, 100, 130}, {60, 143, 177, 63}, {61, 96, 187, 210},
                                           {62, 137, 101, 177}, {63, 225, 130, 0},   {64, 51, 126, 183}};
    const auto found = std::ranges::find(palette, index, &Colour_s::index);
    if (found == std::end(palette)) {
        red = green = blue = 153;
        return false;
    }
    red = found->red;
    green = found->green;
    blue = found->blue;
    return true;
}

diaAutomaticColor_s diaComputeAutomaticColor(int id, int objectClass, const dia_object_representation_table_t& row, bool isReference) {
    // Attributes and limits have ranges of codes, so they are tested before the switch. An
    // attribute without a usable key falls back to the class.
    if (diaIsAttributeColor(row.colour)) return {cycled(attributeKey(id, row.attribute).value_or(objectClass) - 1), diaAttributeColors};
    if (diaIsAnalysisColor(row.colour)) return {utilizationColor(id, row.limits), diaAnalysisColors};
    switch (row.colour) {
        case diaColorByClass: return {isReference ? diaColorAsIs : cycled(int64_t{objectClass} - 1), row.colour};
        case diaColorByLot: return {lotColor(id), row.colour};
        case diaColorByPhase: return {cycled(int64_t{models().GetPhaseOfObject(id)} - 1), row.colour};
        case diaColorByAnalysisType: return {cycled(anaGetObjectAnalysisValue(id)), row.colour};
        default: return {};
    }
}
