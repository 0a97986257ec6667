#pragma once

int e3SelectAll();  // of the model, or of the open drawing
int DisplaySelectedAssembly();
