/*
 * Runs the table of the representation dialog: its rows, and the menus of groups and colours that
 * the cells choose from. A colour cell holds a code; custom colours, attributes and limits that
 * come from a file or a dialog are added to the menu as they turn up. Attributes and limits get
 * codes made up at run time, and entries maps each of these to its name and to the settings it
 * stands for. Rows are handed out as copies, so a change counts only once Write or InsertRow has
 * put it into the table.
 */
#include "groups/representation/representation_table.h"

#include <algorithm>
#include <ranges>

#include "base/attributes/attribute_lists.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "dialogs/controls/bitmap_control.h"
#include "dialogs/controls/colour_chooser.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/dialog_manager.h"
#include "fundora/text.h"
#include "fundora/text_order.h"
#include "groups/applied_representation.h"
#include "groups/object_colors.h"
#include "groups/object_group_files.h"
#include "groups/representation/color_by_dialogs.h"
#include "groups/representation/representation_files.h"
#include "os/text.h"

namespace {

constexpr const char *dialog = diaRepresentationDialog, *separator = "----------------";

// Both count downwards, so the first codes are -8001 and -9001. They outlive the control: a dialog
// that is opened later goes on from the last code.
int lastAttributeCode = diaAttributeColors, lastAnalysisCode = diaAnalysisColors;

// The name identifies a swatch in the menu. Custom colours use the kind "RGBValue" and palette
// colours "SolidRGBValue", which lets ReloadCustomColors find the first kind by its prefix.
std::string swatchName(const char* kind, int red, int green, int blue) { return tools::FormatText("%s %d %d %d", kind, red, green, blue); }

void offerPaletteInChooser() {
    // Colours that the chooser already has are left alone.
    if (diaHasCustomColours()) return;
    uint32_t colours[16] = {};
    // The pointer moves on only when the palette knows the index, so a failed one leaves no gap.
    // At most 15 of the 16 places are filled; the rest stay 0.
    for (uint32_t* colour = colours; const int index : {2, 3, 4, 5, 6, 7, 1, 64, 63, 62, 61, 60, 59, 58, 0})
        if (int red, green, blue; diaGetPaletteColor(index, red, green, blue)) diaPackColour(red, green, blue, colour++);
    diaClearCustomColours();
    diaSetCustomColours(colours);
}

std::string colorByText(const std::string& label) {
    const std::string colorBy = diaGetLabelText("albl_Color_by");
    // A label that already contains the words for "color by" isn't given them twice.
    if (label.find(colorBy) != label.npos) return label;
    // German nouns keep their capital within a sentence, so only labels in other languages are put
    // in lower case.
    return colorBy + ' ' + (kit_das_getcurrentlanguage() == std::string_view("deu") ? label : os::ToLower(label));
}

}  // namespace

diaRepresentationTableControl_ci::diaRepresentationTableControl_ci(int frame) : diaCommonTableControl_ci("RepresentationTable", frame) {
    // The list outlives the dialog, so the file is read only while the list is empty.
    if (diaGetUsedCustomColors().empty()) diaReadUsedCustomColors();
    offerPaletteInChooser();
    ListGroups();

    OfferColour("albl_As_is", diaColorAsIs, "albl_As_is");
    OfferColour("albl_Choose_color", diaAskColor, "albl_Choose_color");
    for (const int index : {64, 63, 62, 61, 60, 59, 58, 7, 6, 5, 4, 3, 2, 1, 0}) OfferSwatch(index);
    OfferColour(separator, diaColorSeparator, separator);
    for (const int code : diaGetUsedCustomColors()) OfferSwatch(code);

    const auto applied = diaGetAppliedRepresentation();
    // The table gets a copy of the applied rows, so edits don't touch those until the dialog
    // applies them.
    Fill({applied.begin(), applied.end()});
}

// ---- Rows

diaRepresentationRows_t diaRepresentationTableControl_ci::GetRows() const {
    diaRepresentationRows_t rows;
    // Positions count from 1, and the first one without a row ends the loop.
    for (Row row; diaTableGetRowAt(m_Name, int(rows.size()) + 1, &row);) rows.push_back(row);
    return rows;
}

void diaRepresentationTableControl_ci::Fill(diaRepresentationRows_t rows) {
    Clear();
    for (Row& row : rows) {
        // Ids come from the running counter, not from the file, and Clear is not followed by a
        // reset of it.
        row.rowId = ++lastRowId;
        row.SetColour(row.colour);
        if (row.HasGroup())
            OfferGroup(row.group);
        else
            *row.group = 0;

        // Their codes are those of the run that saved them.
        if (diaIsAttributeColor(row.colour)) {
            // The label isn't stored in files, so it is looked up again from the attribute's name.
            tools::CopyUtf8(row.colourLabel, diaGetColorAttributeLabel(row.attribute));
            OfferAttribute(row);
        }
        if (diaIsAnalysisColor(row.colour)) OfferLimits(row);
        if (diaIsCustomColor(row.colour)) {
            OfferSwatch(row.colour);
            // Colours of the rows are remembered only while there is room, so that loading a table
            // doesn't push out those the user chose.
            if (diaGetUsedCustomColors().size() < diaMostCustomColors) diaRememberCustomColor(row.red, row.green, row.blue);
        }
        // Comes last, as the steps above give the row its new code. If a later row has the same
        // attribute, OfferEntry also changes this one in the table.
        InsertRow(row.rowId, 0, &row);
    }
}

std::optional<dia_object_representation_table_t> diaRepresentationTableControl_ci::GetSelected() const {
    Row row;
    int key = 0, count = 0;
    return GetSelectedRows(&key, &count, &row) ? std::optional(row) : std::nullopt;
}

bool diaRepresentationTableControl_ci::AddRow() {
    std::vector<int> keys, positions;
    diaTableGetSelection(m_Name, keys, positions);
    // The new row is a copy of the selected one, or a default row for "All" when nothing is
    // selected.
    Row row = GetSelected().value_or(Row());
    row.rowId = lastRowId + 1;
    if (!InsertRow(row.rowId, positions.empty() ? 0 : positions[0], &row)) return false;
    if (row.HasGroup()) OfferGroup(row.group);
    DeselectAll();
    // The counter moves on only here, after the insertion has succeeded.
    return SelectRow(++lastRowId, true);
}

bool diaRepresentationTableControl_ci::DeleteSelected() {
    std::vector<int> keys, positions;
    if (!diaTableGetSelection(m_Name, keys, positions) || keys.empty() || !DeleteSelectedRows()) return false;
    // Selects the row that has moved up to the first deleted position, or else the last row.
    // Deleting position 3 of 3 leaves two rows: min(3, 2) - 1 is index 1, the new last row. An
    // emptied table has no selection, which is still a success.
    if (const diaRepresentationRows_t rows = GetRows(); !rows.empty())
        SelectRow(rows[std::min<size_t>(positions[0], rows.size()) - 1].rowId, true);
    return true;
}

bool diaRepresentationTableControl_ci::MoveSelected(int step) {
    std::vector<int> keys, positions;
    if (!diaTableGetSelection(m_Name, keys, positions) || keys.empty()) return false;
    // The row that is foremost in the direction of the move goes first, so for a move down the
    // order is reversed.
    if (step > 0) std::ranges::reverse(positions);
    DeselectAll();
    int before = 0;  // where the row ahead has come to stand: nothing overtakes it
    for (const int position : positions) {
        Row row, neighbour;
        diaTableGetRowAt(m_Name, position, &row);
        // With rows 1 and 2 selected and step -1, row 1 would go to 0 and stays, so before becomes
        // 1; row 2 would go to 1 and stays too. With rows 2 and 3 selected both move up by one.
        const bool moves = position + step != before && diaTableGetRowAt(m_Name, position + step, &neighbour);
        if (moves) {
            // Write finds its place by the id, so swapping the ids makes the contents change
            // places. The moved row then has the id of its new place, and that is the one selected
            // below.
            std::swap(row.rowId, neighbour.rowId);
            Write(row);
            Write(neighbour);
        }
        before = moves ? position + step : position;
        SelectRow(row.rowId, true);
    }
    return true;
}

// ---- Groups

void diaRepresentationTableControl_ci::OfferGroup(const std::string& name) {
    const char* const create = diaGetLabelText("albl_Create_new_group___");
    if (FindColumnOption(name.c_str(), dialog, groupColumn)) return;
    // The entry for a new group is removed and added again after the name, so that it stays at the
    // end of the menu.
    if (const int last = FindColumnOption(create, dialog, groupColumn)) kit_dao_deleteobject(last);
    AddColumnOptionString(name.c_str(), dialog, groupColumn, 0);
    AddColumnOptionString(create, dialog, groupColumn, 0);
}

void diaRepresentationTableControl_ci::ListGroups() {
    std::vector<std::string> names;
    diaListAttributeFiles(".PObjGrp", false, nullptr, names);
    // Sorted before the separator is added, so the ".PObjGrp" names stay in order above it.
    std::ranges::sort(names, tools::NaturalOrder_s());
    names.push_back(separator);
    diaListAttributeFiles(".ObjGroup", false, nullptr, names);
    for (const std::string& name : names) OfferGroup(name);
}

bool diaRepresentationTableControl_ci::SetGroup(const std::string& name) {
    std::optional<Row> row = GetSelected();
    if (!row || !FindColumnOption(name.c_str(), dialog, groupColumn)) return false;
    // The separator can be picked like a group, but gives the default "All".
    tools::CopyUtf8(row->group, name == separator ? Row().group : name);
    return Write(*row);
}

// ---- The menu of colours

bool diaRepresentationTableControl_ci::OfferColour(const std::string& label, int code, const std::string& name, const char* bitmap) {
    return AddColumnOptionInt(label.c_str(), code, name.c_str(), bitmap, dialog, colorColumn, 0);
}

void diaRepresentationTableControl_ci::OfferSwatch(int code) {
    Row colour;
    colour.SetColour(code);
    // SetColour fills the components only for custom codes; those of the palette have to be looked
    // up.
    if (!diaIsCustomColor(code)) diaGetPaletteColor(code, colour.red, colour.green, colour.blue);
    const std::string name = swatchName(diaIsCustomColor(code) ? "RGBValue" : "SolidRGBValue", colour.red, colour.green, colour.blue);
    // The name contains the components, so a colour already in the menu isn't added twice. Code
    // 355 has the name "RGBValue 255 0 0".
    if (FindColumnOption(name.c_str(), dialog, colorColumn)) return;
    diaCreateColourSwatchBitmap(colour.red, colour.green, colour.blue, 80, 6, name.c_str());
    OfferColour("        ", code, name, name.c_str());
}

void diaRepresentationTableControl_ci::ReloadCustomColors() {
    const int column = GetColumnObject(dialog, colorColumn);
    std::vector<int> swatches;
    // The search goes on from the option found last, so the swatches are collected first and
    // deleted afterwards.
    for (int option = 0; (option = kit_dao_findobject(column, "optionbutton", nullptr, option));)
        if (DString_c name; diaGetObjectName(name, option) && name.String().starts_with("RGBValue")) swatches.push_back(option);
    for (const int swatch : swatches) kit_dao_deleteobject(swatch);

    diaClearUsedCustomColors();
    diaReadUsedCustomColors();
    for (const int code : diaGetUsedCustomColors()) OfferSwatch(code);
    // Rows may use colours that aren't in the file of used ones. Their swatches were deleted as
    // well and have to come back.
    for (const Row& row : GetRows())
        if (diaIsCustomColor(row.colour)) OfferSwatch(row.colour);
}

// It takes the place of an older entry of this name, also in the rows that have that.
void diaRepresentationTableControl_ci::OfferEntry(Row& row, const std::string& name, const std::string& label, int code) {
    // Each name has one entry. If two rows of a file have the same attribute, the first gets, say,
    // -8001; for the second the entry becomes -8002, and the first row is changed to that as well.
    if (const auto old = std::ranges::find(entries, name, [](const auto& entry) { return entry.second.name; }); old != entries.end()) {
        for (Row& other : GetRows())
            if (other.colour == old->first) {
                other.SetColour(code);
                Write(other);
            }
        kit_dao_deleteobject(FindColumnOption(name.c_str(), dialog, colorColumn));
        entries.erase(old);
    }
    // The row passed in changes only in memory; the caller inserts or writes it.
    row.SetColour(code);
    entries[code] = {name, row};
    OfferColour(label, code, name);
}

void diaRepresentationTableControl_ci::OfferAttribute(Row& row) {
    for (int tries = diaAttributeColors - diaAnalysisColors; tries > 0; --tries) {  // the codes begin again before they reach the next kind
        // After -8999 the next step gives -9000, which belongs to the limits, so the count starts
        // again at -8001. Codes that still have an entry are passed over.
        if (diaIsAnalysisColor(--lastAttributeCode)) lastAttributeCode = diaAttributeColors - 1;
        if (!entries.contains(lastAttributeCode)) break;
    }
    OfferEntry(row, row.attribute, colorByText(row.colourLabel), lastAttributeCode);
}

void diaRepresentationTableControl_ci::OfferLimits(Row& row) {
    // This text is both the name of the entry and the end of its label. The default limits give
    // "0.500 0.900 1.000 1.200".
    const std::string limits = tools::FormatText("%.3f %.3f %.3f %.3f", row.limits[0], row.limits[1], row.limits[2], row.limits[3]);
    // Clears an attribute that the row had before, as the limits now decide its colour.
    tools::CopyUtf8(row.attribute, diaSettingNotDefined);
    tools::CopyUtf8(row.colourLabel, diaSettingNotDefined);
    const std::string label = diaGetLabelText("albl_Color_by") + (' ' + os::ToLower(diaGetLabelText("albl_Ratio"))) + ' ' + limits;
    OfferEntry(row, limits, label, --lastAnalysisCode);
}

// ---- The colour of the selected row

bool diaRepresentationTableControl_ci::AddAttributeEntry(const std::string& name, const std::string& label) {
    Row row = GetSelected().value_or(Row());
    tools::CopyUtf8(row.attribute, name);
    tools::CopyUtf8(row.colourLabel, label);
    OfferAttribute(row);
    // An id of 0 means that no row was selected. The entry is then in the menu, but there is no
    // row to write.
    return !row.rowId || Write(row);
}

bool diaRepresentationTableControl_ci::AddAnalysisEntry(const double (&limits)[4]) {
    Row row = GetSelected().value_or(Row());
    std::ranges::copy(limits, row.limits);
    OfferLimits(row);
    return !row.rowId || Write(row);
}

bool diaRepresentationTableControl_ci::SetColour(int code) {
    std::optional<Row> row = GetSelected();
    if (!row) return false;
    row->SetColour(code);
    // A code alone doesn't say what it stands for, so the row also takes over the attribute and
    // label of the entry, and the limits if it is one for limits. Other codes change only the
    // colour and its components.
    if (const auto entry = entries.find(code); entry != entries.end()) {
        const Row& meaning = entry->second.meaning;
        std::ranges::copy(meaning.attribute, row->attribute);
        std::ranges::copy(meaning.colourLabel, row->colourLabel);
        if (diaIsAnalysisColor(code)) std::ranges::copy(meaning.limits, row->limits);
    }
    return Write(*row);
}

bool diaRepresentationTableControl_ci::TakeChosenColour() {
    std::optional<Row> row = GetSelected();
    if (!row) return false;
    switch (row->colour) {
        // The separator is an entry like the others; a row that gets it goes to by class.
        case diaColorSeparator: return SetColour(diaColorByClass);
        // The row keeps the asking code while the dialog is open. That dialog replaces it through
        // AddAnalysisEntry, or on cancel through SetColour.
        case diaAskAnalysisLimits: return diaShowDialogByName(diaColorByAnalysisDialog);
        case diaAskAttribute: return diaShowDialogByName(diaColorByAttributeDialog);
        case diaAskColor: break;
        // The row already has this code, but SetColour also brings in the settings of its entry
        // and the right components.
        default: return SetColour(row->colour);
    }
    // The row still has the components of the custom colour that it had.
    const bool isChosen = diaChooseColour(&row->red, &row->green, &row->blue);
    // A red below 0 means that there is neither a chosen colour nor an earlier custom one to
    // return to.
    if (row->red < 0) return SetColour(diaColorByClass);
    if (isChosen) diaRememberCustomColor(row->red, row->green, row->blue);
    // Without a new choice this rebuilds the earlier code from its components, so the row gets its
    // old colour back in place of the asking code.
    const int code = diaCustomColorCode(row->red, row->green, row->blue);
    OfferSwatch(code);
    return SetColour(code);
}
