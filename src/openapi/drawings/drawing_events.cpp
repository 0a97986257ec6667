#include "openapi/drawings/drawing_events.h"

#include "base/plugins/dotnet_calls.h"
#include "drawings/production/drawing_list_dialog.h"
#include "drawings/selection/selection_info.h"
#include "openapi/drawings/plugins/plugin_manager.h"
#include "plana/drawings.h"

namespace {

bool raise(const char* event) { return CallDotNetStaticMethod(dotDrawingAssembly, event); }
void raiseSelectionChange() { raise("grOnDrawingSelectionChange"); }

}  // namespace

bool dotGrRaiseDrawingChange(bool isThere, bool wasThere) {
    if (!isThere && !wasThere) return false;
    return raise(!wasThere ? "grOnDrawingInserted" : isThere ? "grOnDrawingStatusChanged" : "grOnDrawingDeleted");
}
bool dotGrRaiseListSelectionChanged() { return raise("grOnDrawingListSelectionChanged"); }

bool dotGrRegisterSelectionChangeEvent() { return grseAddSelectionChangeListener(raiseSelectionChange); }
bool dotGrUnregisterSelectionChangeEvent() { return grseRemoveSelectionChangeListener(raiseSelectionChange); }

void dotGrRegisterDrawingEvents() {
    drawings::Drawings_i& library = *drawings::Drawings_i::Get();
    library.AddEditorOpenedListener([] { raise("grOnDrawingEditorOpen"); });
    library.AddEditorClosedListener([] { raise("grOnDrawingEditorClose"); });
    library.AddDrawingLoadedListener([] { raise("grOnDrawingLoaded"); });
    library.AddDrawingLoadedListener([] { grpluGetManager().CheckLoadedDrawingPlugins(); });
    dotGrRegisterSelectionChangeEvent();
}
