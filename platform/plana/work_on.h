#pragma once

// Working in another drawing. For the library's own sources.

#include <algorithm>
#include <string>

#include "plana/list.h"
#include "plana/state.h"

namespace drawings {

class WorkOn_c {  // an open drawing becomes current, another one is opened and stays so
public:
    explicit WorkOn_c(int drawing) : before(state().name) {
        if (state().current && state().current->drawing == drawing) {
            ready = here = true;
            return;
        }
        const auto open = std::ranges::find_if(state().open, [drawing](const auto& db) { return db->drawing == drawing; });
        if (open != state().open.end()) {
            all().SetDrawingDatabaseName((*open)->name);
            ready = true;
        } else {
            ready = opened = all().OpenDrawing(drawing, OPEN_WITHOUT_PRESENTATION);  // nobody sees it
        }
    }
    explicit operator bool() const { return ready; }
    void Leave(bool close) {
        if (opened && close)
            all().CloseBackgroundDrawing();
        else if (!opened && !here)
            all().SetDrawingDatabaseName(before);
    }
    bool LeaveChanged() {  // one that was open is left for its owner to save
        const int drawing = state().current->drawing;
        const bool stored = !opened || all().SaveDrawing(drawing, 0);
        if (opened && stored)
            changeEntryQuietly(drawing, [](db_drawing_c_tag& entry) {
                if (entry.issue & STATUS_ISSUED) entry.issue |= STATUS_CHANGED_AFTER_ISSUE;
                today(entry.modified);
            });
        Leave(true);
        return stored;
    }

private:
    std::string before;
    bool ready = false, opened = false, here = false;
};

}  // namespace drawings
