#pragma once

// Project, phases, lots, revisions, running numbers and tasks.

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "corpa/records/iterator.h"
#include "corpa/records/object.h"
#include "corpa/records/service_records.h"
#include "corpa/store/record.h"

namespace model {

using store::Value_t;

struct AttributeField_s {  // which attributes a list shows
    std::string name;
    int unitKind = 0;
};
struct Phase_s {
    int id = 0, number = 0;
    std::string name;
    std::vector<std::string> attributes;  // texts in the order of the fields asked for
};

class PhaseHandler_c {
public:
    bool SetCurrent(int number);
    int GetCurrent();
    std::vector<Phase_s> All(std::span<const AttributeField_s> = {});  // by number
    std::vector<Phase_s> One(int id, std::span<const AttributeField_s> = {});
    bool OfSelection(std::vector<int>& numbers);  // phases of the selected objects; false: nothing is selected
    bool MoveSelection(int number);
    Ids_t Objects(std::span<const int> numbers, bool assemblies);
    int Add();                                          // with the next free number; 0 refused
    bool Delete(int id);                                // false: in use or current
    int ChangeNumber(int id, int number, int& reason);  // the number afterwards; reason 1 current, 2 in use, 3 exists already
    bool Rename(int id, const std::string&);
    bool SetAttribute(int id, const std::string& name, int unitKind, const std::string& text);
    bool Commit();
};

struct Sequence_s {  // a running number given to an integer attribute
    std::string name;
    int object = 0;
    int number = 0;
    int previous = 0;  // of the object; freed by an overriding set
};

class TaskService_c {  // tasks (80) and their objects
public:
    Ids_t TasksOf(int object);
    Ids_t ObjectsOf(int task);
    bool Attach(int task, const Ids_t&);
    bool Detach(int task, const Ids_t&);
    bool IsListed(int task);
};

class ModelLists_i {
public:
    bool GetProject(db_project_c_tag&);  // false: the model has none yet

    std::unique_ptr<PhaseHandler_c> CreatePhaseHandler();
    int GetCurrentPhase();
    void SetCurrentPhase(int number);
    bool HasPhase(int number);
    std::string GetPhaseName(int number);
    int GetPhaseOfObject(int object);
    bool KindHasPhase(int type);
    std::vector<int> GetPhaseNumbers();
    bool GetPhaseAttribute(int number, const std::string& name, Value_t&);

    int FindLot(int number);
    db::Table_c<db_lot_c_tag> Lots();
    Ids_t LotAssemblies(int lot);
    int GetLotNumberOfObject(int object);  // 0: in no lot

    int GetLastRevision(int drawing);
    bool GetRevision(int drawing, int number, db_revision_c_tag&);  // from 1

    int GetNextSequenceNumber(const std::string& attribute, int object);
    bool SetSequenceNumber(const Sequence_s&, bool override);
    int GetHighestSequenceNumber(const std::string& name);
    bool ClearSequence(const std::string& name);  // removes the numbers from their objects
    bool DropSequence(const std::string& name);   // forgets the counter, keeps the numbers
    db::Table_c<Sequence_s> Sequences();

    std::unique_ptr<TaskService_c> CreateTaskService();
};

}  // namespace model
