/*
 * Runs bulk operations over the objects of a model for testing: touching them, opening and closing
 * the editor for their custom components, deleting components and writing out what the model
 * holds. Ids come from the selection or from the whole model and are gathered before anything is
 * changed, since the operations can replace or delete objects. Operations that change the model
 * commit once at their end and then flush the plot buffer. Log lines around risky steps are
 * flushed at once.
 */
#include "testing/component_tests.h"

#include <set>
#include <string>
#include <string_view>

#include "base/model_library.h"
#include "base/process/appl_path.h"
#include "corpa/objects/co_creator.h"
#include "corpa/records/component.h"
#include "corpa/records/crud.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "model/components/component_editor.h"
#include "testing/model_dump.h"
#include "testing/object_operations.h"
#include "testing/session_logs.h"
#include "testing/struct_crud.h"
#include "view/libio/plot_buffer.h"

namespace {

bool isComponent(int type) { return type == DB_JOINT || type == DB_MACRO; }

// The type is set only after the record was read, so an object inside another component, one of
// another type and one that can't be read all leave it at 0 with an empty name.
struct Component_s {  // outside others; type 0: it is none
    explicit Component_s(int id) {
        bool isInComponent = false;
        const int found = models().GetObjectType(id, &isInComponent);
        db_joint_c_tag joint;
        db_macro_c_tag macro;
        joint.id = macro.id = id;
        if (isInComponent || !isComponent(found)) return;
        if (found == DB_JOINT ? !qztGetStructCrud()->Read(joint) : !qztGetStructCrud()->Read(macro)) return;
        type = found;
        // The cast gives both branches the same base type, so the reference binds to the record
        // itself and not to a copy.
        const db_component_fields_s& fields = found == DB_JOINT ? static_cast<db_component_fields_s&>(joint) : macro;
        number = fields.joint_no;
        name = fields.name;
    }
    int type = 0, number = 0;
    std::string name;
};

void updateCustomComponent(int id, int type) {
    // Flushed each time, as lines still in a buffer would be lost in a crash.
    const auto tell = [&](const char* when) {  // a component that crashes is the last in the log
        logPrintf(1, "%s model::Model_i::Get()->parUpdateComponent_Interface id:%d type:%d\n", when, id, type);
        qztFlushAllLogs();
    };
    tell("begin");
    models().parUpdateComponent_Interface(id);
    tell("end");
}

// Welds and components are handled even inside other components, while other objects are touched
// only outside them. With bySolver set, only custom components are updated, and other components
// are left alone.
void touch(int id, bool bySolver) {
    bool isInComponent = false;
    const int type = models().GetObjectType(id, &isInComponent);
    if (type == DB_WELDING) {
        const auto weld = model::GetCoCreatorInterface()->CreateWeld();
        if (weld->Select(id)) weld->Modify();
    } else if (isComponent(type)) {
        if (!bySolver)
            models().RunComponent(id);
        else if (models().IsCustomComponent(id))
            updateCustomComponent(id, type);
    } else if (!isInComponent) {
        models().db_touch_object_Interface(id, 1);
    }
}

}  // namespace

int qztTouchObjects(int, bool withParts, bool allTypes, bool selectedOnly, bool bySolver) {
    // Taken before the first touch, so that objects changed as a consequence can be told from
    // those still waiting. If touching component 5 also changes part 10, part 10 is passed over.
    const int stamp = models().GetChangeStamp();
    const std::vector<int> candidates = selectedOnly ? qztGetSelectedObjects() : productmodel::Structural().ObjectIds();
    // The set drops duplicates and gives the ids in ascending order.
    std::set<int> wanted;
    for (const int id : candidates)
        if (const int type = models().dbGetObjectType(id); type && (allTypes || isComponent(type) || (withParts && type == DB_PART)))
            wanted.insert(id);
    for (const int id : wanted)
        if (models().dbGetObjectType(id) && !models().ChangedAfter(id, stamp)) touch(id, bySolver);  // a component may have replaced it
    models().CommitChanges();
    PlotBufferFlush();
    // Counts the objects chosen, including those passed over because they were gone or already
    // changed.
    logPrintf(1, "%d objects touched\n", static_cast<int>(wanted.size()));
    return 0;
}

void qztEditCustomComponents(int selectedOnly) {
    std::set<std::string> names;
    for (const int id : selectedOnly ? qztGetSelectedObjects() : productmodel::Structural().ObjectIds()) {
        if (!models().IsCustomComponent(id)) continue;
        const Component_s component(id);
        // The order of the tests matters: the name is inserted before selectedOnly is asked, so
        // selected components are edited too and only their log line is left out. Three components
        // of one name lead to a single edit.
        if (component.name.empty() || !names.insert(component.name).second || selectedOnly) continue;
        logPrintf(1, "found top level cc: %s %s\n", component.name.c_str(), models().GetIdentificationText(id).c_str());
    }
    for (const std::string& name : names) {
        logPrintf(1, "Begin edit cc: %s\n", name.c_str());
        qztFlushAllLogs();
        // The editor is closed only if it was opened.
        if (cmdOpenCustomComponentEditor(name.c_str())) jointCloseCustomComponentEditor();
        logPrintf(1, "Done edit cc: %s\n", name.c_str());
        qztFlushAllLogs();
    }
    PlotBufferFlush();
    logPrintf(1, "%d cc's edited\n", static_cast<int>(names.size()));
}

// Leaves the first `start` matching components and deletes the others. With start 2 and matches 4,
// 9, 15 and 20, objects 15 and 20 go. Kind and number restrict the matches only when both are
// given.
int qztMinimizeModelComponents(int start, const char* kind, int number) {
    const std::string_view wantedKind = kind ? kind : "";
    std::vector<int> kept;
    for (const int id : productmodel::Structural().ObjectIds()) {  // ascending
        const Component_s component(id);
        const bool isWanted =
            wantedKind.empty() || !number || (component.number == number && wantedKind == (component.type == DB_JOINT ? "joint" : "macro"));
        // The type is tested as well, because an object that is no component would otherwise pass
        // for a macro or for a match without restriction.
        if (component.type && isWanted) kept.push_back(id);
    }
    // A negative start is raised to 0 before it becomes a size_t. Otherwise it would turn into a
    // huge index and nothing would be deleted.
    for (size_t i = std::max(start, 0); i < kept.size(); ++i) models().DeleteObject(kept[i]);
    models().CommitChanges();
    PlotBufferFlush();
    return 0;
}

// A null or empty file name writes nothing, and the result is 0 either way.
int qztWriteModelInfo(const char* file) {
    if (file && *file)
        tools::SaveFile(file, "JOINT_LIST " + qztComponentNumberList(DB_JOINT) + "\nMACRO_LIST " + qztComponentNumberList(DB_MACRO) +
                                  "\nNOT_NUMBERED_OBJECTS " + std::to_string(qztCountNotNumberedObjects()) + '\n');
    return 0;
}

int qztExportModelState(const char* kind) {
    const std::vector<std::string> pieces = applSplitAtSeparator(kind ? kind : "", ',');
    // The comparison serves as an index: "a,b" passes "a" and "b", while "a" alone is passed
    // twice. Pieces after the second are ignored.
    return pieces.empty() ? 0 : qztWriteModelDump(pieces.front().c_str(), pieces[pieces.size() > 1].c_str());
}
