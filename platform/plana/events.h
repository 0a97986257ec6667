#pragma once

// One queue for changes of model views and drawings. Delivery happens only inside DispatchEvents, on the same thread, in posting order;
// entries that are equal in code, object, view and type become one, which keeps the first position. Codes and types: "plana/types.h".

#include <functional>
#include <string>

namespace drawings {

struct EventDataOps_s {  // for data that is merged when the events are
    int (*free)(void** data) = nullptr;
    int (*compare)(const void* fresh, const void* queued) = nullptr;  // 0: they may be merged
    int (*merge)(void** fresh, void** queued) = nullptr;              // what `fresh` still holds is freed
};

class DrawingEvents_i {
public:
    // Type 251 (model views) goes to DrawingsCB_i::DispatchViewMessage. `data` comes from tool_malloc; the library frees it.
    void PostEvent(int code, int origin, int object, int view, int type, void* data = nullptr);
    void PostEvent(int code, int origin, int object, int view, int type, void* data, const EventDataOps_s&);
    void DispatchEvents();              // until the queue is empty. Called from inside itself it leaves the rest to the outer call
    void RefreshDrawingsAfterChange();  // the closing call of every change: delivers, ends the undo step, repaints
    void Update() {
        DispatchEvents();
        RefreshDrawingsAfterChange();
    }
    bool IsCommitDeferred();  // an outer scope will end the step

    // A command as one batch. Modes hold until the scope ends: 0 normal, 2 drop events of the code, 8 keep one and deliver it at the end.
    void BeginEventScope();
    void SetEventMode(int code, int mode);
    void SetEventMode(int type, int code, int mode);
    void EndEventScope();
    int GetUpdateCode(int type);  // the event that rebuilds an object of the type

    // The model
    void RunAfterNumbering(std::function<void()>);  // once, after the next finished numbering
    int NumberingCancelled();                       // drops what waits for it; how many
    void AfterNumbering();
    void AfterUndo();
    void ModelEvent(int event, int object, int type);  // 1 inserted, 2 changed, 3 deleted

    // Kept for the life of the process; called in the order of registration, after the state has changed.
    void AddDrawingLoadedListener(std::function<void()>);
    void AddEditorOpenedListener(std::function<void()>);
    void AddEditorClosedListener(std::function<void()>);

    void NotifyObjectChange(int object);
    void ReportMessage(int level, const std::string&);
    void FiltersChanged();
    void DisplayChanged();
};

}  // namespace drawings
