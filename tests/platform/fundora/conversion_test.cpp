/*
 * Checks how lengths and other quantities are turned into text and back. Lengths are held in
 * millimetres; the conversion functions read process-wide switches for imperial units, fractions
 * and marks, so tests that set these must put them back. The units functions take a settings
 * object instead, built from options, in which each quantity has its own unit and decimals. Many
 * tests are tables of cases, and two write values and read them back to show that both directions
 * agree.
 */
#include "fundora/conversion.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

#include "fundora/common.h"
#include "fundora/units.h"
#include "support/option_table.h"

namespace {

constexpr double inch = 25.4;

// The switches belong to the process, so the destructor also resets those that only the tests
// themselves change. It runs when an ASSERT leaves the test early, too.
struct ImperialScope_s {  // feet and inches for the length of a test
    ImperialScope_s() {
        conversion::SetEnvImperial(true);
        conversion::SetEnvImperialInput(true);
    }
    ~ImperialScope_s() {
        conversion::SetEnvImperial(false);
        conversion::SetEnvImperialInput(false);
        conversion::set_max_fractions(16);
        conversion::SetDisplayZeroInches(false);
        conversion::EnableDisplayInchMarkAfterFractions(false);
        conversion::set_use_only_inches(false);
    }
};

// Takes inches but passes millimetres, as the conversion functions expect.
std::string text(double inches) { return conversion::auto_create_value_text(1, inches * inch, 3, 0); }

}  // namespace

TEST(Conversion, WritesFeetAndInches) {
    const ImperialScope_s scope;
    // One length and its text in four states: no switch set, inches without feet, zero inches
    // shown after whole feet, and the inch mark behind the fraction.
    struct Case_s {
        double inches;
        const char *usual, *onlyInches, *zeroInches, *markAfter;
    };
    // Fractions are rounded to sixteenths by default. 11 63/64 is 11 and 15.75 sixteenths, which
    // rounds to 16 sixteenths and carries through the inches into 1'. -0.01 rounds to zero and
    // must lose its minus sign. In 12.5 the zero inches are written even without the switch,
    // because a fraction follows the feet.
    const Case_s cases[] = {
        {14.75, "1'-2\"3/4", "14\"3/4", "1'-2\"3/4", "1'-2 3/4\""},
        {2.75, "2\"3/4", "2\"3/4", "2\"3/4", "2 3/4\""},
        {0.75, "3/4\"", "3/4\"", "3/4\"", "3/4\""},
        {12.5, "1'-0\"1/2", "12\"1/2", "1'-0\"1/2", "1'-0 1/2\""},
        {24, "2'", "24\"", "2'-0\"", "2'"},
        {2, "2\"", "2\"", "2\"", "2\""},
        {0, "0\"", "0\"", "0\"", "0\""},
        {-14, "-1'-2\"", "-14\"", "-1'-2\"", "-1'-2\""},
        {11 + 63 / 64.0, "1'", "12\"", "1'-0\"", "1'"},
        {-0.01, "0\"", "0\"", "0\"", "0\""},
    };
    for (const Case_s& c : cases) {
        EXPECT_EQ(text(c.inches), c.usual);
        // One switch is on at a time and goes off again before the next, so each column shows the
        // effect of a single switch.
        conversion::set_use_only_inches(true);
        EXPECT_EQ(text(c.inches), c.onlyInches);
        conversion::set_use_only_inches(false);
        conversion::SetDisplayZeroInches(true);
        EXPECT_EQ(text(c.inches), c.zeroInches);
        conversion::SetDisplayZeroInches(false);
        conversion::EnableDisplayInchMarkAfterFractions(true);
        EXPECT_EQ(text(c.inches), c.markAfter);
        conversion::EnableDisplayInchMarkAfterFractions(false);
    }
    // A number in the format is taken for a length and replaced by its imperial text, whatever its
    // precision says.
    EXPECT_EQ(conversion::Format("L=%.2f (100%%)", 14 * inch), "L=1'-2\" (100%)");
    conversion::set_no_of_input(1);  // an angle
    EXPECT_EQ(conversion::Format("%.3f", 45), "45.000");
    // Back to lengths, since this choice outlasts the call.
    conversion::set_no_of_input(0);

    int feet, inches, numerator, denominator;
    // 31/32 is 15.5 sixteenths and rounds up to a full inch, making 24 inches or 2 feet. With a
    // numerator of 0 the denominator is not compared.
    conversion::split_imperial((23 + 31 / 32.0) * inch, feet, inches, numerator, denominator);
    EXPECT_EQ((std::array{feet, inches, numerator}), (std::array{2, 0, 0}));
    // 0.75 is 12/16 and comes back reduced to 3/4.
    conversion::split_imperial(14.75 * inch, feet, inches, numerator, denominator);
    EXPECT_EQ((std::array{feet, inches, numerator, denominator}), (std::array{1, 2, 3, 4}));
}

TEST(Conversion, ReadsEveryFormOfALength) {
    // The same text is read with imperial and with metric input. An empty optional means that the
    // text must be refused.
    struct Case_s {
        const char* text;
        std::optional<double> imperial, metric;  // inches, millimetres
    };
    const auto inches = [](double value) { return std::optional(value * inch); };
    // A foot or inch mark makes a text imperial in both modes; without one, fractions and dashes
    // count only in imperial mode. There a dash after the first number parts feet from inches, so
    // 12-6 is 144 + 6 = 150, but before a fraction it just joins, so 14-3/4 is 14.75. 20-15 fails
    // because 15 inches exceed a foot. A leading minus covers the whole length: -12-6 1/2 is
    // -150.5. A named unit such as mm beats the mode.
    const Case_s cases[] = {
        {"1'2\"", 14, inches(14)},
        {"1' 2 3/4", 14.75, inches(14.75)},
        {"14 3/4", 14.75, {}},
        {"14-3/4", 14.75, {}},
        {"14.75\"", 14.75, inches(14.75)},
        {"1'-2\"3/4", 14.75, inches(14.75)},
        {"1'-2 3/4\"", 14.75, inches(14.75)},
        {"-1'", -12, inches(-12)},
        {"1.5'", 18, inches(18)},
        {"3/4\"", 0.75, inches(0.75)},
        {"2\"", 2, inches(2)},
        {" 14 ", 14, 14.0},
        {"14,5", 14.5, 14.5},
        {"-0.5", -0.5, -0.5},
        {"1'-0\"3/4", 12.75, inches(12.75)},
        {"12-6", 150, {}},
        {"12-6-1/2", 150.5, {}},
        {"-12-6 1/2", -150.5, {}},
        {"12-6 1/2\"", 150.5, inches(150.5)},
        {"20-15", {}, {}},
        {"20 mm", 20 / inch, 20.0},
        {"1.5ft", 18, inches(18)},
        {"2 furlongs", {}, {}},
        {"", {}, {}},
        {"abc", {}, {}},
        {"1'2'", {}, {}},
        {"3/0\"", {}, {}},
        {"1 2", {}, {}},
        {"5\" or so", {}, {}},
        {"--5", {}, {}},
        {"nan", {}, {}},
        {"1e999", {}, {}},
    };
    for (const Case_s& c : cases) {
        conversion::set_use_imperial_units_input(true);
        const auto imperial = conversion::ParseLength(c.text);
        // Also leaves the switch at metric for the tests that follow.
        conversion::set_use_imperial_units_input(false);
        const auto metric = conversion::ParseLength(c.text);
        // Compared before the values, because value_or(0) below would make a refused text look
        // like a length of 0.
        ASSERT_EQ(imperial.has_value(), c.imperial.has_value()) << c.text;
        ASSERT_EQ(metric.has_value(), c.metric.has_value()) << c.text;
        EXPECT_NEAR(imperial.value_or(0), c.imperial.value_or(0) * inch, 1e-9) << c.text;
        EXPECT_NEAR(metric.value_or(0), c.metric.value_or(0), 1e-9) << c.text;
    }
}

TEST(Conversion, ImperialTextsReadBackToWhatWasWritten) {
    const ImperialScope_s scope;
    for (const int denominator : {16, 128})
        for (const bool markAfter : {false, true}) {
            conversion::set_max_fractions(denominator);
            conversion::EnableDisplayInchMarkAfterFractions(markAfter);
            // One step is a sixteenth of an inch with either denominator, 1/16 or 8/128. The
            // lengths from -20 to 20 feet can therefore be written without rounding, and the
            // narrow tolerance holds.
            for (int n = -240 * denominator; n <= 240 * denominator; n += denominator / 16) {
                const double mm = n * inch / denominator;
                ASSERT_NEAR(conversion::convert_input_length_value(text(mm / inch)), mm, 1e-9) << text(mm / inch);
            }
        }
}

TEST(Conversion, ChecksListsOfLengths) {
    struct Case_s {
        const char* list;
        int result;
        const char* cleaned;
    };
    // A space may part two items or sit inside one, as in 2*1' 2 3/4". Bad items are dropped from
    // the cleaned list and turn the result to 1: neither x nor a repeat count of 0 survives. An
    // empty list is no error.
    for (const Case_s& c : {Case_s{" 100  2*200 50,5 ", 0, "100 2*200 50,5"},
                            {"1'-2\"3/4 2*1' 2 3/4\" 5\"", 0, "1'-2\"3/4 2*1' 2 3/4\" 5\""},
                            {"0\" 12'-6 1/2\" 2*6 1/2\" 3/4\"", 0, "0\" 12'-6 1/2\" 2*6 1/2\" 3/4\""},
                            {"100 x 0*5 200", 1, "100 200"},
                            {"", 0, ""}}) {
        std::string cleaned;
        EXPECT_EQ(conversion::check_length_list_value(c.list, cleaned), c.result) << c.list;
        EXPECT_EQ(cleaned, c.cleaned);
    }
    using Items_t = std::vector<std::string>;
    // A fraction joins the whole number before it, except a 0, so 0 and 3/4" are two items while 6
    // 1/2 is one. A semicolon parts items like a space, and @ becomes * with the spaces around it
    // removed.
    EXPECT_EQ(conversion::SplitLengthList("0 3/4\" 12'-6 1/2\";2*6 1/2 12' 6\" 6@20' 3 @ 22' 6 1/2\" 4\""),
              (Items_t{"0", "3/4\"", "12'-6 1/2\"", "2*6 1/2", "12' 6\"", "6*20'", "3*22' 6 1/2\"", "4\""}));
}

TEST(Conversion, ReportsChooseTheirForm) {
    const double length = 14.75 * inch;
    // The form travels with the call, so no ImperialScope_s is needed here.
    const auto report = [](double mm, int accuracy, const conversion::ValueFormatSettings_t& form) {
        return conversion::CreateValueTextForReport(1, mm, accuracy, form);
    };
    EXPECT_EQ(report(length, 0, {.fractional = 1}), "1'-2\"3/4");
    // Accuracy 2 leaves no quarters, so 14.75 is rounded up to 15.
    EXPECT_EQ(report(length, 2, {.fractional = 1, .onlyInches = 1}), "15\"");
    EXPECT_EQ(report(length, 0, {.decimals = 2}), "1'-2.75\"");
    // With two decimals 11.999 becomes 12.00, which must appear as a foot and not as 12 inches.
    EXPECT_EQ(report(11.999 * inch, 0, {.decimals = 2}), "1'") << "carried over";
    EXPECT_EQ(report(length, 0, {.fractional = 1, .noFeetSymbol = 1, .noFeetSeparator = 1, .noInchSymbol = 1}), "1 2 3/4");
    // Half an inch normally has neither feet nor inches before its fraction; these two settings
    // each bring zeros back.
    EXPECT_EQ(report(0.5 * inch, 0, {.fractional = 1, .zeroFeet = 1}), "0'-0\"1/2");
    EXPECT_EQ(report(0.5 * inch, 0, {.fractional = 1, .zeroInchForFractions = 1}), "0\"1/2");
}

TEST(Conversion, KnowsTheFactorsOfUnits) {
    using namespace conversion;
    // Factors lead to mm for lengths, areas and volumes, kg for masses and N for forces, while
    // loads and stresses count per metre. So in2/ft is 645.16 / 0.3048 = 2116.6667, and ksi comes
    // out in N/m². An unknown or empty name gives 0.
    const std::tuple<double, double> cases[] = {
        {GetLengthUnitConversionFactorByName("feet"), 304.8},
        {GetAreaUnitConversionFactorByName("sq.ft"), 92903.04},
        {GetAreaPerLengthUnitConversionFactorByName("in2/ft"), 2116.6667},  // mm² for each metre
        {GetVolumeUnitConversionFactorByName("m3"), 1e9},
        {GetMassUnitConversionFactorByName("kip"), 453.59237},
        {GetMassPerLengthUnitConversionFactorByName("lbf/ft"), 1.4881639},
        {GetMassPerLength3UnitConversionFactorByName("lbf/ft3"), 16.018463},
        {GetLength4UnitConversionFactorByName("in4"), 416231.4256},
        {GetForceUnitConversionFactorByName("kip"), 4448.2216},
        {GetForcePerLengthUnitConversionFactorByName("kip/ft"), 14593.903},
        {GetForceLengthUnitConversionFactorByName("kip-ft"), 1355.8179},
        {GetForceLengthPerLengthUnitConversionFactorByName("kip-ft/ft"), 4448.2216},
        {GetForcePerLengthUnitConversionFactor2ByName("psf"), 47.880259},
        {GetForcePerLength2UnitConversionFactor2ByName("ksi"), 6894757.3},
        {GetForcePerLength2UnitConversionFactor2ByName("kN/cm2"), 1e7},
        {GetOldForceUnitConversionFactor("T"), 9806.65},
        {GetOldForceUnitConversionFactor(""), 0},
        {GetLengthUnitConversionFactorByName("parsec"), 0},
    };
    // The tolerance grows with the expected value, so where 0 is expected the factor must be
    // exactly 0.
    for (const auto& [factor, expected] : cases) EXPECT_NEAR(factor, expected, 1e-7 * expected);
}

namespace {

// Answers options from its table of values. The imperial date puts the month first in the date
// text at the end of the test below.
struct Options_s : OptionTable_c {
    bool IsDoubleDefined(std::string_view) override { return false; }
    bool IsImperialDate() override { return true; }
};

}  // namespace

TEST(Units, FollowTheOptions) {
    Options_s options;
    // A unit option holds the quantity times 100 plus the place of the unit: 1001 is place 1 of
    // quantity 10, centimetres. 10099 asks for place 99 of quantity 100, which does not exist.
    options.values = {{"QZ_UNIT_INPUT_LENGTH", "1001"},
                      {"QZ_UNITDECIMALS_INPUT_LENGTH", "2"},
                      {"QZ_UNIT_INPUT_FORCE", "10099"},
                      {"QZ_UNITDECIMALS_INPUT_FORCE", "99"}};
    const auto settings = units::CreateSettingsInstance(&options);
    EXPECT_EQ(units::GetLabel(*settings, 10), "albl_Units_cm");
    EXPECT_EQ(units::FormatUnitValue(*settings, 10, 0, 1250), "125.00");
    // With 1 as the third argument the trailing zeros are dropped.
    EXPECT_EQ(units::FormatUnitValue(*settings, 10, 1, 1250), "125");
    // -0.001 mm is -0.0001 cm, which rounds to zero at two decimals and must not keep its minus
    // sign.
    EXPECT_EQ(units::FormatUnitValue(*settings, 10, 0, -0.001), "0.00");
    EXPECT_EQ(units::GetLabel(*settings, 100), "albl_Units_kN") << "no such unit: as without the option";
    EXPECT_EQ(settings->GetDecimals(100), 6);
    // A bare number counts in the chosen centimetres, so 125 is 1250 mm, while a named unit or a
    // mark overrides them. Text that is no length, or that names a unit of force, gives 0.
    for (const auto& [text, mm] :
         {std::pair{"125", 1250.0}, {"12,5", 125}, {"12.5 m", 12500}, {"2\"", 50.8}, {"1'-2\"", 355.6}, {"x", 0}, {"5 kN", 0}})
        EXPECT_NEAR(units::ParseUnitValue(*settings, 10, text), mm, 1e-9) << text;

    settings->OnUnitOption("QZ_UNIT_INPUT_LENGTH", 1005);
    EXPECT_TRUE(settings->IsImperialInput(10));
    EXPECT_EQ(units::FormatUnitValue(*settings, 10, 0, 14.75 * inch), "1'-2\"3/4");
    EXPECT_NEAR(units::ParseUnitValue(*settings, 10, "14 3/4"), 14.75 * inch, 1e-9);
    EXPECT_EQ(units::GetConversionFactor(*settings, 10), inch) << "as a number without marks counts";
    // Unit 1005 writes feet and inches, 1006 inches alone.
    settings->OnUnitOption("QZ_UNIT_INPUT_LENGTH", 1006);
    EXPECT_EQ(units::FormatUnitValue(*settings, 10, 0, 14.75 * inch), "14\"3/4");
    EXPECT_FALSE(conversion::get_use_only_inches()) << "the process-wide setting is as before";
    settings->OnDecimalsOption("QZ_UNITDECIMALS_OUTPUT_REINFORCEMAREA", 1);
    EXPECT_EQ(settings->GetDecimals(21), 1);
    EXPECT_EQ(units::GetLabel(*settings, 400), "");
    // Quantity 402 is a date in seconds since 1970, so 86400 is the second of January.
    EXPECT_EQ(units::FormatUnitValue(*settings, 402, 0, 86400), "01/02/1970 00:00");
}

TEST(Units, NumbersComeWithTheNamesOfTheirUnits) {
    const auto settings = units::CreateSettingsInstance(nullptr);
    struct Case_s {
        const char* text;
        int quantity;
        std::optional<double> value;
    };
    // The unit must fit the quantity, so an area is refused where a force is wanted, and so is a
    // unit without a number. A comma, an exponent, a missing space and the signs ², · and ° are
    // all accepted.
    for (const auto& [text, quantity, value] : {Case_s{"25 N/mm2", 122, 25e6},
                                                {"-5kN/m2", 120, -5e3},
                                                {"0,5 m2", 20, 5e5},
                                                {"1e3 kN", 100, 1e6},
                                                {"2.5E-1 kN", 100, 250},
                                                {"25 N/mm²", 122, 25e6},
                                                {"2 kN·m", 200, 2e3},
                                                {"45°", 5, 45},
                                                {"3 m2", 100, {}},
                                                {"N/mm2", 122, {}}})
        EXPECT_EQ(units::ParseMetricValue(*settings, text, quantity), value) << text;
}

TEST(Units, EveryUnitReadsBackWhatItShows) {
    const auto settings = units::CreateSettingsInstance(nullptr);
    // The fixed seed gives the same values on each run, so a failure can be repeated.
    std::mt19937 random(1);
    std::uniform_real_distribution<double> mantissa(-1, 1);
    // All units that the options can choose, with random values in their usual size
    for (const auto& [name, quantity, places] : {std::tuple{"INPUT_LENGTH", 10, 5},
                                                 {"INPUT_FORCE", 100, 7},
                                                 {"INPUT_MODULUS", 124, 19},
                                                 {"INPUT_MOMENT", 200, 9},
                                                 {"INPUT_SPRING_CONSTANT", 112, 9},
                                                 {"INPUT_WARPINGCONSTANT", 60, 3},
                                                 {"INPUT_DENSITY", 131, 5}}) {
        // Twelve decimals keep the rounding of the text near 5e-13 of a unit, well below the
        // tolerance of 1e-11 used further down.
        settings->OnDecimalsOption(std::string("QZ_UNITDECIMALS_") + name, 12);
        // Lengths stop at place 4, before the imperial units 1005 and 1006, whose fractions would
        // round a random value.
        for (int place = 0; place < places; ++place) {
            settings->OnUnitOption(std::string("QZ_UNIT_") + name, quantity * 100 + place);
            // A place that does not exist falls back to another unit; without this check the loop
            // would quietly test that one instead.
            ASSERT_EQ(settings->GetUnit(quantity), quantity * 100 + place);
            const double factor = units::GetConversionFactor(*settings, quantity);
            EXPECT_GT(factor, 0.001) << "templates refuse smaller ones";
            for (int i = 0; i < 20; ++i) {
                const double value = mantissa(random) * 1000 * factor;
                // The third argument alternates, so texts with and without trailing zeros are both
                // read back.
                EXPECT_NEAR(units::ParseUnitValue(*settings, quantity, units::FormatUnitValue(*settings, quantity, i % 2, value)), value,
                            1e-11 * factor)
                    << name << place;
            }
        }
    }
}
