#pragma once

void qzRegisterOperationReports();  // components that failed and locked objects are reported after an operation
bool qzReportOperationProblems();   // at once, also when nothing was changed: that ends no operation. Whether there was something to tell
