#pragma once

int e3SelectAll();              // in the model
int DisplaySelectedAssembly();  // all that belongs to it, also in views that hide it. 0: nothing was drawn
