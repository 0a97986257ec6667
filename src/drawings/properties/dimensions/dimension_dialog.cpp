// The dialog of dimensions follows the selection: what makes no sense for the selected ones is greyed.

#include <algorithm>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/selection/selection_info.h"
#include "plana/drawings.h"

namespace {

constexpr char dialogName[] = "dim_dial";
drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

using Fields_t = std::vector<const char*>;
// Each list holds the ticks along with their fields. Some names stand in several lists, such as
// ShortExtensionLine and dim_units, so greying one kind after enabling another would take shared
// fields away.
const Fields_t ofStraight{"dim_type_en",      "dim_type",       "ShortExtensionLine_en", "ShortExtensionLine", "UseDigitGrouping_en",
                          "UseDigitGrouping", "CombineDims_en", "CombineDims",           "MinNumToCombine_en", "MinNumToCombine",
                          "dim_units_en",     "dim_units",      "short_dim_type_en",     "short_dim_type"};
const Fields_t ofAngles{"angle_dim_type_en",  "angle_dim_type",        "TriangleBaseLength_en",
                        "TriangleBaseLength", "ShortExtensionLine_en", "ShortExtensionLine"};
const Fields_t ofRadii{"dim_units_en", "dim_units"};
const Fields_t ofCurved{"dim_type_en",  "dim_type",  "ShortExtensionLine_en",     "ShortExtensionLine",
                        "dim_units_en", "dim_units", "curved_radial_dim_type_en", "curved_radial_dim_type"};
const Fields_t aroundNumber{"Prefix_en", "aPrefix",        "butPrefixMark", "Postfix_en",
                            "aPostfix",  "butPostfixMark", "DimText_en",    "DimensionTextHidden"};
const Fields_t leftTags{"LeftUpperTag_en",      "aLeftUpperTag",   "butLeftUpperTagMark", "LeftMiddleTag_en",   "aLeftMiddleTag",
                        "butLeftMiddleTagMark", "LeftLowerTag_en", "aLeftLowerTag",       "butLeftLowerTagMark"};
const Fields_t rightTags{"RightUpperTag_en",      "aRightUpperTag",   "butRightUpperTagMark", "RightMiddleTag_en",   "aRightMiddleTag",
                         "butRightMiddleTagMark", "RightLowerTag_en", "aRightLowerTag",       "butRightLowerTagMark"};
const Fields_t lowerTag{"MiddleLowerTag_en", "aMiddleLowerTag", "butMiddleLowerTagMark"};
// The order counts for this list and for sideMarks: enableByChoice reads the choice from the
// second entry and treats those after it as dependent.
const Fields_t exaggeration{"Exaggeration_en",          "Exaggeration",          "ExaggerationWidth_en",  "ExaggerationWidth",
                            "ExaggerationPosition_en",  "ExaggerationPosition",  "ExaggerationHeight_en", "ExaggerationHeight",
                            "ExaggerationDirection_en", "ExaggerationDirection", "ExaggerationOrigin_en", "ExaggerationOrigin"};
// The two symbols with their ticks must stay at indices 2 to 5, which enableByChoice greys on
// their own.
const Fields_t sideMarks{"PlateSideMarkType_en",    "PlateSideMarkType",    "PlateSideMarkSymbol1_en", "PlateSideMarkSymbol1",
                         "PlateSideMarkSymbol2_en", "PlateSideMarkSymbol2", "PlateSideMarkColor_en",   "PlateSideMarkColor",
                         "PlateSideMarkSize_en",    "PlateSideMarkSize",    "PlateSideMarkOffset_en",  "PlateSideMarkOffset"};

void setSensitive(std::span<const char* const> fields, bool on) {
    for (const char* field : fields) diaSetFieldAttributeFlag(field, diaFieldSensitive, on);
}

// The first two fields say whether there is one, the others how it looks.
bool enableByChoice(const Fields_t& fields) {
    int32_t choice = 0;
    // The choice itself stays usable, or one could not turn it on again.
    setSensitive(std::span(fields).first(2), true);
    // Without a readable value the dependent fields stay as they were.
    if (!diaGetFieldValue(fields[1], &choice)) return false;
    setSensitive(std::span(fields).subspan(2), choice != 0);
    constexpr int automatic = 2;  // then the symbols are found by the program
    // Compares addresses, so callers must pass the constant sideMarks itself; a copy with the same
    // names would not match. With choice 2 the entries from index 2 on are enabled first, then 2
    // to 5 are greyed, which leaves colour, size and offset.
    if (&fields == &sideMarks && choice == automatic) setSensitive(std::span(fields).subspan(2, 4), false);
    return true;
}

// Replaces selected sets by their members and leaves out what cannot be read as a dimension. An id
// counts once, even if both a set and one of its members are selected.
std::vector<drDimension_s> selectedDimensions() {
    std::vector<drDimension_s> dimensions;
    std::set<int> seen;
    for (const drSelected_s& item : grseSelectionInfo_c().Items())
        for (const int id : item.type == GR_O_DIM_SET ? plana().GetMembers(item.id) : Ids_t{item.id})
            if (drDimension_s dimension; seen.insert(id).second && plana().ReadRecord(id, dimension)) dimensions.push_back(dimension);
    return dimensions;
}

// Also called on changes of the selection while the dialog is closed, hence the first check. The
// scope makes this dialog the one whose fields are set.
void followSelection() {
    if (!diaIsDialogDisplayed(dialogName)) return;
    const diaCurrentDialogScope_c scope{dialogName};
    const std::vector<drDimension_s> dimensions = selectedDimensions();
    const auto areAll = [&](std::initializer_list<int> types) {
        return std::ranges::all_of(dimensions, [&](const drDimension_s& d) { return std::ranges::count(types, d.main_type) != 0; });
    };
    // all_of holds for an empty list, so areStraight is true with nothing selected as well; isNone
    // tells the two apart.
    const bool isNone = dimensions.empty(), areStraight = areAll({1, 2});
    // With nothing selected all kinds are enabled. Otherwise all are greyed first, and the
    // matching one is enabled again further down.
    for (const Fields_t* fields : {&ofStraight, &ofAngles, &ofRadii, &ofCurved}) setSensitive(*fields, isNone);
    for (const Fields_t* fields : {&aroundNumber, &leftTags, &lowerTag, &rightTags, &exaggeration, &sideMarks})
        setSensitive(*fields, isNone || areStraight);
    if (isNone || areStraight) {
        // Narrows what the loop above has just enabled, so it cannot come before it.
        enableByChoice(exaggeration);
        enableByChoice(sideMarks);
    }
    if (isNone) return;
    // A mixed selection, say main_type 1 and 3, matches no kind; the empty list then leaves
    // everything greyed. Types 1 and 2 together still count as straight.
    setSensitive(areStraight ? ofStraight : areAll({3}) ? ofAngles : areAll({4}) ? ofRadii : areAll({5}) ? ofCurved : Fields_t(), true);
    // Which tags exist is asked only for a single dimension; with several straight ones all tag
    // fields stay enabled.
    if (!areStraight || dimensions.size() != 1) return;
    setSensitive(leftTags, plana().HasLeftTags(dimensions[0].id, dimensions[0].set));
    setSensitive(rightTags, plana().HasRightTags(dimensions[0].id, dimensions[0].set));
}

void fillDigitMenu() {  // with an example of what it does
    // PresentNumber rewrites its argument in place, so each form needs its own copy. If either
    // call fails, the menu is left as it is.
    std::string plain = "123456.789", grouped = plain;
    if (!plana().PresentNumber(plain, false) || !plana().PresentNumber(grouped, true)) return;
    const std::string yes = std::string(diaGetLabelText("albl_Yes")) + " (" + grouped + ')',
                      no = std::string(diaGetLabelText("albl_No")) + " (" + plain + ')';
    // These point into yes and no, which must live until the menu is set. The order matches
    // values: yes is 1, no is 0.
    const char* const labels[] = {yes.c_str(), no.c_str()};
    const int values[] = {1, 0};
    diaSetOptionMenuInts("UseDigitGrouping", labels, values, 2);
}

void fillFilterMenu() {
    const auto files = ListAttributeFilesToVector(".vf");
    // The first entry stands for no filter and has an empty value. The pointers added below belong
    // to files, which therefore must not change before the menu is set.
    std::vector<const char*> labels{diaGetLabelText("albl_None")}, values{""};
    for (const std::string& file : files)
        if (file != " ") {
            labels.push_back(file.c_str());
            values.push_back(file.c_str());
        }
    diaSetOptionMenuStrings("aExcludePartsFilter", labels.data(), values.data(), int(labels.size()));
}

int dialogFilled(gr_attr_dialog_t*) {
    {
        // The menus get their options before the values are put into the fields.
        const diaCurrentDialogScope_c scope{dialogName};
        fillDigitMenu();
        fillFilterMenu();
        diaSetFieldValues();
    }
    // Static, so the listener is added at the first display only; later displays return the result
    // of that one attempt.
    static const bool isListening = grseAddSelectionChangeListener(followSelection);
    followSelection();
    return isListening;
}

int dialogRefreshed(const char*) {
    followSelection();
    return 1;
}

// Exists for its initialisation, which hooks both functions to the dialog.
const bool isHooked = grAddDialogHooks({.pRefreshCB = dialogRefreshed, .pDisplayCB = dialogFilled}, {dialogName});

// Returns whether the choice could be read; diaEnableOnCB runs in either case.
int changeChoice(const Fields_t& fields, const char* dialog, const char* field, const char* enable) {
    const diaCurrentDialogScope_c scope{dialog};
    const bool isDone = enableByChoice(fields);
    diaEnableOnCB(dialog, field, enable);
    return isDone;
}

int grDimExaggerationChangedCB(const char* dialog, const char* field, const char* enable) {
    return changeChoice(exaggeration, dialog, field, enable);
}

int grDimPlateSideMarkChangedCB(const char* dialog, const char* field, const char* enable) {
    return changeChoice(sideMarks, dialog, field, enable);
}

}  // namespace

DA_CALLBACK(grDimExaggerationChangedCB);
DA_CALLBACK(grDimPlateSideMarkChangedCB);
