/*
 * Writes two text tables about the open model: one adds up pieces and weight of parts that read
 * the same, the other has a row for each part with its two ends. Both collect their rows first, so
 * that the columns can grow to the longest text, and put the lines together afterwards. The small
 * helpers ask for the units themselves, which keeps lengths, weights and column widths in
 * agreement.
 */
#include "shell/script/appl_model_summary.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <tuple>
#include <vector>

#include "base/model_library.h"
#include "corpa/inquire/figures.h"
#include "corpa/objects/co_bolt.h"
#include "corpa/objects/grid_lines.h"
#include "corpa/records/beside_model.h"
#include "corpa/records/connectors.h"
#include "corpa/records/crud.h"
#include "corpa/store/store.h"
#include "dialogs/parts/item_shapes.h"
#include "fundora/conversion.h"
#include "fundora/directory.h"
#include "fundora/text.h"
#include "geometry/matrix_math.h"
#include "voluma/query_interface.h"

using tools::FormatText;

namespace {

std::string profileOf(const db_part_s& part) {
    return models().IsItem(part.id) ? dia_shape_from_profile(part.profile) : models().ProfileToCurrent(part.profile);
}

// Prefers the report value LENGTH; if it is missing or no double, the length from the model
// library takes its place.
double lengthOf(const db_part_s& part) {  // that the saw cuts, as lists tell it
    model::store::Value_t length;
    const bool isTold = models().GetReportValue(part.id, "LENGTH", length) && std::holds_alternative<double>(length);
    return isTold ? std::get<double>(length) : models().GetLength(part.id);
}

using Grid_t = std::vector<GridLine_s>;

// Rounding -0.3 gives -0, which would be printed with its sign; adding 0.0 makes it 0 and changes
// no other number.
double whole(double millimetres) { return std::round(millimetres) + 0.0; }  // never -0

// Whole millimetres and kilograms, or feet, inches and pounds where the model has them
bool isImperial() { return conversion::get_use_imperial_units(); }
std::string lengthText(double mm) { return isImperial() ? conversion::auto_create_value_text(1, mm, 0, 0) : FormatText("%.0f", whole(mm)); }
// A pound is 0.45359237 kg, so 100 kg become 220 lb. Ten places, a blank and the unit make up the
// 13 places of the column's heading.
std::string weightText(double kg) { return isImperial() ? FormatText("%10.0f lb", kg / 0.45359237) : FormatText("%10.0f kg", kg); }
int lengthWidth() { return isImperial() ? 12 : 6; }

// Gives a line for each axis and one more for a turned grid. The origin is added to the
// coordinates where this makes them global: a line at 6000 in a grid that begins at x 1000 is told
// as 7000. In a turned grid that holds for z alone.
std::string gridText(const db_grid_s& grid) {
    const Vector_c along = geometry::TransformDirection(grid.frame.toGlobal, {1, 0, 0}), &origin = grid.origin;
    // The second test is for a half turn, which leaves along.y near 0.
    const bool isTurned = std::abs(along.y) > 1e-6 || along.x < 0;  // then its lines are told from its origin
    const double begins[] = {isTurned ? 0 : origin.x, isTurned ? 0 : origin.y, origin.z};
    std::string text;
    for (const int axis : {0, 1, 2}) {
        std::string lines;
        for (const GridLine_s& line : model::objects::LinesOf(grid))
            if (line.axis == axis) lines += (lines.empty() ? "" : ", ") + line.label + " at " + lengthText(line.coordinate + begins[axis]);
        text += FormatText("%-6s%c: ", axis == 0 ? "Grid" : "", "xyz"[axis]) + (lines.empty() ? "no lines" : lines) + '\n';
    }
    if (isTurned)
        text += FormatText("      from %s, %s, turned by %g degrees\n", lengthText(origin.x).c_str(), lengthText(origin.y).c_str(),
                           std::round(std::atan2(along.y, along.x) * 1800 / std::numbers::pi) / 10);
    return text;
}

// The label in y comes before the one in x. If just one is found the slash remains, as in "B/";
// without both the four places stay blank.
std::string placeText(const std::vector<Grid_t>& grids, const Vector_c& point) {  // "B/2  6000  5000  3600"
    const auto [x, y] = model::objects::CrossingAt(grids, point);
    const std::string crossing = x.empty() && y.empty() ? "" : y + '/' + x;
    std::string text = FormatText("%-4s", crossing.c_str());
    for (const double value : {point.x, point.y, point.z}) text += FormatText(" %*s", lengthWidth(), lengthText(value).c_str());
    return text;
}

std::string markOf(int part) {
    model::Position_s position;
    return models().IsNumbered(part) && models().GetPosition(part, position) ? position.text : "-";
}

// A weight that is no double counts as 0, so such a part still adds to the pieces but nothing to
// the sum.
double weightOf(int part) {
    model::Value_t value;
    models().GetReportValue(part, "WEIGHT", value);
    return std::holds_alternative<double>(value) ? std::get<double>(value) : 0;
}

// Copies the records, so the iteration is over before callers ask the model about each part.
std::vector<db_part_s> allParts() {
    std::vector<db_part_s> parts;
    for (auto part = productmodel::Structural().Each<db_part_s>(); part; ++part)
        if (part->type == DB_PART) parts.push_back(*part);  // the others belong to one
    return parts;
}

std::string detailsText() {
    const auto idsOf = [](int type) { return productmodel::Structural().ObjectIds(type); };
    const size_t groups = idsOf(DB_SCREW).size(), welds = idsOf(DB_WELDING).size();
    size_t cuts = idsOf(DB_ANTIMATERIAL).size() + idsOf(DB_WELD_CUT).size();
    for (const int type : {DB_CUT, DB_FITTING})
        for (const int plane : idsOf(type)) {  // those of a cut part are no cuts of their own
            // The owner has been counted above, so a DB_ANTIMATERIAL with three planes adds 1 and
            // not 4.
            const int owner = models().dbGetObjectType(model::store::Db().Get<db_cut_s>(plane)->part);
            cuts += owner != DB_ANTIMATERIAL && owner != DB_WELD_CUT;
        }
    if (groups + welds + cuts == 0) return {};
    double bolts = 0;
    // A group that passes the test for holes only counts as a group but adds no bolts; another
    // group adds one for each of its positions.
    for (const int group : idsOf(DB_SCREW))
        if (constexpr int holesOnly = 6; !coBolt_c::TestStructure(model::store::Db().Get<db_bolt_s>(group)->structure, holesOnly))
            bolts += static_cast<double>(models().GetBoltPositions(group).size());
    return FormatText("\nBolts: %.0f, bolt groups: %zu, welds: %zu, cuts and fittings: %zu\n", bolts, groups, welds, cuts);
}

// Left-aligned texts below each other, as wide as the longest of them
class Columns_c {
public:
    // The minimum widths also fix the number of columns. Fit and Line need at least as many texts
    // and ignore those beyond.
    explicit Columns_c(std::vector<size_t> atLeast) : widths(std::move(atLeast)) {}
    void Fit(const std::vector<std::string>& texts) {
        for (size_t i = 0; i < widths.size(); ++i) widths[i] = std::max(widths[i], LettersOf(texts[i]));
    }
    std::string Line(const std::vector<std::string>& texts) const {
        std::string line;
        // The inner minimum keeps the unsigned subtraction from wrapping when a text is wider than
        // its column; it is then followed by a single blank.
        for (size_t i = 0; i < widths.size(); ++i)
            line += texts[i] + std::string(widths[i] - std::min(widths[i], LettersOf(texts[i])) + 1, ' ');
        return line;
    }

private:
    // Counts letters instead of bytes by leaving out the UTF-8 continuation bytes, whose upper two
    // bits are 10: "Träger" has 7 bytes but 6 letters.
    static size_t LettersOf(const std::string& utf8) {
        return std::ranges::count_if(utf8, [](char c) { return (c & 0xC0) != 0x80; });
    }
    std::vector<size_t> widths;
};

constexpr const char* noParts = "   no parts\n";

}  // namespace

std::string applGetModelSummary() {
    if (!models().IsModelOpen()) return {};
    std::string summary = tool_get_dir_from_filename(db_get_full_modelname()) + "\n\n";
    for (const int id : model::store::Db().Ids(DB_RASTER))
        if (const auto* const grid = model::store::Db().Get<db_grid_s>(id)) summary += gridText(*grid) + '\n';

    struct Sum_s {
        int pieces = 0;
        double weight = 0;
    } total;
    // The written texts are the key, so parts of 5999.8 and 6000.2 mm fall together as 6000 if the
    // rest is equal too. The map also sorts the kinds, by name first.
    std::map<std::vector<std::string>, Sum_s> kinds;
    // Four columns for five texts: the length is written apart from them, since it is aligned to
    // the right.
    Columns_c columns({12, 6, 12, 10});
    // At least ten places, as many as its heading "Cut length" has letters.
    const int room = std::max(lengthWidth(), 10);
    for (const db_part_s& part : allParts()) {
        if (productmodel::IsBesideModel(part.id)) continue;
        const std::vector<std::string> kind{part.name, markOf(part.id), profileOf(part), part.material,
                                            FormatText("%*s", room, (lengthText(lengthOf(part)) + (isImperial() ? "" : " mm")).c_str())};
        columns.Fit(kind);
        const double weight = weightOf(part.id);
        for (Sum_s* sum : {&kinds[kind], &total}) {
            ++sum->pieces;
            sum->weight += weight;
        }
    }
    if (kinds.empty()) return summary + noParts;
    const std::string heads = columns.Line({"Name", "Mark", "Profile", "Material"});
    summary += FormatText("%7s%s%*s %13s\n", "", heads.c_str(), room, "Cut length", "Uncut weight");
    for (const auto& [kind, sum] : kinds)
        summary +=
            FormatText("%4d x %s%s %s\n", sum.pieces, columns.Line(kind).c_str(), kind.back().c_str(), weightText(sum.weight).c_str());
    // The 2 makes up for the "x " that the rows above have after their count, so the weights stand
    // below each other.
    return summary + FormatText("%4d %-*s %s\n", total.pieces, int(heads.size()) + room + 2, "in all", weightText(total.weight).c_str()) +
           detailsText();
}

std::string applGetPartPlaces() {
    if (!models().IsModelOpen()) return {};
    const std::vector<Grid_t> grids = model::objects::AllGrids();
    struct Row_s {
        std::vector<std::string> names;
        double z, y, x;
        std::string places;
    };
    std::vector<Row_s> rows;
    Columns_c columns({8, 6, 10});
    for (const db_part_s& part : allParts()) {
        const std::vector<Vector_c> axis = models().GetAxisPoints(part.id);
        const Vector_c from = axis.empty() ? Vector_c() : axis.front(), to = axis.empty() ? from : axis.back();
        // The coordinates to sort by are rounded like the written ones, so differences that nobody
        // can see do not affect the order.
        rows.push_back({{part.name, markOf(part.id), profileOf(part)},
                        whole(from.z),
                        whole(from.y),
                        whole(from.x),
                        FormatText("%s    %s %7d\n", placeText(grids, from).c_str(), placeText(grids, to).c_str(), part.id)});
        columns.Fit(rows.back().names);
    }
    if (rows.empty()) return noParts;
    // By name and mark, then from low to high, then by y and x. The last text ends in the part's
    // identifier, so no two rows are equal and the order of the store has no influence.
    const auto order = [](const Row_s& row) { return std::tie(row.names[0], row.names[1], row.z, row.y, row.x, row.names[2], row.places); };
    std::ranges::sort(rows, [&order](const Row_s& a, const Row_s& b) { return order(a) < order(b); });
    const int x = lengthWidth();
    // "From" and "To" fill the four places of the grid crossing; the first number after each is
    // one wider for the blank that the rows have there.
    std::string text = columns.Line({"Name", "Mark", "Profile"}) +
                       FormatText("From%*s %*s %*s    To  %*s %*s %*s      Id\n", x + 1, "x", x, "y", x, "z", x + 1, "x", x, "y", x, "z");
    for (const Row_s& row : rows) text += columns.Line(row.names) + row.places;
    return text;
}
