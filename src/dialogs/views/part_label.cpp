#include "dialogs/views/part_label.h"

#include <algorithm>
#include <string>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/options/opt_options.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/da_dialogs.h"
#include "fundora/text.h"
#include "plana/drawings.h"

namespace {

using Row_t = dia_label_element_t;

constexpr const char *offered = "ElementsTable", *selected = "SelectedElementsTable", *prompt = "dia_part_label_user_defined_attribute";
constexpr int userAttribute = 16;

struct Element_s {
    const char* label;
    int type;
    const char* name;
};
constexpr Element_s elements[] = {{"albl_Assembly_position", 22, "ASSEMBLY_POS"},
                                  {"albl_Part_position", 23, "PART_POS"},
                                  {"albl_Cast_unit_position", 91, "CAST_UNIT_POS"},
                                  {"albl_Material", 10, "MATERIAL"},
                                  {"albl_Name", 25, "NAME"},
                                  {"albl_Profile", 24, "PROFILE"},
                                  {"albl_Class", 38, "CLASS_ATTR"},
                                  {"albl_User_defined_attribute", userAttribute, ""}};
constexpr Element_s lineFeed = {"albl_Mark_line_feed_symbol", 2, ""};

Row_t rowOf(int type, const std::string& name, const std::string& shown) {
    Row_t row{};
    row.type = type;
    tools::CopyUtf8(row.name, name);
    const auto known = std::ranges::find(elements, type, &Element_s::type);
    const char* const key = type == lineFeed.type ? lineFeed.label : known == std::end(elements) ? nullptr : known->label;
    const bool isNamed = type == userAttribute && !name.empty();
    tools::CopyUtf8(row.label, isNamed ? name : key ? diaGetLabelText(key) : shown);
    return row;
}

struct Asked_s {  // for whose label the name of an attribute is asked
    std::string dialog;
} asked;

bool insert(const Row_t& row) {  // before the selected one
    int key = 0, position = 1;
    Row_t unused;
    if (!diaTableGetSelectedRows(selected, &key, &position, &unused)) position = 0;
    return diaTableInsertRow(selected, 0, position, &row);
}

int ContentTableAddCB(const char* dialog) {
    std::vector<Row_t> chosen;
    for (int number = 1;; ++number) {
        int key = 0, position = number;
        Row_t row{};
        if (!diaTableGetSelectedRows(offered, &key, &position, &row)) break;
        chosen.push_back(row);
    }
    for (const Row_t& row : chosen) {
        if (row.type != userAttribute) {
            insert(row);
            continue;
        }
        asked = {dialog ? dialog : ""};
        diaDisplayKitDialog(prompt, prompt, nullptr);
    }
    return 0;
}

int ContentTableDeleteCB() {
    diaTableDeleteSelectedRows(selected);
    return 0;
}

int PartLabelUserDefinedAttributeOkCB() {
    const std::string dialog = std::exchange(asked, {}).dialog;
    std::string name;
    if (const diaCurrentDialogScope_c scope{prompt}; !scope || !diaFieldGetString("PartLabelText", name)) return 0;
    diaDeleteKitDialog(prompt);
    if (const diaCurrentDialogScope_c scope{dialog.c_str()}; scope && !tools::Trimmed(name).empty())
        insert(rowOf(userAttribute, std::string(tools::Trimmed(name)), ""));
    return 0;
}

}  // namespace

DA_RECORD(dia_label_element_t);
DA_CALLBACK(ContentTableAddCB);
DA_CALLBACK(ContentTableDeleteCB);
DA_CALLBACK(PartLabelUserDefinedAttributeOkCB);

void diaFillMarkElementTables(const char* content) {
    diaTableDeleteAllRows(offered);
    diaTableDeleteAllRows(selected);
    for (const Element_s& element : elements) {
        const Row_t row = rowOf(element.type, element.name, "");
        diaTableInsertRow(offered, 0, 0, &row);
    }
    std::vector<drMarkElement_s> label;
    const double lineSpace = optOptions_c::Get().GetDouble("QZ_MARK_LINE_SPACE_FACTOR");
    if (!drawings::Drawings_i::Get()->ParseMarkContent(content, lineSpace, label)) return;
    for (const drMarkElement_s& element : label) {
        const Row_t row = rowOf(element.kind, element.name, element.text.empty() ? element.name : element.text);
        diaTableInsertRow(selected, 0, 0, &row);
    }
}

void diaReadMarkElementTables(std::span<char> content) {
    std::vector<drMarkElement_s> before, label;
    drawings::Drawings_i::Get()->ParseMarkContent(content.data(), 1, before);
    const drMarkElement_s format = before.empty() ? drMarkElement_s() : before.front();
    Row_t row{};
    for (int position = 1; diaTableGetRowAt(selected, position, &row); ++position) {
        const auto old = std::ranges::find_if(before, [&](const drMarkElement_s& e) {  // with all that the table doesn't show
            const Row_t its = rowOf(e.kind, e.name, e.text.empty() ? e.name : e.text);
            return e.kind == row.type && std::string_view(its.name) == row.name && std::string_view(its.label) == row.label;
        });
        if (old != before.end()) {
            label.push_back(*old);
            continue;
        }
        drMarkElement_s& element = label.emplace_back();
        element.kind = row.type;
        element.font = format.font;
        element.colour = format.colour;
        element.height = format.height;
        (row.type == 1 ? element.text : element.name) = row.type == 1 ? row.label : row.name;
    }
    const auto isSame = [](const drMarkElement_s& a, const drMarkElement_s& b) {
        return std::tie(a.kind, a.name) == std::tie(b.kind, b.name) && (a.kind != 1 || a.text == b.text);
    };
    if (std::ranges::equal(before, label, isSame)) return;
    const std::string text = drawings::Drawings_i::Get()->BuildMarkContent(label, content.size());
    if (text.empty() || text.size() >= content.size()) return;
    std::ranges::copy(text, content.begin());
    content[text.size()] = 0;
}
