#pragma once

bool dglClearAllTemporaryMaterials(int restore);  // 0: forgets them without touching what is shown. False: there were none
