/*
 * Reads a template from JSON text into a tree of components and elements, and answers questions
 * about them by code or by key. Template_c::Read parses the text and lets Reader_c fill a new
 * template; a Fault_s or a JSON exception on the way ends the reading and becomes a message with a
 * line number. The tree owns its nodes, while allComponents and allElements list them flat, with
 * identifiers one above the index. In the GetValue methods 0 means that a value was given, 1 that
 * there is none.
 */
#include "wenta/content.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <stdexcept>

#include "fundora/conversion.h"
#include "fundora/json.h"
#include "fundora/text.h"

using nlohmann::json;

namespace Wenta {

namespace {

// A component at the top has depth 0, so 20 levels may lie below it. mostElements also counts the
// fields within text lines, over the whole template.
constexpr int deepest = 20, mostElements = 10000, widestField = 10000;
constexpr double widest = 100000;

struct Fault_s : std::runtime_error {
    Fault_s(const std::string& what, std::string at) : runtime_error(what), at(std::move(at)) {}
    std::string at;  // a text of the file near the fault
};

std::string textOf(const json& value) {
    if (value.is_string()) return value.get<std::string>();
    if (value.is_number_integer() || value.is_boolean()) return std::to_string(value.get<int>());
    return value.is_number() ? tools::ShortestNumber(value.get<double>()) : std::string();
}

// `out` stays as it was when the key is missing, null, a list or an object, or when `source` is no
// object, as for the fields of text lines.
int byName(const json& source, const char* name, DtValue* out) {  // as a text
    const auto found = name && source.is_object() ? source.find(name) : source.end();
    if (!out || found == source.end() || found->is_structured() || found->is_null()) return 1;
    out->SetText(textOf(*found).c_str());
    return 0;
}

int answer(DtValue* out, double number) {
    if (!out) return 1;
    out->SetDouble(number);
    return 0;
}
int answer(DtValue* out, int number) {
    if (!out) return 1;
    out->SetInt(number);
    return 0;
}
int answer(DtValue* out, const std::string& text) {
    if (!out) return 1;
    out->SetText(text.c_str());
    return 0;
}

// Keeps a reference to the template, which must outlive it. Numbers are given as things are met: a
// component before its rows, the fields of its lines before its listed elements. A fault leaves
// the template half filled, and Template_c::Read then drops it.
class Reader_c {
public:
    explicit Reader_c(Template_c& t) : t(t) {}

    void Read(const json& file) {
        t.graphical = file.value("kind", std::string("text")) == "graphic";
        // Must be known before the first component is read: Component falls back on t.width.
        t.width = Length(file, "width", t.graphical ? 180 : 0);
        t.pageHeight = Length(file, "pageHeight");
        t.needsRows = file.value("needsRows", false);
        // This order, not that of the keys in the file, sets the order of t.components and so the
        // identifiers. "rows" holds several components, the other keys one each.
        constexpr std::array<std::pair<const char*, int>, 5> parts{{{"reportHeader", DT_REPORT_HEADER},
                                                                    {"pageHeader", DT_PAGE_HEADER},
                                                                    {"rows", DT_ROW},
                                                                    {"pageFooter", DT_PAGE_FOOTER},
                                                                    {"reportFooter", DT_REPORT_FOOTER}}};
        for (const auto& [key, kind] : parts) {
            if (!file.contains(key)) continue;
            if (kind != DT_ROW)
                t.components.push_back(Component(file.at(key), kind, nullptr, 0));
            else
                for (const json& row : file.at(key)) t.components.push_back(Component(row, kind, nullptr, 0));
        }
    }

private:
    // Gives 0 to 100000 or throws. "210|215.9" reads as 215.9 with imperial units and as 210
    // otherwise; a text without a bar serves both. A text that is no number becomes -1 and so
    // fails the range test, which is negated to refuse NaN as well.
    static double Length(const json& j, const char* key, double otherwise = 0) {
        double value = otherwise;
        if (const auto found = j.find(key); found != j.end() && found->is_string()) {  // "210|215.9": the second one in feet and inches
            const std::string text = *found;
            const size_t bar = text.find('|');
            const bool isSecond = bar != text.npos && conversion::get_use_imperial_units();
            value = tools::ReadNumber(isSecond ? text.substr(bar + 1) : text.substr(0, bar)).value_or(-1);
        } else {
            value = j.value(key, otherwise);
        }
        if (!(value >= 0 && value <= widest)) throw Fault_s(std::string(key) + " is out of range", std::string("\"") + key + '"');
        return value;
    }

    std::unique_ptr<Component_c> Component(const json& j, int kind, Component_c* parent, int depth) {
        if (depth > deepest) throw Fault_s("rows are nested too deep", "");
        auto c = std::make_unique<Component_c>();
        // Listed before its rows are read, so it gets the lower identifier. Moving the unique_ptr
        // later leaves this pointer valid.
        t.allComponents.push_back(c.get());
        c->id = static_cast<int>(t.allComponents.size());
        c->kind = kind;
        c->parent = parent;
        c->source = j;
        // The fallback is the template's width even for a nested row, not its parent's.
        c->width = Length(j, "width", t.width);
        c->height = Length(j, "height");
        if (kind == DT_ROW) {
            c->content = j.at("content");
            // SUMMARY in the content makes it a summary even where the file says "summary": false.
            c->summary = j.value("summary", false) || c->content.find("SUMMARY") != std::string::npos;
            c->combine = j.value("combine", false);
            c->hidden = j.value("hidden", false);
            c->newPage = j.value("newPage", false);
            c->keepTogether = j.value("keepTogether", false);
            // Counts out of range are pulled in without a fault: 0 columns become 1, 250 become
            // 100.
            c->columns = std::clamp(j.value("columns", 1), 1, 100);
            c->minRows = std::clamp(j.value("minRows", 0), 0, 1000);
            c->fill = j.value("fill", c->fill);
            // "-price" sorts by price descending, "price" ascending. Empty names are skipped
            // before their first character is looked at.
            for (const std::string& name : j.value("sort", std::vector<std::string>()))
                if (!name.empty()) c->sort.push_back(name[0] == '-' ? SortKey_s{name.substr(1), true} : SortKey_s{name, false});
            if (j.contains("rule")) c->rule = Formula(j.at("rule"));
        }
        for (const std::string& line : j.value("lines", std::vector<std::string>())) c->lines.push_back(Line(line, *c));
        if (j.contains("elements"))
            for (const json& element : j.at("elements")) Element(element, *c);
        if (j.contains("rows"))
            for (const json& row : j.at("rows")) c->rows.push_back(Component(row, DT_ROW, c.get(), depth + 1));
        return c;
    }

    static Formula_c Formula(const std::string& text) {
        std::string error;
        const auto formula = Formula_c::Parse(text, error);
        if (!formula) throw Fault_s(error + " in \"" + text + '"', text);
        return *formula;
    }

    Element_c& Add(Component_c& c, int kind) {
        if (t.allElements.size() >= mostElements) throw Fault_s("too many elements", "");
        Element_c& e = *c.elements.emplace_back(std::make_unique<Element_c>());
        t.allElements.push_back(&e);
        e.id = static_cast<int>(t.allElements.size());
        e.kind = kind;
        e.component = &c;
        return e;
    }

    // "text {formula:width align .decimals quantity unit accuracy} text"
    Line_t Line(const std::string& text, Component_c& c) {
        // Starts with an empty text and gets another after each field, so line.back() can always
        // take characters. "No {nr:5} of" becomes the text "No ", the field nr with width 5, and
        // the text " of".
        Line_t line(1);
        for (size_t i = 0; i < text.size(); ++i) {
            // A doubled brace stands for one, and the extra step skips the second. A single "}"
            // outside a field is plain text.
            if ((text[i] == '{' || text[i] == '}') && i + 1 < text.size() && text[i + 1] == text[i]) {
                line.back().text += text[i++];
                continue;
            }
            if (text[i] != '{') {
                line.back().text += text[i];
                continue;
            }
            // Within quotes a brace does not end the field and a colon does not start the format.
            // Of several colons outside quotes the last one counts.
            bool quoted = false;
            size_t end = i + 1, colon = std::string::npos;
            for (; end < text.size() && (quoted || text[end] != '}'); ++end) {
                if (text[end] == '"') quoted = !quoted;
                if (text[end] == ':' && !quoted) colon = end;
            }
            if (end >= text.size()) throw Fault_s("a field has no end in \"" + text + '"', text);
            Element_c& field = Add(c, DT_VALUE);
            field.text = text.substr(i + 1, std::min(colon, end) - i - 1);
            field.formula = Formula(field.text);
            if (colon != std::string::npos) Format(text.substr(colon + 1, end - colon - 1), field.format);
            field.width = field.format.width;
            line.push_back({{}, &field});
            line.emplace_back();
            i = end;
        }
        // "{a}{b}" leaves just the two fields, and an empty line leaves no pieces.
        std::erase_if(line, [](const Piece_s& piece) { return !piece.field && piece.text.empty(); });
        return line;
    }

    // "8>.2 length mm" gives width 8, align '>', 2 decimals, quantity "length", unit "mm" and no
    // accuracy. The order is fixed, and no space may stand before the width: in " 8" the 8 is
    // taken as the quantity.
    static void Format(const std::string& text, Format_s& format) {
        size_t at = 0;
        const auto number = [&] {
            int value = 0;
            while (at < text.size() && text[at] >= '0' && text[at] <= '9' && value < 100000) value = value * 10 + text[at++] - '0';
            return value;
        };
        format.width = std::min(number(), widestField);
        if (at < text.size() && (text[at] == '<' || text[at] == '>' || text[at] == '^')) format.align = text[at++];
        if (at < text.size() && text[at] == '.') {
            // A point without digits after it asks for 0 decimals; without a point the -1 stays.
            ++at;
            format.decimals = number();
        }
        std::vector<std::string> words;
        while ((at = text.find_first_not_of(' ', at)) != std::string::npos) {
            const size_t end = std::min(text.find(' ', at), text.size());
            words.push_back(text.substr(at, end - at));
            at = end;
        }
        if (words.size() > 3) throw Fault_s("\"" + text + "\" is no format", text);
        words.resize(3);
        format.quantity = words[0];
        format.unit = words[1];
        format.accuracy = words[2];
    }

    void Element(const json& j, Component_c& c) {
        constexpr std::array<std::pair<const char*, int>, 9> kinds{{{"text", DT_TEXT},
                                                                    {"value", DT_VALUE},
                                                                    {"line", DT_LINE},
                                                                    {"rectangle", DT_RECTANGLE},
                                                                    {"symbol", DT_SYMBOL},
                                                                    {"circle", DT_CIRCLE},
                                                                    {"bitmap", DT_BITMAP},
                                                                    {"polygon", DT_POLYGON},
                                                                    {"picture", DT_PICTURE}}};
        const std::string type = j.at("type");
        const auto kind = std::ranges::find_if(kinds, [&](const auto& known) { return type == known.first; });
        if (kind == kinds.end()) throw Fault_s("unknown element " + type, '"' + type + '"');
        Element_c& e = Add(c, kind->second);
        // Keys that have no member of their own stay within reach of Number, Text and GetValue by
        // name.
        e.source = j;
        e.x = j.value("x", 0.0);
        e.y = j.value("y", 0.0);
        e.width = Length(j, "width");
        e.height = Length(j, "height");
        e.text = j.value(e.kind == DT_VALUE ? "value" : "text", std::string());
        if (e.kind == DT_VALUE) e.formula = Formula(e.text);
        // A symbol's number is a formula when the file gives it as a text; a plain number is left
        // in `source`.
        if (e.kind == DT_SYMBOL && j.contains("number") && j["number"].is_string()) e.formula = Formula(j["number"]);
        const std::string align = j.value("align", std::string());
        e.format.align = align == "right" ? '>' : align == "center" ? '^' : align == "left" ? '<' : 0;
        e.format.decimals = j.value("decimals", -1);
        e.format.quantity = j.value("quantity", std::string());
        e.format.unit = j.value("unit", std::string());
        e.format.accuracy = j.value("accuracy", std::string());
    }

    Template_c& t;
};

int lineAt(const std::string& text, size_t at) {
    // The limit on `at` lets npos in: a text that was not found gives the last line.
    return 1 + static_cast<int>(std::count(text.begin(), text.begin() + std::min(at, text.size()), '\n'));
}

}  // namespace

// Elements and components
// -----------------------------------------------------------------------------------------------------------------------

double Element_c::Number(const char* key, double otherwise) const {
    // A number written as a text is not converted and gives `otherwise`. Text is looser: it turns
    // numbers into text, and a key that is null gives an empty text, not `otherwise`.
    return source.is_object() && source.contains(key) && source.at(key).is_number() ? source.at(key).get<double>() : otherwise;
}
std::string Element_c::Text(const char* key, const char* otherwise) const {
    return source.is_object() && source.contains(key) ? textOf(source.at(key)) : otherwise;
}

int Element_c::DataType() const {  // a plain name is shown as it comes; whatever is calculated or measured is a number
    // Width and alignment play no part: a plain name with ":8" still gives 3, with ":.2" it gives
    // 2.
    return format.quantity.empty() && format.decimals < 0 && formula.IsName() ? 3 : 2;
}

// A code gets the value as it was read, with defaults filled in and one side of "210|215.9"
// chosen; a name gets what the file holds, bar and all. Texts and values both keep their wording
// in `text`, so the kind decides which of the two codes is answered.
int Element_c::GetValue(int code, DtValue* out) {
    switch (code) {
        case DT_WIDTH: return answer(out, width);
        case DT_HEIGHT: return answer(out, height);
        case DT_X: return answer(out, x);
        case DT_Y: return answer(out, y);
        case DT_TEXT_OF: return kind == DT_TEXT ? answer(out, text) : 1;
        case DT_FORMULA: return kind == DT_VALUE ? answer(out, text) : 1;
        case DT_DATA_TYPE: return kind == DT_VALUE ? answer(out, DataType()) : 1;
        case DT_QUANTITY: return answer(out, format.quantity);
        case DT_UNIT: return answer(out, format.unit);
        case DT_DECIMALS: return format.decimals < 0 ? 1 : answer(out, format.decimals);
        case DT_ACCURACY: return answer(out, format.accuracy);
        case DT_ALIGNMENT: return format.align ? answer(out, std::string(1, format.align)) : 1;
        case DT_NAME: return byName(source, "name", out);
        case DT_FILE_NAME: return byName(source, "file", out);
        default: return 1;
    }
}
int Element_c::GetValue(const char* name, DtValue* out) { return byName(source, name, out); }

int Component_c::GetValue(int code, DtValue* out) {
    switch (code) {
        case DT_WIDTH: return answer(out, width);
        case DT_HEIGHT: return answer(out, height);
        case DT_CONTENT: return IsRow() ? answer(out, content) : 1;
        case DT_NAME: return byName(source, "name", out);
        default: return 1;
    }
}
int Component_c::GetValue(const char* name, DtValue* out) { return byName(source, name, out); }

// Templates
// -------------------------------------------------------------------------------------------------------------------------------------

std::unique_ptr<Template_c> Template_c::Read(const std::string& text, std::string& error) {
    auto made = std::make_unique<Template_c>();
    try {
        const json file = tools::ParseJson(text);
        if (!file.is_object() || !file.contains("template")) throw Fault_s("no template", "");
        Reader_c(*made).Read(file);
        return made;
    } catch (const json::parse_error& fault) {
        // This handler must stand before the one for json::exception, its base class, which would
        // take the fault without its byte position.
        error = std::to_string(lineAt(text, fault.byte)) + ": " + fault.what();
    } catch (const Fault_s& fault) {
        // dump() escapes the text as JSON does, so a quote within a formula is looked for as \" in
        // the file. The outer quotes are cut off, since the text may be part of a longer string.
        // Keys and element types come with their own quotes and are sought unchanged.
        std::string near = json(fault.at).dump();  // as it stands in the file
        near = fault.at.empty() || fault.at[0] == '"' ? fault.at : near.substr(1, near.size() - 2);
        error = std::to_string(near.empty() ? 1 : lineAt(text, text.find(near))) + ": " + fault.what();
    } catch (const json::exception& fault) {
        error = std::string("1: ") + fault.what();
    }
    return nullptr;
}

bool Template_c::ReadVersion(const std::string& text, double& version) {
    const json file = tools::TryParseJson(text);
    if (!file.is_object() || !file.contains("template") || !file["template"].is_number()) return false;
    version = file["template"];
    return true;
}

// Finds nested rows too, while GetFirstComponent and GetNextComponent walk the top level.
// Identifier 1 is index 0.
DtComponent* Template_c::GetComponent(int wanted) {
    return wanted < 1 || wanted > static_cast<int>(allComponents.size()) ? nullptr : allComponents[static_cast<size_t>(wanted - 1)];
}
DtElement* Template_c::GetElement(int wanted) {
    return wanted < 1 || wanted > static_cast<int>(allElements.size()) ? nullptr : allElements[static_cast<size_t>(wanted - 1)];
}

int Template_c::GetValue(int code, DtValue* out) {
    switch (code) {
        case DT_WIDTH: return answer(out, width);
        case DT_HEIGHT: return answer(out, laidOutHeight);
        // A graphical template without a page height that is laid out 120 high answers 120; a text
        // template without one answers 0.
        case DT_PAGE_HEIGHT: return answer(out, graphical && pageHeight == 0 ? laidOutHeight : pageHeight);  // callers divide by it
        default: return 1;
    }
}

// Looks through the top level only and takes the first of its kind.
Component_c* Template_c::Find(int kind) {
    const auto found = std::ranges::find_if(components, [kind](const auto& c) { return c->kind == kind; });
    return found == components.end() ? nullptr : found->get();
}

}  // namespace Wenta
