// Rows that a description defines once and uses with parameters.

#include <gtest/gtest.h>

#include "fenestra/ail.h"

using namespace fenestra;

namespace {

std::optional<std::string> include(const std::string& name) {
    if (name == "broken.ail") return "\ndefine a x { text $y }";
    if (name != "rows.ail") return std::nullopt;
    return R"(include rows.ail
              dialog own
              define field name label enable=$(name)_on callback="" {
                checkbutton $enable; text $name $label CALLBACK $callback CALLBACKPARAMETER "box = $enable"
              })";
}

std::string written(const std::vector<ail::Object_s>& objects) {
    std::string text;
    for (const ail::Object_s& object : objects) {
        text += object.cls + ' ' + object.name;
        for (const auto& [name, value] : object.attributes) text += ' ' + name + '=' + value;
        text += object.children.empty() ? "; " : " { " + written(object.children) + "} ";
    }
    return text;
}

std::string parsed(const std::string& text) {
    std::vector<ail::Object_s> objects;
    std::string error;
    return ail::Parse("include rows.ail\n" + text, objects, error, include) ? written(objects) : error;
}

}  // namespace

TEST(Definitions, ExpandWithDefaultsChildrenAndOtherDefinitions) {
    EXPECT_EQ(parsed(R"(define box label name { container $name { use field $(name)1 $label; $children } }
                        dialog d { use box "$(name) in US$" x { use field y "" callback=OK enable="both" } })"),
              "dialog d { container x { checkbutton x1_on; text x1 LABEL=$(name) in US$ CALLBACKPARAMETER=box = x1_on; "
              "checkbutton both; text y CALLBACK=OK CALLBACKPARAMETER=box = both; } } ");
}

TEST(Definitions, AWrongUseIsToldWithItsLine) {
    const std::pair<const char*, const char*> cases[] = {
        {"dialog d {\nuse feld a b\n}", "3: feld is not defined"},
        {"use field a\n", "2: field needs a value for label"},
        {"use field a b c", "2: 'c' is one value too many for field"},
        {"use field a b enabled=c", "2: field has no parameter enabled"},
        {"use field a b { text c }", "2: field takes no children"},
        {"define field { }", "2: field is defined twice"},
        {"define again { use again }", "2: again is not defined"},
        {"define a x=$y y { }", "2: $y is no parameter"},
        {"define a x { text $(x }", "2: ')' is missing after $(x"},
        {"dialog d { define a { } }", "2: define belongs at the top level"},
        {"include none.ail", "2: none.ail cannot be read"},
        {"include broken.ail", "2: in broken.ail:2: $y is no parameter"},
    };
    for (const auto& [text, error] : cases) EXPECT_EQ(parsed(text), error);
}
