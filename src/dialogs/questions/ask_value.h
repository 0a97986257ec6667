#pragma once

// A small dialog for one text. It does not wait: the answer comes when the user presses OK, and again when he presses it once more.

using diaValueAnswer_t = int (*)(const char* text);

int diaAskValue(diaValueAnswer_t answer, const char* title, const char* prompt, bool multiLine);  // 0; the field keeps its last text
int diaAskValueInitial(diaValueAnswer_t answer, const char* title, const char* prompt, bool multiLine, const char* initial);
