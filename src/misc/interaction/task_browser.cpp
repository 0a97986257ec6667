/*
 * Shows the tasks of the model as a tree in a dialog, with their attached objects below them, and
 * stores names and dates that are edited in the rows. The dialog passes its commands to the tree,
 * which reads the tasks and writes an edit back through the task's record. One pointer holds the
 * open dialog, and the functions at the end use it to give the selected task or to refresh.
 * Commits in the model also lead to a refresh, which is posted and runs later.
 */
#include "misc/interaction/task_browser.h"

#include <algorithm>
#include <limits>
#include <memory>
#include <utility>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "catalogs/browser/browser_tree.h"
#include "corpa/objects/co_objects.h"
#include "corpa/records/crud.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "fenestra/drive.h"
#include "fundora/date.h"
#include "fundora/text.h"

namespace {

constexpr const char* dialogName = "diaTaskBrowser";

// Ties the property name of a date row to its field in the task record, so showing and storing use
// the same pairing. A property without an entry counts as no date.
struct Date_s {
    const char* property;
    int db_task_s::*date;
};
constexpr Date_s dates[] = {{"proPlannedStartDate", &db_task_s::plannedStart},
                            {"proPlannedEndDate", &db_task_s::plannedEnd},
                            {"proActualStartDate", &db_task_s::actualStart},
                            {"proActualEndDate", &db_task_s::actualEnd}};

const Date_s* dateOf(const std::string& property) {
    const auto found = std::ranges::find(dates, property, &Date_s::property);
    return found == std::end(dates) ? nullptr : found;
}

class diaTaskBrowserTreeControl_ci : public diaModelBrowserTreeControl_ci {
public:
    explicit diaTaskBrowserTreeControl_ci(int parentObject) : diaModelBrowserTreeControl_ci("model_tree", parentObject, diaBrowseModel) {}

    bool Fill(diaBrowserFill_e) override {
        Empty();
        const auto service = models().CreateTaskService();
        // The top row is added with the first task that is listed and can be read. Without one,
        // top stays 0 and Fill returns false with an empty tree.
        int top = 0;
        for (const int id : productmodel::Structural().ObjectIds(DB_TASK)) {
            coTask_c task;
            if (!service->IsListed(id) || !task.Select(id)) continue;
            if (!top) top = Add(0, "albl_Task_Browser_Objects_All", 0);
            AddObject(top, id, task.Record().name);
        }
        return top && ExpandRow(top);
    }

    int Task() const {  // that the selected row is about
        int row = 0;
        DString_c text;
        if (!GetSelectedRow(nullptr, &row, nullptr, text)) return 0;
        // Climbs through the parents until a row's object is a task, so an attached object gives
        // the task it hangs under.
        for (const Row_s* at = Find(row); at; at = Find(at->parent))
            if (models().dbGetObjectType(at->object) == DB_TASK) return at->object;
        return 0;
    }

    bool SelectInModel() override {
        const bool isSelected = diaModelBrowserTreeControl_ci::SelectInModel();
        AllowEditing();
        return isSelected;
    }
    // Depends on the selected row, so it has to run again when the selection or the rows change.
    void AllowEditing() {
        const Row_s* const selected = SelectedRow();
        SetEditable(IsTask(selected) || IsDate(selected));
    }

    bool ApplyEditedRow() override {
        int row = 0;
        DString_c text;
        coTask_c task;
        const Row_s* const edited = SelectedRow();
        if (!edited || !GetSelectedRow(nullptr, &row, nullptr, text) || !task.Select(edited->object)) return false;
        if (IsDate(edited)) {
            const bool isTaken = SetDate(task, *edited, text.String()) && task.Modify();
            // Rewritten whether or not the date was taken: TextOf reads the record again, so a
            // refused text gives way to the stored date.
            SetRow(0, row, FNK_BY_KEY, TextOf(*edited).c_str());
            return isTaken;
        }
        if (!IsTask(edited)) return false;
        if (text == "") {  // a task has a name
            SetRow(0, row, FNK_BY_KEY, task.Record().name.c_str());
            return false;
        }
        task.Record().name = text.String();
        return task.Modify();
    }

private:
    const Row_s* SelectedRow() const {
        int row = 0;
        DString_c text;
        return GetSelectedRow(nullptr, &row, nullptr, text) ? Find(row) : nullptr;
    }
    static bool IsTask(const Row_s* row) { return row && row->isObject && models().dbGetObjectType(row->object) == DB_TASK; }
    static bool IsDate(const Row_s* row) { return row && dateOf(row->property) && models().dbGetObjectType(row->object) == DB_TASK; }

    std::string TextOf(const Row_s& row) const override {  // "Planned start date: 04.01.2027"
        coTask_c task;
        if (!IsDate(&row) || !task.Select(row.object)) return diaModelBrowserTreeControl_ci::TextOf(row);
        // 0 stands for no date; the row then ends after the colon.
        const int date = task.Record().*dateOf(row.property)->date;
        return row.label + ": " + (date ? tools::Date_c(date).GetString(optOptions_c::Get().IsImperialDate()) : "");
    }
    static bool SetDate(coTask_c& task, const Row_s& row, const std::string& text) {  // behind the label, or alone. None takes it away
        std::string_view typed = text;
        // With the label "Planned start date", the text "Planned start date: 04.01.2027" is cut to
        // ": 04.01.2027" and then to "04.01.2027".
        if (typed.starts_with(row.label)) typed = tools::Trimmed(typed.substr(row.label.size()));
        if (typed.starts_with(':')) typed.remove_prefix(1);
        typed = tools::Trimmed(typed);
        const int64_t date = tools::Date_c(typed, optOptions_c::Get().IsImperialDate(), false).Seconds();
        // A date of 0 from text that is not empty means it could not be read. The field is an int,
        // so larger values are refused before the cast. Either way the record stays as it was.
        if ((!typed.empty() && !date) || date > std::numeric_limits<int>::max()) return false;
        task.Record().*dateOf(row.property)->date = static_cast<int>(date);
        return true;
    }
    void AddChildren(int row, const coCommonObject_c& object) override {
        if (object.GetType() != DB_TASK) return diaModelBrowserTreeControl_ci::AddChildren(row, object);
        for (const int id : models().CreateTaskService()->ObjectsOf(object.GetId())) AddObject(row, id);
    }
};

class diaTaskBrowserDialog_ci;
diaTaskBrowserDialog_ci* shown = nullptr;

int onCommit() {  // also after an undo. Once for all that a command has committed
    static bool isWaiting = false;
    // exchange sets the flag and tells whether a refresh is already waiting: of three commits in a
    // row the first posts one and the others do nothing.
    if (shown && !std::exchange(isWaiting, true))
        fenestra::drive::Post([] {
            // Cleared before the refresh, so a later commit can post again. If the dialog has
            // closed meanwhile, the refresh returns at once.
            isWaiting = false;
            taskBrowserRefresh(taskBrowserGetTask());
        });
    return 0;
}

class diaTaskBrowserDialog_ci : public diaCommonDialog_ci {
public:
    diaTaskBrowserDialog_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        Display(nullptr, true);
        tree = std::make_unique<diaTaskBrowserTreeControl_ci>(m_FrameObject);
        tree->Refill();
        shown = this;
        // The static is initialised once, so reopening the browser does not register the listener
        // again. It stays registered after the dialog closes, which is why onCommit tests shown.
        [[maybe_unused]] static const bool isListening = (models().AddCommitListener(onCommit), true);
    }
    ~diaTaskBrowserDialog_ci() override { shown = nullptr; }

    bool OnCommandValue(const DString_c& command, const DString_c& value) override {
        if (command == "Refresh") {
            tree->Refill();
            return true;
        }
        if (command == "ModelTreeRowOpened") return tree->OpenRow(value.ToInt());
        if (command == "ModelTreeItemSelected") return tree->SelectInModel();
        return command == "ModelTreeRowEdited" && tree->ApplyEditedRow();
    }

    std::unique_ptr<diaTaskBrowserTreeControl_ci> tree;
};

}  // namespace

DIA_FACTORY(diaTaskBrowserDialog_ci);

int taskBrowserShow() {
    diaShowDialogByName(dialogName);
    return 0;
}

int taskBrowserGetTask() { return shown ? shown->tree->Task() : 0; }

void taskBrowserRefresh(int task) {
    if (!shown) return;
    // Refilling builds the rows anew, so the task's row has to be found again and editing set to
    // suit it.
    shown->tree->Refill();
    shown->tree->ShowObject(task);
    shown->tree->AllowEditing();
}
