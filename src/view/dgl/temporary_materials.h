#pragma once

bool dglClearAllTemporaryMaterials(int restore);  // 0: forgets them without touching what is shown. False: there were none
bool dglSetTemporaryMaterial(int id, int sub, int state, double opacity);
