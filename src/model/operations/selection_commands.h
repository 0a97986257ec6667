#pragma once

int e3SelectAll();              // of the model, or of the open drawing
int DisplaySelectedAssembly();  // all that belongs to it, also in views that hide it. 0: nothing was drawn
