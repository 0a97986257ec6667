/*
 * Runs a dialog that moves a date through a project schedule, redraws the model views for it and,
 * if asked, reports the objects shown or changed. The state lives in one static record, tool,
 * which outlives the dialog. OnCommand reads the fields into it, lets CarryOut act and writes the
 * fields back, while the slider goes through FollowScale. diaGet4DCurrentDate hands out the date
 * while isOpen is set, so the date must be changed before the views are redrawn. A report of
 * changes has to note the objects shown before that redraw and compare them afterwards.
 */
#include "groups/schedule_date.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/attributes/attribute_lists.h"
#include "base/attributes/attribute_resources.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/report_display.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "dialogs/attributes/attribute_files.h"
#include "dialogs/attributes/attribute_sets.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/list_controls.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/questions/cancel_dialog.h"
#include "fundora/date.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "groups/applied_representation.h"
#include "reports/content/drawing_templates.h"
#include "reports/content/report_creation.h"
#include "reports/content/report_run.h"
#include "reports/content/template_files.h"
#include "view/drawers/representation_cache.h"
#include "view/libio/draw_views.h"
#include "view/selection/selection_table.h"

// Both field tables below refer to these members by name. The dates are 32-bit, so calculations
// with them are done in 64 bits or in double and brought back by withinRange.
struct dia_4D_tool_t {
    int32_t automaticRefresh = 1, createReport = 0;
    int32_t currentDate = 0, startDate = 0, endDate = 0;  // seconds; 0 not set
    int32_t step = 1;                                     // days
    char representation[80] = "standard";
    int32_t reporting = 0;
    char reportTemplate[256] = "";
    double scalePosition = 0;  // of the current date between start and end, 0 to 1
};

namespace {

// For any other value of tool.reporting ReportedIds returns an empty list.
enum Reporting_e { changedObjects = 0, shownObjects = 2 };

constexpr const char *dialog = "Tool4D", *scale = "scale_date", *representationMenu = "RepresentationsMenu",
                     *templateMenu = "optionmenu_reporttemplate", *reportFile = "4DTool.qzr";
constexpr int64_t day = 86400;
// The slider moves in whole steps from 0 to 1000, so a scalePosition of 0.25 is step 250.
constexpr int scaleSteps = 1000;

dia_4D_tool_t tool;
// Set only once the dialog is displayed; it decides whether diaGet4DCurrentDate gives a date at
// all.
bool isOpen = false;

// One list serves the dialog and the settings file, so a field added here takes part in both.
#define TOOL_FIELDS(FIELD)                                                                                                \
    FIELD("checkbutton_AutomaticRefresh", automaticRefresh), FIELD("checkbuttonCreateReport", createReport),              \
        FIELD("CurrentDate", currentDate), FIELD("StartDate", startDate), FIELD("EndDate", endDate), FIELD("Step", step), \
        FIELD("RepresentationsMenu", representation), FIELD("Reporting", reporting), FIELD("optionmenu_reporttemplate", reportTemplate)
#define IN_DIALOG(name, member) DA_FIELD(dia_4D_tool_t, name, member)
#define IN_FILE(name, member) GR_FIELD_AS(dia_4D_tool_t, name, member)
// The slider is left out because the record holds a fraction and the control whole steps;
// WriteFields and FollowScale convert between them.
constexpr da_field_t dialogFields[] = {TOOL_FIELDS(IN_DIALOG), {}};
constexpr gr_resource_field_t fileFields[] = {TOOL_FIELDS(IN_FILE), IN_FILE("scale_date", scalePosition)};

// --- Dates

int64_t midnightBefore(int64_t seconds) { return seconds - (seconds % day + day) % day; }
// The lowest result is one day, 86400, because 0 means that no date is set. The highest is
// 2147472000, the last midnight that fits into 32 bits.
int32_t withinRange(int64_t date) { return int32_t(std::clamp(date, day, midnightBefore(std::numeric_limits<int32_t>::max()))); }

void placeScale() {
    // Subtracting in double avoids a 32-bit overflow. With the start at day 1, the end at day 5
    // and the current date at day 2, the result is 1/4. An empty range gives 0, and a date outside
    // the range sits at the nearer end.
    const double passed = double(tool.currentDate) - tool.startDate, whole = double(tool.endDate) - tool.startDate;
    tool.scalePosition = whole > 0 ? std::clamp(passed / whole, 0.0, 1.0) : 0;
}

// --- What views show

std::vector<int> shownIds() {
    std::vector<int> ids = drListRepresentationCacheIds();
    // An object with a transparency of 0 counts as not shown.
    std::erase_if(ids, [](int id) { return drGetRepresentationRecord(id, 0)->transparency == 0; });
    // ReportedIds passes these lists to set_difference, which needs sorted input.
    std::ranges::sort(ids);
    return ids;
}

// Called for any dialog that loads a set, hence the check of the owner. The message arrives in
// OnCommandValue below.
void hearOfLoadedSet(const char* owner, const char* set, int result) {
    if (result && owner == std::string_view(diaRepresentationDialog))
        diaGetDialogManager()->SendCommandValue(dialog, "ObjectRepresentationLoaded", set);
}

// Saving under the same name adds nothing to the menu, so only a save under a new one is passed
// on.
void hearOfSavedSet(const char* owner, const char* set, int result, int isSaveAs) {
    if (result && isSaveAs && owner == std::string_view(diaRepresentationDialog))
        diaGetDialogManager()->SendCommandValue(dialog, "ObjectRepresentationCreated", set);
}

class dia4D_ci : public diaCommonDialog_ci {
public:
    dia4D_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        // If the display fails, isOpen stays false and no callbacks are registered.
        if (!Display(&tool)) return;
        isOpen = true;
        FillAttributeFileOptionMenu("get_menu", ".4d");
        FillAttributeFileOptionMenu(representationMenu, ".rep");
        // A date from an earlier opening is kept, since the record outlives the dialog.
        if (!tool.currentDate) ResetDates();
        // May replace the chosen template, so it has to come before the fields are written.
        ListTemplates();
        WriteFields();
        diaRegisterLoadAllCallback(hearOfLoadedSet);
        diaRegisterSaveAllCallback(hearOfSavedSet);
    }

    ~dia4D_ci() override {
        // Must come before the redraw below: from here on diaGet4DCurrentDate returns false.
        isOpen = false;
        diaUnregisterLoadAllCallback(hearOfLoadedSet);
        diaUnregisterSaveAllCallback(hearOfSavedSet);
        if (models().IsModelOpen()) RefreshViews();  // rules go by today's date again
    }

    bool OnCommand(const DString_c& command) override {
        // A command the base class handles ends here, without the fields being read or written.
        if (diaCommonDialog_ci::OnCommand(command)) return true;
        diaFieldGetValues();
        const bool isKnown = CarryOut(command);
        WriteFields();
        return isKnown;
    }

    bool OnCommandValue(const DString_c& command, const DString_c& value) override {
        // The menu is filled again first, so that the new name is already in it when it is
        // selected below.
        if (command == "ObjectRepresentationCreated") FillAttributeFileOptionMenu(representationMenu, ".rep");
        if (command == "ObjectRepresentationCreated" || command == "ObjectRepresentationLoaded") {
            tools::CopyUtf8(tool.representation, value.String());
            return diaFieldSetString(representationMenu, tool.representation);
        }
        if (command == "OpenRepresentationDialog") {
            diaShowObjectRepresentationDialog();
            diaSetObjectRepresentationParent(dialog);
            ApplyRepresentation();
            return false;  // so that it shows the rows that go with the name
        }
        // A value of 0 from the slider means that it has been let go. Other commands go on without
        // their value.
        return command == scale ? FollowScale(value.ToInt() == 0) : OnCommand(command);
    }

private:
    bool CarryOut(const DString_c& command) {
        if (command == "StartDateChanged" || command == "EndDateChanged") {
            // The end gives way, never the start: a start moved past the end takes the end with
            // it, which leaves an empty range.
            tool.endDate = std::max(tool.endDate, tool.startDate);
            return true;
        }
        if (command == representationMenu) {
            ApplyRepresentation();
            return true;
        }
        if (command == "COMMAND_NEXT") {
            Step(tool.step);
            return true;
        }
        if (command == "COMMAND_BACK") {
            // Widened before the sign changes, because the smallest 32-bit number has no positive
            // counterpart.
            Step(-int64_t{tool.step});
            return true;
        }
        if (command == "RefreshButton") {
            // Redraws even when automatic refresh is off.
            Show(true);
            return true;
        }
        if (command == "COMMAND_LOAD") {
            // Loaded settings may hold no date. Their slider position needs no check, since
            // WriteFields works it out again from the dates.
            if (!tool.currentDate) ResetDates();
            ApplyRepresentation();
            return true;
        }
        // These need only the reading and writing that OnCommand does around this call.
        return command == "checkbuttonCreateReport" || command == "checkbutton_AutomaticRefresh" || command == "CurrentDateChanged";
    }

    void WriteFields() {
        if (!IsDisplayed()) return;
        placeScale();
        diaFieldSetValues();
        diaFieldSetInt(scale, int(std::lround(tool.scalePosition * scaleSteps)));
        for (const char* field : {"Reporting", templateMenu, "textlabelReport", "textlabelReportTemplate"})
            diaFieldSetAttribute0(field, tool.createReport);
        // Takes the opposite state of the report fields above.
        diaFieldSetAttribute0("checkbutton_AutomaticRefresh", !tool.createReport);
    }

    static void ListTemplates() {
        const std::vector<std::string> names = ListReportTemplates();
        diaCommonStringOptionMenuControl_ci menu(templateMenu);
        for (const std::string& name : names) menu.AddEntry(name.c_str(), name.c_str());
        menu.UpdateList();
        // A template that is no longer listed gives way to the first one; with an empty list the
        // old name stays.
        if (!names.empty() && !std::ranges::count(names, tool.reportTemplate)) tools::CopyUtf8(tool.reportTemplate, names[0]);
    }

    static void ResetDates() {
        tool.currentDate = tool.startDate = withinRange(midnightBefore(tools::current_time_ms() / 1000));
        // 183 days is about half a year. The slider starts at 0, as the current date equals the
        // start.
        tool.endDate = withinRange(tool.startDate + 183 * day);
    }

    static void ApplyRepresentation() { diaApplySavedRepresentation(diaFindAttributeFile(".rep", tool.representation).c_str()); }

    static void Step(int64_t days) {
        // A step of 7 adds 604800 seconds. The date may leave the range from start to end; only
        // the slider stops there.
        tool.currentDate = withinRange(tool.currentDate + days * day);
        Show(tool.automaticRefresh);
    }

    bool FollowScale(bool isLetGo) {
        int32_t position = 0;
        if (!diaFieldGetValues() || !diaFieldGetValue(scale, &position)) return false;
        // In a range of ten days step 250 gives 216000 seconds, two and a half days. Rounding down
        // to midnight makes that two days after a start at midnight.
        const int64_t passed = (int64_t{tool.endDate} - tool.startDate) * std::clamp(position, 0, scaleSteps) / scaleSteps;
        tool.currentDate = withinRange(midnightBefore(tool.startDate + passed));
        placeScale();
        diaFieldSetValues();  // the slider stays under the pointer
        // While the slider is being dragged only the fields follow; redrawing and reporting wait
        // until it is let go.
        if (!isLetGo) return true;
        if (tool.reporting == changedObjects) {  // a redraw first would leave no change to tell
            Show(tool.automaticRefresh);
            return true;
        }
        // Here the redraw comes first, because a report of the objects shown reads the cache as it
        // stands.
        if (tool.automaticRefresh) RefreshViews();
        if (tool.createReport) CreateReport();
        return true;
    }

    static void Show(bool redraws) {
        if (tool.createReport) CreateReport();
        if (redraws && !(tool.createReport && tool.reporting == changedObjects)) RefreshViews();  // that report has done it
    }

    static bool RefreshViews() {
        // The setting is shared with other dialogs, so its old value is put back after the redraw.
        const int before = diaGetCancelDialogAllowed();
        diaSetCancelDialogAllowed(optOptions_c::Get().GetBool("QZ_SHOW_PROGRESS_BAR_FOR_PROJECT_STATUS_VISUALIZATION"));
        // Without the reset the views could be drawn from records made for the previous date.
        drResetRepresentationCache();
        const bool isDrawn = io_refresh_all_views(1);
        diaSetCancelDialogAllowed(before);
        return isDrawn;
    }

    static std::vector<int> ReportedIds() {
        const std::vector<int> before = shownIds();
        if (tool.reporting == shownObjects) return before;
        if (!qzAssert(tool.reporting == changedObjects, "false")) return {};
        // Needed whatever automaticRefresh says, as the second list must reflect the new date.
        RefreshViews();
        const std::vector<int> after = shownIds();
        std::vector<int> changed;
        // Both directions are needed: with 1, 2, 3 before and 2, 3, 5 after, this call finds the
        // vanished 1 and the next one the new 5. An object shown both times is not reported, even
        // if it looks different.
        std::ranges::set_difference(before, after, std::back_inserter(changed));
        std::ranges::set_difference(after, before, std::back_inserter(changed));
        return changed;
    }

    static void CreateReport() {
        constexpr int reportKind = 1;
        std::string name = tool.reportTemplate;
        // The report functions get the name without its ending: parts.rpt becomes parts.
        if (name.ends_with(".rpt")) name.resize(name.size() - 4);
        drSelection_t selected;
        // The user's selection is kept here and put back once the report has been made.
        selt_get_selected_list(selected);
        selt_unselect_all();
        const std::vector<int> ids = ReportedIds();
        const bool isMade = TemplateFileMissing(name, reportKind) ? qzCreateReport(name, reportFile, "selected", "", "", "", false)
                                                                  : qzRunReportTemplate(name, reportFile, false, &ids);
        selt_add_list(selected, true);
        if (isMade) qzShowReportInListDialog(reportFile);  // never the one of the step before
    }
};

}  // namespace

bool diaGet4DCurrentDate(int64_t& seconds) {
    // The caller's variable is left untouched when the dialog is closed.
    if (!isOpen) return false;
    seconds = tool.currentDate;
    return true;
}
// Points to the live record itself, so whatever is written through it changes the state of the
// dialog.
void* diaGet4DToolRecord() { return &tool; }
gr_resource_t dia4DToolLayout() { return {"dia_4D_tool_t", fileFields}; }

DA_RECORD(dia_4D_tool_t);
DA_DIALOG(Tool4D, dialogFields);
DIA_FACTORY(dia4D_ci);
