#pragma once

int diaShowCopyDialog();
int diaShowCopyMirrorDialog();
int diaShowCopyRotateDialog();
int diaShowMoveDialog();
int diaShowMoveMirrorDialog();
int diaShowMoveRotateDialog();
