#pragma once

// What the editors of components, cross sections and profiles have in common. Only one of them is open at a time.

#include "corpa/model/unsaved_changes.h"
#include "corpa/store/store.h"
#include "geometry/plain.h"

bool editorIsAnyOpen();
void editorUpdateOtherActions();    // those of the other editors, and that save, share or leave the model: off while an editor is open
Vector_c editorPlaceBesideModel();  // where nothing else shows in the editor's views

class editorApart_c {  // what changes while one lives is none of the user's work: undo and redo pass it by, also in the middle of a step
public:
    ~editorApart_c() {
        if (isAlone) journal.Commit();
    }

private:
    const model::NoUnsavedChangesScope_c onlyShown;
    model::store::Journal_c& journal = model::store::Db().Journal();
    const bool isAlone = !journal.HasOpenChanges();
    const model::store::UnloggedScope_c unlogged{journal};
};
