// From the text of a profile to what it means.

#include <strings.h>

#include <charconv>
#include <cmath>
#include <span>

#include "fundora/conversion.h"
#include "fundora/text.h"
#include "indexa/loading.h"
#include "indexa/multi_section.h"
#include "indexa/names_for_numbers.h"
#include "indexa/printed_names.h"
#include "indexa/state.h"

namespace catalogs {

namespace {

// Turns the text of a profile into a Resolved_s with its kind, type, normal name and values by
// symbol, and turns names back into text for people. A text is first looked up whole among the
// library's profiles, then read as inches if it has quote marks, then as bare numbers, and at last
// as a known prefix with dimensions behind it. Resolve keeps its answers by text, and the
// separator and the list of prefixes are kept likewise, until the revision in TheState() moves.
// Whoever changes the content must therefore raise the revision, or old answers go on being given.
constexpr size_t longestName = 1023;

// substr cuts at the end of the text, so a text shorter than the start compares as unequal and
// needs no check of its length.
bool startsIgnoringCase(std::string_view text, std::string_view start) {
    return tools::EqualIgnoringCase(text.substr(0, start.size()), start);
}

// A plain comparison does not depend on the locale and takes negative chars, which std::isdigit
// does not allow.
bool digit(char c) { return c >= '0' && c <= '9'; }

std::string trimmed(const std::string& text) { return std::string(tools::Trimmed(text)); }

// An entry by its exact name, else the one that differs in the case of letters only.
template <class T>
std::shared_ptr<const T> find(const ProfileContent_s::ByName_t<T>& map, const std::string& name) {
    const auto found = map.lower_bound(name);  // names that differ only in case stand side by side
    // lower_bound stops at the first name that is not before the wanted one: the exact name if
    // there is one, else perhaps a variant in other letters.
    if (found != map.end() && tools::EqualIgnoringCase(found->first, name)) return found->second;
    // A variant may also sort just before the wanted name, so the entry in front is tried too,
    // unless there is none.
    if (found != map.begin() && tools::EqualIgnoringCase(std::prev(found)->first, name)) return std::prev(found)->second;
    return {};
}

const std::string& separator() {
    static uint64_t revision = 0;
    static std::string text;
    // The option is read again only after the revision has moved, since this runs for each sign of
    // each name.
    if (revision != TheState().revision) {
        text = OptionText("QZ_PARAMETRIC_PROFILE_SEPARATOR", "*").substr(0, 1);
        // A digit or a point would be taken for part of a number, and a hyphen is a separator in
        // its own right, so the star stands in for them.
        if (digit(text[0]) || text == "." || text == "-") text = "*";
        revision = TheState().revision;
    }
    return text;
}

// Which of family, definition and item is set tells the kind of the entry; resolve and
// GetParametricPrefixes branch on that.
struct Prefix_s {
    std::string text;
    // Not owned: it points at an element of Families(), which has to outlive the list of prefixes.
    const Family_s* family = nullptr;
    std::shared_ptr<const Definition_s> definition;
    std::shared_ptr<const pdbProfileItem_c> item;  // a multi-section profile
    NameTemplate_s form;                           // of a definition or item
};

// Everything that may stand before dimensions, the longest first.
const std::vector<Prefix_s>& prefixes() {
    // The list is refilled in place and handed out by reference, so a loop over it must not do
    // anything that raises the revision and then asks for the prefixes again.
    static uint64_t revision = 0;
    static std::vector<Prefix_s> all;
    if (revision == TheState().revision) return all;
    revision = TheState().revision;
    all.clear();
    for (const Family_s& family : Families())
        for (const std::string& prefix : family.prefixes) all.push_back({prefix, &family, {}, {}, {}});
    // Lets an option name a further prefix for plates. The subtype is the first of the type: 5
    // gives 5001 and 52 gives 52001.
    const auto addPlate = [&](const char* option, int type) {
        // A prefix that begins with a digit could never be reached, because resolve takes such a
        // text for bare numbers before it looks at prefixes.
        if (const std::string prefix = trimmed(OptionText(option)); !prefix.empty() && !digit(prefix[0]) && prefix.size() < 30)
            all.push_back({prefix, FindFamily(type, type * 1000 + 1), {}, {}, {}});
    };
    addPlate("QZ_PLATE_NAME", 5);
    addPlate("QZ_FOLDED_PLATE_NAME", 52);
    for (const auto& [name, definition] : TheState().content.definitions)
        all.push_back({name, nullptr, definition, {}, definition->nameTemplate});
    // Only items with symbols for their names can have dimensions behind them; the others are
    // found by their whole name alone.
    for (const auto& [name, item] : TheState().content.profiles)
        if (const auto symbols = NameSymbols(*item); !symbols.empty()) {
            std::string form;
            // Builds the text of a template from the symbols: h and b become "[h]*[b]".
            for (const std::string& symbol : symbols) form += (form.empty() ? "[" : "*[") + symbol + "]";
            all.push_back({name, nullptr, {}, item, ReadNameTemplate(form)});
        }
    // With the longest first, a prefix PLT is tried before PL, which would leave a T in front of
    // the numbers. Being stable, the sort keeps equal lengths in the order they were added:
    // families, plate options, definitions, items.
    std::ranges::stable_sort(all, [](const Prefix_s& a, const Prefix_s& b) { return a.text.size() > b.text.size(); });
    return all;
}

// The numbers and separators behind a prefix.
bool splitDimensions(std::string_view text, std::vector<std::string>& values, std::vector<std::string>& separators) {
    // With this option on, a point ends a number: 10.5 is then read as 10 and 5, not as ten and a
    // half.
    const bool pointSeparates = OptionNumber("QZ_USE_POINT_AS_SEPARATOR_IN_PROFILE_NAME", 0) != 0;
    // Each character of this option counts as a separator by itself, as the search below is for
    // one sign at a time.
    const std::string further = OptionText("QZ_USER_DEFINED_PARAMETRIC_PROFILE_SEPARATORS");
    for (size_t at = 0;;) {
        size_t end = at;
        int points = 0;
        while (end < text.size() && (digit(text[end]) || (text[end] == '.' && !pointSeparates))) points += text[end++] == '.';
        // Refuses a place without a number, such as the end of "10*", a number with two points,
        // and a lone point. Both ".5" and "5." pass.
        if (end == at || points > 1 || (points && end == at + 1)) return false;
        // Values are added as they are met, so a failure leaves the first ones in the vectors.
        // Callers pass fresh vectors for each attempt.
        values.emplace_back(text.substr(at, end - at));
        // The only way to succeed is to end right behind a number, so there is one value more than
        // there are separators.
        if (end == text.size()) return true;
        const std::string_view rest = text.substr(end);
        size_t width = 1;
        std::string sign(rest.substr(0, 1));
        if (rest.starts_with("×")) {
            sign = "*";
            // The sign takes more than one byte in UTF-8, so its whole width has to be skipped; a
            // single byte of it would match nothing.
            width = std::string_view("×").size();
        } else if (sign == "x" || sign == "X" || sign == separator() || (sign == "." && pointSeparates)) {
            // The spellings of the star are made one, so that 200x100 and 200*100 lead to the same
            // name. A hyphen, a slash and the user's own signs stay as typed.
            sign = "*";
        } else if (sign != "*" && sign != "-" && sign != "/" && further.find(sign) == std::string::npos) {
            return false;
        }
        separators.push_back(sign);
        at = end + width;
    }
}

// Appends to the numbers and stops at the first text it refuses, so the vector counts only when
// the result is true.
bool toNumbers(const std::vector<std::string>& texts, std::vector<double>& numbers) {
    for (const std::string& text : texts) {
        // Stays zero if nothing can be read, which the next check refuses along with a true zero.
        double number = 0;
        std::from_chars(text.data(), text.data() + text.size(), number);
        // Dimensions must be above zero and at most 1e7. Written as a negation, the first test
        // would refuse NaN as well.
        if (!(number > 0) || number > 1e7) return false;
        numbers.push_back(number);
    }
    return true;
}

int decimalsOfNames() {
    const bool isImperial = conversion::get_input_units() != 1;  // 3/16" are 4.7625 mm
    const int decimals = OptionNumber(isImperial ? "QZ_MAX_DECIMALS_IN_IMPERIAL_PROFILE_NAME" : "QZ_MAX_DECIMALS_IN_PROFILE_NAME", -1);
    // One to nine decimals are taken from the option; an unset option, which reads as -1, a zero
    // or a larger number gives 6.
    return decimals > 0 && decimals < 10 ? decimals : 6;
}
// Shifts the point, rounds halves away from zero and shifts back: 4.7625 to two decimals is
// 476.25, then 476, then 4.76.
double roundedTo(int decimals, double number) {
    const double factor = std::pow(10.0, decimals);
    return std::round(number * factor) / factor;
}
// Without a precision to_chars gives the shortest digits that read back as the same number, and
// fixed keeps exponents out: 290.0 becomes 290.
std::string textOf(double number) {
    char buffer[64];
    return {buffer, std::to_chars(buffer, buffer + sizeof buffer, number, std::chars_format::fixed).ptr};
}

// Takes the separators from the template, not from what was typed, so that different spellings get
// one name. There may be fewer numbers than symbols, as for a sketched profile, but never more:
// separators are indexed without a check, and callers compare the counts first.
std::string normalName(const std::string& prefix, const NameTemplate_s& form, const std::vector<double>& numbers, const std::string& star) {
    std::string text = prefix;
    for (size_t i = 0; i < numbers.size(); ++i) {
        if (i) text += form.separators[i - 1] == "*" ? star : form.separators[i - 1];
        text += NumberText(numbers[i]);
    }
    return text;
}

// The first template with just this many symbols wins, so their order matters. The pointer leads
// into the vector that was passed and is null if no count fits.
const NameTemplate_s* fittingTemplate(const std::vector<NameTemplate_s>& templates, size_t count) {
    for (const NameTemplate_s& form : templates)
        if (form.symbols.size() == count) return &form;
    return nullptr;
}

// Asks the source of sketches for the outlines with these values and looks only at whether that
// worked; the outline itself is dropped. Where no source is set, each size counts as drawable.
bool isSizeDrawable(const std::string& sketch, const std::vector<std::pair<std::string, double>>& symbols) {
    SketchSource_i* const sketches = TheState().sketches;
    std::vector<ProfileValue_s> values;
    for (const auto& [name, value] : symbols) values.push_back({name, value});
    Outlines_t outline;
    return !sketches || sketches->GetOutlines(sketch, values, outline);
}

// Leaves prefix and symbols empty, since digits in a library name are part of the name.
// isOfCatalog and ProfileNameForNumbers recognise a whole library name by the missing symbols.
std::shared_ptr<Resolved_s> fromLibrary(const std::shared_ptr<const pdbProfileItem_c>& item) {
    auto result = std::make_shared<Resolved_s>();
    result->kind = item->IsParametricForm() ? Resolved_s::MultiSection : Resolved_s::Library;
    result->normal = item->name;
    result->item = item;
    // Cross sections are counted from 1, and the first one gives the profile its type.
    item->GetType(1, result->type, result->subType);
    result->family = FindFamily(result->type, result->subType);
    return result;
}

// PL3/4"*10" to PL19.05*254. A hyphen belongs to the length behind a foot mark, and before a fraction where names have no hyphens:
// PL1-1/2*6.
std::string inMillimetres(const std::string& text) {
    // Without a known prefix the lengths begin at the first digit. A text with no digit gives npos
    // and is returned unchanged below.
    size_t length = text.find_first_of("0123456789");
    bool hasHyphens = false;
    for (const Prefix_s& prefix : prefixes())
        if (startsIgnoringCase(text, prefix.text)) {
            // A definition or an item has one template, a family a list of them; the span lets
            // both go through the same search for hyphens.
            const auto templates = prefix.family ? std::span(prefix.family->templates) : std::span(&prefix.form, 1);
            hasHyphens =
                std::ranges::any_of(templates, [](const NameTemplate_s& form) { return std::ranges::count(form.separators, "-") > 0; });
            length = prefix.text.size();
            break;
        }
    if (length >= text.size()) return text;
    // Tells whether digits and then a slash follow: true for the 1/2 of 1-1/2, false for the 6 of
    // 1-6.
    const auto isFraction = [&](size_t at) {
        const size_t end = text.find_first_not_of("0123456789", at);
        return end != text.npos && end > at && text[end] == '/';
    };
    std::string result = text.substr(0, length), piece;
    const auto take = [&] {
        const auto mm = conversion::ParseLength(piece);
        const double tenths = std::round(mm.value_or(0) * 10) / 10;  // 0.3937" is 10 mm; no fraction comes as near to one
        // 0.3937" is 9.99998 mm, within 0.0015 of 10, and becomes 10. 3/8" is 9.525 mm, 0.025 away
        // from 9.5, and stays as it is.
        if (mm) result += NumberText(std::abs(*mm - tenths) < 0.0015 ? tenths : *mm);
        piece.clear();
        return mm.has_value();
    };
    for (size_t i = length; i < text.size(); ++i) {
        const char c = text[i];
        // Decides whether a hyphen is inside a length. In PL1-1/2*6 it is followed by a fraction,
        // so the piece grows to 1-1/2 and is 38.1 mm, and the result is PL38.1*152.4. In 1'-6" it
        // follows the foot mark.
        const bool joins = c == '-' && (piece.empty() || piece.back() == '\'' || (!hasHyphens && digit(piece.back()) && isFraction(i + 1)));
        const bool separates = c == '*' || c == 'x' || c == 'X' || (c == '-' && !joins);
        if (!separates) {
            piece += c;
            continue;
        }
        // One length that can't be read gives back the whole text as it came, never a mixture of
        // units.
        if (!take()) return text;
        result += c;
    }
    // The last length has no separator behind it and is converted here.
    return take() ? result : text;
}

// HSS 4X4X.25 to HSS4X4X0.25, or to HSS4X4X1/4, as mills name it
std::string asMillsName(const std::string& typed, bool inFractions) {
    std::string name;
    for (size_t i = 0; i < typed.size(); ++i) {
        // A space between two digits stands before a fraction, so 1 1/2 becomes 1-1/2; other
        // spaces are dropped.
        const bool isInNumber = i > 0 && i + 1 < typed.size() && digit(typed[i - 1]) && digit(typed[i + 1]);
        if (typed[i] != ' ' || isInNumber) name += typed[i] == ' ' ? '-' : typed[i];
    }
    constexpr const char* numbers = "0123456789.";
    constexpr int parts = 16;
    std::string result;
    // Each round copies what is not a number and then handles the number behind it. The end of the
    // name takes the place of npos, so the last number may be empty and adds nothing.
    for (size_t at = 0, end = 0; at < name.size(); at = end) {
        end = std::min(name.find_first_of(numbers, at), name.size());
        result += name.substr(at, end - at);
        at = end;
        end = std::min(name.find_first_not_of(numbers, at), name.size());
        const std::string text = name.substr(at, end - at);
        double size = 0;
        std::from_chars(text.data(), text.data() + text.size(), size);
        int part = int(std::lround(size * parts)), of = parts;
        // A number stays as typed, but for a zero before a leading point, when decimals are
        // wanted, when it has no point, when it is zero, or when it is no whole count of
        // sixteenths.
        if (!inFractions || text.find('.') == text.npos || std::fabs(size * parts - part) > 1e-6 || part == 0) {
            result += (text.starts_with('.') ? "0" : "") + text;
            continue;
        }
        // Halves both parts while that is possible: 0.25 is 4/16, then 2/8, then 1/4. A whole
        // number such as 2.0 ends at 2/1, leaving no fraction.
        for (; part % 2 == 0 && of > 1; of /= 2) part /= 2;
        const int whole = part / of;
        part %= of;
        if (whole > 0) result += std::to_string(whole);
        // 1.5 is 24/16, shortened to 3/2, which gives the whole 1, the rest 1 and the text 1-1/2.
        if (part > 0) result += (whole > 0 ? "-" : "") + std::to_string(part) + '/' + std::to_string(of);
    }
    return result;
}

// P1-1/2 to PIPE1-1/2STD, PX to extra strong and PXX to double extra strong pipe
std::string asPipe(const std::string& name) {
    const size_t size = std::min(name.find_first_of("0123456789"), name.size());
    // The letters before the first digit must equal a kind as a whole, so that PL is not taken for
    // P. PX2 becomes PIPE2XS.
    for (const auto& [kind, weight] : {std::pair("P", "STD"), {"PIPE", "STD"}, {"PX", "XS"}, {"PXX", "XXS"}})
        if (tools::EqualIgnoringCase(name.substr(0, size), kind)) return "PIPE" + name.substr(size) + weight;
    return name;
}

// Looks in the open catalog first, so its profile wins over one of the same name in the delivered
// catalog of the other units.
std::shared_ptr<const pdbProfileItem_c> findRolled(const std::string& name) {
    State_s& state = TheState();
    if (const auto item = find(state.content.profiles, name)) return item;
    if (!state.ofOtherUnits) {
        // Set before reading, so that a catalog that is absent or can't be read is not tried again
        // at each unknown name. CloseCatalogs resets it.
        state.ofOtherUnits.emplace();
        if (const std::string path = CatalogOfOtherUnits("profdb.bin"); !path.empty()) ReadProfiles(path, *state.ofOtherUnits);
    }
    return find(state.ofOtherUnits->profiles, name);
}

std::shared_ptr<const Resolved_s> resolve(const std::string& text) {
    // Resolve has trimmed the text by now, so the limit counts what remains.
    if (text.empty() || text.size() > longestName) return {};
    // Whole names come first: a library name that looks like a prefix with dimensions must stay
    // the library's profile.
    if (const auto item = findRolled(text)) return fromLibrary(item);

    constexpr const char* marks = "'\"";
    if (text.find_first_of(marks) != text.npos) {  // PL1/2"*6 is in inches whatever the units
        const bool isImperial = conversion::get_use_imperial_units_input();
        // The unit of input is a switch for the whole program, so it is set only around the
        // conversion and put back before anything else is resolved.
        conversion::set_use_imperial_units_input(true);
        const std::string metric = inMillimetres(text);
        conversion::set_use_imperial_units_input(isImperial);
        // inMillimetres returns the text unchanged when it fails, with its marks still there.
        // Going on only without marks keeps this call from repeating itself without end.
        return metric.find_first_of(marks) == metric.npos ? resolve(metric) : nullptr;
    }

    if (digit(text[0])) {  // a rectangle or a thickness of concrete
        static const std::vector<NameTemplate_s> templates{ReadNameTemplate("[b]*[t]"), ReadNameTemplate("[t]")};
        std::vector<std::string> values, separators;
        std::vector<double> numbers;
        if (!splitDimensions(text, values, separators) || !toNumbers(values, numbers)) return {};
        const NameTemplate_s* form = fittingTemplate(templates, numbers.size());
        // Only stars may stand here: 200x100 gives b=200 and t=100, while 200-100 is refused. One
        // number alone is the thickness.
        if (!form || std::ranges::any_of(separators, [](const std::string& s) { return s != "*"; })) return {};
        auto result = std::make_shared<Resolved_s>();
        result->kind = Resolved_s::FamilyText;
        // Bare numbers share the family and types of a plate, but the prefix stays empty.
        result->family = FindFamily(5, 5001);
        result->type = 5;
        result->subType = 5001;
        result->normal = normalName("", *form, numbers, separator());
        for (size_t i = 0; i < numbers.size(); ++i) result->symbols.emplace_back(form->symbols[i], numbers[i]);
        return result;
    }

    // A prefix that fits but has something other than suitable dimensions behind it is passed
    // over, and shorter ones get their turn.
    for (const Prefix_s& prefix : prefixes()) {
        if (!startsIgnoringCase(text, prefix.text)) continue;
        std::vector<std::string> values, separators;
        std::vector<double> numbers;
        const std::string_view dimensions = std::string_view(text).substr(prefix.text.size());
        const bool whole = prefix.definition && dimensions.empty();  // a definition's name alone: its default values
        if (!whole && (!splitDimensions(dimensions, values, separators) || !toNumbers(values, numbers))) continue;
        // A family chooses among its templates by the count of numbers, while a definition or an
        // item has just one form.
        const NameTemplate_s* form = prefix.family ? fittingTemplate(prefix.family->templates, numbers.size()) : &prefix.form;
        const bool isDrawn = prefix.definition && prefix.definition->sketched;  // what the name leaves out is as drawn
        const size_t most = form ? form->symbols.size() : 0;
        // Too many numbers are always refused. Too few are accepted for a definition's bare name
        // and for a sketched definition, whose missing values have defaults.
        if (!form || numbers.size() > most || (numbers.size() < most && !whole && !isDrawn)) continue;

        auto result = std::make_shared<Resolved_s>();
        result->prefix = prefix.text;
        result->normal = normalName(prefix.text, *form, numbers, "*");
        // The look-up needs stars whatever separator is set: L200x100x10 was split and joined
        // again as L200*100*10, which may be in the library.
        if (const auto item = findRolled(result->normal)) return fromLibrary(item);  // "L200X100X10" is the rolled one
        // The name is built a second time because the first had stars for the look-up, and this
        // one has the separator that the user chose.
        result->normal = normalName(prefix.text, *form, numbers, separator());
        for (size_t i = 0; i < numbers.size(); ++i) result->symbols.emplace_back(form->symbols[i], numbers[i]);
        if (prefix.item) {
            result->kind = Resolved_s::MultiSection;
            result->item = prefix.item;
            prefix.item->GetType(1, result->type, result->subType);
        } else if (prefix.family) {
            result->kind = Resolved_s::FamilyText;
            result->family = prefix.family;
            result->type = prefix.family->type;
            result->subType = prefix.family->subType;
            // Returns instead of trying further prefixes: the text was understood, but its walls
            // do not fit into the size.
            if (!HasRoomForWalls(*result)) return {};
        } else {
            // The bare name needs no test of the drawing, as it brings no values of its own.
            if (prefix.definition->sketched && !whole && !isSizeDrawable(prefix.text, result->symbols)) return {};
            result->definition = prefix.definition;
            result->kind = prefix.definition->sketched ? Resolved_s::Sketch : Resolved_s::Definition;
            result->type = pdbDefinedProfile;
            // A definition is known by its identifier as subtype, by which GetNameTemplate and
            // GetParametricPrefixes find it again.
            result->subType = prefix.definition->id;
        }
        return result;
    }
    return {};
}

// A multi-section profile with dimensions in its name has an item too, so the symbols must also be
// empty for a name straight from the catalog.
bool isOfCatalog(const std::shared_ptr<const Resolved_s>& profile) { return profile && profile->item && profile->symbols.empty(); }

std::shared_ptr<const Definition_s> findDefinition(const std::string& name) {  // with or without dimensions
    // The direct look-up comes first because Resolve prefers a library profile, which would hide a
    // definition of the same name.
    if (const auto definition = find(TheState().content.definitions, name)) return definition;
    const auto resolved = Resolve(name);
    return resolved ? resolved->definition : nullptr;
}

}  // namespace

// Rounds to the decimals of the option unless that moves the number by more than a thousandth of
// itself. With one decimal 9.525 would be 9.5, off by 0.025 where 0.0095 is allowed, so at least
// four decimals are used and it stays 9.525.
std::string NumberText(double number) {
    const int decimals = decimalsOfNames();
    const double rounded = roundedTo(decimals, number);
    return textOf(std::fabs(rounded - number) <= number / 1000 ? rounded : roundedTo(std::max(decimals, 4), number));
}

// Rewrites the numbers in the normal name with coarser rounding than NumberText: a hundredth of
// the number may be lost. With one decimal 4.7625 becomes 4.8, off by 0.0375 where 0.0476 is
// allowed. With isOfBefore the usual rounding applies whatever it loses.
std::string ProfileNameForNumbers(const std::string& profile, bool isOfBefore) {
    const auto rounded = [isOfBefore, decimals = decimalsOfNames()](double number) {
        const double usual = roundedTo(decimals, number);
        return isOfBefore || std::fabs(usual - number) <= number / 100 ? usual : roundedTo(std::max(decimals, 2), number);
    };
    const auto resolved = Resolve(profile);
    // Names without symbols are not touched, as their digits are no dimensions. A text that nobody
    // knows is only cut to the longest length.
    if (!resolved || resolved->symbols.empty()) return resolved ? resolved->normal : profile.substr(0, longestName);
    const std::string& name = resolved->normal;
    std::string text = resolved->prefix;
    // Starting behind the prefix keeps a digit in the prefix from being rounded.
    for (size_t at = text.size(); at < name.size();) {
        double number = 0;
        const auto [end, error] = std::from_chars(name.data() + at, name.data() + name.size(), number, std::chars_format::fixed);
        // from_chars would read a hyphen and the number behind it as a negative number, so only a
        // digit may begin one; other characters are copied.
        if (digit(name[at]) && error == std::errc()) {
            text += textOf(rounded(number));
            at = size_t(end - name.data());
        } else {
            text += name[at++];
        }
    }
    return text;
}

// Splits by form alone and does not ask whether the profile exists. The parts are written only on
// success.
bool SplitName(const std::string& text, NameParts_s& parts) {
    const size_t first = text.find_first_of("0123456789");
    if (first == std::string::npos || text.size() > longestName) return false;
    // a prefix may itself end in a digit: the longest known one wins
    size_t length = first;
    for (const Prefix_s& prefix : prefixes())
        if (prefix.text.size() > length && startsIgnoringCase(text, prefix.text) && prefix.text.size() < text.size()) {
            length = prefix.text.size();
            break;
        }
    NameParts_s found;
    found.prefix = text.substr(0, length);
    if (!splitDimensions(std::string_view(text).substr(length), found.values, found.separators)) return false;
    parts = std::move(found);
    return true;
}

std::shared_ptr<const Resolved_s> Resolve(const std::string& given) {
    // A model has thousands of parts and some dozen profiles.
    static uint64_t revision = 0;
    // Texts that mean nothing are kept too, as null, so that they are not resolved again each
    // time. A result handed out stays alive after the map is cleared, since it is shared.
    static std::unordered_map<std::string, std::shared_ptr<const Resolved_s>> known;
    if (revision != TheState().revision || known.size() > 10000) {
        known.clear();
        revision = TheState().revision;
    }
    if (const auto found = known.find(given); found != known.end()) return found->second;
    // Twice the limit leaves room for blanks that trimming removes; longer texts are refused
    // without being kept, so they can't fill the map.
    if (given.size() > 2 * longestName) return {};
    return known[given] = resolve(trimmed(given));
}

std::vector<std::string> NameSymbols(const ClbItem_s& item) { return ReadNameTemplate(item.nameTemplate).symbols; }
// Takes the name without dimensions; a definition goes before a library profile of the same name.
std::vector<std::string> NameSymbols(const std::string& profile) {
    if (const auto definition = find(TheState().content.definitions, profile)) return definition->nameTemplate.symbols;
    const auto item = find(TheState().content.profiles, profile);
    return item ? NameSymbols(*item) : std::vector<std::string>();
}

// The case of letters makes no difference here. A family's prefix is also taken, because
// GetDefinitionKind goes through all the prefixes.
bool IsFreeForProfile(ProfileManager_i& manager, const std::string& name) {
    return !find(TheState().content.profiles, name) && !manager.GetDefinitionKind(name);
}

// Here the case of letters counts, unlike in the other look-ups.
bool ProfileManager_i::IsLibraryProfile(const std::string& name) { return TheState().content.profiles.contains(name); }

// The identifier may be null, and it is left alone when there is no definition.
bool ProfileManager_i::IsParametricProfile(const std::string& name, int* id) {
    const auto definition = findDefinition(name);
    if (definition && id) *id = definition->id;
    return definition != nullptr;
}

bool ProfileManager_i::IsSketchedProfile(const std::string& name) {
    const auto definition = findDefinition(name);
    return definition && definition->sketched;
}

bool ProfileManager_i::IsMultiCSProfile(const std::string& name) {
    const auto resolved = Resolve(name);
    return resolved && resolved->kind == Resolved_s::MultiSection;
}

// A definition's bare name has neither item nor symbols and gives false, though it is a valid
// profile name.
bool ProfileManager_i::IsParametricProfileName(const std::string& text) {
    const auto resolved = Resolve(text);
    return resolved && resolved->kind != Resolved_s::Library && (resolved->item || !resolved->symbols.empty());
}

bool ProfileManager_i::IsValidProfileName(const std::string& text) { return Resolve(text) != nullptr; }

bool ProfileManager_i::IsNameFree(const std::string& name) {
    // User cross sections are kept by identifier, so their names have to be searched one by one.
    return IsFreeForProfile(*this, name) && std::ranges::none_of(TheState().content.crossSections, [&](const auto& entry) {
               return tools::EqualIgnoringCase(entry.second->GetName(), name);
           });
}

// Gives 1 for the prefix of a family, 2 for a definition or a multi-section profile with
// dimensions in its name, and 0 for a name that is free.
int ProfileManager_i::GetDefinitionKind(const std::string& name) {
    for (const Prefix_s& prefix : prefixes())
        if (tools::EqualIgnoringCase(prefix.text, name)) return prefix.family ? 1 : 2;
    return 0;
}

bool ProfileManager_i::GetProfileType(const std::string& text, int& type) {
    const auto resolved = Resolve(text);
    if (resolved) type = resolved->type;
    return resolved != nullptr;
}

bool ProfileManager_i::GetProfileTypeAndSubType(const std::string& text, int crossSection, int& type, int& subType) {
    const auto resolved = Resolve(text);
    if (!resolved) return false;
    if (resolved->item) return resolved->item->GetType(crossSection, type, subType);
    // Only an item can have more than one cross section; what comes from a family or a definition
    // has just the first.
    if (crossSection != 1) return false;
    type = resolved->type;
    subType = resolved->subType;
    return true;
}

bool ProfileManager_i::GetItemType(const std::string& item, int& type, int& subType) {
    if (GetProfileTypeAndSubType(item, 1, type, subType)) return true;
    // A prefix without dimensions does not resolve, so it is looked up among the families, here
    // with its exact letters.
    for (const Family_s& family : Families()) {
        if (std::ranges::find(family.prefixes, item) == family.prefixes.end()) continue;
        type = family.type;
        subType = family.subType;
        return true;
    }
    return false;
}

// Cuts what it can't resolve to the longest length, so the result never exceeds what resolve would
// accept.
std::string ProfileManager_i::ConvertProfileName(const std::string& text) {
    const auto resolved = Resolve(text);
    return resolved ? resolved->normal : text.size() > longestName ? text.substr(0, longestName) : text;
}

std::string ProfileManager_i::ProfileToInternal(const std::string& text) {
    // With metric input nothing is to be converted, and a name of the catalog must not have its
    // digits taken for inches.
    if (conversion::get_input_units() == 1 || isOfCatalog(Resolve(text))) return text;
    std::string printed = trimmed(text);  // L4*4*3/8 is the rolled L4X4X3/8
    std::ranges::replace(printed, '*', 'X');
    const std::string ofMill = asMillsName(printed, true);
    // Tried from the closest spelling to the farthest: as typed with X, with full decimals, with
    // fractions, and as pipe. The library's own spelling is returned.
    for (const std::string& name : {printed, asMillsName(printed, false), ofMill, asPipe(ofMill)})
        if (const auto rolled = find(TheState().content.profiles, name)) return rolled->name;
    const std::string metric = inMillimetres(text);
    return Resolve(metric) ? metric : text;  // a name that nobody knows may be of any units
}

// The way back from ProfileToInternal: dimensions in millimetres become inches, while names of the
// catalog and unknown ones are returned as given.
std::string ProfileManager_i::ProfileToCurrent(const std::string& text) {
    NameParts_s parts;
    std::vector<double> numbers;
    const auto resolved = conversion::get_units() == 4 ? Resolve(text) : nullptr;  // a name that nobody knows may be of any units
    if (!resolved || isOfCatalog(resolved) || !SplitName(text, parts) || !toNumbers(parts.values, numbers)) return text;
    const bool before = conversion::get_use_only_inches();
    constexpr int inchFractions = 1406;
    // Another switch for the whole program, which is put back before the result is returned.
    conversion::set_use_only_inches(before || OptionNumber("QZ_UNIT_INPUT_DIMENSION", 0) == inchFractions);
    constexpr double inch = 25.4, same = 0.02;
    const double least = numbers.empty() ? 0 : *std::ranges::min_element(numbers);  // of a plate its thickness
    // The remainder is the distance to the nearest multiple: 9.525 mm is exactly 6/16", while 10
    // mm is 0.078 mm away from 25/64" and so no fraction.
    const auto isFraction = [least](int of) { return std::abs(std::remainder(least, inch / of)) < same; };
    const int usual = conversion::get_max_fractions(), fine = std::max(usual, 64);
    const int denominator = isFraction(usual) ? usual : isFraction(fine) ? fine : 0;  // 0: decimals, as 10 mm is no 3/8"
    std::string result = parts.prefix;
    for (size_t i = 0; i < numbers.size(); ++i) {
        if (i) result += parts.separators[i - 1];
        // The smallest dimension has decided for the whole name, so fractions and decimals are not
        // mixed. 10 mm is written 0.3937", which inMillimetres reads as 10 again.
        result += denominator ? conversion::create_value_text(1, numbers[i], denominator, true)
                              : tools::ShortestNumber(std::round(numbers[i] / inch * 1e4) / 1e4) + '"';
    }
    conversion::set_use_only_inches(before);
    return result;
}

std::string PrintedProfile(const std::string& profile, const std::string& times) {
    std::string text = ProfileManager_i().ProfileToCurrent(profile), printed;
    // An unchanged name is no conversion to inches, so its spaces and stars are left as they are.
    if (text == profile) return text;
    for (size_t i = 0; i < text.size(); ++i) {  // 1 1/2" and 1"1/2 are 1-1/2
        // Only a space or mark with digits on both sides joins a whole number to its fraction: 1
        // 1/2"*6" is printed as 1-1/2, the given sign and 6.
        const bool isBeforeFraction = i > 0 && digit(text[i - 1]) && i + 1 < text.size() && digit(text[i + 1]);
        if (text[i] == '*')
            printed += times;
        else if (text[i] == ' ' || text[i] == '"')
            printed += isBeforeFraction ? "-" : "";
        else
            printed += text[i];
    }
    return printed;
}

bool ProfileManager_i::SplitProfileName(const std::string& text, std::string& prefix, std::vector<std::string>& values,
                                        std::vector<std::string>& separators) {
    NameParts_s parts;
    // The caller's strings and vectors are written only if the split succeeds.
    if (!SplitName(trimmed(text), parts)) return false;
    prefix = parts.prefix;
    values = parts.values;
    separators = parts.separators;
    return true;
}

bool ProfileManager_i::ParseParametricName(const std::string& text, const std::string& pattern, std::vector<pdbProfileValue_t>& values) {
    const NameTemplate_s form = ReadNameTemplate(pattern);
    NameParts_s parts;
    std::vector<double> numbers;
    if (!SplitName(trimmed(text), parts) || parts.values.size() > form.symbols.size() || !toNumbers(parts.values, numbers)) return false;
    values.clear();
    // By position the numbers could go to the wrong symbols here: one number with a pattern of two
    // may be the second. Resolve knows the symbols, so values are matched by name instead.
    if (numbers.size() < form.symbols.size() || parts.prefix.empty()) {  // a plate by its thickness, a rectangle of concrete
        const auto resolved = Resolve(text);
        for (const auto& [symbol, value] : resolved ? resolved->symbols : std::vector<std::pair<std::string, double>>())
            if (std::ranges::find(form.symbols, symbol) != form.symbols.end()) values.push_back({symbol, value});
        return !values.empty();
    }
    // With a prefix and a full set of numbers the order of the pattern decides.
    for (size_t i = 0; i < numbers.size(); ++i) values.push_back({form.symbols[i], numbers[i]});
    return true;
}

bool ProfileManager_i::GetNameTemplate(int type, int subType, std::string& text) {
    if (type == pdbDefinedProfile) {
        for (const auto& [name, definition] : TheState().content.definitions)
            if (definition->id == subType) {
                // For a defined profile the subtype is the definition's identifier, so the
                // definitions are searched for it.
                text = definition->nameTemplate.text;
                return true;
            }
        return false;
    }
    const Family_s* family = FindFamily(type, subType);
    if (!family || family->templates.empty()) return false;
    // A family may have several templates; the first one stands for it.
    text = family->templates[0].text;
    return true;
}

bool ProfileManager_i::GetParametricPrefixes(std::vector<std::string>& result, int type, int subType) {
    std::vector<std::string> found;
    // The family's own prefixes go first, so that callers who take the first get one of these
    // before one from an option.
    if (const Family_s* family = FindFamily(type, subType)) found = family->prefixes;
    for (const Prefix_s& prefix : prefixes()) {
        // An item has neither definition nor family, so it must be passed over before the family
        // is used below.
        if (prefix.item) continue;
        const bool fits = prefix.definition ? type == pdbDefinedProfile && prefix.definition->id == subType
                                            : prefix.family->type == type && prefix.family->subType == subType;
        if (fits && std::ranges::find(found, prefix.text) == found.end()) found.push_back(prefix.text);
    }
    result = found;
    return !found.empty();
}

std::string ProfileManager_i::GetParametricProfilePrefix(const std::string& name) {
    const auto resolved = Resolve(name);
    if (resolved && !resolved->prefix.empty()) return resolved->prefix;
    // A library profile of the same name resolves without a prefix, so the definition is asked for
    // as well.
    const auto definition = findDefinition(name);
    return definition ? definition->name : "";
}

std::string ProfileManager_i::GetParametricProfilePrefix(int subType) {
    std::vector<std::string> found;
    // Definitions are searched first; otherwise the type is taken from the subtype, as 5001 / 1000
    // is 5.
    if (!GetParametricPrefixes(found, pdbDefinedProfile, subType)) GetParametricPrefixes(found, subType / 1000, subType);
    return found.empty() ? "" : found[0];
}

// Kind 1 lists the definitions, 2 the multi-section profiles and any other number the plain
// library profiles. The second value is 1 for the first two and 0 for the rest.
std::vector<std::pair<std::string, unsigned>> ProfileManager_i::ListProfiles(int kind) {
    std::vector<std::pair<std::string, unsigned>> names;
    if (kind == 1) {
        for (const auto& [name, definition] : TheState().content.definitions) names.emplace_back(name, 1);
    } else {
        for (const auto& [name, item] : TheState().content.profiles)
            if (item->IsParametricForm() == (kind == 2)) names.emplace_back(name, kind == 2);
    }
    return names;
}

std::vector<std::string> ProfileManager_i::GetMultiCSProfileNames() {
    std::vector<std::string> names;
    for (const auto& [name, parametric] : ListProfiles(2)) names.push_back(name);
    return names;
}

}  // namespace catalogs
