#pragma once

#include "presenter_qt/kit.h"

// A dialog is laid out from its description, with the fonts of the desktop. Each field or row is a line of a form with three columns:
// a leading check box without a label, the label, the fields. A container with a label is a group; a row of containers puts them side by
// side. The buttons at the end stay below what scrolls. A row of a table is red while a column with ALERT TRUE, which may be hidden, holds
// a text for it; the pointer tells that text.

namespace presenter {

std::unique_ptr<Window_i> MakeDialog(const Object_s& frame, QMainWindow* main);  // a window, or for a dialog bar a dock; main may be null

}  // namespace presenter
