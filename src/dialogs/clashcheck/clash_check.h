#pragma once

int expClashCheckSetEventCallbacks(void (*clashDetected)(), void (*checkDone)());  // 0 unless both are given
