#pragma once

int smImportModelCheck(int& status);  // of what a plan has just imported; 0: nothing to report
