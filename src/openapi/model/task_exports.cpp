#include "openapi/model/task_exports.h"

#include "corpa/objects/co_objects.h"
#include "corpa/store/store.h"

namespace {

template <size_t N>
void writeName(char (&field)[N], const std::string& text) {  // .NET code expects two zeros behind it
    dotWrite(std::span(field).first(N - 1), text);
}
template <size_t N>
void readName(std::string& stored, const char (&field)[N]) {  // as dotReadInto
    if (const std::string given = dotRead(field); given != tools::CutUtf8(stored, N - 2)) stored = given;
}

// --- Tasks -------------------------------------------------------------------------------------------------

bool setTask(const dotTask_t& record, db_task_s& task) {
    if (!dotAreNumbers({{record.plannedWork, record.actualWork}})) return false;
    task.completeness = record.completeness;
    task.critical = record.isCritical == 1;
    task.local = record.isLocal == 1;
    task.plannedStart = record.plannedStart;
    task.plannedEnd = record.plannedEnd;
    task.plannedWork = record.plannedWork;
    task.actualStart = record.actualStart;
    task.actualEnd = record.actualEnd;
    task.actualWork = record.actualWork;
    readName(task.name, record.name);
    dotReadInto(task.description, record.description);
    readName(task.contractor, record.contractor);
    task.workType = models().dbGetObjectType(record.workType) == DB_WORKTYPE ? record.workType : 0;
    return true;
}

int createTask(dotTask_t& record) {
    const dotSetObjectLabel label(record.head);
    coTask_c task;
    if (!setTask(record, task.Record()) || !task.Insert()) return 0;
    dotReadHead(task, record.head.object);
    return 1;
}

int modifyTask(dotTask_t& record) {
    const int id = record.head.object.id;
    coTask_c task;
    return !dotIsObjectLocked(id) && task.Select(id) && setTask(record, task.Record()) && task.Modify();
}

int selectTask(dotTask_t& record) {
    coTask_c handle;
    if (!handle.Select(record.head.object.id)) return 0;
    const db_task_s& task = handle.Record();
    dotReadHead(handle, record.head.object);
    record.completeness = task.completeness;
    record.isCritical = task.critical;
    record.isLocal = task.local;
    record.plannedStart = task.plannedStart;
    record.plannedEnd = task.plannedEnd;
    record.plannedWork = task.plannedWork;
    record.actualStart = task.actualStart;
    record.actualEnd = task.actualEnd;
    record.actualWork = task.actualWork;
    writeName(record.name, task.name);
    dotWrite(record.description, task.description);
    writeName(record.contractor, task.contractor);
    record.workType = task.workType;
    return 1;
}

int attachObjects(dotTaskObjectAttach_t& record) {
    const int task = record.head.object.id;
    if (models().dbGetObjectType(task) != DB_TASK || record.count > int(std::size(record.objects))) return 0;
    const auto part = dotPart(record.objects, record.count);
    const Ids_t objects(part.begin(), part.end());
    const auto service = models().CreateTaskService();
    return record.operation == 0 ? service->Attach(task, objects) : record.operation == 1 && service->Detach(task, objects);
}

// --- What tasks wait for -----------------------------------------------------------------------------------

bool closesCircle(const db_dependency_s& changed) {
    Ids_t waiting{changed.second};
    for (size_t i = 0; i < waiting.size(); ++i) {
        if (waiting[i] == changed.first) return true;
        for (const int id : model::store::Db().Referrers(waiting[i], DB_DEPENDENCY)) {
            const auto* other = model::store::Db().Get<db_dependency_s>(id);
            if (id != changed.id && other->first == waiting[i] && !std::ranges::count(waiting, other->second))
                waiting.push_back(other->second);
        }
    }
    return false;
}

int storeDependency(dotTaskDependency_t& record, coDependency_c& dependency) {
    db_dependency_s& data = dependency.Record();
    data.first = record.first;
    data.second = record.second;
    data.kind = record.kind;
    data.lag = record.lag;
    data.local = record.isLocal == 1;
    const bool areTasks = models().dbGetObjectType(data.first) == DB_TASK && models().dbGetObjectType(data.second) == DB_TASK;
    if (!areTasks || closesCircle(data) || !(data.id ? dependency.Modify() : dependency.Insert())) return 0;
    dotReadHead(dependency, record.head.object);
    return 1;
}

int createDependency(dotTaskDependency_t& record) {
    const dotSetObjectLabel label(record.head);
    coDependency_c dependency;
    return storeDependency(record, dependency);
}
int modifyDependency(dotTaskDependency_t& record) {
    coDependency_c dependency;
    return dependency.Select(record.head.object.id) && storeDependency(record, dependency);
}

int selectDependency(dotTaskDependency_t& record) {
    coDependency_c handle;
    if (!handle.Select(record.head.object.id)) return 0;
    const db_dependency_s& dependency = handle.Record();
    record.first = dependency.first;
    record.second = dependency.second;
    record.kind = dependency.kind;
    record.lag = dependency.lag;
    record.isLocal = dependency.local;
    dotReadHead(handle, record.head.object);
    return 1;
}

// --- Work types --------------------------------------------------------------------------------------------

int createWorkType(dotTaskWorktype_t& record) {
    const dotSetObjectLabel label(record.head);
    coWorkType_c workType;
    readName(workType.Record().name, record.name);
    if (!workType.Insert()) return 0;
    dotReadHead(workType, record.head.object);
    return 1;
}
int modifyWorkType(dotTaskWorktype_t& record) {
    coWorkType_c workType;
    if (!workType.Select(record.head.object.id)) return 0;
    readName(workType.Record().name, record.name);
    return workType.Modify();
}
int selectWorkType(dotTaskWorktype_t& record) {
    coWorkType_c workType;
    if (!workType.Select(record.head.object.id)) return 0;
    writeName(record.name, workType.Record().name);
    dotReadHead(workType, record.head.object);
    return 1;
}

}  // namespace

int dotExportCreateTask(dotTask_t* task) { return dotServeModel(createTask, task); }
int dotExportModifyTask(dotTask_t* task) { return dotServeModel(modifyTask, task); }
int dotExportSelectTask(dotTask_t* task) { return dotServeModel(selectTask, task); }
int dotExportCreateTaskDependency(dotTaskDependency_t* dependency) { return dotServeModel(createDependency, dependency); }
int dotExportModifyTaskDependency(dotTaskDependency_t* dependency) { return dotServeModel(modifyDependency, dependency); }
int dotExportSelectTaskDependency(dotTaskDependency_t* dependency) { return dotServeModel(selectDependency, dependency); }
int dotExportCreateTaskWorktype(dotTaskWorktype_t* workType) { return dotServeModel(createWorkType, workType); }
int dotExportModifyTaskWorktype(dotTaskWorktype_t* workType) { return dotServeModel(modifyWorkType, workType); }
int dotExportSelectTaskWorktype(dotTaskWorktype_t* workType) { return dotServeModel(selectWorkType, workType); }
int dotExportTaskObjectAttach(dotTaskObjectAttach_t* objects) { return dotServeModel(attachObjects, objects); }
