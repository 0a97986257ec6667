// Mark contents as texts: <Mark> with one <MarkPart> for each element. The form is fixed, so it is read and written here to the letter:
// blanks count, and a text that nobody changed is built again as it was.

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <optional>
#include <sstream>
#include <utility>

#include "corpa/model/model.h"
#include "corpa/objects/bolts.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "fundora/text.h"
#include "plana/bolt_sizes.h"
#include "plana/contents.h"
#include "plana/making/plan_levels.h"
#include "plana/making/shapes.h"
#include "plana/mark_words.h"
#include "plana/state.h"
#include "plana/trees/content_pictures.h"
#include "plana/visible_bars.h"

namespace drawings {

namespace {

// nextTag passes over the declaration and the DOCTYPE because of their '?' and '!', so the first
// tag that the reader sees is Mark.
constexpr std::string_view head = "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"no\"?><!DOCTYPE Mark><Mark>", tail = "</Mark>";
// In UTF-8 this character takes two bytes, so the code steps and replaces by its size and not by
// one.
constexpr std::string_view keptBlank = "\u00a0";  // &nbsp;

// Ties the name of an attribute to its field, so that reading and writing share one table and
// cannot drift apart.
struct MergeField_s {
    const char* name;
    std::string drMarkElement_s::Merge_s::*member;
};
// The order is part of the written form. BuildMarkContent writes the first two by hand before
// subType and the others from index 2 on, so a new entry must not go in front of them. The reader
// looks fields up by name and does not mind the order.
constexpr std::array<MergeField_s, 12> mergeFields{{{"CCFont", &drMarkElement_s::Merge_s::CCFont},
                                                    {"CCFrame", &drMarkElement_s::Merge_s::CCFrame},
                                                    {"CCPrefix", &drMarkElement_s::Merge_s::CCPrefix},
                                                    {"CCSeparator", &drMarkElement_s::Merge_s::CCSeparator},
                                                    {"CCShowAlways", &drMarkElement_s::Merge_s::CCShowAlways},
                                                    {"BlockSeparator", &drMarkElement_s::Merge_s::BlockSeparator},
                                                    {"BlockPrefixFont", &drMarkElement_s::Merge_s::BlockPrefixFont},
                                                    {"BlockPrefixFrame", &drMarkElement_s::Merge_s::BlockPrefixFrame},
                                                    {"BlockPrefixMulti", &drMarkElement_s::Merge_s::BlockPrefixMulti},
                                                    {"BlockPrefixSingle", &drMarkElement_s::Merge_s::BlockPrefixSingle},
                                                    {"BlockSeparatorFont", &drMarkElement_s::Merge_s::BlockSeparatorFont},
                                                    {"BlockSeparatorFrame", &drMarkElement_s::Merge_s::BlockSeparatorFrame}}};

// A "&nbsp;" that is already there passes through whole; otherwise its '&' would turn into "&amp;"
// and the blank would show as letters. The jumps are one short of the length since the loop adds
// the last step: 5 for six characters.
std::string escaped(std::string_view text) {
    std::string out;
    for (size_t i = 0; i < text.size(); ++i) {
        const std::string_view rest = text.substr(i);
        if (rest.starts_with(keptBlank)) {
            out += "&nbsp;";
            i += keptBlank.size() - 1;
        } else if (rest.starts_with("&nbsp;")) {  // callers write it so, too
            out += "&nbsp;";
            i += 5;
        } else {
            switch (text[i]) {
                case '&': out += "&amp;"; break;
                case '<': out += "&lt;"; break;
                case '>': out += "&gt;"; break;
                case '"': out += "&quot;"; break;
                default: out += text[i];
            }
        }
    }
    return out;
}

// One pass from left to right, and what was replaced is not looked at again: "&amp;lt;" becomes
// "&lt;" and not "<". An unknown entity stays as it is written.
std::string unescaped(std::string_view text) {
    constexpr std::pair<std::string_view, std::string_view> entities[] = {{"&amp;", "&"},   {"&lt;", "<"},   {"&gt;", ">"},
                                                                          {"&quot;", "\""}, {"&apos;", "'"}, {"&nbsp;", keptBlank}};
    std::string out;
    for (size_t i = 0; i < text.size();) {
        const auto entity = std::ranges::find_if(entities, [&](const auto& e) { return text.substr(i).starts_with(e.first); });
        if (entity == std::end(entities)) {
            out += text[i++];
        } else {
            out += entity->second;
            i += entity->first.size();
        }
    }
    return out;
}

// An attribute that is missing or is no number reads as 0. BuildMarkContent relies on this when it
// leaves zeros out.
struct Tag_s {
    std::string name;
    std::vector<std::pair<std::string, std::string>> attributes;
    std::string text;  // up to the next tag
    std::string Get(std::string_view key, std::string otherwise = {}) const {
        for (const auto& [name, value] : attributes)
            if (name == key) return value;
        return otherwise;
    }
    int Int(std::string_view key) const { return tools::ReadInteger(Get(key)).value_or(0); }
};

// The next opening tag; closing ones are passed over. Null at the end; a malformed tag ends it, too.
std::optional<Tag_s> nextTag(std::string_view xml, size_t& at) {
    while ((at = xml.find('<', at)) != std::string_view::npos) {
        const size_t begin = at + 1;
        size_t end = begin;
        // A '>' between quotes does not end the tag. Each quote turns the state over, which works
        // because quotes inside values are written as "&quot;".
        for (bool quoted = false; end < xml.size() && (quoted || xml[end] != '>'); ++end) quoted ^= xml[end] == '"';
        if (end >= xml.size()) break;
        at = end + 1;
        if (begin == end || xml[begin] == '/' || xml[begin] == '?' || xml[begin] == '!') continue;
        std::string_view inside = xml.substr(begin, end - begin);
        if (inside.ends_with('/')) inside.remove_suffix(1);
        Tag_s tag;
        tag.name = inside.substr(0, inside.find(' '));
        // Each round takes a name up to =" and a value up to the next quote, then goes on behind
        // it. If either is not found the tag is malformed and reading ends; ParseMarkContent keeps
        // the elements it has read by then.
        for (size_t i = tag.name.size(); (i = inside.find_first_not_of(' ', i)) != std::string_view::npos;) {
            const size_t equals = inside.find("=\"", i);
            const size_t close = equals == std::string_view::npos ? equals : inside.find('"', equals + 2);
            if (close == std::string_view::npos) return std::nullopt;
            tag.attributes.emplace_back(inside.substr(i, equals - i), unescaped(inside.substr(equals + 2, close - equals - 2)));
            i = close + 1;
        }
        // The text is read ahead but "at" stays behind the tag, so the next call finds the '<'
        // that ends this text. Without another '<' the text reaches to the end.
        tag.text = unescaped(xml.substr(at, std::min(xml.find('<', at), xml.size()) - at));
        return tag;
    }
    at = xml.size();
    return std::nullopt;
}

// These kinds are written as MergeElement and carry the fields of the merge table. The reader
// treats both tags alike and goes by subType.
bool isMerge(int kind) { return kind >= 53 && kind <= 56; }

}  // namespace

// Empty content is valid and gives no elements. Content without a Mark tag fails and also leaves
// the list empty, so callers never get half a result with a false. The number in the middle is not
// used.
bool DrawingTexts_i::ParseMarkContent(const std::string& content, double, std::vector<drMarkElement_s>& elements) {
    elements.clear();
    if (content.empty()) return true;
    size_t at = 0;
    bool marked = false;
    for (std::optional<Tag_s> tag; (tag = nextTag(content, at));) {
        if (tag->name == "Mark") {
            marked = true;
        } else if (tag->name == "UserText") {
            // No kind is set here: the element keeps the one that a new drMarkElement_s has.
            elements.emplace_back().text = tag->text;
        } else if (tag->name == "Element" || tag->name == "MergeElement") {
            drMarkElement_s& e = elements.emplace_back();
            e.kind = tag->Int("subType");
            e.name = tag->Get("name");
            e.text = tag->Get("value");
            e.pair = tag->Int("pair");
            e.frame_type = tag->Int("frameType");
            e.unit = tag->Int("unit");
            e.precision = tag->Int("precision");
            e.format = tag->Int("format");
            // A missing attribute leaves the default of the field in place, unlike the integers
            // above, which become 0.
            for (const MergeField_s& field : mergeFields) e.merge.*field.member = tag->Get(field.name, e.merge.*field.member);
            const std::string pullout = tag->Get("pullOut");
            const char *from = pullout.data(), *end = from + pullout.size();
            // from_chars does not skip blanks, so exactly one separator is stepped over after each
            // number. Of "3 0 12" the first three words are filled; the others keep their
            // defaults, as they do when a word cannot be read.
            for (int& word : e.pullout) {
                const auto [next, error] = std::from_chars(from, end, word);
                if (error != std::errc() || next == end) break;
                from = next + 1;
            }
        } else if (tag->name == "Format" && !elements.empty()) {
            drMarkElement_s& e = elements.back();
            e.font = tag->Get("font", e.font);
            e.colour = tag->Int("color");
            e.height = tools::ReadNumber(tag->Get("height")).value_or(e.height);
        }
    }
    if (!marked) elements.clear();
    return marked;
}

// An empty result means either no elements or a text that does not stay below the capacity, so
// callers must not take it for new content without a check.
std::string DrawingTexts_i::BuildMarkContent(const std::vector<drMarkElement_s>& elements, size_t capacity) {
    if (elements.empty()) return {};
    std::string xml(head);
    const auto attribute = [&xml](const char* name, const std::string& value) {
        xml += ' ' + std::string(name) + "=\"" + escaped(value) + '"';
    };
    const auto number = [&](const char* name, int value) {
        if (value) attribute(name, std::to_string(value));
    };
    for (const drMarkElement_s& e : elements) {
        xml += "<MarkPart groupid=\"0\">";
        // Three decimals belong to the fixed form: 2.5 is written "2.500". The buffer is then cut
        // to the length that snprintf reports.
        std::string height(32, 0);
        height.resize(static_cast<size_t>(std::snprintf(height.data(), height.size(), "%.3f", e.height)));
        const std::string format =
            "<Format font=\"" + escaped(e.font) + "\" color=\"" + std::to_string(e.colour) + "\" height=\"" + height + "\"/>";
        // Typed text carries nothing but its letters and its format. Other fields of such an
        // element are not written.
        if (e.kind == 1) {
            xml += "<UserText>" + escaped(e.text) + "</UserText>" + format + "</MarkPart>";
            continue;
        }
        const std::string tag = isMerge(e.kind) ? "MergeElement" : "Element";
        xml += '<' + tag;
        attribute("name", e.name);
        attribute("value", e.text);
        // The place of subType differs: behind CCFont and CCFrame in a merge element, directly
        // behind value in the others. Programs that compare the text to the letter would see a
        // change here.
        if (isMerge(e.kind)) {
            attribute("CCFont", e.merge.CCFont);
            attribute("CCFrame", e.merge.CCFrame);
            attribute("subType", std::to_string(e.kind));
            for (size_t i = 2; i < mergeFields.size(); ++i) attribute(mergeFields[i].name, e.merge.*mergeFields[i].member);
        } else {
            attribute("subType", std::to_string(e.kind));
        }
        number("pair", e.pair);
        number("frameType", e.frame_type);
        number("unit", e.unit);
        number("precision", e.precision);
        number("format", e.format);
        // Left out when all words are 0. Otherwise each word is written, zeros too, since the
        // reader knows them by their position alone.
        if (std::ranges::any_of(e.pullout, [](int word) { return word != 0; })) {
            std::string words;
            for (const int word : e.pullout) words += (words.empty() ? "" : " ") + std::to_string(word);
            attribute("pullOut", words);
        }
        xml += '>' + format + "</" + tag + "></MarkPart>";
    }
    xml += tail;
    return xml.size() < capacity ? xml : std::string();
}

// Only line breaks, kind 2, are scaled: a height of 2.5 with factor 1.2 becomes 3. The content
// stays untouched for a factor of 1, of 0 or less, for text that cannot be read and for text
// without elements.
void DrawingTexts_i::AdjustLineSpace(std::string& content, double factor) {
    std::vector<drMarkElement_s> elements;
    if (factor <= 0 || factor == 1 || !ParseMarkContent(content, factor, elements)) return;
    for (drMarkElement_s& e : elements)
        if (e.kind == 2) e.height *= factor;
    if (std::string adjusted = BuildMarkContent(elements); !adjusted.empty()) content = std::move(adjusted);
}

int DrawingTexts_i::ConvertColour(int colour) {  // settings of old releases: 0 to 14 for the pens that are 150 to 164 today
    // 3 becomes 153, while 15 and negative numbers stay. The results lie outside the range, so
    // converting twice does no harm.
    return colour >= 0 && colour < 15 ? colour + 150 : colour;
}

// Values ------------------------------------------------------------------------------------------------------------------------------

namespace {

std::string viewNameOf(int world) {
    const drView_s* view = state().current ? state().current->View(world) : nullptr;
    return view ? view->name : std::string();
}

// Some elements are known by their kind alone.
std::string nameOf(const drMarkElement_s& e) {
    constexpr std::pair<int, const char*> names[] = {{15, "NUMBER"}, {35, "NAME"},      {36, "GRADE"},   {37, "SIZE"},   {40, "LENGTH"},
                                                     {41, "NUMBER"}, {42, "REBAR_POS"}, {43, "SHAPE"},   {44, "WEIGHT"}, {45, "CC"},
                                                     {50, "CC_MIN"}, {51, "CC_MAX"},    {52, "CC_EXACT"}};
    // The table is asked only if the element has no name of its own. A kind that is not in it
    // gives an empty name, and valueOf then falls back to the text of the element.
    const auto found = e.name.empty() ? std::ranges::find(names, e.kind, &std::pair<int, const char*>::first) : std::end(names);
    constexpr int firstOfMeshes = 61, lastOfMeshes = 75;  // which their catalogue calls as programs do
    if (e.kind >= firstOfMeshes && e.kind <= lastOfMeshes && e.name.starts_with("pro")) return e.name.substr(3);
    return found == std::end(names) ? e.name : found->second;
}

template <class Write>
std::string eachSpacing(const std::string& list, const Write& write) {  // "150 10*200"
    std::string text;
    std::istringstream words(list);
    for (std::string word; words >> word;) {
        // rfind gives npos without a star, and adding 1 wraps it to 0, so the whole word is the
        // number. For "10*200" it is 3: "10*" is copied and only 200 goes through write.
        const size_t length = word.rfind('*') + 1;  // without a star 0
        text += (text.empty() ? "" : " ") + word.substr(0, length) + write(std::strtod(word.c_str() + length, nullptr));
    }
    return text;
}

// Bars are set out by whole millimetres or sixteenths of an inch; only the exact spacing tells more.
std::string toSetOutBy(const std::string& name, const std::string& value) {
    char* end = nullptr;
    // Where the number stops tells one spacing from several. "150.4" is read to its end and
    // becomes "150"; "10*200.4" stops at the star, so each word is treated by itself and gives
    // "10*200".
    const double spacing = std::strtod(value.c_str(), &end);
    if (!name.starts_with("CC") || name.starts_with("CC_DIAMETER") || value.empty()) return value;
    const auto inInches = [](double length) { return lengthText(length); };
    const auto inMillimetres = [](double length) { return std::to_string(std::lround(length)); };
    // This comes before the test for CC_EXACT, so with imperial units the exact spacing is written
    // in inches as well, and only in metric ones does it pass unchanged.
    if (boolOption("QZ_IMPERIAL")) return *end ? eachSpacing(value, inInches) : inInches(spacing);
    if (name.starts_with("CC_EXACT")) return value;
    return *end ? eachSpacing(value, inMillimetres) : inMillimetres(spacing);
}

bool isLength(const std::string& name) {
    std::string unitAndType[3];
    int decimals = 0;
    // Bolt diameters count as lengths without asking the templates. For other names the first of
    // the three texts is the quantity; a name without a template is no length here.
    return name == "BOLT_DIAMETER" || (callbacks().GetTemplateInfo(name, unitAndType, decimals) && unitAndType[0] == "Length");
}

// Settings may ask for units of a count or a weight, too. What nobody has defined may be a length.
bool isOtherNumber(const std::string& name) {
    std::string unitAndType[3];
    int decimals = 0;
    return callbacks().GetTemplateInfo(name, unitAndType, decimals) && unitAndType[0] != "Length" &&
           (unitAndType[2] == "INTEGER" || unitAndType[2] == "FLOAT");
}

// Weights in the user's units, areas and volumes as lists tell them. "": the value is none of these.
std::string quantityText(const std::string& name, int object) {
    std::string info[3], text;
    auto& [quantity, unit, type] = info;
    int decimals = 0;
    if (!callbacks().GetTemplateInfo(name, info, decimals)) return {};
    const bool isImperial = boolOption("QZ_IMPERIAL"), isWeight = quantity == "Weight";
    // Weights take this way only with imperial units, areas and volumes with both. In the other
    // cases the empty result sends propertyOf on to its next steps.
    if (isWeight ? !isImperial : quantity != "Area" && quantity != "Volume") return {};
    double number = 0;
    const bool isKnown = all().GetReportProperty(name, object, number) &&
                         callbacks().GetTemplateFieldValue(number, text, quantity, isImperial ? "" : unit, decimals, "");
    return isKnown ? text : std::string();
}

bool isSizeInMillimetres(const std::string& name, double length) {  // M20 and bars Ø16 are called so everywhere
    return (name.starts_with("DIAMETER") || name == "BOLT_DIAMETER") && model::objects::InchSizeOf(length).empty();
}

// A ladder of forms, the special ones first: several spacings, inches, the units asked for,
// quantities, profiles, and at last the plain property. A step that cannot read the property in
// its form lets the next one try, so moving a step changes which form wins.
std::string propertyOf(const std::string& name, int object, const drMarkElement_s& as) {
    std::string text;
    // Has to come before the steps that read one number, because a list such as "3*100 10*200"
    // holds several.
    if (name.starts_with("CC") && all().GetReportProperty(name, object, text) && text.find_first_of("* ") != std::string::npos)
        return toSetOutBy(name, text);  // several spacings
    const bool isInches = !as.unit && !as.precision && boolOption("QZ_IMPERIAL") && isLength(name);
    if (double length = 0; isInches && all().GetReportProperty(name, object, length) && !isSizeInMillimetres(name, length))
        return lengthText(length);
    if (double length = 0; (as.unit || as.precision) && !isOtherNumber(name) && all().GetReportProperty(name, object, length)) {
        drDimension_s look;
        constexpr int metres = 3, toTheMillimetre = 4;
        look.units = as.unit;
        look.format = as.format == 0;  // without it no zeros stand at the end
        // Metres without a precision get 4. Another unit without one keeps what a new
        // drDimension_s has, and a precision that was asked for wins in both cases.
        if (as.precision || as.unit == metres) look.precision = as.precision ? as.precision : toTheMillimetre;
        return all().FormatDimension(look, length);
    }
    if (std::string quantity = as.unit || as.precision ? "" : quantityText(name, object); !quantity.empty()) return quantity;
    if (name == "PROFILE" || name.ends_with(".PROFILE"))
        if (const std::string profile = profileOf(object, name); !profile.empty()) return profile;
    if (!all().GetReportProperty(name, object, text)) return {};
    // Names that end in PROFILE without a dot before it have skipped profileOf above and are
    // shaped only here, as are those for which profileOf found nothing.
    return name.ends_with("PROFILE") ? profileText(text) : toSetOutBy(name, text);
}

// How high a part or its assembly reaches
std::string levelOf(std::string name, int object, const drMarkElement_s& as) {
    model::Model_i* library = state().modelLibrary;
    constexpr std::string_view ofAssembly = "ASSEMBLY_";
    // With the option set, the question goes to the main part instead, and the prefix must go with
    // it: "ASSEMBLY_TOP_LEVEL" of a part becomes "TOP_LEVEL" of the main part. Without an assembly
    // or the option both stay as they are.
    if (const int assembly = library && name.starts_with(ofAssembly) ? library->GetAssemblyOf(object) : 0) {
        const bool isCastUnit = library->IsCastUnit(assembly);
        if (boolOption(isCastUnit ? "QZ_GET_CAST_UNIT_LEVELS_FROM_CAST_UNIT_MAIN_PART"
                                  : "QZ_GET_ASSEMBLY_LEVELS_FROM_ASSEMBLY_MAIN_PART")) {
            object = library->GetMainPart(assembly);
            name.erase(0, ofAssembly.size());
        }
    }
    constexpr double rounded = 0.5;
    constexpr std::string_view asNumber = "_UNFORMATTED";
    const bool isNumber = name.ends_with(asNumber);
    // The written level cannot be compared with zero, so its unformatted twin is asked. With the
    // option set, 0.3 gives an empty text, which linesOf then drops from the mark.
    if (double level = 0; boolOption("QZ_DRAWING_IGNORE_ZERO_LEVELS_IN_PART_MARKS") &&
                          all().GetReportProperty(isNumber ? name : name + std::string(asNumber), object, level) &&
                          std::abs(level) < rounded)
        return {};
    std::string text;  // the application writes them as levels are written
    int whole = 0, type = 0;
    double number = 0;
    const bool isWritten =
        !isNumber && !as.unit && !as.precision && callbacks().GetObjectAttribute(name, object, text, whole, number, type);
    return isWritten && !text.empty() ? text : propertyOf(name, object, as);
}

bool isLevel(const std::string& name) { return name.find("TOP_LEVEL") != name.npos || name.find("BOTTOM_LEVEL") != name.npos; }

// "PL10*200" may read "PL10x200" in marks of parts. What somebody has typed stays.
void changeAsterisks(std::string& value, int object) {
    const std::string other = value.find('*') != value.npos ? option("QZ_CHANGE_MARK_ASTERISK_TO") : std::string();
    if (other.empty() || !model().Get<db_part_s>(object)) return;
    // Stepping over the inserted text keeps the loop from finding a star within the replacement
    // again and never ending.
    for (size_t at = 0; (at = value.find('*', at)) != value.npos; at += other.size()) value.replace(at, 1, other);
}

}  // namespace

std::string valueOf(const drMarkElement_s& e, const ContentSource_s& source) {
    const auto asked = [&](const std::string& name) {
        std::string text;
        return all().GetReportProperty(name, source.model, text) ? text : std::string();
    };
    // Kinds with a fixed meaning are answered here; the others go by name in the default branch.
    // An empty result is normal and means that there is nothing to tell.
    switch (e.kind) {
        case 1:
        case 3: return e.text;
        case bendingPicture:
        case markTemplate: return {};  // drawn, not written
        case 90: return " ";
        case 10: {  // of bolts their grade
            const std::string material = asked("MATERIAL");
            return material.empty() ? asked("BOLT_GRADE") : material;
        }
        case 27: return camberOf(source.model, e);
        case 28: return sizeOf(source.model);
        case 29: return std::string(tools::Trimmed(sidesOf({source.model}, source.view).Text()));
        case 47: return boltSize(source.model, source.view);
        case 48: return gageOfOutstandingLeg(source.model, source.view, e);
        case 49: return betweenOutstandingLegs(source.model, source.view, e);
        case 57: return facingOf(source.model);
        case 22: return all().GetPositionText(source.model, 1);
        case 23: return all().GetPositionText(source.model, 2);
        case 79: return all().FormatScale(all().GetViewScale(source.view));
        case 80:
        case 81:
        // A name that the source brings along goes before that of the view.
        case 82: return source.name.empty() ? viewNameOf(source.view) : source.name;
        case 83: return state().current ? state().current->name : std::string();
        case 84: return all().GetDatabaseNameOfDrawing(source.drawing);
        case 85:
            return source.drawing && source.drawing != all().GetActiveDrawingId() ? all().GetDatabaseNameOfDrawing(source.drawing) : "";
        default:
            if (e.name == "HOLES_IN_VIEW") return holeText(source.model, source.view);
            if (e.name == "TOP_OF_STEEL") return topOfSteel(source.view);
            if (e.name == "LAYER_OF_BARS") return layerOfBars(source.model, source.view);
            if (e.name == "PLACE_IN_PLAN") return placeInPlan(source.model, source.view);
            // Without a count the name goes on below and is asked like any other property.
            if (const auto count = e.name == "NUMBER_VISIBLE" ? CountVisibleBars(source.model, source.view) : std::nullopt)
                return std::to_string(*count);
            // Only an element without any name, its own or one from its kind, shows its stored
            // text.
            if (const std::string name = nameOf(e); !name.empty())
                return isLevel(name) ? levelOf(name, source.model, e) : propertyOf(name, source.model, e);
            return e.text;
    }
}

namespace {

// Marks as drawings make them say "c/c" or "@" and the widest spacing: that is the one asked for, and the rest of the way may be less.
// Where a list brings stirrups closer in places, at supports, say, they tell each.
void tellEachSpacing(std::vector<drMarkElement_s>& elements, int bars) {
    constexpr int attribute = 16, byList = 1;
    constexpr ptrdiff_t mostZones = 7;  // bars that were grouped later may have a spacing each
    const auto* record = model().Get<db_rebar_s>(bars);
    if (!record || record->spacingType != byList) return;
    // Starts at 1 because each element is judged by the one before it, which must be the "c/c" or
    // "@" text. The widest spacing must also exceed the least by 1 or more: 200 and 200.4 count as
    // one spacing.
    for (size_t i = 1; i < elements.size(); ++i) {
        drMarkElement_s& e = elements[i];
        std::string least, most;
        if (e.kind != attribute || e.name != "CC_MAX" ||
            (elements[i - 1].text != beforeDistance && elements[i - 1].text != beforeDistanceInInches) ||
            !all().GetReportProperty("CC_MIN", bars, least) || !all().GetReportProperty("CC_MAX", bars, most) ||
            std::strtod(most.c_str(), nullptr) - std::strtod(least.c_str(), nullptr) < 1)
            continue;
        const std::string zones = propertyOf("CC", bars, e);
        // At most 40 words, of which no more than two stand without a star. Nine words with eight
        // stars leave one and pass; twelve single spacings leave twelve and do not.
        const auto areZones = [&zones] {  // each of several bars
            constexpr ptrdiff_t single = 2, most = 40;
            const ptrdiff_t count = std::ranges::count(zones, ' ') + 1;
            return count <= most && count - std::ranges::count(zones, '*') <= single;
        };
        // Up to seven words are told in any case. A renamed element gets its value later from
        // valueOf, so linesOf can still break it into rows.
        if (std::ranges::count(zones, ' ') < mostZones || areZones()) {
            e.name = "CC";
        } else {
            // As typed text, say "100-200", it passes through valueOf unchanged.
            e.kind = 1;
            e.text = propertyOf("CC_MIN", bars, e) + "-" + propertyOf("CC_MAX", bars, e);
        }
    }
}

}  // namespace

namespace {
size_t endOfRow(const std::string& zones) {  // at a blank; npos: the rest fits into one
    constexpr int mostZones = 7, zonesInRow = 5;
    if (std::ranges::count(zones, ' ') < mostZones) return std::string::npos;
    size_t end = 0;
    // With eight zones there are seven blanks: the fifth blank ends the first row, and the three
    // zones left fit into the next, where this returns npos.
    for (int i = 0; i < zonesInRow; ++i) end = zones.find(' ', end + 1);
    return end;
}
}  // namespace

// There is at least one line, even if the content is empty or cannot be read. tellEachSpacing has
// to run before the values are filled in, as it chooses which property is asked.
std::vector<std::vector<drMarkElement_s>> linesOf(const std::string& content, const ContentSource_s& source) {
    std::vector<drMarkElement_s> elements;
    all().ParseMarkContent(content, 1, elements);
    tellEachSpacing(elements, source.model);
    std::vector<std::vector<drMarkElement_s>> lines(1);
    bool isBehindValue = false;  // two values that follow each other have a blank between them
    for (drMarkElement_s& e : elements) {
        if (e.kind == 2) {
            lines.emplace_back();
            isBehindValue = false;
            continue;
        }
        const bool isOfZones = e.kind == 16 && e.name == "CC";
        if (e.kind == 46) {  // without that blank, or without the last character
            // Behind a value only the flag is cleared, so the next value follows without a blank.
            // Elsewhere the last byte of the text before is taken off, if this line has one.
            if (!std::exchange(isBehindValue, false) && !lines.back().empty() && !lines.back().back().text.empty())
                lines.back().back().text.pop_back();
            continue;
        }
        e.text = valueOf(e, source);
        if (e.kind != 1 && e.kind != 3) changeAsterisks(e.text, source.model);
        for (size_t at; (at = e.text.find(keptBlank)) != std::string::npos;) e.text.replace(at, keptBlank.size(), " ");
        const bool isPicture = e.kind == bendingPicture || e.kind == markTemplate;
        // Dropped before the flag is set: two values with an empty one between them still get
        // their blank, and just one.
        if (e.text.empty() && e.kind != 5 && e.kind != 6 && !isPicture) continue;
        const bool isValue = !isPicture && e.kind != 1 && e.kind != 3 && e.kind != 5 && e.kind != 6 && e.kind != 90;
        if (isValue && isBehindValue) {
            // Copied from the value that follows, so the blank has its font and height. Kind 90 is
            // no value, so it asks for no further blank.
            drMarkElement_s& blank = lines.back().emplace_back(e);
            blank.kind = 90;
            blank.text = " ";
        }
        isBehindValue = isValue;
        // Each round puts five zones on the current line and opens a new one; the erase also takes
        // the blank between them. What is left goes on the last line below.
        for (size_t end; isOfZones && (end = endOfRow(e.text)) != std::string::npos; e.text.erase(0, end + 1)) {
            lines.back().emplace_back(e).text.resize(end);
            lines.emplace_back();
        }
        lines.back().push_back(std::move(e));
    }
    return lines;
}

std::string plainText(int content, const ContentSource_s& source) {
    std::string text;
    for (const auto& line : linesOf(all().GetStoredText(content), source)) {
        // The break depends on text being there already, so empty lines at the start vanish while
        // those further down are kept.
        if (!text.empty()) text += '\n';
        for (const drMarkElement_s& e : line) text += e.text;
    }
    return text;
}

namespace {

bool prepare(int contentId, const ContentSource_s& source, std::string& content) {
    const std::string stored = all().GetStoredText(contentId);
    std::vector<drMarkElement_s> elements;
    if (stored.empty() || !all().ParseMarkContent(stored, 1, elements)) return false;
    // tellEachSpacing changes elements but adds and removes none, so both lists match by index.
    // Only the text is taken over; kind and name stay, and the content can be prepared again after
    // the model has changed.
    std::vector<drMarkElement_s> told = elements;  // what they say now; they themselves stay as they are
    tellEachSpacing(told, source.model);
    for (size_t i = 0; i < elements.size(); ++i)
        if (const int kind = elements[i].kind; kind != 1 && kind != 2 && kind != 3 && kind != 5 && kind != 6)
            elements[i].text = valueOf(told[i], source);
    content = all().BuildMarkContent(elements, content.max_size());
    return true;
}

}  // namespace

bool DrawingTexts_i::PrepareContentText(int id, std::string& content) {
    drMark_s mark;
    // Marks are tried first; any other id goes on to the texts and dimensions.
    if (all().ReadRecord(id, mark)) return prepare(mark.content, {mark.model, mark.view, 0, {}}, content);
    return PrepareObjectContentText(id, content);
}

bool DrawingTexts_i::PrepareObjectContentText(int id, std::string& content) {
    drText_s text;
    if (all().ReadRecord(id, text)) return prepare(text.content, {text.model, text.view, 0, {}}, content);
    drDimension_s dimension;
    if (!all().ReadRecord(id, dimension)) return false;
    // A dimension may belong to several objects; the first one answers for its values, and 0
    // stands for none.
    const int object = dimension.objects.empty() ? 0 : dimension.objects.front();
    // The prefix goes before the postfix: if both have content, only that of the prefix is
    // prepared.
    return prepare(dimension.prefix.content ? dimension.prefix.content : dimension.postfix.content, {object, dimension.view, 0, {}},
                   content);
}

}  // namespace drawings
