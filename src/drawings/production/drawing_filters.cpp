/*
 * Keeps the object filters of drawing dialogs as texts of rules, two for each filter type: what
 * the dialog shows and what is applied. Loading a setting reads the filter files, or converts an
 * old filter record if there is none, and puts the text in the dialog; taking it over copies the
 * dialog's text to the applied one. Creation asks for the applied text by drawing kind and part
 * type. One table ties the dialog instance, the properties dialog and the part type to a filter
 * type, and files pass through a cache that is told after each write.
 */
#include "drawings/production/drawing_filters.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "base/attributes/attribute_files.h"
#include "base/attributes/attribute_lists.h"
#include "base/attributes/attribute_resources.h"
#include "dialogs/attributes/attribute_files.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/production/standard_settings.h"
#include "drawings/properties/attribute_records.h"
#include "drawings/properties/record_layouts.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "groups/dialogs/object_group.h"
#include "groups/object_group_files.h"
#include "plana/drawings.h"
#include "plana/records.h"
#include "view/selection/filters/legacy_filters.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// The position of a row is its filter type, so a new row must stand where its GRAT_ value says.
// Each properties dialog has one row for parts and one for neighbour parts; the last row names
// none and is found by its instance.
constexpr gratFilterDialog_s dialogs[] = {
    {"diaGADrawingObjectGroup", "gdraw_dial", ".gdf", GRAT_PART},
    {"diaGADrawingNPObjectGroup", "gdraw_dial", ".gdnf", GRAT_NEIGHBOR_PART},
    {"diaAssemblyDrawingObjectGroupDialogInstance", "adraw_dial", ".adf", GRAT_PART},
    {"diaAssemblyDrawingNPObjectGroupDialogInstance", "adraw_dial", ".adnf", GRAT_NEIGHBOR_PART},
    {"diaCUDrawingObjectGroupDialogInstance", "cudraw_dial", ".cuf", GRAT_PART},
    {"diaCUDrawingNPObjectGroupDialogInstance", "cudraw_dial", ".cunf", GRAT_NEIGHBOR_PART},
    {"diaSinglePartDrawingObjectGroupDialogInstance", "wdraw_dial", ".wdf", GRAT_PART},
    {"diaSinglePartDrawingNPObjectGroupDialogInstance", "wdraw_dial", ".wdnf", GRAT_NEIGHBOR_PART},
    {"diaDrawingViewObjectGroup", "view_dial", ".vf", GRAT_PART},
    {"diaDrawingViewNPObjectGroup", "view_dial", ".vnf", GRAT_NEIGHBOR_PART},
    {"diaSelDrawingObjectGroupDialogInstance", "", ".dsf", GRAT_PART},
};
// This checks the number of rows but not their order.
static_assert(std::size(dialogs) == GRAT_LAST_FILTER);

// The order has to follow the values of GRAT_PART and GRAT_NEIGHBOR_PART, which serve as the
// index.
constexpr const char* endings[] = {".filter", ".npfilter"};  // by part type

// The first match gives its index, which is the type: "view_dial" with neighbour parts is the
// tenth row and so gives 9.
int find(const auto& isWanted) {
    const auto found = std::ranges::find_if(dialogs, isWanted);
    return found == std::end(dialogs) ? int(GRAT_UNKNOWN_FILTER) : int(found - dialogs);
}

// The text is stored first, so it is kept even if the group of the dialog can't be reached. The
// group is told of the change only after it has accepted the rules.
void show(int type, const std::string& rules) {
    gratFilterTexts(type).dialog = rules;
    diaWithObjectGroup(dialogs[type].instance, [&](diaObjectGroup_ci& group) {
        return group.OnCommandValue("SetRuleTable", rules) && group.OnCommand("RuleTableChanged");
    });
}

// The dialog name decides what pCurrentAttributes is cast to, so a name may be added here only
// together with the record type that its row really holds.
gr_filter_at_t* oldRecord(const gr_attr_dialog_t& row, int partType) {  // in its working set; null: it has none
    if (std::string_view(row.pDialogName) == "gdraw_dial") {
        auto* set = static_cast<gr_gdr_at_t*>(row.pCurrentAttributes);
        return partType == GRAT_PART ? &set->dfilter : &set->dnp_filter;
    }
    if (std::string_view(row.pDialogName) != "view_dial") return nullptr;
    auto* set = static_cast<gr_view_at_t*>(row.pCurrentAttributes);
    return partType == GRAT_PART ? &set->vfilter : &set->vnp_filter;
}

}  // namespace

// --- The filters

const gratFilterDialog_s& gratFilterDialog(int type) {
    // A type out of range is reported and then answered with the first row, so callers get a valid
    // reference in either case.
    const bool isKnown = qzAssert(type > GRAT_UNKNOWN_FILTER && type < GRAT_LAST_FILTER,
                                  "FilterType > GRAT_UNKNOWN_FILTER && FilterType < GRAT_LAST_FILTER");
    return dialogs[isKnown ? type : 0];
}

int gratFilterTypeFromDialogName(std::string_view instance) {
    const int type = find([&](const gratFilterDialog_s& dialog) { return instance == dialog.instance; });
    qzAssert(type != GRAT_UNKNOWN_FILTER, "!\"Not implemented for this dialog type!\"");
    return type;
}

// An unknown pair is reported and gives GRAT_UNKNOWN_FILTER, which must not be used as an index
// into the table.
int gratFilterTypeOfDrawingDialog(std::string_view name, int partType) {
    const int type = find([&](const gratFilterDialog_s& dialog) { return name == dialog.properties && dialog.partType == partType; });
    qzAssert(type != GRAT_UNKNOWN_FILTER, "!\"Not implemented for this dialog type!\"");
    return type;
}

// Both kinds of cast unit share the filters of one dialog. Kinds without a filter, multidrawings
// among them, end in the assertion, so they have to be sorted out before the call.
int gratFilterTypeFromDrawingType(int drawingKind, int partType) {
    switch (drawingKind) {
        case drawings::KIND_SINGLE_PART: return gratFilterTypeOfDrawingDialog("wdraw_dial", partType);
        case drawings::KIND_ASSEMBLY: return gratFilterTypeOfDrawingDialog("adraw_dial", partType);
        case drawings::KIND_GENERAL: return gratFilterTypeOfDrawingDialog("gdraw_dial", partType);
        case drawings::KIND_CAST_UNIT:
        case drawings::KIND_CAST_UNIT_ALONE: return gratFilterTypeOfDrawingDialog("cudraw_dial", partType);
        default: qzAssert(false, "0 && \"Invalid drawing type!\""); return GRAT_UNKNOWN_FILTER;
    }
}

// Asks the dialog for its rules and stores them on the way. If the dialog can't be reached, the
// text stored last is the answer. The reference points to that stored text, so a later show or
// query changes what it reads.
const std::string& gratShownFilter(int type) {
    std::string& rules = gratFilterTexts(type).dialog;
    diaWithObjectGroup(gratFilterDialog(type).instance,
                       [&](diaObjectGroup_ci& group) { return group.OnCommandData("GetSerializedRuleTable", &rules); });
    return rules;
}

gratFilterTexts_s& gratFilterTexts(int type) {
    // The texts live as long as the program and are shared by all the functions here. The index
    // comes from the checked row and not from the type itself, so a type out of range ends in the
    // first entry and not outside the array.
    static std::array<gratFilterTexts_s, GRAT_LAST_FILTER> texts;
    return texts[size_t(&gratFilterDialog(type) - dialogs)];
}

std::string gratGetAppliedFilterTextForDrawing(int drawingKind, int partType) {
    if (drawingKind == drawings::KIND_MULTI) return {};  // they show views of others
    const int type = gratFilterTypeFromDrawingType(drawingKind, partType);
    return type == GRAT_UNKNOWN_FILTER ? "" : gratFilterTexts(type).applied;
}

const std::string& gratGetSelectionFilterText() { return gratFilterTexts(GRAT_SELECTION_FILTER).applied; }

// --- Properties of drawings

void gratFillFilterDialogTexts(const char* dialog) {
    // Puts the applied texts back in the dialog, which drops what was changed there but not
    // applied.
    for (const int partType : {GRAT_PART, GRAT_NEIGHBOR_PART}) {
        const int type = gratFilterTypeOfDrawingDialog(dialog, partType);
        show(type, gratFilterTexts(type).applied);
    }
}

void gratTakeFilterDialogTexts(const char* dialog) {
    // Copies the stored dialog text without asking the dialog. What the user has typed gets into
    // that text through gratShownFilter, so that has to have run before.
    for (const int partType : {GRAT_PART, GRAT_NEIGHBOR_PART}) {
        gratFilterTexts_s& texts = gratFilterTexts(gratFilterTypeOfDrawingDialog(dialog, partType));
        texts.applied = texts.dialog;
    }
}

// Changes what is shown and leaves the applied texts alone until gratTakeFilterDialogTexts.
void gratShowFilters(const char* dialog, const std::string& ofParts, const std::string& ofNeighbours) {
    show(gratFilterTypeOfDrawingDialog(dialog, GRAT_PART), ofParts);
    show(gratFilterTypeOfDrawingDialog(dialog, GRAT_NEIGHBOR_PART), ofNeighbours);
}

std::string gratReadFilterOfSetting(int type, const std::string& file) {
    // Whether the file was found isn't passed on, so the caller can't tell a missing file from an
    // empty filter.
    bool isFound = false;
    return gratReadFilterText(file, endings[gratFilterDialog(type).partType], gratFilterDialog(type).instance, isFound);
}

void gratLoadDrawingFilters(const gr_attr_dialog_t& row, const std::string& file) {
    for (const int partType : {GRAT_PART, GRAT_NEIGHBOR_PART}) {
        const int type = gratFilterTypeOfDrawingDialog(row.pDialogName, partType);
        bool isFound = false;
        std::string rules = gratReadFilterText(file, endings[partType], dialogs[type].instance, isFound);
        // The old record is used only if there is no filter file. It comes from the row's working
        // set, so the setting itself has to be loaded there first. For dialogs without such a
        // record, the text that was read is shown as it is.
        if (const gr_filter_at_t* old = isFound ? nullptr : oldRecord(row, partType)) rules = gratTextOfOldFilter(*old);
        show(type, rules);
    }
}

bool LoadStandardDrawingObjectGroups(const gr_attr_dialog_t& row) {
    // The filter ending follows the ending of the setting: with ".x" for the row, the parts are
    // looked up as "standard.x.filter". Taking the texts over right after makes them apply without
    // the user's doing.
    gratLoadDrawingFilters(row, std::string("standard") + row.pFileExtension);
    gratTakeFilterDialogTexts(row.pDialogName);
    return true;
}

void gratForgetOldFilters(const gr_attr_dialog_t& row) {
    for (const int partType : {GRAT_PART, GRAT_NEIGHBOR_PART}) {
        gr_filter_at_t* old = oldRecord(row, partType);
        if (!old) continue;
        // Copied before the record is cleared, because for views in_file has to survive the
        // clearing.
        const gr_filter_at_t before = *old;
        grClearRecord(*old);
        if (std::string_view(row.pDialogName) == "view_dial") std::ranges::copy(before.in_file, old->in_file);
        // Both switches are turned on again after clearing, so that the emptied record doesn't
        // leave objects disabled.
        old->objects_enable = old->objects_in_joint_enable = 1;
    }
}

bool gratSaveDrawingFilters(const gr_attr_dialog_t& row, const std::string& file) {
    // The combined assignment doesn't stop at a failure, so the neighbour filter is written even
    // if the one for parts was not. A filter without rules gives false too, since its file is
    // removed and not written.
    bool areSaved = true;
    for (const int partType : {GRAT_PART, GRAT_NEIGHBOR_PART})
        areSaved &= gratWriteFilterFile(gratShownFilter(gratFilterTypeOfDrawingDialog(row.pDialogName, partType)), file, endings[partType]);
    return areSaved;
}

// --- Files

// The records of old settings name their fields as the old selection filter does.
std::string gratTextOfOldFilter(const gr_filter_at_t& old) {
    const auto layout = std::ranges::find(grDrawingRecordLayouts(), std::string_view("gr_filter_at_t"), &gr_resource_t::name);
    dia_select_filter_dialog_t record{};
    // Goes by the fields of the selection filter and fills those that the old record has under the
    // same name; the others stay zero. The smaller size limits the copy: from 32 bytes into 20,
    // just 20 are taken, so neither record is overrun.
    for (const gr_resource_field_t& field : selSelectFilterLayout().fields)
        if (const auto from = std::ranges::find(layout->fields, field.name, &gr_resource_field_t::name); from != layout->fields.end())
            std::memcpy(reinterpret_cast<char*>(&record) + field.offset, reinterpret_cast<const char*>(&old) + from->offset,
                        std::min(field.size, from->size));
    return sel_rules_to_text(sel_rules_from_select_record(record));
}

std::string gratReadFilterText(const std::string& file, const std::string& extension, const std::string& dialogType, bool& found) {
    std::string rules;
    // This way out leaves found untouched, so callers set it to false beforehand.
    if (file.empty() || dialogType.empty()) return rules;
    const int type = gratFilterTypeFromDialogName(dialogType);
    // The assignment in the condition is meant: a hit in the cache sets found to true and ends
    // here. The type belongs to the lookup along with the file name.
    if ((found = plana().GetCachedFilter(file + extension, type, rules))) return rules;
    rules = ObjectGroupFileToSerializedText(dialogType, file, extension, found);
    // A missing or empty file isn't put in the cache, so it is looked for again on the next call.
    if (found && !rules.empty()) plana().CacheFilter(file + extension, type, rules);
    return rules;
}

std::string gratReadOldFilterText(const std::string& file) {
    dia_select_filter_dialog_t record{};
    // Takes the last dot and what follows, ".x" from "beams.x". Without a dot, rfind gives the
    // largest value, min brings it down to the length, and the extension is empty instead of
    // substr throwing.
    const std::string extension = file.substr(std::min(file.rfind('.'), file.size()));
    const bool isRead = diaReadDialogAttributeFile("gr_select_filter", &record, file.c_str(), extension.c_str());
    return isRead ? sel_rules_to_text(sel_rules_from_select_record(record)) : "";
}

bool gratWriteFilterFile(const std::string& rules, const std::string& name, const std::string& extension) {
    const std::string path = GetObjectGroupSavePath(name, extension.c_str());
    const ObjectGroupRules_t rows = sel_rules_from_text(rules);
    // The conditions stand in this order so that no file is written without a path or without
    // rows.
    const bool isWritten = !path.empty() && !rows.empty() && WriteObjectGroupFile(path, rows);
    // Rules that give no rows delete the file, so an emptied filter doesn't return at the next
    // load. The cache of attribute files has to forget it as well. The result is false in this
    // case.
    if (!path.empty() && rows.empty()) {
        tool_remove_file(path);
        ClearAttributeFileCache();
    }
    // Called on failure too, because the file may have been removed.
    plana().FiltersChanged();
    return isWritten;
}

bool gratConvertViewFilterToDrawingFilter(const std::string& name, const std::string& viewExtension, const std::string& drawingExtension) {
    // An existing drawing filter is never overwritten: it counts as success and nothing is
    // converted.
    if (!FindAttributeFileInFolders(SanitizeAttributeFileName(drawingExtension, name)).empty()) return true;
    // This log line has no line end; the result below completes it.
    logPrintf(1, "Converting view filter: %s%s to drawing filter: %s%s.......", name.c_str(), viewExtension.c_str(), name.c_str(),
              drawingExtension.c_str());
    bool isFound = false;
    // isFound isn't asked. Text that gives no rows makes gratWriteFilterFile return false, and
    // that is logged as the error.
    const std::string rules = gratReadFilterText(name, viewExtension, "diaDrawingViewObjectGroup", isFound);
    const bool isConverted = gratWriteFilterFile(rules, name, drawingExtension);
    logPrintf(1, isConverted ? "done.\n" : "error.\n");
    return isConverted;
}
