/*
 * Fills the dialog values of the current object from one row of text columns. The row is first
 * turned into a map of names and typed values, and each is set only where the dialog has an
 * attribute of exactly that name and kind. Then come the values that depend on the number of bolt
 * rows and columns, which is taken from what was really set. These must follow the map, because
 * one of them replaces a value from it.
 */
#include "dialogs/object/connections/standard_types.h"

#include <algorithm>
#include <map>

#include "base/tools/tool_dstring.h"
#include "corpa/objects/co_bolt.h"
#include "dialogs/object/engine/records.h"
#include "fundora/log.h"
#include "fundora/text.h"

using model::store::Value_t;

namespace {

// Positions in the row, counted from 0. The gaps are columns that aren't read by name; 23 to 25
// continue FirstRowDistance.
enum Column_e {
    Name = 3,
    Material = 5,
    BoltStandard = 7,
    Diameter,
    Tolerance,
    Slot,
    Thread = 13,
    BoltStructure,
    Rows,
    Columns,
    Height = 18,
    Width,
    Thickness,
    TopEdge,
    FirstRowDistance,
    InnerDistance = 26,
    OuterDistance,
    SideEdge,
    BoltLevel,
    Overhang,
    FlangeWeld,
    WebWeld
};

struct Type_s {
    std::span<const std::string> columns;

    std::string Text(size_t column) const { return column < columns.size() ? columns[column] : ""; }
    double Number(size_t column) const { return tool_atof(Text(column).c_str()); }
    // Limited before the conversion, as a double outside the range of int has no defined result
    // there.
    int Integer(size_t column) const { return int(std::clamp(Number(column), -1e9, 1e9)); }
    // Columns with 80 and 60 give "80.0 60.0": one decimal, separated by single spaces.
    std::string Distances(std::span<const int> list) const {
        std::string text;
        for (const int column : list) text += tools::FormatText(text.empty() ? "%.1f" : " %.1f", Number(column));
        return od_cut_text(text, 69);
    }
};

// The C++ type of each value matters: set passes over a value whose type differs from the
// attribute's kind, so an integer for a field of doubles would be lost.
std::map<std::string, Value_t> valuesOf(const Type_s& type) {
    std::map<std::string, Value_t> values;
    const auto give = [&](std::initializer_list<const char*> names, const Value_t& value) {
        for (const char* name : names) values[name] = value;
    };
    give({"bolt_or_hole", "bolt_picture_enable", "lbtyp"}, 1);
    give({"lwtyp"}, 2);
    give({"w1_type", "w2_type", "w3_type", "w1_type2", "w2_type2", "w3_type2"}, 10);
    give({"w1_ftype", "w2_ftype", "w3_ftype"}, 0);
    give({"w1_size", "w2_size", "w1_size2", "w2_size2"}, type.Number(FlangeWeld));
    give({"w3_size", "w3_size2"}, type.Number(WebWeld));
    give({"e1", "e2"}, type.Number(Overhang));
    for (const auto& [name, column] : {std::pair{"diameter", Diameter},
                                       {"tolerance", Tolerance},
                                       {"longholex", Slot},
                                       {"hpl1", Height},
                                       {"bpl1", Width},
                                       {"tpl1", Thickness},
                                       {"rb1", TopEdge},
                                       {"rw1", SideEdge},
                                       {"lba", BoltLevel}})
        values[name] = type.Number(column);

    if (!type.Text(BoltStructure).empty()) {  // a list without this column leaves washers and nuts to the dialog
        int hole = 0, items[5] = {};
        // The hole flag is read but not used: "bolt_or_hole" keeps the 1 it was given above.
        coBolt_c::GetValuesFromBoltStructure(type.Integer(BoltStructure), hole, items[0], items[1], items[2], items[3], items[4]);
        for (const int* item = items; const char* name : {"wash1", "wash2", "wash3", "nut1", "nut2"}) values[name] = *item++;
    }
    values["thread_in"] = int(type.Text(Thread).starts_with('1'));
    values["nb"] = type.Integer(Rows);
    values["nw"] = type.Integer(Columns);

    const std::string material = od_cut_text(type.Text(Material), 68);
    // A leading quote takes the last character away with it: 'ABC' in quotes has 5 characters, of
    // which the middle 3 are kept.
    values["mat"] = material.starts_with('\'') ? material.substr(1, material.size() - 2) : material;
    values["dstv_type"] = type.Text(Name);
    values["screwdin"] = type.Text(BoltStandard);
    return values;
}

bool set(const std::string& name, const Value_t& value) {
    od_attribute_s* attribute = od_find_attribute(name);
    // The index of the variant is compared with the kind, so both must keep the same order.
    if (!attribute || attribute->name != name || attribute->Kind() != od_kind_e(value.index())) return false;
    attribute->dialog.Set(attribute->Kind(), value);
    // Switches the value on beside its field.
    attribute->dialog.toggle = 1;
    return true;
}

}  // namespace

int od_dstv_attr_to_dial_attr(std::span<const std::string> row) {
    if (!od_current_object()) return 0;
    const Type_s type{row};
    int rows = 0, columns = 0;
    // The counts stay 0 when the dialog doesn't take "nb" or "nw", and then the distances are left
    // alone as well.
    for (const auto& [name, value] : valuesOf(type))
        if (set(name, value) && (name == "nb" || name == "nw")) (name == "nb" ? rows : columns) = std::get<int32_t>(value);

    if (rows >= 2 && rows <= 5) {
        constexpr int distances[] = {FirstRowDistance, FirstRowDistance + 1, FirstRowDistance + 2, FirstRowDistance + 3};
        // Replaces the overhang that the map gave to "e1". A bolt level of 100 and a top edge of
        // 40 make it 60.
        if (rows > 2) set("e1", type.Number(BoltLevel) - type.Number(TopEdge));
        set("lbd", type.Distances(std::span(distances, rows - 1)));
    } else {
        logPrintf(1, "bolt count in vertical direction not 2 nor 3 : %d\n", rows);
    }

    // Other counts leave "lwd" and "rw2" as they were, yet the row still counts as taken.
    if (columns != 2 && columns != 4) {
        logPrintf(1, "bolt count in horizontal direction not 2 nor 4 : %d\n", columns);
        return 1;
    }
    // Four columns have three distances, and the outer one serves on both sides.
    const auto across = columns == 2 ? std::vector<int>{InnerDistance} : std::vector<int>{OuterDistance, InnerDistance, OuterDistance};
    // What remains of the width is the edge on the other side. With width 300, side edge 40 and
    // distances 60, 80 and 60, it is 60.
    double rest = type.Number(Width) - type.Number(SideEdge);
    for (const int column : across) rest -= type.Number(column);
    set("lwd", type.Distances(across));
    set("rw2", rest);
    return 1;
}
