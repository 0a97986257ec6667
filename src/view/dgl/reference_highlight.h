#pragma once

bool dglHighlightReferenceObject(int model, int sub, int world, int type, int mode);  // modes: object_highlight.h
void dglClearReferenceStatusText();                                                   // the name of what was pointed at
