#pragma once

void InitDrawingAttributeSets();  // all drawing dialogs begin with their files "standard"
