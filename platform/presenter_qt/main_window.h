#pragma once

#include "presenter_qt/kit.h"

namespace presenter {

std::unique_ptr<Window_i> MakeMainWindow(const Object_s& frame);  // its widget is a QMainWindow

// The frame of a work area: a tab of the main window, or a window of its own.
std::unique_ptr<Window_i> MakeViewWindow(const Object_s& frame, QMainWindow* main);
void ArrangeViews(QMainWindow* main, bool isTiled);  // tiled or cascaded; maximising one of them brings the tabs back

}  // namespace presenter
