#pragma once

// Objects in 3-D views in another colour for a while, without a change of the model. It ends when the object is drawn anew.

// States: 1 green, 2 yellow, 3 red, 4 its own colour at opacity 3, 5 grey, 6 orange, 7 blue, 8 cyan, 9 magenta, 10 its own colour.
// Opacity in tenths; sub 0 is the whole object. False: nothing of it is drawn.
bool dglSetTemporaryMaterial(int id, int sub, int state, int opacity);
bool dglClearTemporaryMaterial(int id, int sub);  // false: it had none
bool dglClearAllTemporaryMaterials(int restore);  // 0: forgets them without touching what is shown. False: there were none
bool dglHasTemporaryMaterial(int id, int sub);
bool dglDeleteTemporaryMaterialRows(int id, int sub);  // forgets its own colours; false: it had none
void dglForgetTemporaryMaterials(int id);              // the same for all its pieces
