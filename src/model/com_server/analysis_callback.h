#pragma once

#include "comra/comra.h"

cmrClass_s comMakeAnalysisCallbackClass();  // "XAnalysisCallbackVG210": analysis engines report messages, results and members by it
int SetAnalysisCallbackMode(int mode);      // 1 normal, 2 while an import takes members and what is told of their ends; 1
