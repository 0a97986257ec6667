#pragma once

int e3SelectAll();  // of the model, or of the open drawing
int DisplaySelectedAssembly();
int DeleteSelectedObjects();  // asks first where that is wanted; how many
int UnlockSelectedObjects();  // tells how many
