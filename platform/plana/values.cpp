// Values of model objects as drawings, lists and NC files write them.

#include <algorithm>
#include <cmath>

#include "corpa/model/model.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/place.h"
#include "corpa/objects/profile_data.h"
#include "fundora/conversion.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "fundora/text_order.h"
#include "geometry/current_system.h"
#include "os/text.h"
#include "plana/state.h"

using model::store::Value_t;

namespace drawings {

namespace {

constexpr int project = 7;  // the object that carries the project's attributes

// Numbers with a fraction get two decimals at most: 12.50 becomes 12.5. Of 100.00 only the zeros
// after the point go, then the point itself, which leaves 100. What rounds to nothing from below,
// -0.001 say, would read -0 and is written 0.
std::string textOf(const Value_t& value) {
    if (auto* text = std::get_if<std::string>(&value)) return *text;
    if (auto* whole = std::get_if<int32_t>(&value)) return std::to_string(*whole);
    std::string number = tools::FormatText("%.2f", std::get<double>(value));
    number.erase(number.find_last_not_of('0') + 1);
    if (number.back() == '.') number.pop_back();
    return number == "-0" ? "0" : number;
}

// The model library first, then the application, which may ask back for what it doesn't know itself.
bool ask(const std::string& name, int object, Value_t& value) {
    // The application may call back into this function while it answers. The first question and
    // one nested in it go through; a third level is refused before even the model library is
    // asked, which ends a circle of questions.
    static int depth = 0;
    if (name.empty() || depth > 1) return false;
    const int asked = object ? object : project;
    if (state().modelLibrary && state().modelLibrary->GetReportValue(asked, name, value)) return true;
    std::string text;
    int whole = 0, type = 0;
    double number = 0;
    ++depth;
    const bool answered = callbacks().GetObjectAttribute(name, object, text, whole, number, type);
    --depth;
    if (!answered) return false;
    value = type == 1 ? Value_t(int32_t(whole)) : type == 2 ? Value_t(number) : Value_t(text);
    return true;
}

// A text counts as 0, like a value nobody knows. Callers can't tell these from a real 0, so
// GetWidth and GetHeight ask for more than 0.
double numberOf(int object, const char* name) {
    Value_t value;
    if (!ask(name, object, value)) return 0;
    const auto* whole = std::get_if<int32_t>(&value);
    const auto* number = std::get_if<double>(&value);
    return whole ? *whole : number ? *number : 0;
}

// Goes through the public function rather than ask(), so numbers arrive formatted and user-defined
// attributes in the words that the application has for them.
std::string stringOf(int object, const char* name) {
    std::string text;
    return all().GetReportProperty(name, object, text) ? text : std::string();
}

const db_part_s* partOf(int object) { return model().Get<db_part_s>(object); }

geometry::Extrema_c ownBox(int object) {  // in the object's own system
    geometry::Extrema_c box;
    if (!state().modelLibrary) return box;
    const geometry::SystemScope keep{geometry::Current()};
    state().modelLibrary->MakeCurrent(object);
    state().modelLibrary->GetExtrema(object, 2, box);
    return box;
}

}  // namespace

// By name -----------------------------------------------------------------------------------------------------------------------------

bool DrawingTexts_i::GetReportProperty(const std::string& name, int object, int& result) {
    Value_t value;
    const int32_t* whole = ask(name, object, value) ? std::get_if<int32_t>(&value) : nullptr;
    if (whole) result = *whole;
    return whole;
}

bool DrawingTexts_i::GetReportProperty(const std::string& name, int object, double& result) {
    Value_t value;
    if (!ask(name, object, value) || std::holds_alternative<std::string>(value)) return false;
    const int32_t* whole = std::get_if<int32_t>(&value);
    result = whole ? *whole : std::get<double>(value);
    return true;
}

bool DrawingTexts_i::GetReportProperty(const std::string& name, int object, std::string& result) {
    Value_t value;
    if (!ask(name, object, value)) return false;
    // A text is final as it stands; only a number can need other words, and only if the object's
    // own row holds an attribute of that name.
    const model::store::Object_s* row = std::holds_alternative<std::string>(value) ? nullptr : model().Find(object);
    const bool isUserDefined = row && row->Attribute(name);  // a date, a choice, a force
    int whole = 0, type = 0;
    double number = 0;
    const bool isShown = isUserDefined && callbacks().GetObjectAttribute("ATTRIBUTE_TEXT." + name, object, result, whole, number, type);
    if (!isShown) result = textOf(value);
    return true;
}

namespace {

constexpr size_t longestText = 80;

bool getAttribute(const Store_c& store, int id, const std::string& name, PropertyValue_t& value) {
    const model::store::Object_s* row = store.Find(id);
    const Value_t* found = row ? row->Attribute(name) : nullptr;
    if (!found) return false;
    std::visit([&value](const auto& v) { value = v; }, *found);
    return true;
}

bool setAttribute(Store_c& store, int id, const std::string& name, const PropertyValue_t& value) {
    const auto* text = std::get_if<std::string>(&value);
    if (name.empty() || (text && text->size() > longestText)) return false;
    std::optional<Value_t> stored;  // an empty text removes
    if (!text || !text->empty()) std::visit([&stored](const auto& v) { stored = v; }, value);
    return store.SetAttribute(id, name, stored);
}

}  // namespace

// These two work on the store of the drawing that owns the object, the next two on the model's row
// of the drawing itself. They answer false for an id without an owner or without a drawing kind.
bool DrawingTexts_i::GetUserProperty(int id, const std::string& name, PropertyValue_t& value) {
    const DrawingDb_c* db = owner(id);
    return db && getAttribute(db->store, id, name, value);
}
bool DrawingTexts_i::SetUserProperty(int id, const std::string& name, const PropertyValue_t& value) {
    DrawingDb_c* db = owner(id);
    return db && setAttribute(db->store, id, name, value);
}
bool DrawingTexts_i::GetModelUserProperty(int drawing, const std::string& name, PropertyValue_t& value) {
    return all().GetDrawingKind(drawing) && getAttribute(model(), drawing, name, value);
}
bool DrawingTexts_i::SetModelUserProperty(int drawing, const std::string& name, const PropertyValue_t& value) {
    return all().GetDrawingKind(drawing) && setAttribute(model(), drawing, name, value);
}

// Positions and texts -----------------------------------------------------------------------------------------------------------------

std::string DrawingTexts_i::GetPositionText(int object, int kind, int) {
    model::Model_i* library = state().modelLibrary;
    if (!library || !object) return {};
    const int of = kind == 1 ? library->GetAssemblyOf(object) : object;
    model::Position_s position;
    if (!of || !library->GetPosition(of, position)) return {};
    if (kind != 4) return position.text;
    std::string prefix;
    int start = 0, number = 0;
    if (!library->GetAssignedNumber(position.kind, std::span(&of, 1), prefix, start, number)) return position.text;
    // Number 1 is the start number itself, hence the -1: with prefix P, start 101 and number 3 the
    // text is P/103.
    return prefix + '/' + std::to_string(start - 1 + number);
}

// Both texts are filled even when the answer is false, so a caller still gets the one that exists.
bool DrawingTexts_i::GetPositionTexts(int object, std::string& assembly, std::string& part) {
    assembly = GetPositionText(object, 1);
    part = GetPositionText(object, 2);
    return !assembly.empty() && !part.empty();
}

namespace {

// Thickness and width. A flat is called by either of them first: FL60*10, PL10*60.
std::pair<double, double> sheetSides(int object) {
    const double thickness = all().GetWidth(object), side = all().GetHeight(object);
    // For a turned plate the width is the thickness even if it is the larger. Otherwise the
    // smaller side is: 60 by 10 and 10 by 60 both give 10 and 60.
    return all().IsPlateTurned(object) ? std::pair(thickness, side) : std::pair(std::min(thickness, side), std::max(thickness, side));
}

}  // namespace

std::string DrawingTexts_i::GetPartInfoText(int object, int code) {
    // Codes 2 and 22, 23 and 27 read the same lengths, the first of each pair written through the
    // conversion library, the second as a bare number by textOf. A bolt differs in code 2, which
    // takes BOLT_LENGTH.
    const auto length = [](double mm) { return conversion::auto_create_value_text(1, mm, 2, 0); };
    const bool bolt = model().Find(object) && model().Find(object)->type == DB_SCREW;
    // The thickness of a plate is its width in the profile catalog; lists name its sides as a workshop does.
    const db_part_s* part = partOf(object);
    const bool plate =
        part && !model::objects::isItem(*part) && (part->contour.size() > 2 || model::GetProfileSize(part->profile).type == 5);
    // Codes 3 and 11 share this pair. For a plate with WIDTH 10 and HEIGHT 60, not turned, code 3
    // gives 60 and code 11 gives 10, while other parts give their width and height as they are.
    const auto [thickness, side] = plate ? sheetSides(object) : std::pair(0.0, 0.0);
    switch (code) {
        case 1: return stringOf(object, "PROFILE");
        case 2: return length(bolt ? numberOf(object, "BOLT_LENGTH") : GetGrossLength(object));
        case 3: return length(plate ? side : GetWidth(object));
        case 4: return GetPositionText(object, 2);
        case 5: return stringOf(object, "MATERIAL");
        case 6: return stringOf(object, "FINISH");
        case 7: return stringOf(object, "CLASS");
        case 8: {
            const double size = numberOf(object, "BOLT_DIAMETER");
            const std::string inches = model::objects::InchSizeOf(size);
            return inches.empty() ? textOf(size) : inches;
        }
        case 9: return stringOf(object, "BOLT_STANDARD");
        case 10: return stringOf(object, "NAME");
        case 11: return length(plate ? thickness : GetHeight(object));
        case 13: return stringOf(object, "BOLT_NAME_FULL");
        case 21: return length(numberOf(object, bolt ? "BOLT_LENGTH" : "LENGTH"));
        case 22: return textOf(GetGrossLength(object));
        case 23:
        case 33: return length(GetNetLength(object));
        case 27: return textOf(GetNetLength(object));
        default: return {};
    }
}

std::string DrawingTexts_i::GetWeldText(int weld, int number) {
    if (number < 1 || number > 3) return {};
    constexpr const char* names[] = {"WELD_SIZE1", "WELD_TYPE1", "WELD_TYPE2"};
    const std::string text = stringOf(weld, names[number - 1]);
    // numberOf gives 0 for a missing size and for one held as text, so both, like a size of 0,
    // bring in the second size. Numbers 2 and 3 never fall back.
    return number == 1 && numberOf(weld, names[0]) <= 0 ? stringOf(weld, "WELD_SIZE2") : text;
}

// Quantities --------------------------------------------------------------------------------------------------------------------------

double DrawingTexts_i::GetNetLength(int object) { return numberOf(object, "LENGTH_NET"); }
double DrawingTexts_i::GetGrossLength(int object) { return numberOf(object, "LENGTH_GROSS"); }

// The box stands in when WIDTH is missing or not positive. In the object's own system z is the
// width and y, below, the height.
double DrawingTexts_i::GetWidth(int object) {
    if (const double width = numberOf(object, "WIDTH"); width > 0) return width;
    const geometry::Extrema_c box = ownBox(object);
    return box.IsEmpty() ? 0 : box.max.z - box.min.z;
}
double DrawingTexts_i::GetHeight(int object) {
    if (const double height = numberOf(object, "HEIGHT"); height > 0) return height;
    const geometry::Extrema_c box = ownBox(object);
    return box.IsEmpty() ? 0 : box.max.y - box.min.y;
}

namespace {

const char* byKind(int type, const char* usual, const char* net, const char* gross) { return type == 1 ? net : type == 2 ? gross : usual; }

}  // namespace

// Cubic millimetres to cubic metres: 5000000 gives 0.005. Unknown values come out as 0.
double DrawingTexts_i::GetVolume(int object, int type) {
    return numberOf(object, byKind(type, "VOLUME", "VOLUME_NET", "VOLUME_GROSS")) * 1e-9;
}
double DrawingTexts_i::GetArea(int object, int type) { return numberOf(object, byKind(type, "AREA", "AREA_NET", "AREA_GROSS")) * 1e-6; }
double DrawingTexts_i::GetWeight(int object, int type, int) {
    return numberOf(object, byKind(type, "WEIGHT", "WEIGHT_NET", "WEIGHT_GROSS"));
}
double DrawingTexts_i::GetNetWeight(int object, int, int) { return numberOf(object, "WEIGHT_NET"); }
double DrawingTexts_i::GetGrossWeight(int object, int, int) { return numberOf(object, "WEIGHT_GROSS"); }

bool DrawingTexts_i::IsPlateTurned(int object) {  // a contour plate may lie across; who asks knows its sizes
    const db_part_s* part = partOf(object);
    return part && model::objects::isPlate(*part);
}

// Flat bars: flats.inp of the environment -------------------------------------------------------------------------------------------------

namespace {

struct Flats_s {
    std::string file, name;  // without a name that of the options holds
    double tolerance = 0;    // and so for what may differ
    struct Row_s {
        std::vector<std::string> materials;  // patterns
        double thickness;
        std::vector<double> widths;
    };
    std::vector<Row_s> rows;
};

// Reads the file again only when its path or modification time has changed. The returned object is
// always the same one and is refilled in place, so references to its rows last only until the next
// call that finds a change.
const Flats_s& flats() {
    static Flats_s known;
    static int64_t time = 0;
    const std::string file = all().FindAttributeFile("flats.inp", nullptr, "r");
    const int64_t now = file.empty() ? 0 : tool_get_file_modification_time(file);
    if (file == known.file && now == time) return known;
    known = {file, "", 0, {}};
    time = now;
    for (const std::string& line : tool_read_lines(file, 7)) {
        std::vector<std::string> words;
        for (size_t at = 0; (at = line.find_first_not_of(" \t", at)) != std::string::npos;) {
            const size_t end = std::min(line.find_first_of(" \t", at), line.size());
            words.push_back(line.substr(at, end - at));
            at = end;
        }
        if (words.size() == 2 && words[0] == "name") {
            known.name = words[1];
        } else if (words.size() == 2 && words[0] == "tolerance") {
            known.tolerance = tools::ReadNumber(words[1]).value_or(known.tolerance);
        } else if (words.size() > 2) {
            // A row needs three words or more: materials, a thickness and at least one width.
            // Shorter lines that are neither name nor tolerance are passed over without a message.
            Flats_s::Row_s row;
            // A;B gives two patterns. The loop runs while `at` is not past the length, so an empty
            // piece after a final semicolon counts as a pattern too.
            for (size_t at = 0; at <= words[0].size();) {
                const size_t end = std::min(words[0].find(';', at), words[0].size());
                row.materials.push_back(words[0].substr(at, end - at));
                at = end + 1;
            }
            std::vector<double> numbers;
            for (size_t i = 1; i < words.size(); ++i)
                if (const auto number = tools::ReadNumber(words[i])) numbers.push_back(*number);
            // One unreadable word spoils the row: four words, of which only two are numbers, give
            // 3 against 4, so the row is logged and skipped while the others still hold.
            if (numbers.size() + 1 != words.size()) {
                logPrintf(2, "Error: %s: no sizes of flat bars: %s\n", file.c_str(), line.c_str());
                continue;
            }
            row.thickness = numbers[0];
            row.widths.assign(numbers.begin() + 1, numbers.end());
            known.rows.push_back(std::move(row));
        }
    }
    return known;
}

bool isOf(const Flats_s::Row_s& row, const std::string& material) {
    return std::ranges::any_of(row.materials, [&](const std::string& pattern) { return tools::MatchesPattern(material, pattern); });
}

}  // namespace

// The file's tolerance wins if it is above 0; a 0 there counts as not given. A negative option
// becomes 0, so that only exact sizes fit.
double DrawingTexts_i::GetFlatTolerance() {
    return flats().tolerance > 0 ? flats().tolerance : std::max(doubleOption("QZ_FLAT_TOLERANCE", 0.5), 0.0);
}
std::string DrawingTexts_i::GetFlatName() {
    const std::string name = flats().name.empty() ? option("QZ_FLAT_PREFIX") : flats().name;
    return name.empty() ? "FL" : name;
}

// Thickness and width are copies here, so the sizes that FindFlatBar writes back don't reach the
// caller.
bool DrawingTexts_i::FindFlat(const std::string& material, double thickness, double width) {
    std::string profile;
    return FindFlatBar(material, thickness, width, profile);
}

// Takes the first fit, not the nearest: rows and widths are tried in the order of the file. With a
// tolerance of 1 and widths 60 and 61, a width of 60.8 becomes 60. Without a match all three
// results stay as they were.
bool DrawingTexts_i::FindFlatBar(const std::string& material, double& thickness, double& width, std::string& profile) {
    const Flats_s& known = flats();
    const double ofThickness = known.tolerance > 0 ? known.tolerance : std::max(doubleOption("QZ_FLAT_THICKNESS_TOLERANCE", 0.5), 0.0),
                 ofWidth = GetFlatTolerance();
    for (const Flats_s::Row_s& row : known.rows) {
        if (std::abs(row.thickness - thickness) > ofThickness || !isOf(row, material)) continue;
        for (const double size : row.widths)
            if (std::abs(size - width) <= ofWidth) {
                // The sizes leave the row before GetFlatName, which asks flats() again and may
                // refill the rows walked here. With tolerances of 0.5 and the name FL, 9.8 by 60.3
                // fits a row of 10 with 60 and gives FL10*60.
                thickness = row.thickness;
                width = size;
                profile = GetFlatName() + textOf(thickness) + '*' + textOf(width);
                return true;
            }
    }
    return false;
}

// Either order is read, FL60*10 as well as FL10*60, and gives 10 and 60. The name is compared
// without regard to case; the sizes needn't be in the file.
bool DrawingTexts_i::IsFlatBar(const std::string& profile, double& thickness, double& width) {
    const std::string name = GetFlatName();
    const size_t star = profile.find('*');
    if (os::CompareNoCase(profile.substr(0, name.size()), name) != 0 || star == std::string::npos) return false;
    const auto a = tools::ReadNumber(profile.substr(name.size(), star - name.size())), b = tools::ReadNumber(profile.substr(star + 1));
    if (!a || !b) return false;
    thickness = std::min(*a, *b);
    width = std::max(*a, *b);
    return true;
}

// Labels in model views -----------------------------------------------------------------------------------------------------------------

bool DrawingTexts_i::ComposeLabel(lblDrawer_c& drawer, int object, const std::string& content, const Vector_c&, const Vector_c&, int, int,
                                  int, int, int) {
    std::vector<drMarkElement_s> elements;
    if (!ParseMarkContent(content, 1, elements)) return false;
    bool added = false;
    // |= doesn't stop at the first success, so every element is offered to the drawer, and one
    // that is accepted is enough for true. Elements of kind 1 carry their own text, the others a
    // name.
    for (const drMarkElement_s& e : elements)
        added |= drawer.AddLabelItem((e.kind == 1 ? e.text : e.name).c_str(), object, 0, 0, 0, e.kind, 0);
    return added;
}

// The side of a part that drawings show first: four points of a small sign at its start, in the current system.
std::vector<Vector_c> DrawingTexts_i::GetOrientationMark(int object) {
    const geometry::Extrema_c box = ownBox(object);
    if (box.IsEmpty()) return {};
    // Sized by the smaller of height and length so that it fits: a box 1000 long and 200 high
    // gives 50, and the square runs from 100 to 150 along the part, on its face of greatest z,
    // upwards from mid height.
    const double size = std::min(box.max.y - box.min.y, box.max.x - box.min.x) / 4, x = box.min.x + 2 * size,
                 y = (box.min.y + box.max.y) / 2;
    std::vector<Vector_c> own{{x, y, box.max.z}, {x + size, y, box.max.z}, {x + size, y + size, box.max.z}, {x, y + size, box.max.z}};
    {
        // The points can't go straight from one system to the other: they turn global while the
        // object's system is current, and local only after the scope has brought back the
        // caller's.
        const geometry::SystemScope keep{geometry::Current()};
        state().modelLibrary->MakeCurrent(object);
        for (Vector_c& p : own) p = geometry::ToGlobal(p);
    }
    for (Vector_c& p : own) p = geometry::ToLocal(p);
    return own;
}

// Lengths to show beside a selected part: its extents along its own axes, longest first. Each with two measured points and a direction.
std::vector<drMeasure_s> DrawingTexts_i::GetMeasures(int object, int count) {
    const geometry::Extrema_c box = ownBox(object);
    if (box.IsEmpty()) return {};
    const Vector_c sizes = {box.max.x - box.min.x, box.max.y - box.min.y, box.max.z - box.min.z};
    std::vector<drMeasure_s> measures;
    // All three start at the corner box.min and run along one axis; `side` is a corner off that
    // axis.
    const auto measure = [&](int axis, double value, const Vector_c& to, const Vector_c& side) {
        // Rounded here, before sorting: 200.4 and 199.6 both become 200, and the stable sort then
        // keeps them in the order of the axes.
        measures.push_back({axis, static_cast<int>(std::lround(value)), {box.min, to, side, {}}});
    };
    measure(1, sizes.x, {box.max.x, box.min.y, box.min.z}, {box.min.x, box.max.y, box.min.z});
    measure(2, sizes.y, {box.min.x, box.max.y, box.min.z}, {box.max.x, box.min.y, box.min.z});
    measure(3, sizes.z, {box.min.x, box.min.y, box.max.z}, {box.max.x, box.min.y, box.min.z});
    std::ranges::stable_sort(measures, std::greater(), &drMeasure_s::value);
    measures.resize(std::min(measures.size(), static_cast<size_t>(std::max(count, 0))));
    {
        const geometry::SystemScope keep{geometry::Current()};
        state().modelLibrary->MakeCurrent(object);
        for (drMeasure_s& m : measures)
            for (Vector_c& p : m.points) p = geometry::ToGlobal(p);
    }
    for (drMeasure_s& m : measures)
        for (Vector_c& p : m.points) p = geometry::ToLocal(p);
    return measures;
}

}  // namespace drawings
