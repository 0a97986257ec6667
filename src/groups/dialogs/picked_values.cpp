/*
 * Fills the value of the selected rule from objects that the user picks in the model or a drawing.
 * StartValuePick empties the value, notes which dialog waits and starts a selection command.
 * SetValueFieldFromPicked turns picked ids into text and sends it to that dialog as a command.
 * AddPickedObjectValues parses such text, reads from each object the property that the rule is
 * about, and joins the results into the row. The name of the waiting dialog is the state that
 * links the start of a pick with its end.
 */
#include "groups/dialogs/picked_values.h"

#include <algorithm>
#include <set>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "base/tools/dstring.h"
#include "base/tools/tool_dstring.h"
#include "corpa/objects/co_object.h"
#include "dialogs/framework/dialog_manager.h"
#include "fundora/text.h"
#include "groups/object_group_dialog.h"
#include "groups/rules/value_types.h"
#include "view/selection/filter_values.h"

namespace {

using Row = ObjectGroupRule_s;

// Written by StartValuePick and read by SetValueFieldFromPicked, which is given ids but no dialog.
// A later pick overwrites it.
std::string waitingDialog;

std::string textOf(const model::Value_t& value) {
    if (const auto* text = std::get_if<std::string>(&value)) return *text;
    if (const auto* integer = std::get_if<int32_t>(&value)) return std::to_string(*integer);
    // 2.5 is written as 2.500000000000 and cut back to 2.5; 3 is cut to "3." first, and then loses
    // the point as well.
    std::string text = tools::FormatText("%.12f", std::get<double>(value));
    text.erase(text.find_last_not_of('0') + 1);
    if (text.ends_with('.')) text.pop_back();
    return text;
}

std::string valueOf(const Row& row, int id, int sub) {
    // For the id of a raster, the picked piece counts: its own id replaces that of the raster,
    // unless GetSubObject answers 0.
    if (row.property == "proId" && models().dbGetObjectType(id) == DB_RASTER)
        if (const int line = models().GetSubObject(id, sub)) id = line;
    model::EvaluatedObject_c object(id);
    const bool isOfTemplates = row.category == "TemplateCategory";
    std::string text = textOf(isOfTemplates ? object.Property({}, row.propertyText) : object.Property(row.category, row.property));
    text = PropertyValueConverter(row.category, row.property).ToShown(text);
    // The search text is a copy because the result is written into the same variable.
    if (const auto options = GetValueOptions(row.category, row.property)) GetValueOptionText(*options, std::string(text), text);
    return row.property == "TypeName" ? LoadTypeNameToLabel(text) : text;
}

// A quote inside the value gets a backslash, so that it does not end the quoted text: a"b becomes
// "a\"b".
std::string inQuotes(const std::string& value) {
    std::string text = "\"";
    for (const char c : value) text += c == '"' ? "\\\"" : std::string(1, c);
    return text + '"';
}

std::string withValues(const Row& row, const std::vector<std::string>& added) {  // the last one first
    // A date replaces the old value instead of joining a list. back() needs at least one value,
    // which AddPickedObjectValues ensures by leaving early when nothing is picked.
    if (IsDateProperty(row.category, row.property)) return added.back();
    const char separator = sel_get_filter_separator();
    const PropertyValueConverter converter(row.category, row.property);
    const std::vector<std::string> present = converter.Split(row.value, true);
    // Starts with the values in the row, so neither these nor repeated picks are listed twice.
    // With A in the row and B, C, B picked, the result is C, B, A.
    std::set<std::string> known(present.begin(), present.end());
    std::vector<std::string> listed;
    for (const std::string& value : added)
        if (!value.empty() && known.insert(value).second)
            listed.push_back(!converter.HasUnit() && value.find(separator) < value.size() - 1 ? inQuotes(value) : value);
    std::ranges::reverse(listed);
    if (!row.value.empty()) listed.push_back(row.value);
    std::string text;
    for (const std::string& value : listed) text.append(text.empty() ? 0 : 1, separator).append(value);
    return text;
}

}  // namespace

bool StartValuePick(const char* dialog, diaRuleTableControl_ci& table, bool fromDrawing, bool isEmbedded) {
    std::string types;
    // One access both empties the value and reads the category. Without a selected row no command
    // starts, and the waiting dialog stays as it was.
    if (!table.ChangeSelectedRow([&](Row& row) {
            row.value.clear();
            types = CategoryDatabaseTypes(row.category);
        }))
        return false;
    waitingDialog = dialog;
    std::string command = !fromDrawing             ? "ail_select_object"
                          : types == "DB_ASSEMBLY" ? "ail_select_assembly_from_drawing"
                                                   : "ail_select_drawing_object";
    if (isEmbedded) command += "_from_subdialog";
    const bool isStarted = kit_das_startcommand(command.c_str(), types.c_str()) == FNK_ERROR_OK;
    diaFocusActiveWorkArea();
    return isStarted;
}

bool AddPickedObjectValues(diaRuleTableControl_ci& table, const std::string& objects) {
    std::vector<std::pair<int, int>> picked;
    for (const std::string& object : StdStringSplit(objects, ' ', false)) {
        const size_t semicolon = object.find(';');
        // "1234;2" gives id 1234 with piece 2, and "1235" gives piece 0. Ids for which the model
        // knows no type are skipped.
        const int id = tool_atoi(object.c_str()), sub = semicolon == object.npos ? 0 : tool_atoi(object.c_str() + semicolon + 1);
        if (models().dbGetObjectType(id)) picked.emplace_back(id, sub);
    }
    if (picked.empty()) return false;
    bool isTaken = false;
    table.ChangeSelectedRow([&](Row& row) {
        std::vector<std::string> values;
        for (const auto& [id, sub] : picked) values.push_back(valueOf(row, id, sub));
        const std::string text = withValues(row, values);
        // The cell has 65536 bytes including the final zero, so a text of 65535 bytes still fits.
        // Without a selected row this never runs and the answer stays false.
        isTaken = text.size() < sizeof dia_object_group_table_t::Value;
        if (isTaken) {  // a part of the list would find other objects
            row.value = text;
            row.isEnabled = true;
        } else {
            msgShowMessage1Dialog("dialog_err", "too_many_picked_values", {}, msgWarning);
        }
    });
    if (isTaken) table.SetModified(true);
    return isTaken;
}

std::string PickedObjectsText(std::span<const int> ids, std::span<const int> subIds) {
    std::string text;
    // Ids 1234 and 1235 with the single piece 2 give "1234;2 1235": subIds may be shorter than
    // ids, and a piece of 0 is left out.
    for (size_t i = 0; i < ids.size(); ++i)
        text += (i ? " " : "") + std::to_string(ids[i]) + (i < subIds.size() && subIds[i] ? ';' + std::to_string(subIds[i]) : "");
    return text;
}

// Answers 1 once both commands are sent, whatever they return, and 0 only without a dialog
// manager.
int SetValueFieldFromPicked(std::span<const int> ids, std::span<const int> subIds) {
    diaDialogManager_c* manager = diaGetDialogManager();
    if (!manager) return 0;
    manager->SendCommandValue(waitingDialog, "SetValueField", PickedObjectsText(ids, subIds));
    manager->SendCommandValue(waitingDialog, "UpdateValueOptionmenu", waitingDialog);
    return 1;
}
