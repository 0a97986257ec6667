#pragma once

void grdrHideDrawingToolbars();
