#pragma once

void applRegisterErrorReportFiles();  // what goes with a crash report: logs and options of the open model, and the session's logs
