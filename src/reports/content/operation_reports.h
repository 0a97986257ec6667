#pragma once

void qzRegisterOperationReports();  // components that failed and locked objects are reported after an operation
