/*
 * Narrows the drawings to those that fit a set of criteria, and keeps searches stored under a
 * name. A callback reads the dialog's fields, replaces or extends "current", filters either all
 * drawings or the rows shown, and hands the result to gr_drawing_list_dialog_show_list. "current"
 * outlives that: gr_drawing_list_row_is_searched tests rows against it when drawings change later,
 * and storing writes it out as XML. "searches" stands behind the menu of saved searches, where an
 * item's value is its index, so the menu must be filled again when the vector changes.
 */
#include "drawings/production/drawing_list_search.h"

#include <algorithm>
#include <charconv>
#include <filesystem>
#include <fstream>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "base/tools/tool_scan.h"
#include "base/tools/xml_helpers.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/questions/question.h"
#include "drawings/production/drawing_list_dialog.h"
#include "drawings/production/drawing_list_sort.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "plana/types.h"

namespace fs = std::filesystem;

namespace {

// --- Searches by name: those that ship, then those of the firm, the project and the model

struct Search_s {
    std::string name;
    gr_drawing_criteria_t criteria;
    std::string file;  // of one that the user may delete
};
std::vector<Search_s> searches;
// A row must fit all of these; while it is empty, each row fits.
gr_drawing_criteria_t current;  // what the list was searched by
// True while the list was put together by something other than criteria, so that fitting "current"
// is no reason for a drawing to join it.
bool isChosenByHand = false;

// Must equal the number of entries in shippedSearches, blank item and separators included: 1 + 7 +
// 1 + 5 + 1 = 15. Deleting is refused below this index.
constexpr int fixedSearches = 15;
constexpr const char* separator = "===============";

std::vector<Search_s> shippedSearches() {
    const auto one = [](const char* label, int column, const char* text) { return Search_s{diaGetLabelText(label), {{column, text}}, {}}; };
    // The blank entry makes item 0 mean "no saved search", and "All" must stay item 1, because the
    // dialog's opening and gr_drawing_display_all_cb choose it by that number.
    return {{},
            one("albl_All", GR_COLUMN_NAME, "*"),
            one("albl_Up_to_date_drawings", GR_COLUMN_UP_TO_DATE, "EMPTY"),
            one("albl_Out_of_date_drawings", GR_COLUMN_UP_TO_DATE, "NOTE"),
            one("albl_Obsolete_drawings", GR_COLUMN_UP_TO_DATE, "ALL_PARTS"),
            one("albl_Issued_drawings", GR_COLUMN_ISSUE, "IS"),
            one("albl_Locked_drawings", GR_COLUMN_LOCK, "LO"),
            one("albl_Frozen_drawings", GR_COLUMN_FREEZE, "FR"),
            {separator, {}, {}},
            one("albl_Single_part_drawings", GR_COLUMN_TYPE, "W"),
            one("albl_Assembly_drawings", GR_COLUMN_TYPE, "A"),
            one("albl_Cast_unit_drawings", GR_COLUMN_TYPE, "C"),
            one("albl_Multi_drawings", GR_COLUMN_TYPE, "M"),
            one("albl_GA_drawings", GR_COLUMN_TYPE, "G"),
            {separator, {}, {}}};
}

// --- Their files

std::string modelFolder() { return tool_create_full_filename(db_get_project_directory_name(), "DrawingListSearches"); }

// A missing element and one with nothing but white space both give an empty string. For "  ab "
// the first character is at 2 and the last at 3, so 3 + 1 - 2 = 2 characters are taken.
std::string trimmed(const tinyxml2::XMLElement* element) {
    const std::string text = element ? XmlGetText(element) : std::string();
    const size_t first = text.find_first_not_of(" \t\r\n");
    return first == text.npos ? std::string() : text.substr(first, text.find_last_not_of(" \t\r\n") + 1 - first);
}

// Takes the first Search element only. A search without a name is refused, though "search" has
// been overwritten by then, so the caller must not use it after false.
bool read(const std::string& path, Search_s& search) {
    tinyxml2::XMLDocument document;
    if (document.LoadFile(path.c_str()) != tinyxml2::XML_SUCCESS) return false;
    const tinyxml2::XMLElement* element = document.FirstChildElement("Searches");
    if (element) element = element->FirstChildElement("Search");
    if (!element) return false;
    search = {trimmed(element->FirstChildElement("Name")), {}, path};
    // Rules are nested, not listed side by side: each further SearchRule is a child of the one
    // before, so the loop goes down a level each time.
    for (const auto* rule = element->FirstChildElement("SearchRule"); rule; rule = rule->FirstChildElement("SearchRule")) {
        const std::string field = trimmed(rule->FirstChildElement("Field"));
        // Stays 0 if the field holds no number.
        int column = 0;
        std::from_chars(field.data(), field.data() + field.size(), column);
        search.criteria.push_back({column, trimmed(rule->FirstChildElement("Criteria"))});
    }
    return !search.name.empty();
}

bool write(const Search_s& search) {
    tinyxml2::XMLDocument document;
    // tinyxml2 puts the "<?" and "?>" around this text itself, and "<!" and ">" around the next
    // one.
    document.InsertEndChild(document.NewDeclaration("xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"no\""));
    document.InsertEndChild(document.NewUnknown("DOCTYPE VorskGirdexSearch"));
    const auto add = [&](tinyxml2::XMLNode* parent, const char* name, const std::string& text = {}) {
        tinyxml2::XMLElement* element = document.NewElement(name);
        if (!text.empty()) element->SetText(text.c_str());
        return parent->InsertEndChild(element);
    };
    tinyxml2::XMLNode* parent = add(add(&document, "Searches"), "Search");
    add(parent, "Name", search.name);
    for (const auto& [column, text] : search.criteria) {
        if (text.empty()) break;
        // The new rule becomes the parent of the next one, which gives the nesting that read()
        // expects. Side by side, only the first rule would be read back.
        parent = add(parent, "SearchRule");
        add(parent, "Criteria", text);
        add(parent, "Field", std::to_string(column));
    }
    // The folder may not exist before the first search is stored.
    tool_mkdir(modelFolder());
    tinyxml2::XMLPrinter text;
    document.Print(&text);
    if (tools::SaveFile(search.file, text.CStr())) return true;
    logPrintf(2, "Error: the search cannot be written into '%s'\n", search.file.c_str());
    return false;
}

// Searches from shared folders lose their path, and an empty path is what marks a search as not
// deletable. Each such folder that exists is followed by a separator, even if no search was found
// in it; the model's own come last and need none.
bool addSearchesOf(const std::string& folder, bool isOwn) {
    if (folder.empty() || !tool_exist_directory(folder)) return false;
    for (const std::string& name : tool_get_files_from_dir(folder, "Search_*.xml"))
        if (Search_s search; read(tool_create_full_filename(folder, name), search)) {
            if (!isOwn) search.file.clear();
            searches.push_back(search);
        }
    if (!isOwn) searches.push_back({separator, {}, {}});
    return true;
}

// --- The dialog's fields

dia_drawing_list_dialog_t& fields() { return gr_drawing_list_fields(); }

void fillMenu() {
    const diaCurrentDialogScope_c scope{drawingListDialog};
    if (!scope) return;
    std::vector<const char*> labels;
    std::vector<int> values;
    for (const Search_s& search : searches) {
        // The value is the index in "searches", which the callbacks use to find the search again.
        // The labels point into its strings, so they are collected anew on each call.
        values.push_back(int(values.size()));
        labels.push_back(search.name.c_str());
    }
    diaSetOptionMenuInts("diaSavedSearchOptionMenu", labels.data(), values.data(), int(values.size()));
}

void offerStoring(bool canStore, bool canDelete) {
    diaSetFieldAttributeFlag("diaStoreDrawingListSearch", diaFieldSensitive, canStore);
    diaSetFieldAttributeFlag("diaRemoveDrawingListSearch", diaFieldSensitive, canDelete);
}

// Has to match the order in which showColumns fills the menu. Item 8 gives 8 + 6 = 14 and item 9
// gives 9 + 7 = 16, so 15 is the one skipped. An item added to or taken from the menu's fixed part
// shifts all those after it.
int chosenColumn() {  // the first item is all columns; that of the lock's owner is left out
    const int item = fields().diaSearchInOptionMenu;
    return item <= 0 ? GR_COLUMN_ALL : item <= 8 ? item + 6 : item + 7;
}

gr_drawing_list_t allDrawings() {
    gr_drawing_list_t list;
    gr_get_all_drawings(list);
    return list;
}

int grDrawingListSearchCB() {
    const diaCurrentDialogScope_c scope{drawingListDialog};
    if (!scope || !diaGetFieldValues()) return 0;
    // Searching within the current view keeps the earlier criteria and adds one. Searching "A*"
    // and then "B" within the result leaves both in "current", and storing it keeps both.
    if (!fields().diaSearchCurrentView) gr_drawing_list_reset_search();
    current.push_back({chosenColumn(), fields().diaDrawingListSearchCriteria});
    gr_drawing_list_t found;
    gr_drawing_list_filter(fields().diaSearchCurrentView ? gr_get_dialog_drawings() : allDrawings(), found, current);
    // The next search starts from all drawings again unless the user asks otherwise, and the menu
    // no longer names a saved search that the list does not come from.
    fields().diaSearchCurrentView = fields().diaSavedSearchOptionMenu = 0;
    diaSetFieldValues();
    offerStoring(true, false);
    gr_drawing_list_dialog_show_list(std::move(found));
    return 0;
}

// What is being typed no longer belongs to a saved search, so the menu goes to its blank item and
// deleting is switched off. The search itself waits for the button, which becomes the default one.
int grSearchEditedCB() {
    const diaCurrentDialogScope_c scope{drawingListDialog};
    if (!scope) return 0;
    constexpr int32_t none = 0;
    diaSetFieldValue("diaSavedSearchOptionMenu", &none);
    offerStoring(true, false);
    kit_dad_setdefaultbutton("diaDrawingListSearch");
    return 0;
}

int grSavedSearchCB() {
    const diaCurrentDialogScope_c scope{drawingListDialog};
    if (!scope || !diaGetFieldValues()) return 0;
    // A negative value becomes a huge one here and is caught by the comparison with the size.
    const size_t chosen = static_cast<size_t>(fields().diaSavedSearchOptionMenu);
    if (chosen >= searches.size()) return 0;
    const Search_s search = searches[chosen];
    const bool isWithin = fields().diaSearchCurrentView;
    if (!isWithin) gr_drawing_list_reset_search();
    // "current" takes over the criteria, so that drawings changed later are judged by them too.
    // Without the reset above they add to those already there.
    current.insert(current.end(), search.criteria.begin(), search.criteria.end());
    gr_drawing_list_t found;
    // The blank item leaves "found" empty and so shows no rows. Within the current view the new
    // criteria alone suffice, as the rows shown are what the earlier steps left.
    if (chosen) gr_drawing_list_filter(isWithin ? gr_get_dialog_drawings() : allDrawings(), found, search.criteria);
    if (isWithin) {
        fields().diaSavedSearchOptionMenu = 0;
        kit_dad_setdefaultbutton("diaDrawingListSearch");
    }
    // A combination made within the view can be stored as something new. A saved search on its own
    // can only be deleted, and only if it has a path of its own.
    offerStoring(isWithin, !isWithin && !search.file.empty());
    fields().diaDrawingListSearchCriteria[0] = 0;
    fields().diaSearchInOptionMenu = 0;
    diaSetFieldValues();
    gr_drawing_list_dialog_show_list(std::move(found));
    return 0;
}

int gr_drawing_display_all_cb() {
    gr_drawing_list_reset_search();
    gr_drawing_list_choose_search(1);
    gr_drawing_list_dialog_show_list(allDrawings());
    return 0;
}

int gr_drawing_filter_up_to_date_cb() {
    gr_drawing_list_t list = allDrawings();
    // The rows are picked by their status and not by a criterion, so the result is shown as a list
    // chosen by hand.
    std::erase_if(list, [](const gr_drawing_list_table_t& row) { return row.status != drawings::CHANGE_NONE; });
    gr_drawing_list_show_chosen(std::move(list));
    return 0;
}

// --- Storing

struct gr_store_drawing_search_t {
    char txtFldNewCollection[80];
} stored;
constexpr const char* storeDialog = "StoreDrawingListSearchInst";

int grDrawingListStoreSearchCB() {
    // Clears the name typed the last time.
    stored = {};
    kit_dad_displaydialog(storeDialog, "StoreDrawingListSearch", &stored);
    return 1;
}

int grDrawingListStoreSearchOKCB() {
    {
        // The store dialog is the current one just while its field is read; the block ends before
        // another dialog is shown or the list's menu is filled.
        const diaCurrentDialogScope_c scope{storeDialog};
        if (!scope || !diaGetFieldValues()) return 0;
    }
    const std::string name = stored.txtFldNewCollection;
    // An empty name needs its own test, since "Search_.xml" could pass as a filename.
    if (!tool_is_valid_filename("Search_" + name + ".xml") || name.empty()) {
        diaQuestion_c warning;
        warning.SetTitle("albl_Invalid_filename");
        warning.SetMessage("albl_Search_name_must_be_a_valid_filename");
        warning.SetThirdText("warning");
        warning.SetButton1("albl__OK", 1);
        warning.Ask();
        return int(FNK_ERROR_REFUSED);  // the dialog stays, with what was typed
    }
    // The path follows from the name and fits the pattern "Search_*.xml" by which addSearchesOf
    // finds it again. An equal name therefore means the same path, and the stored search is
    // overwritten.
    const Search_s search{name, current, tool_create_full_filename(modelFolder(), "Search_" + name + ".xml")};
    // Written first, so that a failure leaves the menu as it was and the dialog open.
    if (!write(search)) {
        msgShowMessageDialog("drawing", "search_not_saved");
        return int(FNK_ERROR_REFUSED);
    }
    // An entry of the same name is replaced, not shown twice; the new one goes to the end.
    std::erase_if(searches, [&](const Search_s& other) { return other.name == name; });
    searches.push_back(search);
    fillMenu();
    return 0;
}

int grDrawingListDeleteSearchCB() {
    const diaCurrentDialogScope_c scope{drawingListDialog};
    if (!scope || !diaGetFieldValues()) return 1;
    gr_drawing_list_delete_saved_search(fields().diaSavedSearchOptionMenu);
    fields().diaSavedSearchOptionMenu = 0;  // else a second click deletes the next one
    diaSetFieldValues();
    return 1;
}

}  // namespace

DA_RECORD(gr_store_drawing_search_t);
constexpr da_field_t storeFields[] = {DA_FIELD(gr_store_drawing_search_t, "txtFldNewCollection", txtFldNewCollection), {}};
DA_DIALOG(StoreDrawingListSearch, storeFields);

DA_CALLBACK(grDrawingListSearchCB);
DA_CALLBACK(grSearchEditedCB);
DA_CALLBACK(grSavedSearchCB);
DA_CALLBACK(gr_drawing_display_all_cb);
DA_CALLBACK(gr_drawing_filter_up_to_date_cb);
DA_CALLBACK(grDrawingListStoreSearchCB);
DA_CALLBACK(grDrawingListStoreSearchOKCB);
DA_CALLBACK(grDrawingListDeleteSearchCB);

// --- Matching

static std::string withoutBrackets(std::string text) {  // which would be wildcards
    std::ranges::replace(text, '[', '{');
    std::ranges::replace(text, ']', '}');
    return text;
}

// A text found anywhere in the column is enough: "12" finds "A-123". The revision is the exception
// while its marks are not shown: there the pattern must cover the whole text, so "1" does not find
// "10". An empty text or "*" fits even where a column has no text.
static bool matches(const gr_drawing_list_table_t& row, const gr_drawing_criterion_t& criterion) {
    if (criterion.text.empty() || criterion.text == "*") return true;
    // A text that begins with a bracket is taken as a mark, and its brackets lose their wildcard
    // meaning: "[A.1]" is compared as "{A.1}", in the pattern and in the row alike. Brackets
    // further on in other texts stay wildcards.
    const bool isMark = criterion.text.starts_with('[');  // as the list shows it
    const std::string inside = '*' + criterion.text + '*';
    const bool isMarkShown = optOptions_c::Get().GetBool("QZ_SHOW_REVISION_MARK_ON_DRAWING_LIST");
    const auto fits = [&](int column) {
        const char* text = gr_drawing_column_text(row, column);
        const std::string& pattern = column == GR_COLUMN_REVISION && !isMarkShown ? criterion.text : inside;
        // The owner of a lock cannot be searched for, neither by column nor through all columns.
        if (!text || column == GR_COLUMN_LOCKED_BY) return false;
        return isMark ? tool_match_wildcard(withoutBrackets(pattern).c_str(), withoutBrackets(text).c_str(), 1) != 0
                      : tool_match_wildcard(pattern.c_str(), text, 1) != 0;
    };
    if (criterion.column != GR_COLUMN_ALL) return fits(criterion.column);
    // Those before it show pictures, whose names nobody sees.
    for (int column = GR_COLUMN_CHANGES; column <= GR_COLUMN_LAST; ++column)
        if (fits(column)) return true;
    return false;
}

bool gr_drawing_list_row_matches(const gr_drawing_list_table_t& row, const gr_drawing_criteria_t& criteria) {
    return std::ranges::all_of(criteria, [&](const gr_drawing_criterion_t& criterion) { return matches(row, criterion); });
}

// Collects into a list of its own first, so source and target may be the same object.
int gr_drawing_list_filter(const gr_drawing_list_t& source, gr_drawing_list_t& target, const gr_drawing_criteria_t& criteria) {
    gr_drawing_list_t found;
    std::ranges::copy_if(source, std::back_inserter(found), [&](const auto& row) { return gr_drawing_list_row_matches(row, criteria); });
    target = std::move(found);
    return static_cast<int>(target.size());
}

// Unlike in the list's search, nothing is put around the patterns: "abc" does not find "xabc", for
// which "*abc" is needed. Brackets count as plain characters throughout. Without patterns the
// result is false.
bool gr_match_name_patterns(const std::string& text, std::span<const std::string> patterns) {
    const std::string plain = withoutBrackets(text);
    return std::ranges::any_of(
        patterns, [&](const std::string& pattern) { return tool_match_wildcard(withoutBrackets(pattern).c_str(), plain.c_str(), 0); });
}

bool gr_drawing_list_row_is_searched(const gr_drawing_list_table_t& row) { return gr_drawing_list_row_matches(row, current); }
void gr_drawing_list_reset_search() {
    current.clear();
    isChosenByHand = false;
}
// Marks the list before it is shown; from then on readAgain lets only new drawings join it.
void gr_drawing_list_show_chosen(gr_drawing_list_t list) {
    isChosenByHand = true;
    gr_drawing_list_choose_search(0);
    gr_drawing_list_dialog_show_list(std::move(list));
}
bool gr_drawing_list_is_chosen() { return isChosenByHand; }

// Changes only what the menu shows and switches both buttons off; it neither searches nor touches
// "current".
void gr_drawing_list_choose_search(int item) {
    const diaCurrentDialogScope_c scope{drawingListDialog};
    if (!scope) return;
    const int32_t chosen = item;
    diaSetFieldValue("diaSavedSearchOptionMenu", &chosen);
    offerStoring(false, false);
}

void gr_drawing_list_rebuild_search_menu() {
    // Builds the whole vector again, going from general to particular: shipped searches, system
    // folders, firm, project, model. The order decides the indexes, and the chosen item is kept by
    // number, not by name.
    searches = shippedSearches();
    optOptions_c& options = optOptions_c::Get();
    const std::string firm = options.GetString("QZ_FIRM"), project = options.GetString("QZ_PROJECT");
    for (const std::string& folder : applSplitAtSeparator(options.GetString("QZ_SYSTEM"), ';')) addSearchesOf(folder, false);
    addSearchesOf(firm, false);
    addSearchesOf(project, false);
    addSearchesOf(modelFolder(), true);
    fillMenu();
    const diaCurrentDialogScope_c scope{drawingListDialog};
    const size_t chosen = static_cast<size_t>(fields().diaSavedSearchOptionMenu);
    // Storing is offered only for criteria that do not come from a chosen saved search, deleting
    // only for an entry with a path.
    if (scope) offerStoring(!chosen && !current.empty(), chosen < searches.size() && !searches[chosen].file.empty());
}

int gr_drawing_list_delete_saved_search(int index) {
    // The signed size lets a negative or too large index fail here without a conversion.
    if (index >= fixedSearches && index < std::ssize(searches) && !searches[index].file.empty()) {
        std::error_code error;
        // With an error code, remove() does not throw. It returns false if it fails or if nothing
        // was there, and the entry then stays in the menu. Erasing moves later searches down by
        // one, which is why the menu is filled again.
        if (fs::remove(searches[index].file, error)) searches.erase(searches.begin() + index);
    }
    fillMenu();
    return 0;
}
