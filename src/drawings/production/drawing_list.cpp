#include "drawings/production/drawing_list.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <variant>

#include "base/kit/dialog_kit_helpers.h"
#include "base/options/opt_options.h"
#include "dialogs/object/engine/dialog_names.h"
#include "dialogs/object/engine/queries.h"
#include "drawings/production/drawing_services.h"
#include "drawings/properties/layout_attributes.h"
#include "fundora/conversion.h"
#include "fundora/date.h"
#include "fundora/text.h"
#include "plana/drawings.h"
#include "plana/marks.h"
#include "plana/records/list_entry.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

template <size_t Size>
void put(char (&field)[Size], std::string_view text) {
    tools::CopyUtf8(field, text);
}

// --- Columns of user-defined attributes

struct Column_s {
    std::string attribute;
    int kind;  // of drawings
    od_value_type_e type;
    int unitKind;
    size_t place;  // among the labels
};
std::vector<Column_s> columns;
std::vector<std::string> labels;
constexpr size_t mostColumns = std::size(gr_drawing_list_table_t{}.uda);

std::string textOf(const drawings::PropertyValue_t& value, const Column_s& column) {
    optOptions_c& options = optOptions_c::Get();
    if (const std::string* text = std::get_if<std::string>(&value)) return *text;
    if (const double* number = std::get_if<double>(&value)) {
        char text[32];
        std::snprintf(text, sizeof text, "%g", *number);
        return text;
    }
    const int number = std::get<int>(value);
    const bool isTime = column.unitKind == OD_UNIT_DATE_TIME_SEC || column.unitKind == OD_UNIT_DATE_TIME_MIN;
    if (column.unitKind != OD_UNIT_DATE && !isTime) return std::to_string(number);
    if (number == 0) return {};
    return tools::get_date_time_string_ex(number, {.withTime = isTime,
                                                   .withSeconds = column.unitKind == OD_UNIT_DATE_TIME_SEC,
                                                   .imperialDate = options.IsImperialDate(),
                                                   .imperialTime = options.IsImperialTime()});
}

std::string attributeOf(int drawing, const std::string& name) {
    drawings::PropertyValue_t value;
    const std::string* text = plana().GetModelUserProperty(drawing, name, value) ? std::get_if<std::string>(&value) : nullptr;
    return text ? *text : std::string();
}

void fillColumns(const db_drawing_c_tag& entry, gr_drawing_list_table_t& row) {
    const int kind = entry.kind == drawings::KIND_CAST_UNIT ? drawings::KIND_CAST_UNIT_ALONE : entry.kind;
    for (const Column_s& column : columns)
        if (drawings::PropertyValue_t value; column.kind == kind && plana().GetModelUserProperty(entry.id, column.attribute, value))
            put(row.uda[column.place], textOf(value, column));
}

// --- Single fields

std::map<std::string, std::vector<gr_layout_size_t>> sizesOfLayouts;  // read once for each list of all drawings

std::string paperName(const db_drawing_c_tag& entry) {  // "A3"; its margins are not part of the sheet
    if (entry.layout.empty()) return "";
    const auto [known, isNew] = sizesOfLayouts.try_emplace(entry.layout);
    if (isNew) known->second = gr_fixed_sizes_of_layout(entry.layout);
    const auto nameOf = [known](double width, double height) -> std::string {
        const auto isIt = [=](const gr_layout_size_t& size) {
            return std::abs(size.width - width) < 0.5 && std::abs(size.height - height) < 0.5;
        };
        const auto found = std::ranges::find_if(known->second, isIt);
        return found == known->second.end() ? "" : found->name;
    };
    const std::string name = nameOf(entry.width, entry.height);
    return name.empty() ? nameOf(entry.height, entry.width) : name;  // it may stand upright
}

std::string sizeText(const db_drawing_c_tag& entry) {
    const bool before = conversion::get_use_only_inches();
    if (optOptions_c::Get().GetBool("QZ_USE_ONLY_INCHES_IN_SHEET_SIZES")) conversion::set_use_only_inches(true);
    const std::string text = conversion::Format("%4.0f", entry.width) + '*' + conversion::Format("%4.0f", entry.height);
    conversion::set_use_only_inches(before);
    const std::string paper = paperName(entry);
    return paper.empty() ? text : text + "  " + paper;
}

struct Change_s {
    const char *icon, *label;
};
Change_s changeOf(int status) {
    constexpr const char *outOfDate = "GR_DRAWING_LIST_DRAWING_UPDATE_NOTE_RED", *check = "GR_DRAWING_LIST_DRAWING_MAY_NEED_CHECKING";
    switch (status) {
        case drawings::CHANGE_PARTS: return {outOfDate, "albl_Parts_modified"};
        case drawings::CHANGE_QUANTITY: return {outOfDate, "albl_Quantity_changed"};
        case drawings::CHANGE_UPDATED: return {check, "albl_Drawing_updated"};
        case drawings::CHANGE_LINKED: return {outOfDate, "albl_Linked_drawing_changed"};
        case drawings::CHANGE_QUANTITY_DECREASED:
        case drawings::CHANGE_QUANTITY_DECREASED_2: return {outOfDate, "albl_Quantity_decreased"};
        case drawings::CHANGE_ALL_DELETED: return {"GR_DRAWING_LIST_DRAWING_ALL_PARTS_DELETED", "albl_All_parts_deleted"};
        case drawings::CHANGE_QUANTITY_INCREASED: return {outOfDate, "albl_Quantity_increased"};
        case drawings::CHANGE_CLONED: return {"GR_DRAWING_LIST_DRAWING_CREATED_BY_CLONING", "albl_Cloned"};
        case drawings::CHANGE_DRAWING_UPDATED: return {outOfDate, "albl_Drawing_updated"};
        case drawings::CHANGE_COPIED_VIEW: return {outOfDate, "albl_Copied_view_changed"};
        case drawings::CHANGE_PARTS_CHECK: return {check, "albl_Parts_modified"};
        default: return {nullptr, nullptr};
    }
}

}  // namespace

std::string gr_drawing_change_text(int drawing, int status, int issueFlags) {
    if (status == drawings::CHANGE_ALL_DELETED && drawings::IsOfLostMark(drawing)) return diaGetLabelText("albl_No_parts_with_this_mark");
    if (const char* label = changeOf(status).label) return diaGetLabelText(label);
    return issueFlags & drawings::STATUS_CHANGED_AFTER_ISSUE ? diaGetLabelText("albl_Issued_drawing_changed") : " ";
}

void gr_drawing_list_set_row_icons(gr_drawing_list_table_t& row) {
    constexpr const char* none = "GR_EMPTY_PIXEL_ICON";
    put(row.lock, row.lock_flags & 1 ? "GR_DRAWING_LIST_DRAWING_LOCKED" : none);
    put(row.freeze, row.lock_flags & 2 ? "GR_DRAWING_LIST_DRAWING_FROZEN" : none);
    put(row.issue, row.issue_flags & drawings::STATUS_CHANGED_AFTER_ISSUE ? "GR_DRAWING_LIST_DRAWING_ISSUED_BUT_MODIFIED"
                   : row.issue_flags & drawings::STATUS_ISSUED            ? "GR_DRAWING_LIST_DRAWING_ISSUED"
                                                                          : none);
    put(row.MasterDrawing, row.is_master ? "GR_DRAWING_LIST_MASTER_DRAWING" : none);
    put(row.preview, row.has_preview ? "GR_DRAWING_LIST_DRAWING_PREVIEW_EXISTS" : none);
    const char* icon = changeOf(row.status).icon;
    put(row.uptodate, icon ? icon : none);
    put(row.changes, gr_drawing_change_text(row.id, row.status, row.issue_flags));
}

bool gr_drawing_list_fill_row(const db_drawing_c_tag& entry, gr_drawing_list_table_t& row) {
    row = {};
    if (!entry.id || !entry.exists) return false;
    const bool isImperial = optOptions_c::Get().IsImperialDate();
    row.id = entry.id;
    row.issue_flags = entry.issue & (drawings::STATUS_ISSUED | drawings::STATUS_CHANGED_AFTER_ISSUE);
    row.lock_flags = entry.lock;
    row.is_master = (entry.flags & 0x10) != 0;
    row.has_preview = plana().HasPreview(entry.key);
    row.status = entry.status;
    put(row.create_date, tools::get_date_string(entry.created[0], entry.created[1], entry.created[2], isImperial));
    put(row.modify_date, tools::get_date_string(entry.modified[0], entry.modified[1], entry.modified[2], isImperial));
    put(row.size, sizeText(entry));
    put(row.revision, gr_drawing_revision_text(entry.id));
    put(row.key, entry.key);
    put(row.type, entry.key.substr(0, 1));
    put(row.mark, '[' + plana().GetDrawingMark(entry.key) + ']');
    put(row.name, entry.name);
    put(row.title_1, attributeOf(entry.id, "__drawing title 1"));
    put(row.title_2, attributeOf(entry.id, "__drawing title 2"));
    put(row.title_3, attributeOf(entry.id, "__drawing title 3"));
    put(row.lockedby, attributeOf(entry.id, "DrawingLockedByAcc"));
    fillColumns(entry, row);
    gr_drawing_list_set_row_icons(row);
    return true;
}

int gr_drawing_list_add_drawing(int drawing, gr_drawing_list_t& list) {
    db_drawing_c_tag entry;
    gr_drawing_list_table_t row;
    if (!plana().ReadDrawingEntry(drawing, entry) || !gr_drawing_list_fill_row(entry, row)) return 0;
    list.push_back(row);
    return 1;
}

int gr_drawing_list_add_drawing_by_name(const std::string& nameKey, gr_drawing_list_t& list) {
    return gr_drawing_list_add_drawing(plana().FindDrawing(nameKey), list);
}

int gr_get_all_drawings(gr_drawing_list_t& list) {
    list.clear();
    sizesOfLayouts.clear();
    const bool isOther = plana().GetCurrentDatabaseName() == "Model2";  // the one that drawings are cloned from
    const drawings::DatabaseScope database(isOther ? "Model2" : "Model");
    if (!database) return 0;
    for (const int drawing : plana().GetAllDrawingIds()) gr_drawing_list_add_drawing(drawing, list);
    return static_cast<int>(list.size());
}

const gr_drawing_list_table_t* gr_drawing_list_find(const gr_drawing_list_t& list, int drawing) {
    const auto found = std::ranges::find(list, drawing, &gr_drawing_list_table_t::id);
    return found == list.end() ? nullptr : &*found;
}

bool gr_drawing_list_remove_drawing(int drawing, gr_drawing_list_t& list) {
    const auto found = std::ranges::find(list, drawing, &gr_drawing_list_table_t::id);
    if (found == list.end()) return false;
    list.erase(found);
    return true;
}

void gr_drawing_list_define_columns() {
    const std::pair<std::string, int> dialogs[] = {{od_single_drawing_dialog_name(), drawings::KIND_SINGLE_PART},
                                                   {"gadrawing", drawings::KIND_GENERAL},
                                                   {od_assembly_drawing_dialog_name(), drawings::KIND_ASSEMBLY},
                                                   {"multidrawing", drawings::KIND_MULTI},
                                                   {od_cast_unit_drawing_dialog_name(), drawings::KIND_CAST_UNIT_ALONE}};
    columns.clear();
    labels.clear();
    for (const auto& [dialog, kind] : dialogs)
        for (const od_attribute_info_s& attribute : od_attribute_tables(dialog)) {
            if (!attribute.flagA) continue;
            const size_t place = std::ranges::find(labels, attribute.label) - labels.begin();
            if (place >= mostColumns) continue;
            if (place == labels.size()) labels.push_back(attribute.label);
            columns.push_back({attribute.name, kind, attribute.valueType, attribute.unitKind, place});
        }
}

const std::vector<std::string>& gr_drawing_list_column_labels() { return labels; }
