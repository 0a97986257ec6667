#pragma once

int diaSnapshotToFile(const char* option, const char* file);  // a picture of a window; 0, and a message, without one of them
void diaSnapshotSetView(int view);                            // of which the snapshot dialog takes its picture
