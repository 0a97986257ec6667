#pragma once

// The drawing list. For the library's own sources.

#include <functional>
#include <string>

#include "plana/records.h"

namespace drawings {

class DrawingDb_c;

enum Lock_e { LOCK_LOCKED = 1, LOCK_FROZEN = 2 };
int lockOf(int drawing);
void noteBareParts(int drawing, bool hasSome);

// Outside of the undo steps of the model: what the list tells about a file on the disk cannot be undone. False: no such drawing.
void changeListQuietly(const std::function<void()>& change);
bool changeEntryQuietly(int drawing, const std::function<void(db_drawing_c_tag&)>& change);
void setChange(db_drawing_c_tag&, int changeState);  // with the status bit that belongs to it
void noteSeen(db_drawing_c_tag&);                    // by somebody who answers for it: what was done by itself needs no check any more
void today(int (&date)[3]);

Ids_t shownObjects(const DrawingDb_c&);  // model objects in its views, ascending
drSheet_s sheetOf(const DrawingDb_c&);

std::string snapshotFile(const std::string& contentFile, const std::string& modelFolder = {});  // path; empty without a content
std::string saveContent(DrawingDb_c&);  // into a new file, whose name is answered; empty: not written
bool writeSnapshot(DrawingDb_c&, const std::string& path, const std::string& before = {});  // before: one whose parts look the same

}  // namespace drawings
