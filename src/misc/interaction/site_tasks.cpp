/*
 * Creates tasks, puts selected objects into them or takes them out, and finds the tasks that
 * selected objects belong to. Creating and changing offer the action to the site manager first and
 * do their own work when it did not take it: a call of the task service, one commit, then a
 * refresh of the task browser. Finding related tasks goes the other way round, with the selection
 * made here and the site manager called last.
 */
#include "misc/interaction/site_tasks.h"

#include <algorithm>
#include <set>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/plugins/dotnet_calls.h"
#include "corpa/objects/co_objects.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "misc/interaction/task_browser.h"
#include "view/libio/highlight.h"
#include "view/selection/filters/related_objects.h"
#include "view/selection/selection_table.h"

namespace {

bool isTask(int id) { return models().dbGetObjectType(id) == DB_TASK; }

// The site manager edits tasks with all their dates. Without it the program does the little that its task browser needs.
bool siteManagerDid(const char* action) { return CallDotNetStaticMethod(dotSiteManagerAssembly, action); }

// Takes the lowest free number, not the count plus one: if "Task 1" and "Task 3" exist, the new
// name is "Task 2".
std::string newName() {
    const std::string start = std::string(diaGetLabelText("albl_Task")) + " ";
    for (int number = 1;; ++number) {
        const std::string name = start + std::to_string(number);
        const auto isTaken = [&](int id) {
            coTask_c task;
            return task.Select(id) && task.Record().name == name;
        };
        if (std::ranges::none_of(productmodel::Structural().ObjectIds(DB_TASK), isTaken)) return name;
    }
}

std::vector<int> selectedObjects() {
    std::vector<int> ids = selt_get_selected_ids();
    std::erase_if(ids, isTask);
    return ids;
}

std::vector<int> selectedTasks() {  // in the task browser, else in the model
    if (const int task = taskBrowserGetTask()) return {task};
    std::vector<int> ids = selt_get_selected_ids();
    std::erase_if(ids, [](int id) { return !isTask(id); });
    return ids;
}

int changeMembers(const char* action, bool (model::TaskService_c::*change)(int, const std::vector<int>&)) {
    if (siteManagerDid(action)) return 0;
    // Tasks are filtered out of the objects, so a selected task is not handed over as a member of
    // another.
    const std::vector<int> tasks = selectedTasks(), objects = selectedObjects();
    if (tasks.empty() || objects.empty()) {
        msgShowByMode("info", tasks.empty() ? "select_a_task_in_the_task_browser" : "select_objects_for_the_task", msgPromptAndBell);
        return 0;
    }
    const auto service = models().CreateTaskService();
    for (const int task : tasks) ((*service).*change)(task, objects);
    models().CommitChanges();
    taskBrowserRefresh(tasks.front());
    return 0;
}

int noTest() { return 0; }  // macros of old tests call them

}  // namespace

DA_CALLBACK_AS(testCreateTaskBySelectedObjects, noTest);
DA_CALLBACK_AS(testShowTaskObjects, noTest);
DA_CALLBACK_AS(testAddDependencyBetweenSelectedTasks, noTest);
DA_CALLBACK_AS(testShowDependenciesOfSelectedTask, noTest);

int task_create() {
    if (siteManagerDid("CreateTask")) return 0;
    coTask_c task;
    task.Record().name = newName();
    if (!task.Insert()) return 0;
    // Insert comes first because Attach needs the id of the stored task.
    models().CreateTaskService()->Attach(task.GetId(), selectedObjects());
    models().CommitChanges();
    taskBrowserRefresh(task.GetId());
    return 0;
}

int task_add_selected() { return changeMembers("AddToSelectedTask", &model::TaskService_c::Attach); }
int task_remove_selected() { return changeMembers("RemoveFromSelectedTask", &model::TaskService_c::Detach); }

int task_select_related() {
    const auto service = models().CreateTaskService();
    std::vector<int> related, objects;
    for (const int id : selt_get_selected_ids()) GetRelatedObjects("co_task", id, related);
    // Several selected objects may share a task; the set leaves each task once. The search is
    // finished before the loop below adds to the selection it reads.
    const std::set<int> tasks(related.begin(), related.end());
    for (const int task : tasks) {
        std::ranges::copy(service->ObjectsOf(task), std::back_inserter(objects));
        selt_select_object(SELT_ADD, task, 0, SEL_TASK);
    }
    io_highlight_objects(objects, true, IO_SECONDARY_PART);
    sel_notify_listeners();
    // The site manager is called even if no task was found. The message appears when it did
    // nothing and there is no task either.
    if (!siteManagerDid("SelectRelatedTasks") && tasks.empty()) msgShowByMode("info", "selection_is_in_no_task", msgPromptAndBell);
    return 0;
}
