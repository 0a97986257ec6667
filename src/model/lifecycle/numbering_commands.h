#pragma once

int numIsSavingBeforeNumbering();  // the model is saved and opened again before it is numbered
